#include "engine/content/ContentUse.h"

#include <vector>

#include "engine/content/ContentWalk.h"
#include "engine/scene/SceneInternals.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine {

namespace {

class ReferenceSearch {
public:
    void Add(const Object* object) {
        if (!object) return;

        // The root represents all objects and components of its tree.
        const auto* component = Cast<const Component>(object);
        const SceneObject* sceneObject = component ? &component->GetSceneObject() : Cast<const SceneObject>(object);
        const Object* node = sceneObject ? &SceneInternals::FindRoot(*sceneObject) : object;

        const bool isNew = Found.insert(node).second;
        if (isNew) _unvisited.push_back(node);
    }
    void Run() {
        while (!_unvisited.empty()) {
            const Object* object = _unvisited.back();
            _unvisited.pop_back();
            if (const auto* root = Cast<const SceneObject>(object))
                AddReferencesOfTree(*root);
            else
                AddReferences(*object);
        }
    }

    std::unordered_set<const Object*> Found;

private:
    void AddReferences(const Object& object) {
        ForEachReference(object, [this](const Object& target) { Add(&target); });
    }
    void AddReferencesOfTree(const SceneObject& object) {
        for (const Component* component : object.Components()) AddReferences(*component);
        for (const Transform& child : object.GetTransform().Children()) AddReferencesOfTree(child.GetSceneObject());
    }

    std::vector<const Object*> _unvisited;
};

}  // namespace

std::unordered_set<const Object*> FindReachable(std::span<Object* const> objects) {
    ReferenceSearch search;
    for (const Object* object : objects) search.Add(object);
    search.Run();
    return std::move(search.Found);
}

}  // namespace Engine
