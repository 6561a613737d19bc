#include "visuals/materials/RendererWrapper.h"

#include <algorithm>
#include <charconv>

#include "engine/motion/Tweens.h"
#include "engine/render/QuadShapes.h"
#include "engine/render/Sprite.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/render/Texture.h"
#include "engine/text/Label.h"
#include "engine/ui/Image.h"
#include "visuals/core/ObjectExtensions.h"
#include "visuals/materials/SharedMaterial.h"

using namespace Engine;

namespace Brindle::Framework::Visuals {
namespace {

const Color White{1, 1, 1, 1};

template <class Renderer> bool ShowsPartOfTexture(const Renderer& renderer) {
    const Ref<Sprite> sprite = renderer.Sprite();
    const Ref<Texture> texture = sprite ? sprite->Texture() : Ref<Texture>();
    if (!texture) return false;
    const Vec2 size = sprite->PixelRect().Size();
    return sprite->IsPacked() || size.x < static_cast<float>(texture->Width()) || size.y < static_cast<float>(texture->Height());
}
template <class Renderer> Rect RectInTexture(const Renderer& renderer) {
    return renderer.Sprite() ? UVRectOf(*renderer.Sprite()) : Rect{0, 0, 1, 1};
}
Vec4 ToVector(const Rect& rect) { return {rect.x, rect.y, rect.width, rect.height}; }

// A ShinyAnimator reads the key in every frame, so it is built without allocating memory.
void AppendNumber(std::string& key, std::uint32_t number) {
    char digits[8];
    char* const end = std::to_chars(digits, digits + sizeof digits, number, 16).ptr;
    key.append(digits, end);
    key.push_back('/');
}
void AppendObject(std::string& key, const Object* object) {
    if (object) AppendNumber(key, static_cast<std::uint32_t>(object->InstanceId()));
}
void AppendColor(std::string& key, Color color) {
    const Rgba8 packed(color);
    AppendNumber(key, static_cast<std::uint32_t>(packed.r) << 24 | static_cast<std::uint32_t>(packed.g) << 16 |
                          static_cast<std::uint32_t>(packed.b) << 8 | packed.a);
    key.push_back(':');
}

}  // namespace

bool TextureHelper::IsSubTexture(const Image& renderer) { return ShowsPartOfTexture(renderer); }
bool TextureHelper::IsSubTexture(const SpriteRenderer& renderer) { return ShowsPartOfTexture(renderer); }
Rect TextureHelper::GetUVInAtlas(const Image& renderer) { return RectInTexture(renderer); }
Rect TextureHelper::GetUVInAtlas(const SpriteRenderer& renderer) { return RectInTexture(renderer); }
Vec4 TextureHelper::GetUvInAtlasVector4(const Image& renderer) { return ToVector(RectInTexture(renderer)); }
Vec4 TextureHelper::GetUvInAtlasVector4(const SpriteRenderer& renderer) { return ToVector(RectInTexture(renderer)); }

// ---- RendererWrapper

void RendererWrapper::SetSceneObject(Ref<SceneObject> sceneObject) {
    m_SceneObject = sceneObject;
    Inicialize();
}
bool RendererWrapper::Inicialize() {
    const auto find = [&](auto& field) {
        using Kind = std::remove_reference_t<decltype(*field)>;
        if (!field && m_SceneObject) field = m_SceneObject->Get<Kind>();
        return static_cast<bool>(field);
    };
    return find(m_Image) || find(m_SpriteRenderer) || find(m_RawImage);
}

void RendererWrapper::SetActive(bool active) {
    if (m_Image) return m_Image->SetEnabled(active);
    if (m_SpriteRenderer) return m_SpriteRenderer->SetEnabled(active);
    if (m_RawImage) m_RawImage->SetEnabled(active);
}

void RendererWrapper::SetColor(Color color) {
    if (m_Image) return m_Image->SetColor(color);
    if (m_SpriteRenderer) return m_SpriteRenderer->SetColor(color);
    if (m_RawImage) m_RawImage->SetColor(color);
}
Color RendererWrapper::GetColor() const {
    if (m_Image) return m_Image->Color();
    if (m_SpriteRenderer) return m_SpriteRenderer->Color();
    return m_RawImage ? m_RawImage->Color() : White;
}

float RendererWrapper::GetAlpha() const {
    if (m_SpriteRenderer) return m_SpriteRenderer->Color().a;
    return IsEmpty() ? 0 : GetColor().a;
}
void RendererWrapper::SetAlpha(float alpha) {
    if (m_SpriteRenderer) return m_SpriteRenderer->SetColor(m_SpriteRenderer->Color().WithAlpha(alpha));
    SetColor(GetColor().WithAlpha(alpha));
}

void RendererWrapper::SetMaterial(Ref<Engine::Material> material) {
    if (m_Image) return m_Image->SetMaterial(material);
    if (m_SpriteRenderer) return m_SpriteRenderer->SetMaterial(material);
    if (m_RawImage) m_RawImage->SetMaterial(material);
}
Ref<Engine::Material> RendererWrapper::GetMaterial() const {
    if (m_Image) return m_Image->Material();
    if (m_SpriteRenderer) return m_SpriteRenderer->Material();
    return m_RawImage ? m_RawImage->Material() : Ref<Engine::Material>();
}
void RendererWrapper::SetMaterialDefault() {
    const bool isInCanvas = m_Image || !m_SpriteRenderer;
    SetMaterial(isInCanvas ? Ref<Engine::Material>() : DynamicMaterial::Material::Core::SharedMaterial::Instance().ALPHA);
}

Ref<Sprite> RendererWrapper::GetSprite() const {
    if (m_Image) return m_Image->Sprite();
    return m_SpriteRenderer ? m_SpriteRenderer->Sprite() : Ref<Sprite>();
}
void RendererWrapper::SetSprite(Ref<Sprite> sprite) {
    if (m_Image) return m_Image->SetSprite(sprite);
    if (m_SpriteRenderer) return m_SpriteRenderer->SetSprite(sprite);
    SetRawImageTexture(sprite ? sprite->Texture() : Ref<Texture>());
}
void RendererWrapper::SetRawImageTexture(Ref<Texture> texture) {
    if (m_RawImage) m_RawImage->SetTexture(texture);
}

bool RendererWrapper::IsSubtexture() const {
    if (m_Image) return TextureHelper::IsSubTexture(*m_Image);
    return m_SpriteRenderer && TextureHelper::IsSubTexture(*m_SpriteRenderer);
}
Vec4 RendererWrapper::GetTextureCoords() const {
    if (!IsSubtexture()) return {0, 0, 1, 1};
    return m_Image ? TextureHelper::GetUvInAtlasVector4(*m_Image) : TextureHelper::GetUvInAtlasVector4(*m_SpriteRenderer);
}

std::string_view RendererWrapper::GetHasCodeWraper() const {
    _key.clear();
    AppendObject(_key, GetMaterial().Get());
    AppendColor(_key, GetColor());
    _key.append(IsImage() ? "I" : "").append(IsSpriteRenderer() ? "S" : "").append(IsRawImage() ? "R" : "");
    const Ref<Sprite> sprite = GetSprite();
    const Ref<Texture> texture = sprite ? sprite->Texture() : Ref<Texture>();
    if (!texture) return _key += "null";
    AppendObject(_key, texture.Get());
    AppendObject(_key, sprite.Get());
    return _key;
}

// ---- ComponentGraphic

void ComponentGraphic::Describe(TypeBuilder<ComponentGraphic>& type) { type.Base<Component>(); }

RendererWrapper& ComponentGraphic::Wrapper() {
    if (m_wrapper.IsEmpty()) m_wrapper.SetSceneObject(&GetSceneObject());
    return m_wrapper;
}
Tween ComponentGraphic::TweenColor(Color color, float time) {
    return Tweens::To(
        *this, [this] { return Wrapper().GetColor(); }, [this](Color step) { Wrapper().SetColor(step); }, color, time);
}
Tween ComponentGraphic::TweenFade(float alpha, float time) {
    return Tweens::To(
        *this, [this] { return Wrapper().GetAlpha(); }, [this](float step) { Wrapper().SetAlpha(step); }, alpha, time);
}

}  // namespace Brindle::Framework::Visuals

// ---- RendererWrapperGroup

namespace Brindle::Framework::Visuals::DynamicMaterial::Material::Core {

Color RendererWrapperGroup::RendererPair::Color() const {
    if (Image) return Image->Color();
    if (Text) return Text->Color();
    if (SpriteRenderer) return SpriteRenderer->Color();
    return RawImage ? RawImage->Color() : White;
}
void RendererWrapperGroup::RendererPair::SetColor(Engine::Color color) const {
    if (Image) return Image->SetColor(color);
    if (Text) return Text->SetColor(color);
    if (SpriteRenderer) return SpriteRenderer->SetColor(color);
    if (RawImage) RawImage->SetColor(color);
}
Ref<Engine::Material> RendererWrapperGroup::RendererPair::Material() const {
    if (Image) return Image->Material();
    if (Text) return Text->Material();
    if (SpriteRenderer) return SpriteRenderer->Material();
    return RawImage ? RawImage->Material() : Ref<Engine::Material>();
}
void RendererWrapperGroup::RendererPair::SetMaterial(Ref<Engine::Material> material) const {
    if (Image) return Image->SetMaterial(material);
    if (SpriteRenderer) return SpriteRenderer->SetMaterial(material);
    if (RawImage) RawImage->SetMaterial(material);
}
void RendererWrapperGroup::RendererPair::Restore() const {
    if (Text) Text->SetMaterial({});
    SetMaterial(SpriteRenderer ? SharedMaterial::Instance().ALPHA : Ref<Engine::Material>());
    SetColor(DefaultColor);
}
Component* RendererWrapperGroup::RendererPair::Component() const {
    if (Image) return Image.Get();
    if (Text) return Text.Get();
    if (SpriteRenderer) return SpriteRenderer.Get();
    return RawImage.Get();
}

void RendererWrapperGroup::SetSceneObject(Ref<SceneObject> sceneObject) {
    m_SceneObject = sceneObject;
    Inicialize();
}

bool RendererWrapperGroup::Inicialize() {
    m_Renderes.clear();
    if (!m_SceneObject) return false;
    const auto collect = [&]<class Kind>(Ref<Kind> RendererPair::*field) {
        for (Kind* renderer : Framework::Core::Extensions::ObjectExtensions::GetComponentsWithChildren<Kind>(*m_SceneObject, false)) {
            RendererPair pair{.DefaultColor = renderer->Color()};
            pair.*field = renderer;
            m_Renderes.push_back(pair);
        }
    };
    collect(&RendererPair::Text);
    collect(&RendererPair::Image);
    collect(&RendererPair::RawImage);
    collect(&RendererPair::SpriteRenderer);
    const auto own = std::find_if(m_Renderes.begin(), m_Renderes.end(),
                                  [&](const RendererPair& pair) { return &pair.Component()->GetSceneObject() == m_SceneObject.Get(); });
    if (own != m_Renderes.end()) std::iter_swap(m_Renderes.begin(), own);
    RemoveIgnored();
    return false;
}

void RendererWrapperGroup::RemoveIgnored() {
    std::erase_if(m_Renderes, [&](const RendererPair& pair) {
        const Ref<SceneObject> object = &pair.Component()->GetSceneObject();
        const bool isIgnored =
            std::find(m_IgnoringSceneObjects.begin(), m_IgnoringSceneObjects.end(), object) != m_IgnoringSceneObjects.end();
        if (isIgnored) pair.Restore();
        return isIgnored;
    });
}

void RendererWrapperGroup::SetColor(Color color) {
    for (const RendererPair& pair : m_Renderes) pair.SetColor(color);
}
void RendererWrapperGroup::SetAlpha(float alpha) {
    for (const RendererPair& pair : m_Renderes) pair.SetColor(pair.Color().WithAlpha(alpha));
}
void RendererWrapperGroup::SetMaterial(Ref<Engine::Material> material) {
    for (const RendererPair& pair : m_Renderes) pair.SetMaterial(material);
}
void RendererWrapperGroup::SetMaterialDefault() {
    for (const RendererPair& pair : m_Renderes) pair.Restore();
}
Color RendererWrapperGroup::GetColor() const { return m_Renderes.empty() ? White : m_Renderes.front().Color(); }
Ref<Engine::Material> RendererWrapperGroup::GetMaterial() const {
    return m_Renderes.empty() ? Ref<Engine::Material>() : m_Renderes.front().Material();
}
Ref<Sprite> RendererWrapperGroup::GetSprite() const { return {}; }

std::string_view RendererWrapperGroup::GetHasCodeWraper() const {
    _key.clear();
    AppendObject(_key, GetMaterial().Get());
    AppendColor(_key, GetColor());
    _key += "null";
    if (!m_Renderes.empty()) AppendObject(_key, m_Renderes.front().Component());
    AppendNumber(_key, static_cast<std::uint32_t>(m_Renderes.size()));
    return _key;
}

}  // namespace Brindle::Framework::Visuals::DynamicMaterial::Material::Core
