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
    Engine::Mesh& MakeMeshUnique();  // the first call replaces Mesh by a copy that only this object uses
    Ref<Engine::Mesh> SharedMesh() const { return _hasUniqueMesh ? _sharedMesh : _Mesh; }  // the original of that copy

private:
    Held<Engine::Mesh> _Mesh, _sharedMesh;
    bool _hasUniqueMesh = false;
};

}  // namespace Engine
