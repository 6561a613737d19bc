#include "game/items/galleries/OutfitSelect.h"

#include "game/playback/render/LiveOffscreenRenderer.h"

using namespace Engine;

namespace Kelmar::View {

void ItemSelect::OutfitSelect::OutfitItemDisplay::Describe(TypeBuilder<OutfitItemDisplay>& type) {
    type.Base<AItemDisplay>()
        .Field<&OutfitItemDisplay::_OutfitViews>("_OutfitViews")
        .Field<&OutfitItemDisplay::_characterRenderer>("picture")
        .Field<&OutfitItemDisplay::_unlockHintText>("way")
        .Field<&OutfitItemDisplay::_termLevels>("termLevels")
        .Field<&OutfitItemDisplay::_termBoss>("termBoss")
        .Field<&OutfitItemDisplay::_termBundle>("termBundle")
        .Field<&OutfitItemDisplay::_termComic>("termComic");
}
const LocalizedString& ItemSelect::OutfitSelect::OutfitItemDisplay::UnlockHint(const OutfitItem& outfit) const {
    switch (outfit.Definition().UnlockType()) {
        case Items::Outfits::OutfitUnlockType::BossFight:
            return outfit.BossBeaten() ? _termLevels : _termBoss;
        case Items::Outfits::OutfitUnlockType::PackBundle:
            return _termBundle;
        case Items::Outfits::OutfitUnlockType::StoryEvent:
            return _termComic;
        default:
            return _termLevels;
    }
}
void ItemSelect::OutfitSelect::OutfitItemDisplay::Apply(OutfitItem& outfit) {
    for (const Ref<Items::Outfits::OutfitDisplay>& character : _OutfitViews) character->LinkItem(&outfit);
    if (_characterRenderer) _characterRenderer->Refresh();
    if (_unlockHintText) _unlockHintText->SetTerm(UnlockHint(outfit).Term);
}

void OutfitSelect::OutfitSelectPage::Describe(TypeBuilder<OutfitSelectPage>& type) {
    type.Base<AItemSelectPage>().Field<&OutfitSelectPage::outfitDisplays>("outfitDisplays");
}
void OutfitSelect::OutfitSelectPage::Initialize(const PageData& pageData) {
    for (std::size_t i = 0; i < outfitDisplays.size(); ++i)
        outfitDisplays[i]->LinkItem(i < pageData.Items.size() ? pageData.Items[i] : nullptr);
}

}  // namespace Kelmar::View
