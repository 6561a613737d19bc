#pragma once
#include "engine/motion/Animator.h"
#include "engine/render/Material.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "framework/core/StylePresets.h"
#include "framework/ui/states/StatePreset.h"
#include "framework/ui/states/ToggleableBehaviour.h"

namespace Orvik::StateControls::StateChange::StateValuePresets {

template <class T, class U> class ValuePreset : public AStateValuePresetOf<T, U> {
public:
    template <class X> static void Describe(Engine::TypeBuilder<X>& type) { type.template Base<AStateValuePresetOf<T, U>>(); }
};

class AnimatorPlayPreset : public ValuePreset<Engine::Animator, std::string> {  // the value is the name of the animator state to play
public:
    void ApplyTo(Engine::Animator& animator) const override { animator.Play(PresetState()); }
};
class BehaviourEnabledPreset : public ValuePreset<Engine::Component, bool> {
public:
    void ApplyTo(Engine::Component& component) const override { component.SetEnabled(PresetState()); }
};
class CanvasGroupAlphaPreset : public ValuePreset<Engine::CanvasGroup, float> {
public:
    void ApplyTo(Engine::CanvasGroup& group) const override { group.SetAlpha(PresetState()); }
};
class SceneObjectActivePreset : public ValuePreset<Engine::SceneObject, bool> {
public:
    void ApplyTo(Engine::SceneObject& object) const override { object.SetActive(PresetState()); }
};
class GraphicColorPreset : public ValuePreset<Engine::Graphic, Engine::Color> {
public:
    void ApplyTo(Engine::Graphic& graphic) const override { graphic.SetColor(PresetState()); }
};
class GraphicMaterialPreset : public ValuePreset<Engine::Graphic, Engine::Ref<Engine::Material>> {
public:
    void ApplyTo(Engine::Graphic& graphic) const override { graphic.SetMaterial(PresetState()); }
};
class GraphicStyleColorPreset : public ValuePreset<Engine::Graphic, Engine::Ref<Presets::ColorStylePreset>> {
public:
    void ApplyTo(Engine::Graphic& graphic) const override {
        if (PresetState()) graphic.SetColor(PresetState()->Color);
    }
};
class ImageSpritePreset : public ValuePreset<Engine::Image, Engine::Ref<Engine::Sprite>> {
public:
    void ApplyTo(Engine::Image& image) const override { image.SetSprite(PresetState()); }
};
class RectTransformAnchoredPositionPreset : public ValuePreset<Engine::RectTransform, Engine::Vec2> {
public:
    void ApplyTo(Engine::RectTransform& rectangle) const override { rectangle.SetAnchoredPosition(PresetState()); }
};
class RectTransformPivotPreset : public ValuePreset<Engine::RectTransform, Engine::Vec2> {
public:
    void ApplyTo(Engine::RectTransform& rectangle) const override { rectangle.SetPivot(PresetState()); }
};
class RectTransformSizeDeltaPreset : public ValuePreset<Engine::RectTransform, Engine::Vec2> {
public:
    void ApplyTo(Engine::RectTransform& rectangle) const override { rectangle.SetSizeDelta(PresetState()); }
};
class SelectableInteractablePreset : public ValuePreset<Engine::Selectable, bool> {
public:
    void ApplyTo(Engine::Selectable& control) const override { control.SetInteractable(PresetState()); }
};
class StatePresetApply : public AStateValuePresetOf<StatePresetBehaviour> {
public:
    static void Describe(Engine::TypeBuilder<StatePresetApply>& type) { type.Base<AStateValuePresetOf<StatePresetBehaviour>>(); }
    void ApplyTo(StatePresetBehaviour& behaviour) const override { behaviour.Apply(); }
};
class ToggleableStatePreset : public ValuePreset<Toggle::AToggleableBehaviour, bool> {
public:
    void ApplyTo(Toggle::AToggleableBehaviour& toggle) const override { toggle.SetState(PresetState()); }
};
class TransformPositionPreset : public ValuePreset<Engine::Transform, Engine::Vec3> {
public:
    static void Describe(Engine::TypeBuilder<TransformPositionPreset>& type);
    void ApplyTo(Engine::Transform& transform) const override;
    bool SetLocal = false;
};
class TransformRotationPreset : public ValuePreset<Engine::Transform, Engine::Vec3> {  // the value contains Euler angles in degrees
public:
    static void Describe(Engine::TypeBuilder<TransformRotationPreset>& type);
    void ApplyTo(Engine::Transform& transform) const override;
    bool SetLocal = false;
};
class TransformScalePreset : public ValuePreset<Engine::Transform, Engine::Vec3> {  // the value is the local scale
public:
    void ApplyTo(Engine::Transform& transform) const override { transform.SetLocalScale(PresetState()); }
};

}  // namespace Orvik::StateControls::StateChange::StateValuePresets
