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

// Plays one animation clip at a time on its own object. The clip pauses while the component is disabled. With the wrap mode "Default", the
// clip is removed at its end, and the object returns to its original pose.
class AnimationBasic : public Engine::Component {
public:
    // Selects the clip that starts when the component is enabled. The "Once" modes start a clip the first time, and again after
    // ResetOnceSetttings().
    enum class AutoPlayIndex { Random, RandomOnce, Index, IndexOnce, None };
    friend std::array<Engine::EnumName, 5> EnumNames(AutoPlayIndex) {
        return {{{"Random", 0}, {"RandomOnce", 1}, {"Index", 2}, {"IndexOnce", 3}, {"None", 4}}};
    }
    // Selects the time at which a clip starts. The "Once" modes set the time once, and again after ResetOnceSetttings().
    enum class StartTime { Random, RandomOnce, FromStart, FromStartOnce };
    friend std::array<Engine::EnumName, 4> EnumNames(StartTime) {
        return {{{"Random", 0}, {"RandomOnce", 1}, {"FromStart", 2}, {"FromStartOnce", 3}}};
    }
    using Clip = Engine::Ref<Engine::AnimationClip>;
    static void Describe(Engine::TypeBuilder<AnimationBasic>& type);

    void PlayOnIndex(int index, bool forcePlay);  // does nothing if Animations has no such index
    void PlayOnIndex() { PlayOnIndex(StartIndex, false); }
    void PlayOnIndexForce() { PlayOnIndex(StartIndex, true); }
    // If the current clip has the same name and forcePlay is false, PlayAnimation() just calls SetStartTime().
    void PlayAnimation(Clip clip, bool forcePlay);
    void PlayOnIndexByType();  // plays the clip that _AutoPlayIntex selects
    void StopCurrentAnimation();
    void PauseCurrentAnimation();
    void ContinueCurrentAnimation();
    void SetStartTime();        // moves the current clip to the time that _StartTimeMode selects
    void ResetOnceSetttings();  // lets the "Once" modes take effect again
    // Called by events at the start and the end of the clip.
    void StartAnimation();
    void EndAnimation();

    Engine::CallbackList<AnimationBasic&> SIGNAL_ANIMATION_COMPLETED;
    std::vector<Clip> Animations;
    bool OnComepleteAnimationDefault = false;  // whether the clip shows its first pose again before it is removed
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
    void UseExistingClipAnimation();  // uses the ClipAnimation of the object if m_Animation is null
    void ReplaceCurrentClip(Clip clip);
    void FinishClip();  // removes the clip or, with OnComepleteAnimationDefault, first shows its first pose again
    void RemoveClip();
    void ShowFirstPoseBeforeRemoval();
    bool IsCurrentClip(const Engine::AnimationClip& clip) const;
    // Returns a copy of the clip with events that call StartAnimation() and EndAnimation().
    Engine::AnimationClip& GetCopyWithEvents(Clip clip);
    void PlayInNewComponent(Engine::AnimationClip& clip);

    struct ClipCopy {
        Clip Original, WithEvents;
    };
    std::vector<ClipCopy> _clipCopies;
    Engine::Ref<Engine::ClipAnimation> m_Animation;
    Engine::Ref<Engine::ClipAnimation> _destroyedAnimation;  // the previous m_Animation, until the engine has removed it
    bool m_DestoryLast = false;                              // whether the clip has ended and StartAnimation() has to remove it
    bool m_Stop = false;            // set by StopCurrentAnimation(); the next start or end event then removes the clip
    Clip m_setDelayAnimationClip;   // the next clip; starts as soon as the engine has removed the previous ClipAnimation
    float m_lastNormalizeTime = 0;  // normalized time at which the clip was paused
    // Whether these modes have been used, in this order: IndexOnce, AutoPlayIndex::RandomOnce, FromStartOnce, StartTime::RandomOnce.
    bool m_OnceIndex = false, m_OnceRandomIndex = false, m_OnceFromStart = false, m_OnceRandomOnce = false;
    bool m_SetStartTimeDelayed = false;  // whether the next clip has to begin with SetStartTime()
};

}  // namespace Brindle::Framework
