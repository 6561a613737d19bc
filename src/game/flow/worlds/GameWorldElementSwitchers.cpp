#include "game/flow/worlds/GameWorldElementSwitchers.h"

#include "engine/core/Math.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/Image.h"
#include "framework/core/SceneExtensions.h"
#include "framework/ui/skins/game/KelmarFactorySkin.h"
#include "game/flow/flows/GameProgressManager.h"
#include "game/flow/levels/LevelSectionProvider.h"
#include "game/flow/levels/RuntimeLevelInstance.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/playback/characters/Hitbox.h"
#include "game/playback/waypoints/Waypoint.h"

using namespace Engine;
using Kelmar::Gameplay::GameplayManager;
using Kelmar::Worlds::GameProgressManager;
using Orvik::Core::AGame;
using Orvik::Core::ExtensionMethods::TransformExtensions;

namespace Kelmar::Definitions::World::Skin {

void AGameWorldElementSwitcher::Describe(TypeBuilder<AGameWorldElementSwitcher>& type) {
    type.Base<AViewBehaviour>().Field<&AGameWorldElementSwitcher::_BehaviourType>("_BehaviourType");
}
void AGameWorldElementSwitcher::OnWake() {
    AViewBehaviour::OnWake();
    AGame::AddOnServiceCallback<GameplayManager>({this, &AGameWorldElementSwitcher::Register});
}
void AGameWorldElementSwitcher::Register(Ref<GameplayManager> manager) {
    manager->SignalNewLevelLoaded.AddListener({this, &AGameWorldElementSwitcher::OnNewLevelLoaded});
}
void AGameWorldElementSwitcher::OnNewLevelLoaded(Level::Waypoint&) {
    const bool isSwitched = TrySwitchByCurrentWorldSkin();
    if (!isSwitched || _BehaviourType != SwitcherBehaviourType::SwitchOnce) return;
    AGame::RequiredService<GameplayManager>().SignalNewLevelLoaded.RemoveListener({this, &AGameWorldElementSwitcher::OnNewLevelLoaded});
}
bool AGameWorldElementSwitcher::TrySwitchByCurrentWorldSkin() {
    const GameWorldSkin* skin = GetCurrentWorldSkin();
    if (skin) SwitchByGameModeSkin(*skin);
    return skin != nullptr;
}
static const LevelType* GetCurrentLevelType() {
    const auto* manager = AGame::Service<GameplayManager>();
    const auto* level = manager ? manager->CurrentLevelInstance() : nullptr;
    return level && level->LevelInstanceSO() ? level->LevelInstanceSO()->Type.get() : nullptr;
}
GameWorldSkin* AGameWorldElementSwitcher::GetCurrentWorldSkin() {
    // The type of the current level may have its own skin, for example for bonus levels.
    const LevelType* levelType = GetCurrentLevelType();
    LevelType::SkinReference* levelSkin = nullptr;
    const bool hasOwnSkin = levelType && levelType->TryGetWorldSkinOverride(levelSkin);
    if (hasOwnSkin) return levelSkin ? levelSkin->Current().Get() : nullptr;

    // All other levels use the skin of the world.
    const auto* progress = AGame::Service<GameProgressManager>();
    return progress ? progress->CurrentWorldSkin() : nullptr;
}

namespace {

// Instantiates the template as a child of the parent. If the new object has a switcher itself, applies the skin to the switcher.
SceneObject& InstantiateWithSkin(const GameWorldSkin::Template& source, Transform& parent, const GameWorldSkin& skin) {
    SceneObject& instance = *Instantiate(source, Ref(&parent));
    if (auto* switcher = instance.Get<AGameWorldElementSwitcher>()) switcher->SwitchByGameModeSkin(skin);
    return instance;
}
// Like InstantiateWithSkin(), but if the new object has no switcher, applies the skin to the switchers of its children.
SceneObject& InstantiateMainTemplate(const GameWorldSkin::Template& source, Transform& parent, const GameWorldSkin& skin) {
    SceneObject& instance = InstantiateWithSkin(source, parent, skin);
    if (instance.Get<AGameWorldElementSwitcher>()) return instance;
    for (const Transform& child : instance.GetTransform().Children())
        if (auto* switcher = child.Get<AGameWorldElementSwitcher>()) switcher->SwitchByGameModeSkin(skin);
    return instance;
}
void MirrorAtRandom(Transform& transform) {
    const float scaleX = Math::Sign(LevelSectionProvider::LevelGenerationRNG().NextFloat() - 0.5f);  // 1, or -1 to mirror the object
    transform.SetLocalScale({scaleX, 1, 1});
}
// Returns 0, or -5 for a mirrored template (scaleX = -1), so that the template extends from x = -5 to x = 0.
float GetPositionX(float scaleX) { return scaleX * 2.5f - 2.5f; }

// Returns null if the ID is null or the skin does not define the template.
GameWorldSkin::Template FindTemplate(const GameWorldSkin& skin, const Ref<GameWorldTemplateID>& id) {
    GameWorldSkin::Template found;
    if (id) skin.GameWorldTemplateTryGet(id, found);
    return found;
}

}  // namespace

void GameWorldTemplateSwitcher::Describe(TypeBuilder<GameWorldTemplateSwitcher>& type) {
    type.Base<AGameWorldElementSwitcher>()
        .Field<&GameWorldTemplateSwitcher::TemplateID>("TemplateID")
        .Field<&GameWorldTemplateSwitcher::baseTemplateID>("baseTemplateID")
        .Field<&GameWorldTemplateSwitcher::randomFlip>("randomFlip")
        .Field<&GameWorldTemplateSwitcher::BgPropID>("BgPropID")
        .Field<&GameWorldTemplateSwitcher::bgPropChance>("bgPropChance");
}
// Destroys all children except waypoints and hitboxes.
void GameWorldTemplateSwitcher::RemoveScenery() const {
    TransformExtensions::Excluded excludedObjects;
    for (Transform& child : GetTransform().Children()) {
        const bool isWaypoint = child.GetSceneObject().Tag() == "Waypoint";
        if (isWaypoint || child.Get<Hitbox>()) excludedObjects.push_back(&child.GetSceneObject());
    }
    TransformExtensions::DestroyChildrenImmediate(GetTransform(), excludedObjects);
}
void GameWorldTemplateSwitcher::SwitchByGameModeSkin(const GameWorldSkin& skin) {
    GameWorldSkin::Template mainTemplate;
    if (!TemplateID || !skin.GameWorldTemplateTryGet(TemplateID, mainTemplate)) return;

    RemoveScenery();
    if (mainTemplate) AddScenery(mainTemplate, skin);  // otherwise, this place stays empty
}
void GameWorldTemplateSwitcher::AddScenery(const Ref<SceneObject>& mainTemplate, const GameWorldSkin& skin) const {
    // Choose the templates for the base and the prop. Both are optional.
    const GameWorldSkin::Template baseTemplate = FindTemplate(skin, baseTemplateID);
    const GameWorldSkin::Template propTemplate = ChoosePropTemplate(skin);

    // Create and place the objects.
    Transform& mainTransform = InstantiateMainTemplate(mainTemplate, GetTransform(), skin).GetTransform();
    if (randomFlip) MirrorAtRandom(mainTransform);
    mainTransform.SetLocalPosition({GetPositionX(mainTransform.LocalScale().x), 0, 0});
    if (baseTemplate) AddBase(baseTemplate, mainTransform, skin);
    if (propTemplate) AddProp(propTemplate, mainTransform, skin);
}
GameWorldSkin::Template GameWorldTemplateSwitcher::ChoosePropTemplate(const GameWorldSkin& skin) const {
    if (!BgPropID) return {};
    const float randomValue = LevelSectionProvider::LevelGenerationRNG().NextFloat();
    const bool showsProp = randomValue <= bgPropChance;
    return showsProp ? FindTemplate(skin, BgPropID) : GameWorldSkin::Template();
}
void GameWorldTemplateSwitcher::AddBase(const Ref<SceneObject>& base, Transform& parent, const GameWorldSkin& skin) const {
    constexpr float BaseY = -12;
    Transform& baseTransform = InstantiateWithSkin(base, parent, skin).GetTransform();
    if (randomFlip) MirrorAtRandom(baseTransform);
    baseTransform.SetLocalPosition({GetPositionX(baseTransform.LocalScale().x), BaseY, 0});
}
void GameWorldTemplateSwitcher::KeepTextReadable(Transform& prop, const Transform& parent) const {
    // If the parent is mirrored, mirror the prop, too. The prop is then mirrored twice, so its text is readable again.
    prop.SetLocalScale(parent.LocalScale());

    // With randomFlip, the prop always faces the same direction in the world, whether the parent is mirrored or not.
    const Quat worldRotation = Math::FromEuler({0, 180, 0});
    if (randomFlip) prop.SetRotation(worldRotation);
}
void GameWorldTemplateSwitcher::AddProp(const Ref<SceneObject>& prop, Transform& parent, const GameWorldSkin& skin) const {
    constexpr Vec3 PropPosition(-2.5f, 0, -7.25f);
    Transform& propTransform = InstantiateWithSkin(prop, parent, skin).GetTransform();

    const bool showsText = propTransform.GetSceneObject().Tag() == "NoFlip";
    if (showsText)
        KeepTextReadable(propTransform, parent);
    else if (randomFlip)
        MirrorAtRandom(propTransform);

    propTransform.SetLocalPosition(PropPosition);
}

void GameWorldColorSwitcher::Describe(TypeBuilder<GameWorldColorSwitcher>& type) {
    type.Base<AGameWorldElementSwitcher>()
        .Field<&GameWorldColorSwitcher::ColorID>("ColorID")
        .Field<&GameWorldColorSwitcher::_targetGraphic>("_targetGraphic")
        .Field<&GameWorldColorSwitcher::_targetRenderer>("_targetRenderer");
}
void GameWorldColorSwitcher::SwitchByGameModeSkin(const GameWorldSkin& skin) {
    if (!_targetGraphic) _targetGraphic = Get<Graphic>();
    if (!_targetGraphic && !_targetRenderer) _targetRenderer = Get<SpriteRenderer>();
    Color color;
    if (!skin.GameWorldColorTryGet(ColorID, color)) return;
    if (_targetGraphic) _targetGraphic->SetColor(color);
    if (_targetRenderer) _targetRenderer->SetColor(color);
}

namespace {

// Shows the skin's sprite on the target. If no target is set, uses the component of type T on the switcher's own object.
template <class T> void SwitchSprite(const Component& switcher, Ref<T>& target, Ref<GameWorldSpriteID> id, const GameWorldSkin& skin) {
    if (!target) target = switcher.Get<T>();
    Ref<Sprite> sprite;
    if (target && skin.GameWorldSpriteTryGet(id, sprite)) target->SetSprite(sprite);
}

}  // namespace

void GameWorldImageSwitcher::Describe(TypeBuilder<GameWorldImageSwitcher>& type) {
    type.Base<AGameWorldElementSwitcher>()
        .Field<&GameWorldImageSwitcher::SpriteID>("SpriteID")
        .Field<&GameWorldImageSwitcher::_targetImage>("_targetImage");
}
void GameWorldImageSwitcher::SwitchByGameModeSkin(const GameWorldSkin& skin) { SwitchSprite(*this, _targetImage, SpriteID, skin); }
void GameWorldSpriteRendererSwitcher::Describe(TypeBuilder<GameWorldSpriteRendererSwitcher>& type) {
    type.Base<AGameWorldElementSwitcher>()
        .Field<&GameWorldSpriteRendererSwitcher::SpriteID>("SpriteID")
        .Field<&GameWorldSpriteRendererSwitcher::_targetRenderer>("_targetRenderer");
}
void GameWorldSpriteRendererSwitcher::SwitchByGameModeSkin(const GameWorldSkin& skin) {
    SwitchSprite(*this, _targetRenderer, SpriteID, skin);
}
void GameWorldSpriteSwitcher::Describe(TypeBuilder<GameWorldSpriteSwitcher>& type) {
    type.Base<AGameWorldElementSwitcher>()
        .Field<&GameWorldSpriteSwitcher::SpriteID>("SpriteID")
        .Field<&GameWorldSpriteSwitcher::_targetImage>("_targetImage");
}
void GameWorldSpriteSwitcher::SwitchByGameModeSkin(const GameWorldSkin& skin) { SwitchSprite(*this, _targetImage, SpriteID, skin); }

void GameWorldTransformSwitcher::Describe(TypeBuilder<GameWorldTransformSwitcher>& type) {
    type.Base<AGameWorldElementSwitcher>().Field<&GameWorldTransformSwitcher::transformID>("transformID");
}
void GameWorldTransformSwitcher::SwitchByGameModeSkin(const GameWorldSkin& skin) {
    GameWorldSkin::TransformSnapshot snapshot;
    if (skin.GameWorldTransformSnapshotTryGet(transformID, snapshot)) snapshot.ApplyTo(GetTransform());
}

void GameModeTemplateInstancer::Describe(TypeBuilder<GameModeTemplateInstancer>& type) {
    type.Base<Component>().Field<&GameModeTemplateInstancer::templateID>("templateID");
}
void GameModeTemplateInstancer::OnWake() {
    const auto* progress = AGame::Service<GameProgressManager>();
    const GameWorldSkin* skin = progress ? progress->CurrentWorldSkin() : nullptr;
    GameWorldSkin::Template found;
    if (!skin || !skin->GameWorldTemplateTryGet(templateID, found) || !found) return;
    TransformExtensions::DestroyChildren(GetTransform());
    Instantiate(found, Ref(&GetTransform()))->GetTransform().SetLocalPosition(Vec3(0));
}

}  // namespace Kelmar::Definitions::World::Skin
