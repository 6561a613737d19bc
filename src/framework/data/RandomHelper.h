#pragma once
#include <algorithm>
#include <memory>
#include <numeric>
#include <type_traits>
#include <vector>

#include "engine/core/Error.h"
#include "engine/core/MathTypes.h"
#include "framework/data/Random.h"

namespace Orvik::Utils {

// Enumerates the indices from 0 to length - 1 in random order.
class RandomIndexEnumerator {
public:
    explicit RandomIndexEnumerator(int length, IRandom* rng = nullptr);
    bool MoveNext();
    int Current() const { return _current; }
    void Reset();

private:
    std::vector<int> _indices;
    int _restLength = 0, _current = 0;
    IRandom* _rng;
};

// Random choices for game logic. Functions with a parameter `rng` use GlobalRng() if `rng` is null. RandomItem() and RandomWeightedItem()
// return a default value if the list is empty.
struct RandomHelper {
    struct IWeightedItem {
        virtual ~IWeightedItem() = default;
        virtual float Weight() const = 0;
    };

    static IRandom& GlobalRng();
    static void SetGlobalRng(std::shared_ptr<IRandom> rng);  // null selects a new EngineRandom
    static IRandom& GlobalRNGIfNull(IRandom* random) { return random ? *random : GlobalRng(); }
    static int RandomRange(int min, int max);  // returns a number in [min, max); uses a separate SystemRandom instead of GlobalRng()
    static std::int64_t RandomRange(std::int64_t min, std::int64_t max);
    static int RandomRangeInclusive(int min, int max);  // returns a number in [min, max]; uses the global generator of the engine

    template <class List> static auto RandomItem(const List& items, IRandom* rng = nullptr) {
        using T = std::remove_cvref_t<decltype(items[0])>;
        if (items.empty()) return T();
        const int index = GlobalRNGIfNull(rng).NextInt(0, static_cast<int>(items.size()));
        return items[static_cast<std::size_t>(index)];
    }
    // The items, or the objects they point to, must have a function Weight().
    template <class List> static auto RandomWeightedItem(const List& items, IRandom* rng = nullptr) {
        using T = std::remove_cvref_t<decltype(items[0])>;
        if (items.empty()) return T();
        float totalWeight = 0;
        for (const T& item : items) totalWeight += WeightOf(item);
        const float threshold = GlobalRNGIfNull(rng).NextFloat(0, totalWeight);
        float accumulatedWeight = 0;
        for (const T& item : items) {
            accumulatedWeight += WeightOf(item);
            if (threshold < accumulatedWeight) return item;
        }
        return items[items.size() - 1];
    }
    // Returns the index of a weight, chosen in proportion to the weights, or -1 if the list is empty.
    static int RandomWeighted(const std::vector<float>& weights, IRandom* rng = nullptr);
    // Splits the value into `bucketCount` random parts, whose sum is the value. A negative value counts as 0.
    static std::vector<int> RandomValueDistribution(int value, int bucketCount, IRandom* rng = nullptr);
    // Returns `count` different numbers from [min, max) in ascending order. If the range has fewer numbers, returns all of them.
    static std::vector<int> RandomSortedUniqueRangedArray(int count, int min, int max, IRandom* rng = nullptr);

    // Returns the items at `count` different indices in [start, end), in random order. If end is -1, the range ends with the list. Throws
    // ArgumentError if the range is invalid or too small.
    template <class List> static auto RandomItems(const List& items, int count, int start = 0, int end = -1, IRandom* rng = nullptr) {
        std::vector<std::remove_cvref_t<decltype(items[0])>> chosen;
        for (const int index : RandomIndices(static_cast<int>(items.size()), count, start, end, rng))
            chosen.push_back(items[static_cast<std::size_t>(index)]);
        return chosen;
    }
    // Writes the chosen items to the destination, starting at destStartIndex. Throws ArgumentError if the destination is too small.
    template <class List, class T> static void RandomItems(const List& items, int count, std::vector<T>& destination, int destStartIndex,
                                                           int start = 0, int end = -1, IRandom* rng = nullptr) {
        if (destStartIndex < 0 || count > static_cast<int>(destination.size()) - destStartIndex)
            throw Engine::ArgumentError("destination", "the destination is too small");
        std::vector<T> chosen = RandomItems(items, count, start, end, rng);
        std::move(chosen.begin(), chosen.end(), destination.begin() + destStartIndex);
    }
    // Calls `visit` for each item in random order, until `visit` returns false.
    template <class List, class Visit> static void RandomItemEnumerate(const List& items, Visit visit, IRandom* rng = nullptr) {
        RandomIndexEnumerator enumerator(static_cast<int>(items.size()), rng);
        while (enumerator.MoveNext()) {
            const bool shouldContinue = visit(items[static_cast<std::size_t>(enumerator.Current())]);
            if (!shouldContinue) return;
        }
    }
    static RandomIndexEnumerator RandomIndexEnumerate(int length, IRandom* rng = nullptr) { return RandomIndexEnumerator(length, rng); }

    static float NextGaussian(IRandom& random, float mu = 0, float sigma = 1);
    static float NextGaussian(float mu = 0, float sigma = 1) { return NextGaussian(GlobalRng(), mu, sigma); }
    static Engine::Vec3 NextSphericalRandom();  // returns a random direction with length 1

    template <class List> static void ShuffleList(List& list, IRandom* rng = nullptr) {
        if (list.size() < 2) return;
        for (int i = static_cast<int>(list.size()) - 1; i >= 0; --i) {
            const int otherIndex = GlobalRNGIfNull(rng).NextInt(i + 1);  // from 0 to i
            std::swap(list[static_cast<std::size_t>(i)], list[static_cast<std::size_t>(otherIndex)]);
        }
    }

private:
    template <class T> static float WeightOf(const T& item) {
        if constexpr (requires { item.Weight(); })
            return item.Weight();
        else
            return item->Weight();
    }
    static std::vector<int> RandomIndices(int length, int count, int start, int end, IRandom* rng);
};

// Chooses random items in proportion to their weights. An empty bag returns T().
template <class T> class WeightedRandomBag {
public:
    struct Entry {
        float AccumulatedWeight;  // sum of the weights up to and including this entry
        float Weight;
        T Item;
        bool operator==(const Entry&) const = default;
    };

    WeightedRandomBag() = default;
    template <class Values, class WeightOf> WeightedRandomBag(const Values& values, WeightOf weightOf) {
        for (const T& value : values) AddEntry(value, weightOf(value));
    }
    template <class Values, class WeightOf, class Filter> WeightedRandomBag(const Values& values, WeightOf weightOf, Filter filter) {
        for (const T& value : values)
            if (filter(value)) AddEntry(value, weightOf(value));
    }
    template <class Wrappers, class ValueOf, class WeightOf, class Filter>
    static WeightedRandomBag GenerateFrom(const Wrappers& wrappers, ValueOf valueOf, WeightOf weightOf, Filter filter) {
        WeightedRandomBag bag;
        for (const auto& wrapper : wrappers) {
            const T value = valueOf(wrapper);
            if (filter(value)) bag.AddEntry(value, weightOf(wrapper));
        }
        return bag;
    }

    int Count() const { return static_cast<int>(_entries.size()); }
    const std::vector<Entry>& Entries() const { return _entries; }
    void AddEntry(T item, float weight) { _entries.push_back({AccumulatedWeight() + weight, weight, std::move(item)}); }
    void RemoveEntry(const Entry& entry) {
        for (std::size_t i = 0; i < _entries.size(); ++i) {
            if (!(_entries[i] == entry)) continue;
            RemoveAt(i);
            return;
        }
    }
    bool TryRemoveEntry(const T& item) {
        for (std::size_t i = 0; i < _entries.size(); ++i) {
            if (!(_entries[i].Item == item)) continue;
            RemoveAt(i);
            return true;
        }
        return false;
    }
    T GetRandom() {
        const std::size_t index = ChooseIndex();
        return index < _entries.size() ? _entries[index].Item : T();
    }
    T GetRandomAndRemove() {
        const std::size_t index = ChooseIndex();
        if (index >= _entries.size()) return T();
        T item = _entries[index].Item;
        RemoveAt(index);
        return item;
    }

private:
    float AccumulatedWeight() const { return _entries.empty() ? 0 : _entries.back().AccumulatedWeight; }
    std::size_t ChooseIndex() {
        const double threshold = _random.RandomInstance.Next() * static_cast<double>(AccumulatedWeight());
        std::size_t index = 0;
        while (index < _entries.size() && _entries[index].AccumulatedWeight < threshold) ++index;
        return index;
    }
    void RemoveAt(std::size_t index) {
        _entries.erase(_entries.begin() + static_cast<std::ptrdiff_t>(index));
        float sum = 0;
        for (Entry& entry : _entries) {
            sum += entry.Weight;
            entry.AccumulatedWeight = sum;
        }
    }

    std::vector<Entry> _entries;
    SystemRandom _random;
};

}  // namespace Orvik::Utils
