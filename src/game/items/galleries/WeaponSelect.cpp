#include "game/items/galleries/WeaponSelect.h"

#include "engine/motion/Animator.h"

using namespace Engine;

namespace Kelmar::View::ItemSelect::WeaponSelect {

void WeaponDisplay::Describe(TypeBuilder<WeaponDisplay>& type) {
    type.Base<AItemDisplay>().Field<&WeaponDisplay::_WeaponDisplay>("_WeaponDisplay");
}

void WeaponSelectShelf::Describe(TypeBuilder<WeaponSelectShelf>& type) {
    type.Base<ParentViewBehaviour>().Field<&WeaponSelectShelf::weaponDisplays>("weaponDisplays");
}
void WeaponSelectShelf::Initialize(const AItemSelectPage<WeaponItem>::PageData& pageData, int startIndex, int& numItems) {
    numItems = GetCapacity();
    auto itemIndex = static_cast<std::size_t>(startIndex);
    for (const Ref<WeaponDisplay>& cell : weaponDisplays) {
        const bool isCellUsed = itemIndex < pageData.Items.size();
        cell->LinkItem(isCellUsed ? pageData.Items[itemIndex] : nullptr);
        ++itemIndex;
    }
}

void WeaponSelectPage::Describe(TypeBuilder<WeaponSelectPage>& type) {
    type.Base<AItemSelectPage>().Field<&WeaponSelectPage::shelves>("shelves");
}
int WeaponSelectPage::GetCapacity() const {
    int cellCount = 0;
    for (const Ref<WeaponSelectShelf>& shelf : shelves) cellCount += shelf->GetCapacity();
    return cellCount;
}
void WeaponSelectPage::Initialize(const PageData& pageData) {
    int startIndex = 0;
    for (const Ref<WeaponSelectShelf>& shelf : shelves) {
        int shelfCapacity = 0;
        shelf->Initialize(pageData, startIndex, shelfCapacity);
        startIndex += shelfCapacity;
    }
}

void WeaponSelectView::Describe(TypeBuilder<WeaponSelectView>& type) {
    type.Base<AItemSelectView>()
        .Field<&WeaponSelectView::animator>("animator")
        .Callable<&WeaponSelectView::FlipGun>("FlipGun")
        .Callable<&WeaponSelectView::ResetFlip>("ResetFlip");
}
void WeaponSelectView::FlipGun() {
    constexpr int FlipTrigger = Animator::Hash("Flip");
    animator->SetTrigger(FlipTrigger);
}

}  // namespace Kelmar::View::ItemSelect::WeaponSelect
