#pragma once
#include "engine/core/Signal.h"
#include "engine/scene/Component.h"

namespace Orvik::Utils {
class PooledObjects;
}

namespace Kelmar {
class AOneShotFxBehaviour;

struct SpawnedFxInstanceRecord {
    Engine::Ref<Orvik::Utils::PooledObjects> Pool;
    Engine::Ref<AOneShotFxBehaviour> Instance;
    bool operator==(const SpawnedFxInstanceRecord&) const = default;
};

// Stands on the template of an effect that plays once whenever it is taken out of its pool, and then asks to be taken back.
class AOneShotFxBehaviour : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AOneShotFxBehaviour>& type);
    void Initialize(const SpawnedFxInstanceRecord& record);  // and plays; texts and colours are set after it

    Engine::Signal<SpawnedFxInstanceRecord> SignalRequestDespawn;

protected:
    virtual void Play() = 0;
    void RequestDespawn() { SignalRequestDespawn.Dispatch(_record); }

private:
    SpawnedFxInstanceRecord _record;
};

}  // namespace Kelmar
