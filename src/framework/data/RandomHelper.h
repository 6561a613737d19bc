#pragma once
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
    void Reset();  // starts again with all indices

private:
    std::vector<int> _indices;
    int _restLength = 0, _current = 0;
    IRandom* _rng;
};

// Random choices that affect the game. If no generator is given, they use GlobalRng(). Lists may be vectors, arrays or spans; choosing
// from an empty list returns a default value.
struct RandomHelper {
    struct IWeightedItem {
        virtual ~IWeightedItem() = default;
        virtual float Weight() const = 0;
    };

    static IRandom& GlobalRng();
    static void SetGlobalRng(std::shared_ptr<IRandom> rng);  // null: a new EngineRandom
    static IRandom& GlobalRNGIfNull(IRandom* random) { return random ? *random : GlobalRng(); }
    static int RandomRange(int min, int max);  // [min, max), from a separate SystemRandom
    static std::int64_t RandomRange(std::int64_t min, std::int64_t max);
    static int RandomRangeInclusive(int min, int max);  // [min, max], from the global generator of the engine

    template <class List> static auto RandomItem(const List& items, IRandom* rng = nullptr) {
        using T = std::remove_cvref_t<decltype(items[0])>;
        return items.empty() ? T() : items[static_cast<std::size_t>(GlobalRNGIfNull(rng).NextInt(0, static_cast<int>(items.size())))];
    }
    // The items, or the objects they point to, must have a function Weight().
    template <class List> static auto RandomWeightedItem(const List& items, IRandom* rng = nullptr) {
        using T = std::remove_cvref_t<decltype(items[0])>;
        if (items.empty()) return T();
        float sum = 0;
        for (const T& item : items) sum += WeightOf(item);
        const float threshold = GlobalRNGIfNull(rng).NextFloat(0, sum);
        float accumulatedWeight = 0;
        for (const T& item : items) {
            accumulatedWeight += WeightOf(item);
            if (threshold < accumulatedWeight) return item;
        }
        return items[items.size() - 1];
    }
    // Returns an index, or -1 if there are no weights.
    static int RandomWeighted(const std::vector<float>& weights, IRandom* rng = nullptr);
    // Splits the value into random parts.
    static std::vector<int> RandomValueDistribution(int value, int bucketCount, IRandom* rng = nullptr);
    // Returns `count` different numbers from [min, max) in ascending order, or all of them if there are fewer.
    static std::vector<int> RandomSortedUniqueRangedArray(int count, int min, int max, IRandom* rng = nullptr);

    // Returns `count` different items with indices in [start, end), in random order. If end is -1, the range ends with the list. Throws
    // ArgumentError if the range is too small.
    template <class List> static auto RandomItems(const List& items, int count, int start = 0, int end = -1, IRandom* rng = nullptr) {
        std::vector<std::remove_cvref_t<decltype(items[0])>> chosen;
        for (const int index : RandomIndices(static_cast<int>(items.size()), count, start, end, rng))
            chosen.push_back(items[static_cast<std::size_t>(index)]);
        return chosen;
    }
    template <class List, class T>  // overwrites elements of the destination; throws ArgumentError if it is too small
    static void RandomItems(const List& items, int count, std::vector<T>& destination, int destStartIndex, int start = 0, int end = -1,
                            IRandom* rng = nullptr) {
        if (destStartIndex < 0 || count > static_cast<int>(destination.size()) - destStartIndex)
            throw Engine::ArgumentError("destination", "the destination is too small");
        auto target = destination.begin() + destStartIndex;
        for (T& item : RandomItems(items, count, start, end, rng)) *target++ = std::move(item);
    }
    // Calls visit with the items in random order until it returns false.
    template <class List, class Visit> static void RandomItemEnumerate(const List& items, Visit visit, IRandom* rng = nullptr) {
        for (RandomIndexEnumerator index(static_cast<int>(items.size()), rng); index.MoveNext();)
            if (!visit(items[static_cast<std::size_t>(index.Current())])) return;
    }
    static RandomIndexEnumerator RandomIndexEnumerate(int length, IRandom* rng = nullptr) { return RandomIndexEnumerator(length, rng); }

    static float NextGaussian(IRandom& random, float mu = 0, float sigma = 1);
    static float NextGaussian(float mu = 0, float sigma = 1) { return NextGaussian(GlobalRng(), mu, sigma); }
    static Engine::Vec3 NextSphericalRandom();  // a unit vector

    template <class List> static void ShuffleList(List& list, IRandom* rng = nullptr) {
        if (list.size() < 2) return;
        for (int n = static_cast<int>(list.size()) - 1; n >= 0; --n)
            std::swap(list[static_cast<std::size_t>(n)], list[static_cast<std::size_t>(GlobalRNGIfNull(rng).NextInt(n + 1))]);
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
        for (const auto& wrapper : wrappers)
            if (const T value = valueOf(wrapper); filter(value)) bag.AddEntry(value, weightOf(wrapper));
        return bag;
    }

    int Count() const { return static_cast<int>(_entries.size()); }
    const std::vector<Entry>& Entries() const { return _entries; }
    void AddEntry(T item, float weight) { _entries.push_back({AccumulatedWeight() + weight, weight, std::move(item)}); }
    void RemoveEntry(const Entry& entry) {
        for (std::size_t i = 0; i < _entries.size(); ++i)
            if (_entries[i] == entry) return RemoveAt(i);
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
        std::size_t i = 0;
        while (i < _entries.size() && _entries[i].AccumulatedWeight < threshold) ++i;
        return i;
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
