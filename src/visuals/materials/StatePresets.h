#pragma once
#include "engine/core/TypeBuilder.h"
#include "framework/ui/states/StatePreset.h"
#include "visuals/materials/DynamicMaterial.h"

// State presets for the fields of a DynamicMaterial. The DynamicMaterial shows the new value after its next update.
namespace PluginsExternal::BrindleTogglePresets {
using Brindle::Framework::Visuals::DynamicMaterial::BlendModeFast;
using Brindle::Framework::Visuals::DynamicMaterial::DynamicMaterial;

template <auto Field, class Value> class DynamicMaterialPreset
    : public Orvik::StateControls::StateChange::AStateValuePresetOf<DynamicMaterial, Value> {
    using Preset = Orvik::StateControls::StateChange::AStateValuePresetOf<DynamicMaterial, Value>;

public:
    template <class X> static void Describe(Engine::TypeBuilder<X>& type) { type.template Base<Preset>(); }
    using Preset::ApplyTo;
    void ApplyTo(DynamicMaterial& target) const override { target.*Field = this->PresetState(); }
};
class DynamicMaterialColorPreset : public DynamicMaterialPreset<&DynamicMaterial::Color, Engine::Color> {};
class DynamicMaterialFastBlendModesPreset : public DynamicMaterialPreset<&DynamicMaterial::FastBlendModes, bool> {};
class DynamicMaterialBlendModePreset : public DynamicMaterialPreset<&DynamicMaterial::BlendMode, BlendModeFast::BlendMode> {};

template <float DynamicMaterial::*Field> class DynamicMaterialNumberPreset
    : public Orvik::StateControls::StateChange::AStateValuePresetOf<DynamicMaterial> {
public:
    template <class X> static void Describe(Engine::TypeBuilder<X>& type) {
        type.template Base<AStateValuePresetOf<DynamicMaterial>>().template Field<&X::presetState>("presetState");
    }
    using AStateValuePresetOf::ApplyTo;
    void ApplyTo(DynamicMaterial& target) const override { target.*Field = presetState; }

    float presetState = 0;
};
class DynamicMaterialSaturationPreset : public DynamicMaterialNumberPreset<&DynamicMaterial::Saturation> {};
class DynamicMaterialHuePreset : public DynamicMaterialNumberPreset<&DynamicMaterial::Hue> {};
class DynamicMaterialBrightnessAdditivePreset : public DynamicMaterialNumberPreset<&DynamicMaterial::BrightnessAddictive> {};
class DynamicMaterialBrightnessMultiplyPreset : public DynamicMaterialNumberPreset<&DynamicMaterial::BrightnessMultiply> {};
class DynamicMaterialContrastPreset : public DynamicMaterialNumberPreset<&DynamicMaterial::Contrast> {};

}  // namespace PluginsExternal::BrindleTogglePresets
