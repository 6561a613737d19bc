#pragma once
#include "engine/scene/Component.h"
#include "framework/sequencing/tutorials/TutorialStep.h"

namespace Orvik::Tutorials::CompletionFlags {
class TutorialFlag;
}
namespace Orvik::View {
class ABaseViewBehaviour;
}
namespace Kelmar {
class EnemyCharacterController;
}
namespace Kelmar::Characters::Hero {
class HeroCharacterController;
}
namespace Kelmar::Events {
struct EventLevelFailed;
}

namespace Kelmar::Tutorials {

// Shows one view while the hero is aiming but not at an enemy, and another view at the enemy that he aims at. Each view starts a
// tutorial when it is shown.
class AimViews : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AimViews>& type);

protected:
    void OnWake() override;
    void OnLateFrame() override;

private:
    void OnLevelFailed(const Events::EventLevelFailed&);
    static EnemyCharacterController* AimedEnemy(const Characters::Hero::HeroCharacterController& hero);

    Engine::Ref<Orvik::View::ABaseViewBehaviour> _searchingView, _aimedEnemyView;
    Engine::Ref<Orvik::Tutorials::CompletionFlags::TutorialFlag> _completionFlag;
};

// Lets the hero shoot, as if the player had tapped on the level.
class ShootAction : public Orvik::Tutorials::ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<ShootAction>& type) { type.Base<ATutorialAction>(); }
    void Execute() override;
};

}  // namespace Kelmar::Tutorials
