#include "engine/text/TextCheck.h"

#include <set>

#include "engine/content/Content.h"
#include "engine/content/ContentWalk.h"
#include "engine/core/Utf8.h"
#include "engine/render/Sprite.h"
#include "engine/text/Fonts.h"
#include "engine/text/Localization.h"
#include "engine/text/RichText.h"
#include "engine/text/TextBlock.h"

namespace Engine {

namespace {

std::multiset<std::string> ParametersOf(std::string_view text) {
    std::multiset<std::string> names;
    Localization::FillParameters(text, [&](const std::string& name) -> std::optional<std::string> {
        names.insert(name);
        return {};
    });
    return names;
}

class LanguageCheck {
public:
    LanguageCheck(const LanguageTexts& texts, std::vector<std::string>& faults)
        : _texts(texts), _where("Texts/" + texts.Name() + ": "), _faults(faults) {}

    void Compare(const LanguageTexts& english) {
        for (const auto& [term, text] : english.Terms()) {
            const std::string* own = _texts.Find(term);
            if (!own) {
                Fault(term, "is missing");
            } else if (ParametersOf(*own) != ParametersOf(text)) {
                Fault(term, "has other parameters than in English");
            }
        }
        for (const auto& [term, text] : _texts.Terms())
            if (!english.Find(term)) Fault(term, "is unknown in English");
    }

    void CheckDrawing() {
        std::vector<TextRun> runs;
        for (const auto& [term, text] : _texts.Terms()) {
            ParseRichText(text, runs);
            for (const TextRun& run : runs) CheckRun(term, run);
            for (const bool bold : {false, true}) TakeRoom(runs, bold);
        }
        if (!_missing.empty()) {
            std::string fault = _where + "no font in Fonts/ has";
            for (const std::string& character : _missing) fault += " " + character;
            _faults.push_back(fault + " (first in '" + _firstMissing + "')");
        }
        if (_isPageFull) _faults.push_back(_where + "the game has no room for so many letters; what comes last would be boxes");
    }

private:
    void CheckRun(const std::string& term, const TextRun& run) {
        if (!run.Sprite.empty() && !Content::Load<Sprite>("Sprites/" + std::string(run.Sprite)))
            Fault(term, "shows the unknown sprite '" + std::string(run.Sprite) + "'");
        for (std::string_view rest = run.Text; !rest.empty();) {
            const Utf8Character character = FirstCharacter(rest);
            const std::string_view shown = rest.substr(0, static_cast<std::size_t>(character.Length));
            rest.remove_prefix(shown.size());
            if (character.Code == '\n') continue;
            for (const bool bold : {false, true})
                if (IsBox(shown, bold)) Miss(term, shown);
        }
    }

    // Blanks of all widths and some accented letters need no glyph of their own.
    bool IsBox(std::string_view character, bool bold) {
        const TextRun alone{.Text = character, .Sprite = {}, .Color = {}};
        _block.Shape({&alone, 1}, bold);
        return std::ranges::any_of(_block.Glyphs(),
                                   [](const auto& glyph) { return glyph.What == TextBlock::Kind::Letter && glyph.Number == 0; });
    }

    void Miss(const std::string& term, std::string_view character) {
        if (_missing.empty()) _firstMissing = term;
        _missing.emplace(character);
    }

    void TakeRoom(const std::vector<TextRun>& runs, bool bold) {
        _block.Shape(runs, bold);
        for (const TextBlock::Glyph& glyph : _block.Glyphs()) {
            if (glyph.What != TextBlock::Kind::Letter || !_drawn.emplace(glyph.Face, glyph.Number).second) continue;
            const GlyphPicture picture = Fonts::Shared().Face(glyph.Face).Draw(glyph.Number);
            _isPageFull |= !_page.Take(picture.Width, picture.Height);
        }
    }

    void Fault(const std::string& term, const std::string& what) { _faults.push_back(_where + "'" + term + "' " + what); }

    const LanguageTexts& _texts;
    const std::string _where;
    std::vector<std::string>& _faults;
    std::set<std::string> _missing;  // characters
    std::string _firstMissing;       // the term
    TextBlock _block;
    std::set<std::pair<int, int>> _drawn;  // glyphs, by face and number
    GlyphRows _page;
    bool _isPageFull = false;
};

}  // namespace

void CheckTexts(std::vector<std::string>& faults) {
    const Ref<LanguageTexts> english = Content::Load<LanguageTexts>("Texts/en");
    if (!english) {
        faults.emplace_back("Texts/en: the English texts are missing");
        return;
    }
    for (const Ref<LanguageTexts>& texts : Content::LoadAll<LanguageTexts>("Texts")) {
        LanguageCheck check(*texts, faults);
        if (texts != english) check.Compare(*english);
        check.CheckDrawing();
    }
}

void CheckTerm(const std::string& term, std::vector<std::string>& faults) {
    std::string text;
    if (!Localization::TryTranslate(term, text)) faults.push_back("unknown term '" + term + "'");
}

void CheckTerms(const Object& object, std::vector<std::string>& faults) {
    const auto check = [&](const std::string& term) {
        const bool isLiteral = term.find('/') == std::string::npos || term.find(' ') != std::string::npos;
        if (!isLiteral) CheckTerm(term, faults);
    };
    if (const auto* localize = Cast<Localize>(&object)) check(localize->Term());
    ForEachValue<LocalizedString>(object, [&](const LocalizedString& text) { check(text.Term); });
}

}  // namespace Engine
