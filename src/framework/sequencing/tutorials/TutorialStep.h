#pragma once
#include <array>
#include <memory>
#include <string>
#include <vector>

#include "engine/content/DataAsset.h"
#include "engine/core/Callback.h"
#include "engine/core/TypeBuilder.h"

namespace Engine {
class SceneObject;
}
namespace Orvik::Conditions {
class ICondition;
}

// The data of a tutorial: a list of steps. ATutorialController plays the steps. TutorialReferences.h lets steps refer to objects in a
// scene.
namespace Orvik::Tutorials {

enum class TutorialStepType : std::int32_t {
    TapToContinue = 0,
    ClickButton = 1,
    Drag = 2,
    WaitUntil = 3,
    WaitForSeconds = 4,
    None = 5,                       // has no task and ends without a delay
    ClickButtonWithExpiration = 6,  // ends with the click or with WaitUntil, whichever comes first
};
inline std::array<Engine::EnumName, 7> EnumNames(TutorialStepType) {
    return {{{"TapToContinue", 0},
             {"ClickButton", 1},
             {"Drag", 2},
             {"WaitUntil", 3},
             {"WaitForSeconds", 4},
             {"None", 5},
             {"ClickButtonWithExpiration", 6}}};
}
enum class TutorialOverlayType : std::int32_t { None = 0, DarkenBg = 1, Spotlight = 2 };
inline std::array<Engine::EnumName, 3> EnumNames(TutorialOverlayType) { return {{{"None", 0}, {"DarkenBg", 1}, {"Spotlight", 2}}}; }

class ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<ATutorialAction>&) {}
    virtual ~ATutorialAction() = default;
    virtual void Execute() = 0;
};

namespace WaitUntil {
class ATutorialWaitUntil : public Engine::RefTarget {
public:
    static void Describe(Engine::TypeBuilder<ATutorialWaitUntil>&) {}
    virtual ~ATutorialWaitUntil() = default;
    virtual void RegisterCallback(Engine::Callback<void()> callback) = 0;  // starts waiting; calls the callback once, when the waiting ends
    virtual void Cancel() = 0;                                             // stops waiting without calling the callback
    virtual std::string ToText() const;
};
}  // namespace WaitUntil

namespace SceneObjectReferences {
class ATutorialSceneObjectReference : public Engine::DataAsset {  // lets an asset refer to an object in a scene
public:
    static void Describe(Engine::TypeBuilder<ATutorialSceneObjectReference>& type) { type.Base<DataAsset>(); }
    virtual Engine::Ref<Engine::SceneObject> GetValue() = 0;
};
}  // namespace SceneObjectReferences

class ATutorialStep {
public:
    using SceneObjectReference = Engine::Ref<SceneObjectReferences::ATutorialSceneObjectReference>;
    using ReferenceList = std::vector<SceneObjectReference>;
    using ActionList = std::vector<std::shared_ptr<ATutorialAction>>;

    static void Describe(Engine::TypeBuilder<ATutorialStep>& type);
    virtual ~ATutorialStep() = default;
    virtual std::string GetBubbleTerm() const = 0;
    virtual std::string GetBubbleMessage() const = 0;

    bool HasSpotlight() const { return OverlayType == TutorialOverlayType::Spotlight; }
    bool DarkenBackground() const { return OverlayType == TutorialOverlayType::DarkenBg; }
    bool CheckAlreadyCompleted() const;  // returns true if any condition in SkipStepIfAnyTrue is fulfilled

    // Functions for an editor. They describe the step and check its spotlight targets.
    std::string GetTaskSummary() const;
    std::string GetStepSummary() const;
    std::string OnEnterTitle() const;
    std::string OnExitTitle() const;
    std::string SpotlightTargetsLabel() const;
    bool IsSpotlightTargetsEmpty() const { return AdditionalSpotlightTargets.empty() || !AdditionalSpotlightTargets.front(); }
    bool IsSpotlightTargetsRequired() const { return !IsButtonClickStep() && !IsDragStep(); }
    bool IsSpotlightTargetUnnecessary(bool isEmpty, std::string& message) const;
    bool IsSpotlightTargetsWarning() const { return !SpotlightTargetsWarningMessage().empty(); }
    std::string SpotlightTargetsWarningMessage() const;
    bool IsDragStep() const { return StepType == TutorialStepType::Drag; }
    bool IsButtonClickStep() const { return StepType == TutorialStepType::ClickButton; }
    bool IsTapToContinueStep() const { return StepType == TutorialStepType::TapToContinue; }
    bool IsWaitUntilStep() const { return StepType == TutorialStepType::WaitUntil; }
    bool IsWaitForSecondsStep() const { return StepType == TutorialStepType::WaitForSeconds; }

    std::string StepName;  // shown by GetStepSummary()
    bool ShowBubble = true;
    ReferenceList HideOnEnter, ShowOnEnter;
    ActionList ExecuteOnEnter;
    ReferenceList HideOnExit, ShowOnExit;
    ActionList ExecuteOnExit;
    TutorialStepType StepType = TutorialStepType::TapToContinue;
    float TapToContinueDelay = 0.15f;
    std::shared_ptr<Tutorials::WaitUntil::ATutorialWaitUntil> WaitUntil;
    float SecondsToWait = 0.3f;
    bool BlockRaycasts = true;  // if true, the overlay blocks the objects behind it
    TutorialOverlayType OverlayType = TutorialOverlayType::None;
    float SpotlightMaxCornerRadius = 0;  // in pixels; if less than 1, the hole is a circle
    SceneObjectReference DragFrom, DragTo, ClickTarget;
    ReferenceList AdditionalSpotlightTargets;
    // If true, SkipStepIfAnyTrue can only skip this step at the start of the tutorial, together with all steps before it.
    bool SkipOnlyIfPreviousSkipped = false;
    std::vector<std::shared_ptr<Conditions::ICondition>> SkipStepIfAnyTrue;
};

class ATutorialStepList : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<ATutorialStepList>& type);
    bool IsReadyToStart() const;  // returns true if all StartConditions are fulfilled; a null condition counts as not fulfilled
    virtual ATutorialStep* GetStep(int index) = 0;  // returns null if the index is out of range

    std::string AnalyticsID;
    std::vector<std::shared_ptr<Conditions::ICondition>> StartConditions;
};

template <std::derived_from<ATutorialStep> TTutorialStep> class ATutorialStepListOf : public ATutorialStepList {
public:
    static void Describe(Engine::TypeBuilder<ATutorialStepListOf>& type) {
        type.template Name<TTutorialStep>("Orvik.Tutorials.ATutorialStepList")
            .template Base<ATutorialStepList>()
            .template Field<&ATutorialStepListOf::_steps>("_steps");
    }
    ATutorialStep* GetStep(int index) override {
        const bool isInRange = index >= 0 && index < static_cast<int>(_steps.size());
        return isInRange ? &_steps[static_cast<std::size_t>(index)] : nullptr;
    }
    std::vector<TTutorialStep>& Steps() { return _steps; }

private:
    std::vector<TTutorialStep> _steps;
};

}  // namespace Orvik::Tutorials
