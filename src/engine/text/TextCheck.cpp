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
    const auto collectName = [&](const std::string& name) -> std::optional<std::string> {
        names.insert(name);
        return {};
    };
    Localization::FillParameters(text, collectName);
    return names;
}

class LanguageChecker {
public:
    LanguageChecker(const LanguageTexts& texts, std::vector<std::string>& errors)
        : _texts(texts), _prefix("Texts/" + texts.Name() + ": "), _errors(errors) {}

    void CompareTermsWith(const LanguageTexts& english) {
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
            for (const bool isBold : {false, true}) AllocateGlyphs(runs, isBold);
        }

        if (!_missingCharacters.empty()) {
            std::string error = _prefix + "no font in Fonts/ has";
            for (const std::string& character : _missingCharacters) error += " " + character;
            _errors.push_back(error + " (first in '" + _firstTermWithMissingCharacter + "')");
        }
        if (_isAtlasFull) _errors.push_back(_prefix + "the texts contain more different letters than the glyph atlas can hold");
    }

private:
    void CheckRun(const std::string& term, const TextRun& run) {
        const bool hasUnknownSprite = !run.Sprite.empty() && !Content::Load<Sprite>("Sprites/" + std::string(run.Sprite));
        if (hasUnknownSprite) ReportError(term, "shows the unknown sprite '" + std::string(run.Sprite) + "'");

        std::string_view rest = run.Text;
        while (!rest.empty()) {
            const Utf8Character character = FirstCharacter(rest);
            const std::string_view bytes = rest.substr(0, static_cast<std::size_t>(character.Length));
            rest.remove_prefix(bytes.size());
            if (character.CodePoint == '\n') continue;
            for (const bool isBold : {false, true})
                if (IsMissing(bytes, isBold)) AddMissingCharacter(term, bytes);
        }
    }

    // Returns true if neither the main font of this weight nor a fallback font has the character. Shapes the character instead of only
    // looking up its glyph, because HarfBuzz replaces some spaces and accented letters with other glyphs.
    bool IsMissing(std::string_view character, bool isBold) {
        const TextRun run{.Text = character, .Sprite = {}, .Color = {}};
        _block.Shape({&run, 1}, isBold);
        const auto isBox = [](const TextBlock::Glyph& glyph) { return glyph.Type == TextBlock::GlyphType::Letter && glyph.Index == 0; };
        return std::ranges::any_of(_block.Glyphs(), isBox);
    }

    void AddMissingCharacter(const std::string& term, std::string_view character) {
        if (_missingCharacters.empty()) _firstTermWithMissingCharacter = term;
        _missingCharacters.emplace(character);
    }

    // Allocates space in a glyph atlas for all new letters.
    void AllocateGlyphs(const std::vector<TextRun>& runs, bool isBold) {
        _block.Shape(runs, isBold);
        for (const TextBlock::Glyph& glyph : _block.Glyphs()) {
            if (glyph.Type != TextBlock::GlyphType::Letter) continue;
            const bool isNew = _allocatedGlyphs.emplace(glyph.Face, glyph.Index).second;
            if (!isNew) continue;
            const GlyphDistanceField field = Fonts::Instance().Face(glyph.Face).RenderGlyph(glyph.Index);
            if (!_packer.Allocate(field.Width, field.Height)) _isAtlasFull = true;
        }
    }

    void ReportError(const std::string& term, const std::string& problem) { _errors.push_back(_prefix + "'" + term + "' " + problem); }

    const LanguageTexts& _texts;
    const std::string _prefix;  // start of the error messages
    std::vector<std::string>& _errors;
    std::set<std::string> _missingCharacters;
    std::string _firstTermWithMissingCharacter;
    TextBlock _block;
    std::set<std::pair<int, int>> _allocatedGlyphs;  // face and index of each glyph in the atlas
    GlyphPacker _packer;
    bool _isAtlasFull = false;
};

}  // namespace

void CheckTexts(std::vector<std::string>& errors) {
    const Ref<LanguageTexts> english = Content::Load<LanguageTexts>("Texts/en");
    if (!english) {
        errors.emplace_back("Texts/en: the English texts are missing");
        return;
    }
    for (const Ref<LanguageTexts>& texts : Content::LoadAll<LanguageTexts>("Texts")) {
        LanguageChecker checker(*texts, errors);
        if (texts != english) checker.CompareTermsWith(*english);
        checker.CheckGlyphs();
    }
}

void CheckTerm(const std::string& term, std::vector<std::string>& errors) {
    std::string text;
    if (!Localization::TryTranslate(term, text)) errors.push_back("unknown term '" + term + "'");
}

void CheckTerms(const Object& object, std::vector<std::string>& errors) {
    const auto checkTermOrLiteral = [&](const std::string& text) {
        const bool isLiteral = text.find('/') == std::string::npos || text.find(' ') != std::string::npos;
        if (!isLiteral) CheckTerm(text, errors);
    };
    if (const auto* localize = Cast<Localize>(&object)) checkTermOrLiteral(localize->Term());
    ForEachValue<LocalizedString>(object, [&](const LocalizedString& value) { checkTermOrLiteral(value.Term); });
}

}  // namespace Engine
