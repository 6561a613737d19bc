#include "visuals/materials/ColorAnimators.h"

#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/core/TypeBuilder.h"
#include "engine/scene/SceneObject.h"
#include "visuals/materials/DynamicMaterial.h"

using namespace Engine;

namespace Brindle::Framework::Visuals::DynamicMaterial::Animator {

void DynamicMaterialAnimator::Describe(TypeBuilder<DynamicMaterialAnimator>& type) {
    type.Base<TimeAnimatorEngine>()
        .Field<&DynamicMaterialAnimator::_Transition>("_Transition")
        .Field<&DynamicMaterialAnimator::FromTo>("FromTo")
        .Field<&DynamicMaterialAnimator::Color>("Color");
}
void DynamicMaterialAnimator::OnWake() {
    TimeAnimatorEngine::OnWake();
    m_DynamicMaterial = Get<DynamicMaterial>();
    if (!m_DynamicMaterial) Log::Warning("'" + Name() + "' has no DynamicMaterial to animate", this);
}
void DynamicMaterialAnimator::UpdateProgress(float progressValue, bool turnOff) {
    if (!m_DynamicMaterial) return;
    DynamicMaterial& target = *m_DynamicMaterial;
    if (_offsetTransition && (turnOff || *_offsetTransition != _Transition)) {
        SetOffset(*_offsetTransition, 0);  // other animators may use the other offsets
        _offsetTransition.reset();
    }
    if (turnOff) return;

    const float value = Math::Lerp(FromTo.x, FromTo.y, progressValue);
    if (_Transition == Transition::Alpha) return target.SetAlpha(value);
    if (_Transition == Transition::Color) return target.SetColor(Color.Evaluate(progressValue));
    SetOffset(_Transition, value);
    _offsetTransition = _Transition;
}
void DynamicMaterialAnimator::SetOffset(Transition transition, float value) {
    DynamicMaterial& target = *m_DynamicMaterial;
    switch (transition) {
        case Transition::BrightnessMultiply:
            return target.SetBrightnessMultiply(value, true);
        case Transition::BrightnessAdditive:
            return target.SetBrightnessAddictive(value, true);
        case Transition::Saturation:
            return target.SetSaturation(value, true);
        case Transition::Contrast:
            return target.SetContrast(value, true);
        case Transition::Hue:
            return target.SetHue(value, true);
        case Transition::Alpha:
        case Transition::Color:
            return;
    }
}

void ColorBasicAnimator::Describe(TypeBuilder<ColorBasicAnimator>& type) {
    type.Base<TimeAnimatorEngine>()
        .Field<&ColorBasicAnimator::_Transition>("_Transition")
        .Field<&ColorBasicAnimator::FromTo>("FromTo")
        .Field<&ColorBasicAnimator::Color>("Color");
}
void ColorBasicAnimator::TryInit() {
    if (m_RendererWrapper.IsEmpty()) m_RendererWrapper.SetSceneObject(&GetSceneObject());
}
void ColorBasicAnimator::OnWake() {
    TimeAnimatorEngine::OnWake();
    TryInit();
    if (m_RendererWrapper.IsEmpty()) Log::Warning("'" + Name() + "' has no image to animate", this);
}
void ColorBasicAnimator::OnEnable() {
    TryInit();
    TimeAnimatorEngine::OnEnable();
}
void ColorBasicAnimator::UpdateProgress(float progressValue, bool turnOff) {
    if (_Transition == Transition::Color) return m_RendererWrapper.SetColor(Color.Evaluate(progressValue));
    if (_Transition != Transition::Alpha) return;
    const float alpha = turnOff ? 0 : Math::Lerp(FromTo.x, FromTo.y, progressValue);
    m_RendererWrapper.SetColor(m_RendererWrapper.GetColor().WithAlpha(alpha));
}

void AlphaGroup::Describe(TypeBuilder<AlphaGroup>& type) { type.Base<UpdateInEditorCore>().Field<&AlphaGroup::Alpha>("Alpha"); }
void AlphaGroup::OnWake() {
    UpdateInEditorCore::OnWake();
    m_RenrerWrapper.SetSceneObject(&GetSceneObject());
}
void AlphaGroup::OnStart() {
    if (!m_RenrerWrapper.IsRendererSupport()) Log::Warning("'" + Name() + "' has no images or texts to fade", this);
}
void AlphaGroup::OnUpdate() {
    if (Alpha == m_LastAlphaValue) return;
    m_RenrerWrapper.SetAlpha(Alpha);
    m_LastAlphaValue = Alpha;
}

}  // namespace Brindle::Framework::Visuals::DynamicMaterial::Animator
