#pragma once
#include "engine/render/Mesh.h"
#include "engine/scene/Component.h"

namespace Engine {

// Holds the mesh that the MeshRenderer of the same object draws.
class MeshHolder : public Component {
public:
    static void Describe(TypeBuilder<MeshHolder>& type);

    Ref<Engine::Mesh> Mesh() const { return _Mesh; }
    void SetMesh(Ref<Engine::Mesh> mesh);
    // Gives this object its own copy of the mesh, or an empty mesh if there is none. Later calls return the same mesh until SetMesh() is
    // called.
    Engine::Mesh& MakeMeshUnique();
    Ref<Engine::Mesh> SharedMesh() const { return _hasUniqueMesh ? _sharedMesh : _Mesh; }  // the original mesh, never the copy

private:
    StrongRef<Engine::Mesh> _Mesh, _sharedMesh;
    bool _hasUniqueMesh = false;
};

}  // namespace Engine
