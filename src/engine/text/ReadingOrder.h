#pragma once
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

// Bidirectional text: texts that are read from right to left may contain numbers and foreign names that are read from left to right.
namespace Engine::ReadingOrder {

bool MayContainRightToLeft(std::string_view text);  // a fast check; false means that the text needs no reordering

// Returns the embedding level of each character, as defined by Unicode. Characters with an even level are read from left to right, those
// with an odd level from right to left. For example, the letters of a Hebrew sentence have level 1, and a number within the sentence has
// level 2.
std::vector<std::uint8_t> FindEmbeddingLevels(std::span<const std::uint32_t> characters);

// Reorders one line of characters or glyphs from reading order to drawing order, which is from left to right. `levels` contains the
// embedding levels of the whole text, `indices` the positions of the line's characters in `levels`.
void ReorderLine(std::span<int> indices, std::span<const std::uint8_t> levels);

}  // namespace Engine::ReadingOrder
