#pragma once
#include "framework/view/ViewBehaviour.h"

namespace Engine {
class Camera;
class RawImage;
class RenderTexture;
}  // namespace Engine

namespace Kelmar {

// Shows in an image what a camera sees, while the view is visible. Where many such images are shown at once, framesPerPicture makes each of
// them render only every few frames.
class LiveOffscreenRenderer : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<LiveOffscreenRenderer>& type);
    void Refresh() { _hasRendered = false; }  // the next OnFrame() renders, even if no new picture is due

protected:
    void OnWake() override;
    void OnShow() override;
    void OnHide() override;
    void OnFrame() override;

private:
    void Initialize();
    void Terminate();

    Engine::Ref<Engine::RawImage> outputImage;
    Engine::Ref<Engine::Camera> renderCamera;
    int _framesPerPicture = 1;
    Engine::Held<Engine::RenderTexture> _renderTexture;
    bool _hasRendered = false;
    int _frameOffset = 0;  // differs between instances, so that they do not all render in the same frame
};

}  // namespace Kelmar
