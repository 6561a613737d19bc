#pragma once
#include <vector>

#include "engine/scene/Component.h"

namespace Engine {
class Camera;
class Renderer;
class RenderTexture;
}  // namespace Engine
namespace Kelmar::Items::_Common {
class AItemDefinition;
}
namespace Kelmar::Items::Weapons::WeaponSkins {
class WeaponSkinDefinition;
}

namespace Kelmar::Items::Weapons::View {

// Places an item in front of a camera and renders the thumbnail of the item.
class AItemPrerenderingSceneController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AItemPrerenderingSceneController>& type);
    void Initialize(Engine::Ref<Engine::RenderTexture> renderTexture);
    void Render(Engine::Ref<Engine::RenderTexture> renderTexture);  // renders immediately, without waiting for the next frame

    static void RepositionItem(const _Common::AItemDefinition& definition, Engine::SceneObject& instance, bool scaleToFit);
    // Scales and moves the object so that it fills the thumbnail.
    static void ScaleToFit(const std::vector<Engine::Renderer*>& renderers, Engine::Transform& transform);

protected:
    // Destroys the previous item and creates the new one. Returns null if the definition has no thumbnail template.
    Engine::SceneObject* ReplaceItem(const _Common::AItemDefinition& definition);

private:
    Engine::Ref<Engine::Camera> _Cam;
    Engine::Ref<Engine::Transform> _ItemParent;
};

class WeaponPrerenderingSceneController : public AItemPrerenderingSceneController {
public:
    static void Describe(Engine::TypeBuilder<WeaponPrerenderingSceneController>& type);
    bool InitializeFor(const _Common::AItemDefinition& itemDefinition, Engine::Ref<WeaponSkins::WeaponSkinDefinition> weaponSkin);
};
class OutfitPrerenderingSceneController : public AItemPrerenderingSceneController {
public:
    static void Describe(Engine::TypeBuilder<OutfitPrerenderingSceneController>& type);
    bool InitializeFor(const _Common::AItemDefinition& itemDefinition);
};

}  // namespace Kelmar::Items::Weapons::View
