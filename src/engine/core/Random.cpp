#include "engine/core/Random.h"

#include <algorithm>
#include <bit>
#include <chrono>
#include <limits>

#include "engine/core/Resettable.h"

namespace Engine {

namespace {

// Returns the next 32 random bits.
std::uint32_t NextWord(RandomGenerator& generator) {
    if (generator.State == RandomState{}) generator.Seed(0);  // a state of zeros would produce zeros forever

    // This is the algorithm xoshiro128**. Its constants and the order of its steps are fixed.
    auto& words = generator.State.Words;
    const std::uint32_t result = std::rotl(words[1] * 5, 7) * 9;

    // Advance the state.
    const std::uint32_t shifted = words[1] << 9;
    words[2] ^= words[0];
    words[3] ^= words[1];
    words[1] ^= words[2];
    words[0] ^= words[3];
    words[2] ^= shifted;
    words[3] = std::rotl(words[3], 11);
    return result;
}

// Returns 64 random bits and advances the counter. This is the algorithm splitmix64: similar counters give very different results.
std::uint64_t NextSplitMix64(std::uint64_t& counter) {
    counter += 0x9E3779B97F4A7C15;
    std::uint64_t random = counter;
    random = (random ^ (random >> 30)) * 0xBF58476D1CE4E5B9;
    random = (random ^ (random >> 27)) * 0x94D049BB133111EB;
    return random ^ (random >> 31);
}

}  // namespace

struct ClockSeededGenerator : RandomGenerator {
    ClockSeededGenerator() { Seed(static_cast<int>(std::chrono::system_clock::now().time_since_epoch().count())); }
};

void RandomGenerator::Seed(int seed) {
    std::uint64_t counter = static_cast<std::uint32_t>(seed);
    for (int i = 0; i < 4; i += 2) {
        const std::uint64_t random = NextSplitMix64(counter);  // enough bits for two words
        State.Words[i] = static_cast<std::uint32_t>(random);
        State.Words[i + 1] = static_cast<std::uint32_t>(random >> 32);
    }
}

int RandomGenerator::Range(int min, int end) {
    const std::uint64_t word = NextWord(*this);
    if (end <= min) return min;
    const std::uint32_t count = static_cast<std::uint32_t>(end) - static_cast<std::uint32_t>(min);
    const auto offset = static_cast<std::uint32_t>(word * count >> 32);  // scales the word from [0, 2^32) to [0, count)
    return static_cast<int>(static_cast<std::uint32_t>(min) + offset);
}

float RandomGenerator::Range(float min, float max) {
    constexpr double maxWord = std::numeric_limits<std::uint32_t>::max();
    const float value = static_cast<float>(min + (static_cast<double>(max) - min) * NextWord(*this) / maxWord);
    return std::clamp(value, std::min(min, max), std::max(min, max));  // rounding errors may lead beyond the range
}

double RandomGenerator::Next() {
    // Combine 32 and 21 random bits into an integer with 53 bits, the precision of a double.
    constexpr double range = 1ull << 53;
    const std::uint64_t highBits = NextWord(*this);
    const std::uint64_t lowBits = NextWord(*this) >> 11;
    return static_cast<double>(highBits << 21 | lowBits) / range;
}

RandomGenerator& GlobalRandom() {
    static Resettable<ClockSeededGenerator> generator;
    return *generator;
}

Vec3 RandomPointInSphere(RandomGenerator& generator) {
    for (;;) {
        const float x = generator.Range(-1.0f, 1.0f), y = generator.Range(-1.0f, 1.0f), z = generator.Range(-1.0f, 1.0f);
        if (x * x + y * y + z * z <= 1) return {x, y, z};
    }
}

}  // namespace Engine
