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

std::multiset<std::string> FindParameters(std::string_view text) {
    std::multiset<std::string> names;
    Localization::FillParameters(text, [&](const std::string& name) -> std::optional<std::string> {
        names.insert(name);
        return {};
    });
    return names;
}

class LanguageCheck {
public:
    LanguageCheck(const LanguageTexts& texts, std::vector<std::string>& errors)
        : _texts(texts), _prefix("Texts/" + texts.Name() + ": "), _errors(errors) {}

    void CompareTerms(const LanguageTexts& english) {
        for (const auto& [term, text] : english.Terms()) {
            const std::string* translation = _texts.Find(term);
            if (!translation) {
                ReportError(term, "is missing");
            } else if (FindParameters(*translation) != FindParameters(text)) {
                ReportError(term, "has other parameters than in English");
            }
        }
        for (const auto& [term, text] : _texts.Terms())
            if (!english.Find(term)) ReportError(term, "is unknown in English");
    }

    void CheckGlyphs() {
        std::vector<TextRun> runs;
        for (const auto& [term, text] : _texts.Terms()) {
            ParseRichText(text, runs);
            for (const TextRun& run : runs) CheckRun(term, run);
            for (const bool bold : {false, true}) AllocateGlyphs(runs, bold);
        }
        if (!_missingCharacters.empty()) {
            std::string error = _prefix + "no font in Fonts/ has";
            for (const std::string& character : _missingCharacters) error += " " + character;
            _errors.push_back(error + " (first in '" + _firstTermWithMissing + "')");
        }
        if (_isPageFull) _errors.push_back(_prefix + "the game has no room for so many letters; what comes last would be boxes");
    }

private:
    void CheckRun(const std::string& term, const TextRun& run) {
        if (!run.Sprite.empty() && !Content::Load<Sprite>("Sprites/" + std::string(run.Sprite)))
            ReportError(term, "shows the unknown sprite '" + std::string(run.Sprite) + "'");
        for (std::string_view rest = run.Text; !rest.empty();) {
            const Utf8Character character = FirstCharacter(rest);
            const std::string_view bytes = rest.substr(0, static_cast<std::size_t>(character.Length));
            rest.remove_prefix(bytes.size());
            if (character.Code == '\n') continue;
            for (const bool bold : {false, true})
                if (IsBox(bytes, bold)) ReportMissing(term, bytes);
        }
    }

    // Shapes the character instead of looking for its glyph, because HarfBuzz replaces some spaces and accented letters by other glyphs.
    bool IsBox(std::string_view character, bool bold) {
        const TextRun run{.Text = character, .Sprite = {}, .Color = {}};
        _block.Shape({&run, 1}, bold);
        return std::ranges::any_of(_block.Glyphs(),
                                   [](const auto& glyph) { return glyph.Type == TextBlock::Kind::Letter && glyph.Index == 0; });
    }

    void ReportMissing(const std::string& term, std::string_view character) {
        if (_missingCharacters.empty()) _firstTermWithMissing = term;
        _missingCharacters.emplace(character);
    }

    void AllocateGlyphs(const std::vector<TextRun>& runs, bool bold) {
        _block.Shape(runs, bold);
        for (const TextBlock::Glyph& glyph : _block.Glyphs()) {
            if (glyph.Type != TextBlock::Kind::Letter || !_drawn.emplace(glyph.Face, glyph.Index).second) continue;
            const GlyphDistanceField picture = Fonts::Instance().Face(glyph.Face).Draw(glyph.Index);
            _isPageFull |= !_page.Allocate(picture.Width, picture.Height);
        }
    }

    void ReportError(const std::string& term, const std::string& what) { _errors.push_back(_prefix + "'" + term + "' " + what); }

    const LanguageTexts& _texts;
    const std::string _prefix;
    std::vector<std::string>& _errors;
    std::set<std::string> _missingCharacters;
    std::string _firstTermWithMissing;
    TextBlock _block;
    std::set<std::pair<int, int>> _drawn;  // face and index of each glyph on the page
    GlyphPacker _page;
    bool _isPageFull = false;
};

}  // namespace

void CheckTexts(std::vector<std::string>& errors) {
    const Ref<LanguageTexts> english = Content::Load<LanguageTexts>("Texts/en");
    if (!english) {
        errors.emplace_back("Texts/en: the English texts are missing");
        return;
    }
    for (const Ref<LanguageTexts>& texts : Content::LoadAll<LanguageTexts>("Texts")) {
        LanguageCheck check(*texts, errors);
        if (texts != english) check.CompareTerms(*english);
        check.CheckGlyphs();
    }
}

void CheckTerm(const std::string& term, std::vector<std::string>& errors) {
    std::string text;
    if (!Localization::TryTranslate(term, text)) errors.push_back("unknown term '" + term + "'");
}

void CheckTerms(const Object& object, std::vector<std::string>& errors) {
    const auto check = [&](const std::string& term) {
        const bool isLiteral = term.find('/') == std::string::npos || term.find(' ') != std::string::npos;
        if (!isLiteral) CheckTerm(term, errors);
    };
    if (const auto* localize = Cast<Localize>(&object)) check(localize->Term());
    ForEachValue<LocalizedString>(object, [&](const LocalizedString& text) { check(text.Term); });
}

}  // namespace Engine
