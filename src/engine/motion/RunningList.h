#pragma once
#include <algorithm>
#include <vector>

namespace Engine {

// The enabled components of one kind, stepped in order of enabling. They may join and leave during a pass; whoever joins is stepped from
// the next pass on.
template <class T> class RunningList {
public:
    void Join(T& component) { _list.push_back(&component); }
    void Leave(T& component) {
        const auto found = std::find(_list.begin(), _list.end(), &component);
        if (found != _list.end()) *found = nullptr;
    }
    template <class Step> void ForEach(Step step) {
        for (std::size_t i = 0, count = _list.size(); i < count; ++i)
            if (_list[i]) step(*_list[i]);
        std::erase(_list, nullptr);
    }

private:
    std::vector<T*> _list;
};

}  // namespace Engine
