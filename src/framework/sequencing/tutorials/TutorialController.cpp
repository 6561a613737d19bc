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

void SetObjectsActive(const ATutorialStep::ReferenceList& references, bool active) {
    for (const auto& reference : references) {
        const Ref<SceneObject> object = reference ? reference->GetValue() : nullptr;
        if (object) object->SetActive(active);
    }
}
void ExecuteActions(const ATutorialStep::ActionList& actions) {
    for (const auto& action : actions)
        if (action) action->Execute();
}
SceneObject& GetObjectOrThrow(const ATutorialStep::SceneObjectReference& reference, const char* errorText) {
    const Ref<SceneObject> object = reference ? reference->GetValue() : nullptr;
    if (!object) throw NullReferenceError(errorText);
    return *object;
}
template <class T> void SetHelperActive(const Ref<T>& helper, bool active) {
    if (helper) helper->GetSceneObject().SetActive(active);
}
template <class Event> void TriggerEvent(const Event& event) {
    auto* eventAggregator = AGame::Service<Core::Events::EventAggregator>();
    if (eventAggregator) eventAggregator->Trigger(event);
}
// Starts a coroutine that does not end when the overlay is deactivated.
RoutineHandle StartRoutineOfGame(Routine routine) {
    const Ref<AGame> game = AGame::Instance();
    return game->StartRoutine(std::move(routine));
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

void ATutorialController::HideStepHelpers() {
    SetHelperActive(DragHelper, false);
    SetHelperActive(ButtonHelper, false);
    if (TapToContinueButton) {
        TapToContinueButton->SignalClicked().AddListener({this, &ATutorialController::OnContinueClicked});
        HideTapToContinue(/*immediately=*/true);
    }
}
void ATutorialController::Initialize(Callback<void()> onFinishedCallback) {
    _onFinishCallback = std::move(onFinishedCallback);
    HideStepHelpers();

    // Begin with the first step that the player has not completed yet.
    CurrentStepIndex = 0;
    while (CurrentStep() && CurrentStep()->CheckAlreadyCompleted()) ++CurrentStepIndex;
    if (!CurrentStep()) {
        FinishTutorial();
        return;
    }
    EnterStep(*CurrentStep());
    NotifyInitialized();
}
void ATutorialController::NotifyInitialized() {
    if (std::exchange(_hasNotifiedInitialized, true)) return;
    TriggerEvent(OnTutorialInitialize());
    if (auto* manager = AGame::Service<ITutorialsManager>()) manager->TutorialInitialized.Dispatch();
}

void ATutorialController::PrepareScene(const ATutorialStep& step) {
    SetObjectsActive(step.HideOnEnter, false);
    SetObjectsActive(step.ShowOnEnter, true);
    ExecuteActions(step.ExecuteOnEnter);
    SetBlockRaycasts(step.BlockRaycasts);
    SetBackgroundDarkenerActive(step.DarkenBackground());
    if (TutorialSpotlight && step.HasSpotlight()) TutorialSpotlight->MaxCornerRadius = step.SpotlightMaxCornerRadius;
}
void ATutorialController::EnterStep(ATutorialStep& step) {
    const int stepIndex = CurrentStepIndex;  // CurrentStepIndex may change if the step finishes during this function

    PrepareScene(step);

    // StartTask() throws a NullReferenceError if an object that the step needs is missing. In this case, skip the step.
    try {
        StartTask(step);
    } catch (const NullReferenceError& error) {
        Log::Warning("Skipped step " + std::to_string(stepIndex) + " of the tutorial '" + _tutorialStepList->Name() +
                         "' because something that it needs is missing: " + error.what(),
                     this);
        FinishStep();
        return;
    }
    SignalOnStepEntered.Dispatch(step, stepIndex);
}
void ATutorialController::StartTask(ATutorialStep& step) {
    switch (step.StepType) {
        case TutorialStepType::TapToContinue:
            InitializeStepTapToContinue(step);
            break;
        case TutorialStepType::ClickButton:
            InitializeStepClickButton(step);
            break;
        case TutorialStepType::Drag:
            InitializeStepDrag(step);
            break;
        case TutorialStepType::WaitUntil:
            StartWaitingForCondition(step);
            break;
        case TutorialStepType::WaitForSeconds:
            _stepRoutine = StartRoutineOfGame(AutoCompleteStep(step.SecondsToWait));
            break;
        case TutorialStepType::None:
            _stepRoutine = StartRoutineOfGame(AutoCompleteStep(/*seconds=*/0));
            break;
        case TutorialStepType::ClickButtonWithExpiration:
            InitializeStepClickButton(step);
            StartWaitingForCondition(step);
            break;
        default:
            throw ArgumentRangeError("StepType", static_cast<int>(step.StepType));
    }
}
void ATutorialController::StartWaitingForCondition(ATutorialStep& step) {
    if (step.WaitUntil) step.WaitUntil->RegisterCallback({this, &ATutorialController::FinishStep});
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

    // If this fails, the whole tutorial ends, so that its overlay does not block all input forever.
    const bool hasExited = TryOrFinishTutorial([&] { ExitStep(*step); });
    if (hasExited) StartRoutine(DoProceedToNextStep());
}
void ATutorialController::ExitStep(ATutorialStep& step) {
    SignalOnWillExitStep.Dispatch(step, CurrentStepIndex);
    if (BubbleController) BubbleController->HideBubble();
    OnStepExit(step, CurrentStepIndex);
}
void ATutorialController::OnStepExit(ATutorialStep& step, int stepIndex) {
    SetObjectsActive(step.HideOnExit, false);
    SetObjectsActive(step.ShowOnExit, true);
    ExecuteActions(step.ExecuteOnExit);

    // Remove the dark background and the spotlight if the next step does not use them.
    const ATutorialStep* nextStep = GetStep(GetFollowingStepIndex(stepIndex));
    const bool staysDark = nextStep && nextStep->DarkenBackground();
    const bool keepsSpotlight = nextStep && nextStep->HasSpotlight();
    if (!staysDark) SetBackgroundDarkenerActive(false);
    if (!keepsSpotlight) UnfocusSpotlight(step);

    // Cancel the delay and the condition of this step. Otherwise, the delay or the condition could finish a later step.
    _stepRoutine.Stop();
    if (step.WaitUntil) step.WaitUntil->Cancel();

    EndTask(step);
}
void ATutorialController::EndTask(ATutorialStep& step) {
    switch (step.StepType) {
        case TutorialStepType::TapToContinue:
            HideTapToContinue(/*immediately=*/false);
            break;
        case TutorialStepType::Drag:
            FinalizeStepDrag(step);
            break;
        case TutorialStepType::None:
            break;
        case TutorialStepType::ClickButton:
        case TutorialStepType::WaitUntil:
        case TutorialStepType::WaitForSeconds:
        case TutorialStepType::ClickButtonWithExpiration:
            FinalizeStepClickButton(step);  // for steps without a button, this removes the spotlight
            break;
        default:
            throw ArgumentRangeError("StepType", static_cast<int>(step.StepType));
    }
}
// Returns the index of the next step that is not skipped. The index is out of range after the last step.
int ATutorialController::GetFollowingStepIndex(int index) const {
    const auto shouldSkip = [](const ATutorialStep& step) { return !step.SkipOnlyIfPreviousSkipped && step.CheckAlreadyCompleted(); };
    ++index;
    while (GetStep(index) && shouldSkip(*GetStep(index))) ++index;
    return index;
}
Routine ATutorialController::DoProceedToNextStep() {
    // Block the input between the two steps.
    const bool wasBlockingRaycasts = BlockRaycasts();
    SetBlockRaycasts(true);

    // An error in a step finishes the tutorial, which also removes its overlay that blocks the input.
    int nextStepIndex = 0;
    const bool hasSucceeded = TryOrFinishTutorial([&] { nextStepIndex = GetFollowingStepIndex(CurrentStepIndex); });
    if (!hasSucceeded) co_return;

    constexpr double secondsBetweenSteps = 0.2;
    const bool hasNextStep = GetStep(nextStepIndex) != nullptr;
    if (hasNextStep) co_await Seconds(secondsBetweenSteps);
    SetBlockRaycasts(wasBlockingRaycasts);

    IsCurrentStepFinished = false;
    CurrentStepIndex = nextStepIndex;
    EnterCurrentStepOrFinish();
}
void ATutorialController::EnterCurrentStepOrFinish() {
    if (CurrentStep()) {
        TryOrFinishTutorial([&] { EnterStep(*CurrentStep()); });
    } else {
        // If the tutorial ends while Initialize() is still entering the first step, its start has not been reported yet.
        TryOrLog([&] { NotifyInitialized(); }, this);
        FinishTutorial();
    }
}
template <class Function> bool ATutorialController::TryOrFinishTutorial(const Function& function) {
    if (TryOrLog(function, this)) return true;
    IsCurrentStepFinished = true;
    TryOrLog([&] { NotifyInitialized(); }, this);
    FinishTutorial();
    return false;
}
void ATutorialController::FinishTutorial() {
    if (_isOver) return;
    TryOrLog(_onFinishCallback, this);
    _isOver = true;  // from now on, another tutorial can be started
    DeactivateTutorial();
    TriggerEvent(OnTutorialDeactivate());
    if (auto* manager = AGame::Service<ITutorialsManager>()) manager->TutorialDeactivated.Dispatch();
}
void ATutorialController::DeactivateTutorial() { Destroy(&GetSceneObject()); }

// ---- Tap to continue

void ATutorialController::InitializeStepTapToContinue(ATutorialStep& step) {
    FocusSpotlight(step, /*stepTargets=*/{});
    _stepRoutine = StartRoutineOfGame(WaitAndShowTapToContinue(step.TapToContinueDelay));
}
Routine ATutorialController::WaitAndShowTapToContinue(float delay) {
    co_await Wait(delay);
    ActivateTapToContinue();
}
void ATutorialController::ActivateTapToContinue() {
    if (TapToContinueButton) TapToContinueButton->SetInteractable(true);

    // Fade the hint in. Without a canvas group, the text appears immediately.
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

    // Fade the hint out. Without a canvas group, the text disappears immediately.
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

// While the graphic of TapToContinueButton is a raycast target, it blocks the objects behind it.
Graphic* ATutorialController::GetTapAreaGraphic() const { return TapToContinueButton ? TapToContinueButton->Get<Graphic>() : nullptr; }
bool ATutorialController::BlockRaycasts() const {
    const Graphic* tapArea = GetTapAreaGraphic();
    return tapArea && tapArea->IsRaycastTarget();
}
void ATutorialController::SetBlockRaycasts(bool block) {
    Graphic* tapArea = GetTapAreaGraphic();
    if (tapArea) tapArea->SetRaycastTarget(block);
}

// ---- Clicks and drags

// ButtonHelper and DragHelper follow the object that the player has to touch, and pass the input on to this object.

void ATutorialController::InitializeStepClickButton(ATutorialStep& step) {
    _clickTarget = &GetObjectOrThrow(step.ClickTarget, "clickTarget");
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
        if (!_clickTarget) break;  // the target may be destroyed when it receives an event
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
    const Ref<SceneObject> dragSubject = &GetObjectOrThrow(step.DragFrom, "dragSubject");
    const Ref<SceneObject> dragTarget = &GetObjectOrThrow(step.DragTo, "dragTarget");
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
    if (!BubbleController || !step || IsCurrentStepFinished) return;
    const bool hasBubble = step->ShowBubble && !step->GetBubbleTerm().empty();
    if (hasBubble) BubbleController->ShowBubble(*step);
}
void ATutorialController::FocusSpotlight(const ATutorialStep& step, Targets stepTargets) const {
    if (!step.HasSpotlight() || !TutorialSpotlight) return;
    std::vector<Ref<RectTransform>> targets;
    const auto addTarget = [&](SceneObject& object) { targets.emplace_back(RectTransform::From(&object.GetTransform())); };
    for (const auto& reference : step.AdditionalSpotlightTargets) addTarget(GetObjectOrThrow(reference, "spotlightTarget"));
    for (const Ref<SceneObject>& target : stepTargets) addTarget(*target);
    TutorialSpotlight->FocusAt(targets);
}
void ATutorialController::UnfocusSpotlight(const ATutorialStep& step) const {
    if (step.HasSpotlight() && TutorialSpotlight) TutorialSpotlight->Unfocus();
}
void ATutorialController::SetBackgroundDarkenerActive(bool active) const {
    if (!BackgroundDarkener) return;
    constexpr float fadeDuration = 0.3f;
    const float alpha = active ? 1 : 0;
    Tweens::Kill(*BackgroundDarkener);
    Tweens::Fade(*BackgroundDarkener, alpha, fadeDuration).SetUnscaled();
}

}  // namespace Orvik::Tutorials
