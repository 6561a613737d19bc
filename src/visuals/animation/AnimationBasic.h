#pragma once
#include <vector>

#include "engine/core/Callback.h"
#include "engine/motion/AnimationClip.h"
#include "engine/scene/Component.h"

namespace Engine {
class ClipAnimation;
class ClipState;
}  // namespace Engine

namespace Brindle::Framework {

// Plays one of its clips on its own object while it is enabled. Disabled it keeps its place. A clip that ends goes, and the object has
// its own pose again; only the wrap mode "Default" ends. A clip begins in the frame after it was chosen.
class AnimationBasic : public Engine::Component {
public:
    enum class AutoPlayIndex { Random, RandomOnce, Index, IndexOnce, None };  // what is played when it is enabled
    friend std::array<Engine::EnumName, 5> EnumNames(AutoPlayIndex) {
        return {{{"Random", 0}, {"RandomOnce", 1}, {"Index", 2}, {"IndexOnce", 3}, {"None", 4}}};
    }
    enum class StartTime { Random, RandomOnce, FromStart, FromStartOnce };
    friend std::array<Engine::EnumName, 4> EnumNames(StartTime) {
        return {{{"Random", 0}, {"RandomOnce", 1}, {"FromStart", 2}, {"FromStartOnce", 3}}};
    }
    using Clip = Engine::Ref<Engine::AnimationClip>;
    static void Describe(Engine::TypeBuilder<AnimationBasic>& type);

    void PlayOnIndex(int index, bool forcePlay);  // outside the list: nothing
    void PlayOnIndex() { PlayOnIndex(StartIndex, false); }
    void PlayOnIndexForce() { PlayOnIndex(StartIndex, true); }
    void PlayAnimation(Clip clip, bool forcePlay);  // the one that is playing goes on, unless forced
    void PlayOnIndexByType();
    void StopCurrentAnimation();
    void PauseCurrentAnimation();
    void ContinueCurrentAnimation();
    void SetStartTime();
    void ResetOnceSetttings();
    void StartAnimation();  // these two are called by the clips
    void EndAnimation();

    Engine::CallbackList<AnimationBasic&> SIGNAL_ANIMATION_COMPLETED;
    std::vector<Clip> Animations;
    bool OnComepleteAnimationDefault = false;  // the first pose shows once more before the clip goes
    Engine::ClipWrap _WrapMode = Engine::ClipWrap::Default;
    AutoPlayIndex _AutoPlayIntex = AutoPlayIndex::None;
    int StartIndex = 0;
    StartTime _StartTimeMode = StartTime::FromStartOnce;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnFrame() override;
    void OnDestroy() override;

private:
    Engine::ClipState* CurrentState() const;
    void DestroyAnimation();
    Engine::AnimationClip& OwnCopyOf(Clip clip);  // others play the clip without our events

    struct Copy {
        Clip Original, Own;
    };
    std::vector<Copy> _copies;
    Engine::Ref<Engine::ClipAnimation> m_Animation;
    Engine::Ref<Engine::ClipAnimation> _leaving;  // destroyed, but there until the frame ends
    bool m_DestoryLast = false, m_Stop = false;
    Clip m_setDelayAnimationClip;
    float m_lastNormalizeTime = 0;
    bool m_OnceIndex = false, m_OnceRandomIndex = false, m_OnceFromStart = false, m_OnceRandomOnce = false;
    bool m_SetStartTimeDelayed = false;
};

}  // namespace Brindle::Framework
