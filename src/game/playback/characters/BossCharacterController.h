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

// An enemy with hit points: he flinches at each hit until they are used up, then blast after blast ends the fight. He wears the next
// boss outfit that nobody has beaten yet.
class BossCharacterController : public EnemyCharacterController {
public:
    static void Describe(Engine::TypeBuilder<BossCharacterController>& type);

    bool IsBoss() const override { return true; }
    int StartingHP() const { return startingHP; }
    int CurrentHP() const { return _currentHP; }
    Items::Outfits::OutfitItem* Outfit() const { return _outfit.Get(); }
    void Die() override;
    void FinishedDying();                               // the last blast is over
    static Items::Outfits::OutfitItem* SelectOutfit();  // none: there is no boss outfit at all

    Engine::Signal<> SignalHPChanged;

protected:
    void OnStart() override;
    bool ApplyDamage(const ProjectileHitInfo& hitInfo, bool isHeadshot) override;

private:
    void SetCurrentHP(int hp);
    Engine::Routine Flinch();

    int startingHP = 50;
    Engine::Ref<Items::Outfits::ABaseOutfitDisplay> _OutfitDisplay;  // none: he keeps the authored look
    Engine::Ref<Engine::Animator> animator;

    int _currentHP = 50;
    Engine::Ref<Items::Outfits::OutfitItem> _outfit;
};

}  // namespace Kelmar
