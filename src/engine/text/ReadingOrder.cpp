#include "engine/text/ReadingOrder.h"

#include <fribidi.h>

#include <algorithm>

namespace Engine::ReadingOrder {

bool MayTurn(std::string_view text) {
    constexpr unsigned char firstByteOfHebrew = 0xd6;  // all letters before it in the code are read from the left
    return std::ranges::any_of(text, [](char each) { return static_cast<unsigned char>(each) >= firstByteOfHebrew; });
}

static void FindLevelsOfParagraph(const std::uint32_t* characters, FriBidiStrIndex length, std::uint8_t* levels) {
    const auto size = static_cast<std::size_t>(length);
    std::vector<FriBidiCharType> types(size);
    std::vector<FriBidiBracketType> brackets(size);
    std::vector<FriBidiLevel> found(size);
    fribidi_get_bidi_types(characters, length, types.data());
    fribidi_get_bracket_types(characters, length, types.data(), brackets.data());
    FriBidiParType direction = FRIBIDI_PAR_ON;  // its first letter tells
    if (fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), length, &direction, found.data()) != 0)
        std::ranges::copy(found, levels);
}

std::vector<std::uint8_t> FindLevels(std::span<const std::uint32_t> characters) {
    std::vector<std::uint8_t> levels(characters.size());
    for (std::size_t start = 0; start < characters.size();) {
        const auto end = static_cast<std::size_t>(
            std::find(characters.begin() + static_cast<std::ptrdiff_t>(start), characters.end(), U'\n') - characters.begin());
        if (end > start) FindLevelsOfParagraph(&characters[start], static_cast<FriBidiStrIndex>(end - start), &levels[start]);
        start = end + 1;
    }
    return levels;
}

// From the highest level down, each stretch that is at least as high is turned around.
void Turn(std::span<int> positions, std::span<const std::uint8_t> levels) {
    const auto levelAt = [&](int position) { return levels[static_cast<std::size_t>(position)]; };
    std::uint8_t highest = 0;
    for (const int position : positions) highest = std::max(highest, levelAt(position));
    for (std::uint8_t level = highest; level > 0; --level) {
        const auto isBelow = [&](int position) { return levelAt(position) < level; };
        for (auto start = positions.begin(); start != positions.end();) {
            start = std::find_if_not(start, positions.end(), isBelow);
            const auto end = std::find_if(start, positions.end(), isBelow);
            std::reverse(start, end);
            start = end;
        }
    }
}

}  // namespace Engine::ReadingOrder
