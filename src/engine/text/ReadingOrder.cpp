#include "engine/text/ReadingOrder.h"

#include <fribidi.h>

#include <algorithm>

namespace Engine::ReadingOrder {

bool MayContainRightToLeft(std::string_view text) {
    constexpr unsigned char firstByteOfHebrew = 0xd6;  // in UTF-8; all letters with a lower code are read from left to right
    return std::ranges::any_of(text, [](char byte) { return static_cast<unsigned char>(byte) >= firstByteOfHebrew; });
}

// Returns the bidi level of each character in a paragraph. All levels are 0 if the library reports an error.
static std::vector<FriBidiLevel> FindParagraphLevels(std::span<const std::uint32_t> characters) {
    const auto length = static_cast<FriBidiStrIndex>(characters.size());
    std::vector<FriBidiCharType> types(characters.size());
    std::vector<FriBidiBracketType> brackets(characters.size());

    fribidi_get_bidi_types(characters.data(), length, types.data());
    fribidi_get_bracket_types(characters.data(), length, types.data(), brackets.data());

    FriBidiParType direction = FRIBIDI_PAR_ON;  // lets FriBidi detect the direction from the first letter of the paragraph
    std::vector<FriBidiLevel> levels(characters.size());
    const bool isSuccessful = fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), length, &direction, levels.data()) != 0;
    if (!isSuccessful) std::ranges::fill(levels, FriBidiLevel{0});
    return levels;
}

static std::size_t LengthOfFirstLine(std::span<const std::uint32_t> characters) {
    const auto lineEnd = std::ranges::find(characters, U'\n');
    return static_cast<std::size_t>(lineEnd - characters.begin());
}

std::vector<std::uint8_t> FindBidiLevels(std::span<const std::uint32_t> characters) {
    // Every line of the text is a paragraph, which has its own main direction.
    std::vector<std::uint8_t> bidiLevels(characters.size());
    std::size_t lineStart = 0;
    while (lineStart < characters.size()) {
        const std::size_t lineLength = LengthOfFirstLine(characters.subspan(lineStart));
        const std::span<const std::uint32_t> line = characters.subspan(lineStart, lineLength);
        if (!line.empty()) std::ranges::copy(FindParagraphLevels(line), &bidiLevels[lineStart]);
        lineStart += lineLength + 1;  // skips the line end
    }
    return bidiLevels;
}

// Reverses each sequence of characters with at least this level.
static void ReverseSequences(std::span<int> indices, std::span<const std::uint8_t> bidiLevels, std::uint8_t minLevel) {
    const auto isInSequence = [&](int index) { return bidiLevels[static_cast<std::size_t>(index)] >= minLevel; };
    auto start = std::ranges::find_if(indices, isInSequence);
    while (start != indices.end()) {
        const auto end = std::find_if_not(start, indices.end(), isInSequence);
        std::reverse(start, end);
        start = std::find_if(end, indices.end(), isInSequence);
    }
}

void ReorderLine(std::span<int> indices, std::span<const std::uint8_t> bidiLevels) {
    std::uint8_t highestLevel = 0;
    for (const int index : indices) highestLevel = std::max(highestLevel, bidiLevels[static_cast<std::size_t>(index)]);

    // Reverse the sequences from the highest level down. A number in a Hebrew sentence is reversed twice, so that it is still read from
    // left to right.
    for (std::uint8_t level = highestLevel; level > 0; --level) ReverseSequences(indices, bidiLevels, level);
}

}  // namespace Engine::ReadingOrder
