#include "engine/render/MeshHolder.h"

#include "engine/core/TypeBuilder.h"

namespace Engine {

void MeshHolder::Describe(TypeBuilder<MeshHolder>& type) { type.Base<Component>().Field<&MeshHolder::_Mesh>("_Mesh"); }

void MeshHolder::SetMesh(Ref<Engine::Mesh> mesh) {
    _Mesh = mesh;
    _sharedMesh = {};
    _hasUniqueMesh = false;
}

Mesh& MeshHolder::MakeMeshUnique() {
    if (_hasUniqueMesh && _Mesh) return *_Mesh;
    _sharedMesh = _Mesh;
    _Mesh = _sharedMesh ? Engine::Mesh::MakeCopy(*_sharedMesh) : Engine::Mesh::Make(Name());
    _hasUniqueMesh = true;
    return *_Mesh;
}

}  // namespace Engine
