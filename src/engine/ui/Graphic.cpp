#include "engine/ui/Graphic.h"

#include "engine/core/TypeBuilder.h"
#include "engine/render/Material.h"
#include "engine/render/Texture.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasMaterial.h"

namespace Engine {

void Graphic::Describe(TypeBuilder<Graphic>& type) {
    type.Base<Component>()
        .Field<&Graphic::_Color>("_Color")
        .Field<&Graphic::_Material>("_Material")
        .Field<&Graphic::_RaycastTarget>("_RaycastTarget");
}

RectTransform& Graphic::Rectangle() const { return RectTransform::Require(*this, "Graphic"); }

void Graphic::OnWake() { Rectangle(); }  // throws if the object has no RectTransform

void Graphic::OnEnable() {
    // Append this graphic to the object's list.
    Graphic** link = &Rectangle().GetUiComponents().FirstGraphic;
    while (*link) link = &(*link)->_nextOnObject;
    *link = this;
    MarkVerticesDirty();
}

void Graphic::OnDisable() {
    // Remove this graphic from the object's list.
    Graphic** link = &Rectangle().GetUiComponents().FirstGraphic;
    while (*link && *link != this) link = &(*link)->_nextOnObject;
    if (*link) {
        *link = _nextOnObject;
        _nextOnObject = nullptr;
    }
    MarkCanvasForRebuild(GetTransform());
}

void Graphic::OnRectSizeChanged() { MarkVerticesDirty(); }

void Graphic::SetColor(Engine::Color color) {
    if (color == _Color) return;
    _Color = color;
    MarkVerticesDirty();
}

Ref<Engine::Material> Graphic::Material() const {
    if (_Material) return _Material;
    return DefaultUiMaterial();
}

void Graphic::SetMaterial(Ref<Engine::Material> material) {
    if (material == _Material) return;
    _Material = material;
    MarkMaterialDirty();
}

void Graphic::SetRaycastTarget(bool target) { _RaycastTarget = target; }

Ref<Texture> Graphic::MainTexture() const { return WhiteTexture(); }

void Graphic::MarkVerticesDirty() {
    _isShapeDirty = true;
    MarkCanvasForRebuild(GetTransform());
}

// A graphic with its own material has another vertex format, so the vertices are created again.
void Graphic::MarkMaterialDirty() { MarkVerticesDirty(); }

const CanvasShape& Graphic::Shape() {
    const bool hasOwnMaterial = HasOwnMaterial();
    if (_isShapeDirty || hasOwnMaterial != _shape.HasOwnMaterial()) {
        _isShapeDirty = false;  // reset first, because FillShape() may mark the graphic as dirty again
        _shape.Clear();
        _shape.SetHasOwnMaterial(hasOwnMaterial);
        FillShape(_shape);
    }
    return _shape;
}

static void ApplyMeshEffects(SceneObject& object, VertexStream& vertices) {
    static std::vector<IMeshEffect*> effects;  // static to avoid allocations in each call
    effects.clear();
    object.GetAll(effects);
    for (IMeshEffect* effect : effects) {
        const auto* component = dynamic_cast<const Component*>(effect);
        if (component && component->IsEnabled()) effect->ModifyMesh(vertices);
    }
}

void Graphic::FillShape(CanvasShape& shape) {
    static VertexStream vertices;  // static to avoid allocations in each call
    vertices.Clear();
    OnPopulateMesh(vertices);  // adds the vertices of this kind of graphic

    // The shader of an own material may need to know where a pixel lies within the graphic.
    if (shape.HasOwnMaterial()) vertices.AddNormalizedPositions();
    ApplyMeshEffects(GetSceneObject(), vertices);

    const Ref<Texture> texture = MainTexture();
    const bool isPlainColor = texture == WhiteTexture();  // can be drawn without a texture
    shape.AddVertexStream(vertices, isPlainColor ? Ref<Texture>() : texture);
}

void Graphic::OnPopulateMesh(VertexStream& vertices) { vertices.AddRectangle(Rectangle().LocalRect(), {0, 0, 1, 1}, Rgba8(_Color)); }

}  // namespace Engine
