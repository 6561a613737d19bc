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

// Defines the progress towards the next outfit after each level. The first levels use the values of unlockProgressFirst. All
// later levels repeat the values of unlockProgressRepeated in a cycle. An outfit is offered when the progress reaches 1.
class OutfitUnlockProgress {
public:
    static void Describe(Engine::TypeBuilder<OutfitUnlockProgress>& type);
    float GetUnlockProgressByLevelIndex(int levelIndex) const;

private:
    std::vector<float> unlockProgressFirst = {0.25f, 0.45f, 0.55f, 0.65f, 0.75f, 0.85f, 1};
    std::vector<float> unlockProgressRepeated = {0.1f, 0.2f, 0.3f, 0.4f, 0.5f, 0.6f, 0.7f, 0.8f, 1};
};

// The service that offers the player a new outfit after some levels.
class OutfitUnlockingManager : public Orvik::Core::AServiceManager<OutfitUnlockingManager> {
public:
    static void Describe(Engine::TypeBuilder<OutfitUnlockingManager>& type);
    float GetUnlockProgressByLevelIndex(int levelIndex) const { return outfitUnlockProgress.GetUnlockProgressByLevelIndex(levelIndex); }
    bool IsEligibleForOutfitUnlock(int completedLevelIndex) const;
    // Returns true if the player has earned an outfit that was not offered yet.
    bool ShouldOfferOutfit(int completedLevelIndex) const;
    static Items::Outfits::OutfitItem* TryChooseOutfitToUnlock();  // returns null if no outfit can be unlocked
    // Opens the window with a new outfit if the player has earned one. Calls resultCallback(true) when the window closes. If no window
    // opens, calls resultCallback(false) immediately.
    void OfferUnlockNewOutfitUnlockIfApplicable(const Windows::Contexts::ILevelContext::Identifier& levelIdentifier,
                                                Engine::Callback<void(bool)> resultCallback);
    void TestDisplay() const;  // for development: opens the window with a random outfit

protected:
    void OnWake() override;

private:
    void OnLevelSkipped(const Events::EventLevelSkipped& event);

    OutfitUnlockProgress outfitUnlockProgress;
    Engine::Ref<Orvik::View::Window::WindowDefinition> newOutfitWindowDefinition;
};

}  // namespace Kelmar
