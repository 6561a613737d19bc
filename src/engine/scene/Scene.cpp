#include "engine/scene/Scene.h"

#include <algorithm>
#include <iterator>

#include "engine/content/Content.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/Resettable.h"
#include "engine/core/Text.h"
#include "engine/core/Time.h"
#include "engine/scene/SceneInternals.h"
#include "engine/scene/SceneLoader.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

// Requests are processed after the frame in which they were made.
struct LoadRequest {
    std::string Path;
    std::shared_ptr<Operation::State> State;
    Scene* BuiltScene = nullptr;  // set when the scene has been built, and null again when it is activated
    bool IsFinished = false;      // set when the activation begins; ProcessLoadRequests() then removes the request
    long RequestFrame = Time::FrameNumber();
};
struct UnloadRequest {
    Ref<Scene> Target;
    std::shared_ptr<Operation::State> State;
    long RequestFrame = Time::FrameNumber();
};
struct SceneList {
    std::vector<Scene*> Loaded;
    Ref<Scene> Active;
    Ref<Scene> KeptScene;  // contains the objects of KeepAcrossScenes(); null until it is needed
    std::vector<LoadRequest> LoadRequests;
    std::vector<UnloadRequest> UnloadRequests;
    LoadingPriority Priority = LoadingPriority::BelowNormal;
};
SceneList& GetScenes() {
    static constinit Resettable<SceneList> scenes;
    return *scenes;
}

// Returns the first active object with this name, depth first.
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
    scene.SetName(std::string(Text::FileName(path)));
    ReadObjects(scene);
    return scene;
}

void SceneLoader::Activate(Scene& scene) {
    SceneList& scenes = GetScenes();
    scenes.Loaded.push_back(&scene);
    scene._loadedAt = Time::Now();
    if (!scenes.Active) scenes.Active = &scene;

    std::vector<SceneObject*> activeRoots;
    for (SceneObject* root : scene._roots)
        if (root->IsActive()) activeRoots.push_back(root);
    SceneInternals::Activate(activeRoots);
}

void SceneLoader::Close(Scene& scene) {
    while (!scene._roots.empty()) SceneInternals::DestroyTree(*scene._roots.front());
    SceneList& scenes = GetScenes();
    std::erase(scenes.Loaded, &scene);
    Objects::EndLife(scene);  // if the scene is the active one, scenes.Active becomes null
    if (!scenes.Active && !scenes.Loaded.empty()) scenes.Active = scenes.Loaded.front();
}

void SceneLoader::Step() {
    ProcessUnloadRequests();
    ProcessLoadRequests();
}

// Removes the requests of earlier frames from the list and returns them.
static std::vector<UnloadRequest> ConsumeDueUnloadRequests() {
    std::vector<UnloadRequest>& requests = GetScenes().UnloadRequests;
    const auto isDue = [](const UnloadRequest& request) { return request.RequestFrame != Time::FrameNumber(); };
    std::vector<UnloadRequest> dueRequests;
    std::ranges::copy_if(requests, std::back_inserter(dueRequests), isDue);
    std::erase_if(requests, isDue);
    return dueRequests;
}

void SceneLoader::ProcessUnloadRequests() {
    // OnDestroy() may request to unload further scenes. These requests wait for the next frame.
    const std::vector<UnloadRequest> dueRequests = ConsumeDueUnloadRequests();
    for (const UnloadRequest& request : dueRequests) {
        if (request.Target) Close(*request.Target);
        request.State->Progress = 1;
    }
}

void SceneLoader::ProcessLoadRequests() {
    std::vector<LoadRequest>& requests = GetScenes().LoadRequests;
    const std::size_t count = requests.size();  // OnWake() may append requests, which wait for the next frame
    for (std::size_t i = 0; i < count; ++i) {
        if (requests[i].RequestFrame == Time::FrameNumber()) continue;

        // Loading takes two frames: the first one builds the scene, the second one activates it.
        Scene* builtScene = std::exchange(requests[i].BuiltScene, nullptr);
        if (builtScene) {
            requests[i].IsFinished = true;
            requests[i].State->Progress = 1;
            Activate(*builtScene);
        } else {
            Scene& newScene = Build(requests[i].Path);
            requests[i].BuiltScene = &newScene;
            requests[i].State->Progress = 0.5f;
        }
    }

    std::erase_if(requests, [](const LoadRequest& request) { return request.IsFinished; });
}

std::vector<SceneObject*> SceneLoader::RootsOfPendingScenes() {
    std::vector<SceneObject*> roots;
    for (const LoadRequest& request : GetScenes().LoadRequests)
        if (request.BuiltScene) roots.insert(roots.end(), request.BuiltScene->_roots.begin(), request.BuiltScene->_roots.end());
    return roots;
}

void SceneLoader::CloseAll() {
    CancelLoadRequests();
    GetScenes().UnloadRequests.clear();
    CloseLoadedScenes();
}

// Also closes the scenes that have been built, but not activated yet.
void SceneLoader::CancelLoadRequests() {
    const std::vector<LoadRequest> requests = std::exchange(GetScenes().LoadRequests, {});
    for (const LoadRequest& request : requests)
        if (request.BuiltScene) Close(*request.BuiltScene);
}

// Closes the loaded scenes, then the kept objects. OnDestroy() may create further scenes, which are closed, too.
void SceneLoader::CloseLoadedScenes() {
    SceneList& scenes = GetScenes();
    while (!scenes.Loaded.empty() || scenes.KeptScene) {
        Scene& nextScene = scenes.Loaded.empty() ? *scenes.KeptScene : *scenes.Loaded.front();
        Close(nextScene);
    }
}

// ---- Public functions

namespace Scenes {

Operation Load(std::string_view name) {
    std::string path = "Scenes/" + std::string(name);
    if (Content::FindFile(path).empty()) return {};
    auto state = std::make_shared<Operation::State>();
    GetScenes().LoadRequests.push_back({std::move(path), state});
    return Operation(state);
}

Operation Unload(Ref<Scene> scene) {
    if (!scene || scene == GetScenes().KeptScene) return {};
    auto state = std::make_shared<Operation::State>();
    GetScenes().UnloadRequests.push_back({scene, state});
    return Operation(state);
}

Scene& Create(std::string name) {
    Scene& scene = Objects::Make<Scene>(Origin::Runtime);
    scene.SetName(std::move(name));
    SceneLoader::Activate(scene);
    return scene;
}

void Move(SceneObject& root, Ref<Scene> destination) {
    if (!destination) throw ArgumentNullError("destination", "Scenes::Move: there is no scene");
    if (root.GetTransform().Parent())
        throw ArgumentError("root", "'" + root.Name() + "' is a child; only root objects can be moved to another scene");
    SceneInternals::MoveToScene(root, destination.Get());
}

void Merge(Ref<Scene> source, Ref<Scene> destination) {
    if (!source) throw ArgumentNullError("source", "Scenes::Merge: there is no scene");
    if (!destination) throw ArgumentNullError("destination", "Scenes::Merge: there is no scene");
    if (source == destination) return;
    for (SceneObject* root : source->Roots()) Move(*root, destination);
    SceneLoader::Close(*source);
}

// Returns the scene with the objects that are kept across scenes.
static Scene& GetOrCreateKeptScene() {
    Ref<Scene>& keptScene = GetScenes().KeptScene;
    if (!keptScene) {
        keptScene = &Objects::Make<Scene>(Origin::Runtime);
        keptScene->SetName("KeptAcrossScenes");
    }
    return *keptScene;
}

void KeepAcrossScenes(SceneObject& object) {
    // A child always belongs to the same scene as its parent, so keep the whole tree.
    SceneObject& root = SceneInternals::FindRoot(object);
    if (&root != &object) Log::Warning("Only root objects can be kept across scenes, so the root above this object is kept", &object);
    SceneInternals::MoveToScene(root, &GetOrCreateKeptScene());
}

std::span<Scene* const> Loaded() { return GetScenes().Loaded; }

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

Ref<Scene> Active() { return GetScenes().Active; }
bool SetActive(Ref<Scene> scene) {
    const std::span<Scene* const> loaded = Loaded();
    const bool isLoaded = scene && std::find(loaded.begin(), loaded.end(), scene.Get()) != loaded.end();
    if (isLoaded) GetScenes().Active = scene;
    return isLoaded;
}
Scene& GetOrCreateActive() {
    const Ref<Scene> active = Active();
    return active ? *active : Create("Unnamed");
}

LoadingPriority Priority() { return GetScenes().Priority; }
void SetPriority(LoadingPriority priority) { GetScenes().Priority = priority; }

std::vector<SceneObject*> Roots() {
    std::vector<SceneObject*> roots;
    const auto addRootsOf = [&](const Scene& scene) {
        for (SceneObject* root : scene.Roots()) roots.push_back(root);
    };
    for (const Scene* scene : Loaded()) addRootsOf(*scene);
    if (GetScenes().KeptScene) addRootsOf(*GetScenes().KeptScene);
    return roots;
}
SceneObject* FindObject(std::string_view name) {
    for (SceneObject* root : Roots())
        if (SceneObject* found = FindInTree(*root, name)) return found;
    return nullptr;
}

}  // namespace Scenes
}  // namespace Engine
