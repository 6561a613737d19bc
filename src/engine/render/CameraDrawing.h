#pragma once

namespace Engine {
class Camera;
class DrawList;
class DrawSource;

// Draws what a camera sees: collects it from the DrawSources, sorts it and passes it to the device.
class CameraDrawing {
public:
    static void Draw(const Camera& camera);
    static void AddToDrawList(const Camera& camera, DrawList& list);  // fills and sorts the list
    static void DrawAll();  // draws all enabled cameras, except those whose picture would be hidden by a later camera
    static void SkipCamerasBelow(const Camera& camera);  // see Graphics::SkipCamerasBelow()

    static void Add(DrawSource& source);
    static void Remove(DrawSource& source);
};

}  // namespace Engine
