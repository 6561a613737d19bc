#pragma once
#include <algorithm>
#include <vector>

#include "engine/core/Guarded.h"
#include "engine/core/Value.h"

namespace Orvik::Core {

// Handlers of one hook in order of joining. An object is called once however often it was added and leaves when it was removed as
// often, or dies. Bears every change during a pass; one handler's exception is logged and harms no other.
template <class Handler> class HookList {
public:
    void Add(Handler* handler, const Engine::Value& owner) {
        const auto known = std::ranges::find_if(_entries, [&](const Entry& entry) { return entry.Called == handler && entry.IsIn(); });
        if (known == _entries.end())
            _entries.push_back({handler, owner, 1});
        else
            ++known->Count;
    }
    void Remove(const Handler* handler) {
        for (Entry& entry : _entries)
            if (entry.Called == handler && --entry.Count == 0) entry.Leave();
        CloseGaps();
    }
    bool Contains(const Handler* handler) const {
        return std::any_of(_entries.begin(), _entries.end(), [&](const Entry& entry) { return entry.Called == handler && entry.IsIn(); });
    }
    bool IsEmpty() const {
        return std::none_of(_entries.begin(), _entries.end(), [](const Entry& entry) { return entry.IsIn(); });
    }

    // joinersToo: whoever joins during the pass is called in it.
    template <class Call> void CallEach(Call call, bool joinersToo = false) {
        ++_depth;
        const std::size_t count = _entries.size();
        for (std::size_t i = 0; i < (joinersToo ? _entries.size() : count); ++i) {
            if (!_entries[i].IsIn()) continue;
            const Engine::Value owner = _entries[i].Owner;  // a shared one lives until its call is over
            Engine::Guarded([&] { call(*_entries[i].Called); });
        }
        --_depth;
        CloseGaps();
    }

private:
    struct Entry {
        Handler* Called;
        Engine::Value Owner;
        int Count;
        bool IsIn() const { return Called && !Owner.IsNone(); }
        void Leave() {
            Called = nullptr;
            Owner = {};
        }
    };
    void CloseGaps() {
        if (_depth == 0) std::erase_if(_entries, [](const Entry& entry) { return !entry.IsIn(); });
    }

    std::vector<Entry> _entries;
    int _depth = 0;
};

}  // namespace Orvik::Core
