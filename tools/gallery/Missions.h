#pragma once
#include "engine/scene/Component.h"

namespace Kelmar::Quests {
class KelmarQuestManager;
}

// Completes some quests and opens the quests window. This component must be on the same object as the WindowManager.
class Missions : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Missions>& type);

protected:
    void OnStart() override;

private:
    Engine::Routine Open();

    Engine::Ref<Kelmar::Quests::KelmarQuestManager> _Quests;
};
