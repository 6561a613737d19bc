#pragma once
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

// Bidirectional text: languages that are read from right to left, with numbers and foreign names that are read from left to right.
namespace Engine::ReadingOrder {

bool MayContainRightToLeft(std::string_view text);  // a fast check; false means that the text needs no reordering

// Returns the embedding level of each character. Even levels are read from left to right, odd ones from right to left; a number within a
// Hebrew sentence has a higher level than the sentence.
std::vector<std::uint8_t> FindEmbeddingLevels(std::span<const std::uint32_t> characters);

// Reorders the character indices of one line from reading order to drawing order, which is from left to right.
void ReorderLine(std::span<int> positions, std::span<const std::uint8_t> levels);

}  // namespace Engine::ReadingOrder
