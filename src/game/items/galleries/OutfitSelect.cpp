#include "game/items/galleries/OutfitSelect.h"

#include "game/playback/render/LiveOffscreenRenderer.h"

using namespace Engine;

namespace Kelmar::View {

void ItemSelect::OutfitSelect::OutfitItemDisplay::Describe(TypeBuilder<OutfitItemDisplay>& type) {
    type.Base<AItemDisplay>()
        .Field<&OutfitItemDisplay::_OutfitViews>("_OutfitViews")
        .Field<&OutfitItemDisplay::_Picture>("_Picture")
        .Field<&OutfitItemDisplay::_Way>("_Way")
        .Field<&OutfitItemDisplay::_TermLevels>("_TermLevels")
        .Field<&OutfitItemDisplay::_TermBoss>("_TermBoss")
        .Field<&OutfitItemDisplay::_TermBundle>("_TermBundle")
        .Field<&OutfitItemDisplay::_TermComic>("_TermComic");
}
const LocalizedString& ItemSelect::OutfitSelect::OutfitItemDisplay::WayTo(const OutfitItem& outfit) const {
    switch (outfit.Definition().UnlockType()) {
        case Items::Outfits::OutfitUnlockType::BossFight:
            return outfit.BossBeaten() ? _TermLevels : _TermBoss;
        case Items::Outfits::OutfitUnlockType::PackBundle:
            return _TermBundle;
        case Items::Outfits::OutfitUnlockType::StoryEvent:
            return _TermComic;
        default:
            return _TermLevels;
    }
}
void ItemSelect::OutfitSelect::OutfitItemDisplay::Apply(OutfitItem& outfit) {
    for (const Ref<Items::Outfits::OutfitDisplay>& figure : _OutfitViews) figure->LinkItem(&outfit);
    if (_Picture) _Picture->Refresh();
    if (_Way) _Way->SetTerm(WayTo(outfit).Term);
}

void OutfitSelect::OutfitSelectPage::Describe(TypeBuilder<OutfitSelectPage>& type) {
    type.Base<AItemSelectPage>().Field<&OutfitSelectPage::outfitDisplays>("outfitDisplays");
}
void OutfitSelect::OutfitSelectPage::Initialize(const PageData& pageData) {
    for (std::size_t i = 0; i < outfitDisplays.size(); ++i)
        outfitDisplays[i]->LinkItem(i < pageData.Items.size() ? pageData.Items[i] : nullptr);
}

}  // namespace Kelmar::View
