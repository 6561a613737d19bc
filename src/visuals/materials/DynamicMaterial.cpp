#include "visuals/materials/DynamicMaterial.h"

#include <algorithm>
#include <array>
#include <optional>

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

constexpr float ColorCheckInterval = 1;           // seconds
constexpr float ContinuousColorCheckSeconds = 1;  // after a change or OnEnable(), the colours are compared in every frame for this time

using ColorCodeParts = std::array<std::string_view, 9>;

// Returns the texts between the separators '|', or nullopt if the number of parts is wrong.
std::optional<ColorCodeParts> SplitColorCode(std::string_view code) {
    ColorCodeParts parts;
    const auto separatorCount = static_cast<std::size_t>(std::ranges::count(code, '|'));
    if (separatorCount + 1 != parts.size()) return std::nullopt;

    std::size_t start = 0;
    for (std::string_view& part : parts) {
        const std::size_t end = std::min(code.find('|', start), code.size());  // no separator follows the last part
        part = code.substr(start, end - start);
        start = end + 1;
    }
    return parts;
}

// ParseBlendMode and ParseNumber return false and describe the error if the text is invalid.
template <class Mode> bool ParseBlendMode(std::string_view text, Mode& mode, std::string& error) {
    for (const EnumName& entry : NamesOfEnum<Mode>()) {
        if (Text::ToLower(entry.Name) != Text::ToLower(text)) continue;
        mode = static_cast<Mode>(entry.Value);
        return true;
    }
    error = "'" + std::string(text) + "' is not a blend mode";
    return false;
}
bool ParseNumber(std::string_view text, float& number, std::string& error) {
    const std::optional<double> parsed = Text::ParseNumber(text);
    if (!parsed) {
        error = "'" + std::string(text) + "' is not a number";
        return false;
    }
    number = static_cast<float>(*parsed);
    return true;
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

void DynamicMaterial::SetValue(float& field, float& offsetField, float value, bool offset, CoreSetter setInCore) {
    if (offset)
        offsetField = value;
    else
        field = value;
    if (m_Enabled && m_DynamicShaderCore) (*m_DynamicShaderCore.*setInCore)(field + offsetField);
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

    // BlendMode has a few fast modes, _BlendMode has the slower modes of image editors.
    if (FastBlendModes)
        core.SetBlendMode(BlendMode);
    else
        core.SetBlendMode(_BlendMode);

    // Add the offsets, which animators set, to the fields.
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
    const auto getColor = [this] { return Color; };
    const auto setColor = [this](Engine::Color tweenedColor) { SetColor(tweenedColor); };
    Tween tween = Tweens::To(*this, getColor, setColor, color, duration);
    tween.SetDelay(delay);
    tween.OnComplete({this, [this] { m_TweenerInProgress = false; }});
    return tween;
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

    // Other code may write the fields directly, or change the colour of the renderer.
    const bool haveFieldsChanged = CurrentValues() != _lastValues;
    if (haveFieldsChanged)
        ApplyChangedFields();
    else
        CheckColorDiff();
    RedrawMaterial();
}
void DynamicMaterial::ApplyChangedFields() {
    SyncColor();  // must come first, because it may change Color, which CurrentValues() reads
    _lastValues = CurrentValues();
    SetAllValues();
}
void DynamicMaterial::RedrawMaterial() {
    // Redraw() may select another material for the new values.
    m_DynamicShaderCore->Redraw();
    const Ref<Engine::Material>& material = m_DynamicShaderCore->GetMaterial();
    if (material != m_RendererWrapper->GetMaterial()) m_RendererWrapper->SetMaterial(material);
}

// Compares Color with the colour of the renderer now, even if the next check is not due yet.
void DynamicMaterial::SyncColor() {
    // While the colours are compared once per second, both may have changed since the last check. In this case, Color wins.
    const bool isContinuousCheck = m_CheckImidialtyTime > 0;
    if (!isContinuousCheck && Color != _lastValues.Color) m_RendererWrapper->SetColor(Color);
    m_CheckColorDiftTime = 0;
    CheckColorDiff();
}
bool DynamicMaterial::IsColorCheckDue() const {
    // The colours are compared once per interval, but in every frame for a short time after a change.
    const bool hasIntervalEnded = m_CheckColorDiftTime <= 0;
    const bool isEveryFrameChecked = m_CheckImidialtyTime > 0;
    return hasIntervalEnded || isEveryFrameChecked;
}

void DynamicMaterial::CheckColorDiff() {
    const float deltaTime = GetDeltaTime();
    m_CheckColorDiftTime -= deltaTime;
    m_CheckImidialtyTime -= deltaTime;
    if (!m_RendererWrapper || !IsColorCheckDue()) return;
    m_CheckColorDiftTime = ColorCheckInterval;
    ApplyChangedColor();
}
void DynamicMaterial::ApplyChangedColor() {
    // Find out which of the two colours has changed.
    const Engine::Color rendererColor = m_RendererWrapper->GetColor();
    const bool hasRendererChanged = rendererColor != m_LastColor;
    const bool hasFieldChanged = Color != m_LastColor;
    if (!hasRendererChanged && !hasFieldChanged) return;
    m_CheckImidialtyTime = ContinuousColorCheckSeconds;

    // Make both colours equal again. If both have changed, the colour of the renderer wins.
    SetColor(hasRendererChanged ? rendererColor : Color);
    m_LastColor = Color;
}

void DynamicMaterial::OnEnable() {
    m_Enabled = true;
    m_CheckImidialtyTime = ContinuousColorCheckSeconds;  // for this time, the colours are compared in every frame
    UpdateInEditorCore::OnEnable();
    if (!_wasEnabled) {
        _wasEnabled = true;
        OnFirstEnable();
    }

    // Show the current values already in this frame. In a group, OnUpdate() checks only the colour of the first renderer, so set the colour
    // of all renderers.
    OnUpdate();
    m_RendererWrapper->SetColor(Color);
}
void DynamicMaterial::OnFirstEnable() {
    // If the wrapper was created before this component was enabled, search for renderers again: more of them may be active now.
    if (m_RendererWrapper) m_RendererWrapper->Inicialize();
    EnsureCreated();
    if (!m_RendererWrapper->IsRendererSupport()) Log::Warning("'" + Name() + "' has no image whose colours could change", this);
    SetAllValues();  // also sets the colour of the renderer
    m_LastColor = Color;
}
void DynamicMaterial::OnDisable() {
    if (m_RendererWrapper) SyncColor();
    m_Enabled = false;
    UpdateInEditorCore::OnDisable();
    if (!m_RendererWrapper) return;
    m_DynamicShaderCore->SetShiny(false);
    m_RendererWrapper->SetMaterialDefault();
    m_LastColor = m_RendererWrapper->GetColor();  // in a group, SetMaterialDefault() has restored the original colours
}
void DynamicMaterial::OnDestroy() {
    UpdateInEditorCore::OnDestroy();
    if (!m_RendererWrapper) return;  // EnsureCreated() was never called

    // The renderer may outlive this component, so give it back its default material.
    m_RendererWrapper->SetMaterialDefault();
    m_RendererWrapper.reset();
    m_DynamicShaderCore.reset();

    if (m_TweenerInProgress) {
        m_TweenerInProgress = false;
        Tweens::Kill(*this);
    }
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

// Leaves the colour unchanged if the text is invalid.
static void ParseColor(std::string_view text, Engine::Color& color) {
    try {
        color = Orvik::Utils::ColorHelper::ConvertStringToColor(text);
    } catch (const std::exception&) {  // an invalid colour is ignored
    }
}

// Copies the values of the code to the fields. Returns false if the code is invalid, but may already have changed some fields.
bool DynamicMaterial::TryApplyColorCode(std::string_view code, std::string& error) {
    // Give each part of the code a name. An example is "On|Alpha|0|FFFFFFFF|0|0|0|0|Off".
    const std::optional<ColorCodeParts> parts = SplitColorCode(code);
    if (!parts) return false;
    const auto& [fastBlendModes, mode, saturation, color, hue, brightnessAdd, brightnessMultiply, contrast, mask] = *parts;

    // Copy the parts to the fields, up to the first invalid blend mode or number.
    FastBlendModes = fastBlendModes == "On";
    auto& fastMode = BlendMode;
    auto& advancedMode = _BlendMode;
    const bool isModeValid = FastBlendModes ? ParseBlendMode(mode, fastMode, error) : ParseBlendMode(mode, advancedMode, error);
    if (!isModeValid) return false;
    if (!ParseNumber(saturation, Saturation, error)) return false;
    ParseColor(color, Color);
    if (!ParseNumber(hue, Hue, error)) return false;
    if (!ParseNumber(brightnessAdd, BrightnessAddictive, error)) return false;
    if (!ParseNumber(brightnessMultiply, BrightnessMultiply, error)) return false;
    if (!ParseNumber(contrast, Contrast, error)) return false;
    MaskEnabled = mask == "On";
    return true;
}

void DynamicMaterial::SetColorCode(std::string_view code) {
    std::string appliedCode(code), error;
    const bool isValid = TryApplyColorCode(code, error);
    if (!isValid) {
        WarnOfInvalidColorCode(error);
        appliedCode = GetColorCode();  // the code of the current values
    }

    ColorCode = appliedCode;
    m_LastColorCode = appliedCode;
    if (m_Enabled) SetAllValues();
}
void DynamicMaterial::WarnOfInvalidColorCode(const std::string& error) const {
    // The warning quotes the stored ColorCode. If the new code has the wrong number of parts, `error` is empty.
    std::string message = "DYNAMIC MATERIAL INVALID COLOR CODE";
    if (error.empty())
        message += ColorCode;
    else
        message += ": " + ColorCode + " " + error;
    Log::Warning(message, this);
}

void DynamicMaterial::ColorCodeValidate() {
    if (!m_RendererWrapper || !IsActiveAndEnabled()) return;
    const std::string currentCode = GetColorCode();
    const bool haveFieldsChanged = currentCode != m_LastColorCode;
    const bool hasCodeChanged = ColorCode != m_LastColorCode;
    if (haveFieldsChanged)
        SetColorCode(currentCode);
    else if (hasCodeChanged)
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
