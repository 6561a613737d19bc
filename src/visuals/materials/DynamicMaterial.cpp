#include "visuals/materials/DynamicMaterial.h"

#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/core/TypeBuilder.h"
#include "engine/motion/Tweens.h"
#include "engine/scene/SceneObject.h"
#include "framework/data/PictureHelpers.h"
#include "framework/ui/localization/RichTextBuilder.h"
#include "visuals/materials/RendererWrapper.h"

using namespace Engine;

namespace Brindle::Framework::Visuals::DynamicMaterial {
namespace {

constexpr float CheckSeconds = 1;

std::vector<std::string_view> Split(std::string_view code) {
    std::vector<std::string_view> parts;
    std::size_t end = code.find('|');
    while (end != std::string_view::npos) {
        parts.push_back(code.substr(0, end));
        code.remove_prefix(end + 1);
        end = code.find('|');
    }
    parts.push_back(code);
    return parts;
}

template <class Mode> bool ReadMode(std::string_view text, Mode& mode) {
    for (const EnumName& entry : NamesOfEnum<Mode>())
        if (Text::ToLower(entry.Name) == Text::ToLower(text)) {
            mode = static_cast<Mode>(entry.Value);
            return true;
        }
    return false;
}

}  // namespace

void DynamicMaterial::Describe(TypeBuilder<DynamicMaterial>& type) {
    type.Base<UpdateInEditorCore>()
        .Field<&DynamicMaterial::FastBlendModes>("FastBlendModes")
        .Field<&DynamicMaterial::BlendMode>("BlendMode")
        .Field<&DynamicMaterial::_BlendMode>("_BlendMode")
        .Field<&DynamicMaterial::Saturation>("Saturation")
        .Field<&DynamicMaterial::Color>("Color")
        .Field<&DynamicMaterial::Hue>("Hue")
        .Field<&DynamicMaterial::BrightnessAddictive>("BrightnessAddictive")
        .Field<&DynamicMaterial::BrightnessMultiply>("BrightnessMultiply")
        .Field<&DynamicMaterial::Contrast>("Contrast")
        .Field<&DynamicMaterial::MaskEnabled>("MaskEnabled")
        .Field<&DynamicMaterial::ForceTint>("ForceTint")
        .Field<&DynamicMaterial::ColorCode>("ColorCode");
}

DynamicMaterial::DynamicMaterial() = default;
DynamicMaterial::~DynamicMaterial() = default;

// ---- Values

void DynamicMaterial::SetValue(float& field, float& offsetField, float value, bool offset,
                               void (Material::Core::DynamicShaderCore::*set)(float)) {
    if (offset)
        offsetField = value;
    else
        field = value;
    if (m_Enabled && m_DynamicShaderCore) (*m_DynamicShaderCore.*set)(field + offsetField);
}
void DynamicMaterial::SetSaturation(float value, bool offset) {
    SetValue(Saturation, m_OffsetSaturation, value, offset, &Material::Core::DynamicShaderCore::SetSaturation);
}
void DynamicMaterial::SetHue(float value, bool offset) {
    SetValue(Hue, m_OffsetHue, value, offset, &Material::Core::DynamicShaderCore::SetHue);
}
void DynamicMaterial::SetBrightnessAddictive(float value, bool offset) {
    SetValue(BrightnessAddictive, m_OffsetBrightnessAddictive, value, offset, &Material::Core::DynamicShaderCore::SetBrightnessAdd);
}
void DynamicMaterial::SetBrightnessMultiply(float value, bool offset) {
    SetValue(BrightnessMultiply, m_OffsetBrightnessMultiply, value, offset, &Material::Core::DynamicShaderCore::SetBrightnessMultiply);
}
void DynamicMaterial::SetContrast(float value, bool offset) {
    SetValue(Contrast, m_OffsetContrast, value, offset, &Material::Core::DynamicShaderCore::SetContrast);
}

void DynamicMaterial::SetColor(Engine::Color color) {
    Color = color;
    if (!m_Enabled || !m_DynamicShaderCore) return;
    m_DynamicShaderCore->SetColor(color);
    m_RendererWrapper->SetColor(color);
}
void DynamicMaterial::SetMaskGui(bool mask) {
    MaskEnabled = mask;
    if (m_Enabled && m_DynamicShaderCore) m_DynamicShaderCore->SetMask(mask);
}
void DynamicMaterial::SetForceTint(bool force) {
    ForceTint = force;
    if (m_Enabled && m_DynamicShaderCore) m_DynamicShaderCore->SetForceTint(force);
}
void DynamicMaterial::SetShiny(bool shiny) {
    if (m_Enabled && m_DynamicShaderCore) m_DynamicShaderCore->SetShiny(shiny);
}
void DynamicMaterial::SetBlendMode(BlendModeFast::BlendMode mode) {
    FastBlendModes = true;
    BlendMode = mode;
    if (m_Enabled && m_DynamicShaderCore) m_DynamicShaderCore->SetBlendMode(mode);
}
void DynamicMaterial::SetBlendMode(BlendModeFast::_BlendMode mode) {
    FastBlendModes = false;
    _BlendMode = mode;
    if (m_Enabled && m_DynamicShaderCore) m_DynamicShaderCore->SetBlendMode(mode);
}

void DynamicMaterial::CopyValuesToCore() {
    Material::Core::DynamicShaderCore& core = *m_DynamicShaderCore;
    if (FastBlendModes)
        core.SetBlendMode(BlendMode);
    else
        core.SetBlendMode(_BlendMode);
    core.SetSaturation(Saturation + m_OffsetSaturation);
    core.SetHue(Hue + m_OffsetHue);
    core.SetColor(Color);
    core.SetBrightnessAdd(BrightnessAddictive + m_OffsetBrightnessAddictive);
    core.SetBrightnessMultiply(BrightnessMultiply + m_OffsetBrightnessMultiply);
    core.SetContrast(Contrast + m_OffsetContrast);
    core.SetMask(MaskEnabled);
    core.SetForceTint(ForceTint);
}
void DynamicMaterial::SetAllValues() {
    if (!m_DynamicShaderCore) return;
    CopyValuesToCore();
    m_RendererWrapper->SetColor(Color);
}

Tween DynamicMaterial::TweenColor(Engine::Color color, float duration, float delay) {
    if (m_TweenerInProgress) Tweens::Kill(*this);
    m_TweenerInProgress = true;
    return Tweens::To(
               *this, [this] { return Color; }, [this](Engine::Color step) { SetColor(step); }, color, duration)
        .SetDelay(delay)
        .OnComplete({this, [this] { m_TweenerInProgress = false; }});
}
Tween DynamicMaterial::TweenAlpha(float alpha, float duration, float delay) { return TweenColor(Color.WithAlpha(alpha), duration, delay); }

// ---- Update

std::unique_ptr<IRendererWrapper> DynamicMaterial::MakeRendererWrapper() const { return std::make_unique<RendererWrapper>(); }

void DynamicMaterial::EnsureCreated() {
    if (m_DynamicShaderCore) return;
    m_DynamicShaderCore = std::make_unique<Material::Core::DynamicShaderCore>();
    m_RendererWrapper = MakeRendererWrapper();
    m_RendererWrapper->SetSceneObject(&GetSceneObject());
    CopyValuesToCore();
    m_DynamicShaderCore->Redraw();
    _lastValues = CurrentValues();
}

IRendererWrapper& DynamicMaterial::GetRendererWrapper() {
    EnsureCreated();
    return *m_RendererWrapper;
}
Ref<Engine::Material> DynamicMaterial::GetMaterial() {
    EnsureCreated();
    return m_DynamicShaderCore->GetMaterial();
}

DynamicMaterial::Values DynamicMaterial::CurrentValues() const {
    return {FastBlendModes, BlendMode, _BlendMode, Color, Saturation, Hue, BrightnessAddictive, BrightnessMultiply, Contrast, MaskEnabled};
}

void DynamicMaterial::OnUpdate() {
    if (!m_Enabled) return;
    EnsureCreated();
    if (CurrentValues() == _lastValues) {
        CheckColorDiff();
    } else {
        CheckColorNow();
        _lastValues = CurrentValues();
        SetAllValues();
    }
    m_DynamicShaderCore->Redraw();
    const Ref<Engine::Material>& material = m_DynamicShaderCore->GetMaterial();
    if (material != m_RendererWrapper->GetMaterial()) m_RendererWrapper->SetMaterial(material);
}

// Checks the colours at once. Otherwise, a colour that other code has given the renderer since the last check would be overwritten.
void DynamicMaterial::CheckColorNow() {
    if (m_CheckImidialtyTime <= 0 && Color != _lastValues.Color)
        m_RendererWrapper->SetColor(Color);  // Color has just changed, so it is the newer one
    m_CheckColorDiftTime = 0;
    CheckColorDiff();
}
void DynamicMaterial::CheckColorDiff() {
    const float delta = GetDeltaTime();
    m_CheckColorDiftTime -= delta;
    m_CheckImidialtyTime -= delta;
    if (!m_RendererWrapper || (m_CheckImidialtyTime <= 0 && m_CheckColorDiftTime > 0)) return;
    m_CheckColorDiftTime = CheckSeconds;
    const Engine::Color drawn = m_RendererWrapper->GetColor();
    if (drawn == m_LastColor && Color == m_LastColor) return;
    m_CheckImidialtyTime = CheckSeconds;
    SetColor(drawn == m_LastColor ? Color : drawn);  // a colour that other code has given the renderer is kept
    m_LastColor = Color;
}

void DynamicMaterial::OnEnable() {
    m_Enabled = true;
    m_CheckImidialtyTime = CheckSeconds;
    UpdateInEditorCore::OnEnable();
    if (!std::exchange(_wasEnabled, true)) OnFirstEnable();
    OnUpdate();
    m_RendererWrapper->SetColor(Color);  // CheckColorDiff() compares only the first renderer of a group
}
void DynamicMaterial::OnFirstEnable() {
    if (m_RendererWrapper) m_RendererWrapper->Inicialize();  // GetRendererWrapper() may have created it when fewer objects were active
    EnsureCreated();
    if (!m_RendererWrapper->IsRendererSupport()) Log::Warning("'" + Name() + "' has no image whose colours could change", this);
    SetAllValues();  // the authored Color replaces the renderer's own colour
    m_LastColor = Color;
}
void DynamicMaterial::OnDisable() {
    if (m_RendererWrapper) CheckColorNow();
    m_Enabled = false;
    UpdateInEditorCore::OnDisable();
    if (!m_RendererWrapper) return;
    m_DynamicShaderCore->SetShiny(false);  // a ShinyAnimator turns this on in each frame, but may be gone at the next enable
    m_RendererWrapper->SetMaterialDefault();
    m_LastColor = m_RendererWrapper->GetColor();  // a group has restored the original colours; this must not count as a change
}
void DynamicMaterial::OnDestroy() {
    UpdateInEditorCore::OnDestroy();
    if (!m_RendererWrapper) return;
    m_RendererWrapper->SetMaterialDefault();
    m_RendererWrapper.reset();
    m_DynamicShaderCore.reset();
    if (std::exchange(m_TweenerInProgress, false)) Tweens::Kill(*this);
}

// ---- The colour code

float DynamicMaterial::GetColorCodeFast() const {
    const float mode = FastBlendModes ? static_cast<float>(BlendMode) + 0.01f : static_cast<float>(_BlendMode);
    return mode + (MaskEnabled ? 1.f : 0.f) + (FastBlendModes ? 1.f : 0.f) + Saturation * 2 + (Color.r + Color.g + Color.b + Color.a) * 3 +
           Hue * 5 + BrightnessAddictive * 7 + BrightnessMultiply * 11 + Contrast * 13;
}

std::string DynamicMaterial::GetColorCode() const {
    std::string code = FastBlendModes ? "On|" : "Off|";
    code += FastBlendModes ? NameOf(BlendMode) : NameOf(_BlendMode);
    code += "|" + Text::FormatNumber(Saturation) + "|" + Orvik::LocalizationUtils::ToHexRGBA(Color);
    for (const float value : {Hue, BrightnessAddictive, BrightnessMultiply, Contrast}) code += "|" + Text::FormatNumber(value);
    return code + (MaskEnabled ? "|On" : "|Off");
}

bool DynamicMaterial::ReadColorCode(std::string_view code, std::string& error) {
    const std::vector<std::string_view> parts = Split(code);
    if (parts.size() != 9) return false;
    const auto fail = [&](std::string_view part, const char* expected) {
        error = "'" + std::string(part) + "' is not a " + expected;
        return false;
    };
    const auto read = [&](std::size_t index, float& field) {
        const std::optional<double> number = Text::ParseNumber(parts[index]);
        if (!number) return fail(parts[index], "number");
        field = static_cast<float>(*number);
        return true;
    };
    FastBlendModes = parts[0] == "On";
    const bool isModeRead = FastBlendModes ? ReadMode(parts[1], BlendMode) : ReadMode(parts[1], _BlendMode);
    if (!isModeRead) return fail(parts[1], "blend mode");
    if (!read(2, Saturation)) return false;
    try {
        Color = Orvik::Utils::ColorHelper::ConvertStringToColor(parts[3]);
    } catch (const std::exception&) {  // the colour stays as it is
    }
    if (!read(4, Hue) || !read(5, BrightnessAddictive) || !read(6, BrightnessMultiply) || !read(7, Contrast)) return false;
    MaskEnabled = parts[8] == "On";
    return true;
}

void DynamicMaterial::SetColorCode(std::string_view code) {
    std::string error, accepted(code);
    if (!ReadColorCode(code, error)) {
        Log::Warning("DYNAMIC MATERIAL INVALID COLOR CODE" + (error.empty() ? ColorCode : ": " + ColorCode + " " + error), this);
        accepted = GetColorCode();
    }
    ColorCode = accepted;
    m_LastColorCode = accepted;
    if (m_Enabled) SetAllValues();
}

void DynamicMaterial::ColorCodeValidate() {
    if (!m_RendererWrapper || !IsActiveAndEnabled()) return;
    const std::string current = GetColorCode();
    if (m_LastColorCode != current)
        SetColorCode(current);
    else if (m_LastColorCode != ColorCode)
        SetColorCode(std::string(ColorCode));
}

// ---- Groups

void DynamicMaterialGroup::Describe(TypeBuilder<DynamicMaterialGroup>& type) {
    type.Base<DynamicMaterial>().Field<&DynamicMaterialGroup::IgnoreSceneObjects>("IgnoreSceneObjects");
}
std::unique_ptr<IRendererWrapper> DynamicMaterialGroup::MakeRendererWrapper() const {
    auto group = std::make_unique<Material::Core::RendererWrapperGroup>();
    group->SetIgnoreListSceneObjects(IgnoreSceneObjects);
    return group;
}

}  // namespace Brindle::Framework::Visuals::DynamicMaterial
