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

void DynamicMaterialAnimator::RemoveOffset() {
    if (!_offsetTransition) return;
    SetOffset(*_offsetTransition, 0);
    _offsetTransition.reset();
}

void DynamicMaterialAnimator::UpdateProgress(float progressValue, bool turnOff) {
    if (!m_DynamicMaterial) return;
    if (turnOff)
        RemoveOffset();
    else
        AnimateValue(progressValue);
}
void DynamicMaterialAnimator::AnimateValue(float progress) {
    if (_offsetTransition != _Transition) RemoveOffset();  // another value was animated before

    // Alpha and colour are set directly, all other values are animated through an offset.
    const float value = Math::Lerp(FromTo.x, FromTo.y, progress);
    if (_Transition == Transition::Alpha) {
        m_DynamicMaterial->SetAlpha(value);
    } else if (_Transition == Transition::Color) {
        m_DynamicMaterial->SetColor(Color.Evaluate(progress));
    } else {
        SetOffset(_Transition, value);
        _offsetTransition = _Transition;
    }
}
void DynamicMaterialAnimator::SetOffset(Transition transition, float value) {
    DynamicMaterial& material = *m_DynamicMaterial;
    constexpr bool isOffset = true;
    switch (transition) {
        case Transition::BrightnessMultiply:
            material.SetBrightnessMultiply(value, isOffset);
            break;
        case Transition::BrightnessAdditive:
            material.SetBrightnessAddictive(value, isOffset);
            break;
        case Transition::Saturation:
            material.SetSaturation(value, isOffset);
            break;
        case Transition::Contrast:
            material.SetContrast(value, isOffset);
            break;
        case Transition::Hue:
            material.SetHue(value, isOffset);
            break;
        case Transition::Alpha:
        case Transition::Color:
            break;  // these values have no offset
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
    if (_Transition == Transition::Color) {
        m_RendererWrapper.SetColor(Color.Evaluate(progressValue));
    } else if (_Transition == Transition::Alpha) {
        const float alpha = turnOff ? 0 : Math::Lerp(FromTo.x, FromTo.y, progressValue);
        m_RendererWrapper.SetColor(m_RendererWrapper.GetColor().WithAlpha(alpha));
    }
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
