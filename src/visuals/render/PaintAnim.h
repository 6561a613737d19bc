#pragma once
#include <deque>

#include "engine/core/Type.h"
#include "engine/render/Material.h"
#include "engine/ui/CanvasShape.h"
#include "framework/core/ServiceBases.h"

namespace Engine {
class Graphic;
class Renderer;
class Texture;
}  // namespace Engine

namespace Orvik::Render {

// Provides the materials for paint animations. A running animation borrows its own copy of PaintMaterial. All finished animations share
// UIColorizedMaterial.
class PaintMaterialsManager : public Core::AServiceManager<PaintMaterialsManager> {
public:
    static void Describe(Engine::TypeBuilder<PaintMaterialsManager>& type);
    // Returns a copy of PaintMaterial that no animation uses, or null if there is no PaintMaterial.
    Engine::StrongRef<Engine::Material> GetPaintMaterialInstance();
    void ReturnPaintMaterialInstance(Engine::StrongRef<Engine::Material> material) { _pooledInstances.push_back(std::move(material)); }
    Engine::Ref<Engine::Material> GetUIColorizedMaterial() const { return UIColorizedMaterial; }

private:
    Engine::Ref<Engine::Material> PaintMaterial, UIColorizedMaterial;
    std::deque<Engine::StrongRef<Engine::Material>> _pooledInstances;
};

// Reveals the Graphic on the same object as if somebody painted it. The dark parts of the paint map appear first. The animation replaces
// the material of the Graphic. The map and the radius are read when the animation starts.
class BasePaintAnim : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BasePaintAnim>& type);
    virtual Engine::Ref<Engine::Texture> PaintMap() const = 0;
    virtual void SetPaintMap(Engine::Ref<Engine::Texture> map) = 0;
    virtual float PaintParameter() const = 0;
    virtual void SetPaintParameter(float parameter) = 0;
    virtual float PaintRadius() const = 0;
    virtual void SetPaintRadius(float radius) = 0;

protected:
    void OnEnable() override;
    void OnDestroy() override;
    void OnFrame() override;

private:
    // Undefined: no material has been set yet. Instantiated: the animation is running. Idle: the animation has finished.
    enum class MaterialState { Undefined, Instantiated, Idle };
    void UpdateMaterial();
    void UseSharedMaterial(PaintMaterialsManager& manager);
    void BorrowMaterial(PaintMaterialsManager& manager);
    void ReturnMaterial(PaintMaterialsManager* manager);

    Engine::Ref<Engine::Graphic> _image;
    Engine::StrongRef<Engine::Material> _paintMaterial;  // borrowed from the PaintMaterialsManager while the animation is running
    MaterialState _materialState = MaterialState::Undefined;
    bool _hasWarned = false;
};

class PaintAnim : public BasePaintAnim {
public:
    static void Describe(Engine::TypeBuilder<PaintAnim>& type);
    Engine::Ref<Engine::Texture> PaintMap() const override { return _paintMap; }
    void SetPaintMap(Engine::Ref<Engine::Texture> map) override { _paintMap = map; }
    float PaintParameter() const override { return _paintParameter; }
    void SetPaintParameter(float parameter) override { _paintParameter = parameter; }
    float PaintRadius() const override { return _paintRadius; }
    void SetPaintRadius(float radius) override { _paintRadius = radius; }

private:
    float _paintParameter = 1, _paintRadius = 0.067f;
    Engine::Ref<Engine::Texture> _paintMap;
};

// Uses the values of another paint animation, ParamSource. Does nothing while ParamSource is null.
class LinkedPaintAnim : public BasePaintAnim {
public:
    static void Describe(Engine::TypeBuilder<LinkedPaintAnim>& type);
    void Link(Engine::Ref<PaintAnim> paintAnim);
    Engine::Ref<Engine::Texture> PaintMap() const override;
    void SetPaintMap(Engine::Ref<Engine::Texture> map) override;
    float PaintParameter() const override { return ParamSource ? ParamSource->PaintParameter() : 0; }
    void SetPaintParameter(float parameter) override;
    float PaintRadius() const override { return ParamSource ? ParamSource->PaintRadius() : 0; }
    void SetPaintRadius(float radius) override;

    Engine::Ref<PaintAnim> ParamSource;

protected:
    void OnEnable() override;
    void OnFrame() override;
};

struct UnitMaterial {
    Engine::Color Color{1, 1, 1, 1};
    float Shininess = 0, Glossiness = 0, MidtoneBoost = 0;
};

// Writes surface properties to the vertices of the Graphic on the same object. The shader "Paint/Colorized" uses them.
class UIColorizedEffect : public Engine::Component, public virtual Engine::IMeshEffect {
public:
    static void Describe(Engine::TypeBuilder<UIColorizedEffect>& type);
    void ModifyMesh(Engine::VertexStream& vertices) override;
    void ApplyMaterial(const UnitMaterial& material);
    float Shininess = 0, Glossiness = 0, Divide = 1;

protected:
    void OnStart() override;
};

// Sets shader properties of a single renderer. Other renderers with the same material do not change.
struct RendererHelper {
    static constexpr std::string_view DefaultColorPropertyName = "_Color", DefaultTexPropertyName = "_MainTex";
    static void SetPerRendererColor(Engine::Renderer& renderer, Engine::Color color,
                                    std::string_view propertyName = DefaultColorPropertyName);
    static void SetPerRendererTexture(Engine::Renderer& renderer, Engine::Ref<Engine::Texture> texture);
};

}  // namespace Orvik::Render
