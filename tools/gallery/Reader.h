#pragma once
#include "engine/scene/Component.h"

namespace Kelmar::Comics {
class ComicsManager;
}

// Unlocks all comic pages and opens the comics window. This component must be on the same object as the WindowManager.
class Reader : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<Reader>& type);

protected:
    void OnStart() override;

private:
    Engine::Routine Read();

    Engine::Ref<Kelmar::Comics::ComicsManager> _Comics;
};
