#include "framework/data/Random.h"

#include <bit>
#include <chrono>
#include <cmath>
#include <limits>

#include "engine/core/Error.h"
#include "engine/core/Log.h"

namespace Orvik::Utils {

int EngineRandom::NextInt() { return Source().Range(0, std::numeric_limits<int>::max()); }
int EngineRandom::NextInt(int min, int max) { return Source().Range(min, max); }
float EngineRandom::NextFloat() { return Source().Range(0.0f, 1.0f); }
float EngineRandom::NextFloat(float min, float max) {
    // Range() may return its upper limit, but this function must not return max if min < max. So the limit is the next smaller number.
    const float upperLimit = max == min ? min : std::nextafter(max, -std::numeric_limits<float>::infinity());
    return Source().Range(min, upperLimit);
}

SystemRandom::SystemRandom() : SystemRandom(static_cast<int>(std::chrono::system_clock::now().time_since_epoch().count())) {}
int SystemRandom::NextInt() { return RandomInstance.Range(0, std::numeric_limits<int>::max()); }
float SystemRandom::Next() {
    const float largestBelowOne = std::nextafter(1.0f, 0.0f);
    return std::min(static_cast<float>(RandomInstance.Next()), largestBelowOne);  // the conversion to float could round up to 1
}
float SystemRandom::NextFloat(float max) { return static_cast<float>(RandomInstance.Next() * max); }

void RandomXS::InitState(std::uint32_t seed) {
    if (seed == 0) Engine::Log::Error("[RandomXS] Seed must be non-zero, applying default seed");
    _state = seed == 0 ? DefaultSeed : seed;
}
std::uint32_t RandomXS::NextRaw() {
    const std::uint32_t previous = _state;
    _state ^= _state << 13;
    _state ^= _state >> 17;
    _state ^= _state << 5;
    return previous;
}
float RandomXS::Next() {
    // The exponent of 1.0f with a random mantissa gives a float in [1, 2).
    constexpr std::uint32_t bitsOfOne = std::bit_cast<std::uint32_t>(1.0f);
    const std::uint32_t mantissa = NextRaw() >> 9;
    return std::bit_cast<float>(bitsOfOne | mantissa) - 1.0f;
}
int RandomXS::NextInt(int max) {
    if (max < 0) throw Engine::ArgumentError("max", "max must be positive");
    return NextBelow(static_cast<std::uint32_t>(max));
}
int RandomXS::NextInt(int min, int max) {
    if (max < min) throw Engine::ArgumentError("min", "min must be less than or equal to max");
    const std::uint32_t start = static_cast<std::uint32_t>(min);
    return static_cast<int>(start + NextUInt(static_cast<std::uint32_t>(max) - start));
}
std::uint32_t RandomXS::NextUInt(std::uint32_t min, std::uint32_t max) {
    if (max < min) throw Engine::ArgumentError("min", "min must be less than or equal to max");
    return min + NextUInt(max - min);
}
double RandomXS::NextDouble() {
    // The exponent of 1.0 with a random mantissa gives a double in [1, 2). Two random numbers fill the 52 bits of the mantissa.
    constexpr std::uint64_t bitsOfOne = std::bit_cast<std::uint64_t>(1.0), mantissaMask = (std::uint64_t(1) << 52) - 1;
    const std::uint64_t high = NextRaw(), low = NextRaw();
    const std::uint64_t mantissa = ((high << 20) ^ low) & mantissaMask;
    return std::bit_cast<double>(bitsOfOne | mantissa) - 1.0;
}

}  // namespace Orvik::Utils
