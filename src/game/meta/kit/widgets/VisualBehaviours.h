#pragma once
#include "engine/core/Time.h"
#include "framework/view/ComponentViewBehaviours.h"
#include "visuals/materials/DynamicMaterial.h"
#include "visuals/materials/ShinyAnimator.h"

namespace Kelmar::UI {

// A shine for buttons in windows: it keeps moving while a window pauses the game.
class RealTimeShinyAnimator : public Brindle::Framework::Visuals::DynamicMaterial::Animator::Shiny::ShinyAnimator {
public:
    static void Describe(Engine::TypeBuilder<RealTimeShinyAnimator>& type) { type.Base<ShinyAnimator>(); }

protected:
    float GetDeltaTime() const override { return Engine::Time::UnscaledDelta(); }
};

// These two enable the component on the same object only while the view is shown.
class DynamicMaterialBehaviour
    : public Orvik::View::AComponentViewBehaviour<Brindle::Framework::Visuals::DynamicMaterial::DynamicMaterial> {
public:
    static void Describe(Engine::TypeBuilder<DynamicMaterialBehaviour>& type) { type.Base<AViewBehaviour>(); }
};
class ShinyAnimatorBehaviour
    : public Orvik::View::AComponentViewBehaviour<Brindle::Framework::Visuals::DynamicMaterial::Animator::Shiny::ShinyAnimator> {
public:
    static void Describe(Engine::TypeBuilder<ShinyAnimatorBehaviour>& type) { type.Base<AViewBehaviour>(); }
};

}  // namespace Kelmar::UI
