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

class LocalizableTarget {  // the text, and who translates it, that a LocalizableString is shown in
public:
    static void Describe(Engine::TypeBuilder<LocalizableTarget>& type);
    Engine::Ref<Engine::Localize> TargetLocalize() const { return _targetLocalize; }
    void SetTargetLocalize(Engine::Ref<Engine::Localize> localize);  // with the text beside it
    Engine::Ref<Engine::RichTextLabel> TargetTextField() const { return _targetTextField; }
    void ApplyLocalizableString(const LocalizableString* text);  // none: an empty text

private:
    Engine::Ref<Engine::Localize> _targetLocalize;
    Engine::Ref<Engine::RichTextLabel> _targetTextField;
};

class LocalizableString {  // a term or a text of its own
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
    void UpdateColor(Engine::Ref<Engine::TextLabel> text) const;      // the secondary one goes to the outline
    void UpdateColor(Engine::Ref<Engine::RichTextLabel> text) const;  // no secondary one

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

// Components that answer one parameter of the text on their object. A new value shows at once.
class SingleIntParam : public Engine::Component, public virtual Engine::IParameterProvider {
public:
    static void Describe(Engine::TypeBuilder<SingleIntParam>& type);
    int Value() const { return _value; }
    void SetValue(int value);
    std::optional<std::string> GetParameterValue(const std::string& name) override;  // whatever the name

private:
    int _value = 0;
};
class SingleStringParam : public Engine::Component, public virtual Engine::IParameterProvider {
public:
    static void Describe(Engine::TypeBuilder<SingleStringParam>& type);
    const std::string& Value() const { return _value; }
    void SetValue(std::string value);
    std::optional<std::string> GetParameterValue(const std::string& name) override;

    bool CheckParamName = false;  // else it answers for every name
    std::string ParamName;

private:
    std::string _value;
};

// Part of the check of all content: terms exist.
void CheckLocalizableStrings(const Engine::Object& object, std::vector<std::string>& faults);

namespace LocalizedStringExtensions {
// Fills each "{[name]}"; a value that is a term is translated.
std::string WithLocalizedParameters(const std::string& text, const Engine::OrderedMap<std::string, std::string>& parameters);
std::string WithLocalizedParameters(const Engine::LocalizedString& text, const Engine::OrderedMap<std::string, std::string>& parameters);
}  // namespace LocalizedStringExtensions

}  // namespace Orvik::LocalizationUtils
