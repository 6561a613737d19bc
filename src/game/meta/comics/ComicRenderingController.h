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

// A comic page far away from the level, with a camera that draws it into a picture in every frame, as long as this is enabled.
class ComicRenderingController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ComicRenderingController>& type);

    void Initialize(const ComicDefinition& comicDefinition, int width, int height);  // pixels; below 1: neither page nor picture
    void Terminate();
    Engine::Ref<Engine::RenderTexture> RenderTexture() const { return _renderTexture; }
    Engine::Ref<Comics::ComicPageController> ComicPageController() const { return _comicPageController; }

protected:
    void OnEnable() override { OnFrame(); }
    void OnFrame() override;

private:
    Engine::Ref<Engine::Transform> _PageRoot;
    Engine::Ref<Engine::Camera> _Camera;  // draws only when it is told to

    Engine::Held<Engine::RenderTexture> _renderTexture;
    Engine::Ref<Comics::ComicPageController> _comicPageController;
};

}  // namespace Kelmar::Comics
