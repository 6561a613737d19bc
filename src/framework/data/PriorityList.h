#pragma once
#include <algorithm>
#include <cstddef>
#include <memory>
#include <vector>

#include "engine/core/Error.h"
#include "engine/core/Resettable.h"
#include "framework/data/Operator.h"

namespace Orvik::Utils {

// Base class for items that are sorted by a number.
template <class T, class Priority> class APriorityItem {
public:
    virtual ~APriorityItem() = default;
    virtual Priority ItemPriority() const = 0;
    virtual int CompareTo(const T& other) const { return Operator::CompareTo(ItemPriority(), other.ItemPriority()); }
};
template <class T> using AIntPriorityItem = APriorityItem<T, int>;
template <class T> using AFloatPriorityItem = APriorityItem<T, float>;

// A list that inserts new items in ascending order of CompareTo(). T is a class with CompareTo(), or any kind of pointer to such a class.
// The order of equal items is undefined.
template <class T> class PriorityList {
public:
    PriorityList() = default;
    explicit PriorityList(int capacity) { _items.reserve(static_cast<std::size_t>(capacity)); }
    template <class Items> explicit PriorityList(const Items& items) { AddRange(items); }

    void Add(T item) {
        // Binary search for the position of the new item.
        std::size_t low = 0, high = _items.size();
        while (low < high) {
            const std::size_t middle = (low + high - 1) / 2;
            const int comparison = Compare(_items[middle], item);
            if (comparison == 0) {
                low = middle;
                break;
            }
            if (comparison < 0)
                low = middle + 1;
            else
                high = middle;
        }
        _items.insert(_items.begin() + static_cast<std::ptrdiff_t>(low), std::move(item));
    }
    template <class Items> void AddRange(const Items& items) {
        for (const T& item : items) Add(item);
    }
    template <class Items> [[noreturn]] void Insert(int /*index*/, const Items& /*items*/) {
        throw Engine::Error("Insert not allowed in PriorityList!");
    }
    template <class Items> [[noreturn]] void InsertRange(int index, const Items& items) { Insert(index, items); }

    bool Remove(const T& item) {
        const auto found = std::find(_items.begin(), _items.end(), item);
        if (found == _items.end()) return false;
        _items.erase(found);
        return true;
    }
    void RemoveAt(int index) { _items.erase(_items.begin() + index); }
    void Clear() { _items.clear(); }
    void Reserve(int capacity) { _items.reserve(static_cast<std::size_t>(std::max(capacity, 0))); }
    int Count() const { return static_cast<int>(_items.size()); }
    const T& operator[](int index) const { return _items[static_cast<std::size_t>(index)]; }
    auto begin() const { return _items.begin(); }
    auto end() const { return _items.end(); }

private:
    static int Compare(const T& a, const T& b) {
        if constexpr (requires { a.CompareTo(b); })
            return a.CompareTo(b);
        else
            return a->CompareTo(*b);
    }

    std::vector<T> _items;
};
template <class T> using IntPriorityList = PriorityList<T>;  // for types derived from AIntPriorityItem

// A PriorityList for temporary use, only on the main thread. The lists are reused to avoid allocations.
template <class T> class TempPriorityList {
public:
    explicit TempPriorityList(int capacity) : TempPriorityList() { _list->Reserve(capacity); }
    TempPriorityList() {
        if (Pool().empty()) {
            _list = std::make_unique<PriorityList<T>>();
        } else {
            _list = std::move(Pool().back());
            Pool().pop_back();
        }
    }
    template <class Items> explicit TempPriorityList(const Items& items) : TempPriorityList() { _list->AddRange(items); }
    TempPriorityList(const TempPriorityList&) = delete;
    TempPriorityList& operator=(const TempPriorityList&) = delete;
    ~TempPriorityList() {
        _list->Clear();
        if (Pool().size() < MaxPoolSize) Pool().push_back(std::move(_list));
    }
    PriorityList<T>& operator*() { return *_list; }
    PriorityList<T>* operator->() { return _list.get(); }

private:
    static constexpr std::size_t MaxPoolSize = 10;
    static std::vector<std::unique_ptr<PriorityList<T>>>& Pool() {
        static constinit Engine::Resettable<std::vector<std::unique_ptr<PriorityList<T>>>> pool;
        return *pool;
    }

    std::unique_ptr<PriorityList<T>> _list;
};

}  // namespace Orvik::Utils
