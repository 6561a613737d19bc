#include "framework/ui/skins/GameFactorySwitchers.h"

#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Image.h"
#include "framework/ui/skins/GameFactorySkin.h"

using namespace Engine;

namespace Orvik::GameFactory::Skin::Switchers {

void AGameFactorySwitcher::Describe(TypeBuilder<AGameFactorySwitcher>& type) { type.Base<Component>(); }
void AGameFactorySwitcher::OnWake() { SwitchByGameFactorySkin(GameFactorySettings::CurrentSkin()); }

void GameFactoryColorSwitcher::SwitchByGameFactorySkin(Ref<GameFactorySkin> skin) {
    Color color;
    if (!TryGetValue(skin, color)) return;
    if (Graphic* graphic = Get<Graphic>()) graphic->SetColor(color);
    if (SpriteRenderer* renderer = Get<SpriteRenderer>()) renderer->SetColor(color);
}
Component* GameFactoryColorSwitcher::Target() const {
    if (Graphic* graphic = Get<Graphic>()) return graphic;
    return Get<SpriteRenderer>();
}

void GameFactorySpriteSwitcher::SwitchByGameFactorySkin(Ref<GameFactorySkin> skin) {
    Ref<Sprite> sprite;
    if (!TryGetValue(skin, sprite)) return;
    if (Image* image = Get<Image>()) image->SetSprite(sprite);
    if (SpriteRenderer* renderer = TargetSpriteRenderer()) renderer->SetSprite(sprite);
}
Component* GameFactorySpriteSwitcher::Target() {
    if (Image* image = Get<Image>()) return image;
    return TargetSpriteRenderer();
}
SpriteRenderer* GameFactorySpriteSwitcher::TargetSpriteRenderer() {
    if (!_targetSpriteRenderer) _targetSpriteRenderer = Get<SpriteRenderer>();
    return _targetSpriteRenderer.Get();
}

void GameFactoryLocalizeTermSwitcher::SwitchByGameFactorySkin(Ref<GameFactorySkin> skin) {
    Localize* localize = Get<Localize>();
    if (skin && _Reference && localize) localize->SetTerm(_Reference->Current().Term);
}

void GameFactoryTemplateSwitcher::SwitchByGameFactorySkin(Ref<GameFactorySkin> skin) {
    Ref<SceneObject> original;
    if (!TryGetValue(skin, original)) return;
    for (Transform& child : GetTransform().Children()) Destroy(&child.GetSceneObject());
    SceneObject* copy = Instantiate(original, &GetTransform());
    copy->GetTransform().SetLocalPosition(Vec3(0));
}
bool GameFactoryTemplateSwitcher::HasMoreChildren() const { return GetTransform().ChildCount() > 1; }

void GameFactoryRectTransformSwitcher::SwitchByGameFactorySkin(Ref<GameFactorySkin> skin) {
    DataStructures::RectTransformSnapshot snapshot;
    RectTransform* rectangle = RectTransform::From(&GetTransform());
    if (rectangle && TryGetValue(skin, snapshot)) snapshot.ApplyTo(*rectangle);
}

void GameFactoryTransformSwitcher::SwitchByGameFactorySkin(Ref<GameFactorySkin> skin) {
    DataStructures::TransformSnapshot snapshot;
    if (TryGetValue(skin, snapshot)) snapshot.ApplyTo(GetTransform());
}

}  // namespace Orvik::GameFactory::Skin::Switchers
