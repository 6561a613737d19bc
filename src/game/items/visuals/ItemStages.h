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

// A stage with a camera, in a place that no other camera sees: one item at a time stands on it to have its picture taken.
class AItemPrerenderingSceneController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AItemPrerenderingSceneController>& type);
    void Initialize(Engine::Ref<Engine::RenderTexture> renderTexture);
    void Render(Engine::Ref<Engine::RenderTexture> renderTexture);  // at once

    static void RepositionItem(const _Common::AItemDefinition& definition, Engine::SceneObject& instance, bool scaleToFit);
    static void ScaleToFit(const std::vector<Engine::Renderer*>& renderers,
                           Engine::Transform& t);  // 1 unit wide or high, around its parent

protected:
    Engine::SceneObject* Stage(const _Common::AItemDefinition& definition);  // instead of the last item; none: it has no template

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
