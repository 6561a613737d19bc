#include "framework/data/SyncObjectPosition.h"

#include "engine/scene/Transform.h"

using namespace Engine;

namespace Orvik::Utils {

void SyncObjectPosition::Describe(TypeBuilder<SyncObjectPosition>& type) {
    type.Base<Component>().Field<&SyncObjectPosition::TargetTransform>("TargetTransform");
}
void SyncObjectPosition::SyncNow() {
    if (TargetTransform) GetTransform().SetPosition(TargetTransform->Position());
}
void SyncObjectPosition::OnLateFrame() {
    if (TargetTransform && TargetTransform->HasChanged()) SyncNow();
}

}  // namespace Orvik::Utils
