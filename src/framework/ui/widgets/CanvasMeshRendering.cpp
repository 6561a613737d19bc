#include "framework/ui/widgets/CanvasMeshRendering.h"

#include <algorithm>

#include "engine/core/Resettable.h"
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
    float z;  // for sorting: the sum of the depths of the three vertices, plus an offset for outlines
};
// All providers share these buffers, because only one mesh is added at a time.
struct MeshBuffers {
    StrongRef<Mesh> TempMesh;    // the current pose of a SkinnedRenderer
    std::vector<Vec3> Vertices;  // positions on the canvas, with their depth in z
    std::vector<Triangle> Triangles;
    std::array<Vec4, 5> Colors;  // for each of the ColorSlots, the tint multiplied by the colour of the material
    std::vector<MeshHolder*> Holders;
};
MeshBuffers& SharedBuffers() {
    static constinit Resettable<MeshBuffers> buffers;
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
        const Vec4 materialColor = hasColor ? Vec4(material->ColorOf(ColorSlots[slot])) : Vec4(1);
        SharedBuffers().Colors[slot] = Vec4(tint) * materialColor;
    }
}

void ACanvasMeshProvider::AddMesh(VertexStream& stream, const Mesh& mesh, const Mat4& transformation, const Mat4& normalTransform) const {
    if (!mesh.HasValidIndices()) return;
    const int firstVertex = stream.Count();
    AddVertices(stream, mesh, transformation, normalTransform);
    const int firstOutlineVertex = stream.Count();
    if (InkWidth > 0) AddOutlineVertices(stream, mesh, firstVertex);
    for (int part = 0; part < mesh.PartCount(); ++part) AddTriangles(stream, mesh.Triangles(part), firstVertex, firstOutlineVertex);
}

void ACanvasMeshProvider::AddVertices(VertexStream& stream, const Mesh& mesh, const Mat4& transformation,
                                      const Mat4& normalTransform) const {
    const Rgba8 white = Engine::Color(1, 1, 1);
    const std::vector<Vec2>& textureCoordinates = mesh.TextureCoordinates(Math::Clamp(UVChannel, 0, 2));
    MeshBuffers& buffers = SharedBuffers();
    buffers.Vertices.clear();
    for (std::size_t i = 0; i < mesh.Positions().size(); ++i) {
        const Vec3 position = Vec3(transformation * Vec4(mesh.Positions()[i], 1));
        const Vec3 normal = ItemOr(mesh.Normals(), i, Vec3(0, 0, 1));
        const Vec4 tangent = ItemOr(mesh.Tangents(), i, Vec4(1, 0, 0, 0));
        // Ignore the alpha of the vertex. It is not an opacity, but tells the shader of 3D scenes how dark the colour becomes in the shade.
        const Engine::Color vertexColor = Engine::Color(ItemOr(mesh.Colors(), i, white)).WithAlpha(1);
        const auto colorSlot = static_cast<std::size_t>(Math::Clamp(tangent.w, 0.f, 4.f));  // index in ColorSlots, see Mesh.h
        buffers.Vertices.push_back(position);
        stream.Add({.Position = {position.x, position.y, 0},
                    .Normal = Vec3(normalTransform * Vec4(normal, 0)),
                    .Tangent = Vec4(glm::mat3(transformation) * Vec3(tangent), tangent.w),
                    .Color = Engine::Color(Vec4(vertexColor) * buffers.Colors[colorSlot]),
                    .UV = {Vec4(ItemOr(textureCoordinates, i, Vec2(0)), 0, 0)}});
    }
}

// Returns how far the outline extends from a vertex on the canvas, in relation to the width of the outline.
static Vec2 OutlineOffset(Vec3 outwardDirection, float widthFactor) {
    constexpr float MinProjectedLength = 0.12f;  // avoids a division by almost 0 if the direction is perpendicular to the canvas
    const float projectedLength = std::max(glm::length(Vec2(outwardDirection)), MinProjectedLength);
    return Vec2(outwardDirection) * widthFactor / projectedLength;
}

// Adds a copy of each vertex of the mesh, moved outwards by the width of the outline. The tangents of the mesh control the outline: they
// point outwards, and their length scales the width of the outline at the vertex.
void ACanvasMeshProvider::AddOutlineVertices(VertexStream& stream, const Mesh& mesh, int firstVertex) const {
    const float outlineWidth = InkWidth;
    for (int i = 0; i < mesh.VertexCount(); ++i) {
        CanvasVertex vertex = stream.Get(firstVertex + i);
        const Vec3 outwardDirection = Math::Normalize(Vec3(vertex.Tangent));

        // Use the original tangent for the width, because the scale of the model changes the length of the tangent in the stream.
        const Vec4 originalTangent = ItemOr(mesh.Tangents(), static_cast<std::size_t>(i), Vec4(1, 0, 0, 0));
        const float widthFactor = glm::length(Vec3(originalTangent));

        vertex.Position += Vec3(OutlineOffset(outwardDirection, widthFactor) * outlineWidth, 0);
        vertex.Color = DefaultInkColor.WithAlpha(Engine::Color(vertex.Color).a);
        stream.Add(vertex);
    }
}

// Adds the triangles of one part of the mesh, sorted by depth. Back faces are added only if there is an outline, and they use the vertices
// of the outline. These back faces are larger than the front faces, so their edges are visible as a line around the model.
void ACanvasMeshProvider::AddTriangles(VertexStream& stream, const std::vector<int>& indices, int firstVertex,
                                       int firstOutlineVertex) const {
    MeshBuffers& buffers = SharedBuffers();
    buffers.Triangles.clear();
    for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
        const auto positionOf = [&](std::size_t corner) { return buffers.Vertices[static_cast<std::size_t>(indices[i + corner])]; };
        const Vec3 a = positionOf(0), b = positionOf(1), c = positionOf(2);
        const float signedArea = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
        const bool isBackFace = signedArea > 0;  // front faces are clockwise
        if (isBackFace && InkWidth <= 0) continue;

        const int first = isBackFace ? firstOutlineVertex : firstVertex;
        const float extraDepth = isBackFace ? 2 * InkWidth : 0;  // moves the outline behind neighbouring front faces
        const float depth = a.z + b.z + c.z + extraDepth;
        buffers.Triangles.push_back({first + indices[i], first + indices[i + 1], first + indices[i + 2], depth});
    }
    std::sort(buffers.Triangles.begin(), buffers.Triangles.end(), [](const Triangle& a, const Triangle& b) { return a.z > b.z; });
    for (const Triangle& triangle : buffers.Triangles) stream.AddTriangle(triangle.v1, triangle.v2, triangle.v3);
}

// ---- The providers

void CanvasMeshProvider::Describe(TypeBuilder<CanvasMeshProvider>& type) {
    type.Base<ACanvasMeshProvider>().Field<&CanvasMeshProvider::_mesh>("_mesh").Field<&CanvasMeshProvider::_material>("_material");
}
void CanvasMeshProvider::OnPopulateMesh(VertexStream& stream, const Mat4& transformation, const Mat4& normalTransform, Engine::Color tint) {
    if (!_mesh) return;
    UpdateDrawColor(tint);
    AddMesh(stream, *_mesh, transformation, normalTransform);
}

void CanvasMultiMeshProvider::Describe(TypeBuilder<CanvasMultiMeshProvider>& type) {
    type.Base<ACanvasMeshProvider>()
        .Field<&CanvasMultiMeshProvider::_templateToRender>("_templateToRender")
        .Field<&CanvasMultiMeshProvider::_material>("_material");
}
void CanvasMultiMeshProvider::OnPopulateMesh(VertexStream& stream, const Mat4& transformation, const Mat4& normalTransform,
                                             Engine::Color tint) {
    if (!_templateToRender) return;
    UpdateDrawColor(tint);
    std::vector<MeshHolder*>& holders = SharedBuffers().Holders;
    holders.clear();
    _templateToRender->GetSceneObject().GetAllInTree(holders);
    // Later meshes cover earlier ones. In reverse order, the first mesh of the template is in front.
    for (std::size_t i = holders.size(); i > 0; --i) {
        const MeshHolder& holder = *holders[i - 1];
        if (!holder.Mesh()) continue;
        AddMesh(stream, *holder.Mesh(), transformation * holder.GetTransform().LocalToWorld(), normalTransform);
    }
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
void CanvasSceneMeshProvider::OnPopulateMesh(VertexStream& stream, const Mat4& transformation, const Mat4& normalTransform,
                                             Engine::Color tint) {
    const Ref<MeshHolder> holder = MeshFilter();
    if (!holder || !holder->Mesh()) return;
    UpdateDrawColor(tint);
    AddMesh(stream, *holder->Mesh(), transformation, normalTransform);
}

void CanvasSkinnedMeshProvider::Describe(TypeBuilder<CanvasSkinnedMeshProvider>& type) {
    type.Base<ACanvasMeshProvider>().Field<&CanvasSkinnedMeshProvider::_meshRenderer>("_meshRenderer");
}
SkinnedRenderer* CanvasSkinnedMeshProvider::MeshRenderer() const { return _meshRenderer ? _meshRenderer.Get() : Get<SkinnedRenderer>(); }
Ref<Material> CanvasSkinnedMeshProvider::Material() const { return MeshRenderer() ? MeshRenderer()->Material() : Ref<Engine::Material>(); }
void CanvasSkinnedMeshProvider::SetMaterial(Ref<Engine::Material> material) {
    if (MeshRenderer()) MeshRenderer()->SetMaterial(material);
}
void CanvasSkinnedMeshProvider::OnPopulateMesh(VertexStream& stream, const Mat4& transformation, const Mat4& normalTransform,
                                               Engine::Color tint) {
    const SkinnedRenderer* renderer = MeshRenderer();
    if (!renderer || !renderer->Mesh()) return;
    UpdateDrawColor(tint);
    StrongRef<Mesh>& pose = SharedBuffers().TempMesh;
    if (!pose) pose = Mesh::Make("Pose");
    renderer->Bake(*pose);

    // The baked pose includes the world scale. Remove it, because `transformation` contains all scales that the model needs.
    constexpr float MinScale = 1e-6f;
    const Vec3 scale = glm::max(glm::abs(GetTransform().WorldScale()), Vec3(MinScale));
    AddMesh(stream, *pose, transformation * glm::scale(Mat4(1), 1.f / scale), normalTransform);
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
    // CopyMatCapFromFirstModel() changes the material, so this graphic needs a copy that no other graphic uses.
    if (HasOwnMaterial()) Graphic::SetMaterial(Engine::Material::Make(*Graphic::Material()));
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
    constexpr bool IncludeInactive = true;  // inactive models may be shown later
    std::vector<TMeshRenderer*> renderers;
    rootTransform.GetSceneObject().GetAllInTree(renderers, IncludeInactive);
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
    if (m_meshProviders.empty() || !m_meshProviders.front()) return WhiteTexture();
    const Ref<Texture> texture = m_meshProviders.front()->GetMainTexture();
    return texture ? texture : WhiteTexture();
}

// Copies the matcap texture from the material of the first model to the material of this graphic, which draws all models.
void CanvasMeshRenderer::CopyMatCapFromFirstModel() {
    const Ref<ACanvasMeshProvider>& firstProvider = m_meshProviders.front();
    if (!HasOwnMaterial() || !firstProvider) return;
    const Ref<Engine::Material> source = firstProvider->Material();
    const Ref<Engine::Material> destination = Graphic::Material();
    const bool haveMatCap = source && source->Declares(MatCap) && destination->Declares(MatCap);
    if (haveMatCap) destination->Set(MatCap, source->TextureOf(MatCap));
}

static bool IsShown(const Ref<ACanvasMeshProvider>& provider) { return provider && provider->GetSceneObject().IsActiveInHierarchy(); }

// Adds the triangles of the provider's model to the stream.
static void AddModel(VertexStream& stream, ACanvasMeshProvider& provider, const Mat4& modelToCanvas, Engine::Color tint) {
    const Mat4 normalTransform = glm::transpose(glm::inverse(modelToCanvas));
    provider.OnPopulateMesh(stream, modelToCanvas, normalTransform, tint);
}

void CanvasMeshRenderer::OnPopulateMesh(VertexStream& stream) {
    stream.Clear();
    const Mat4& rotationAndScale = _sharedMatrix;
    const bool isScaleZero = rotationAndScale[0] == Vec4(0);
    if (m_meshProviders.empty() || isScaleZero) return;
    CopyMatCapFromFirstModel();  // the material of this graphic draws all models with this texture

    const Engine::Color tint = Color();
    if (m_rootTransform) {
        // Draw each model at its position relative to the root.
        const Mat4 worldToCanvas = rotationAndScale * m_rootTransform->WorldToLocal();
        for (const Ref<ACanvasMeshProvider>& provider : m_meshProviders)
            if (IsShown(provider)) AddModel(stream, *provider, worldToCanvas * provider->GetTransform().LocalToWorld(), tint);
    } else {
        // Draw all models at the same position. The transforms of their scene objects have no effect.
        for (const Ref<ACanvasMeshProvider>& provider : m_meshProviders)
            if (IsShown(provider)) AddModel(stream, *provider, rotationAndScale, tint);
    }
}

}  // namespace Orvik::CustomUI::CanvasMeshRendering
