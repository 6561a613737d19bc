#pragma once
#include "engine/scene/Component.h"

namespace Kelmar::Comics {
class ComicsManager;
}

// Opens the comics window on a game in which every page has been unlocked. Stands beside the window manager.
class Reader : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Reader>& type);

protected:
    void OnStart() override;

private:
    Engine::Routine Read();

    Engine::Ref<Kelmar::Comics::ComicsManager> _Comics;
};
