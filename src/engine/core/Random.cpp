#include "engine/core/Random.h"

#include <algorithm>
#include <bit>
#include <chrono>

#include "engine/core/ProcessState.h"

namespace Engine {

namespace {

// xoshiro128**
std::uint32_t NextWord(RandomGenerator& generator) {
    if (generator.State == RandomState{}) generator.Seed(0);  // from a state of zeros, only zeros would follow
    auto& words = generator.State.Words;
    const std::uint32_t result = std::rotl(words[1] * 5, 7) * 9;
    const std::uint32_t shifted = words[1] << 9;
    words[2] ^= words[0];
    words[3] ^= words[1];
    words[1] ^= words[2];
    words[0] ^= words[3];
    words[2] ^= shifted;
    words[3] = std::rotl(words[3], 11);
    return result;
}

}  // namespace

struct ClockSeededGenerator : RandomGenerator {
    ClockSeededGenerator() { Seed(static_cast<int>(std::chrono::system_clock::now().time_since_epoch().count())); }
};

void RandomGenerator::Seed(int seed) {
    std::uint64_t state = static_cast<std::uint32_t>(seed);  // splitmix64
    for (int i = 0; i < 4; i += 2) {
        state += 0x9E3779B97F4A7C15;
        std::uint64_t word = state;
        word = (word ^ (word >> 30)) * 0xBF58476D1CE4E5B9;
        word = (word ^ (word >> 27)) * 0x94D049BB133111EB;
        word ^= word >> 31;
        State.Words[i] = static_cast<std::uint32_t>(word);
        State.Words[i + 1] = static_cast<std::uint32_t>(word >> 32);
    }
}

int RandomGenerator::Range(int min, int end) {
    const std::uint64_t word = NextWord(*this);
    if (end <= min) return min;
    const std::uint32_t count = static_cast<std::uint32_t>(end) - static_cast<std::uint32_t>(min);
    return static_cast<int>(static_cast<std::uint32_t>(min) + static_cast<std::uint32_t>(word * count >> 32));
}

float RandomGenerator::Range(float min, float max) {
    const float value = static_cast<float>(min + (static_cast<double>(max) - min) * NextWord(*this) / 4294967295.0);
    return min <= max ? std::clamp(value, min, max) : std::clamp(value, max, min);
}

double RandomGenerator::Next() {
    const std::uint64_t high = NextWord(*this);
    return static_cast<double>(high << 21 | NextWord(*this) >> 11) / 9007199254740992.0;
}

RandomGenerator& GlobalRandom() {
    static ProcessState<ClockSeededGenerator> state;
    return *state;
}

Vec3 RandomPointInSphere(RandomGenerator& generator) {
    for (;;) {
        const float x = generator.Range(-1.0f, 1.0f), y = generator.Range(-1.0f, 1.0f), z = generator.Range(-1.0f, 1.0f);
        if (x * x + y * y + z * z <= 1) return {x, y, z};
    }
}

}  // namespace Engine
