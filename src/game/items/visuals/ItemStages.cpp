#include "game/items/visuals/ItemStages.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Math.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Instantiate.h"
#include "framework/core/SceneExtensions.h"
#include "game/items/kinds/WeaponSkinDefinition.h"
#include "game/items/visuals/WeaponVisual.h"

using namespace Engine;
using namespace Orvik::Core::ExtensionMethods;
using Kelmar::Items::_Common::AItemDefinition;

namespace Kelmar::Items::Weapons::View {

void AItemPrerenderingSceneController::Describe(TypeBuilder<AItemPrerenderingSceneController>& type) {
    type.Base<Component>().Field<&AItemPrerenderingSceneController::_Cam>("_Cam").Field<&AItemPrerenderingSceneController::_ItemParent>(
        "_ItemParent");
}
void AItemPrerenderingSceneController::Initialize(Ref<RenderTexture> renderTexture) {
    _Cam->ShowOnly(GetSceneObject().GetScene());
    _Cam->SetTarget(renderTexture);
}
void AItemPrerenderingSceneController::Render(Ref<RenderTexture> renderTexture) {
    _Cam->SetTarget(renderTexture);
    _Cam->Render();
}

SceneObject* AItemPrerenderingSceneController::PlaceItem(const AItemDefinition& definition) {
    TransformExtensions::DestroyChildren(*_ItemParent);
    const Ref<SceneObject> thumbnailTemplate = definition.GetThumbnailTemplate();
    if (!thumbnailTemplate) return nullptr;
    SceneObject* instance = Instantiate(thumbnailTemplate, _ItemParent);
    SceneObjectExtensions::SetLayer(*instance, GetSceneObject().Layer(), true);
    return instance;
}
void AItemPrerenderingSceneController::RepositionItem(const AItemDefinition& definition, SceneObject& instance, bool scaleToFit) {
    Transform& t = instance.GetTransform();
    t.SetLocalPosition(Vec3(0));
    t.SetLocalRotation(Math::FromEuler(definition.ThumbnailRotationOverride()));
    t.SetLocalScale(Vec3(1));
    if (!scaleToFit) return;
    std::vector<Renderer*> renderers;
    instance.GetAllInTree(renderers);
    // Particle systems without particles have empty bounds.
    std::erase_if(renderers, [](const Renderer* renderer) { return renderer->WorldBounds().Size() == Vec3(0); });
    ScaleToFit(renderers, t);
}
void AItemPrerenderingSceneController::ScaleToFit(const std::vector<Renderer*>& renderers, Transform& t) {
    if (renderers.empty()) return;
    Bounds bounds = renderers.front()->WorldBounds();
    for (const Renderer* renderer : renderers) bounds.Enclose(renderer->WorldBounds());
    const float scale = 1 / std::max(bounds.Size().x, bounds.Size().y);
    if (!std::isfinite(scale)) return;
    t.SetPosition(t.Position() - scale * (bounds.Center() - t.Position()));
    t.SetLocalScale(t.LocalScale() * scale);
}

void WeaponPrerenderingSceneController::Describe(TypeBuilder<WeaponPrerenderingSceneController>& type) {
    type.Base<AItemPrerenderingSceneController>();
}
bool WeaponPrerenderingSceneController::InitializeFor(const AItemDefinition& itemDefinition,
                                                      Ref<WeaponSkins::WeaponSkinDefinition> weaponSkin) {
    SceneObject* weapon = PlaceItem(itemDefinition);
    if (!weapon) return false;
    std::vector<WeaponVisual*> visuals;
    weapon->GetAllInTree(visuals);
    for (WeaponVisual* visual : visuals) visual->ApplySkin(weaponSkin, true, false);
    RepositionItem(itemDefinition, *weapon, true);
    return true;
}

void OutfitPrerenderingSceneController::Describe(TypeBuilder<OutfitPrerenderingSceneController>& type) {
    type.Base<AItemPrerenderingSceneController>();
}
bool OutfitPrerenderingSceneController::InitializeFor(const AItemDefinition& itemDefinition) {
    SceneObject* outfit = PlaceItem(itemDefinition);
    if (outfit) RepositionItem(itemDefinition, *outfit, false);
    return outfit != nullptr;
}

}  // namespace Kelmar::Items::Weapons::View
