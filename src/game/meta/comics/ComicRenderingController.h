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

// Contains a comic page. While the component is enabled, the page is rendered into a texture in each frame.
class ComicRenderingController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ComicRenderingController>& type);

    // The width and height of the texture are in pixels and must be at least 1.
    void Initialize(const ComicDefinition& comicDefinition, int width, int height);
    void Terminate();
    Engine::Ref<Engine::RenderTexture> RenderTexture() const { return _renderTexture; }
    Engine::Ref<Comics::ComicPageController> ComicPageController() const { return _comicPageController; }

protected:
    void OnEnable() override { OnFrame(); }
    void OnFrame() override;

private:
    Engine::Ref<Engine::Transform> _PageRoot;
    Engine::Ref<Engine::Camera> _Camera;  // must be disabled; OnFrame() renders the page with this camera

    Engine::StrongRef<Engine::RenderTexture> _renderTexture;
    Engine::Ref<Comics::ComicPageController> _comicPageController;
};

}  // namespace Kelmar::Comics
