#pragma once
#include "diagnostics/reports/BugReportService.h"

namespace Engine {
class Button;
}
namespace Orvik::GameFactory::Skin::Reference {
class GameFactoryStringReference;
}

namespace Orvik::External::Debugger {

// Opens the bug report sheet when the Button on the same object is clicked.
class BugReportButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BugReportButton>& type);
    virtual void OnClick() { SubmitBug({}); }
    virtual void SubmitBug(std::optional<CustomBugReport::OrvikBugReportAdditionalData::Pairs> additionalData);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    bool TakeScreenshot = false;
    Engine::Ref<GameFactory::Skin::Reference::GameFactoryStringReference> GamePrefixStringReference;
    Engine::Ref<Engine::Button> _button;
};

}  // namespace Orvik::External::Debugger
