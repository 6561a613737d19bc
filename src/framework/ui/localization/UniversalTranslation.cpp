#include "framework/ui/localization/UniversalTranslation.h"

#include "engine/core/Value.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Label.h"
#include "framework/core/StylePresets.h"
#include "framework/ui/localization/RichTextBuilder.h"

using namespace Engine;

namespace Orvik::LocalizationUtils::UniversalTranslation {

void ALocalizeParam::Describe(TypeBuilder<ALocalizeParam>& type) {
    type.Base<ILocalizeParam>().Field<&ALocalizeParam::_paramName>("ParamName");
}
void IntLocalizeParam::Describe(TypeBuilder<IntLocalizeParam>& type) {
    type.Base<ALocalizeParam>().Field<&IntLocalizeParam::_value>("_value");
}
void StringLocalizeParam::Describe(TypeBuilder<StringLocalizeParam>& type) {
    type.Base<ALocalizeParam>().Field<&StringLocalizeParam::Value>("Value");
}
void TermLocalizeParam::Describe(TypeBuilder<TermLocalizeParam>& type) {
    type.Base<ALocalizeParam>().Field<&TermLocalizeParam::Term>("Term");
}
void ColoredTermLocalizeParam::Describe(TypeBuilder<ColoredTermLocalizeParam>& type) {
    type.Base<TermLocalizeParam>().Field<&ColoredTermLocalizeParam::Color>("Color");
}
std::string ColoredTermLocalizeParam::GetParamValue() const { return AddColorTags(TermLocalizeParam::GetParamValue(), Color); }

std::string AddColorTags(const std::string& text, Color color) {
    return RichTextBuilder::CachedBuilder().Reset().BeginColorRGB(color).AddText(text).EndColor().Export(/*clear=*/true);
}

void UniversalTranslation::Describe(TypeBuilder<UniversalTranslation>& type) {
    type.Field<&UniversalTranslation::Term>("Term")
        .Field<&UniversalTranslation::ChangeColor>("ChangeColor")
        .Field<&UniversalTranslation::TextColor>("TextColor")
        .Field<&UniversalTranslation::Priority>("Priority")
        .Field<&UniversalTranslation::LocalizeParams>("LocalizeParams");
}
UniversalTranslation::UniversalTranslation(std::string term, int priority, ParamList localizeParams)
    : Term(std::move(term)), Priority(priority), LocalizeParams(std::move(localizeParams)) {}
int UniversalTranslation::CompareTo(const UniversalTranslation& other) const {
    if (Priority == other.Priority) return 0;
    return Priority < other.Priority ? -1 : 1;
}
int UniversalTranslation::CompareTo(const Value& other) const {
    const auto* translation = other.As<UniversalTranslation>();
    return translation ? CompareTo(*translation) : 0;
}

void UniversalParamProvider::Describe(TypeBuilder<UniversalParamProvider>& type) {
    type.Base<Component>().Field<&UniversalParamProvider::Params>("Params");
}
std::optional<std::string> UniversalParamProvider::GetParameterValue(const std::string& name) {
    for (const auto& param : Params)
        if (param && param->ParamName() == name) return param->GetParamValue();
    return {};
}
void UniversalParamProvider::OnLocalize() {
    if (Localize* localize = Get<Localize>()) localize->LocalizeNow();
}

void UniversalTranslationBehaviour::Describe(TypeBuilder<UniversalTranslationBehaviour>& type) {
    type.Base<Component>().Field<&UniversalTranslationBehaviour::Text>("Text").Field<&UniversalTranslationBehaviour::Localize>("Localize");
}
void UniversalTranslationBehaviour::StoreDefaultColor() {
    if (Text && !_defaultColor) _defaultColor = Text->Color();
}
void UniversalTranslationBehaviour::SetTranslation(const UniversalTranslation& translation) {
    StoreDefaultColor();
    if (Text) Text->SetColor(translation.ChangeColor ? translation.TextColor : *_defaultColor);
    SetParams(translation.LocalizeParams);
    if (Localize) Localize->SetTerm(translation.Term);
}
void UniversalTranslationBehaviour::SetParams(const ParamList& params) {
    if (!_paramProvider && Localize) {
        _paramProvider = Localize->Get<UniversalParamProvider>();
        const bool mustAddProvider = !_paramProvider && !params.empty();
        if (mustAddProvider) _paramProvider = &Localize->GetSceneObject().Add<UniversalParamProvider>();
    }
    if (_paramProvider) _paramProvider->Params = params;
}

void UniversalTranslationPreset::Describe(TypeBuilder<UniversalTranslationPreset>& type) {
    type.Base<DataAsset>()
        .Field<&UniversalTranslationPreset::Term>("Term")
        .Field<&UniversalTranslationPreset::ChangeColor>("ChangeColor")
        .Field<&UniversalTranslationPreset::ColorStyle>("ColorStyle")
        .Field<&UniversalTranslationPreset::TextColor>("TextColor")
        .Field<&UniversalTranslationPreset::Priority>("Priority");
}
UniversalTranslation UniversalTranslationPreset::GetUniversalTranslation(int overridePriority) const {
    UniversalTranslation translation(Term, overridePriority);
    translation.ChangeColor = ChangeColor;
    translation.TextColor = ColorStyle ? ColorStyle->Color : TextColor;
    return translation;
}

// ---- FormatTranslations

void FormatTranslations::FormatParam::Describe(TypeBuilder<FormatParam>& type) {
    type.Field<&FormatParam::HasTranslation>("HasTranslation")
        .Field<&FormatParam::Translation>("Translation")
        .Field<&FormatParam::LocalizeParam>("LocalizeParam");
}
void FormatTranslations::Describe(TypeBuilder<FormatTranslations>& type) {
    type.Base<Component>()
        .Field<&FormatTranslations::Text>("Text")
        .Field<&FormatTranslations::Format>("Format")
        .Field<&FormatTranslations::_listOfTranslations>("_listOfTranslations");
}
void FormatTranslations::OnWake() { Localization::SignalLanguageChanged().AddListener({this, &FormatTranslations::OnLocalize}); }
void FormatTranslations::SetTranslations(std::vector<FormatParam> translations) {
    _listOfTranslations = std::move(translations);
    OnLocalize();
}
void FormatTranslations::SetTranslations(const std::vector<UniversalTranslation>& translations) {
    SetTranslations(std::vector<FormatParam>(translations.begin(), translations.end()));
}

void FormatTranslations::EnsureParamProvider() {
    if (!_paramProvider) _paramProvider = Get<UniversalParamProvider>();
    if (!_paramProvider) _paramProvider = &GetSceneObject().Add<UniversalParamProvider>();
}

// Replaces the first placeholder of the format by the first text, and so on. Placeholders without a text are removed.
static std::string FillPlaceholders(const std::string& format, const std::vector<std::string>& texts) {
    auto nextText = texts.begin();
    const auto getNextText = [&](const std::string& /*placeholderName*/) -> std::optional<std::string> {
        if (nextText == texts.end()) return "";
        return *nextText++;
    };
    return Localization::FillParameters(format, getNextText);  // calls getNextText() for each placeholder, from left to right
}

void FormatTranslations::OnLocalize() {
    EnsureParamProvider();  // creates the _paramProvider that Translate() uses
    std::vector<std::string> translations;
    for (const FormatParam& param : _listOfTranslations) translations.push_back(Translate(param));

    const std::string text = FillPlaceholders(Format, translations);
    if (Text) Text->SetText(text);
}

std::string FormatTranslations::Translate(const FormatParam& param) {
    if (param.HasTranslation) return TranslateTerm(param.Translation);
    return param.LocalizeParam ? GetParameterText(param.LocalizeParam) : std::string();
}

std::string FormatTranslations::TranslateTerm(const UniversalTranslation& translation) {
    // Localization reads the parameters of the text from the _paramProvider, which is a component of this scene object.
    _paramProvider->Params = translation.LocalizeParams;
    const std::string text = Localization::Translate(translation.Term, &GetSceneObject());
    return translation.ChangeColor ? AddColorTags(text, translation.TextColor) : text;
}

std::string FormatTranslations::GetParameterText(const std::shared_ptr<ILocalizeParam>& param) {
    // Let Localization format the parameter as if it were a whole text.
    _paramProvider->Params = {param};
    const std::string placeholder = "{[" + param->ParamName() + "]}";
    return Localization::FillParameters(placeholder, &GetSceneObject());
}

}  // namespace Orvik::LocalizationUtils::UniversalTranslation
