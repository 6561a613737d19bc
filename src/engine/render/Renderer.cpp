#include "engine/render/Renderer.h"

#include "engine/core/Math.h"
#include "engine/core/TypeBuilder.h"
#include "engine/platform/Device.h"
#include "engine/render/Graphics.h"
#include "engine/render/MeshHolder.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine {

void Renderer::Describe(TypeBuilder<Renderer>& type) {
    type.Base<Component>()
        .Field<&Renderer::_Materials>("_Materials")
        .Field<&Renderer::_SortingOrder>("_SortingOrder")
        .Field<&Renderer::_CastsShadows>("_CastsShadows")
        .Field<&Renderer::_hasHalo>("_HasHalo");
}

void Renderer::OnEnable() { Graphics::Add(*this); }
void Renderer::OnDisable() { Graphics::Remove(*this); }
int Renderer::Layer() const { return GetSceneObject().Layer(); }

Ref<Material> Renderer::Material() const { return _Materials.empty() ? StrongRef<Engine::Material>() : _Materials.front(); }

void Renderer::SetMaterial(Ref<Engine::Material> material) {
    if (_Materials.empty()) _Materials.emplace_back();
    _Materials.front() = material;
    _hasUniqueMaterial = false;
}

Material& Renderer::MakeMaterialUnique() {
    if (_hasUniqueMaterial && Material()) return *_Materials.front();
    const Ref<Engine::Material> shared = Material();
    SetMaterial(shared ? Engine::Material::Make(*shared) : Engine::Material::Make(Ref<Shader>()));
    _hasUniqueMaterial = true;
    return *_Materials.front();
}

std::vector<Ref<Material>> Renderer::Materials() const { return {_Materials.begin(), _Materials.end()}; }

void Renderer::SetMaterials(std::vector<Ref<Engine::Material>> materials) {
    _Materials.assign(materials.begin(), materials.end());
    _hasUniqueMaterial = false;
}

Bounds TransformedBounds(const Bounds& local, const Mat4& toWorld) {
    const Vec3 center = Vec3(toWorld * Vec4(local.Center(), 1)), localHalfSize = local.Size() * 0.5f;
    const Vec3 xAxis(toWorld[0]), yAxis(toWorld[1]), zAxis(toWorld[2]);
    const Vec3 halfSize = glm::abs(xAxis) * localHalfSize.x + glm::abs(yAxis) * localHalfSize.y + glm::abs(zAxis) * localHalfSize.z;
    return {center - halfSize, center + halfSize};
}

// Returns the height of one unit of an object at `center`, as a fraction of the screen's height. If the camera draws to a texture, such as
// the picture on a card, each pixel of the texture counts as one pixel of the screen.
static float UnitHeightOnScreen(const ViewPoint& view, const Mat4& toWorld, Vec3 center) {
    const Mat4 rows = glm::transpose(view.ViewProjection);
    const float clipSpaceHeight = 2, clipSpaceScale = std::max(glm::dot(rows[3], Vec4(center, 1)), 1e-3f);
    const float heightInView = glm::length(Vec3(rows[1])) * std::sqrt(MaxSquaredScale(toWorld)) / (clipSpaceScale * clipSpaceHeight);
    return heightInView * view.ViewportSize.y / static_cast<float>(std::max(Screen().Height, 1));
}

void Renderer::AddMesh(DrawList& list, const Mesh& normalMesh, const Mat4& toWorld, Vec3 center, std::span<const Mat4> boneMatrices) const {
    MeshDraw draw{.PropertyOverrides = &PropertyOverrides(),
                  .LocalToWorld = &toWorld,
                  .BoneMatrices = boneMatrices,
                  .SortingOrder = _SortingOrder,
                  .Depth = list.View().Depth(center),
                  .CastsShadows = _CastsShadows != ShadowCasting::Off,
                  .IsFigure = _hasHalo || _CastsShadows != ShadowCasting::Off,  // scenery has no halo and casts no shadows
                  .HasHalo = _hasHalo && !_isHaloHidden,
                  .HaloRim = _haloRim};

    // Large shapes need more corners to look round, for example those of the figures in adverts and comics.
    constexpr float closeUpUnitHeight = 0.15f;
    const bool isCloseUp = UnitHeightOnScreen(list.View(), toWorld, center) > closeUpUnitHeight;
    const Mesh& mesh = isCloseUp ? normalMesh.CloseUp() : normalMesh;
    for (int part = 0; part < mesh.PartCount(); ++part) {
        draw.Material = MaterialOf(part);
        list.Add(mesh, part, draw);
    }
}

void MeshRenderer::Describe(TypeBuilder<MeshRenderer>& type) { type.Base<Renderer>(); }

const Mesh* MeshRenderer::FindMesh() const {
    if (!_holder) _holder = Get<MeshHolder>();
    return _holder ? _holder->Mesh().Get() : nullptr;
}

Bounds MeshRenderer::WorldBounds() const {
    const Mesh* mesh = FindMesh();
    return TransformedBounds(mesh ? mesh->LocalBounds() : Bounds(), GetTransform().LocalToWorld());
}

void MeshRenderer::AddToDrawList(const Camera&, DrawList& list) {
    const Mesh* mesh = FindMesh();
    if (!mesh) return;

    const Mat4& toWorld = GetTransform().LocalToWorld();
    if (!list.View().IsBoxVisible(mesh->LocalBounds(), toWorld)) return;

    const Vec3 center = Vec3(toWorld * Vec4(mesh->LocalBounds().Center(), 1));
    AddMesh(list, *mesh, toWorld, center);
}

}  // namespace Engine
