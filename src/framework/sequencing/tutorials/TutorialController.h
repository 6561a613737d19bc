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

// Plays the steps of a tutorial one after the other. This component sits on the root object of the tutorial's overlay, which destroys
// itself at the end. Steps wait in game time, so they pause with the game; the overlay is animated in real time.
//
// If an object that a step needs is missing, the step is skipped with a warning. Any other error in a running tutorial is logged and
// finishes the tutorial, because its overlay would otherwise block all input for ever.
//
// All references to parts of the overlay are optional. Without DragHelper or ButtonHelper, the steps that need them are skipped. Without
// TapToContinueButton, a derived class has to call FinishStep() to end TapToContinue steps.
class ATutorialController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ATutorialController>& type);

    virtual void SetTutorialStepList(Engine::Ref<ATutorialStepList> stepList) { _tutorialStepList = stepList; }
    virtual void Initialize(Engine::Callback<void()> onFinishedCallback);  // enters the first step that is not completed yet
    ATutorialStep* CurrentStep() const { return GetStep(CurrentStepIndex); }
    ATutorialStep* GetStep(int index) const { return _tutorialStepList ? _tutorialStepList->GetStep(index) : nullptr; }
    void FinishStep();  // does nothing if the current step is finished already
    void ShowBubble();  // to be called by a derived controller or by an event in a content file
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
    virtual Engine::Routine Wait(float seconds);  // used for all delays within a step
    void OnLateFrame() override;
    void OnDestroy() override { _stepRoutine.Stop(); }

    Engine::Ref<TutorialDragHelper> DragHelper;
    Engine::Ref<Engine::Button> ButtonHelper;
    Engine::Ref<Engine::CanvasGroup> BackgroundDarkener;
    Engine::Ref<TutorialBubbleController> BubbleController;
    Engine::Ref<TutorialSpotlightController> TutorialSpotlight;
    Engine::Ref<Engine::Button> TapToContinueButton;  // covers the whole screen
    Engine::Ref<Engine::SceneObject> TapToContinueText;
    Engine::Ref<Engine::CanvasGroup> TapToContinueCanvasGroup;  // if set, it is faded instead of switching TapToContinueText on and off
    float TapToContinueFadeDuration = 0.1f;

private:
    using Targets = std::initializer_list<Engine::Ref<Engine::SceneObject>>;

    void SetUp(ATutorialStep& step);
    void InitializeStepTapToContinue(ATutorialStep& step);
    Engine::Routine WaitAndShowTapToContinue(float delay);
    void ActivateTapToContinue();
    Engine::Routine AutoCompleteStep(float seconds);
    void PressClickTarget();
    void FocusSpotlight(const ATutorialStep& step, Targets stepTargets) const;
    void UnfocusSpotlight(const ATutorialStep& step) const;
    void SetBackgroundDarkenerActive(bool active) const;
    int GetFollowingStepIndex(int index) const;
    void NotifyInitialized();  // does nothing after the first call
    Engine::Routine DoProceedToNextStep();
    template <class Work> bool TryOrFinishTutorial(const Work& work);  // if work throws: finishes the tutorial and returns false
    void FinishTutorial();
    Engine::Graphic* TapArea() const;

    Engine::Ref<ATutorialStepList> _tutorialStepList;
    int CurrentStepIndex = 0;
    bool IsCurrentStepFinished = false, _hasNotifiedInitialized = false, _isOver = false;
    Engine::Callback<void()> _onFinishCallback;
    Engine::RoutineHandle _stepRoutine;  // the delay of the current step
    Engine::Ref<Engine::SceneObject> _clickTarget;
};

// A controller that only accepts lists with steps of type TTutorialStep.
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
