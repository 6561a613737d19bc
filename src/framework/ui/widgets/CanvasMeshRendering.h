#pragma once
#include <vector>

#include "engine/core/Math.h"
#include "engine/core/Type.h"
#include "engine/render/SkinnedRenderer.h"
#include "engine/ui/Graphic.h"

namespace Engine {
class MeshHolder;
}

namespace Orvik::CustomUI::CanvasMeshRendering {

// Adds meshes to a CanvasMeshRenderer. The meshes are flattened onto the canvas, and the triangles of each mesh part are sorted from back
// to front. Back faces are used only for the ink outline. The tint is multiplied by the colours of the vertices and of the material.
class ACanvasMeshProvider : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ACanvasMeshProvider>& type);
    virtual void OnPopulateMesh(Engine::VertexStream& stream, const Engine::Mat4& transformation, const Engine::Mat4& normalTransform,
                                Engine::Color tint) = 0;
    virtual Engine::Ref<Engine::Material> Material() const = 0;
    virtual void SetMaterial(Engine::Ref<Engine::Material> material) = 0;
    virtual Engine::Ref<Engine::Texture> GetMainTexture() const;

    int UVChannel = 0;   // channel of the mesh's texture coordinates, 0 to 2
    float InkWidth = 0;  // width of the ink outline in canvas units where the mesh does not scale it, 0 for no outline

protected:
    void UpdateDrawColor(Engine::Color tint);  // call before AddMesh
    void AddMesh(Engine::VertexStream& stream, const Engine::Mesh& mesh, const Engine::Mat4& transformation,
                 const Engine::Mat4& normalTransform) const;

private:
    void AddVertices(Engine::VertexStream& stream, const Engine::Mesh& mesh, const Engine::Mat4& transformation,
                     const Engine::Mat4& normalTransform) const;
    void AddOutlineVertices(Engine::VertexStream& stream, const Engine::Mesh& mesh, int firstVertex) const;
    void AddTriangles(Engine::VertexStream& stream, const std::vector<int>& indices, int firstVertex, int firstOutlineVertex) const;
};

class CanvasMeshProvider : public ACanvasMeshProvider {  // draws one mesh
public:
    static void Describe(Engine::TypeBuilder<CanvasMeshProvider>& type);
    void OnPopulateMesh(Engine::VertexStream& stream, const Engine::Mat4& transformation, const Engine::Mat4& normalTransform,
                        Engine::Color tint) override;
    Engine::Ref<Engine::Material> Material() const override { return _material; }
    void SetMaterial(Engine::Ref<Engine::Material> material) override { _material = material; }
    Engine::Ref<Engine::Mesh> Mesh() const { return _mesh; }
    void SetMesh(Engine::Ref<Engine::Mesh> mesh) { _mesh = mesh; }

private:
    Engine::StrongRef<Engine::Mesh> _mesh;
    Engine::StrongRef<Engine::Material> _material;
};

class CanvasMultiMeshProvider : public ACanvasMeshProvider {  // draws the active meshes of a template
public:
    static void Describe(Engine::TypeBuilder<CanvasMultiMeshProvider>& type);
    void OnPopulateMesh(Engine::VertexStream& stream, const Engine::Mat4& transformation, const Engine::Mat4& normalTransform,
                        Engine::Color tint) override;
    Engine::Ref<Engine::Material> Material() const override { return _material; }
    void SetMaterial(Engine::Ref<Engine::Material> material) override { _material = material; }

private:
    Engine::Ref<Engine::Transform> _templateToRender;
    Engine::StrongRef<Engine::Material> _material;
};

// Draws the mesh of a MeshHolder with the material of a MeshRenderer. Both default to the components on the same scene object.
class CanvasSceneMeshProvider : public ACanvasMeshProvider {
public:
    static void Describe(Engine::TypeBuilder<CanvasSceneMeshProvider>& type);
    void OnPopulateMesh(Engine::VertexStream& stream, const Engine::Mat4& transformation, const Engine::Mat4& normalTransform,
                        Engine::Color tint) override;
    Engine::Ref<Engine::Material> Material() const override;
    void SetMaterial(Engine::Ref<Engine::Material> material) override;
    Engine::Ref<Engine::MeshHolder> MeshFilter() const;
    void SetMeshFilter(Engine::Ref<Engine::MeshHolder> meshFilter) { _meshFilter = meshFilter; }

private:
    Engine::MeshRenderer* SourceRenderer() const;
    Engine::Ref<Engine::MeshHolder> _meshFilter;
    Engine::Ref<Engine::MeshRenderer> _meshRenderer;
};

// Draws the current pose of a SkinnedRenderer. The renderer defaults to the component on the same scene object.
class CanvasSkinnedMeshProvider : public ACanvasMeshProvider {
public:
    static void Describe(Engine::TypeBuilder<CanvasSkinnedMeshProvider>& type);
    void OnPopulateMesh(Engine::VertexStream& stream, const Engine::Mat4& transformation, const Engine::Mat4& normalTransform,
                        Engine::Color tint) override;
    Engine::Ref<Engine::Material> Material() const override;
    void SetMaterial(Engine::Ref<Engine::Material> material) override;
    Engine::SkinnedRenderer* MeshRenderer() const;
    void SetMeshRenderer(Engine::Ref<Engine::SkinnedRenderer> renderer) { _meshRenderer = renderer; }

private:
    Engine::Ref<Engine::SkinnedRenderer> _meshRenderer;
};

// Draws 3D models as part of a canvas, so that they are masked, tinted and layered like any other graphic. The vertices are rebuilt every
// frame, so models can be animated. The origin of the RootTransform() or, if it is null, of each model is drawn at the pivot of the
// rectangle. With an explicitScale() of 1, one unit is half as long as the shorter side of the rectangle.
class CanvasMeshRenderer : public Engine::Graphic {
public:
    static void Describe(Engine::TypeBuilder<CanvasMeshRenderer>& type);

    Engine::Ref<Engine::Transform> RootTransform() const { return m_rootTransform; }
    void SetRootTransform(Engine::Ref<Engine::Transform> rootTransform);  // shows all models in this hierarchy, relative to its root
    Engine::Vec3 eulerRotation() const { return m_eulerRotation; }
    void SetEulerRotation(Engine::Vec3 rotation);
    float explicitScale() const { return m_scale; }
    void SetExplicitScale(float scale);
    std::vector<Engine::Ref<ACanvasMeshProvider>>& MeshProviders() { return m_meshProviders; }
    Engine::Ref<Engine::Texture> MainTexture() const override;

protected:
    void OnWake() override;
    void OnFrame() override { MarkVerticesDirty(); }
    void OnRectSizeChanged() override;
    void OnPopulateMesh(Engine::VertexStream& stream) override;

private:
    void SetupSource(Engine::Transform& rootTransform);
    // Adds a TMeshProvider for each TMeshRenderer in the hierarchy.
    template <class TMeshRenderer, class TMeshProvider> void Setup(const Engine::Transform& rootTransform);
    void UpdateSharedMatrix();
    void CopyMatCapFromFirstModel();

    Engine::Mat4 _sharedMatrix{1};  // rotation and scale of all models
    Engine::Ref<Engine::Transform> m_rootTransform;
    Engine::Vec3 m_eulerRotation{0};
    std::vector<Engine::Ref<ACanvasMeshProvider>> m_meshProviders;
    float m_scale = 1;
};

}  // namespace Orvik::CustomUI::CanvasMeshRendering
