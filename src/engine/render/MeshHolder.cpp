#include "engine/render/MeshHolder.h"

#include "engine/core/Type.h"

namespace Engine {

void MeshHolder::Describe(TypeBuilder<MeshHolder>& type) { type.Base<Component>().Field<&MeshHolder::_Mesh>("_Mesh"); }

void MeshHolder::SetMesh(Ref<Engine::Mesh> mesh) {
    _Mesh = mesh;
    _isOwn = false;
}

Mesh& MeshHolder::OwnMesh() {
    if (!_isOwn || !_Mesh) {
        const Ref<Engine::Mesh> shared = _Mesh;
        _Mesh = shared ? Engine::Mesh::MakeCopy(*shared) : Engine::Mesh::Make(Name());
        _isOwn = true;
    }
    return *_Mesh;
}

}  // namespace Engine
