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

RectTransform& Graphic::Rectangle() const { return RectTransform::Of(*this, "Graphic"); }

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
    MarkCanvas(GetTransform());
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
    _isShapeMarked = true;
    MarkCanvas(GetTransform());
}

void Graphic::MarkMaterialDirty() { MarkVerticesDirty(); }  // with a material of its own a graphic keeps other vertices

const CanvasShape& Graphic::Shape() {
    const bool keepsStreams = HasOwnMaterial();
    if (_isShapeMarked || keepsStreams != _shape.KeepsStreams()) {
        _isShapeMarked = false;  // before the filling, so that it may mark itself for the next time
        _shape.Clear();
        _shape.KeepStreams(keepsStreams);
        OnFill(_shape);
    }
    return _shape;
}

void Graphic::OnFill(CanvasShape& shape) {
    static VertexStream stream;  // one at a time is filled
    static std::vector<IMeshEffect*> effects;
    stream.Clear();
    OnPopulateMesh(stream);
    if (shape.KeepsStreams()) stream.TellSpots();
    effects.clear();
    GetSceneObject().GetAll(effects);
    for (IMeshEffect* effect : effects)
        if (const auto* component = dynamic_cast<const Component*>(effect); component && component->IsEnabled()) effect->ModifyMesh(stream);
    const Ref<Texture> texture = MainTexture();
    shape.AddStream(stream, texture == WhiteTexture() ? Ref<Texture>() : texture);
}

void Graphic::OnPopulateMesh(VertexStream& vertices) { vertices.AddRectangle(Rectangle().LocalRect(), {0, 0, 1, 1}, Rgba8(_Color)); }

}  // namespace Engine
