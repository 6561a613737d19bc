#pragma once

namespace Engine {
class Camera;
class DrawList;
class DrawSource;
class Texture;

// Draws what a camera sees: collects it from the DrawSources, sorts it and passes it to the device.
class CameraDrawing {
public:
    // If `coveringImage` is not null, skips the blended graphics that the camera draws before this image.
    static void Draw(const Camera& camera, const Texture* coveringImage = nullptr);
    static void AddToDrawList(const Camera& camera, DrawList& list);  // fills and sorts the list
    static void DrawAll();  // draws all enabled cameras, except those whose picture would be hidden by a later camera
    static void SkipBelow(const Camera& camera, const Texture& image);  // see Graphics::SkipBelow()

    static void Add(DrawSource& source);
    static void Remove(DrawSource& source);
};

}  // namespace Engine
