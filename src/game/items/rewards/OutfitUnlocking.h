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

// Progress towards the next outfit after each level: first the values of unlockProgressFirst, then those of unlockProgressRepeated in a
// loop. At 1, an outfit is offered.
class OutfitUnlockProgress {
public:
    static void Describe(Engine::TypeBuilder<OutfitUnlockProgress>& type);
    float GetUnlockProgressByLevelIndex(int levelIndex) const;

private:
    std::vector<float> unlockProgressFirst = {0.25f, 0.45f, 0.55f, 0.65f, 0.75f, 0.85f, 1};
    std::vector<float> unlockProgressRepeated = {0.1f, 0.2f, 0.3f, 0.4f, 0.5f, 0.6f, 0.7f, 0.8f, 1};
};

// Service that offers the player an outfit after some levels, one of those that have been offered least often.
class OutfitUnlockingManager : public Orvik::Core::AServiceManager<OutfitUnlockingManager> {
public:
    static void Describe(Engine::TypeBuilder<OutfitUnlockingManager>& type);
    float GetUnlockProgressByLevelIndex(int levelIndex) const { return outfitUnlockProgress.GetUnlockProgressByLevelIndex(levelIndex); }
    bool IsEligibleForOutfitUnlock(int completedLevelIndex) const;
    bool ShouldOfferOutfit(int completedLevelIndex) const;  // also if an earlier level earned it, but the player left before it was offered
    static Items::Outfits::OutfitItem* TryChooseOutfitToUnlock();  // null if no outfit is available
    // Calls resultCallback once: with true when the window closes, or with false at once if no outfit is offered.
    void OfferUnlockNewOutfitUnlockIfApplicable(const Windows::Contexts::ILevelContext::Identifier& levelIdentifier,
                                                Engine::Callback<void(bool)> resultCallback);
    void TestDisplay() const;  // opens the window with a random outfit, for development

protected:
    void OnWake() override;

private:
    void OnLevelSkipped(const Events::EventLevelSkipped& evt);

    OutfitUnlockProgress outfitUnlockProgress;
    Engine::Ref<Orvik::View::Window::WindowDefinition> newOutfitWindowDefinition;
};

}  // namespace Kelmar
