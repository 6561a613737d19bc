#include "engine/text/ReadingOrder.h"

#include <fribidi.h>

#include <algorithm>

namespace Engine::ReadingOrder {

bool MayContainRightToLeft(std::string_view text) {
    constexpr unsigned char firstByteOfHebrew = 0xd6;  // in UTF-8; all letters with a lower code are read from left to right
    return std::ranges::any_of(text, [](char byte) { return static_cast<unsigned char>(byte) >= firstByteOfHebrew; });
}

static void FindLevelsOfParagraph(const std::uint32_t* characters, FriBidiStrIndex length, std::uint8_t* levels) {
    const auto size = static_cast<std::size_t>(length);
    std::vector<FriBidiCharType> types(size);
    std::vector<FriBidiBracketType> brackets(size);
    std::vector<FriBidiLevel> result(size);
    fribidi_get_bidi_types(characters, length, types.data());
    fribidi_get_bracket_types(characters, length, types.data(), brackets.data());
    FriBidiParType direction = FRIBIDI_PAR_ON;  // taken from the first letter of the paragraph
    if (fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), length, &direction, result.data()) != 0)
        std::ranges::copy(result, levels);
}

std::vector<std::uint8_t> FindEmbeddingLevels(std::span<const std::uint32_t> characters) {
    std::vector<std::uint8_t> levels(characters.size());
    for (std::size_t start = 0; start < characters.size();) {
        const auto end = static_cast<std::size_t>(
            std::find(characters.begin() + static_cast<std::ptrdiff_t>(start), characters.end(), U'\n') - characters.begin());
        if (end > start) FindLevelsOfParagraph(&characters[start], static_cast<FriBidiStrIndex>(end - start), &levels[start]);
        start = end + 1;
    }
    return levels;
}

// From the highest level down, reverses every sequence of characters that have at least this level.
void ReorderLine(std::span<int> positions, std::span<const std::uint8_t> levels) {
    const auto levelAt = [&](int position) { return levels[static_cast<std::size_t>(position)]; };
    std::uint8_t highest = 0;
    for (const int position : positions) highest = std::max(highest, levelAt(position));
    for (std::uint8_t level = highest; level > 0; --level) {
        const auto isLower = [&](int position) { return levelAt(position) < level; };
        for (auto start = positions.begin(); start != positions.end();) {
            start = std::find_if_not(start, positions.end(), isLower);
            const auto end = std::find_if(start, positions.end(), isLower);
            std::reverse(start, end);
            start = end;
        }
    }
}

}  // namespace Engine::ReadingOrder
