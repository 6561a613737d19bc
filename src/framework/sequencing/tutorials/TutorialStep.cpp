#include "framework/sequencing/tutorials/TutorialStep.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/core/Text.h"
#include "framework/saving/conditions/Conditions.h"

using namespace Engine;

namespace Orvik::Tutorials {

std::string WaitUntil::ATutorialWaitUntil::ToText() const {
    const Type* type = Type::Of(typeid(*this));
    return type ? std::string(type->Name()) : "";
}

void ATutorialStep::Describe(TypeBuilder<ATutorialStep>& type) {
    type.Field<&ATutorialStep::StepName>("StepName")
        .Field<&ATutorialStep::ShowBubble>("ShowBubble")
        .Field<&ATutorialStep::HideOnEnter>("HideOnEnter")
        .Field<&ATutorialStep::ShowOnEnter>("ShowOnEnter")
        .Field<&ATutorialStep::ExecuteOnEnter>("ExecuteOnEnter")
        .Field<&ATutorialStep::HideOnExit>("HideOnExit")
        .Field<&ATutorialStep::ShowOnExit>("ShowOnExit")
        .Field<&ATutorialStep::ExecuteOnExit>("ExecuteOnExit")
        .Field<&ATutorialStep::StepType>("StepType")
        .Field<&ATutorialStep::TapToContinueDelay>("TapToContinueDelay")
        .Field<&ATutorialStep::WaitUntil>("WaitUntil")
        .Field<&ATutorialStep::SecondsToWait>("SecondsToWait")
        .Field<&ATutorialStep::BlockRaycasts>("BlockRaycasts")
        .Field<&ATutorialStep::OverlayType>("OverlayType")
        .Field<&ATutorialStep::SpotlightMaxCornerRadius>("SpotlightMaxCornerRadius")
        .Field<&ATutorialStep::DragFrom>("DragFrom")
        .Field<&ATutorialStep::DragTo>("DragTo")
        .Field<&ATutorialStep::ClickTarget>("ClickTarget")
        .Field<&ATutorialStep::AdditionalSpotlightTargets>("AdditionalSpotlightTargets")
        .Field<&ATutorialStep::SkipOnlyIfPreviousSkipped>("SkipOnlyIfPreviousSkipped")
        .Field<&ATutorialStep::SkipStepIfAnyTrue>("SkipStepIfAnyTrue");
}

bool ATutorialStep::CheckAlreadyCompleted() const {
    return std::ranges::any_of(SkipStepIfAnyTrue, [](const auto& condition) {
        if (!condition) throw NullReferenceError("SkipStepIfAnyTrue of a tutorial step contains null");
        return condition->Evaluate();
    });
}

void ATutorialStepList::Describe(TypeBuilder<ATutorialStepList>& type) {
    type.Base<DataAsset>()
        .Field<&ATutorialStepList::AnalyticsID>("AnalyticsID")
        .Field<&ATutorialStepList::StartConditions>("StartConditions");
}
bool ATutorialStepList::IsReadyToStart() const {
    return std::ranges::all_of(StartConditions, [](const auto& condition) { return condition && condition->Evaluate(); });
}

// ---- Summary and warnings for an editor

static std::string NameOrNull(const ATutorialStep::SceneObjectReference& reference) { return reference ? reference->Name() : "NULL"; }

std::string ATutorialStep::GetTaskSummary() const {
    switch (StepType) {
        case TutorialStepType::TapToContinue:
            return "Tap to continue";
        case TutorialStepType::ClickButton:
            return "Click on " + NameOrNull(ClickTarget);
        case TutorialStepType::Drag:
            return "Drag from " + NameOrNull(DragFrom) + " to " + NameOrNull(DragTo);
        case TutorialStepType::WaitUntil:
            return WaitUntil ? WaitUntil->ToText() : "Wait until NULL";
        case TutorialStepType::WaitForSeconds:
            return Text::Format("Wait for {0:0.00}s", {SecondsToWait});
        default:
            return "";
    }
}
std::string ATutorialStep::GetStepSummary() const {
    const std::string task = GetTaskSummary(), bubble = GetBubbleMessage();
    std::string summary = Text::IsBlank(StepName) ? "" : StepName;
    if (ShowBubble) {
        if (!summary.empty()) summary += " ";
        summary += bubble.empty() ? "<empty bubble>" : '"' + bubble + '"';
    }
    if (summary.empty()) return task.empty() ? "Empty step" : task;
    return task.empty() ? summary : summary + " (" + task + ")";
}
std::string ATutorialStep::OnEnterTitle() const {
    return "OnEnter (" + std::to_string(HideOnEnter.size() + ShowOnEnter.size() + ExecuteOnEnter.size()) + ")";
}
std::string ATutorialStep::OnExitTitle() const {
    return "OnExit (" + std::to_string(HideOnExit.size() + ShowOnExit.size() + ExecuteOnExit.size()) + ")";
}
std::string ATutorialStep::SpotlightTargetsLabel() const {
    return std::string(IsSpotlightTargetsRequired() ? "" : "Additional ") + "Spotlight Targets";
}
bool ATutorialStep::IsSpotlightTargetUnnecessary(bool isEmpty, std::string& message) const {
    message.clear();
    if (isEmpty) return false;
    const auto isListed = [this](const SceneObjectReference& target) { return std::ranges::count(AdditionalSpotlightTargets, target) > 0; };
    if (IsDragStep() && (isListed(DragFrom) || isListed(DragTo)))
        message = "Drag From and Drag To become Spotlight Targets automatically, adding them manually is unnecessary.";
    if (IsButtonClickStep() && isListed(ClickTarget))
        message = "Click Target becomes a Spotlight Target automatically, adding it manually is unnecessary.";
    return !message.empty();
}
std::string ATutorialStep::SpotlightTargetsWarningMessage() const {
    const bool isEmpty = IsSpotlightTargetsEmpty();
    if (isEmpty && IsSpotlightTargetsRequired()) return "At least one spotlight target is required for this step type.";
    std::string message;
    IsSpotlightTargetUnnecessary(isEmpty, message);
    return message;
}

}  // namespace Orvik::Tutorials
