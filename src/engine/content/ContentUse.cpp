#include "engine/content/ContentUse.h"

#include <vector>

#include "engine/content/ContentWalk.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine {

namespace {

class ReferenceSearch {
public:
    void Add(const Object* object) {  // the object may be null
        const SceneObject* sceneObject = Cast<const SceneObject>(object);
        if (const auto* component = Cast<const Component>(object)) sceneObject = &component->GetSceneObject();
        if (sceneObject) object = &RootOf(*sceneObject);
        if (!object) return;
        const bool isNew = Found.insert(object).second;
        if (isNew) _unvisited.push_back(object);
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
    static const SceneObject& RootOf(const SceneObject& object) {
        const Transform* root = &object.GetTransform();
        while (const Transform* parent = root->Parent()) root = parent;
        return root->GetSceneObject();
    }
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
