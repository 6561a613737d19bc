#pragma once
#include "engine/render/Mesh.h"
#include "engine/scene/Component.h"

namespace Engine {

class MeshHolder : public Component {  // "mesh filter": what the MeshRenderer beside it draws
public:
    static void Describe(TypeBuilder<MeshHolder>& type);

    Ref<Engine::Mesh> Mesh() const { return _Mesh; }
    void SetMesh(Ref<Engine::Mesh> mesh);
    Engine::Mesh& OwnMesh();                                                   // a copy from the first call on
    Ref<Engine::Mesh> SharedMesh() const { return _isOwn ? _shared : _Mesh; }  // what that copy was made of

private:
    Held<Engine::Mesh> _Mesh, _shared;
    bool _isOwn = false;
};

}  // namespace Engine
