#pragma once
#include "engine/content/AuthoredEvent.h"
#include "engine/scene/Component.h"

// When the scene starts, calls the functions that the scene file lists in `_Calls`.
class AtStart : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AtStart>& type);

protected:
    void OnStart() override { _Calls.Invoke(); }

private:
    Engine::AuthoredEvent<> _Calls;
};
