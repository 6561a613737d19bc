#include "framework/ui/localization/LocalizableString.h"

#include "engine/content/ContentWalk.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Label.h"
#include "engine/text/TextCheck.h"

using namespace Engine;

namespace Orvik::LocalizationUtils {

void LocalizableTarget::Describe(TypeBuilder<LocalizableTarget>& type) {
    type.Field<&LocalizableTarget::_targetLocalize>("_targetLocalize").Field<&LocalizableTarget::_targetTextField>("_targetTextField");
}
void LocalizableTarget::SetTargetLocalize(Ref<Localize> localize) {
    _targetLocalize = localize;
    _targetTextField = localize ? localize->Get<RichTextLabel>() : nullptr;
}
void LocalizableTarget::ApplyLocalizableString(const LocalizableString* text) {
    if (text) {
        text->ApplyTo(*this);
        return;
    }
    if (_targetLocalize) _targetLocalize->SetEnabled(false);
    if (_targetTextField) _targetTextField->SetText("");
}

void LocalizableString::Describe(TypeBuilder<LocalizableString>& type) {
    type.Field<&LocalizableString::_isTerm>("_isTerm")
        .Field<&LocalizableString::_term>("_term")
        .Field<&LocalizableString::_stringValue>("_stringValue")
        .Json<&LocalizableString::_isTerm>("b")
        .Json<&LocalizableString::_term>("t")
        .Json<&LocalizableString::_stringValue>("s");
}
std::string LocalizableString::GetTranslation() const { return _isTerm ? Localization::Translate(_term) : _stringValue; }
void LocalizableString::ApplyTo(Ref<RichTextLabel> textField, Ref<Localize> localize) const {
    if (localize) localize->SetEnabled(_isTerm);
    if (_isTerm && localize) localize->SetTerm(_term);
    if (!_isTerm && textField) textField->SetText(_stringValue);
}

void TermSelector::Describe(TypeBuilder<TermSelector>& type) { type.Field<&TermSelector::Term>("Term"); }
void ColoredTermSelector::Describe(TypeBuilder<ColoredTermSelector>& type) {
    type.Base<TermSelector>()
        .Field<&ColoredTermSelector::UseColor>("UseColor")
        .Field<&ColoredTermSelector::Color>("Color")
        .Field<&ColoredTermSelector::UseSecondaryColor>("UseSecondaryColor")
        .Field<&ColoredTermSelector::SecondaryColor>("SecondaryColor");
}
void ColoredTermSelector::UpdateColor(Ref<TextLabel> text) const {
    if (!text) return;
    if (UseColor) text->SetColor(Color);
    OutlineEffect* outline = UseSecondaryColor ? text->Get<OutlineEffect>() : nullptr;
    if (outline) outline->SetEffectColor(SecondaryColor);
}
void ColoredTermSelector::UpdateColor(Ref<RichTextLabel> text) const {
    if (text && UseColor) text->SetColor(Color);
}

void ColoredLocalizedString::Describe(TypeBuilder<ColoredLocalizedString>& type) {
    type.Field<&ColoredLocalizedString::LocalizedString>("LocalizedString").Field<&ColoredLocalizedString::Color>("Color");
}

// ---- Parameters

static void UpdateText(const Component& parameterProvider) {
    if (Localize* localize = parameterProvider.Get<Localize>()) localize->LocalizeNow();
}

void SingleIntParam::Describe(TypeBuilder<SingleIntParam>& type) { type.Base<Component>().Field<&SingleIntParam::_value>("_value"); }
void SingleIntParam::SetValue(int value) {
    _value = value;
    UpdateText(*this);
}
std::optional<std::string> SingleIntParam::GetParameterValue(const std::string&) { return std::to_string(_value); }

void SingleStringParam::Describe(TypeBuilder<SingleStringParam>& type) {
    type.Base<Component>()
        .Field<&SingleStringParam::_value>("_value")
        .Field<&SingleStringParam::CheckParamName>("CheckParamName")
        .Field<&SingleStringParam::ParamName>("ParamName");
}
void SingleStringParam::SetValue(std::string value) {
    _value = std::move(value);
    UpdateText(*this);
}
std::optional<std::string> SingleStringParam::GetParameterValue(const std::string& name) {
    if (CheckParamName && name != ParamName) return {};
    return _value;
}

std::string LocalizedStringExtensions::WithLocalizedParameters(const std::string& text,
                                                               const OrderedMap<std::string, std::string>& parameters) {
    return Localization::FillParameters(text, parameters);
}
std::string LocalizedStringExtensions::WithLocalizedParameters(const LocalizedString& text,
                                                               const OrderedMap<std::string, std::string>& parameters) {
    return WithLocalizedParameters(text.ToText(), parameters);
}

void CheckLocalizableStrings(const Object& object, std::vector<std::string>& errors) {
    ForEachValue<LocalizableString>(object, [&](const LocalizableString& text) {
        if (text._isTerm && !text._term.empty()) CheckTerm(text._term, errors);
    });
    ForEachValue<TermSelector>(object, [&](const TermSelector& selector) {
        if (!selector.Term.empty()) CheckTerm(selector.Term, errors);
    });
}

}  // namespace Orvik::LocalizationUtils
