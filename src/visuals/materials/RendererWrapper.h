#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/MathTypes.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"

namespace Engine {
class ALabel;
class Image;
class Material;
class RawImage;
class Sprite;
class SpriteRenderer;
class Texture;
}  // namespace Engine

// A common interface to the components that draw 2D images.
namespace Brindle::Framework::Visuals {

class IRendererWrapper {
public:
    virtual ~IRendererWrapper() = default;
    virtual void SetSceneObject(Engine::Ref<Engine::SceneObject> sceneObject) = 0;  // also calls Inicialize()
    virtual bool Inicialize() = 0;                                                  // finds the renderers of the object
    virtual bool IsRendererSupport() const = 0;                                     // returns whether a renderer was found
    // Returns a key that changes with the results of GetMaterial(), GetColor() and GetSprite(). The text is valid until the next call.
    virtual std::string_view GetHasCodeWraper() const = 0;
    virtual void SetActive(bool active) = 0;
    virtual Engine::Vec4 GetTextureCoords() const = 0;  // x, y, width and height of the sprite in its texture, from 0 to 1
    virtual Engine::Ref<Engine::Sprite> GetSprite() const = 0;
    virtual void SetRawImageTexture(Engine::Ref<Engine::Texture> texture) = 0;
    virtual void SetColor(Engine::Color color) = 0;
    virtual Engine::Color GetColor() const = 0;  // white without a renderer
    virtual void SetMaterial(Engine::Ref<Engine::Material> material) = 0;
    virtual Engine::Ref<Engine::Material> GetMaterial() const = 0;
    virtual void SetSprite(Engine::Ref<Engine::Sprite> sprite) = 0;
    virtual void SetTexture(Engine::Ref<Engine::Texture> texture) = 0;
    virtual void SetMaterialDefault() = 0;
};

// Finds the part of a texture that contains the sprite of a renderer.
struct TextureHelper {
    // Returns true if the sprite is packed into an atlas or covers a part of its texture.
    static bool IsSubTexture(const Engine::Image& renderer);
    static bool IsSubTexture(const Engine::SpriteRenderer& renderer);
    // Returns the rectangle of the sprite in its texture, with values from 0 to 1.
    static Engine::Rect GetUVInAtlas(const Engine::Image& renderer);
    static Engine::Rect GetUVInAtlas(const Engine::SpriteRenderer& renderer);
    static Engine::Vec4 GetUvInAtlasVector4(const Engine::Image& renderer);
    static Engine::Vec4 GetUvInAtlasVector4(const Engine::SpriteRenderer& renderer);
};

// Gives access to the renderer of an object. Uses the first that exists: image, sprite renderer, raw image.
class RendererWrapper : public IRendererWrapper {
public:
    void SetSceneObject(Engine::Ref<Engine::SceneObject> sceneObject) override;
    bool Inicialize() override;
    bool IsRendererSupport() const override { return m_Image || m_SpriteRenderer || m_RawImage; }
    std::string_view GetHasCodeWraper() const override;
    void SetActive(bool active) override;
    Engine::Vec4 GetTextureCoords() const override;
    Engine::Ref<Engine::Sprite> GetSprite() const override;
    void SetRawImageTexture(Engine::Ref<Engine::Texture> texture) override;
    void SetColor(Engine::Color color) override;
    Engine::Color GetColor() const override;
    void SetMaterial(Engine::Ref<Engine::Material> material) override;
    Engine::Ref<Engine::Material> GetMaterial() const override;
    void SetSprite(Engine::Ref<Engine::Sprite> sprite) override;
    void SetTexture(Engine::Ref<Engine::Texture> texture) override { SetRawImageTexture(texture); }
    void SetMaterialDefault() override;

    bool IsSubtexture() const;
    bool IsRawImage() const { return static_cast<bool>(m_RawImage); }
    bool IsImage() const { return static_cast<bool>(m_Image); }
    bool IsSpriteRenderer() const { return static_cast<bool>(m_SpriteRenderer); }
    bool IsEmpty() const { return !IsRendererSupport(); }
    float GetAlpha() const;  // 0 without a renderer
    void SetAlpha(float alpha);

private:
    Engine::Ref<Engine::Image> m_Image;
    Engine::Ref<Engine::SpriteRenderer> m_SpriteRenderer;
    Engine::Ref<Engine::RawImage> m_RawImage;
    Engine::Ref<Engine::SceneObject> m_SceneObject;
    mutable std::string _changeKey;
};

// Reads and changes the colour and sprite of the renderer on the same object.
class ComponentGraphic : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ComponentGraphic>& type);
    Engine::Color color() { return Wrapper().GetColor(); }
    void SetColor(Engine::Color color) { Wrapper().SetColor(color); }
    Engine::Ref<Engine::Sprite> sprite() { return Wrapper().GetSprite(); }
    Engine::Ref<Engine::Sprite> GetSprite() { return Wrapper().GetSprite(); }
    void SetSprite(Engine::Ref<Engine::Sprite> sprite) { Wrapper().SetSprite(sprite); }
    Engine::Tween TweenColor(Engine::Color color, float duration);
    Engine::Tween TweenFade(float alpha, float duration);

protected:
    void OnWake() override { Wrapper(); }

private:
    RendererWrapper& Wrapper();  // searches the object for a renderer if none has been found yet

    RendererWrapper m_wrapper;
};

}  // namespace Brindle::Framework::Visuals

namespace Brindle::Framework::Visuals::DynamicMaterial::Material::Core {

// Gives access to the renderers and texts that Inicialize() finds on an object and its active descendants. SetMaterial() does not change
// the texts.
class RendererWrapperGroup : public IRendererWrapper {
public:
    void SetSceneObject(Engine::Ref<Engine::SceneObject> sceneObject) override;
    bool Inicialize() override;
    bool IsRendererSupport() const override { return !m_Renderes.empty(); }
    std::string_view GetHasCodeWraper() const override;
    void SetActive(bool) override {}
    Engine::Vec4 GetTextureCoords() const override { return {0, 0, 1, 1}; }
    Engine::Ref<Engine::Sprite> GetSprite() const override;
    void SetRawImageTexture(Engine::Ref<Engine::Texture>) override {}
    void SetColor(Engine::Color color) override;
    // GetColor() and GetMaterial() read from the renderer on the object itself or, if there is none, from another renderer of the group.
    Engine::Color GetColor() const override;
    void SetMaterial(Engine::Ref<Engine::Material> material) override;
    Engine::Ref<Engine::Material> GetMaterial() const override;
    void SetSprite(Engine::Ref<Engine::Sprite>) override {}
    void SetTexture(Engine::Ref<Engine::Texture>) override {}
    void SetMaterialDefault() override;  // also restores the original colours of the renderers

    void SetIgnoreListSceneObjects(std::vector<Engine::Ref<Engine::SceneObject>> objects) { m_IgnoringSceneObjects = std::move(objects); }
    void SetAlpha(float alpha);

private:
    struct RendererPair {  // one of the four references is set, the others are null
        Engine::Color DefaultColor;
        Engine::Ref<Engine::ALabel> Text;
        Engine::Ref<Engine::Image> Image;
        Engine::Ref<Engine::RawImage> RawImage;
        Engine::Ref<Engine::SpriteRenderer> SpriteRenderer;

        Engine::Color Color() const;
        void SetColor(Engine::Color color) const;
        Engine::Ref<Engine::Material> Material() const;
        void SetMaterial(Engine::Ref<Engine::Material> material) const;
        void Restore() const;
        Engine::Component* Component() const;
    };
    void FindRenderers();
    template <class Renderer> void AddRenderers(Engine::Ref<Renderer> RendererPair::*field);
    void MoveOwnRendererToFront();
    void RestoreAndRemoveIgnored();

    std::vector<RendererPair> m_Renderes;
    Engine::Ref<Engine::SceneObject> m_SceneObject;
    std::vector<Engine::Ref<Engine::SceneObject>> m_IgnoringSceneObjects;
    mutable std::string _changeKey;
};

}  // namespace Brindle::Framework::Visuals::DynamicMaterial::Material::Core
