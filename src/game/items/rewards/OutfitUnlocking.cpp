#include "game/items/rewards/OutfitUnlocking.h"

#include "engine/core/Random.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/data/RandomHelper.h"
#include "framework/saving/game/SaveData.h"
#include "framework/saving/game/WorldProgressSO.h"
#include "framework/view/window/WindowManager.h"
#include "game/flow/LevelIdentifiers.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/items/kinds/OutfitDefinition.h"

using namespace Engine;
using Kelmar::Data::SaveData;
using Kelmar::Items::Outfits::OutfitItem;
using Kelmar::Windows::Results::NewOutfitResult;
using Orvik::Core::AGame;

namespace Kelmar {

void OutfitUnlockProgress::Describe(TypeBuilder<OutfitUnlockProgress>& type) {
    type.Field<&OutfitUnlockProgress::unlockProgressFirst>("unlockProgressFirst")
        .Field<&OutfitUnlockProgress::unlockProgressRepeated>("unlockProgressRepeated");
}
float OutfitUnlockProgress::GetUnlockProgressByLevelIndex(int levelIndex) const {
    if (levelIndex < 0) return 0;
    const auto index = static_cast<std::size_t>(levelIndex), first = unlockProgressFirst.size();
    if (index < first) return unlockProgressFirst[index];
    return unlockProgressRepeated.empty() ? 0 : unlockProgressRepeated[(index - first) % unlockProgressRepeated.size()];
}

void OutfitUnlockingManager::Describe(TypeBuilder<OutfitUnlockingManager>& type) {
    type.Base<AServiceManager>()
        .Field<&OutfitUnlockingManager::outfitUnlockProgress>("outfitUnlockProgress")
        .Field<&OutfitUnlockingManager::newOutfitWindowDefinition>("newOutfitWindowDefinition");
}
void OutfitUnlockingManager::OnWake() {
    AServiceManager::OnWake();
    KelmarGame::EventAggregator().Register<Events::EventLevelSkipped>({this, &OutfitUnlockingManager::OnLevelSkipped});
}
// Skipping a level forfeits its outfit. Otherwise it would be offered after the next level, with a progress bar that is almost empty again.
void OutfitUnlockingManager::OnLevelSkipped(const Events::EventLevelSkipped& evt) {
    const int level = evt.RunData->LevelNumber - 1;
    if (IsEligibleForOutfitUnlock(level)) SaveData::WorldProgress().SetLastOutfitUnlockedLevel(level);
}
bool OutfitUnlockingManager::IsEligibleForOutfitUnlock(int completedLevelIndex) const {
    return SaveData::WorldProgress().LastOutfitUnlockedLevel() < completedLevelIndex &&
           GetUnlockProgressByLevelIndex(completedLevelIndex) >= 1;
}
bool OutfitUnlockingManager::ShouldOfferOutfit(int completedLevelIndex) const {
    for (int level = completedLevelIndex; level > SaveData::WorldProgress().LastOutfitUnlockedLevel(); --level)
        if (IsEligibleForOutfitUnlock(level)) return true;
    return false;
}
OutfitItem* OutfitUnlockingManager::TryChooseOutfitToUnlock() {
    std::vector<OutfitItem*> leastOffered;
    for (OutfitItem* outfit : Items::_Common::ItemsCache<OutfitItem>::GetAllItems()) {
        if (!outfit->IsAvailableForUnlock()) continue;
        if (!leastOffered.empty() && outfit->TimesOffered() > leastOffered.front()->TimesOffered()) continue;
        if (!leastOffered.empty() && outfit->TimesOffered() < leastOffered.front()->TimesOffered()) leastOffered.clear();
        leastOffered.push_back(outfit);
    }
    return leastOffered.empty() ? nullptr : Orvik::Utils::RandomHelper::RandomItem(leastOffered);
}
void OutfitUnlockingManager::OfferUnlockNewOutfitUnlockIfApplicable(const Windows::Contexts::ILevelContext::Identifier& levelIdentifier,
                                                                    Callback<void(bool)> resultCallback) {
    const auto* level = dynamic_cast<const Level::Identification::LevelIdentifierDefault*>(levelIdentifier.get());
    const bool isDue = level && ShouldOfferOutfit(level->LevelIndex());
    OutfitItem* outfit = isDue ? TryChooseOutfitToUnlock() : nullptr;
    // An outfit that becomes available later waits until the progress bar is full again.
    if (isDue && !outfit) SaveData::WorldProgress().SetLastOutfitUnlockedLevel(level->LevelIndex());
    auto* windows = KelmarGame::WindowMgr();
    if (!outfit || !windows) return resultCallback(false);

    const auto context = std::make_shared<Windows::Contexts::NewOutfitContext>(levelIdentifier, *outfit);
    const auto window = windows->OpenWindowOnRoot(newOutfitWindowDefinition, Value(context));
    if (!window) return resultCallback(false);

    window->AddOnClosing([resultCallback, index = level->LevelIndex()](auto&, const Orvik::View::Window::WindowReturnData& returned) {
        SaveData::WorldProgress().SetLastOutfitUnlockedLevel(index);  // only now: if the game ends earlier, the outfit is offered again
        const auto* result = returned.Result.As<NewOutfitResult>();
        const auto* gameplay = AGame::Service<Gameplay::GameplayManager>();
        if (result && gameplay)
            KelmarGame::EventAggregator().Trigger(Events::EventNewOutfitResult{
                .RunData = gameplay->CurrentRun(), .OfferedOutfit = result->OfferedOutfit, .OutfitClaimed = result->OutfitClaimed});
        resultCallback(true);
    });
}
void OutfitUnlockingManager::TestDisplay() const {
    const std::vector<OutfitItem*> outfits = Items::_Common::ItemsCache<OutfitItem>::GetAllItems();
    auto* windows = KelmarGame::WindowMgr();
    if (outfits.empty() || !windows) return;
    const auto level = std::make_shared<Level::Identification::LevelIdentifierDefault>(1, 1);
    OutfitItem& outfit = *outfits[static_cast<std::size_t>(GlobalRandom().Range(0, static_cast<int>(outfits.size())))];
    windows->OpenWindowOnRoot(newOutfitWindowDefinition, Value(std::make_shared<Windows::Contexts::NewOutfitContext>(level, outfit)));
}

}  // namespace Kelmar
