#include "engine/text/Localization.h"
#include <algorithm>
#include "engine/content/Content.h"
#include "engine/core/Log.h"
#include "engine/core/ProcessState.h"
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
    LanguageState() : English(LoadTexts("en")), Code(LanguageCode()), Texts(LoadTexts(Code)) {
        if (Texts) return;
        Code = "en";
        Texts = English;
    }
    Ref<LanguageTexts> English;
    std::string Code;
    Ref<LanguageTexts> Texts;
    Signal<> Changed;
    std::vector<std::string> ReportedTerms;  // unknown terms that were already logged
};

LanguageState& State() {
    static constinit ProcessState<LanguageState> state;
    return *state;
}

const std::string* FindText(std::string_view term) {
    const LanguageState& state = State();
    for (const Ref<LanguageTexts>& texts : {state.Texts, state.English}) {
        const std::string* text = texts ? texts->Find(term) : nullptr;
        if (text) return text;
    }
    return nullptr;
}

void ReportUnknown(std::string_view term) {
    std::vector<std::string>& reportedTerms = State().ReportedTerms;
    if (std::ranges::find(reportedTerms, term) != reportedTerms.end()) return;
    reportedTerms.emplace_back(term);
    Log::Warning("[Localization] Unknown term '" + std::string(term) + "'");
}

template <class F> std::string ReplaceParameters(std::string_view text, F valueOf) {
    std::string filled;
    std::size_t searchedTo = 0, copiedTo = 0;
    while (true) {
        const std::size_t start = text.find(parameterStart, searchedTo);
        if (start == std::string_view::npos) break;
        const std::size_t nameStart = start + parameterStart.size();
        const std::size_t nameEnd = text.find(parameterEnd, nameStart);
        if (nameEnd == std::string_view::npos) break;
        searchedTo = nameEnd + parameterEnd.size();

        const std::optional<std::string> value = valueOf(std::string(text.substr(nameStart, nameEnd - nameStart)));
        if (!value) continue;
        filled += text.substr(copiedTo, start - copiedTo);
        filled += *value;
        copiedTo = searchedTo;
    }
    filled += text.substr(copiedTo);
    return filled;
}

}  // namespace

std::string LocalizedString::ToText() const { return Localization::Translate(Term); }

void LanguageTexts::OnWake() {
    _texts.clear();
    for (const auto& [term, text] : _Terms) _texts.emplace(term, &text);
}

const std::string* LanguageTexts::Find(std::string_view term) const {
    const auto found = _texts.find(term);
    return found == _texts.end() ? nullptr : found->second;
}

namespace Localization {

const std::string& Language() { return State().Code; }

bool SetLanguage(const std::string& code) {
    LanguageState& state = State();
    if (code == state.Code) return true;
    const Ref<LanguageTexts> texts = LoadTexts(code);
    if (!texts) return false;
    state.Code = code;
    state.Texts = texts;
    std::vector<Localize*> components;
    Scenes::FindAll(components);
    for (Localize* component : components) component->LocalizeNow();
    state.Changed.Dispatch();
    return true;
}

Signal<>& SignalLanguageChanged() { return State().Changed; }

bool IsRightToLeft() {
    constexpr std::string_view codes[] = {"ar", "fa", "he", "ur"};
    return std::ranges::find(codes, Language()) != std::end(codes);
}

char DecimalMark() {
    constexpr std::string_view codes[] = {"en", "ja", "ko", "zh", "th", "hi", "he"};
    return std::ranges::find(codes, Language()) != std::end(codes) ? '.' : ',';
}

bool TryTranslate(std::string_view term, std::string& text) {
    const std::string* found = FindText(term);
    if (found) text = *found;
    return found != nullptr;
}

std::string Translate(std::string_view term, Ref<SceneObject> providers) {
    if (term.empty()) return {};
    const std::string* text = FindText(term);
    if (!text) ReportUnknown(term);
    const std::string_view translated = text ? std::string_view(*text) : term;
    return providers ? FillParameters(translated, providers) : std::string(translated);
}

std::string FillParameters(std::string_view text, Ref<SceneObject> providers) {
    std::vector<IParameterProvider*> components;
    if (providers && text.find(parameterStart) != std::string_view::npos) providers->GetAll(components);
    return ReplaceParameters(text, [&](const std::string& name) -> std::optional<std::string> {
        for (IParameterProvider* component : components)
            if (std::optional<std::string> value = component->GetParameterValue(name)) return value;
        return {};
    });
}

std::string FillParameters(std::string_view text, const OrderedMap<std::string, std::string>& values) {
    return ReplaceParameters(text, [&](const std::string& name) -> std::optional<std::string> {
        const std::string* value = values.Find(name);
        if (!value) return {};
        const std::string* translated = FindText(*value);
        return translated ? *translated : *value;
    });
}

std::string FillParameters(std::string_view text, Callback<std::optional<std::string>(const std::string&)> value) {
    return ReplaceParameters(text, value);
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
