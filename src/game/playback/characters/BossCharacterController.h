#pragma once
#include "game/playback/characters/EnemyCharacterController.h"

namespace Engine {
class Animator;
}
namespace Kelmar::Items::Outfits {
class ABaseOutfitDisplay;
class OutfitItem;
}  // namespace Kelmar::Items::Outfits

namespace Kelmar {

// An enemy with hit points. He flinches at each hit that he survives.
class BossCharacterController : public EnemyCharacterController {
public:
    static void Describe(Engine::TypeBuilder<BossCharacterController>& type);

    bool IsBoss() const override { return true; }
    int StartingHP() const { return startingHP; }
    int CurrentHP() const { return _currentHP; }
    Items::Outfits::OutfitItem* Outfit() const { return _outfit.Get(); }
    void Die() override;
    void FinishedDying();  // called when the effects of the boss's death are over
    // Returns the boss outfit with the lowest BossPriority() that the player has not beaten yet, or a random boss outfit if he has beaten
    // all. Returns null if there are no boss outfits.
    static Items::Outfits::OutfitItem* SelectOutfit();

    Engine::Signal<> SignalHPChanged;

protected:
    void OnStart() override;
    bool ApplyDamage(const ProjectileHitInfo& hitInfo, bool isHeadshot) override;

private:
    void SetCurrentHP(int hp);
    Engine::Routine Flinch();

    int startingHP = 50;
    Engine::Ref<Items::Outfits::ABaseOutfitDisplay> _OutfitDisplay;  // optional; shows the boss's outfit
    Engine::Ref<Engine::Animator> animator;

    int _currentHP = 50;
    Engine::Ref<Items::Outfits::OutfitItem> _outfit;
};

}  // namespace Kelmar
