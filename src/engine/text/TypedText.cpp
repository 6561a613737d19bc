#include "engine/text/TypedText.h"

#include <cmath>

#include "engine/core/Utf8.h"
#include "engine/text/RichText.h"

namespace Engine {
namespace {

constexpr std::string_view Capitals = "ABCDEFGHIJKLMNOPQRSTUVWXYZ", Smalls = "abcdefghijklmnopqrstuvwxyz", Digits = "0123456789";

std::string DefaultsOf(ScrambleMode mode) {
    std::string characters;
    if (mode == ScrambleMode::All || mode == ScrambleMode::Uppercase) characters += Capitals;
    if (mode == ScrambleMode::All || mode == ScrambleMode::Lowercase) characters += Smalls;
    if (mode == ScrambleMode::All || mode == ScrambleMode::Numerals) characters += Digits;
    return characters;
}

std::size_t EndOfCharacter(std::string_view text, std::size_t at) {
    return at + static_cast<std::size_t>(FirstCharacter(text.substr(at)).Length);
}

}  // namespace

TypedText::TypedText(std::string text, bool hasTags, ScrambleMode mode, std::string_view characters) : _text(std::move(text)) {
    std::vector<TextRun> runs;
    if (hasTags)
        ParseRichText(_text, runs);
    else
        runs.push_back({.Text = _text, .Sprite = {}, .Color = {}});
    std::size_t done = 0;
    const auto addTag = [&](std::size_t end) {  // what lies between the runs
        if (end > done) _pieces.push_back({done, end, true});
    };
    for (const TextRun& run : runs) {
        if (run.Text.empty()) continue;
        const auto begin = static_cast<std::size_t>(run.Text.data() - _text.data()), end = begin + run.Text.size();
        addTag(begin);
        for (done = begin; done < end; ++_count) {
            const std::size_t next = EndOfCharacter(_text, done);
            _pieces.push_back({done, next, false});
            done = next;
        }
    }
    addTag(_text.size());

    if (mode == ScrambleMode::None) return;
    const std::string others = characters.empty() ? DefaultsOf(mode) : std::string(characters);
    for (std::size_t at = 0; at < others.size();) {
        const std::size_t next = EndOfCharacter(others, at);
        _others.push_back(others.substr(at, next - at));
        at = next;
    }
}

std::string TypedText::At(float done, int moment) const {
    if (done >= 1) return _text;
    int left = static_cast<int>(std::lround(done * static_cast<float>(_count)));
    std::string text;
    std::uint32_t hash = static_cast<std::uint32_t>(moment) * 0x9E3779B9u;
    for (const Piece& piece : _pieces) {
        const bool isWritten = piece.IsTag || left-- > 0;
        if (!isWritten && _others.empty()) break;
        const char first = _text[piece.Begin];
        hash = (hash ^ hash >> 15) * 0x846CA68Bu + 1;
        if (isWritten || first == ' ' || first == '\n')  // blanks stay, so that the lines break where they will
            text.append(_text, piece.Begin, piece.End - piece.Begin);
        else
            text += _others[(hash >> 8) % _others.size()];
    }
    return text;
}

}  // namespace Engine
