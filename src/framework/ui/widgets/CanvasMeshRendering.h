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

// Adds meshes to the picture of a CanvasMeshRenderer: flat on the canvas, far triangles first; those that face away are only the
// outline. A vertex has the tint times what a 3D surface would give it: the mesh's own colour and its slot of the material.
class ACanvasMeshProvider : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ACanvasMeshProvider>& type);
    virtual void OnPopulateMesh(Engine::VertexStream& vh, const Engine::Mat4& transformation, const Engine::Mat4& normalsTransform,
                                Engine::Color tint) = 0;
    virtual Engine::Ref<Engine::Material> Material() const = 0;
    virtual void SetMaterial(Engine::Ref<Engine::Material> material) = 0;
    virtual Engine::Ref<Engine::Texture> GetMainTexture() const;

    int UVChannel = 0;   // of the mesh, that becomes the first of the canvas
    float InkWidth = 0;  // of the outline, in canvas units

protected:
    void UpdateDrawColor(Engine::Color tint);  // before AddMesh
    void AddMesh(Engine::VertexStream& vh, const Engine::Mesh& mesh, const Engine::Mat4& transformation,
                 const Engine::Mat4& normalTransform) const;

private:
    void AddInk(Engine::VertexStream& vh, const Engine::Mesh& mesh, int start) const;
};

class CanvasMeshProvider : public ACanvasMeshProvider {  // one mesh
public:
    static void Describe(Engine::TypeBuilder<CanvasMeshProvider>& type);
    void OnPopulateMesh(Engine::VertexStream& vh, const Engine::Mat4& transformation, const Engine::Mat4& normalsTransform,
                        Engine::Color tint) override;
    Engine::Ref<Engine::Material> Material() const override { return _material; }
    void SetMaterial(Engine::Ref<Engine::Material> material) override { _material = material; }
    Engine::Ref<Engine::Mesh> Mesh() const { return _mesh; }
    void SetMesh(Engine::Ref<Engine::Mesh> mesh) { _mesh = mesh; }

private:
    Engine::Held<Engine::Mesh> _mesh;
    Engine::Held<Engine::Material> _material;
};

class CanvasMultiMeshProvider : public ACanvasMeshProvider {  // every mesh of a template
public:
    static void Describe(Engine::TypeBuilder<CanvasMultiMeshProvider>& type);
    void OnPopulateMesh(Engine::VertexStream& vh, const Engine::Mat4& transformation, const Engine::Mat4& normalsTransform,
                        Engine::Color tint) override;
    Engine::Ref<Engine::Material> Material() const override { return _material; }
    void SetMaterial(Engine::Ref<Engine::Material> material) override { _material = material; }

private:
    Engine::Ref<Engine::Transform> _templateToRender;
    Engine::Held<Engine::Material> _material;
};

class CanvasSceneMeshProvider : public ACanvasMeshProvider {  // what a holder and its renderer show; without them, those beside it
public:
    static void Describe(Engine::TypeBuilder<CanvasSceneMeshProvider>& type);
    void OnPopulateMesh(Engine::VertexStream& vh, const Engine::Mat4& transformation, const Engine::Mat4& normalsTransform,
                        Engine::Color tint) override;
    Engine::Ref<Engine::Material> Material() const override;
    void SetMaterial(Engine::Ref<Engine::Material> material) override;
    Engine::Ref<Engine::MeshHolder> MeshFilter() const;
    void SetMeshFilter(Engine::Ref<Engine::MeshHolder> meshFilter) { _meshFilter = meshFilter; }

private:
    Engine::MeshRenderer* Shown() const;
    Engine::Ref<Engine::MeshHolder> _meshFilter;
    Engine::Ref<Engine::MeshRenderer> _meshRenderer;
};

class CanvasSkinnedMeshProvider : public ACanvasMeshProvider {  // a figure in its present pose; without a renderer, the one beside it
public:
    static void Describe(Engine::TypeBuilder<CanvasSkinnedMeshProvider>& type);
    void OnPopulateMesh(Engine::VertexStream& vh, const Engine::Mat4& transformation, const Engine::Mat4& normalsTransform,
                        Engine::Color tint) override;
    Engine::Ref<Engine::Material> Material() const override;
    void SetMaterial(Engine::Ref<Engine::Material> material) override;
    Engine::SkinnedRenderer* MeshRenderer() const;
    void SetMeshRenderer(Engine::Ref<Engine::SkinnedRenderer> renderer) { _meshRenderer = renderer; }

private:
    Engine::Ref<Engine::SkinnedRenderer> _meshRenderer;
};

// Models as a part of a canvas: masked, tinted and covered like any picture, and moving, as it is filled anew each frame. One unit of a
// model is half the rectangle's shorter side, times the scale; its origin lies on the pivot.
class CanvasMeshRenderer : public Engine::Graphic {
public:
    static void Describe(Engine::TypeBuilder<CanvasMeshRenderer>& type);

    Engine::Ref<Engine::Transform> RootTransform() const { return m_rootTransform; }
    void SetRootTransform(Engine::Ref<Engine::Transform> rootTransform);  // shows every model there and below, in its space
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
    void OnPopulateMesh(Engine::VertexStream& vh) override;

private:
    void SetupSource(Engine::Transform& rootTransform);
    template <class TMeshRenderer, class TMeshProvider> void Setup(const Engine::Transform& rootTransform);
    void UpdateSharedMatrix();
    void TakeMatCap();

    Engine::Mat4 _sharedMatrix{1};
    Engine::Ref<Engine::Transform> m_rootTransform;
    Engine::Vec3 m_eulerRotation{0};
    std::vector<Engine::Ref<ACanvasMeshProvider>> m_meshProviders;
    float m_scale = 1;
};

}  // namespace Orvik::CustomUI::CanvasMeshRendering
