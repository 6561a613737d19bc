#pragma once
#include <string>
#include <vector>

namespace Engine {
class Scene;
class SceneObject;

// Loads and unloads scenes. Only for the engine; games use the functions in Scenes.
struct SceneLoader {
    static Scene& Build(const std::string& path);  // creates the scene and all its objects, without activating them
    static void Fill(Scene& scene);                // reads the objects from the scene's file; defined in content/SceneBookFill.cpp
    static void Open(Scene& scene);                // adds the scene to Scenes::Loaded() and activates its objects
    static void Close(Scene& scene);
    static void Step();      // continues all loading and unloading, once per frame
    static void CloseAll();  // in order of loading
    static std::vector<SceneObject*>
    RootsOfPendingScenes();  // the root objects of scenes that are built and will be opened in the next frame
};

}  // namespace Engine
