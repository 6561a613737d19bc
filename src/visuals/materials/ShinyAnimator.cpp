#include "visuals/materials/ShinyAnimator.h"

#include "engine/content/Content.h"
#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/core/ProcessState.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/Shader.h"
#include "engine/scene/SceneObject.h"
#include "visuals/materials/DynamicMaterial.h"
#include "visuals/materials/RendererWrapper.h"

using namespace Engine;

namespace Brindle::Framework::Visuals::DynamicMaterial::Animator::Shiny {
namespace {

const int LITESIZE = Shader::Property("_LightSize"), INTENSITY = Shader::Property("_Intensity"), ONLYLIGHT = Shader::Property("_OnlyLight"),
          LIGHTBUMP = Shader::Property("_LightBump"), DISTORTION = Shader::Property("_Distortion"),
          COLORSHINY = Shader::Property("_ColorShiny"), TEXCOORD_ATLAS = Shader::Property("_TexcoordAtlas"),
          SHAPE = Shader::Property("_MainTex2");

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

void ShinyAnimator::ChooseTexture() {
    const ShinyShared& shared = ShinyShared::Instance();
    const bool isBuiltIn = shared.IsInDatabase(ShinyTexture);
    if (_ShinyType == ShinyType::CUSTOM) {
        if (!isBuiltIn) CustomTexture = ShinyTexture;
        ShinyTexture = CustomTexture;
    } else if (isBuiltIn || CustomTexture == ShinyTexture) {
        ShinyTexture = shared.GetTexture(_ShinyType);
    } else {  // a new custom texture
        _ShinyType = ShinyType::CUSTOM;
        CustomTexture = ShinyTexture;
    }
}

void ShinyAnimator::SetAllValues() {
    ChooseTexture();
    if (!m_DynamicMaterial) return;
    _material = m_DynamicMaterial->GetMaterial();
    if (!_material) return;
    _material->Set(LITESIZE, Settings.LightSize);
    _material->Set(INTENSITY, Settings.Intensity);
    _material->Set(ONLYLIGHT, Settings.LightOnly);
    _material->Set(LIGHTBUMP, Settings.LightBump);
    _material->Set(TEXCOORD_ATLAS, m_DynamicMaterial->GetRendererWrapper().GetTextureCoords());
    _material->Set(COLORSHINY, ShinyColor.Evaluate(m_ProgressValue));
    _material->Set(SHAPE, Ref<Texture>(ShinyTexture));
}

void ShinyAnimator::UpdateProgress(float progressValue, bool turnOff) {
    if (!m_DynamicMaterial) return;
    if (turnOff) return m_DynamicMaterial->SetShiny(false);
    if (const std::string_view key = m_DynamicMaterial->GetRendererWrapper().GetHasCodeWraper(); key != m_LastCodeWraper) {
        m_LastCodeWraper = key;
        SetAllValues();  // the image, its colour or its material has changed
    }
    m_DynamicMaterial->SetShiny(true);
    if (!_material) return;
    _material->Set(COLORSHINY, ShinyColor.Evaluate(progressValue));
    _material->Set(DISTORTION, Math::Lerp(ShinyMove.x, ShinyMove.y, progressValue));
}

const ShinyShared& ShinyShared::Instance() {
    static constinit ProcessState<ShinyShared> instance;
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
        default:
            return CENTER;
    }
}
bool ShinyShared::IsInDatabase(Ref<Texture> texture) const {
    return texture && (texture == CLASSIC || texture == LEFT || texture == TOP || texture == CENTER);
}

}  // namespace Brindle::Framework::Visuals::DynamicMaterial::Animator::Shiny
