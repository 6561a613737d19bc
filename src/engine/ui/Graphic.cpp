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

void Graphic::OnWake() { Rectangle(); }

void Graphic::OnEnable() {
    Graphic** link = &Rectangle().Parts().FirstGraphic;
    while (*link) link = &(*link)->_nextOnObject;
    *link = this;
    MarkVerticesDirty();
}

void Graphic::OnDisable() {
    for (Graphic** link = &Rectangle().Parts().FirstGraphic; *link; link = &(*link)->_nextOnObject)
        if (*link == this) {
            *link = std::exchange(_nextOnObject, nullptr);
            break;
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

void Graphic::MarkMaterialDirty() { MarkVerticesDirty(); }  // graphics with their own material use a different vertex format

const CanvasShape& Graphic::Shape() {
    const bool hasOwnMaterial = HasOwnMaterial();
    if (_isShapeDirty || hasOwnMaterial != _shape.KeepsStreams()) {
        _isShapeDirty = false;  // reset first, because OnFill() may mark the graphic for the next drawing
        _shape.Clear();
        _shape.SetKeepsStreams(hasOwnMaterial);
        OnFill(_shape);
    }
    return _shape;
}

void Graphic::OnFill(CanvasShape& shape) {
    static VertexStream stream;  // shared, because only one graphic is filled at a time
    static std::vector<IMeshEffect*> effects;
    stream.Clear();
    OnPopulateMesh(stream);
    if (shape.KeepsStreams()) stream.AddNormalizedPositions();
    effects.clear();
    GetSceneObject().GetAll(effects);
    for (IMeshEffect* effect : effects)
        if (const auto* component = dynamic_cast<const Component*>(effect); component && component->IsEnabled()) effect->ModifyMesh(stream);
    const Ref<Texture> texture = MainTexture();
    shape.AddStream(stream, texture == WhiteTexture() ? Ref<Texture>() : texture);
}

void Graphic::OnPopulateMesh(VertexStream& vertices) { vertices.AddRectangle(Rectangle().LocalRect(), {0, 0, 1, 1}, Rgba8(_Color)); }

}  // namespace Engine
