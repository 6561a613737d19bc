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

// Makes views of what the hero aims at, so that lessons can start and wait with them: one is shown while his laser looks for somebody,
// the other, which stays around him, while it lies on an enemy who can still be shot. Who loses the first level is taught again.
class AimViews : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AimViews>& type);

protected:
    void OnWake() override;
    void OnLateFrame() override;

private:
    void OnLevelFailed(const Events::EventLevelFailed&);
    static EnemyCharacterController* AimedEnemy(const Characters::Hero::HeroCharacterController& hero);

    Engine::Ref<Orvik::View::ABaseViewBehaviour> _Searching, _Found;
    Engine::Ref<Orvik::Tutorials::CompletionFlags::TutorialFlag> _learned;
};

class ShootAction : public Orvik::Tutorials::ATutorialAction {  // as a tap on the level
public:
    static void Describe(Engine::TypeBuilder<ShootAction>& type) { type.Base<ATutorialAction>(); }
    void Execute() override;
};

}  // namespace Kelmar::Tutorials
