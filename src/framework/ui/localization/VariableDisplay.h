#pragma once
#include <string>
#include <vector>

#include "engine/text/Localization.h"
#include "framework/view/ViewBehaviour.h"

namespace Engine {
class RichTextLabel;
}
namespace Orvik::DataStructures::Variables {
class AVariable;
}

// Components that show the values of variables as text, and update the text when a variable changes.
namespace Orvik::DataStructures::Variables::View {

class VariableDisplay : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<VariableDisplay>& type);
    void UpdateValue(AVariable* variable);  // called when PropertyToDisplay changes; shows PropertyToDisplay and ignores the argument
    void SetText(const std::string& text);

    Engine::Ref<Engine::RichTextLabel> TextField;  // if null, SetText() uses the label on the same scene object
    bool UseTextAdditions = false;                 // true adds Prefix and Suffix to the text
    std::string Prefix, Suffix;
    Engine::Ref<AVariable> PropertyToDisplay;
    std::string FormatString;  // if empty, the default format of the variable is used

protected:
    void OnEnable() override;
    void OnDisable() override;
};

namespace Localized {

// Provides the values of variables as parameters for the text of the Localize component on the same scene object.
class VariableDisplayLocalizationParamsManager : public Orvik::View::AViewBehaviour, public virtual Engine::IParameterProvider {
public:
    class ParamValue {
    public:
        static void Describe(Engine::TypeBuilder<ParamValue>& type);
        const std::string& Name() const { return name; }
        AVariable* Variable() const { return variable.Get(); }
        std::string FormattedValue() const;

    private:
        std::string name;
        Engine::Ref<AVariable> variable;
        std::string formatString;
    };
    static void Describe(Engine::TypeBuilder<VariableDisplayLocalizationParamsManager>& type);
    std::optional<std::string> GetParameterValue(const std::string& name) override;
    void ApplyToLocalizeComponent();

protected:
    void OnShow() override;
    void OnHide() override;

private:
    void OnVariableChanged(AVariable* variable);

    std::vector<ParamValue> paramValues;
};

}  // namespace Localized

}  // namespace Orvik::DataStructures::Variables::View
