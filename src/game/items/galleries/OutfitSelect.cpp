#include "game/items/galleries/OutfitSelect.h"

#include "game/playback/render/LiveOffscreenRenderer.h"

using namespace Engine;

namespace Kelmar::View {

void ItemSelect::OutfitSelect::OutfitItemDisplay::Describe(TypeBuilder<OutfitItemDisplay>& type) {
    type.Base<AItemDisplay>()
        .Field<&OutfitItemDisplay::_OutfitViews>("_OutfitViews")
        .Field<&OutfitItemDisplay::_characterRenderer>("picture")
        .Field<&OutfitItemDisplay::_unlockHintText>("way")
        .Field<&OutfitItemDisplay::_levelsHint>("termLevels")
        .Field<&OutfitItemDisplay::_bossHint>("termBoss")
        .Field<&OutfitItemDisplay::_bundleHint>("termBundle")
        .Field<&OutfitItemDisplay::_comicHint>("termComic")
        .Field<&OutfitItemDisplay::_bundleSymbol>("bundleSymbol");
}
const LocalizedString& ItemSelect::OutfitSelect::OutfitItemDisplay::UnlockHint(const OutfitItem& outfit) const {
    switch (outfit.Definition().UnlockType()) {
        case Items::Outfits::OutfitUnlockType::BossFight:
            // After the player has beaten the boss, the outfit can be offered as a reward for completed levels.
            return outfit.BossBeaten() ? _levelsHint : _bossHint;
        case Items::Outfits::OutfitUnlockType::PackBundle:
            return _bundleHint;
        case Items::Outfits::OutfitUnlockType::StoryEvent:
            return _comicHint;
        default:
            return _levelsHint;
    }
}
void ItemSelect::OutfitSelect::OutfitItemDisplay::Apply(OutfitItem& outfit) {
    for (const Ref<Items::Outfits::OutfitDisplay>& character : _OutfitViews) character->LinkItem(&outfit);
    if (_characterRenderer) _characterRenderer->Refresh();
    if (_unlockHintText) _unlockHintText->SetTerm(UnlockHint(outfit).Term);
    if (_bundleSymbol) _bundleSymbol->SetActive(outfit.Definition().UnlockType() == Items::Outfits::OutfitUnlockType::PackBundle);
}

void OutfitSelect::OutfitSelectPage::Describe(TypeBuilder<OutfitSelectPage>& type) {
    type.Base<AItemSelectPage>().Field<&OutfitSelectPage::outfitDisplays>("outfitDisplays");
}
void OutfitSelect::OutfitSelectPage::Initialize(const PageData& pageData) {
    for (std::size_t i = 0; i < outfitDisplays.size(); ++i) {
        const bool isCellUsed = i < pageData.Items.size();
        outfitDisplays[i]->LinkItem(isCellUsed ? pageData.Items[i] : nullptr);
    }
}

}  // namespace Kelmar::View
