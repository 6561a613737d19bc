#pragma once
#include <algorithm>
#include <chrono>
#include <utility>
#include <vector>

#include "engine/core/Callback.h"
#include "engine/core/Error.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Random.h"

// Utilities for lists, maps and callbacks.
namespace Brindle::Framework::Core::Extensions {

struct ActionExtensions {
    template <class... A> static void SafeInvoke(const Engine::Callback<void(A...)>& callback, std::type_identity_t<A>... arguments) {
        if (callback) callback(arguments...);
    }
};

struct DictionaryExtensions {
    template <class Key, class Value>
    static void Merge(Engine::OrderedMap<Key, Value>& dictA, const Engine::OrderedMap<Key, Value>& dictB, bool sameKeyOverride) {
        for (const auto& [key, value] : dictB)
            if (sameKeyOverride || !dictA.Find(key)) dictA[key] = value;
    }
};

struct ListExtensions {
    template <class Sequence, class Predicate> static int IndexOf(const Sequence& sequence, Predicate predicate) {
        const auto found = std::find_if(std::begin(sequence), std::end(sequence), predicate);
        return found == std::end(sequence) ? -1 : static_cast<int>(std::distance(std::begin(sequence), found));
    }

    template <class T> static T RandomFromList(const std::vector<T>& list) { return list.empty() ? T() : list[RandomIndex(list)]; }
    // Returns up to `count` random elements. Each element of the list is chosen at most once.
    template <class T> static std::vector<T> RandomFromList(const std::vector<T>& list, int count) {
        std::vector<T> remaining = list;
        return PickRandom(remaining, count);
    }
    template <class T> static T SelectRandom(const std::vector<T>& list) { return RandomFromList(list); }
    template <class T> static std::vector<T> SelectRandom(const std::vector<T>& list, int count) { return RandomFromList(list, count); }

    // Removes a random element from the list and returns it. Returns T() if the list is empty.
    template <class T> static T PickRandom(std::vector<T>& list) {
        if (list.empty()) return T();
        const std::size_t index = RandomIndex(list);
        T picked = std::move(list[index]);
        list.erase(list.begin() + static_cast<std::ptrdiff_t>(index));
        return picked;
    }
    template <class T> static std::vector<T> PickRandom(std::vector<T>& list, int count) {
        std::vector<T> picked;
        for (int i = 0; i < count && !list.empty(); ++i) picked.push_back(PickRandom(list));
        return picked;
    }

    // Returns a shuffled copy of the list.
    template <class T> static std::vector<T> Shuffle(std::vector<T> list) {
        Engine::RandomGenerator random;
        random.Seed(static_cast<int>(std::chrono::steady_clock::now().time_since_epoch().count()));
        for (int i = static_cast<int>(list.size()) - 1; i > 0; --i) Swap(list, i, random.Range(0, i + 1));
        return list;
    }

    template <class Sequence, class Action> static void ForEachWithindex(const Sequence& sequence, Action action) {
        int index = 0;
        for (const auto& element : sequence) action(element, index++);
    }
    template <class T> static std::vector<T>& Swap(std::vector<T>& list, int indexA, int indexB) {
        std::swap(list.at(static_cast<std::size_t>(indexA)), list.at(static_cast<std::size_t>(indexB)));
        return list;
    }
    // Returns a copy of the list without the element at this index.
    template <class T> static std::vector<T> RemoveAt(std::vector<T> list, int index) {
        list.erase(list.begin() + index);
        return list;
    }
    // Returns a view that casts each pointer or Ref in the list to TOut*. An object of another type throws an InvalidCastError.
    template <class TOut, class Sequence> static auto ForAll(const Sequence& list) { return CastView<TOut, Sequence>{list}; }

private:
    template <class TOut, class Sequence> struct CastView {
        struct Iterator {
            typename Sequence::const_iterator Current;
            TOut* operator*() const {
                const auto& item = *Current;
                if (!item) return nullptr;
                TOut* converted = dynamic_cast<TOut*>(&*item);
                if (!converted) throw Engine::InvalidCastError("an item of the list has another type");
                return converted;
            }
            void operator++() { ++Current; }
            bool operator==(const Iterator&) const = default;
        };
        Iterator begin() const { return {List.begin()}; }
        Iterator end() const { return {List.end()}; }
        const Sequence& List;
    };
    template <class T> static std::size_t RandomIndex(const std::vector<T>& list) {
        return static_cast<std::size_t>(Engine::GlobalRandom().Range(0, static_cast<int>(list.size())));
    }
};

}  // namespace Brindle::Framework::Core::Extensions
