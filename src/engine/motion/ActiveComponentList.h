#pragma once
#include <algorithm>
#include <vector>

namespace Engine {

// The enabled components of one class, updated in the order in which they were enabled. Components can be added and removed during
// ForEach(), which does not visit the new ones.
template <class T> class ActiveComponentList {
public:
    void Add(T& component) { _components.push_back(&component); }
    void Remove(T& component) {
        const auto found = std::find(_components.begin(), _components.end(), &component);
        if (found != _components.end()) *found = nullptr;
    }
    template <class Update> void ForEach(Update update) {
        for (std::size_t i = 0, count = _components.size(); i < count; ++i)
            if (_components[i]) update(*_components[i]);
        std::erase(_components, nullptr);
    }

private:
    std::vector<T*> _components;
};

}  // namespace Engine
