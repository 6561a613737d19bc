#include "engine/text/ReadingOrder.h"

#include <fribidi.h>

#include <algorithm>

namespace Engine::ReadingOrder {

bool MayContainRightToLeft(std::string_view text) {
    constexpr unsigned char firstByteOfHebrew = 0xd6;  // in UTF-8; all letters with a lower code are read from left to right
    return std::ranges::any_of(text, [](char byte) { return static_cast<unsigned char>(byte) >= firstByteOfHebrew; });
}

// Writes the embedding levels of a paragraph to `embeddingLevels`. They stay 0 if the library reports an error.
static void FindParagraphLevels(std::span<const std::uint32_t> characters, std::span<std::uint8_t> embeddingLevels) {
    const auto length = static_cast<FriBidiStrIndex>(characters.size());
    std::vector<FriBidiCharType> types(characters.size());
    std::vector<FriBidiBracketType> brackets(characters.size());
    std::vector<FriBidiLevel> result(characters.size());

    fribidi_get_bidi_types(characters.data(), length, types.data());
    fribidi_get_bracket_types(characters.data(), length, types.data(), brackets.data());

    FriBidiParType direction = FRIBIDI_PAR_ON;  // taken from the first letter of the paragraph
    const bool isSuccessful = fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), length, &direction, result.data()) != 0;
    if (isSuccessful) std::ranges::copy(result, embeddingLevels.begin());
}

std::vector<std::uint8_t> FindEmbeddingLevels(std::span<const std::uint32_t> characters) {
    // Every line of the text is a paragraph, which has its own main direction.
    std::vector<std::uint8_t> embeddingLevels(characters.size());
    std::size_t start = 0;
    while (start < characters.size()) {
        const std::span<const std::uint32_t> rest = characters.subspan(start);
        const auto length = static_cast<std::size_t>(std::ranges::find(rest, U'\n') - rest.begin());
        if (length > 0) FindParagraphLevels(rest.first(length), std::span(embeddingLevels).subspan(start, length));
        start += length + 1;
    }
    return embeddingLevels;
}

void ReorderLine(std::span<int> indices, std::span<const std::uint8_t> embeddingLevels) {
    const auto levelOf = [&](int index) { return embeddingLevels[static_cast<std::size_t>(index)]; };
    std::uint8_t highestLevel = 0;
    for (const int index : indices) highestLevel = std::max(highestLevel, levelOf(index));

    // From the highest level down, reverse each sequence of characters with at least this level. A number in a Hebrew sentence is reversed
    // twice, so that it is still read from left to right.
    for (std::uint8_t level = highestLevel; level > 0; --level) {
        const auto isInSequence = [&](int index) { return levelOf(index) >= level; };
        auto start = indices.begin();
        while (start != indices.end()) {
            start = std::find_if(start, indices.end(), isInSequence);
            const auto end = std::find_if_not(start, indices.end(), isInSequence);
            std::reverse(start, end);
            start = end;
        }
    }
}

}  // namespace Engine::ReadingOrder
