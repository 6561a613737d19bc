#pragma once
#include <vector>

#include "framework/core/ServiceBases.h"
#include "game/flow/manager/LevelContexts.h"

namespace Kelmar::Items::Outfits {
class OutfitDefinition;
class OutfitItem;
}  // namespace Kelmar::Items::Outfits
namespace Kelmar::Events {
struct EventLevelSkipped;
}
namespace Orvik::View::Window {
class WindowDefinition;
}

namespace Kelmar::Windows::Contexts {

class NewOutfitContext : public ILevelContext {
public:
    NewOutfitContext(Identifier levelIdentifier, Items::Outfits::OutfitItem& offeredOutfit)
        : OfferedOutfit(offeredOutfit), _levelIdentifier(std::move(levelIdentifier)) {}
    const Identifier& LevelIdentifier() const override { return _levelIdentifier; }
    Items::Outfits::OutfitItem& OfferedOutfit;

private:
    Identifier _levelIdentifier;
};

}  // namespace Kelmar::Windows::Contexts
namespace Kelmar::Windows::Results {

struct NewOutfitResult {
    Engine::Ref<Items::Outfits::OutfitDefinition> OfferedOutfit;
    bool OutfitClaimed = false;
};

}  // namespace Kelmar::Windows::Results

namespace Kelmar {

// How near the next outfit is after each level: first one row of values, then another over and over. At 1 one is due.
class OutfitUnlockProgress {
public:
    static void Describe(Engine::TypeBuilder<OutfitUnlockProgress>& type);
    float GetUnlockProgressByLevelIndex(int levelIndex) const;

private:
    std::vector<float> unlockProgressFirst = {0.25f, 0.45f, 0.55f, 0.65f, 0.75f, 0.85f, 1};
    std::vector<float> unlockProgressRepeated = {0.1f, 0.2f, 0.3f, 0.4f, 0.5f, 0.6f, 0.7f, 0.8f, 1};
};

// After some levels the player is offered an outfit: one of those that were offered least. A service.
class OutfitUnlockingManager : public Orvik::Core::AServiceManager<OutfitUnlockingManager> {
public:
    static void Describe(Engine::TypeBuilder<OutfitUnlockingManager>& type);
    float GetUnlockProgressByLevelIndex(int levelIndex) const { return outfitUnlockProgress.GetUnlockProgressByLevelIndex(levelIndex); }
    bool IsEligibleForOutfitUnlock(int completedLevelIndex) const;
    bool IsOutfitDue(int completedLevelIndex) const;  // also since an earlier level: the player may have left before it was offered
    static Items::Outfits::OutfitItem* TryChooseOutfitToUnlock();  // none: the player has them all
    // Answers once: true when the window closes, false at once when there is nothing to offer.
    void OfferUnlockNewOutfitUnlockIfApplicable(const Windows::Contexts::ILevelContext::Identifier& levelIdentifier,
                                                Engine::Callback<void(bool)> resultCallback);
    void TestDisplay() const;  // for whoever works on the window: any outfit, at any time

protected:
    void OnWake() override;

private:
    void OnLevelSkipped(const Events::EventLevelSkipped& evt);

    OutfitUnlockProgress outfitUnlockProgress;
    Engine::Ref<Orvik::View::Window::WindowDefinition> newOutfitWindowDefinition;
};

}  // namespace Kelmar
