#pragma once
#include <memory>
#include <numeric>
#include <type_traits>
#include <vector>

#include "engine/core/Error.h"
#include "engine/core/MathTypes.h"
#include "framework/data/Random.h"

namespace Orvik::Utils {

// The indices below a length, each once, in random order.
class RandomIndexEnumerator {
public:
    explicit RandomIndexEnumerator(int length, IRandom* rng = nullptr);
    bool MoveNext();
    int Current() const { return _current; }
    void Reset();  // all indices are back

private:
    std::vector<int> _indices;
    int _restLength = 0, _current = 0;
    IRandom* _rng;
};

// The choices the game makes. Without a generator they take the shared one. Lists are vectors, arrays and spans; from an empty one
// comes the default value of its items.
struct RandomHelper {
    struct IWeightedItem {
        virtual ~IWeightedItem() = default;
        virtual float Weight() const = 0;
    };

    static IRandom& GlobalRng();
    static void SetGlobalRng(std::shared_ptr<IRandom> rng);  // none: a new one on the engine's generator
    static IRandom& GlobalRNGIfNull(IRandom* random) { return random ? *random : GlobalRng(); }
    static int RandomRange(int min, int max);  // [min, max), from a generator of its own
    static std::int64_t RandomRange(std::int64_t min, std::int64_t max);
    static int RandomUpTo(int min, int max);  // [min, max], from the engine's generator

    template <class List> static auto RandomItem(const List& items, IRandom* rng = nullptr) {
        using T = std::remove_cvref_t<decltype(items[0])>;
        return items.empty() ? T() : items[static_cast<std::size_t>(GlobalRNGIfNull(rng).NextInt(0, static_cast<int>(items.size())))];
    }
    template <class List> static auto RandomWeightedItem(const List& items, IRandom* rng = nullptr) {  // items or pointers with Weight()
        using T = std::remove_cvref_t<decltype(items[0])>;
        if (items.empty()) return T();
        float sum = 0;
        for (const T& item : items) sum += WeightOf(item);
        const float drawn = GlobalRNGIfNull(rng).NextFloat(0, sum);
        float passed = 0;
        for (const T& item : items)
            if (drawn < (passed += WeightOf(item))) return item;
        return items[items.size() - 1];
    }
    static int RandomWeighted(const std::vector<float>& weights, IRandom* rng = nullptr);                 // an index; -1: no weights
    static std::vector<int> RandomValueDistribution(int value, int bucketCount, IRandom* rng = nullptr);  // random parts of the value
    static std::vector<int> RandomSortedUniqueRangedArray(int count, int min, int max, IRandom* rng = nullptr);  // from [min, max)

    // Different ones out of [start, end), in the order drawn; end -1 is the list's. A range with too few: ArgumentError.
    template <class List> static auto RandomItems(const List& items, int count, int start = 0, int end = -1, IRandom* rng = nullptr) {
        std::vector<std::remove_cvref_t<decltype(items[0])>> drawn;
        for (const int index : RandomIndices(static_cast<int>(items.size()), count, start, end, rng))
            drawn.push_back(items[static_cast<std::size_t>(index)]);
        return drawn;
    }
    template <class List, class T>  // into places of the destination, which must have room for them
    static void RandomItems(const List& items, int count, std::vector<T>& destination, int destStartIndex, int start = 0, int end = -1,
                            IRandom* rng = nullptr) {
        if (destStartIndex < 0 || count > static_cast<int>(destination.size()) - destStartIndex)
            throw Engine::ArgumentError("destination", "too little room");
        auto place = destination.begin() + destStartIndex;
        for (T& item : RandomItems(items, count, start, end, rng)) *place++ = std::move(item);
    }
    template <class List, class Visit> static void RandomItemEnumerate(const List& items, Visit visit, IRandom* rng = nullptr) {
        // visit answers whether to go on
        for (RandomIndexEnumerator index(static_cast<int>(items.size()), rng); index.MoveNext();)
            if (!visit(items[static_cast<std::size_t>(index.Current())])) return;
    }
    static RandomIndexEnumerator RandomIndexEnumerate(int length, IRandom* rng = nullptr) { return RandomIndexEnumerator(length, rng); }

    static float NextGaussian(IRandom& random, float mu = 0, float sigma = 1);
    static float NextGaussian(float mu = 0, float sigma = 1) { return NextGaussian(GlobalRng(), mu, sigma); }
    static Engine::Vec3 NextSphericalRandom();  // a direction, of length 1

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

// Entries with weights, of which one is drawn, and taken out if wished. An empty bag answers T().
template <class T> class WeightedRandomBag {
public:
    struct Entry {
        float AccumulatedWeight, Weight;  // the first: up to and including this one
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
        const std::size_t drawn = Draw();
        return drawn < _entries.size() ? _entries[drawn].Item : T();
    }
    T GetRandomAndRemove() {
        const std::size_t drawn = Draw();
        if (drawn >= _entries.size()) return T();
        T item = _entries[drawn].Item;
        RemoveAt(drawn);
        return item;
    }

private:
    float AccumulatedWeight() const { return _entries.empty() ? 0 : _entries.back().AccumulatedWeight; }
    std::size_t Draw() {
        const double drawn = _random.RandomInstance.Next() * static_cast<double>(AccumulatedWeight());
        std::size_t i = 0;
        while (i < _entries.size() && _entries[i].AccumulatedWeight < drawn) ++i;
        return i;
    }
    void RemoveAt(std::size_t index) {
        _entries.erase(_entries.begin() + static_cast<std::ptrdiff_t>(index));
        float sum = 0;
        for (Entry& entry : _entries) entry.AccumulatedWeight = sum += entry.Weight;
    }

    std::vector<Entry> _entries;
    SystemRandom _random;
};

}  // namespace Orvik::Utils
