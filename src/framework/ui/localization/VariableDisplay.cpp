#include "framework/ui/localization/VariableDisplay.h"

#include "engine/text/Label.h"
#include "framework/data/Variables.h"

using namespace Engine;

namespace Orvik::DataStructures::Variables::View {

static std::string FormatVariable(const AVariable& variable, const std::string& format) {
    return format.empty() ? variable.ToText() : variable.ToText(format);
}

void VariableDisplay::Describe(TypeBuilder<VariableDisplay>& type) {
    type.Base<AViewBehaviour>()
        .Field<&VariableDisplay::TextField>("TextField")
        .Field<&VariableDisplay::UseTextAdditions>("UseTextAdditions")
        .Field<&VariableDisplay::Prefix>("Prefix")
        .Field<&VariableDisplay::Suffix>("Suffix")
        .Field<&VariableDisplay::PropertyToDisplay>("PropertyToDisplay")
        .Field<&VariableDisplay::FormatString>("FormatString");
}
void VariableDisplay::OnEnable() {
    AViewBehaviour::OnEnable();
    if (!PropertyToDisplay) return;
    PropertyToDisplay->OnChanged.Remove({this, &VariableDisplay::UpdateValue});  // otherwise, Add() could add the callback a second time
    PropertyToDisplay->OnChanged.Add({this, &VariableDisplay::UpdateValue});
    UpdateValue(PropertyToDisplay.Get());
}
void VariableDisplay::OnDisable() {
    AViewBehaviour::OnDisable();
    if (PropertyToDisplay) PropertyToDisplay->OnChanged.Remove({this, &VariableDisplay::UpdateValue});
}
void VariableDisplay::UpdateValue(AVariable*) {
    if (PropertyToDisplay) SetText(FormatVariable(*PropertyToDisplay, FormatString));
}
void VariableDisplay::SetText(const std::string& text) {
    if (!TextField) TextField = Get<RichTextLabel>();
    if (TextField) TextField->SetText(UseTextAdditions ? Prefix + text + Suffix : text);
}

namespace Localized {

void VariableDisplayLocalizationParamsManager::ParamValue::Describe(TypeBuilder<ParamValue>& type) {
    type.Field<&ParamValue::name>("name").Field<&ParamValue::variable>("variable").Field<&ParamValue::formatString>("formatString");
}
std::string VariableDisplayLocalizationParamsManager::ParamValue::FormattedValue() const { return FormatVariable(*variable, formatString); }

void VariableDisplayLocalizationParamsManager::Describe(TypeBuilder<VariableDisplayLocalizationParamsManager>& type) {
    type.Base<AViewBehaviour>().Field<&VariableDisplayLocalizationParamsManager::paramValues>("paramValues");
}
void VariableDisplayLocalizationParamsManager::OnShow() {
    AViewBehaviour::OnShow();
    for (const ParamValue& value : paramValues) {
        if (!value.Variable()) continue;
        // Several parameters may use the same variable. Without Remove(), Add() would then add the callback several times.
        value.Variable()->OnChanged.Remove({this, &VariableDisplayLocalizationParamsManager::OnVariableChanged});
        value.Variable()->OnChanged.Add({this, &VariableDisplayLocalizationParamsManager::OnVariableChanged});
    }
    ApplyToLocalizeComponent();
}
void VariableDisplayLocalizationParamsManager::OnHide() {
    AViewBehaviour::OnHide();
    for (const ParamValue& value : paramValues)
        if (value.Variable()) value.Variable()->OnChanged.Remove({this, &VariableDisplayLocalizationParamsManager::OnVariableChanged});
}
void VariableDisplayLocalizationParamsManager::OnVariableChanged(AVariable*) { ApplyToLocalizeComponent(); }
void VariableDisplayLocalizationParamsManager::ApplyToLocalizeComponent() {
    if (Localize* localize = Get<Localize>()) localize->LocalizeNow();
}
std::optional<std::string> VariableDisplayLocalizationParamsManager::GetParameterValue(const std::string& name) {
    for (const ParamValue& value : paramValues) {
        if (value.Name() != name) continue;
        if (!value.Variable()) return {};
        return value.FormattedValue();
    }
    return {};
}

}  // namespace Localized

}  // namespace Orvik::DataStructures::Variables::View
