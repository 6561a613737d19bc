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
    int& drawn = _indices[static_cast<std::size_t>(_rng->NextInt(0, _restLength))];
    _current = drawn;
    drawn = _indices[static_cast<std::size_t>(--_restLength)];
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
int RandomHelper::RandomUpTo(int min, int max) {
    using Limits = std::numeric_limits<int>;
    if (max < Limits::max()) return Engine::GlobalRandom().Range(min, max + 1);
    return Engine::GlobalRandom().Range(std::max(min, Limits::min() + 1) - 1, max) + 1;  // no int lies above the largest
}

int RandomHelper::RandomWeighted(const std::vector<float>& weights, IRandom* rng) {
    if (weights.empty()) return -1;
    std::vector<float> sums(weights.size());
    std::partial_sum(weights.begin(), weights.end(), sums.begin());
    const float drawn = sums.back() * GlobalRNGIfNull(rng).NextFloat();
    const auto found = std::find_if(sums.begin(), sums.end(), [&](float sum) { return sum > drawn; });
    return static_cast<int>(std::min<std::ptrdiff_t>(found - sums.begin(), std::ssize(sums) - 1));
}

std::vector<int> RandomHelper::RandomValueDistribution(int value, int bucketCount, IRandom* rng) {
    std::vector<float> shares(static_cast<std::size_t>(std::max(bucketCount, 0)));
    for (float& share : shares) share = GlobalRNGIfNull(rng).NextFloat();
    const float sum = std::accumulate(shares.begin(), shares.end(), 0.0f);
    std::vector<int> parts(shares.size());
    int left = std::max(value, 0);
    for (std::size_t i = 0; i < parts.size(); ++i) {
        const bool isLast = i + 1 == parts.size();
        const int part = isLast ? left : sum == 0 ? 0 : Engine::Math::RoundToInt(shares[i] / sum * static_cast<float>(value));
        left -= parts[i] = std::clamp(part, 0, left);  // rounding up may want more than is there
    }
    return parts;
}

std::vector<int> RandomHelper::RandomSortedUniqueRangedArray(int count, int min, int max, IRandom* rng) {
    const std::int64_t range = std::max<std::int64_t>(std::int64_t(max) - min, 0);
    count = std::max(count, 0);
    std::vector<int> drawn;
    if (count >= range || range < 2 * std::int64_t(count)) {  // nearly all: out of a list of all
        drawn.resize(static_cast<std::size_t>(range));
        std::iota(drawn.begin(), drawn.end(), min);
        if (count >= range) return drawn;
        std::vector<int> rest = std::exchange(drawn, {});
        for (int i = 0; i < count; ++i) {
            const auto taken = rest.begin() + GlobalRNGIfNull(rng).NextInt(0, static_cast<int>(rest.size()));
            drawn.push_back(*taken);
            rest.erase(taken);
        }
    } else {
        while (static_cast<int>(drawn.size()) < count) {
            const int number = GlobalRNGIfNull(rng).NextInt(min, max);
            if (std::find(drawn.begin(), drawn.end(), number) == drawn.end()) drawn.push_back(number);
        }
    }
    std::sort(drawn.begin(), drawn.end());
    return drawn;
}

std::vector<int> RandomHelper::RandomIndices(int length, int count, int start, int end, IRandom* rng) {
    if (end == -1) end = length;
    if (count < 0 || start < 0 || end > length || start > end || count > end - start)
        throw Engine::ArgumentError("count", "the range holds too few items");
    std::vector<int> drawn;
    for (RandomIndexEnumerator index(end - start, rng); static_cast<int>(drawn.size()) < count && index.MoveNext();)
        drawn.push_back(start + index.Current());
    return drawn;
}

float RandomHelper::NextGaussian(IRandom& random, float mu, float sigma) {
    constexpr float tau = 6.2831855f;
    float first = random.NextFloat();
    while (first <= 0) first = random.NextFloat();  // has no logarithm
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
