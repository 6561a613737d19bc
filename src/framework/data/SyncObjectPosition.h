#pragma once
#include "engine/scene/Component.h"

namespace Engine {
class Transform;
}

namespace Orvik::Utils {

class SyncObjectPosition : public Engine::Component {  // stands where another transform stands
public:
    static void Describe(Engine::TypeBuilder<SyncObjectPosition>& type);
    void SyncNow();

protected:
    void OnLateFrame() override;

private:
    Engine::Ref<Engine::Transform> TargetTransform;
};

}  // namespace Orvik::Utils
