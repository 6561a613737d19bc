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

// Texts that travel as values: a term with its parameters and, where wanted, a colour.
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
    Engine::Color Color;  // its alpha has no effect
};

std::string InColor(const std::string& text, Engine::Color color);  // between colour tags, without alpha

struct UniversalTranslation {
    static void Describe(Engine::TypeBuilder<UniversalTranslation>& type);
    UniversalTranslation() = default;
    UniversalTranslation(std::string term, int priority, ParamList localizeParams = {});
    int ItemPriority() const { return Priority; }
    int CompareTo(const UniversalTranslation& other) const;  // the lower priority first
    int CompareTo(const Engine::Value& other) const;         // 0 for anything else

    std::string Term;
    bool ChangeColor = false;
    Engine::Color TextColor{1, 1, 1, 1};
    int Priority = 0;
    ParamList LocalizeParams;
};

// Answers the parameters of the text on its object; of two with the same name the first.
class UniversalParamProvider : public Engine::Component, public virtual Engine::IParameterProvider {
public:
    static void Describe(Engine::TypeBuilder<UniversalParamProvider>& type);
    std::optional<std::string> GetParameterValue(const std::string& name) override;
    void OnLocalize();  // shows changed parameters
    ParamList Params;
};

class UniversalTranslationBehaviour : public Engine::Component {  // shows a UniversalTranslation
public:
    static void Describe(Engine::TypeBuilder<UniversalTranslationBehaviour>& type);
    void SetTranslation(const UniversalTranslation& translation);  // without a colour: the one the text had at first
    void SetParams(const ParamList& params);
    Engine::Ref<Engine::RichTextLabel> Text;
    Engine::Ref<Engine::Localize> Localize;

protected:
    void OnWake() override { KeepDefaultColor(); }

private:
    void KeepDefaultColor();  // windows are filled before they wake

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
    Engine::Ref<Presets::ColorStylePreset> ColorStyle;  // wins over the colour below
    Engine::Color TextColor;
    int Priority = 0;
};

// One text made of several: the first placeholder of Format gets the first one, whatever its name is, and so on. Composed anew when
// the language changes.
class FormatTranslations : public Engine::Component {
public:
    struct FormatParam {
        static void Describe(Engine::TypeBuilder<FormatParam>& type);
        FormatParam() = default;
        FormatParam(UniversalTranslation translation) : HasTranslation(true), Translation(std::move(translation)) {}
        FormatParam(std::shared_ptr<ILocalizeParam> param) : LocalizeParam(std::move(param)) {}
        bool HasTranslation = false;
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
    std::string Compose(const FormatParam& entry);

    std::vector<FormatParam> _listOfTranslations;
    Engine::Ref<UniversalParamProvider> _paramProvider;
};

}  // namespace Orvik::LocalizationUtils::UniversalTranslation
