#pragma once
#include "engine/core/Callback.h"

namespace Engine {
class RawImage;
class SceneObject;
class Texture;
}  // namespace Engine
namespace Kelmar::Items::Weapons {
class WeaponDefinition;
namespace WeaponSkins {
class WeaponSkinDefinition;
}
}  // namespace Kelmar::Items::Weapons

namespace Kelmar::Items::Weapons::View {

// What displays of weapons have in common: an image with a weapon in a skin, and a placeholder where none is to come.
class WeaponPicture {
protected:
    void Show(const Engine::Living& owner, Engine::Ref<WeaponDefinition> weapon, Engine::Ref<WeaponSkins::WeaponSkinDefinition> skin);
    void SetTexture(Engine::Ref<Engine::Texture> texture);

    Engine::Ref<Engine::RawImage> _Image;
    Engine::Ref<Engine::SceneObject> _Placeholder;

private:
    int _request = 0;  // the picture of an earlier one that comes late is not shown
};

}  // namespace Kelmar::Items::Weapons::View
