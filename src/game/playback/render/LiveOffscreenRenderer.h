#pragma once
#include "framework/view/ViewBehaviour.h"

namespace Engine {
class Camera;
class RawImage;
class RenderTexture;
}  // namespace Engine

namespace Kelmar {

class LiveOffscreenRenderer : public Orvik::View::AViewBehaviour {  // while it is visible, an image shows what a camera sees
public:
    static void Describe(Engine::TypeBuilder<LiveOffscreenRenderer>& type);

protected:
    void OnShow() override;
    void OnHide() override;
    void OnFrame() override;

private:
    void Initialize();
    void Terminate();

    Engine::Ref<Engine::RawImage> outputImage;
    Engine::Ref<Engine::Camera> renderCamera;
    Engine::Held<Engine::RenderTexture> _renderTexture;
};

}  // namespace Kelmar
