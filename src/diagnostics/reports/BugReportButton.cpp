#include "diagnostics/reports/BugReportButton.h"

#include "engine/core/TypeBuilder.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Controls.h"
#include "framework/core/AGame.h"
#include "framework/ui/skins/GameFactoryReferences.h"
#include "framework/ui/skins/GameFactorySkin.h"

using namespace Engine;

namespace Orvik::External::Debugger {

void BugReportButton::Describe(TypeBuilder<BugReportButton>& type) {
    type.Base<Component>()
        .Field<&BugReportButton::TakeScreenshot>("TakeScreenshot")
        .Field<&BugReportButton::GamePrefixStringReference>("GamePrefixStringReference");
}

void BugReportButton::OnEnable() {
    if (!_button) _button = Get<Button>();
    if (_button) _button->SignalClicked().AddListener({this, &BugReportButton::OnClick});
}
void BugReportButton::OnDisable() {
    if (_button) _button->SignalClicked().RemoveListener({this, &BugReportButton::OnClick});
}

void BugReportButton::SubmitBug(std::optional<CustomBugReport::OrvikBugReportAdditionalData::Pairs> additionalData) {
    auto* service = Core::AGame::Service<CustomBugReport::OrvikBugReportService>();
    if (!service) return;
    const std::string gamePrefix = GamePrefixStringReference ? GamePrefixStringReference->Current() : "";
    const CustomBugReport::ActionCompleteCallback noCallback;
    const std::string emptyDescription;
    service->ShowBugReportSheet(gamePrefix, noCallback, TakeScreenshot, emptyDescription, std::move(additionalData));
}

}  // namespace Orvik::External::Debugger
