#pragma once

namespace Engine {
class Camera;
class DrawList;
class DrawSource;

// Draws the picture of a camera: collects the draws of all sources that the camera sees, sorts them and passes them to the device.
class CameraDrawing {
public:
    static void Draw(const Camera& camera);
    static void Collect(const Camera& camera, DrawList& list);  // fills the list and sorts it
    static void DrawAll();                                      // draws the enabled cameras in order, except those that are covered
    static void SkipCamerasBelow(const Camera& camera);         // see Graphics::Cover

    static void Add(DrawSource& source);
    static void Remove(DrawSource& source);
};

}  // namespace Engine
