#pragma once
#include "engine/scene/Component.h"

namespace Kelmar::Quests {
class KelmarQuestManager;
}

// Opens the quests window on a game in which some missions are done. Stands beside the window manager.
class Missions : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Missions>& type);

protected:
    void OnStart() override;

private:
    Engine::Routine Open();

    Engine::Ref<Kelmar::Quests::KelmarQuestManager> _Quests;
};
