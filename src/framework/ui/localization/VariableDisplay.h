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

// Components that show the values of variables as text and update it while they are visible.
namespace Orvik::DataStructures::Variables::View {

class VariableDisplay : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<VariableDisplay>& type);
    void UpdateValue(AVariable* variable);  // shows PropertyToDisplay; the argument is ignored
    void SetText(const std::string& text);

    Engine::Ref<Engine::RichTextLabel> TextField;  // if null, the label on the same object
    bool UseTextAdditions = false;
    std::string Prefix, Suffix;
    Engine::Ref<AVariable> PropertyToDisplay;
    std::string FormatString;  // if empty, the variable's default format

protected:
    void OnEnable() override;
    void OnDisable() override;
};

namespace Localized {

// Provides the values of variables as parameters for the Localize component on the same object.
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
