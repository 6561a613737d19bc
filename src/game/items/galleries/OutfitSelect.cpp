#include "game/items/galleries/OutfitSelect.h"

#include "game/playback/render/LiveOffscreenRenderer.h"

using namespace Engine;

namespace Kelmar::View {

void ItemSelect::OutfitSelect::OutfitItemDisplay::Describe(TypeBuilder<OutfitItemDisplay>& type) {
    type.Base<AItemDisplay>().Field<&OutfitItemDisplay::_OutfitViews>("_OutfitViews").Field<&OutfitItemDisplay::_Picture>("_Picture");
}
void ItemSelect::OutfitSelect::OutfitItemDisplay::Apply(OutfitItem& outfit) {
    for (const Ref<Items::Outfits::OutfitDisplay>& figure : _OutfitViews) figure->LinkItem(&outfit);
    if (_Picture) _Picture->Refresh();
}

void OutfitSelect::OutfitSelectPage::Describe(TypeBuilder<OutfitSelectPage>& type) {
    type.Base<AItemSelectPage>().Field<&OutfitSelectPage::outfitDisplays>("outfitDisplays");
}
void OutfitSelect::OutfitSelectPage::Initialize(const PageData& pageData) {
    for (std::size_t i = 0; i < outfitDisplays.size(); ++i)
        outfitDisplays[i]->LinkItem(i < pageData.Items.size() ? pageData.Items[i] : nullptr);
}

}  // namespace Kelmar::View
