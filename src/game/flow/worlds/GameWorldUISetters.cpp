#include "game/flow/worlds/GameWorldUISetters.h"

#include "engine/scene/Instantiate.h"
#include "engine/text/Label.h"
#include "engine/ui/Image.h"
#include "framework/core/SceneExtensions.h"
#include "game/flow/GameWorldSkin.h"

using namespace Engine;

namespace Kelmar::Definitions::World::Skin::GameWorldUISetters {

void GameWorldUIElementSetter::Describe(TypeBuilder<GameWorldUIElementSetter>& type) { type.Base<Component>(); }

void GameWorldImageColorSetter::Describe(TypeBuilder<GameWorldImageColorSetter>& type) {
    type.Base<GameWorldUIElementSetter>()
        .Field<&GameWorldImageColorSetter::colorID>("colorID")
        .Field<&GameWorldImageColorSetter::targetImage>("targetImage");
}
void GameWorldImageColorSetter::SetWorld(const GameWorldSkin& worldSkin) {
    Color color;
    if (targetImage && worldSkin.GameWorldColorTryGet(colorID, color)) targetImage->SetColor(color);
}

void GameWorldImageSetter::Describe(TypeBuilder<GameWorldImageSetter>& type) {
    type.Base<GameWorldUIElementSetter>()
        .Field<&GameWorldImageSetter::spriteID>("spriteID")
        .Field<&GameWorldImageSetter::targetImage>("targetImage");
}
void GameWorldImageSetter::SetWorld(const GameWorldSkin& worldSkin) {
    Ref<Sprite> sprite;
    if (targetImage && worldSkin.GameWorldSpriteTryGet(spriteID, sprite)) targetImage->SetSprite(sprite);
}

void GameWorldTextColorSetter::Describe(TypeBuilder<GameWorldTextColorSetter>& type) {
    type.Base<GameWorldUIElementSetter>().Field<&GameWorldTextColorSetter::colorID>("colorID").Field<&GameWorldTextColorSetter::targetText>(
        "targetText");
}
void GameWorldTextColorSetter::SetWorld(const GameWorldSkin& worldSkin) {
    Color color;
    if (targetText && worldSkin.GameWorldColorTryGet(colorID, color)) targetText->SetColor(color);
}

void GameWorldTextSetter::Describe(TypeBuilder<GameWorldTextSetter>& type) {
    type.Base<GameWorldUIElementSetter>().Field<&GameWorldTextSetter::worldNameText>("worldNameText");
}
void GameWorldTextSetter::SetWorld(const GameWorldSkin& worldSkin) {
    if (worldNameText) worldNameText->SetText(worldSkin.NameLocalized().ToText());
}

void GameWorldTemplateSetter::Describe(TypeBuilder<GameWorldTemplateSetter>& type) {
    type.Base<GameWorldUIElementSetter>().Field<&GameWorldTemplateSetter::templateID>("templateID");
}
void GameWorldTemplateSetter::SetWorld(const GameWorldSkin& worldSkin) {
    GameWorldSkin::Template found;
    if (!worldSkin.GameWorldTemplateTryGet(templateID, found) || !found) return;
    Orvik::Core::ExtensionMethods::TransformExtensions::DestroyChildren(GetTransform());
    Instantiate(found, &GetTransform());
}

void GameWorldMultiSetter::Describe(TypeBuilder<GameWorldMultiSetter>& type) {
    type.Base<GameWorldUIElementSetter>().Field<&GameWorldMultiSetter::setters>("setters");
}
void GameWorldMultiSetter::SetWorld(const GameWorldSkin& worldSkin) {
    for (const Ref<GameWorldUIElementSetter>& setter : setters)
        if (setter && setter.Get() != this) setter->SetWorld(worldSkin);
}

}  // namespace Kelmar::Definitions::World::Skin::GameWorldUISetters
