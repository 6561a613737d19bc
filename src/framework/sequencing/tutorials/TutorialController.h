#pragma once
#include "engine/core/Error.h"
#include "engine/core/Routine.h"
#include "engine/core/Signal.h"
#include "engine/scene/Component.h"
#include "framework/sequencing/tutorials/TutorialStep.h"

namespace Engine {
class Button;
class CanvasGroup;
class Graphic;
class RectTransform;
}  // namespace Engine

namespace Orvik::Tutorials {
class TutorialBubbleController;
class TutorialDragHelper;
class TutorialSpotlightController;

// Plays the steps of a tutorial one after the other. This component is on the root object of the tutorial's overlay, and destroys the
// object at the end.
//
// If an object that a step needs is missing, the step is skipped with a warning. Most other errors finish the tutorial, because its overlay
// could otherwise block all input.
//
// All references to parts of the overlay are optional. Without DragHelper or ButtonHelper, the steps that need them are skipped. Without
// TapToContinueButton, a derived class has to call FinishStep() to end TapToContinue steps.
class ATutorialController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ATutorialController>& type);

    virtual void SetTutorialStepList(Engine::Ref<ATutorialStepList> stepList) { _tutorialStepList = stepList; }
    // Enters the first step that is not completed yet, or finishes the tutorial if there is no such step.
    virtual void Initialize(Engine::Callback<void()> onFinishedCallback);
    ATutorialStep* CurrentStep() const { return GetStep(CurrentStepIndex); }
    ATutorialStep* GetStep(int index) const { return _tutorialStepList ? _tutorialStepList->GetStep(index) : nullptr; }
    void FinishStep();  // does nothing if the current step is already finished
    void ShowBubble();  // shows the bubble of the current step, if the step has one
    bool BlockRaycasts() const;
    void SetBlockRaycasts(bool block);
    bool IsOver() const { return _isOver; }

    Engine::Signal<ATutorialStep&, int> SignalOnStepEntered, SignalOnWillExitStep;  // arguments: the step and its index

protected:
    virtual void OnTapToContinueActivated() {}
    virtual void OnContinueClicked() { FinishStep(); }
    virtual void HideTapToContinue(bool immediately);
    virtual void EnterStep(ATutorialStep& step);
    virtual void OnStepExit(ATutorialStep& step, int stepIndex);
    virtual void InitializeStepClickButton(ATutorialStep& step);
    virtual void FinalizeStepClickButton(ATutorialStep& step);
    virtual void InitializeStepDrag(ATutorialStep& step);
    virtual void FinalizeStepDrag(ATutorialStep& step);
    virtual void DeactivateTutorial();
    virtual Engine::Routine Wait(float seconds);  // used for the delays of steps; by default, waits in scaled time
    void OnLateFrame() override;
    void OnDestroy() override { _stepRoutine.Stop(); }

    Engine::Ref<TutorialDragHelper> DragHelper;
    Engine::Ref<Engine::Button> ButtonHelper;
    Engine::Ref<Engine::CanvasGroup> BackgroundDarkener;
    Engine::Ref<TutorialBubbleController> BubbleController;
    Engine::Ref<TutorialSpotlightController> TutorialSpotlight;
    Engine::Ref<Engine::Button> TapToContinueButton;  // has to cover the whole screen, because it also blocks the objects behind it
    Engine::Ref<Engine::SceneObject> TapToContinueText;
    // This group fades in and out. If the group is null, TapToContinueText is switched on and off instead.
    Engine::Ref<Engine::CanvasGroup> TapToContinueCanvasGroup;
    float TapToContinueFadeDuration = 0.1f;

private:
    using Targets = std::initializer_list<Engine::Ref<Engine::SceneObject>>;

    void HideStepHelpers();
    void EnterCurrentStepOrFinish();
    void PrepareScene(const ATutorialStep& step);
    void ExitStep(ATutorialStep& step);
    void StartTask(ATutorialStep& step);  // prepares what the player has to do, or what the step waits for
    void EndTask(ATutorialStep& step);    // removes what the overlay has shown for the task
    void StartWaitingForCondition(ATutorialStep& step);
    void InitializeStepTapToContinue(ATutorialStep& step);
    Engine::Routine WaitAndShowTapToContinue(float delay);
    void ActivateTapToContinue();
    Engine::Routine AutoCompleteStep(float seconds);
    void PressClickTarget();
    void FocusSpotlight(const ATutorialStep& step, Targets stepTargets) const;
    void UnfocusSpotlight(const ATutorialStep& step) const;
    void SetBackgroundDarkenerActive(bool active) const;
    int GetFollowingStepIndex(int index) const;
    void NotifyInitialized();  // reports the start of the tutorial; does nothing after the first call
    Engine::Routine DoProceedToNextStep();
    // Calls the function and returns true. If the function throws, logs the error, finishes the tutorial and returns false.
    template <class Function> bool TryOrFinishTutorial(const Function& function);
    void FinishTutorial();
    Engine::Graphic* GetTapAreaGraphic() const;

    Engine::Ref<ATutorialStepList> _tutorialStepList;
    int CurrentStepIndex = 0;
    bool IsCurrentStepFinished = false, _hasNotifiedInitialized = false, _isOver = false;
    Engine::Callback<void()> _onFinishCallback;
    Engine::RoutineHandle _stepRoutine;  // waits for the delay of the current step
    Engine::Ref<Engine::SceneObject> _clickTarget;
};

// A controller for lists with steps of type TTutorialStep.
template <std::derived_from<ATutorialStep> TTutorialStep> class ATutorialControllerOf : public ATutorialController {
public:
    static void Describe(Engine::TypeBuilder<ATutorialControllerOf>& type) {
        type.template Name<TTutorialStep>("Orvik.Tutorials.ATutorialController").template Base<ATutorialController>();
    }
    void SetTutorialStepList(Engine::Ref<ATutorialStepList> stepList) override {
        if (stepList && !Engine::Cast<ATutorialStepListOf<TTutorialStep>>(stepList.Get()))
            throw Engine::InvalidCastError("the steps of '" + stepList->Name() + "' have the wrong type for this controller");
        ATutorialController::SetTutorialStepList(stepList);
    }
};

}  // namespace Orvik::Tutorials
