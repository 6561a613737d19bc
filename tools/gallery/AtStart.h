#pragma once
#include "engine/content/AuthoredEvent.h"
#include "engine/scene/Component.h"

// Invokes an authored event when the scene starts.
class AtStart : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AtStart>& type);

protected:
    void OnStart() override { _Calls.Invoke(); }

private:
    Engine::AuthoredEvent<> _Calls;
};
