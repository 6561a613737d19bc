#include "engine/render/MeshHolder.h"

#include "engine/core/TypeBuilder.h"

namespace Engine {

void MeshHolder::Describe(TypeBuilder<MeshHolder>& type) { type.Base<Component>().Field<&MeshHolder::_Mesh>("_Mesh"); }

void MeshHolder::SetMesh(Ref<Engine::Mesh> mesh) {
    _Mesh = mesh;
    _shared = {};
    _isOwn = false;
}

Mesh& MeshHolder::OwnMesh() {
    if (!_isOwn || !_Mesh) {
        _shared = _Mesh;
        _Mesh = _shared ? Engine::Mesh::MakeCopy(*_shared) : Engine::Mesh::Make(Name());
        _isOwn = true;
    }
    return *_Mesh;
}

}  // namespace Engine
