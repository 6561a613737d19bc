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

SceneObject* AItemPrerenderingSceneController::ReplaceItem(const AItemDefinition& definition) {
    TransformExtensions::DestroyChildren(*_ItemParent);
    const Ref<SceneObject> thumbnailTemplate = definition.GetThumbnailTemplate();
    if (!thumbnailTemplate) return nullptr;
    SceneObject* instance = Instantiate(thumbnailTemplate, _ItemParent);
    constexpr bool includeChildren = true;
    SceneObjectExtensions::SetLayer(*instance, GetSceneObject().Layer(), includeChildren);
    return instance;
}
void AItemPrerenderingSceneController::RepositionItem(const AItemDefinition& definition, SceneObject& instance, bool scaleToFit) {
    Transform& transform = instance.GetTransform();
    transform.SetLocalPosition(Vec3(0));
    transform.SetLocalRotation(Math::FromEuler(definition.ThumbnailRotationOverride()));
    transform.SetLocalScale(Vec3(1));
    if (!scaleToFit) return;

    // Scale the item so that it fills the thumbnail. Skip renderers without a size, because their
    // positions could enlarge the bounds.
    std::vector<Renderer*> renderers;
    instance.GetAllInTree(renderers);
    std::erase_if(renderers, [](const Renderer* renderer) { return renderer->WorldBounds().Size() == Vec3(0); });
    ScaleToFit(renderers, transform);
}
void AItemPrerenderingSceneController::ScaleToFit(const std::vector<Renderer*>& renderers, Transform& transform) {
    if (renderers.empty()) return;
    Bounds bounds = renderers.front()->WorldBounds();
    for (const Renderer* renderer : renderers) bounds.Enclose(renderer->WorldBounds());

    // Scale the larger of width and height to 1.
    const float width = bounds.Size().x, height = bounds.Size().y;
    const float scale = 1 / std::max(width, height);
    if (!std::isfinite(scale)) return;  // the item has no size

    // Move the center of the bounds to the position of the transform.
    const Vec3 scaledCenterOffset = scale * (bounds.Center() - transform.Position());
    transform.SetPosition(transform.Position() - scaledCenterOffset);
    transform.SetLocalScale(transform.LocalScale() * scale);
}

void WeaponPrerenderingSceneController::Describe(TypeBuilder<WeaponPrerenderingSceneController>& type) {
    type.Base<AItemPrerenderingSceneController>();
}
bool WeaponPrerenderingSceneController::InitializeFor(const AItemDefinition& itemDefinition,
                                                      Ref<WeaponSkins::WeaponSkinDefinition> weaponSkin) {
    SceneObject* weapon = ReplaceItem(itemDefinition);
    if (!weapon) return false;
    std::vector<WeaponVisual*> visuals;
    weapon->GetAllInTree(visuals);
    constexpr bool isThumbnail = true, useLowDetailMesh = false;
    for (WeaponVisual* visual : visuals) visual->ApplySkin(weaponSkin, isThumbnail, useLowDetailMesh);
    constexpr bool scaleToFit = true;
    RepositionItem(itemDefinition, *weapon, scaleToFit);
    return true;
}

void OutfitPrerenderingSceneController::Describe(TypeBuilder<OutfitPrerenderingSceneController>& type) {
    type.Base<AItemPrerenderingSceneController>();
}
bool OutfitPrerenderingSceneController::InitializeFor(const AItemDefinition& itemDefinition) {
    SceneObject* outfit = ReplaceItem(itemDefinition);
    if (!outfit) return false;
    constexpr bool scaleToFit = false;
    RepositionItem(itemDefinition, *outfit, scaleToFit);
    return true;
}

}  // namespace Kelmar::Items::Weapons::View
