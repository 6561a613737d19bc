#include "framework/sequencing/tutorials/TutorialController.h"

#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/core/TryOrLog.h"
#include "engine/motion/UiTweens.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphic.h"
#include "framework/sequencing/tutorials/TutorialHelpers.h"
#include "framework/sequencing/tutorials/TutorialSpotlight.h"
#include "framework/sequencing/tutorials/TutorialsManager.h"

using namespace Engine;
using Orvik::Core::AGame;

namespace Orvik::Tutorials {
namespace {

void SetActive(const ATutorialStep::ReferenceList& references, bool active) {
    for (const auto& reference : references)
        if (const Ref<SceneObject> object = reference ? reference->GetValue() : nullptr) object->SetActive(active);
}
void Execute(const ATutorialStep::ActionList& actions) {
    for (const auto& action : actions)
        if (action) action->Execute();
}
SceneObject& FindOrThrow(const ATutorialStep::SceneObjectReference& reference, const char* errorText) {
    const Ref<SceneObject> object = reference ? reference->GetValue() : nullptr;
    if (!object) throw NullReferenceError(errorText);
    return *object;
}
template <class T> void SetHelperActive(const Ref<T>& helper, bool active) {
    if (helper) helper->GetSceneObject().SetActive(active);
}
template <class Event> void TriggerEvent(const Event& event) {
    if (auto* bus = AGame::Service<Core::Events::EventAggregator>()) bus->Trigger(event);
}

}  // namespace

void ATutorialController::Describe(TypeBuilder<ATutorialController>& type) {
    type.Base<Component>()
        .Field<&ATutorialController::DragHelper>("DragHelper")
        .Field<&ATutorialController::ButtonHelper>("ButtonHelper")
        .Field<&ATutorialController::BackgroundDarkener>("BackgroundDarkener")
        .Field<&ATutorialController::BubbleController>("BubbleController")
        .Field<&ATutorialController::TutorialSpotlight>("TutorialSpotlight")
        .Field<&ATutorialController::TapToContinueButton>("TapToContinueButton")
        .Field<&ATutorialController::TapToContinueText>("TapToContinueText")
        .Field<&ATutorialController::TapToContinueCanvasGroup>("TapToContinueCanvasGroup")
        .Field<&ATutorialController::TapToContinueFadeDuration>("TapToContinueFadeDuration")
        .Callable<&ATutorialController::ShowBubble>("ShowBubble");
}

void ATutorialController::Initialize(Callback<void()> onFinishedCallback) {
    _onFinishCallback = std::move(onFinishedCallback);
    SetHelperActive(DragHelper, false);
    SetHelperActive(ButtonHelper, false);
    if (TapToContinueButton) {
        TapToContinueButton->SignalClicked().AddListener({this, &ATutorialController::OnContinueClicked});
        HideTapToContinue(true);
    }
    CurrentStepIndex = 0;
    while (CurrentStep() && CurrentStep()->CheckAlreadyCompleted()) ++CurrentStepIndex;
    if (!CurrentStep()) return FinishTutorial();
    EnterStep(*CurrentStep());
    NotifyInitialized();
}
void ATutorialController::NotifyInitialized() {
    if (std::exchange(_hasNotifiedInitialized, true)) return;
    TriggerEvent(OnTutorialInitialize());
    if (auto* manager = AGame::Service<ITutorialsManager>()) manager->TutorialInitialized.Dispatch();
}

void ATutorialController::EnterStep(ATutorialStep& step) {
    const int index = CurrentStepIndex;  // the step may finish while it is set up, which changes CurrentStepIndex
    SetActive(step.HideOnEnter, false);
    SetActive(step.ShowOnEnter, true);
    Execute(step.ExecuteOnEnter);
    SetBlockRaycasts(step.BlockRaycasts);
    SetBackgroundDarkenerActive(step.DarkenBackground());
    if (TutorialSpotlight && step.HasSpotlight()) TutorialSpotlight->MaxCornerRadius = step.SpotlightMaxCornerRadius;
    try {
        SetUp(step);
    } catch (const NullReferenceError& error) {
        Log::Warning("Skipped step " + std::to_string(index) + " of the tutorial '" + _tutorialStepList->Name() +
                         "' because something that it needs is missing: " + error.what(),
                     this);
        return FinishStep();
    }
    SignalOnStepEntered.Dispatch(step, index);
}
void ATutorialController::SetUp(ATutorialStep& step) {
    const auto waitForCondition = [&] {
        if (step.WaitUntil) step.WaitUntil->RegisterCallback({this, &ATutorialController::FinishStep});
    };
    switch (step.StepType) {
        case TutorialStepType::TapToContinue:
            return InitializeStepTapToContinue(step);
        case TutorialStepType::ClickButton:
            return InitializeStepClickButton(step);
        case TutorialStepType::Drag:
            return InitializeStepDrag(step);
        case TutorialStepType::WaitUntil:
            return waitForCondition();
        case TutorialStepType::WaitForSeconds:
            _stepRoutine = Ref(AGame::Instance())->StartRoutine(AutoCompleteStep(step.SecondsToWait));
            return;
        case TutorialStepType::None:
            _stepRoutine = Ref(AGame::Instance())->StartRoutine(AutoCompleteStep(0));
            return;
        case TutorialStepType::ClickButtonWithExpiration:
            InitializeStepClickButton(step);
            return waitForCondition();
    }
    throw ArgumentRangeError("StepType", static_cast<int>(step.StepType));
}
Routine ATutorialController::Wait(float seconds) { co_await Seconds(seconds); }
Routine ATutorialController::AutoCompleteStep(float seconds) {
    if (seconds > 0) co_await Wait(seconds);
    FinishStep();
}

void ATutorialController::FinishStep() {
    ATutorialStep* step = CurrentStep();
    if (IsCurrentStepFinished || !step) return;
    IsCurrentStepFinished = true;
    const bool hasExited = TryOrFinishTutorial([&] {
        SignalOnWillExitStep.Dispatch(*step, CurrentStepIndex);
        if (BubbleController) BubbleController->HideBubble();
        OnStepExit(*step, CurrentStepIndex);
    });
    if (hasExited) StartRoutine(DoProceedToNextStep());
}
void ATutorialController::OnStepExit(ATutorialStep& step, int stepIndex) {
    SetActive(step.HideOnExit, false);
    SetActive(step.ShowOnExit, true);
    Execute(step.ExecuteOnExit);
    const ATutorialStep* next = GetStep(GetFollowingStepIndex(stepIndex));
    if (!next || !next->DarkenBackground()) SetBackgroundDarkenerActive(false);
    if (!next || !next->HasSpotlight()) UnfocusSpotlight(step);
    _stepRoutine.Stop();  // a delay that is still running must not finish a later step
    if (step.WaitUntil) step.WaitUntil->Cancel();
    switch (step.StepType) {
        case TutorialStepType::TapToContinue:
            return HideTapToContinue(false);
        case TutorialStepType::Drag:
            return FinalizeStepDrag(step);
        case TutorialStepType::None:
            return;
        case TutorialStepType::ClickButton:
        case TutorialStepType::WaitUntil:
        case TutorialStepType::WaitForSeconds:
        case TutorialStepType::ClickButtonWithExpiration:
            return FinalizeStepClickButton(step);
    }
    throw ArgumentRangeError("StepType", static_cast<int>(step.StepType));
}
int ATutorialController::GetFollowingStepIndex(int index) const {
    const ATutorialStep* step = GetStep(++index);
    while (step && !step->SkipOnlyIfPreviousSkipped && step->CheckAlreadyCompleted()) step = GetStep(++index);
    return index;
}
Routine ATutorialController::DoProceedToNextStep() {
    const bool blockRaycasts = BlockRaycasts();
    SetBlockRaycasts(true);
    int following = 0;
    if (!TryOrFinishTutorial([&] { following = GetFollowingStepIndex(CurrentStepIndex); })) co_return;
    if (GetStep(following)) co_await Seconds(0.2);
    SetBlockRaycasts(blockRaycasts);
    IsCurrentStepFinished = false;
    CurrentStepIndex = following;
    if (CurrentStep()) {
        TryOrFinishTutorial([&] { EnterStep(*CurrentStep()); });
    } else {
        TryOrLog([&] { NotifyInitialized(); }, this);  // not done yet if the only step finished while it was entered
        FinishTutorial();
    }
}
template <class Work> bool ATutorialController::TryOrFinishTutorial(const Work& work) {
    if (TryOrLog(work, this)) return true;
    IsCurrentStepFinished = true;
    TryOrLog([&] { NotifyInitialized(); }, this);
    FinishTutorial();
    return false;
}
void ATutorialController::FinishTutorial() {
    if (_isOver) return;
    TryOrLog(_onFinishCallback, this);
    _isOver = true;  // from now on another tutorial can be started
    DeactivateTutorial();
    TriggerEvent(OnTutorialDeactivate());
    if (auto* manager = AGame::Service<ITutorialsManager>()) manager->TutorialDeactivated.Dispatch();
}
void ATutorialController::DeactivateTutorial() { Destroy(&GetSceneObject()); }

// ---- Tap to continue

void ATutorialController::InitializeStepTapToContinue(ATutorialStep& step) {
    FocusSpotlight(step, {});
    _stepRoutine = Ref(AGame::Instance())->StartRoutine(WaitAndShowTapToContinue(step.TapToContinueDelay));
}
Routine ATutorialController::WaitAndShowTapToContinue(float delay) {
    co_await Wait(delay);
    ActivateTapToContinue();
}
void ATutorialController::ActivateTapToContinue() {
    if (TapToContinueButton) TapToContinueButton->SetInteractable(true);
    if (TapToContinueCanvasGroup) {
        Tweens::Kill(*TapToContinueCanvasGroup);
        Tweens::Fade(*TapToContinueCanvasGroup, 1, TapToContinueFadeDuration)
            .SetUnscaled()
            .OnComplete({this, &ATutorialController::OnTapToContinueActivated});
    } else if (TapToContinueText) {
        TapToContinueText->SetActive(true);
    }
}
void ATutorialController::HideTapToContinue(bool immediately) {
    if (TapToContinueButton) TapToContinueButton->SetInteractable(false);
    if (TapToContinueCanvasGroup) {
        Tweens::Kill(*TapToContinueCanvasGroup);
        if (immediately)
            TapToContinueCanvasGroup->SetAlpha(0);
        else
            Tweens::Fade(*TapToContinueCanvasGroup, 0, TapToContinueFadeDuration).SetUnscaled();
    } else if (TapToContinueText) {
        TapToContinueText->SetActive(false);
    }
}
Graphic* ATutorialController::TapArea() const { return TapToContinueButton ? TapToContinueButton->Get<Graphic>() : nullptr; }
bool ATutorialController::BlockRaycasts() const { return TapArea() && TapArea()->IsRaycastTarget(); }
void ATutorialController::SetBlockRaycasts(bool block) {
    if (Graphic* area = TapArea()) area->SetRaycastTarget(block);
}

// ---- Clicks and drags. A helper object covers what the player has to touch, follows it, and passes the input on to it.

void ATutorialController::InitializeStepClickButton(ATutorialStep& step) {
    _clickTarget = &FindOrThrow(step.ClickTarget, "clickTarget");
    ButtonHelper->GetSceneObject().SetActive(true);
    TutorialUtils::MatchPosition(ButtonHelper->GetSceneObject(), _clickTarget);
    FocusSpotlight(step, {_clickTarget});
    ButtonHelper->SignalClicked().AddListener({this, &ATutorialController::PressClickTarget});
}
void ATutorialController::OnLateFrame() {
    if (_clickTarget && ButtonHelper && ButtonHelper->GetSceneObject().IsActive())
        TutorialUtils::MatchPosition(ButtonHelper->GetSceneObject(), _clickTarget);
}
void ATutorialController::PressClickTarget() {
    for (const Pointer::Kind kind : {Pointer::Kind::Down, Pointer::Kind::Up, Pointer::Kind::Click}) {
        if (!_clickTarget) break;
        TutorialPointerEventData event;
        event.Position = Vec2(_clickTarget->GetTransform().Position());
        event.Hovered = {_clickTarget};
        TryOrLog([&] { Pointer::Send(*_clickTarget, kind, event); }, _clickTarget);
    }
    FinishStep();
}
void ATutorialController::FinalizeStepClickButton(ATutorialStep& step) {
    if (ButtonHelper) ButtonHelper->SignalClicked().RemoveListener({this, &ATutorialController::PressClickTarget});
    SetHelperActive(ButtonHelper, false);
    UnfocusSpotlight(step);
}

void ATutorialController::InitializeStepDrag(ATutorialStep& step) {
    const Ref<SceneObject> dragSubject = &FindOrThrow(step.DragFrom, "dragSubject"), dragTarget = &FindOrThrow(step.DragTo, "dragTarget");
    DragHelper->GetSceneObject().SetActive(true);
    TutorialUtils::MatchPosition(DragHelper->GetSceneObject(), dragSubject);
    FocusSpotlight(step, {dragSubject, dragTarget});
    DragHelper->AssignDragSubject(dragSubject, dragTarget);
    DragHelper->OnDragSuccess().AddListener({this, &ATutorialController::FinishStep});
}
void ATutorialController::FinalizeStepDrag(ATutorialStep& step) {
    if (DragHelper) DragHelper->OnDragSuccess().RemoveListener({this, &ATutorialController::FinishStep});
    SetHelperActive(DragHelper, false);
    UnfocusSpotlight(step);
}

// ---- Bubble, spotlight and dark background

void ATutorialController::ShowBubble() {
    const ATutorialStep* step = CurrentStep();
    if (BubbleController && step && step->ShowBubble && !IsCurrentStepFinished && !step->GetBubbleTerm().empty())
        BubbleController->ShowBubble(*step);
}
void ATutorialController::FocusSpotlight(const ATutorialStep& step, Targets stepTargets) const {
    if (!step.HasSpotlight() || !TutorialSpotlight) return;
    std::vector<Ref<RectTransform>> targets;
    for (const auto& reference : step.AdditionalSpotlightTargets)
        targets.emplace_back(RectTransform::From(&FindOrThrow(reference, "spotlightTarget").GetTransform()));
    for (const Ref<SceneObject>& target : stepTargets) targets.emplace_back(RectTransform::From(&target->GetTransform()));
    TutorialSpotlight->FocusAt(targets);
}
void ATutorialController::UnfocusSpotlight(const ATutorialStep& step) const {
    if (step.HasSpotlight() && TutorialSpotlight) TutorialSpotlight->Unfocus();
}
void ATutorialController::SetBackgroundDarkenerActive(bool active) const {
    if (!BackgroundDarkener) return;
    Tweens::Kill(*BackgroundDarkener);
    Tweens::Fade(*BackgroundDarkener, active ? 1.f : 0.f, 0.3f).SetUnscaled();
}

}  // namespace Orvik::Tutorials
