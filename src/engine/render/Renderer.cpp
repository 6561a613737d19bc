#include "engine/render/Renderer.h"

#include "engine/core/Math.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/Graphics.h"
#include "engine/render/MeshHolder.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine {

void Renderer::Describe(TypeBuilder<Renderer>& type) {
    type.Base<Component>()
        .Field<&Renderer::_Materials>("_Materials")
        .Field<&Renderer::_SortingOrder>("_SortingOrder")
        .Field<&Renderer::_CastsShadows>("_CastsShadows");
}

void Renderer::OnEnable() { Graphics::Add(*this); }
void Renderer::OnDisable() { Graphics::Remove(*this); }
int Renderer::Layer() const { return GetSceneObject().Layer(); }

Ref<Material> Renderer::Material() const { return _Materials.empty() ? Held<Engine::Material>() : _Materials.front(); }

void Renderer::SetMaterial(Ref<Engine::Material> material) {
    if (_Materials.empty()) _Materials.emplace_back();
    _Materials.front() = material;
    _hasOwnMaterial = false;
}

Material& Renderer::OwnMaterial() {
    if (_hasOwnMaterial && Material()) return *_Materials.front();
    const Ref<Engine::Material> shared = Material();
    SetMaterial(shared ? Engine::Material::Make(*shared) : Engine::Material::Make(Ref<Shader>()));
    _hasOwnMaterial = true;
    return *_Materials.front();
}

std::vector<Ref<Material>> Renderer::Materials() const { return {_Materials.begin(), _Materials.end()}; }

void Renderer::SetMaterials(std::vector<Ref<Engine::Material>> materials) {
    _Materials.assign(materials.begin(), materials.end());
    _hasOwnMaterial = false;
}

Bounds BoundsAt(const Bounds& local, const Mat4& place) {
    const Vec3 middle = Vec3(place * Vec4(local.Center(), 1)), half = local.Size() * 0.5f;
    const Vec3 reach = glm::abs(Vec3(place[0])) * half.x + glm::abs(Vec3(place[1])) * half.y + glm::abs(Vec3(place[2])) * half.z;
    return {middle - reach, middle + reach};
}

void MeshRenderer::Describe(TypeBuilder<MeshRenderer>& type) { type.Base<Renderer>(); }

const Mesh* MeshRenderer::ShownMesh() const {
    if (!_holder) _holder = Get<MeshHolder>();
    return _holder ? _holder->Mesh().Get() : nullptr;
}

Bounds MeshRenderer::WorldBounds() const {
    const Mesh* mesh = ShownMesh();
    return BoundsAt(mesh ? mesh->LocalBounds() : Bounds(), GetTransform().LocalToWorld());
}

void MeshRenderer::Collect(const Camera&, DrawList& into) {
    const Mesh* mesh = ShownMesh();
    if (!mesh) return;
    const Mat4& place = GetTransform().LocalToWorld();
    const Vec3 middle = Vec3(place * Vec4(mesh->LocalBounds().Center(), 1));
    const float squaredScale = std::max(
        {glm::dot(Vec3(place[0]), Vec3(place[0])), glm::dot(Vec3(place[1]), Vec3(place[1])), glm::dot(Vec3(place[2]), Vec3(place[2]))});
    if (!into.View().Sees(middle, squaredScale * mesh->Reach() * mesh->Reach())) return;
    MeshDraw how{.Block = &Block(),
                 .Place = &place,
                 .SortingOrder = _SortingOrder,
                 .Depth = into.View().Depth(middle),
                 .CastsShadows = _CastsShadows != ShadowCasting::Off};
    for (int part = 0; part < mesh->PartCount(); ++part) {
        how.Look = MaterialOf(part);
        into.Add(*mesh, part, how);
    }
}

}  // namespace Engine
