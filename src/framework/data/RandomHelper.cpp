#include "framework/data/RandomHelper.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/core/Math.h"
#include "engine/core/ProcessState.h"
#include "engine/core/Random.h"

namespace Orvik::Utils {
namespace {

struct SharedGenerators {
    std::shared_ptr<IRandom> GlobalRng;
    SystemRandom SystemRng;
};
SharedGenerators& Shared() {
    static constinit Engine::ProcessState<SharedGenerators> shared;
    return *shared;
}

}  // namespace

RandomIndexEnumerator::RandomIndexEnumerator(int length, IRandom* rng)
    : _indices(static_cast<std::size_t>(std::max(length, 0))), _rng(&RandomHelper::GlobalRNGIfNull(rng)) {
    Reset();
}
void RandomIndexEnumerator::Reset() {
    std::iota(_indices.begin(), _indices.end(), 0);
    _restLength = static_cast<int>(_indices.size());
    _current = 0;
}
bool RandomIndexEnumerator::MoveNext() {
    if (_restLength < 1) return false;
    int& chosen = _indices[static_cast<std::size_t>(_rng->NextInt(0, _restLength))];
    _current = chosen;
    --_restLength;
    chosen = _indices[static_cast<std::size_t>(_restLength)];  // the last remaining index fills the gap
    return true;
}

IRandom& RandomHelper::GlobalRng() {
    std::shared_ptr<IRandom>& rng = Shared().GlobalRng;
    if (!rng) rng = std::make_shared<EngineRandom>();
    return *rng;
}
void RandomHelper::SetGlobalRng(std::shared_ptr<IRandom> rng) { Shared().GlobalRng = std::move(rng); }
int RandomHelper::RandomRange(int min, int max) { return Shared().SystemRng.NextInt(min, max); }
std::int64_t RandomHelper::RandomRange(std::int64_t min, std::int64_t max) {
    return min + static_cast<std::int64_t>(std::floor(Shared().SystemRng.RandomInstance.Next() * static_cast<double>(max - min)));
}
int RandomHelper::RandomRangeInclusive(int min, int max) {
    using Limits = std::numeric_limits<int>;
    if (max < Limits::max()) return Engine::GlobalRandom().Range(min, max + 1);
    // max + 1 would overflow: chooses from [min - 1, max) instead and adds 1 to the result.
    return Engine::GlobalRandom().Range(std::max(min, Limits::min() + 1) - 1, max) + 1;
}

int RandomHelper::RandomWeighted(const std::vector<float>& weights, IRandom* rng) {
    if (weights.empty()) return -1;
    std::vector<float> sums(weights.size());
    std::partial_sum(weights.begin(), weights.end(), sums.begin());
    const float threshold = sums.back() * GlobalRNGIfNull(rng).NextFloat();
    const auto found = std::find_if(sums.begin(), sums.end(), [&](float sum) { return sum > threshold; });
    return static_cast<int>(std::min<std::ptrdiff_t>(found - sums.begin(), std::ssize(sums) - 1));
}

std::vector<int> RandomHelper::RandomValueDistribution(int value, int bucketCount, IRandom* rng) {
    std::vector<float> weights(static_cast<std::size_t>(std::max(bucketCount, 0)));
    for (float& weight : weights) weight = GlobalRNGIfNull(rng).NextFloat();
    const float sum = std::accumulate(weights.begin(), weights.end(), 0.0f);
    std::vector<int> parts(weights.size());
    int remaining = std::max(value, 0);
    for (std::size_t i = 0; i < parts.size(); ++i) {
        const bool isLast = i + 1 == parts.size();
        if (isLast)
            parts[i] = remaining;
        else if (sum != 0)
            parts[i] = Engine::Math::RoundToInt(weights[i] / sum * static_cast<float>(value));
        parts[i] = std::clamp(parts[i], 0, remaining);  // rounding up could exceed what remains
        remaining -= parts[i];
    }
    return parts;
}

std::vector<int> RandomHelper::RandomSortedUniqueRangedArray(int count, int min, int max, IRandom* rng) {
    const std::int64_t range = std::max<std::int64_t>(std::int64_t(max) - min, 0);
    count = std::max(count, 0);
    std::vector<int> chosen;
    if (2 * std::int64_t(count) > range) {
        // Random numbers would often be duplicates, so choose from a list of all numbers in the range.
        std::vector<int> remaining(static_cast<std::size_t>(range));
        std::iota(remaining.begin(), remaining.end(), min);
        if (count >= range) return remaining;
        for (int i = 0; i < count; ++i) {
            const auto next = remaining.begin() + GlobalRNGIfNull(rng).NextInt(0, static_cast<int>(remaining.size()));
            chosen.push_back(*next);
            remaining.erase(next);
        }
    } else {
        while (static_cast<int>(chosen.size()) < count) {
            const int number = GlobalRNGIfNull(rng).NextInt(min, max);
            if (std::find(chosen.begin(), chosen.end(), number) == chosen.end()) chosen.push_back(number);
        }
    }
    std::sort(chosen.begin(), chosen.end());
    return chosen;
}

std::vector<int> RandomHelper::RandomIndices(int length, int count, int start, int end, IRandom* rng) {
    if (end == -1) end = length;
    if (count < 0 || start < 0 || end > length || start > end || count > end - start)
        throw Engine::ArgumentError("count", "the range has fewer items than requested");
    std::vector<int> indices;
    for (RandomIndexEnumerator index(end - start, rng); static_cast<int>(indices.size()) < count && index.MoveNext();)
        indices.push_back(start + index.Current());
    return indices;
}

float RandomHelper::NextGaussian(IRandom& random, float mu, float sigma) {
    constexpr float tau = 6.2831855f;
    float first = random.NextFloat();
    while (first <= 0) first = random.NextFloat();  // log(0) is infinite
    const float second = random.NextFloat();
    return mu + std::sqrt(-2 * std::log(first)) * std::sin(tau * second) * sigma;
}
Engine::Vec3 RandomHelper::NextSphericalRandom() {
    for (;;) {
        const float x = NextGaussian(), y = NextGaussian(), z = NextGaussian();
        if (const float length = std::sqrt(x * x + y * y + z * z); length > 0) return Engine::Vec3(x, y, z) / length;
    }
}

}  // namespace Orvik::Utils
