#include "game/items/galleries/WeaponThumbnailDisplay.h"

#include "engine/ui/Image.h"
#include "game/items/visuals/ItemThumbnails.h"

using namespace Engine;

namespace Kelmar::Items::Weapons::View {

void AWeaponThumbnailDisplay::ShowThumbnail(const RefTarget& owner, Ref<WeaponDefinition> weapon,
                                            Ref<WeaponSkins::WeaponSkinDefinition> skin) {
    auto* provider = Orvik::Core::AGame::Service<Rendering::WeaponThumbnailProvider>();
    const int requestId = ++_latestRequestId;
    const Rendering::ThumbnailCallback onThumbnailReady(&owner, [this, requestId](Ref<Texture> texture) {
        if (requestId == _latestRequestId) SetTexture(texture);
    });
    if (provider && provider->GetThumbnail(weapon, skin, onThumbnailReady)) return;

    // Hide the placeholder while the thumbnail is being rendered.
    SetTexture({});
    const bool isBeingRendered = provider && weapon && skin;
    if (_Placeholder && isBeingRendered) _Placeholder->SetActive(false);
}
void AWeaponThumbnailDisplay::SetTexture(Ref<Texture> texture) {
    if (_Placeholder) _Placeholder->SetActive(!texture);
    _Image->SetEnabled(static_cast<bool>(texture));
    if (texture) _Image->SetTexture(texture);
}

}  // namespace Kelmar::Items::Weapons::View
