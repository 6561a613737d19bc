#pragma once
#include <string>

#include "engine/core/MathTypes.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Type.h"
#include "engine/text/Localization.h"

namespace Engine {
class RichTextLabel;
class TextLabel;
}  // namespace Engine

namespace Orvik::LocalizationUtils {

class LocalizableString;

class LocalizableTarget {  // the label that shows a LocalizableString, and its Localize component
public:
    static void Describe(Engine::TypeBuilder<LocalizableTarget>& type);
    Engine::Ref<Engine::Localize> TargetLocalize() const { return _targetLocalize; }
    void SetTargetLocalize(Engine::Ref<Engine::Localize> localize);  // also sets TargetTextField() to the label of the same scene object
    Engine::Ref<Engine::RichTextLabel> TargetTextField() const { return _targetTextField; }
    void ApplyLocalizableString(const LocalizableString* text);  // null shows an empty text

private:
    Engine::Ref<Engine::Localize> _targetLocalize;
    Engine::Ref<Engine::RichTextLabel> _targetTextField;
};

class LocalizableString {  // a text that is either translated from a term or stored literally
public:
    static void Describe(Engine::TypeBuilder<LocalizableString>& type);
    std::string GetTranslation() const;
    std::string ToText() const { return GetTranslation(); }
    void ApplyTo(Engine::Ref<Engine::RichTextLabel> textField, Engine::Ref<Engine::Localize> localize) const;
    void ApplyTo(const LocalizableTarget& target) const { ApplyTo(target.TargetTextField(), target.TargetLocalize()); }

    bool _isTerm = false;
    std::string _term, _stringValue;
};

class TermSelector {
public:
    static void Describe(Engine::TypeBuilder<TermSelector>& type);
    std::string GetTranslation() const { return Engine::Localization::Translate(Term); }
    std::string Term;
};
class ColoredTermSelector : public TermSelector {
public:
    static void Describe(Engine::TypeBuilder<ColoredTermSelector>& type);
    ColoredTermSelector() = default;
    ColoredTermSelector(bool useColor, Engine::Color color, bool useSecondaryColor, Engine::Color secondaryColor)
        : UseColor(useColor), Color(color), UseSecondaryColor(useSecondaryColor), SecondaryColor(secondaryColor) {}
    void UpdateColor(Engine::Ref<Engine::TextLabel> text) const;      // SecondaryColor applies to the OutlineEffect on the same object
    void UpdateColor(Engine::Ref<Engine::RichTextLabel> text) const;  // ignores SecondaryColor

    bool UseColor = false;
    Engine::Color Color;
    bool UseSecondaryColor = false;
    Engine::Color SecondaryColor;
};

struct ColoredLocalizedString {
    static void Describe(Engine::TypeBuilder<ColoredLocalizedString>& type);
    Engine::LocalizedString LocalizedString;
    Engine::Color Color;
};

// Components that provide a parameter for the text of the Localize component on the same scene object. SetValue() also updates the text.
class SingleIntParam : public Engine::Component, public virtual Engine::IParameterProvider {
public:
    static void Describe(Engine::TypeBuilder<SingleIntParam>& type);
    int Value() const { return _value; }
    void SetValue(int value);
    std::optional<std::string> GetParameterValue(const std::string& name) override;  // returns the value for any name

private:
    int _value = 0;
};
class SingleStringParam : public Engine::Component, public virtual Engine::IParameterProvider {
public:
    static void Describe(Engine::TypeBuilder<SingleStringParam>& type);
    const std::string& Value() const { return _value; }
    void SetValue(std::string value);
    std::optional<std::string> GetParameterValue(const std::string& name) override;

    bool CheckParamName = false;  // if true, only the parameter ParamName gets the value; otherwise all parameters get it
    std::string ParamName;

private:
    std::string _value;
};

// Content check: reports terms of LocalizableStrings and TermSelectors that do not exist.
void CheckLocalizableStrings(const Engine::Object& object, std::vector<std::string>& errors);

namespace LocalizedStringExtensions {
// Replaces each "{[name]}" with the value of the parameter `name`, if there is such a parameter. If the value is a term, its translation is
// inserted.
std::string WithLocalizedParameters(const std::string& text, const Engine::OrderedMap<std::string, std::string>& parameters);
std::string WithLocalizedParameters(const Engine::LocalizedString& text, const Engine::OrderedMap<std::string, std::string>& parameters);
}  // namespace LocalizedStringExtensions

}  // namespace Orvik::LocalizationUtils
