#include "game/items/galleries/WeaponPicture.h"

#include "engine/ui/Image.h"
#include "game/items/visuals/ItemThumbnails.h"

using namespace Engine;

namespace Kelmar::Items::Weapons::View {

void WeaponPicture::ShowThumbnail(const RefTarget& owner, Ref<WeaponDefinition> weapon, Ref<WeaponSkins::WeaponSkinDefinition> skin) {
    auto* provider = Orvik::Core::AGame::Service<Rendering::WeaponThumbnailProvider>();
    const Rendering::ThumbnailReceiver receiver(&owner, [this, request = ++_latestRequestId](Ref<Texture> texture) {
        if (request == _latestRequestId) SetTexture(texture);
    });
    if (provider && provider->GetThumbnail(weapon, skin, receiver)) return;
    SetTexture({});
    const bool isBeingRendered = provider && weapon && skin;  // takes a few frames, in which the placeholder would only flash up
    if (_Placeholder && isBeingRendered) _Placeholder->SetActive(false);
}
void WeaponPicture::SetTexture(Ref<Texture> texture) {
    if (_Placeholder) _Placeholder->SetActive(!texture);
    _Image->SetEnabled(static_cast<bool>(texture));
    if (texture) _Image->SetTexture(texture);
}

}  // namespace Kelmar::Items::Weapons::View
