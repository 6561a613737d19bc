#pragma once
#include "framework/view/ViewBehaviour.h"

namespace Engine {
class Camera;
class RawImage;
class RenderTexture;
}  // namespace Engine

namespace Kelmar {

// Shows the view of a camera in a UI image. To save time, set "framesPerPicture" in the prefab's JSON file to 2: the camera then renders in
// every second frame.
class LiveOffscreenRenderer : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<LiveOffscreenRenderer>& type);
    void Refresh() { _hasRendered = false; }  // makes the camera render in the next call of OnFrame(), regardless of _renderInterval

protected:
    void OnWake() override;
    void OnShow() override;
    void OnHide() override;
    void OnFrame() override;

private:
    void Initialize();  // creates a render texture with the size of the image; does nothing if the image has no size
    void Terminate();   // releases the render texture

    Engine::Ref<Engine::RawImage> outputImage;
    Engine::Ref<Engine::Camera> renderCamera;
    int _renderInterval = 1;  // number of frames from one rendering to the next
    Engine::StrongRef<Engine::RenderTexture> _renderTexture;
    bool _hasRendered = false;
    int _frameOffset = 0;  // different for each instance, to spread the rendering over several frames
};

}  // namespace Kelmar
