#include "framework/data/RandomHelper.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/core/Math.h"
#include "engine/core/Random.h"
#include "engine/core/Resettable.h"

namespace Orvik::Utils {
namespace {

struct SharedGenerators {
    std::shared_ptr<IRandom> GlobalRng;
    SystemRandom SystemRng;
};
SharedGenerators& Shared() {
    static constinit Engine::Resettable<SharedGenerators> shared;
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
    int& chosenIndex = _indices[static_cast<std::size_t>(_rng->NextInt(0, _restLength))];
    _current = chosenIndex;
    --_restLength;
    chosenIndex = _indices[static_cast<std::size_t>(_restLength)];  // the last available index takes the place of the chosen one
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
    const double offset = Shared().SystemRng.RandomInstance.Next() * static_cast<double>(max - min);
    return min + static_cast<std::int64_t>(std::floor(offset));
}
int RandomHelper::RandomRangeInclusive(int min, int max) {
    using Limits = std::numeric_limits<int>;
    if (max < Limits::max()) return Engine::GlobalRandom().Range(min, max + 1);
    // max + 1 would overflow. So choose a number from [min - 1, max) and add 1 to it.
    const int minMinusOne = std::max(min, Limits::min() + 1) - 1;
    return Engine::GlobalRandom().Range(minMinusOne, max) + 1;
}

int RandomHelper::RandomWeighted(const std::vector<float>& weights, IRandom* rng) {
    if (weights.empty()) return -1;
    std::vector<float> accumulatedWeights(weights.size());
    std::partial_sum(weights.begin(), weights.end(), accumulatedWeights.begin());
    const float threshold = accumulatedWeights.back() * GlobalRNGIfNull(rng).NextFloat();
    const auto found = std::find_if(accumulatedWeights.begin(), accumulatedWeights.end(), [&](float sum) { return sum > threshold; });
    // If NextFloat() has returned 1 or all weights are 0, no accumulated weight is above the threshold. Then choose the last item.
    const std::ptrdiff_t index = found - accumulatedWeights.begin();
    return static_cast<int>(std::min(index, std::ssize(accumulatedWeights) - 1));
}

static std::vector<float> RandomWeights(int count, IRandom* rng) {
    std::vector<float> weights(static_cast<std::size_t>(std::max(count, 0)));
    for (float& weight : weights) weight = RandomHelper::GlobalRNGIfNull(rng).NextFloat();
    return weights;
}

std::vector<int> RandomHelper::RandomValueDistribution(int value, int bucketCount, IRandom* rng) {
    const std::vector<float> weights = RandomWeights(bucketCount, rng);
    const float totalWeight = std::accumulate(weights.begin(), weights.end(), 0.0f);

    std::vector<int> parts(weights.size());
    if (parts.empty()) return parts;

    // Divide the value in proportion to the weights. The last bucket gets what remains after rounding the other parts.
    int remaining = std::max(value, 0);
    for (std::size_t i = 0; i + 1 < parts.size(); ++i) {
        const float ratio = totalWeight != 0 ? weights[i] / totalWeight : 0;
        const int part = Engine::Math::RoundToInt(ratio * static_cast<float>(value));
        parts[i] = std::clamp(part, 0, remaining);  // a part that was rounded up could exceed the remaining value
        remaining -= parts[i];
    }
    parts.back() = remaining;
    return parts;
}

static std::vector<int> ChooseFromListOfAllNumbers(int count, int min, std::int64_t rangeSize, IRandom* rng) {
    std::vector<int> remaining(static_cast<std::size_t>(rangeSize));
    std::iota(remaining.begin(), remaining.end(), min);
    if (count >= rangeSize) return remaining;

    std::vector<int> chosen;
    for (int i = 0; i < count; ++i) {
        const int randomIndex = RandomHelper::GlobalRNGIfNull(rng).NextInt(0, static_cast<int>(remaining.size()));
        const auto chosenNumber = remaining.begin() + randomIndex;
        chosen.push_back(*chosenNumber);
        remaining.erase(chosenNumber);
    }
    return chosen;
}

static std::vector<int> DrawUniqueNumbers(int count, int min, int max, IRandom* rng) {
    std::vector<int> chosen;
    while (static_cast<int>(chosen.size()) < count) {
        const int number = RandomHelper::GlobalRNGIfNull(rng).NextInt(min, max);
        const bool isDuplicate = std::find(chosen.begin(), chosen.end(), number) != chosen.end();
        if (!isDuplicate) chosen.push_back(number);
    }
    return chosen;
}

std::vector<int> RandomHelper::RandomSortedUniqueRangedArray(int count, int min, int max, IRandom* rng) {
    const std::int64_t rangeSize = std::max<std::int64_t>(std::int64_t(max) - min, 0);  // `max` itself is not part of the range
    count = std::max(count, 0);

    // If most of the range is needed, random numbers would often be duplicates. So choose from a list of all numbers in the range.
    const bool isMostOfRangeNeeded = 2 * std::int64_t(count) > rangeSize;
    std::vector<int> numbers;
    if (isMostOfRangeNeeded)
        numbers = ChooseFromListOfAllNumbers(count, min, rangeSize, rng);
    else
        numbers = DrawUniqueNumbers(count, min, max, rng);
    std::sort(numbers.begin(), numbers.end());
    return numbers;
}

std::vector<int> RandomHelper::RandomIndices(int length, int count, int start, int end, IRandom* rng) {
    if (end == -1) end = length;
    const bool isRangeValid = start >= 0 && start <= end && end <= length;
    if (!isRangeValid || count < 0 || count > end - start) throw Engine::ArgumentError("count", "the range has fewer items than requested");

    std::vector<int> indices;
    RandomIndexEnumerator enumerator(end - start, rng);
    while (static_cast<int>(indices.size()) < count && enumerator.MoveNext()) indices.push_back(start + enumerator.Current());
    return indices;
}

float RandomHelper::NextGaussian(IRandom& random, float mu, float sigma) {
    // Box-Muller transform
    constexpr float tau = 6.2831855f;
    float first = random.NextFloat();
    while (first <= 0) first = random.NextFloat();  // log(0) would be infinite
    const float second = random.NextFloat();
    return mu + std::sqrt(-2 * std::log(first)) * std::sin(tau * second) * sigma;
}
Engine::Vec3 RandomHelper::NextSphericalRandom() {
    while (true) {
        const float x = NextGaussian(), y = NextGaussian(), z = NextGaussian();
        const float length = std::sqrt(x * x + y * y + z * z);
        if (length > 0) return Engine::Vec3(x, y, z) / length;
    }
}

}  // namespace Orvik::Utils
