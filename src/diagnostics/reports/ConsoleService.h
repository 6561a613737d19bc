#pragma once
#include <deque>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace Orvik::External::Debugger::CustomBugReport {

struct OrvikConsoleEntry {
    std::string MessagePreview() const;     // the beginning of the first line
    std::string StackTracePreview() const;  // the beginning of the first line
    bool Matches(const OrvikConsoleEntry& other) const;

    int Count = 1;
    Engine::LogType LogType = Engine::LogType::Error;
    std::string Message = {}, StackTrace = {};
};

// A queue with a fixed capacity. If the buffer is full, adding an item at one end removes the item at the other end.
template <class T> class CircularBuffer {
public:
    explicit CircularBuffer(int capacity, std::vector<T> items = {}) : _capacity(capacity) {
        if (capacity < 1) throw Engine::ArgumentError("capacity", "Circular buffer cannot have negative or zero capacity.");
        if (items.size() > static_cast<std::size_t>(capacity))
            throw Engine::ArgumentError("items", "Too many items to fit circular buffer");
        _items.assign(std::make_move_iterator(items.begin()), std::make_move_iterator(items.end()));
    }

    int Capacity() const { return _capacity; }
    int Count() const { return static_cast<int>(_items.size()); }
    bool IsFull() const { return Count() == _capacity; }
    bool IsEmpty() const { return _items.empty(); }
    T& operator[](int index) { return _items[CheckedIndex(index)]; }
    const T& operator[](int index) const { return _items[CheckedIndex(index)]; }
    T& Front() { return NonEmptyItems("Cannot access an empty buffer.").front(); }
    T& Back() { return NonEmptyItems("Cannot access an empty buffer.").back(); }

    void PushBack(T item) {
        if (IsFull()) _items.pop_front();
        _items.push_back(std::move(item));
    }
    void PushFront(T item) {
        if (IsFull()) _items.pop_back();
        _items.push_front(std::move(item));
    }
    void PopBack() { NonEmptyItems("Cannot take elements from an empty buffer.").pop_back(); }
    void PopFront() { NonEmptyItems("Cannot take elements from an empty buffer.").pop_front(); }
    void Clear() { _items.clear(); }
    std::vector<T> ToArray() const { return {_items.begin(), _items.end()}; }
    auto begin() const { return _items.begin(); }
    auto end() const { return _items.end(); }

private:
    std::size_t CheckedIndex(int index) const {
        if (IsEmpty())
            throw Engine::IndexRangeError(Engine::Text::Format("Cannot access index {0}. Buffer is empty", {std::int64_t{index}}));
        if (index < 0 || index >= Count())
            throw Engine::IndexRangeError(
                Engine::Text::Format("Cannot access index {0}. Buffer size is {1}", {std::int64_t{index}, std::int64_t{Count()}}));
        return static_cast<std::size_t>(index);
    }
    std::deque<T>& NonEmptyItems(const char* errorMessage) {
        if (IsEmpty()) throw Engine::InvalidOperationError(errorMessage);
        return _items;
    }

    int _capacity;
    std::deque<T> _items;
};

// Collects the latest log entries of all threads for bug reports, and counts them.
class OrvikConsoleService {
public:
    static constexpr int MaximumConsoleEntries = 1000;

    OrvikConsoleService();
    ~OrvikConsoleService();  // waits for threads that are adding an entry
    OrvikConsoleService(const OrvikConsoleService&) = delete;
    OrvikConsoleService& operator=(const OrvikConsoleService&) = delete;

    std::vector<OrvikConsoleEntry> AllEntries() const;  // a copy of the entries, oldest first

    // Number of stored entries that were logged after the last Clear(). Assertions and exceptions count as errors.
    int ErrorCount() const { return CountOf(Group::Error); }
    int WarningCount() const { return CountOf(Group::Warning); }
    int InfoCount() const { return CountOf(Group::Info); }
    void AdjustCounter(Engine::LogType type, int amount);
    void Clear();  // resets the counters, but keeps the entries, because bug reports contain them

private:
    enum class Group { Error, Warning, Info };
    static std::optional<Group> GroupOf(Engine::LogType type);
    int CountOf(Group group) const;
    void AdjustCounterWhileLocked(Engine::LogType type, int amount);  // the caller has to lock _threadLock first
    void CountNewEntryWhileLocked(Engine::LogType type);
    void EngineLogCallback(const Engine::LogEntry& entry);

    mutable std::mutex _threadLock;  // do not log while holding this mutex: EngineLogCallback() locks it, too
    CircularBuffer<OrvikConsoleEntry> _allConsoleEntries{MaximumConsoleEntries};
    // The types of the entries that _counts includes: the stored entries that were logged after the last Clear().
    CircularBuffer<Engine::LogType> _typesOfCountedEntries{MaximumConsoleEntries};
    int _counts[3] = {};  // number of entries in each Group
    int _logListenerId;
};

}  // namespace Orvik::External::Debugger::CustomBugReport
