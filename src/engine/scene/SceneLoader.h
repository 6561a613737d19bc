#pragma once
#include <string>
#include <vector>

namespace Engine {
class Scene;
class SceneObject;

// The engine's internal functions for loading and unloading scenes. Game code uses the functions in the namespace Scenes.
struct SceneLoader {
    static Scene& Build(const std::string& path);  // creates a scene and its objects, which stay inactive until Activate()
    static void Activate(Scene& scene);            // adds the scene to Scenes::Loaded() and activates its objects
    static void Close(Scene& scene);               // destroys the scene and its objects
    static void CloseAll();                        // closes all scenes
    static void Step();                            // processes the requests of Scenes::Load() and Scenes::Unload(), once per frame
    static std::vector<SceneObject*> RootsOfPendingScenes();  // the root objects of scenes that are built, but not active yet

private:
    static void ReadObjects(Scene& scene);  // reads the objects from the scene's file; defined in content/SceneLoaderFill.cpp
    static void ProcessUnloadRequests();
    static void ProcessLoadRequests();
    static void CancelLoadRequests();
    static void CloseLoadedScenes();
};

}  // namespace Engine
