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

// Plays one animation clip of a list on its own object, and pauses it while the component is disabled. With the wrap mode "Default" the
// clip is removed at its end, and the object returns to its original pose. A chosen clip starts in the next frame at the latest.
class AnimationBasic : public Engine::Component {
public:
    enum class AutoPlayIndex { Random, RandomOnce, Index, IndexOnce, None };  // the clip that plays when the component is enabled
    friend std::array<Engine::EnumName, 5> EnumNames(AutoPlayIndex) {
        return {{{"Random", 0}, {"RandomOnce", 1}, {"Index", 2}, {"IndexOnce", 3}, {"None", 4}}};
    }
    enum class StartTime { Random, RandomOnce, FromStart, FromStartOnce };
    friend std::array<Engine::EnumName, 4> EnumNames(StartTime) {
        return {{{"Random", 0}, {"RandomOnce", 1}, {"FromStart", 2}, {"FromStartOnce", 3}}};
    }
    using Clip = Engine::Ref<Engine::AnimationClip>;
    static void Describe(Engine::TypeBuilder<AnimationBasic>& type);

    void PlayOnIndex(int index, bool forcePlay);  // ignores an index outside Animations
    void PlayOnIndex() { PlayOnIndex(StartIndex, false); }
    void PlayOnIndexForce() { PlayOnIndex(StartIndex, true); }
    // Unless forced, a clip that is already playing is kept, and only SetStartTime() is applied to it.
    void PlayAnimation(Clip clip, bool forcePlay);
    void PlayOnIndexByType();
    void StopCurrentAnimation();
    void PauseCurrentAnimation();
    void ContinueCurrentAnimation();
    void SetStartTime();
    void ResetOnceSetttings();
    void StartAnimation();  // called by an event at the start of the clip
    void EndAnimation();    // called by an event at the end of the clip

    Engine::CallbackList<AnimationBasic&> SIGNAL_ANIMATION_COMPLETED;
    std::vector<Clip> Animations;
    bool OnComepleteAnimationDefault = false;  // shows the first pose again before the clip is removed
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
    Engine::AnimationClip& CopyWithEvents(Clip clip);  // other objects may play the original, which must not get these events

    struct ClipCopy {
        Clip Original, WithEvents;
    };
    std::vector<ClipCopy> _copies;
    Engine::Ref<Engine::ClipAnimation> m_Animation;
    Engine::Ref<Engine::ClipAnimation> _destroyedAnimation;  // the previous m_Animation, null once the frame has ended
    bool m_DestoryLast = false, m_Stop = false;
    Clip m_setDelayAnimationClip;
    float m_lastNormalizeTime = 0;
    bool m_OnceIndex = false, m_OnceRandomIndex = false, m_OnceFromStart = false, m_OnceRandomOnce = false;
    bool m_SetStartTimeDelayed = false;
};

}  // namespace Brindle::Framework
