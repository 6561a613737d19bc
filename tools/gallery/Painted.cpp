#include "tools/gallery/Painted.h"

#include "engine/render/Renderer.h"
#include "engine/render/Shader.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

void Painted::Describe(TypeBuilder<Painted>& type) {
    type.Base<Component>().Field<&Painted::_Property>("_Property").Field<&Painted::_Value>("_Value");
}

void Painted::OnStart() {
    Renderer* renderer = Get<Renderer>();
    PropertyBlock block = renderer->PropertyOverrides();
    block.Set(Shader::Property(_Property), _Value);
    renderer->SetPropertyOverrides(block);
}
