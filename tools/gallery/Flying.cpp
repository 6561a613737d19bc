#include "tools/gallery/Flying.h"

#include "engine/core/Time.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

using namespace Engine;

void Flying::Describe(TypeBuilder<Flying>& type) {
    type.Base<Component>().Field<&Flying::_Velocity>("_Velocity").Field<&Flying::_Acceleration>("_Acceleration");
}

void Flying::OnFrame() {
    _Velocity += _Acceleration * Time::Delta();
    GetTransform().SetPosition(GetTransform().Position() + _Velocity * Time::Delta());
}
