#pragma once
#include "framework/view/ViewBehaviour.h"

namespace Engine {
class Camera;
class RawImage;
class RenderTexture;
}  // namespace Engine

namespace Kelmar {

// While it is visible, an image shows what a camera sees. Where many are shown at once, each takes a new picture only every few frames,
// and they take turns.
class LiveOffscreenRenderer : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<LiveOffscreenRenderer>& type);
    void Refresh() { _hasPicture = false; }  // in this frame, whoever's turn it is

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
    bool _hasPicture = false;
    int _turn = 0;  // for good, so that neighbours stay in different frames whoever of them is hidden in between
};

}  // namespace Kelmar
