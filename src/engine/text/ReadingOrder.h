#pragma once
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

// Bidirectional text: texts that are read from right to left may contain numbers and foreign names that are read from left to right.
namespace Engine::ReadingOrder {

bool MayContainRightToLeft(std::string_view text);  // a fast check; false means that the text needs no reordering

// Returns the bidi level of each character, which Unicode calls embedding level. Characters with an even level are read from left to right,
// those with an odd level from right to left. For example, the letters of a Hebrew sentence have level 1, and a number within the sentence
// has level 2.
std::vector<std::uint8_t> FindBidiLevels(std::span<const std::uint32_t> characters);

// Reorders one line of characters or glyphs from reading order to drawing order, which is from left to right. `bidiLevels` contains the
// levels of the whole text, `indices` the positions of the line's characters in `bidiLevels`.
void ReorderLine(std::span<int> indices, std::span<const std::uint8_t> bidiLevels);

}  // namespace Engine::ReadingOrder
