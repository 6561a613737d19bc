#include "game/items/galleries/WeaponPicture.h"

#include "engine/ui/Image.h"
#include "game/items/visuals/ItemThumbnails.h"

using namespace Engine;

namespace Kelmar::Items::Weapons::View {

void WeaponPicture::Show(const Living& owner, Ref<WeaponDefinition> weapon, Ref<WeaponSkins::WeaponSkinDefinition> skin) {
    auto* provider = Orvik::Core::AGame::Service<Rendering::WeaponThumbnailProvider>();
    const Rendering::ThumbnailReceiver receiver(&owner, [this, request = ++_request](Ref<Texture> texture) {
        if (request == _request) SetTexture(texture);
    });
    if (provider && provider->GetThumbnail(weapon, skin, receiver)) return;
    SetTexture({});
    const bool isOnItsWay = provider && weapon && skin;  // a few frames: a stand-in would only flash
    if (_Placeholder && isOnItsWay) _Placeholder->SetActive(false);
}
void WeaponPicture::SetTexture(Ref<Texture> texture) {
    if (_Placeholder) _Placeholder->SetActive(!texture);
    _Image->SetEnabled(static_cast<bool>(texture));
    if (texture) _Image->SetTexture(texture);
}

}  // namespace Kelmar::Items::Weapons::View
