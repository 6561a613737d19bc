#pragma once

namespace Engine {
class Camera;
class DrawList;
class DrawSource;

// From a camera to a picture: asks the sources it sees, sorts what they hand over and gives it to the device.
class CameraDrawing {
public:
    static void Draw(const Camera& camera);
    static void Collect(const Camera& camera, DrawList& into);  // and sort
    static void DrawAll();                                      // every enabled camera that is seen, in their order
    static void Cover(const Camera& camera);

    static void Add(DrawSource& source);
    static void Remove(DrawSource& source);
};

}  // namespace Engine
