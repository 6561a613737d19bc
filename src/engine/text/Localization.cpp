#include "engine/text/Localization.h"
#include <algorithm>
#include "engine/content/Content.h"
#include "engine/core/Log.h"
#include "engine/core/Resettable.h"
#include "engine/core/TypeBuilder.h"
#include "engine/platform/Device.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Label.h"

namespace Engine {

namespace {

constexpr std::string_view parameterStart = "{[", parameterEnd = "]}";

Ref<LanguageTexts> LoadTexts(const std::string& code) { return Content::Load<LanguageTexts>("Texts/" + code); }

struct LanguageState {
    LanguageState() : EnglishTexts(LoadTexts("en")), Code(LanguageCode()), Texts(LoadTexts(Code)) {
        if (Texts) return;
        Code = "en";
        Texts = EnglishTexts;
    }
    Ref<LanguageTexts> EnglishTexts;
    std::string Code;  // code of the current language
    Ref<LanguageTexts> Texts;
    Signal<> Changed;
    std::vector<std::string> LoggedTerms;  // unknown terms that were already logged
};

LanguageState& State() {
    static constinit Resettable<LanguageState> state;
    return *state;
}

const std::string* FindText(std::string_view term) {
    const LanguageState& state = State();
    for (const Ref<LanguageTexts>& texts : {state.Texts, state.EnglishTexts}) {
        const std::string* text = texts ? texts->Find(term) : nullptr;
        if (text) return text;
    }
    return nullptr;
}

void LogUnknownTerm(std::string_view term) {
    std::vector<std::string>& loggedTerms = State().LoggedTerms;
    const bool isLogged = std::ranges::find(loggedTerms, term) != loggedTerms.end();
    if (isLogged) return;
    loggedTerms.emplace_back(term);
    Log::Warning("[Localization] Unknown term '" + std::string(term) + "'");
}

struct Parameter {  // "{[name]}" within a text
    std::size_t Start, End;
    std::string Name;
};

std::optional<Parameter> FindParameter(std::string_view text, std::size_t searchStart) {
    const std::size_t start = text.find(parameterStart, searchStart);
    if (start == std::string_view::npos) return {};
    const std::size_t nameStart = start + parameterStart.size();
    const std::size_t nameEnd = text.find(parameterEnd, nameStart);
    if (nameEnd == std::string_view::npos) return {};
    const std::string_view name = text.substr(nameStart, nameEnd - nameStart);
    return Parameter{.Start = start, .End = nameEnd + parameterEnd.size(), .Name = std::string(name)};
}

// Replaces each parameter for which getValue(name) returns a value.
template <class GetValue> std::string ReplaceParameters(std::string_view text, GetValue getValue) {
    std::string result;
    std::size_t copiedEnd = 0;  // the text before this index is already in the result
    std::optional<Parameter> parameter = FindParameter(text, 0);
    while (parameter) {
        const std::optional<std::string> value = getValue(parameter->Name);
        if (value) {
            result += text.substr(copiedEnd, parameter->Start - copiedEnd);
            result += *value;
            copiedEnd = parameter->End;
        }
        parameter = FindParameter(text, parameter->End);
    }
    result += text.substr(copiedEnd);
    return result;
}

}  // namespace

std::string LocalizedString::ToText() const { return Localization::Translate(Term); }

void LanguageTexts::OnWake() {
    _textsByTerm.clear();
    for (const auto& [term, text] : _Terms) _textsByTerm.emplace(term, &text);
}

const std::string* LanguageTexts::Find(std::string_view term) const {
    const auto found = _textsByTerm.find(term);
    return found == _textsByTerm.end() ? nullptr : found->second;
}

namespace Localization {

const std::string& Language() { return State().Code; }

bool SetLanguage(const std::string& code) {
    LanguageState& language = State();
    if (code == language.Code) return true;
    const Ref<LanguageTexts> texts = LoadTexts(code);
    if (!texts) return false;
    language.Code = code;
    language.Texts = texts;

    std::vector<Localize*> components;
    Scenes::FindAll(components);
    for (Localize* component : components) component->LocalizeNow();
    language.Changed.Dispatch();
    return true;
}

Signal<>& SignalLanguageChanged() { return State().Changed; }

bool IsRightToLeft() {
    constexpr std::string_view rightToLeftLanguages[] = {"ar", "fa", "he", "ur"};
    return std::ranges::find(rightToLeftLanguages, Language()) != std::end(rightToLeftLanguages);
}

char DecimalMark() {
    constexpr std::string_view languagesWithPoint[] = {"en", "ja", "ko", "zh", "th", "hi", "he"};
    const bool usesPoint = std::ranges::find(languagesWithPoint, Language()) != std::end(languagesWithPoint);
    return usesPoint ? '.' : ',';
}

bool TryTranslate(std::string_view term, std::string& text) {
    const std::string* translation = FindText(term);
    if (!translation) return false;
    text = *translation;
    return true;
}

std::string Translate(std::string_view term, Ref<SceneObject> providerObject) {
    if (term.empty()) return {};
    const std::string* translation = FindText(term);
    if (!translation) LogUnknownTerm(term);
    const std::string_view text = translation ? std::string_view(*translation) : term;
    return providerObject ? FillParameters(text, providerObject) : std::string(text);
}

// Asks the providers one after the other until one of them knows the parameter.
static std::optional<std::string> FindParameterValue(const std::vector<IParameterProvider*>& providers, const std::string& name) {
    for (IParameterProvider* provider : providers) {
        std::optional<std::string> value = provider->GetParameterValue(name);
        if (value) return value;
    }
    return {};
}

std::string FillParameters(std::string_view text, Ref<SceneObject> providerObject) {
    const bool hasParameters = text.find(parameterStart) != std::string_view::npos;
    if (!hasParameters || !providerObject) return std::string(text);

    std::vector<IParameterProvider*> providers;
    providerObject->GetAll(providers);
    return ReplaceParameters(text, [&](const std::string& name) { return FindParameterValue(providers, name); });
}

std::string FillParameters(std::string_view text, const OrderedMap<std::string, std::string>& values) {
    return ReplaceParameters(text, [&](const std::string& name) -> std::optional<std::string> {
        const std::string* value = values.Find(name);
        if (!value) return {};
        const std::string* translation = FindText(*value);  // null if the value is not a term
        return translation ? *translation : *value;
    });
}

std::string FillParameters(std::string_view text, Callback<std::optional<std::string>(const std::string&)> getValue) {
    return ReplaceParameters(text, getValue);
}

}  // namespace Localization

void Localize::SetTerm(std::string term) {
    _Term = std::move(term);
    LocalizeNow();
}

void Localize::LocalizeNow() {
    if (!IsEnabled() || _Term.empty()) return;
    if (auto* label = Get<ALabel>()) label->SetText(Localization::Translate(_Term, &GetSceneObject()));
}

void LocalizedString::Describe(TypeBuilder<LocalizedString>& type) { type.StoredAs<&LocalizedString::Term>(); }
void LanguageTexts::Describe(TypeBuilder<LanguageTexts>& type) { type.Base<DataAsset>().Field<&LanguageTexts::_Terms>("_Terms"); }
void Localize::Describe(TypeBuilder<Localize>& type) { type.Base<Component>().Field<&Localize::_Term>("_Term"); }

}  // namespace Engine
