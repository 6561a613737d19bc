#pragma once
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

// Texts of languages that are read from the right, and what stands in them the other way round: numbers, names.
namespace Engine::ReadingOrder {

bool MayTurn(std::string_view text);  // false: all of it is read from the left

// The level of each character: even ones are read from the left, odd ones from the right, higher ones inside lower ones.
std::vector<std::uint8_t> FindLevels(std::span<const std::uint32_t> characters);

// Turns positions in reading order into the order from left to right, for the characters of one line.
void Turn(std::span<int> positions, std::span<const std::uint8_t> levels);

}  // namespace Engine::ReadingOrder
