#include "engine/content/ContentUse.h"

#include <vector>

#include "engine/content/ContentWalk.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine {

namespace {

class Search {
public:
    void Add(const Object* object) {
        const SceneObject* part = Cast<const SceneObject>(object);
        if (const auto* component = Cast<const Component>(object)) part = &component->GetSceneObject();
        if (part) object = &RootOf(*part);
        if (object && Found.insert(object).second) _open.push_back(object);
    }
    void Run() {
        while (!_open.empty()) {
            const Object* next = _open.back();
            _open.pop_back();
            if (const auto* root = Cast<const SceneObject>(next))
                FollowTree(*root);
            else
                Follow(*next);
        }
    }

    std::unordered_set<const Object*> Found;

private:
    static const SceneObject& RootOf(const SceneObject& part) {
        const Transform* place = &part.GetTransform();
        while (const Transform* above = place->Parent()) place = above;
        return place->GetSceneObject();
    }
    void Follow(const Object& object) {
        ForEachReference(object, [this](const Object& target) { Add(&target); });
    }
    void FollowTree(const SceneObject& object) {
        for (const Component* component : object.Components()) Follow(*component);
        const Transform& place = object.GetTransform();
        for (int i = 0; i < place.ChildCount(); ++i) FollowTree(place.Child(i).GetSceneObject());
    }

    std::vector<const Object*> _open;
};

}  // namespace

std::unordered_set<const Object*> FindReachable(std::span<Object* const> from) {
    Search search;
    for (const Object* object : from) search.Add(object);
    search.Run();
    return std::move(search.Found);
}

}  // namespace Engine
