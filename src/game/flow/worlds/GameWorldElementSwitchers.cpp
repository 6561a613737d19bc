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
    if (!TrySwitchByCurrentWorldSkin() || _BehaviourType != SwitcherBehaviourType::SwitchOnce) return;
    AGame::RequiredService<GameplayManager>().SignalNewLevelLoaded.RemoveListener({this, &AGameWorldElementSwitcher::OnNewLevelLoaded});
}
bool AGameWorldElementSwitcher::TrySwitchByCurrentWorldSkin() {
    const GameWorldSkin* skin = GetCurrentWorldSkin();
    if (skin) SwitchByGameModeSkin(*skin);
    return skin != nullptr;
}
GameWorldSkin* AGameWorldElementSwitcher::GetCurrentWorldSkin() {
    const auto* manager = AGame::Service<GameplayManager>();
    const auto* level = manager ? manager->CurrentLevelInstance() : nullptr;
    const LevelType* type = level && level->LevelInstanceSO() ? level->LevelInstanceSO()->Type.get() : nullptr;
    LevelType::SkinReference* levelSkin = nullptr;
    if (type && type->TryGetWorldSkinOverride(levelSkin)) return levelSkin ? levelSkin->Current().Get() : nullptr;
    const auto* progress = AGame::Service<GameProgressManager>();
    return progress ? progress->CurrentWorldSkin() : nullptr;
}

namespace {

// Instantiates the template below the parent. If the instance has a switcher, that applies the skin, too.
SceneObject& InstantiateWithSkin(const GameWorldSkin::Template& source, Transform& parent, const GameWorldSkin& skin) {
    SceneObject& instance = *Instantiate(source, Ref(&parent));
    if (auto* switcher = instance.Get<AGameWorldElementSwitcher>()) switcher->SwitchByGameModeSkin(skin);
    return instance;
}
void MirrorAtRandom(Transform& transform) {
    transform.SetLocalScale({Math::Sign(LevelSectionProvider::LevelGenerationRNG().NextFloat() - 0.5f), 1, 1});
}
// The x position at which a template covers -5 to 0: 0, or -5 if it is mirrored.
float PositionXFor(float scaleX) { return scaleX * 2.5f - 2.5f; }

}  // namespace

void GameWorldTemplateSwitcher::Describe(TypeBuilder<GameWorldTemplateSwitcher>& type) {
    type.Base<AGameWorldElementSwitcher>()
        .Field<&GameWorldTemplateSwitcher::TemplateID>("TemplateID")
        .Field<&GameWorldTemplateSwitcher::baseTemplateID>("baseTemplateID")
        .Field<&GameWorldTemplateSwitcher::randomFlip>("randomFlip")
        .Field<&GameWorldTemplateSwitcher::BgPropID>("BgPropID")
        .Field<&GameWorldTemplateSwitcher::bgPropChance>("bgPropChance");
}
void GameWorldTemplateSwitcher::RemoveScenery() const {  // except waypoints and hitboxes
    TransformExtensions::Excluded kept;
    for (Transform& child : GetTransform().Children())
        if (child.GetSceneObject().Tag() == "Waypoint" || child.Get<Hitbox>()) kept.push_back(&child.GetSceneObject());
    TransformExtensions::DestroyChildrenImmediate(GetTransform(), kept);
}
void GameWorldTemplateSwitcher::SwitchByGameModeSkin(const GameWorldSkin& skin) {
    constexpr float BaseY = -12;
    constexpr Vec3 PropPosition(-2.5f, 0, -7.25f);
    GameWorldSkin::Template main, base, prop;
    if (!TemplateID || !skin.GameWorldTemplateTryGet(TemplateID, main)) return;
    RemoveScenery();
    if (!main) return;
    if (baseTemplateID) skin.GameWorldTemplateTryGet(baseTemplateID, base);
    if (BgPropID && bgPropChance >= LevelSectionProvider::LevelGenerationRNG().NextFloat()) skin.GameWorldTemplateTryGet(BgPropID, prop);

    SceneObject& instance = InstantiateWithSkin(main, GetTransform(), skin);
    Transform& mainTransform = instance.GetTransform();
    if (!instance.Get<AGameWorldElementSwitcher>()) {
        for (const Transform& child : mainTransform.Children())
            if (auto* switcher = child.Get<AGameWorldElementSwitcher>()) switcher->SwitchByGameModeSkin(skin);
    }
    if (randomFlip) MirrorAtRandom(mainTransform);
    mainTransform.SetLocalPosition({PositionXFor(mainTransform.LocalScale().x), 0, 0});

    if (base) {
        Transform& baseTransform = InstantiateWithSkin(base, mainTransform, skin).GetTransform();
        if (randomFlip) MirrorAtRandom(baseTransform);
        baseTransform.SetLocalPosition({PositionXFor(baseTransform.LocalScale().x), BaseY, 0});
    }
    if (prop) {
        Transform& propTransform = InstantiateWithSkin(prop, mainTransform, skin).GetTransform();
        if (propTransform.GetSceneObject().Tag() == "NoFlip") {  // it shows text, which must not be mirrored
            propTransform.SetLocalScale(mainTransform.LocalScale());
            if (randomFlip) propTransform.SetRotation(Math::FromEuler({0, 180, 0}));
        } else if (randomFlip) {
            MirrorAtRandom(propTransform);
        }
        propTransform.SetLocalPosition(PropPosition);
    }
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

template <class T> void ShowSprite(const Component& switcher, Ref<T>& target, Ref<GameWorldSpriteID> id, const GameWorldSkin& skin) {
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
void GameWorldImageSwitcher::SwitchByGameModeSkin(const GameWorldSkin& skin) { ShowSprite(*this, _targetImage, SpriteID, skin); }
void GameWorldSpriteRendererSwitcher::Describe(TypeBuilder<GameWorldSpriteRendererSwitcher>& type) {
    type.Base<AGameWorldElementSwitcher>()
        .Field<&GameWorldSpriteRendererSwitcher::SpriteID>("SpriteID")
        .Field<&GameWorldSpriteRendererSwitcher::_targetRenderer>("_targetRenderer");
}
void GameWorldSpriteRendererSwitcher::SwitchByGameModeSkin(const GameWorldSkin& skin) {
    ShowSprite(*this, _targetRenderer, SpriteID, skin);
}
void GameWorldSpriteSwitcher::Describe(TypeBuilder<GameWorldSpriteSwitcher>& type) {
    type.Base<AGameWorldElementSwitcher>()
        .Field<&GameWorldSpriteSwitcher::SpriteID>("SpriteID")
        .Field<&GameWorldSpriteSwitcher::_targetImage>("_targetImage");
}
void GameWorldSpriteSwitcher::SwitchByGameModeSkin(const GameWorldSkin& skin) { ShowSprite(*this, _targetImage, SpriteID, skin); }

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
