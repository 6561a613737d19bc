#pragma once
#include <algorithm>
#include <vector>

namespace Engine {

// The components that ForEach() updates, in the order in which they were added. Components may be added or removed during ForEach(). An
// added component is first updated by the next ForEach().
template <class T> class ActiveComponentList {
public:
    void Add(T& component) { _components.push_back(&component); }
    void Remove(T& component) {
        const auto found = std::find(_components.begin(), _components.end(), &component);
        if (found != _components.end()) *found = nullptr;  // ForEach() erases the null pointers at the end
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
