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

// Shows one view while the hero aims at nobody, and another one around the enemy that he aims at. Tutorials start with these views and wait
// for them. If the player fails the first level, the flag `learned` is cleared, so that the tutorial is repeated.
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

class ShootAction : public Orvik::Tutorials::ATutorialAction {  // has the same effect as a tap on the level
public:
    static void Describe(Engine::TypeBuilder<ShootAction>& type) { type.Base<ATutorialAction>(); }
    void Execute() override;
};

}  // namespace Kelmar::Tutorials
