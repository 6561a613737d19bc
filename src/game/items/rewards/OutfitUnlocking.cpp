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
using Orvik::View::Window::WindowManager;

namespace Kelmar {

void OutfitUnlockProgress::Describe(TypeBuilder<OutfitUnlockProgress>& type) {
    type.Field<&OutfitUnlockProgress::unlockProgressFirst>("unlockProgressFirst")
        .Field<&OutfitUnlockProgress::unlockProgressRepeated>("unlockProgressRepeated");
}
float OutfitUnlockProgress::GetUnlockProgressByLevelIndex(int levelIndex) const {
    if (levelIndex < 0) return 0;
    const auto index = static_cast<std::size_t>(levelIndex);
    if (index < unlockProgressFirst.size()) return unlockProgressFirst[index];
    if (unlockProgressRepeated.empty()) return 0;
    const std::size_t repeatedIndex = (index - unlockProgressFirst.size()) % unlockProgressRepeated.size();
    return unlockProgressRepeated[repeatedIndex];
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
// If the player skips a level, the outfit for this level is skipped too.
void OutfitUnlockingManager::OnLevelSkipped(const Events::EventLevelSkipped& event) {
    const int levelIndex = event.RunData->LevelNumber - 1;
    if (IsEligibleForOutfitUnlock(levelIndex)) SaveData::WorldProgress().SetLastOutfitUnlockedLevel(levelIndex);
}
bool OutfitUnlockingManager::IsEligibleForOutfitUnlock(int completedLevelIndex) const {
    return SaveData::WorldProgress().LastOutfitUnlockedLevel() < completedLevelIndex &&
           GetUnlockProgressByLevelIndex(completedLevelIndex) >= 1;
}
bool OutfitUnlockingManager::ShouldOfferOutfit(int completedLevelIndex) const {
    for (int levelIndex = completedLevelIndex; levelIndex > SaveData::WorldProgress().LastOutfitUnlockedLevel(); --levelIndex)
        if (IsEligibleForOutfitUnlock(levelIndex)) return true;
    return false;
}
OutfitItem* OutfitUnlockingManager::TryChooseOutfitToUnlock() {
    std::vector<OutfitItem*> outfits = Items::_Common::ItemsCache<OutfitItem>::GetAllItems();
    std::erase_if(outfits, [](const OutfitItem* outfit) { return !outfit->IsAvailableForUnlock(); });
    if (outfits.empty()) return nullptr;

    // Choose one of the outfits that have been offered least often.
    const int minTimesOffered = std::ranges::min(outfits, {}, &OutfitItem::TimesOffered)->TimesOffered();
    std::erase_if(outfits, [&](const OutfitItem* outfit) { return outfit->TimesOffered() > minTimesOffered; });
    return Orvik::Utils::RandomHelper::RandomItem(outfits);
}
static WindowManager::WindowPtr OpenOutfitWindow(Ref<Orvik::View::Window::WindowDefinition> windowDefinition,
                                                 const Windows::Contexts::ILevelContext::Identifier& levelIdentifier, OutfitItem& outfit) {
    auto* windowManager = KelmarGame::WindowMgr();
    if (!windowManager) return {};
    const auto context = std::make_shared<Windows::Contexts::NewOutfitContext>(levelIdentifier, outfit);
    return windowManager->OpenWindowOnRoot(windowDefinition, Value(context));
}
static void ReportOutfitResult(const Orvik::View::Window::WindowReturnData& returnData) {
    const auto* result = returnData.Result.As<NewOutfitResult>();
    const auto* gameplayManager = AGame::Service<Gameplay::GameplayManager>();
    if (!result || !gameplayManager) return;
    const Events::EventNewOutfitResult event{
        .RunData = gameplayManager->CurrentRun(), .OfferedOutfit = result->OfferedOutfit, .OutfitClaimed = result->OutfitClaimed};
    KelmarGame::EventAggregator().Trigger(event);
}
void OutfitUnlockingManager::OfferUnlockNewOutfitUnlockIfApplicable(const Windows::Contexts::ILevelContext::Identifier& levelIdentifier,
                                                                    Callback<void(bool)> resultCallback) {
    const auto* level = dynamic_cast<const Level::Identification::LevelIdentifierDefault*>(levelIdentifier.get());
    if (!level || !ShouldOfferOutfit(level->LevelIndex())) {
        resultCallback(false);
        return;
    }
    const int levelIndex = level->LevelIndex();

    OutfitItem* outfit = TryChooseOutfitToUnlock();
    if (!outfit) {
        // No outfit can be offered, so the player has to wait until the progress bar is full again.
        SaveData::WorldProgress().SetLastOutfitUnlockedLevel(levelIndex);
        resultCallback(false);
        return;
    }

    const auto window = OpenOutfitWindow(newOutfitWindowDefinition, levelIdentifier, *outfit);
    if (!window) {
        resultCallback(false);
        return;
    }

    window->AddOnClosing([resultCallback, levelIndex](auto&, const Orvik::View::Window::WindowReturnData& returnData) {
        // Save the level when the window closes. If the player quits the game earlier, an outfit is offered again.
        SaveData::WorldProgress().SetLastOutfitUnlockedLevel(levelIndex);
        ReportOutfitResult(returnData);
        resultCallback(true);
    });
}
void OutfitUnlockingManager::TestDisplay() const {
    const std::vector<OutfitItem*> outfits = Items::_Common::ItemsCache<OutfitItem>::GetAllItems();
    if (outfits.empty()) return;

    // Open the window as if the player had just completed this level.
    constexpr int levelIndex = 1, worldIndex = 1;
    const auto level = std::make_shared<Level::Identification::LevelIdentifierDefault>(levelIndex, worldIndex);
    const int outfitIndex = GlobalRandom().Range(0, static_cast<int>(outfits.size()));
    OutfitItem& outfit = *outfits[static_cast<std::size_t>(outfitIndex)];
    OpenOutfitWindow(newOutfitWindowDefinition, level, outfit);
}

}  // namespace Kelmar
