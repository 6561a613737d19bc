#pragma once
#include "engine/scene/Component.h"

namespace Engine {
class Camera;
class RenderTexture;
class Transform;
}  // namespace Engine
namespace Kelmar::Comics {
class ComicDefinition;
class ComicPageController;

// Holds a comic page, far away from the level, and renders it into a texture in every frame while the component is enabled.
class ComicRenderingController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ComicRenderingController>& type);

    void Initialize(const ComicDefinition& comicDefinition, int width, int height);  // in pixels; creates nothing if either is below 1
    void Terminate();
    Engine::Ref<Engine::RenderTexture> RenderTexture() const { return _renderTexture; }
    Engine::Ref<Comics::ComicPageController> ComicPageController() const { return _comicPageController; }

protected:
    void OnEnable() override { OnFrame(); }
    void OnFrame() override;

private:
    Engine::Ref<Engine::Transform> _PageRoot;
    Engine::Ref<Engine::Camera> _Camera;  // a disabled camera that is rendered by OnFrame()

    Engine::Held<Engine::RenderTexture> _renderTexture;
    Engine::Ref<Comics::ComicPageController> _comicPageController;
};

}  // namespace Kelmar::Comics
