#pragma once
#include "engine/scene/Component.h"

namespace Engine {
class Transform;
}

namespace Orvik::Utils {

// Copies the position of TargetTransform if TargetTransform->HasChanged() returns true.
class SyncObjectPosition : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SyncObjectPosition>& type);
    void SyncNow();

protected:
    void OnLateFrame() override;

private:
    Engine::Ref<Engine::Transform> TargetTransform;
};

}  // namespace Orvik::Utils
