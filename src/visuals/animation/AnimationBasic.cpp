#include "visuals/animation/AnimationBasic.h"

#include "engine/content/Content.h"
#include "engine/core/Random.h"
#include "engine/core/TypeBuilder.h"
#include "engine/motion/ClipAnimation.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace Brindle::Framework {

void AnimationBasic::Describe(TypeBuilder<AnimationBasic>& type) {
    type.Base<Component>()
        .Field<&AnimationBasic::Animations>("Animations")
        .Field<&AnimationBasic::OnComepleteAnimationDefault>("OnComepleteAnimationDefault")
        .Field<&AnimationBasic::_WrapMode>("_WrapMode")
        .Field<&AnimationBasic::_AutoPlayIntex>("_AutoPlayIntex")
        .Field<&AnimationBasic::StartIndex>("StartIndex")
        .Field<&AnimationBasic::_StartTimeMode>("_StartTimeMode")
        .Callable<&AnimationBasic::StartAnimation>("StartAnimation")
        .Callable<&AnimationBasic::EndAnimation>("EndAnimation");
}

ClipState* AnimationBasic::CurrentState() const {
    const bool hasClip = m_Animation && m_Animation->Clip();
    return hasClip ? m_Animation->State(m_Animation->Clip()->Name()) : nullptr;
}
void AnimationBasic::DestroyAnimation() {
    if (!m_Animation) return;
    Destroy(m_Animation);
    _destroyedAnimation = m_Animation;
    m_Animation = {};
}

void AnimationBasic::OnEnable() {
    ContinueCurrentAnimation();
    PlayOnIndexByType();
    if (m_Animation)
        SetStartTime();
    else
        m_SetStartTimeDelayed = true;
}
void AnimationBasic::OnDisable() { PauseCurrentAnimation(); }
void AnimationBasic::OnDestroy() {
    DestroyAnimation();
    m_setDelayAnimationClip = {};
    m_DestoryLast = false;
    m_Stop = false;
    for (const ClipCopy& copy : _clipCopies) Destroy(copy.WithEvents);
    _clipCopies.clear();
}

// ---- Choosing the clip

void AnimationBasic::PlayOnIndexByType() {
    // Generate the random number in every mode, so that later numbers from GlobalRandom() do not depend on the mode.
    const int randomIndex = Animations.empty() ? -1 : GlobalRandom().Range(0, static_cast<int>(Animations.size()));

    constexpr bool forcePlay = false;
    switch (_AutoPlayIntex) {
        case AutoPlayIndex::Random:
            PlayOnIndex(randomIndex, forcePlay);
            break;
        case AutoPlayIndex::RandomOnce:
            if (m_OnceRandomIndex) break;
            m_OnceRandomIndex = true;
            PlayOnIndex(randomIndex, forcePlay);
            break;
        case AutoPlayIndex::Index:
            PlayOnIndex(StartIndex, forcePlay);
            break;
        case AutoPlayIndex::IndexOnce:
            if (m_OnceIndex) break;
            m_OnceIndex = true;
            PlayOnIndex(StartIndex, forcePlay);
            break;
        case AutoPlayIndex::None:
            break;
    }
}
void AnimationBasic::PlayOnIndex(int index, bool forcePlay) {
    const bool isValidIndex = index >= 0 && index < static_cast<int>(Animations.size());
    if (isValidIndex) PlayAnimation(Animations[static_cast<std::size_t>(index)], forcePlay);
}
void AnimationBasic::PlayAnimation(Clip clip, bool forcePlay) {
    if (!clip) return;
    m_DestoryLast = false;  // StartAnimation() must not remove the new clip
    UseExistingClipAnimation();

    const bool canKeepCurrentClip = IsCurrentClip(*clip) && !forcePlay;
    if (canKeepCurrentClip)
        SetStartTime();
    else
        ReplaceCurrentClip(clip);
}
void AnimationBasic::UseExistingClipAnimation() {
    // While the previous ClipAnimation is being destroyed, Get() would still return it.
    if (!m_Animation && !_destroyedAnimation) m_Animation = Get<ClipAnimation>();
}
void AnimationBasic::ReplaceCurrentClip(Clip clip) {
    // The engine removes the ClipAnimation of the current clip later. As soon as it is gone, OnFrame() starts the new clip.
    DestroyAnimation();
    m_SetStartTimeDelayed = true;
    m_setDelayAnimationClip = clip;
}

bool AnimationBasic::IsCurrentClip(const AnimationClip& clip) const {
    // The ClipAnimation plays a copy of the clip with the same name, so compare the names.
    return m_Animation && m_Animation->Clip() && m_Animation->Clip()->Name() == clip.Name();
}

AnimationClip& AnimationBasic::GetCopyWithEvents(Clip clip) {
    for (const ClipCopy& copy : _clipCopies)
        if (copy.Original == clip) return *copy.WithEvents;
    AnimationClip& copy = Content::MakeCopy(*clip);
    copy.SetEvents({{0, "StartAnimation", {}}, {copy.Length(), "EndAnimation", {}}});
    _clipCopies.push_back({clip, &copy});
    return copy;
}

void AnimationBasic::OnFrame() {
    if (!m_setDelayAnimationClip) return;
    const bool hasPreviousClip = Get<ClipAnimation>() != nullptr;  // Destroy() does not remove a component immediately
    if (hasPreviousClip) return;

    const Clip nextClip = m_setDelayAnimationClip;
    m_setDelayAnimationClip = {};
    PlayInNewComponent(GetCopyWithEvents(nextClip));
}
void AnimationBasic::PlayInNewComponent(AnimationClip& clip) {
    clip.SetWrap(_WrapMode);
    m_Animation = &GetSceneObject().Add<ClipAnimation>();
    m_Animation->SetPlayAutomatically(false);
    m_Animation->SetClip(&clip);
    m_Animation->AddClip(&clip, clip.Name());

    // A start time may have been requested before the new ClipAnimation existed. Set it now.
    if (m_SetStartTimeDelayed) {
        m_SetStartTimeDelayed = false;
        SetStartTime();
    }
    m_Animation->Play(clip.Name());
}

void AnimationBasic::SetStartTime() {
    ClipState* state = CurrentState();
    if (!state) return;

    // Generate the random number in every mode, so that later numbers from GlobalRandom() do not depend on the mode.
    const float randomTime = GlobalRandom().Range(0.f, 1.f) * state->Length();

    switch (_StartTimeMode) {
        case StartTime::Random:
            state->SetTime(randomTime);
            break;
        case StartTime::RandomOnce:
            if (!m_OnceRandomOnce) state->SetTime(randomTime);
            m_OnceRandomOnce = true;
            break;
        case StartTime::FromStart:
            state->SetTime(0);
            break;
        case StartTime::FromStartOnce:
            if (!m_OnceFromStart) state->SetTime(0);
            m_OnceFromStart = true;
            break;
    }
}
void AnimationBasic::ResetOnceSetttings() {
    m_OnceIndex = false;
    m_OnceRandomIndex = false;
    m_OnceFromStart = false;
    m_OnceRandomOnce = false;
}

// ---- Playback

void AnimationBasic::PauseCurrentAnimation() {
    ClipState* state = CurrentState();
    if (!state) return;
    state->SetSpeed(0);
    m_lastNormalizeTime = state->NormalizedTime();
}
void AnimationBasic::ContinueCurrentAnimation() {
    ClipState* state = CurrentState();
    if (!state) return;
    state->SetSpeed(1);
    state->SetNormalizedTime(m_lastNormalizeTime);
    m_Animation->Play(m_Animation->Clip()->Name());
}
void AnimationBasic::StopCurrentAnimation() {
    ClipState* state = CurrentState();
    if (!state) return;

    // Jump to the pose that the object shows at the end.
    const bool endsWithFirstPose = OnComepleteAnimationDefault;
    state->SetTime(endsWithFirstPose ? 0 : state->Length());
    m_lastNormalizeTime = 0;
    m_DestoryLast = false;

    // A playing clip calls an event at its start and at its end. The next of these events removes the clip, because m_Stop is set.
    if (m_Animation->IsPlaying()) {
        m_Stop = true;
        return;
    }

    // A paused or finished clip calls no more events, so remove the clip now.
    RemoveClip();
    if (!endsWithFirstPose) SIGNAL_ANIMATION_COMPLETED(*this);
}

void AnimationBasic::StartAnimation() {
    const bool wasStopped = m_Stop;  // by StopCurrentAnimation()
    const bool hasShownFirstPoseAgain = m_DestoryLast && _WrapMode == ClipWrap::Default;
    if (wasStopped || hasShownFirstPoseAgain) RemoveClip();
}
void AnimationBasic::EndAnimation() {
    const bool wasStopped = m_Stop;  // by StopCurrentAnimation()
    if (wasStopped)
        RemoveClip();
    else if (_WrapMode == ClipWrap::Default)
        FinishClip();
    else
        return;  // with the other wrap modes, the clip stays
    SIGNAL_ANIMATION_COMPLETED(*this);
}

void AnimationBasic::FinishClip() {
    if (OnComepleteAnimationDefault)
        ShowFirstPoseBeforeRemoval();
    else
        RemoveClip();
}
void AnimationBasic::RemoveClip() {
    m_Stop = false;
    m_DestoryLast = false;
    DestroyAnimation();
}
void AnimationBasic::ShowFirstPoseBeforeRemoval() {
    ClipState* state = CurrentState();
    if (!state) return;
    state->SetTime(0);
    m_Animation->Play(m_Animation->Clip()->Name());
    m_DestoryLast = true;  // The event at the start of the clip calls StartAnimation(), which then removes the clip.
}

}  // namespace Brindle::Framework
