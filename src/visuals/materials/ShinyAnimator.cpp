#include "visuals/materials/ShinyAnimator.h"

#include "engine/content/Content.h"
#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/core/Resettable.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/Shader.h"
#include "engine/scene/SceneObject.h"
#include "visuals/materials/DynamicMaterial.h"
#include "visuals/materials/RendererWrapper.h"

using namespace Engine;

namespace Brindle::Framework::Visuals::DynamicMaterial::Animator::Shiny {
namespace {

const int LITESIZE = Shader::Property("_LightSize");
const int INTENSITY = Shader::Property("_Intensity");
const int ONLYLIGHT = Shader::Property("_OnlyLight");
const int LIGHTBUMP = Shader::Property("_LightBump");
const int DISTORTION = Shader::Property("_Distortion");
const int COLORSHINY = Shader::Property("_ColorShiny");
const int TEXCOORD_ATLAS = Shader::Property("_TexcoordAtlas");
const int LIGHT_TEXTURE = Shader::Property("_MainTex2");

}  // namespace

void ShinySettings::Describe(TypeBuilder<ShinySettings>& type) {
    type.Field<&ShinySettings::LightSize>("LightSize")
        .Field<&ShinySettings::LightOnly>("LightOnly")
        .Field<&ShinySettings::LightBump>("LightBump")
        .Field<&ShinySettings::Intensity>("Intensity");
}

void ShinyAnimator::Describe(TypeBuilder<ShinyAnimator>& type) {
    type.Base<TimeAnimatorEngine>()
        .Field<&ShinyAnimator::_ShinyType>("_ShinyType")
        .Field<&ShinyAnimator::ShinyTexture>("ShinyTexture")
        .Field<&ShinyAnimator::ShinyMove>("ShinyMove")
        .Field<&ShinyAnimator::ShinyColor>("ShinyColor")
        .Field<&ShinyAnimator::Settings>("Settings");
}

void ShinyAnimator::OnWake() {
    TimeAnimatorEngine::OnWake();
    Init();
    if (!m_DynamicMaterial) Log::Warning("'" + Name() + "' cannot shine without a DynamicMaterial", this);
}
void ShinyAnimator::Init() {
    if (!m_DynamicMaterial) m_DynamicMaterial = Get<DynamicMaterial>();
}
void ShinyAnimator::OnEnable() {
    TimeAnimatorEngine::OnEnable();
    Init();
    SetAllValues();
}

void ShinyAnimator::MatchTypeAndTexture() {
    // If ShinyTexture has been set to a texture that is not built in, change the type to CUSTOM.
    const ShinyShared& builtInTextures = ShinyShared::Instance();
    const bool isNewCustomTexture = !builtInTextures.IsInDatabase(ShinyTexture) && ShinyTexture != CustomTexture;
    if (isNewCustomTexture) {
        _ShinyType = ShinyType::CUSTOM;
        CustomTexture = ShinyTexture;
    }

    // Use the texture of the type. Each type except CUSTOM has a built-in texture.
    if (_ShinyType == ShinyType::CUSTOM)
        ShinyTexture = CustomTexture;
    else
        ShinyTexture = builtInTextures.GetTexture(_ShinyType);
}

void ShinyAnimator::SetAllValues() {
    MatchTypeAndTexture();
    if (!m_DynamicMaterial) return;

    // The DynamicMaterial may have selected another material since the last call.
    _material = m_DynamicMaterial->GetMaterial();
    if (!_material) return;

    // Write the shader properties of the shine.
    _material->Set(LITESIZE, Settings.LightSize);
    _material->Set(INTENSITY, Settings.Intensity);
    _material->Set(ONLYLIGHT, Settings.LightOnly);
    _material->Set(LIGHTBUMP, Settings.LightBump);
    const Vec4 imageInAtlas = m_DynamicMaterial->GetRendererWrapper().GetTextureCoords();
    _material->Set(TEXCOORD_ATLAS, imageInAtlas);
    _material->Set(COLORSHINY, ShinyColor.Evaluate(m_ProgressValue));
    _material->Set(LIGHT_TEXTURE, Ref<Texture>(ShinyTexture));
}

void ShinyAnimator::SetAllValuesIfRendererChanged() {
    // The key changes with the sprite, its colour and its material.
    const std::string_view changeKey = m_DynamicMaterial->GetRendererWrapper().GetHasCodeWraper();
    if (changeKey == m_LastCodeWraper) return;
    m_LastCodeWraper = changeKey;
    SetAllValues();
}

void ShinyAnimator::UpdateProgress(float progressValue, bool turnOff) {
    if (!m_DynamicMaterial) return;
    if (turnOff)
        m_DynamicMaterial->SetShiny(false);
    else
        ShowLight(progressValue);
}
void ShinyAnimator::ShowLight(float progress) {
    SetAllValuesIfRendererChanged();
    m_DynamicMaterial->SetShiny(true);
    if (_material) MoveLight(progress);
}
void ShinyAnimator::MoveLight(float progress) {
    const float lightPosition = Math::Lerp(ShinyMove.x, ShinyMove.y, progress);
    _material->Set(COLORSHINY, ShinyColor.Evaluate(progress));
    _material->Set(DISTORTION, lightPosition);
}

const ShinyShared& ShinyShared::Instance() {
    static constinit Resettable<ShinyShared> instance;
    return *instance;
}
ShinyShared::ShinyShared() {
    const auto load = [](Ref<Texture>& texture, const char* path) {
        texture = Content::Load<Texture>(path);
        if (texture) texture->SetWrap(TextureWrap::Repeat);
    };
    load(CLASSIC, "ShinyClassic");
    load(LEFT, "ShinyLeft");
    load(TOP, "ShinyTop");
    load(CENTER, "ShinyCenter");
}
Ref<Texture> ShinyShared::GetTexture(ShinyAnimator::ShinyType type) const {
    switch (type) {
        case ShinyAnimator::ShinyType::CLASSIC:
            return CLASSIC;
        case ShinyAnimator::ShinyType::LEFT:
            return LEFT;
        case ShinyAnimator::ShinyType::TOP:
            return TOP;
        default:  // CENTER; the type CUSTOM has no built-in texture
            return CENTER;
    }
}
bool ShinyShared::IsInDatabase(Ref<Texture> texture) const {
    return texture && (texture == CLASSIC || texture == LEFT || texture == TOP || texture == CENTER);
}

}  // namespace Brindle::Framework::Visuals::DynamicMaterial::Animator::Shiny
