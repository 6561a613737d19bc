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

// These functions append a value to the key that GetHasCodeWraper() returns.
void AppendNumber(std::string& key, std::uint32_t number) {
    constexpr int hexadecimal = 16;
    char digits[8];
    char* const end = std::to_chars(digits, digits + sizeof digits, number, hexadecimal).ptr;
    key.append(digits, end);
    key.push_back('/');
}
void AppendObject(std::string& key, const Object* object) {
    if (object) AppendNumber(key, static_cast<std::uint32_t>(object->InstanceId()));
}
void AppendColor(std::string& key, Color color) {
    const Rgba8 rgba(color);
    const std::uint32_t packedColor = static_cast<std::uint32_t>(rgba.r) << 24 | static_cast<std::uint32_t>(rgba.g) << 16 |
                                      static_cast<std::uint32_t>(rgba.b) << 8 | rgba.a;
    AppendNumber(key, packedColor);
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
    if (m_SceneObject) {
        // Use the first renderer that exists: image, sprite renderer, raw image.
        if (!m_Image) m_Image = m_SceneObject->Get<Image>();
        if (!m_Image && !m_SpriteRenderer) m_SpriteRenderer = m_SceneObject->Get<SpriteRenderer>();
        if (!m_Image && !m_SpriteRenderer && !m_RawImage) m_RawImage = m_SceneObject->Get<RawImage>();
    }
    return IsRendererSupport();
}

void RendererWrapper::SetActive(bool active) {
    if (m_Image)
        m_Image->SetEnabled(active);
    else if (m_SpriteRenderer)
        m_SpriteRenderer->SetEnabled(active);
    else if (m_RawImage)
        m_RawImage->SetEnabled(active);
}

void RendererWrapper::SetColor(Color color) {
    if (m_Image)
        m_Image->SetColor(color);
    else if (m_SpriteRenderer)
        m_SpriteRenderer->SetColor(color);
    else if (m_RawImage)
        m_RawImage->SetColor(color);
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
    if (m_SpriteRenderer)
        m_SpriteRenderer->SetColor(m_SpriteRenderer->Color().WithAlpha(alpha));
    else
        SetColor(GetColor().WithAlpha(alpha));
}

void RendererWrapper::SetMaterial(Ref<Engine::Material> material) {
    if (m_Image)
        m_Image->SetMaterial(material);
    else if (m_SpriteRenderer)
        m_SpriteRenderer->SetMaterial(material);
    else if (m_RawImage)
        m_RawImage->SetMaterial(material);
}
Ref<Engine::Material> RendererWrapper::GetMaterial() const {
    if (m_Image) return m_Image->Material();
    if (m_SpriteRenderer) return m_SpriteRenderer->Material();
    return m_RawImage ? m_RawImage->Material() : Ref<Engine::Material>();
}
void RendererWrapper::SetMaterialDefault() {
    using DynamicMaterial::Material::Core::SharedMaterial;
    const bool usesSpriteRenderer = m_SpriteRenderer && !m_Image;
    SetMaterial(usesSpriteRenderer ? SharedMaterial::Instance().ALPHA : Ref<Engine::Material>());
}

Ref<Sprite> RendererWrapper::GetSprite() const {
    if (m_Image) return m_Image->Sprite();
    return m_SpriteRenderer ? m_SpriteRenderer->Sprite() : Ref<Sprite>();
}
void RendererWrapper::SetSprite(Ref<Sprite> sprite) {
    if (m_Image)
        m_Image->SetSprite(sprite);
    else if (m_SpriteRenderer)
        m_SpriteRenderer->SetSprite(sprite);
    else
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

static void AppendSprite(std::string& key, const Ref<Sprite>& sprite) {
    const Ref<Texture> texture = sprite ? sprite->Texture() : Ref<Texture>();
    if (!texture) {
        key += "null";
        return;
    }
    AppendObject(key, texture.Get());
    AppendObject(key, sprite.Get());
}

std::string_view RendererWrapper::GetHasCodeWraper() const {
    _changeKey.clear();  // a member, so that its memory is reused
    AppendObject(_changeKey, GetMaterial().Get());
    AppendColor(_changeKey, GetColor());

    if (IsImage()) _changeKey += "I";
    if (IsSpriteRenderer()) _changeKey += "S";
    if (IsRawImage()) _changeKey += "R";

    AppendSprite(_changeKey, GetSprite());
    return _changeKey;
}

// ---- ComponentGraphic

void ComponentGraphic::Describe(TypeBuilder<ComponentGraphic>& type) { type.Base<Component>(); }

RendererWrapper& ComponentGraphic::Wrapper() {
    if (m_wrapper.IsEmpty()) m_wrapper.SetSceneObject(&GetSceneObject());
    return m_wrapper;
}
Tween ComponentGraphic::TweenColor(Color color, float duration) {
    const auto getColor = [this] { return Wrapper().GetColor(); };
    const auto setColor = [this](Color tweenedColor) { Wrapper().SetColor(tweenedColor); };
    return Tweens::To(*this, getColor, setColor, color, duration);
}
Tween ComponentGraphic::TweenFade(float alpha, float duration) {
    const auto getAlpha = [this] { return Wrapper().GetAlpha(); };
    const auto setAlpha = [this](float tweenedAlpha) { Wrapper().SetAlpha(tweenedAlpha); };
    return Tweens::To(*this, getAlpha, setAlpha, alpha, duration);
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
    if (Image)
        Image->SetColor(color);
    else if (Text)
        Text->SetColor(color);
    else if (SpriteRenderer)
        SpriteRenderer->SetColor(color);
    else if (RawImage)
        RawImage->SetColor(color);
}
Ref<Engine::Material> RendererWrapperGroup::RendererPair::Material() const {
    if (Image) return Image->Material();
    if (Text) return Text->Material();
    if (SpriteRenderer) return SpriteRenderer->Material();
    return RawImage ? RawImage->Material() : Ref<Engine::Material>();
}
void RendererWrapperGroup::RendererPair::SetMaterial(Ref<Engine::Material> material) const {
    if (Image)
        Image->SetMaterial(material);
    else if (SpriteRenderer)
        SpriteRenderer->SetMaterial(material);
    else if (RawImage)
        RawImage->SetMaterial(material);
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

template <class Renderer> void RendererWrapperGroup::AddRenderers(Ref<Renderer> RendererPair::*field) {
    using Framework::Core::Extensions::ObjectExtensions;
    constexpr bool includeInactive = false;
    for (Renderer* renderer : ObjectExtensions::GetComponentsWithChildren<Renderer>(*m_SceneObject, includeInactive)) {
        RendererPair pair{.DefaultColor = renderer->Color()};
        pair.*field = renderer;
        m_Renderes.push_back(pair);
    }
}

bool RendererWrapperGroup::Inicialize() {
    m_Renderes.clear();
    if (m_SceneObject) FindRenderers();
    return false;  // no caller uses the result
}
void RendererWrapperGroup::FindRenderers() {
    // Find the active renderers on the object and below it.
    AddRenderers(&RendererPair::Text);
    AddRenderers(&RendererPair::Image);
    AddRenderers(&RendererPair::RawImage);
    AddRenderers(&RendererPair::SpriteRenderer);
    MoveOwnRendererToFront();
    RestoreAndRemoveIgnored();
}
void RendererWrapperGroup::MoveOwnRendererToFront() {
    // GetColor() and GetMaterial() read from the first renderer, which should be the one on the object itself.
    const auto isOnObject = [&](const RendererPair& pair) { return &pair.Component()->GetSceneObject() == m_SceneObject.Get(); };
    const auto ownRenderer = std::find_if(m_Renderes.begin(), m_Renderes.end(), isOnObject);
    if (ownRenderer != m_Renderes.end()) std::iter_swap(m_Renderes.begin(), ownRenderer);
}

void RendererWrapperGroup::RestoreAndRemoveIgnored() {
    const std::vector<Ref<SceneObject>>& ignored = m_IgnoringSceneObjects;
    const auto restoreIfIgnored = [&](const RendererPair& pair) {
        const Ref<SceneObject> object = &pair.Component()->GetSceneObject();
        const bool isIgnored = std::find(ignored.begin(), ignored.end(), object) != ignored.end();
        if (isIgnored) pair.Restore();
        return isIgnored;
    };
    std::erase_if(m_Renderes, restoreIfIgnored);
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
    _changeKey.clear();  // a member, so that its memory is reused
    AppendObject(_changeKey, GetMaterial().Get());
    AppendColor(_changeKey, GetColor());
    _changeKey += "null";
    if (!m_Renderes.empty()) AppendObject(_changeKey, m_Renderes.front().Component());
    AppendNumber(_changeKey, static_cast<std::uint32_t>(m_Renderes.size()));
    return _changeKey;
}

}  // namespace Brindle::Framework::Visuals::DynamicMaterial::Material::Core
