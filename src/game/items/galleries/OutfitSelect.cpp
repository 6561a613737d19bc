#include "game/items/galleries/OutfitSelect.h"

using namespace Engine;

namespace Kelmar::View {

void ItemSelect::OutfitSelect::OutfitItemDisplay::Describe(TypeBuilder<OutfitItemDisplay>& type) {
    type.Base<AItemDisplay>().Field<&OutfitItemDisplay::_OutfitViews>("_OutfitViews");
}
void ItemSelect::OutfitSelect::OutfitItemDisplay::Apply(OutfitItem& outfit) {
    for (const Ref<Items::Outfits::OutfitDisplay>& figure : _OutfitViews) figure->LinkItem(&outfit);
}

void OutfitSelect::OutfitSelectPage::Describe(TypeBuilder<OutfitSelectPage>& type) {
    type.Base<AItemSelectPage>().Field<&OutfitSelectPage::outfitDisplays>("outfitDisplays");
}
void OutfitSelect::OutfitSelectPage::Initialize(const PageData& pageData) {
    for (std::size_t i = 0; i < outfitDisplays.size(); ++i)
        outfitDisplays[i]->LinkItem(i < pageData.Items.size() ? pageData.Items[i] : nullptr);
}

}  // namespace Kelmar::View
