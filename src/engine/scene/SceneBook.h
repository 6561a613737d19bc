#pragma once
#include <string>
#include <vector>

namespace Engine {
class Scene;
class SceneObject;

// How scenes come and go; the loop drives it.
struct SceneBook {
    static Scene& Build(const std::string& path);  // all objects made and filled, asleep
    static void Fill(Scene& scene);                // from its file; content/SceneBookFill.cpp
    static void Open(Scene& scene);                // listed, then woken whole
    static void Close(Scene& scene);
    static void Step();
    static void CloseAll();                          // in order of loading
    static std::vector<SceneObject*> RootsToCome();  // of scenes that are built and open in the next frame
};

}  // namespace Engine
