#include "game/meta/tutorials/KelmarTutorials.h"

#include <algorithm>

#include "BuildSettings.h"
#include "engine/motion/UiTweens.h"
#include "engine/render/Camera.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/time/TimeScaleManager.h"
#include "game/playback/aim/AimLaser.h"
#include "game/playback/hero/HeroCharacterController.h"

using namespace Engine;
using Kelmar::Characters::Hero::HeroCharacterController;
using Kelmar::Gameplay::GameplayManager;
using Orvik::Core::AGame;
using Orvik::Tutorials::ATutorialStep;

namespace Kelmar::Tutorials {

void KelmarTutorialStep::Describe(TypeBuilder<KelmarTutorialStep>& type) {
    type.Base<ATutorialStep>()
        .Field<&KelmarTutorialStep::BubbleText>("BubbleText")
        .Field<&KelmarTutorialStep::StopsTime>("StopsTime")
        .Field<&KelmarTutorialStep::HelpDelay>("helpDelay");
}

void KelmarTutorialController::Describe(TypeBuilder<KelmarTutorialController>& type) {
    type.Base<ATutorialControllerOf>().Field<&KelmarTutorialController::_help>("help").Field<&KelmarTutorialController::_bubble>("bubble");
}

void KelmarTutorialController::EnterStep(ATutorialStep& step) {
    const auto& kelmarStep = static_cast<KelmarTutorialStep&>(step);
    SetTimeStopped(kelmarStep.StopsTime);
    ShowHelpAfter(kelmarStep.HelpDelay);
    ATutorialControllerOf::EnterStep(step);
    ShowBubble();
}
void KelmarTutorialController::ShowHelpAfter(float delay) {
    if (!_help) return;
    Tweens::Kill(*_help);
    _help->SetAlpha(delay > 0 ? 0 : 1);
    constexpr float FadeDuration = 0.2f;
    if (delay > 0) Tweens::Fade(*_help, 1, FadeDuration).SetDelay(delay).SetUnscaled();
}
void KelmarTutorialController::OnStepExit(ATutorialStep& step, int stepIndex) {
    ATutorialControllerOf::OnStepExit(step, stepIndex);
    SetTimeStopped(false);
}
Routine KelmarTutorialController::Wait(float seconds) {
    if (_isTimeStopped)
        co_await RealSeconds(seconds);
    else
        co_await Seconds(seconds);
}
// Returns where the tail of the speech bubble should end: a point near the hero's mouth, in viewport coordinates of the camera. There is
// enough space for the bubble above this point and to its right.
static Vec2 GetSpeechPosition(const HeroCharacterController& hero, const Camera& camera) {
    // Start from the shoulders: they stay in place when the hero flips, but his mouth does not.
    constexpr Vec3 ShouldersToMouth(0.3f, 0.6f, 0);
    constexpr Vec2 MinPosition(0.18f, 0), MaxPosition(0.5f, 0.7f);  // leave space for the bubble
    const Vec3 mouth = hero.AimLaser().RotationPivot()->Position() + ShouldersToMouth;
    return glm::clamp(Vec2(camera.WorldToViewport(mouth)), MinPosition, MaxPosition);
}
void KelmarTutorialController::OnLateFrame() {
    ATutorialControllerOf::OnLateFrame();
    const Ref<Camera> camera = Camera::Main();
    const auto* gameplay = AGame::Service<GameplayManager>();
    if (!_bubble || !camera || !gameplay || !gameplay->Hero()) return;
    const Vec2 position = GetSpeechPosition(*gameplay->Hero(), *camera);
    _bubble->SetAnchorMin(position);
    _bubble->SetAnchorMax(position);
}
void KelmarTutorialController::OnDestroy() {
    ATutorialControllerOf::OnDestroy();
    SetTimeStopped(false);
}
void KelmarTutorialController::SetTimeStopped(bool isStopped) {
    if (_isTimeStopped == isStopped) return;
    _isTimeStopped = isStopped;
    auto* time = Entities::TimeScale::TimeScaleManager::Instance();
    if (!time) return;
    if (isStopped)
        time->Pause();
    else
        time->Unpause();
}

void TutorialsSO::Describe(TypeBuilder<TutorialsSO>& type) { type.Base<AJsonSaveObjectDirty>().Json<&TutorialsSO::_flags>("flags"); }
bool TutorialsSO::IsCompleted(const std::string& flag) const { return std::ranges::count(_flags, flag) > 0; }
void TutorialsSO::SetCompleted(const std::string& flag, bool completed) {
    if (IsCompleted(flag) == completed) return;
    if (completed)
        _flags.push_back(flag);
    else
        std::erase(_flags, flag);
    SetDirty(Orvik::Saving::Dirty::DirtyFlag::OnEndOfFrame);
}

void KelmarTutorialsManager::OnWake() {
    using TutorialsStorage = Orvik::Saving::Dirty::JsonDataStorageDirty<TutorialsSO>;
    constexpr bool AutoLoad = true;
    _storage = std::make_unique<TutorialsStorage>("tutorials", BuildSettings::TutorialsKeyPiece, AutoLoad);
    ATutorialsManager::OnWake();
}

}  // namespace Kelmar::Tutorials
