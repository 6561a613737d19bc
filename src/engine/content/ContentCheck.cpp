#include <algorithm>
#include <map>

#include "engine/content/Assets.h"
#include "engine/content/Content.h"
#include "engine/json/Json.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneBook.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Stage.h"
#include "engine/scene/Transform.h"

namespace Engine::Content {
namespace {

struct Checks {  // stay for the whole process
    std::vector<void (*)(std::vector<std::string>&)> OfAll;
    std::vector<ObjectCheck> OfObjects;
};
Checks& All() {
    static auto* checks = new Checks;
    return *checks;
}

struct Told {
    std::string_view File;
    std::string Place, What;  // Place: "Barrel/Lid:BoxCollider"; of an asset none, for it is the whole file
};

void CheckObject(std::string_view file, const Object& object, std::vector<Told>& told) {
    std::vector<std::string> faults;
    for (const ObjectCheck check : All().OfObjects) check(object, faults);
    for (std::string& fault : faults) told.push_back({file, Cast<Component>(&object) ? Stage::PathOf(object) : "", std::move(fault)});
}

void CheckTree(std::string_view file, const SceneObject& root, std::vector<Told>& told) {
    for (const Component* component : root.Components()) CheckObject(file, *component, told);
    const Transform& place = root.GetTransform();
    for (int i = 0; i < place.ChildCount(); ++i) CheckTree(file, place.Child(i).GetSceneObject(), told);
}

std::string_view BelowRoot(std::string_view place) { return place.substr(std::min(place.find_first_of("/:"), place.size())); }

// Itself, the templates that it copies, those that they copy, and so on.
std::vector<std::string> OriginsOf(std::string_view file) {
    std::vector<std::string> origins{std::string(file)};
    for (std::size_t i = 0; i < origins.size(); ++i) {
        const JsonTokens tokens = ScanJson(Assets::ReadText(origins[i]));
        for (std::size_t at = 1; at < tokens.size(); ++at) {
            if (tokens[at - 1].Kind != JsonKind::Key || tokens[at - 1].Text != "from") continue;
            std::string origin(tokens[at].Text.substr(tokens[at].Text.starts_with('@')));
            if (std::ranges::find(origins, origin) == origins.end()) origins.push_back(std::move(origin));
        }
    }
    return origins;
}

// A template's fault is told once, not again for each copy, where the same is wrong at the same place.
void TellOnce(const std::vector<Told>& told, std::vector<std::string>& faults) {
    std::map<std::string_view, std::vector<std::string>> origins;
    for (const Told& each : told) {
        std::vector<std::string>& own = origins[each.File];  // never empty once it is known
        if (own.empty()) own = OriginsOf(each.File);
        const bool isCopied = std::ranges::any_of(told, [&](const Told& other) {
            return other.What == each.What && each.Place.ends_with(BelowRoot(other.Place)) && other.File != each.File &&
                   std::ranges::find(own, other.File) != own.end();
        });
        if (!isCopied) faults.push_back(std::string(each.File) + ": " + each.Place + (each.Place.empty() ? "" : ": ") + each.What);
    }
}

}  // namespace

std::vector<std::string> Check() {
    const std::map<std::string, std::string> files = Assets::ListFiles({});
    std::vector<Told> told;
    for (const auto& [path, typeName] : files) {
        if (typeName == "Scene") {
            Scene& scene = SceneBook::Build(path);
            for (const SceneObject* root : scene.Roots()) CheckTree(path, *root, told);
            SceneBook::Close(scene);
        } else if (const Object* loaded = LoadObject(path)) {
            const auto* root = Cast<SceneObject>(loaded);
            if (root)
                CheckTree(path, *root, told);
            else
                CheckObject(path, *loaded, told);
        }
    }
    std::vector<std::string> faults = Assets::Faults();
    TellOnce(told, faults);
    for (auto* check : All().OfAll) check(faults);
    return faults;
}

void AddCheck(void (*check)(std::vector<std::string>&)) { All().OfAll.push_back(check); }
void AddCheck(ObjectCheck check) { All().OfObjects.push_back(check); }

}  // namespace Engine::Content
