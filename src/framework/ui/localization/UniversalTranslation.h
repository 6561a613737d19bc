#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/content/DataAsset.h"
#include "engine/core/MathTypes.h"
#include "engine/core/TypeBuilder.h"
#include "engine/text/Localization.h"

namespace Engine {
class RichTextLabel;
class Value;
}  // namespace Engine
namespace Orvik::Presets {
class ColorStylePreset;
}

// A UniversalTranslation is a translatable text that can be stored and passed to functions. It consists of a term, the parameters of the
// text, a priority and an optional colour.
namespace Orvik::LocalizationUtils::UniversalTranslation {

class ILocalizeParam {
public:
    static void Describe(Engine::TypeBuilder<ILocalizeParam>&) {}
    virtual ~ILocalizeParam() = default;
    virtual const std::string& ParamName() const = 0;
    virtual std::string GetParamValue() const = 0;
    virtual bool IsRichText() const = 0;
};
using ParamList = std::vector<std::shared_ptr<ILocalizeParam>>;

class ALocalizeParam : public ILocalizeParam {
public:
    static void Describe(Engine::TypeBuilder<ALocalizeParam>& type);
    ALocalizeParam() = default;
    explicit ALocalizeParam(std::string paramName) : _paramName(std::move(paramName)) {}
    const std::string& ParamName() const override { return _paramName; }
    void SetParamName(std::string name) { _paramName = std::move(name); }
    bool IsRichText() const override { return false; }

private:
    std::string _paramName;
};
class IntLocalizeParam : public ALocalizeParam {
public:
    static void Describe(Engine::TypeBuilder<IntLocalizeParam>& type);
    IntLocalizeParam() = default;
    IntLocalizeParam(std::string paramName, int value) : ALocalizeParam(std::move(paramName)), _value(std::to_string(value)) {}
    void SetValue(int value) { _value = std::to_string(value); }
    std::string GetParamValue() const override { return _value; }

private:
    std::string _value;
};
class StringLocalizeParam : public ALocalizeParam {
public:
    static void Describe(Engine::TypeBuilder<StringLocalizeParam>& type);
    StringLocalizeParam() = default;
    StringLocalizeParam(std::string paramName, std::string value) : ALocalizeParam(std::move(paramName)), Value(std::move(value)) {}
    std::string GetParamValue() const override { return Value; }
    std::string Value;
};
class TermLocalizeParam : public ALocalizeParam {
public:
    static void Describe(Engine::TypeBuilder<TermLocalizeParam>& type);
    TermLocalizeParam() = default;
    TermLocalizeParam(std::string paramName, std::string term) : ALocalizeParam(std::move(paramName)), Term(std::move(term)) {}
    std::string GetParamValue() const override { return Engine::Localization::Translate(Term); }
    std::string Term;
};
class ColoredTermLocalizeParam : public TermLocalizeParam {
public:
    static void Describe(Engine::TypeBuilder<ColoredTermLocalizeParam>& type);
    ColoredTermLocalizeParam() = default;
    ColoredTermLocalizeParam(std::string paramName, std::string term, Engine::Color color)
        : TermLocalizeParam(std::move(paramName), std::move(term)), Color(color) {}
    std::string GetParamValue() const override;
    bool IsRichText() const override { return true; }
    Engine::Color Color;  // the alpha channel is ignored
};

std::string AddColorTags(const std::string& text, Engine::Color color);  // adds rich text tags; ignores the alpha channel of the colour

struct UniversalTranslation {
    static void Describe(Engine::TypeBuilder<UniversalTranslation>& type);
    UniversalTranslation() = default;
    UniversalTranslation(std::string term, int priority, ParamList localizeParams = {});
    int ItemPriority() const { return Priority; }
    // Compares the priorities. The result is negative if this translation has the lower priority, and 0 if the other value is not a
    // UniversalTranslation.
    int CompareTo(const UniversalTranslation& other) const;
    int CompareTo(const Engine::Value& other) const;

    std::string Term;
    bool ChangeColor = false;
    Engine::Color TextColor{1, 1, 1, 1};
    int Priority = 0;
    ParamList LocalizeParams;
};

// Provides parameters for texts that are translated for its scene object. If two parameters have the same name, the first one is used.
class UniversalParamProvider : public Engine::Component, public virtual Engine::IParameterProvider {
public:
    static void Describe(Engine::TypeBuilder<UniversalParamProvider>& type);
    std::optional<std::string> GetParameterValue(const std::string& name) override;
    void OnLocalize();  // updates the text of the Localize component; call it after changing Params
    ParamList Params;
};

class UniversalTranslationBehaviour : public Engine::Component {  // shows a UniversalTranslation on a label
public:
    static void Describe(Engine::TypeBuilder<UniversalTranslationBehaviour>& type);
    void SetTranslation(const UniversalTranslation& translation);  // restores the label's original colour if ChangeColor is false
    void SetParams(const ParamList& params);
    Engine::Ref<Engine::RichTextLabel> Text;
    Engine::Ref<Engine::Localize> Localize;

protected:
    void OnWake() override { StoreDefaultColor(); }

private:
    void StoreDefaultColor();  // also called by SetTranslation(), because SetTranslation() may run before OnWake()

    Engine::Ref<UniversalParamProvider> _paramProvider;
    std::optional<Engine::Color> _defaultColor;
};

class UniversalTranslationPreset : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<UniversalTranslationPreset>& type);
    UniversalTranslation GetUniversalTranslation() const { return GetUniversalTranslation(Priority); }
    UniversalTranslation GetUniversalTranslation(int overridePriority) const;
    std::string Term;
    bool ChangeColor = false;
    Engine::Ref<Presets::ColorStylePreset> ColorStyle;  // unless null, the colour of this preset is used instead of TextColor
    Engine::Color TextColor;
    int Priority = 0;
};

// Combines several translations into one text. The first translation replaces the first placeholder of Format, and so on; the names of the
// placeholders do not matter. The text is updated when the language changes.
class FormatTranslations : public Engine::Component {
public:
    struct FormatParam {
        static void Describe(Engine::TypeBuilder<FormatParam>& type);
        FormatParam() = default;
        FormatParam(UniversalTranslation translation) : HasTranslation(true), Translation(std::move(translation)) {}
        FormatParam(std::shared_ptr<ILocalizeParam> param) : LocalizeParam(std::move(param)) {}
        bool HasTranslation = false;  // true uses Translation, false uses LocalizeParam
        UniversalTranslation Translation;
        std::shared_ptr<ILocalizeParam> LocalizeParam;
    };
    static void Describe(Engine::TypeBuilder<FormatTranslations>& type);
    void SetTranslations(std::vector<FormatParam> translations);
    void SetTranslations(const std::vector<UniversalTranslation>& translations);
    void OnLocalize();
    Engine::Ref<Engine::RichTextLabel> Text;
    std::string Format = "{[1]}: {[2]}";

protected:
    void OnWake() override;

private:
    std::string Translate(const FormatParam& param);
    std::string TranslateTerm(const UniversalTranslation& translation);
    std::string GetParameterText(const std::shared_ptr<ILocalizeParam>& param);
    void EnsureParamProvider();

    std::vector<FormatParam> _listOfTranslations;
    Engine::Ref<UniversalParamProvider> _paramProvider;
};

}  // namespace Orvik::LocalizationUtils::UniversalTranslation
