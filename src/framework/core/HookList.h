#pragma once
#include <algorithm>
#include <vector>

#include "engine/core/TryOrLog.h"
#include "engine/core/Value.h"

namespace Orvik::Core {

// The handlers of one hook (see Hooks.h), called in the order in which they were added. If a handler throws, the exception is logged and
// the others are still called. Handlers may be added and removed during a call.
//
// A handler that is added several times is called once, and must be removed as often as it was added. A handler also leaves the list when
// its owner is destroyed.
template <class Handler> class HookList {
public:
    void Add(Handler* handler, const Engine::Value& owner) {
        const auto existing = std::ranges::find_if(_entries, [&](const Entry& entry) { return entry.Target == handler && entry.IsLive(); });
        if (existing == _entries.end())
            _entries.push_back({handler, owner, 1});
        else
            ++existing->Count;
    }
    void Remove(const Handler* handler) {
        for (Entry& entry : _entries) {
            if (entry.Target != handler) continue;
            --entry.Count;
            if (entry.Count == 0) entry.Clear();
        }
        EraseRemoved();
    }
    bool Contains(const Handler* handler) const {
        return std::any_of(_entries.begin(), _entries.end(), [&](const Entry& entry) { return entry.Target == handler && entry.IsLive(); });
    }
    bool IsEmpty() const {
        return std::none_of(_entries.begin(), _entries.end(), [](const Entry& entry) { return entry.IsLive(); });
    }

    // If includeAdded is true, handlers that are added during this call are called in the same pass.
    template <class Call> void CallEach(Call call, bool includeAdded = false) {
        ++_runningCalls;
        const std::size_t initialCount = _entries.size();
        for (std::size_t i = 0; i < _entries.size(); ++i) {
            const bool isNewlyAdded = i >= initialCount;
            if (isNewlyAdded && !includeAdded) break;
            if (!_entries[i].IsLive()) continue;
            const Engine::Value owner = _entries[i].Owner;  // keeps a shared owner alive during the call
            Engine::TryOrLog([&] { call(*_entries[i].Target); });
        }
        --_runningCalls;
        EraseRemoved();
    }

private:
    struct Entry {
        Handler* Target;
        Engine::Value Owner;
        int Count;  // number of calls of Add() without a matching Remove()
        bool IsLive() const { return Target && !Owner.IsNull(); }
        void Clear() {
            Target = nullptr;
            Owner = {};
        }
    };
    void EraseRemoved() {
        if (_runningCalls == 0) std::erase_if(_entries, [](const Entry& entry) { return !entry.IsLive(); });
    }

    std::vector<Entry> _entries;
    int _runningCalls = 0;
};

}  // namespace Orvik::Core
