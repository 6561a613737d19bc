#include "visuals/render/PaintAnim.h"

#include "engine/core/Log.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shader.h"
#include "engine/render/Texture.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Graphic.h"

using namespace Engine;
using Orvik::Core::AGame;

namespace Orvik::Render {

static const int BlendParam = Shader::Property("_BlendParam");
static const int BlendRadius = Shader::Property("_BlendRadius");
static const int BlendMap = Shader::Property("_BlendMap");

// ---- PaintMaterialsManager

void PaintMaterialsManager::Describe(TypeBuilder<PaintMaterialsManager>& type) {
    type.Base<AServiceManager<PaintMaterialsManager>>()
        .Field<&PaintMaterialsManager::PaintMaterial>("PaintMaterial")
        .Field<&PaintMaterialsManager::UIColorizedMaterial>("UIColorizedMaterial");
}
StrongRef<Material> PaintMaterialsManager::GetPaintMaterialInstance() {
    if (_pooledInstances.empty()) return PaintMaterial ? Material::Make(*PaintMaterial) : StrongRef<Material>();
    StrongRef<Material> material = std::move(_pooledInstances.front());
    _pooledInstances.pop_front();
    return material;
}

// ---- Paint animations

void BasePaintAnim::Describe(TypeBuilder<BasePaintAnim>& type) { type.Base<Component>(); }

void BasePaintAnim::OnEnable() {
    if (!_hasWarned && !Get<Graphic>()) {
        Log::Warning("A paint animation needs a Graphic on the same object.", this);
        _hasWarned = true;
    }
    UpdateMaterial();
}

void BasePaintAnim::UpdateMaterial() {
    if (!_image) _image = Get<Graphic>();
    auto* manager = AGame::Service<PaintMaterialsManager>();
    if (!_image || !manager) return;

    // A running animation borrows a material from the manager. All finished animations share another material.
    const bool isFinished = PaintParameter() >= 1;
    if (isFinished && _materialState != MaterialState::Idle) UseSharedMaterial(*manager);
    if (!isFinished && _materialState != MaterialState::Instantiated) BorrowMaterial(*manager);
}

void BasePaintAnim::UseSharedMaterial(PaintMaterialsManager& manager) {
    ReturnMaterial(&manager);
    _image->SetMaterial(manager.GetUIColorizedMaterial());
    _materialState = MaterialState::Idle;
}

void BasePaintAnim::BorrowMaterial(PaintMaterialsManager& manager) {
    _paintMaterial = manager.GetPaintMaterialInstance();
    if (!_paintMaterial) return;  // UpdateMaterial() tries again in the next frame
    _paintMaterial->Set(BlendMap, PaintMap());
    _paintMaterial->Set(BlendRadius, PaintRadius());
    _paintMaterial->Set(BlendParam, PaintParameter());
    _image->SetMaterial(_paintMaterial);
    _materialState = MaterialState::Instantiated;
}

void BasePaintAnim::OnFrame() {
    UpdateMaterial();
    const float parameter = PaintParameter();
    if (_paintMaterial && _paintMaterial->Float(BlendParam) != parameter) _paintMaterial->Set(BlendParam, parameter);
}
void BasePaintAnim::ReturnMaterial(PaintMaterialsManager* manager) {
    if (_paintMaterial && manager) manager->ReturnPaintMaterialInstance(std::move(_paintMaterial));
    _paintMaterial = {};
}
void BasePaintAnim::OnDestroy() {
    if (_materialState == MaterialState::Undefined) return;
    ReturnMaterial(AGame::Service<PaintMaterialsManager>());
    if (_image) _image->SetMaterial({});
    _materialState = MaterialState::Undefined;
}

void PaintAnim::Describe(TypeBuilder<PaintAnim>& type) {
    type.Base<BasePaintAnim>()
        .Field<&PaintAnim::_paintParameter>("_paintParameter")
        .Field<&PaintAnim::_paintRadius>("_paintRadius")
        .Field<&PaintAnim::_paintMap>("_paintMap");
}

void LinkedPaintAnim::Describe(TypeBuilder<LinkedPaintAnim>& type) {
    type.Base<BasePaintAnim>().Field<&LinkedPaintAnim::ParamSource>("ParamSource");
}
void LinkedPaintAnim::Link(Ref<PaintAnim> paintAnim) {
    ParamSource = paintAnim;
    OnFrame();
}
Ref<Texture> LinkedPaintAnim::PaintMap() const { return ParamSource ? ParamSource->PaintMap() : Ref<Texture>(); }
void LinkedPaintAnim::SetPaintMap(Ref<Texture> map) {
    if (ParamSource) ParamSource->SetPaintMap(map);
}
void LinkedPaintAnim::SetPaintParameter(float parameter) {
    if (ParamSource) ParamSource->SetPaintParameter(parameter);
}
void LinkedPaintAnim::SetPaintRadius(float radius) {
    if (ParamSource) ParamSource->SetPaintRadius(radius);
}
void LinkedPaintAnim::OnEnable() {
    if (ParamSource) BasePaintAnim::OnEnable();
}
void LinkedPaintAnim::OnFrame() {
    if (ParamSource) BasePaintAnim::OnFrame();
}

// ---- Colorize

void UIColorizedEffect::Describe(TypeBuilder<UIColorizedEffect>& type) {
    type.Base<Component>()
        .Field<&UIColorizedEffect::Shininess>("Shininess")
        .Field<&UIColorizedEffect::Glossiness>("Glossiness")
        .Field<&UIColorizedEffect::Divide>("Divide");
}
void UIColorizedEffect::OnStart() {
    if (!Get<Graphic>()) Log::Warning("'" + Name() + "' has no Graphic for its surface effect", this);
}
void UIColorizedEffect::ModifyMesh(VertexStream& vertices) {
    for (int i = 0; i < vertices.Count(); ++i) {
        CanvasVertex vertex = vertices.Get(i);
        vertex.UV[2] = {Shininess, 1 - Glossiness, 0, 0};
        vertex.UV[3] = {0, 1 - Divide, 0, 0};
        vertices.Set(i, vertex);
    }
}
void UIColorizedEffect::ApplyMaterial(const UnitMaterial& material) {
    Shininess = material.Shininess;
    Glossiness = material.Glossiness;
    Divide = 1 - material.MidtoneBoost;
    auto* graphic = Get<Graphic>();
    if (graphic) graphic->MarkVerticesDirty();
}

template <class Value> static void SetRendererProperty(Renderer& renderer, std::string_view property, Value value) {
    PropertyBlock block = renderer.PropertyOverrides();
    block.Set(Shader::Property(property), value);
    renderer.SetPropertyOverrides(block);
}
void RendererHelper::SetPerRendererColor(Renderer& renderer, Color color, std::string_view propertyName) {
    SetRendererProperty(renderer, propertyName, color);
}
void RendererHelper::SetPerRendererTexture(Renderer& renderer, Ref<Texture> texture) {
    SetRendererProperty(renderer, DefaultTexPropertyName, texture);
}

}  // namespace Orvik::Render
