#pragma once
#include <string>

namespace Engine {
class Scene;

// How scenes come and go; the loop drives it.
struct SceneBook {
    static Scene& Build(const std::string& path);  // all objects made and filled, asleep
    static void Fill(Scene& scene);                // from its file; content/SceneBookFill.cpp
    static void Open(Scene& scene);                // listed, then woken whole
    static void Close(Scene& scene);
    static void Step();
    static void CloseAll();  // in order of loading
};

}  // namespace Engine
