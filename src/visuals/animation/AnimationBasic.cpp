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
    return m_Animation && m_Animation->Clip() ? m_Animation->State(m_Animation->Clip()->Name()) : nullptr;
}
void AnimationBasic::DestroyAnimation() {
    if (!m_Animation) return;
    Destroy(m_Animation);
    _destroyedAnimation = std::exchange(m_Animation, {});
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
    m_DestoryLast = m_Stop = false;
    for (const ClipCopy& copy : std::exchange(_copies, {})) Destroy(copy.WithEvents);
}

// ---- Choosing the clip

void AnimationBasic::PlayOnIndexByType() {
    const int randomIndex = Animations.empty() ? -1 : GlobalRandom().Range(0, static_cast<int>(Animations.size()));
    switch (_AutoPlayIntex) {
        case AutoPlayIndex::Random:
            return PlayOnIndex(randomIndex, false);
        case AutoPlayIndex::RandomOnce:
            if (!std::exchange(m_OnceRandomIndex, true)) PlayOnIndex(randomIndex, false);
            return;
        case AutoPlayIndex::Index:
            return PlayOnIndex(StartIndex, false);
        case AutoPlayIndex::IndexOnce:
            if (!std::exchange(m_OnceIndex, true)) PlayOnIndex(StartIndex, false);
            return;
        case AutoPlayIndex::None:
            return;
    }
}
void AnimationBasic::PlayOnIndex(int index, bool forcePlay) {
    if (index >= 0 && index < static_cast<int>(Animations.size())) PlayAnimation(Animations[static_cast<std::size_t>(index)], forcePlay);
}
void AnimationBasic::PlayAnimation(Clip clip, bool forcePlay) {
    if (!clip) return;
    m_DestoryLast = false;
    if (!m_Animation && !_destroyedAnimation) m_Animation = Get<ClipAnimation>();
    if (m_Animation && m_Animation->Clip() && m_Animation->Clip()->Name() == clip->Name() && !forcePlay) return SetStartTime();
    DestroyAnimation();
    m_SetStartTimeDelayed = true;
    m_setDelayAnimationClip = clip;
}

AnimationClip& AnimationBasic::CopyWithEvents(Clip clip) {
    for (const ClipCopy& copy : _copies)
        if (copy.Original == clip) return *copy.WithEvents;
    AnimationClip& copy = Content::MakeCopy(*clip);
    copy.SetEvents({{0, "StartAnimation", {}}, {copy.Length(), "EndAnimation", {}}});
    _copies.push_back({clip, &copy});
    return copy;
}

void AnimationBasic::OnFrame() {
    // A destroyed ClipAnimation exists until the end of the frame. The next clip has to wait for that.
    if (!m_setDelayAnimationClip || Get<ClipAnimation>()) return;
    AnimationClip& clip = CopyWithEvents(std::exchange(m_setDelayAnimationClip, {}));
    clip.SetWrap(_WrapMode);
    m_Animation = &GetSceneObject().Add<ClipAnimation>();
    m_Animation->SetPlayAutomatically(false);
    m_Animation->SetClip(&clip);
    m_Animation->AddClip(&clip, clip.Name());
    if (std::exchange(m_SetStartTimeDelayed, false)) SetStartTime();
    m_Animation->Play(clip.Name());
}

void AnimationBasic::SetStartTime() {
    ClipState* state = CurrentState();
    if (!state) return;
    const float randomTime = GlobalRandom().Range(0.f, 1.f) * state->Length();
    if (_StartTimeMode == StartTime::Random) state->SetTime(randomTime);
    if (_StartTimeMode == StartTime::RandomOnce && !std::exchange(m_OnceRandomOnce, true)) state->SetTime(randomTime);
    if (_StartTimeMode == StartTime::FromStart) state->SetTime(0);
    if (_StartTimeMode == StartTime::FromStartOnce && !std::exchange(m_OnceFromStart, true)) state->SetTime(0);
}
void AnimationBasic::ResetOnceSetttings() { m_OnceIndex = m_OnceRandomIndex = m_OnceFromStart = m_OnceRandomOnce = false; }

// ---- Playback

void AnimationBasic::PauseCurrentAnimation() {
    if (ClipState* state = CurrentState()) {
        state->SetSpeed(0);
        m_lastNormalizeTime = state->NormalizedTime();
    }
}
void AnimationBasic::ContinueCurrentAnimation() {
    if (ClipState* state = CurrentState()) {
        state->SetSpeed(1);
        state->SetNormalizedTime(m_lastNormalizeTime);
        m_Animation->Play(m_Animation->Clip()->Name());
    }
}
void AnimationBasic::StopCurrentAnimation() {
    ClipState* state = CurrentState();
    if (!state) return;
    state->SetTime(OnComepleteAnimationDefault ? 0 : state->Length());
    m_lastNormalizeTime = 0;
    m_DestoryLast = false;
    m_Stop = true;
    if (m_Animation->IsPlaying()) return;  // the event at the new time removes the clip
    if (OnComepleteAnimationDefault)       // a clip that is not playing calls no events
        StartAnimation();
    else
        EndAnimation();
}

void AnimationBasic::StartAnimation() {
    if (!m_Stop && !(m_DestoryLast && _WrapMode == ClipWrap::Default)) return;
    m_Stop = m_DestoryLast = false;
    DestroyAnimation();
}
void AnimationBasic::EndAnimation() {
    if (_WrapMode != ClipWrap::Default && !m_Stop) return;
    if (!OnComepleteAnimationDefault || m_Stop) {
        m_Stop = false;
        DestroyAnimation();
    } else if (ClipState* state = CurrentState()) {
        state->SetTime(0);
        m_Animation->Play(m_Animation->Clip()->Name());
        m_DestoryLast = true;
    }
    SIGNAL_ANIMATION_COMPLETED(*this);
}

}  // namespace Brindle::Framework
