#include "game/items/galleries/WeaponModularDisplay.h"

#include <algorithm>

#include "engine/text/Label.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "framework/ui/states/ToggleableBehaviour.h"
#include "game/meta/kit/widgets/ViewWidgets.h"

using namespace Engine;

namespace Kelmar::Items::Weapons::View {

void WeaponNameDisplayModule::Describe(TypeBuilder<WeaponNameDisplayModule>& type) {
    type.Base<AModularDisplayElement>().Field<&WeaponNameDisplayModule::nameText>("nameText");
}
void WeaponNameDisplayModule::OnLinkedDataChanged(const WeaponRef& weapon) {
    if (weapon) nameText->SetText(weapon->Definition().DisplayName().GetTranslation());
}

void WeaponStatsDisplayModule::Describe(TypeBuilder<WeaponStatsDisplayModule>& type) {
    type.Base<AModularDisplayElement>()
        .Field<&WeaponStatsDisplayModule::damageBar>("damageBar")
        .Field<&WeaponStatsDisplayModule::magazineBar>("magazineBar")
        .Field<&WeaponStatsDisplayModule::rateBar>("rateBar");
}
void WeaponStatsDisplayModule::OnLinkedDataChanged(const WeaponRef& weapon) {
    if (!weapon) return;
    damageBar->SetActiveCount(weapon->Definition().Damage());
    magazineBar->SetActiveCount(weapon->Definition().MagazineCapacity());
    rateBar->SetActiveCount(weapon->Definition().BulletsPerBurst());
}

void WeaponSkinSelectorDisplayModule::Describe(TypeBuilder<WeaponSkinSelectorDisplayModule>& type) {
    type.Base<AModularDisplayElement>()
        .Field<&WeaponSkinSelectorDisplayModule::_ButtonPrev>("_ButtonPrev")
        .Field<&WeaponSkinSelectorDisplayModule::_ButtonNext>("_ButtonNext")
        .Field<&WeaponSkinSelectorDisplayModule::_AvailableStateToggle>("_AvailableStateToggle");
}
void WeaponSkinSelectorDisplayModule::OnShow() {
    ListenWhileShown(_ButtonPrev->SignalClicked(), {this, &WeaponSkinSelectorDisplayModule::OnPreviousClicked});
    ListenWhileShown(_ButtonNext->SignalClicked(), {this, &WeaponSkinSelectorDisplayModule::OnNextClicked});
    AModularDisplayElement::OnShow();
}
void WeaponSkinSelectorDisplayModule::OnLinkedDataChanged(const WeaponRef& weapon) {
    LinkedWeapon = weapon;
    const bool isAvailable = weapon && weapon->OwnedSkins().size() > 1;
    _AvailableStateToggle->SetState(isAvailable);
    _ButtonPrev->SetInteractable(isAvailable);
    _ButtonNext->SetInteractable(isAvailable);
}
void WeaponSkinSelectorDisplayModule::OffsetSkinSelectionBy(int indexOffset) {
    if (!LinkedWeapon) return;
    const std::vector<WeaponItem::Skin> skins = LinkedWeapon->OwnedSkins();
    if (skins.empty()) return;

    // If the active skin is not in the list, use the index -1, so that the "next" button selects the first skin.
    const auto activeSkin = std::find(skins.begin(), skins.end(), LinkedWeapon->ActiveSkin());
    const int activeIndex = activeSkin == skins.end() ? -1 : static_cast<int>(activeSkin - skins.begin());
    const int count = static_cast<int>(skins.size());
    const int newIndex = (activeIndex + indexOffset + count) % count;
    LinkedWeapon->SetActiveSkin(skins[static_cast<std::size_t>(newIndex)]);
}

void AWeaponSkinModule::OnLinkedDataChanged(const WeaponRef& weapon) {
    if (LinkedItem) LinkedItem->SignalActiveSkinChanged().RemoveListener({this, &AWeaponSkinModule::Refresh});
    LinkedItem = weapon;
    if (LinkedItem) LinkedItem->SignalActiveSkinChanged().AddListener({this, &AWeaponSkinModule::Refresh});
    Refresh();
}
void WeaponThumbnailDisplayModule::Describe(TypeBuilder<WeaponThumbnailDisplayModule>& type) {
    type.Base<AWeaponSkinModule>()
        .Field<&WeaponThumbnailDisplayModule::_Image>("_Image")
        .Field<&WeaponThumbnailDisplayModule::_Placeholder>("_Placeholder");
}
void WeaponThumbnailDisplayModule::Refresh() {
    if (LinkedItem)
        ShowThumbnail(*this, &LinkedItem->Definition(), LinkedItem->ActiveSkin());
    else
        ShowThumbnail(*this, {}, {});
}

void ActiveWeaponSkinNameDisplayModule::Describe(TypeBuilder<ActiveWeaponSkinNameDisplayModule>& type) {
    type.Base<AWeaponSkinModule>().Field<&ActiveWeaponSkinNameDisplayModule::_NameDisplay>("_NameDisplay");
}
void ActiveWeaponSkinNameDisplayModule::Refresh() {
    if (LinkedItem) _NameDisplay->SetText(GetActiveSkinName(LinkedItem.Get()));
}
std::string ActiveWeaponSkinNameDisplayModule::GetActiveSkinName(const WeaponItem* weapon) {
    return weapon && weapon->ActiveSkin() ? weapon->ActiveSkin()->DisplayName().GetTranslation() : "None";
}

}  // namespace Kelmar::Items::Weapons::View
