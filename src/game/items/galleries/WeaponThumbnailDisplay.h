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

// Base of displays that show the thumbnail of a weapon in one of its skins, or a placeholder if there is no thumbnail.
class AWeaponThumbnailDisplay {
protected:
    void ShowThumbnail(const Engine::RefTarget& owner, Engine::Ref<WeaponDefinition> weapon,
                       Engine::Ref<WeaponSkins::WeaponSkinDefinition> skin);
    void SetTexture(Engine::Ref<Engine::Texture> texture);

    Engine::Ref<Engine::RawImage> _Image;
    Engine::Ref<Engine::SceneObject> _Placeholder;

private:
    int _latestRequestId = 0;  // id of the latest request; the results of earlier requests are ignored
};

}  // namespace Kelmar::Items::Weapons::View
