#include "framework/ui/widgets/CanvasMeshRendering.h"

#include <algorithm>

#include "engine/core/ProcessState.h"
#include "engine/render/MeshHolder.h"
#include "engine/render/Shader.h"
#include "engine/render/SpriteShape.h"
#include "engine/render/Texture.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/CanvasMaterial.h"
#include "framework/core/SceneExtensions.h"

using namespace Engine;
using Orvik::Core::ExtensionMethods::SceneObjectExtensions;

namespace Orvik::CustomUI::CanvasMeshRendering {

// ---- ACanvasMeshProvider

namespace {

struct Triangle {
    int v1, v2, v3;
    float z;
};
// Buffers that all providers reuse, as only one mesh is added at a time.
struct MeshBuffers {
    Held<Mesh> TempMesh;
    std::vector<Vec3> Vertices;
    std::vector<Triangle> Triangles;
    std::array<Vec4, 5> Colors;  // the tint times each of the material's ColorSlots
    std::vector<MeshHolder*> Holders;
};
MeshBuffers& SharedBuffers() {
    static constinit ProcessState<MeshBuffers> buffers;
    return *buffers;
}

const int MatCap = Shader::Property("_MatCap"), MainTex = Shader::Property("_MainTex");
const std::array ColorSlots{Shader::Property("_Color"), Shader::Property("_Clr1"), Shader::Property("_Clr2"), Shader::Property("_Clr3"),
                            Shader::Property("_Clr4")};

}  // namespace

void ACanvasMeshProvider::Describe(TypeBuilder<ACanvasMeshProvider>& type) {
    type.Base<Component>().Field<&ACanvasMeshProvider::UVChannel>("UVChannel").Field<&ACanvasMeshProvider::InkWidth>("InkWidth");
}
Ref<Texture> ACanvasMeshProvider::GetMainTexture() const { return Material() ? Material()->TextureOf(MainTex) : Ref<Texture>(); }

void ACanvasMeshProvider::UpdateDrawColor(Engine::Color tint) {
    const Ref<Engine::Material> material = Material();
    for (std::size_t slot = 0; slot < ColorSlots.size(); ++slot) {
        const bool hasColor = material && material->Declares(ColorSlots[slot]);
        SharedBuffers().Colors[slot] = Vec4(tint) * (hasColor ? Vec4(material->ColorOf(ColorSlots[slot])) : Vec4(1));
    }
}

void ACanvasMeshProvider::AddMesh(VertexStream& vh, const Mesh& mesh, const Mat4& transformation, const Mat4& normalTransform) const {
    if (!mesh.HasValidIndices()) return;
    MeshBuffers& buffers = SharedBuffers();
    const int firstVertex = vh.Count();
    const std::vector<Vec2>& coordinates = mesh.TextureCoordinates(Math::Clamp(UVChannel, 0, 2));
    buffers.Vertices.clear();
    for (std::size_t i = 0; i < mesh.Positions().size(); ++i) {
        const Vec3 position = Vec3(transformation * Vec4(mesh.Positions()[i], 1));
        const Vec4 tangent = ItemOr(mesh.Tangents(), i, Vec4(1, 0, 0, 0));
        const auto colorSlot = static_cast<std::size_t>(Math::Clamp(tangent.w, 0.f, 4.f));  // Mesh.h describes what tangents hold
        const Vec4 vertexColor = Engine::Color(ItemOr(mesh.Colors(), i, Rgba8(Engine::Color(1, 1, 1))));
        buffers.Vertices.push_back(position);
        vh.Add({.Position = {position.x, position.y, 0},
                .Normal = Vec3(normalTransform * Vec4(ItemOr(mesh.Normals(), i, Vec3(0, 0, 1)), 0)),
                .Tangent = Vec4(glm::mat3(transformation) * Vec3(tangent), tangent.w),
                .Color = Engine::Color(vertexColor * buffers.Colors[colorSlot]),
                .UV = {Vec4(ItemOr(coordinates, i, Vec2(0)), 0, 0)}});
    }

    const int firstOutlineVertex = vh.Count();
    if (InkWidth > 0) AddOutlineVertices(vh, mesh, firstVertex);

    for (int part = 0; part < mesh.PartCount(); ++part) {
        const std::vector<int>& indices = mesh.Triangles(part);
        buffers.Triangles.clear();
        for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
            const auto vertex = [&](std::size_t corner) { return buffers.Vertices[static_cast<std::size_t>(indices[i + corner])]; };
            const Vec3 a = vertex(0), b = vertex(1), c = vertex(2);
            const float signedArea = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
            const bool facesAway = signedArea > 0;  // front faces are clockwise
            if (facesAway && InkWidth <= 0) continue;
            // The outline is the back faces, widened: they show only where they stick out from behind the front faces. They are sorted
            // farther back, so that they do not cover neighbouring triangles.
            const int first = facesAway ? firstOutlineVertex : firstVertex;
            const float depth = a.z + b.z + c.z + (facesAway ? 2 * InkWidth : 0);
            buffers.Triangles.push_back({first + indices[i], first + indices[i + 1], first + indices[i + 2], depth});
        }
        std::sort(buffers.Triangles.begin(), buffers.Triangles.end(), [](const Triangle& a, const Triangle& b) { return a.z > b.z; });
        for (const Triangle& triangle : buffers.Triangles) vh.AddTriangle(triangle.v1, triangle.v2, triangle.v3);
    }
}

// Adds a copy of each vertex, moved outwards by the width of the outline.
void ACanvasMeshProvider::AddOutlineVertices(VertexStream& vh, const Mesh& mesh, int firstVertex) const {
    constexpr float MinLength = 0.12f;  // vertices whose outward direction points almost at the viewer move less
    for (int i = 0; i < mesh.VertexCount(); ++i) {
        CanvasVertex vertex = vh.Get(firstVertex + i);
        const Vec3 outward = Math::Normalize(Vec3(vertex.Tangent));
        const float widthRatio = glm::length(Vec3(ItemOr(mesh.Tangents(), static_cast<std::size_t>(i), Vec4(1, 0, 0, 0))));
        const Vec2 offset = Vec2(outward) * widthRatio / std::max(glm::length(Vec2(outward)), MinLength);
        vertex.Position += Vec3(offset * InkWidth, 0);
        vertex.Color = DefaultInkColor.WithAlpha(Engine::Color(vertex.Color).a);
        vh.Add(vertex);
    }
}

// ---- The providers

void CanvasMeshProvider::Describe(TypeBuilder<CanvasMeshProvider>& type) {
    type.Base<ACanvasMeshProvider>().Field<&CanvasMeshProvider::_mesh>("_mesh").Field<&CanvasMeshProvider::_material>("_material");
}
void CanvasMeshProvider::OnPopulateMesh(VertexStream& vh, const Mat4& transformation, const Mat4& normalsTransform, Engine::Color tint) {
    if (!_mesh) return;
    UpdateDrawColor(tint);
    AddMesh(vh, *_mesh, transformation, normalsTransform);
}

void CanvasMultiMeshProvider::Describe(TypeBuilder<CanvasMultiMeshProvider>& type) {
    type.Base<ACanvasMeshProvider>()
        .Field<&CanvasMultiMeshProvider::_templateToRender>("_templateToRender")
        .Field<&CanvasMultiMeshProvider::_material>("_material");
}
void CanvasMultiMeshProvider::OnPopulateMesh(VertexStream& vh, const Mat4& transformation, const Mat4& normalsTransform,
                                             Engine::Color tint) {
    if (!_templateToRender) return;
    UpdateDrawColor(tint);
    std::vector<MeshHolder*>& holders = SharedBuffers().Holders;
    holders.clear();
    _templateToRender->GetSceneObject().GetAllInTree(holders);
    for (auto holder = holders.rbegin(); holder != holders.rend(); ++holder)
        if (const Ref<Mesh> mesh = (*holder)->Mesh())
            AddMesh(vh, *mesh, transformation * (*holder)->GetTransform().LocalToWorld(), normalsTransform);
}

void CanvasSceneMeshProvider::Describe(TypeBuilder<CanvasSceneMeshProvider>& type) {
    type.Base<ACanvasMeshProvider>()
        .Field<&CanvasSceneMeshProvider::_meshFilter>("_meshFilter")
        .Field<&CanvasSceneMeshProvider::_meshRenderer>("_meshRenderer");
}
MeshRenderer* CanvasSceneMeshProvider::SourceRenderer() const { return _meshRenderer ? _meshRenderer.Get() : Get<MeshRenderer>(); }
Ref<MeshHolder> CanvasSceneMeshProvider::MeshFilter() const { return _meshFilter ? _meshFilter : Ref(Get<MeshHolder>()); }
Ref<Material> CanvasSceneMeshProvider::Material() const {
    return SourceRenderer() ? SourceRenderer()->Material() : Ref<Engine::Material>();
}
void CanvasSceneMeshProvider::SetMaterial(Ref<Engine::Material> material) {
    if (SourceRenderer()) SourceRenderer()->SetMaterial(material);
}
void CanvasSceneMeshProvider::OnPopulateMesh(VertexStream& vh, const Mat4& transformation, const Mat4& normalsTransform,
                                             Engine::Color tint) {
    const Ref<MeshHolder> holder = MeshFilter();
    if (!holder || !holder->Mesh()) return;
    UpdateDrawColor(tint);
    AddMesh(vh, *holder->Mesh(), transformation, normalsTransform);
}

void CanvasSkinnedMeshProvider::Describe(TypeBuilder<CanvasSkinnedMeshProvider>& type) {
    type.Base<ACanvasMeshProvider>().Field<&CanvasSkinnedMeshProvider::_meshRenderer>("_meshRenderer");
}
SkinnedRenderer* CanvasSkinnedMeshProvider::MeshRenderer() const { return _meshRenderer ? _meshRenderer.Get() : Get<SkinnedRenderer>(); }
Ref<Material> CanvasSkinnedMeshProvider::Material() const { return MeshRenderer() ? MeshRenderer()->Material() : Ref<Engine::Material>(); }
void CanvasSkinnedMeshProvider::SetMaterial(Ref<Engine::Material> material) {
    if (MeshRenderer()) MeshRenderer()->SetMaterial(material);
}
void CanvasSkinnedMeshProvider::OnPopulateMesh(VertexStream& vh, const Mat4& transformation, const Mat4& normalsTransform,
                                               Engine::Color tint) {
    const SkinnedRenderer* renderer = MeshRenderer();
    if (!renderer || !renderer->Mesh()) return;
    UpdateDrawColor(tint);
    Held<Mesh>& pose = SharedBuffers().TempMesh;
    if (!pose) pose = Mesh::Make("Pose");
    renderer->Bake(*pose);
    const Vec3 scale = glm::max(glm::abs(GetTransform().WorldScale()), Vec3(1e-6f));  // the baked pose already includes the scale
    AddMesh(vh, *pose, transformation * glm::scale(Mat4(1), 1.f / scale), normalsTransform);
}

// ---- CanvasMeshRenderer

void CanvasMeshRenderer::Describe(TypeBuilder<CanvasMeshRenderer>& type) {
    type.Base<Graphic>()
        .Field<&CanvasMeshRenderer::m_rootTransform>("RootTransform")
        .Field<&CanvasMeshRenderer::m_eulerRotation>("eulerRotation")
        .Field<&CanvasMeshRenderer::m_meshProviders>("MeshProviders")
        .Field<&CanvasMeshRenderer::m_scale>("explicitScale");
}

void CanvasMeshRenderer::OnWake() {
    Graphic::OnWake();
    UpdateSharedMatrix();
    if (HasOwnMaterial()) Graphic::SetMaterial(Engine::Material::Make(*Graphic::Material()));  // a copy, as CopyMatCap() changes it
    if (m_rootTransform && m_meshProviders.empty()) SetupSource(*m_rootTransform);
}
void CanvasMeshRenderer::OnRectSizeChanged() {
    Graphic::OnRectSizeChanged();
    UpdateSharedMatrix();
    MarkMaterialDirty();
}

void CanvasMeshRenderer::SetRootTransform(Ref<Transform> rootTransform) {
    m_rootTransform = rootTransform;
    if (rootTransform) SetupSource(*rootTransform);
}
void CanvasMeshRenderer::SetupSource(Transform& rootTransform) {
    m_meshProviders.clear();
    Setup<SkinnedRenderer, CanvasSkinnedMeshProvider>(rootTransform);
    Setup<MeshRenderer, CanvasSceneMeshProvider>(rootTransform);
    UpdateSharedMatrix();
}
template <class TMeshRenderer, class TMeshProvider> void CanvasMeshRenderer::Setup(const Transform& rootTransform) {
    std::vector<TMeshRenderer*> renderers;
    rootTransform.GetSceneObject().GetAllInTree(renderers, true);  // also inactive ones, which may be shown later, such as a cape
    for (TMeshRenderer* renderer : renderers)
        m_meshProviders.push_back(&SceneObjectExtensions::GetOrAddComponent<TMeshProvider>(renderer->GetSceneObject()));
}

void CanvasMeshRenderer::SetEulerRotation(Vec3 rotation) {
    m_eulerRotation = rotation;
    UpdateSharedMatrix();
    MarkVerticesDirty();
}
void CanvasMeshRenderer::SetExplicitScale(float scale) {
    m_scale = scale;
    UpdateSharedMatrix();
    MarkVerticesDirty();
}
void CanvasMeshRenderer::UpdateSharedMatrix() {
    const Vec2 size = Rectangle().Size();
    const float scale = std::min(size.x, size.y) * 0.5f * m_scale;
    _sharedMatrix = glm::mat4_cast(Math::FromEuler(m_eulerRotation)) * glm::scale(Mat4(1), Vec3(scale));
}

Ref<Texture> CanvasMeshRenderer::MainTexture() const {
    if (!m_meshProviders.empty() && m_meshProviders.front())
        if (const Ref<Texture> texture = m_meshProviders.front()->GetMainTexture()) return texture;
    return WhiteTexture();
}

void CanvasMeshRenderer::CopyMatCap() {
    if (!HasOwnMaterial() || !Graphic::Material()->Declares(MatCap) || !m_meshProviders.front()) return;
    const Ref<Engine::Material> source = m_meshProviders.front()->Material();
    if (source && source->Declares(MatCap)) Graphic::Material()->Set(MatCap, source->TextureOf(MatCap));
}

void CanvasMeshRenderer::OnPopulateMesh(VertexStream& vh) {
    vh.Clear();
    if (m_meshProviders.empty() || _sharedMatrix[0] == Vec4(0)) return;
    CopyMatCap();
    const Mat4 toRoot = m_rootTransform ? _sharedMatrix * m_rootTransform->WorldToLocal() : _sharedMatrix;
    for (const Ref<ACanvasMeshProvider>& provider : m_meshProviders) {
        if (!provider || !provider->GetSceneObject().IsActiveInHierarchy()) continue;
        const Mat4 transformation = m_rootTransform ? toRoot * provider->GetTransform().LocalToWorld() : toRoot;
        provider->OnPopulateMesh(vh, transformation, glm::transpose(glm::inverse(transformation)), Color());
    }
}

}  // namespace Orvik::CustomUI::CanvasMeshRendering
