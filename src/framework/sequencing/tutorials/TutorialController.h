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

// On the root of the overlay that a tutorial is played with. One step after the other: it is entered, the player does what it asks,
// it is left, and after a breath the next one comes. Waits are game time, so they stand still with the game; what moves here is real
// time. What a step needs and does not find ends it with a warning; any other error in a running tutorial is logged and ends it as if
// it had been finished, for the overlay holds all input. At the end the overlay destroys itself.
//
// All parts of the overlay are optional; a step that needs one that is not there is passed over.
class ATutorialController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ATutorialController>& type);

    virtual void SetTutorialStepList(Engine::Ref<ATutorialStepList> stepList) { _tutorialStepList = stepList; }
    virtual void Initialize(Engine::Callback<void()> onFinishedCallback);  // enters the first step that is still to be done
    ATutorialStep* CurrentStep() const { return GetStep(CurrentStepIndex); }
    ATutorialStep* GetStep(int index) const { return _tutorialStepList ? _tutorialStepList->GetStep(index) : nullptr; }
    void FinishStep();  // once for each step
    void ShowBubble();  // for the template or a derived controller; nothing here calls it
    bool BlockRaycasts() const;
    void SetBlockRaycasts(bool block);
    bool IsOver() const { return _isOver; }

    Engine::Signal<ATutorialStep&, int> SignalOnStepEntered, SignalOnWillExitStep;  // with its index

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
    virtual Engine::Routine Wait(float seconds);  // what steps wait with
    void OnLateFrame() override;
    void OnDestroy() override { _stepRoutine.Stop(); }

    Engine::Ref<TutorialDragHelper> DragHelper;
    Engine::Ref<Engine::Button> ButtonHelper;
    Engine::Ref<Engine::CanvasGroup> BackgroundDarkener;
    Engine::Ref<TutorialBubbleController> BubbleController;
    Engine::Ref<TutorialSpotlightController> TutorialSpotlight;
    Engine::Ref<Engine::Button> TapToContinueButton;  // covers everything
    Engine::Ref<Engine::SceneObject> TapToContinueText;
    Engine::Ref<Engine::CanvasGroup> TapToContinueCanvasGroup;  // instead of the text
    float TapToContinueFadeDuration = 0.1f;

private:
    using Targets = std::initializer_list<Engine::Ref<Engine::SceneObject>>;

    void SetUp(ATutorialStep& step);
    void InitializeStepTapToContinue(ATutorialStep& step);
    Engine::Routine WaitAndShowTapToContinue(float delay);
    void ActivateTapToContinue();
    Engine::Routine AutoCompleteStep(float seconds);
    void PressClickTarget();
    void FocusSpotlight(const ATutorialStep& step, Targets ownTargets) const;
    void UnfocusSpotlight(const ATutorialStep& step) const;
    void SetBackgroundDarkenerActive(bool active) const;
    int GetFollowingStepIndex(int index) const;
    void TellInitialized();  // once
    Engine::Routine DoProceedToNextStep();
    template <class Work> bool TryOrFinish(const Work& work);  // false: it failed, and the tutorial is over
    void FinishTutorial();
    Engine::Graphic* TapArea() const;

    Engine::Ref<ATutorialStepList> _tutorialStepList;
    int CurrentStepIndex = 0;
    bool IsCurrentStepFinished = false, _isInitializedTold = false, _isOver = false;
    Engine::Callback<void()> _onFinishCallback;
    Engine::RoutineHandle _stepRoutine;  // of the current step
    Engine::Ref<Engine::SceneObject> _clickTarget;
};

template <std::derived_from<ATutorialStep> TTutorialStep> class ATutorialControllerOf
    : public ATutorialController {  // of one kind of steps
public:
    static void Describe(Engine::TypeBuilder<ATutorialControllerOf>& type) {
        type.template Name<TTutorialStep>("Orvik.Tutorials.ATutorialController").template Base<ATutorialController>();
    }
    void SetTutorialStepList(Engine::Ref<ATutorialStepList> stepList) override {
        if (stepList && !Engine::Cast<ATutorialStepListOf<TTutorialStep>>(stepList.Get()))
            throw Engine::InvalidCastError("'" + stepList->Name() + "' has steps of another kind");
        ATutorialController::SetTutorialStepList(stepList);
    }
};

}  // namespace Orvik::Tutorials
