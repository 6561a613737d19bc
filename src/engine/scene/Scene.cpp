#include "engine/scene/Scene.h"

#include <algorithm>

#include "engine/content/Content.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/ProcessState.h"
#include "engine/core/Text.h"
#include "engine/core/Time.h"
#include "engine/scene/SceneInternals.h"
#include "engine/scene/SceneLoader.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

struct Loading {
    std::string Path;
    std::shared_ptr<Operation::State> State;
    Scene* Built = nullptr;                   // created in the frame after the request, opened one frame later
    long RequestFrame = Time::FrameNumber();  // nothing happens in this frame
};
struct Unloading {
    Ref<Scene> Target;
    std::shared_ptr<Operation::State> State;
    long RequestFrame = Time::FrameNumber();
};
struct Book {
    std::vector<Scene*> Loaded;
    Ref<Scene> Active;
    Ref<Scene> Kept;  // holds the objects that are kept across scenes; created when needed
    std::vector<Loading> Loads;
    std::vector<Unloading> Unloads;
    LoadingPriority Priority = LoadingPriority::BelowNormal;
};
Book& Shared() {
    static constinit ProcessState<Book> book;
    return *book;
}

SceneObject* FindInTree(SceneObject& object, std::string_view name) {
    if (!object.IsActiveInHierarchy()) return nullptr;
    if (object.Name() == name) return &object;
    for (Transform& child : object.GetTransform().Children())
        if (SceneObject* found = FindInTree(child.GetSceneObject(), name)) return found;
    return nullptr;
}

}  // namespace

void Scene::Describe(TypeBuilder<Scene>&) {}
std::vector<SceneObject*>& SceneInternals::RootsOf(Scene& scene) { return scene._roots; }

// ---- Loading and unloading

Scene& SceneLoader::Build(const std::string& path) {
    Scene& scene = Objects::Make<Scene>(Origin::Loaded);
    scene._path = path;
    scene.SetName(std::string(Text::LastPart(path)));
    SceneLoader::Fill(scene);
    return scene;
}

void SceneLoader::Open(Scene& scene) {
    Book& book = Shared();
    book.Loaded.push_back(&scene);
    scene._loadedAt = Time::Now();
    if (!book.Active) book.Active = &scene;
    std::vector<SceneObject*> activeRoots;
    for (SceneObject* root : scene._roots)
        if (root->IsActive()) activeRoots.push_back(root);
    SceneInternals::Activate(activeRoots);
}

void SceneLoader::Close(Scene& scene) {
    while (!scene._roots.empty()) SceneInternals::DestroyTree(*scene._roots.front());
    Book& book = Shared();
    std::erase(book.Loaded, &scene);
    Objects::EndLife(scene);
    if (!book.Active && !book.Loaded.empty()) book.Active = book.Loaded.front();
}

void SceneLoader::Step() {
    Book& book = Shared();
    const long frame = Time::FrameNumber();
    for (std::size_t i = 0, count = book.Unloads.size(); i < count; ++i) {  // OnDestroy may add entries, which wait for the next frame
        if (book.Unloads[i].RequestFrame == frame) continue;
        const Unloading unload = std::exchange(book.Unloads[i], {});
        if (unload.Target) Close(*unload.Target);
        unload.State->Progress = 1;
    }
    std::erase_if(book.Unloads, [](const Unloading& unload) { return !unload.State; });

    for (std::size_t i = 0, count = book.Loads.size(); i < count; ++i) {  // OnWake may add entries, which wait for the next frame
        if (book.Loads[i].RequestFrame == frame) continue;
        if (!book.Loads[i].Built) {
            Scene& built = Build(book.Loads[i].Path);
            book.Loads[i].Built = &built;
            book.Loads[i].State->Progress = 0.5f;
        } else {
            const Loading loading = std::exchange(book.Loads[i], {});
            loading.State->Progress = 1;
            Open(*loading.Built);
        }
    }
    std::erase_if(book.Loads, [](const Loading& load) { return !load.State; });
}

std::vector<SceneObject*> SceneLoader::RootsOfPendingScenes() {
    std::vector<SceneObject*> roots;
    for (const Loading& load : Shared().Loads)
        if (load.Built) roots.insert(roots.end(), load.Built->_roots.begin(), load.Built->_roots.end());
    return roots;
}

void SceneLoader::CloseAll() {
    Book& book = Shared();
    for (const Loading& load : std::exchange(book.Loads, {}))
        if (load.Built) Close(*load.Built);
    book.Unloads.clear();
    while (!book.Loaded.empty() || book.Kept)
        Close(book.Loaded.empty() ? *book.Kept : *book.Loaded.front());  // OnDestroy may create new scenes
}

// ---- Public functions

namespace Scenes {

Operation Load(std::string_view name) {
    std::string path = "Scenes/" + std::string(name);
    if (Content::FindFile(path).empty()) return {};
    auto state = std::make_shared<Operation::State>();
    Shared().Loads.push_back({std::move(path), state});
    return Operation(state);
}

Operation Unload(Ref<Scene> scene) {
    if (!scene || scene == Shared().Kept) return {};
    auto state = std::make_shared<Operation::State>();
    Shared().Unloads.push_back({scene, state});
    return Operation(state);
}

Scene& Create(std::string name) {
    Scene& scene = Objects::Make<Scene>(Origin::Runtime);
    scene.SetName(std::move(name));
    SceneLoader::Open(scene);
    return scene;
}

void Move(SceneObject& root, Ref<Scene> into) {
    if (!into) throw ArgumentNullError("into", "Scenes::Move: there is no scene");
    if (root.GetTransform().Parent()) throw ArgumentError("root", "'" + root.Name() + "' is a child; only roots move between scenes");
    SceneInternals::MoveToScene(root, into.Get());
}

void Merge(Ref<Scene> from, Ref<Scene> into) {
    if (!from || !into) throw ArgumentNullError(from ? "into" : "from", "Scenes::Merge: there is no scene");
    if (from == into) return;
    for (SceneObject* root : from->Roots()) Move(*root, into);
    SceneLoader::Close(*from);
}

void KeepAcrossScenes(SceneObject& root) {
    SceneObject* top = &root;
    while (Transform* parent = top->GetTransform().Parent()) top = &parent->GetSceneObject();
    if (top != &root) Log::Warning("Only root objects can be kept across scenes, so the root above this object is kept", &root);
    Book& book = Shared();
    if (!book.Kept) {
        book.Kept = &Objects::Make<Scene>(Origin::Runtime);
        book.Kept->SetName("KeptAcrossScenes");
    }
    SceneInternals::MoveToScene(*top, book.Kept.Get());
}

std::span<Scene* const> Loaded() { return Shared().Loaded; }

Ref<Scene> Find(std::string_view name) {
    for (Scene* scene : Loaded())
        if (scene->Name() == name) return scene;
    return {};
}
Ref<Scene> FindByPath(std::string_view path) {
    for (Scene* scene : Loaded())
        if (scene->Path() == path) return scene;
    return {};
}

Ref<Scene> Active() { return Shared().Active; }
bool SetActive(Ref<Scene> scene) {
    const auto loaded = Loaded();
    if (!scene || std::find(loaded.begin(), loaded.end(), scene.Get()) == loaded.end()) return false;
    Shared().Active = scene;
    return true;
}
Scene& GetOrCreateActive() {
    Book& book = Shared();
    return book.Active ? *book.Active : Create("Unnamed");
}

LoadingPriority Priority() { return Shared().Priority; }
void SetPriority(LoadingPriority priority) { Shared().Priority = priority; }

std::vector<SceneObject*> Roots() {
    std::vector<SceneObject*> roots;
    const auto add = [&](const Scene& scene) {
        for (SceneObject* root : scene.Roots()) roots.push_back(root);
    };
    for (const Scene* scene : Loaded()) add(*scene);
    if (Shared().Kept) add(*Shared().Kept);
    return roots;
}
SceneObject* FindObject(std::string_view name) {
    for (SceneObject* root : Roots())
        if (SceneObject* found = FindInTree(*root, name)) return found;
    return nullptr;
}

}  // namespace Scenes
}  // namespace Engine
