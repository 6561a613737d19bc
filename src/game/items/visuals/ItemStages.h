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

// Renders pictures of items: places one item at a time in front of a camera of its own, out of sight of all other cameras.
class AItemPrerenderingSceneController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AItemPrerenderingSceneController>& type);
    void Initialize(Engine::Ref<Engine::RenderTexture> renderTexture);
    void Render(Engine::Ref<Engine::RenderTexture> renderTexture);  // renders immediately, not with the next frame

    static void RepositionItem(const _Common::AItemDefinition& definition, Engine::SceneObject& instance, bool scaleToFit);
    // Scales the object to a width or height of 1, whichever is larger, and moves its centre to where its origin was.
    static void ScaleToFit(const std::vector<Engine::Renderer*>& renderers, Engine::Transform& t);

protected:
    // Replaces the previous item. Returns null if the definition has no thumbnail template.
    Engine::SceneObject* PlaceItem(const _Common::AItemDefinition& definition);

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
