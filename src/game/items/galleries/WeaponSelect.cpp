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
    auto next = static_cast<std::size_t>(startIndex);
    for (const Ref<WeaponDisplay>& cell : weaponDisplays) {
        cell->LinkItem(next < pageData.Items.size() ? pageData.Items[next] : nullptr);
        ++next;
    }
}

void WeaponSelectPage::Describe(TypeBuilder<WeaponSelectPage>& type) {
    type.Base<AItemSelectPage>().Field<&WeaponSelectPage::shelves>("shelves");
}
int WeaponSelectPage::GetCapacity() const {
    int cells = 0;
    for (const Ref<WeaponSelectShelf>& shelf : shelves) cells += shelf->GetCapacity();
    return cells;
}
void WeaponSelectPage::Initialize(const PageData& pageData) {
    int startIndex = 0, count = 0;
    for (const Ref<WeaponSelectShelf>& shelf : shelves) {
        shelf->Initialize(pageData, startIndex, count);
        startIndex += count;
    }
}

void WeaponSelectView::Describe(TypeBuilder<WeaponSelectView>& type) {
    type.Base<AItemSelectView>()
        .Field<&WeaponSelectView::animator>("animator")
        .Callable<&WeaponSelectView::FlipGun>("FlipGun")
        .Callable<&WeaponSelectView::ResetFlip>("ResetFlip");
}
void WeaponSelectView::FlipGun() {
    constexpr int FLIP = Animator::Hash("Flip");
    animator->SetTrigger(FLIP);
}

}  // namespace Kelmar::View::ItemSelect::WeaponSelect
