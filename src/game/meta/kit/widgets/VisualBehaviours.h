#pragma once
#include "engine/core/Time.h"
#include "framework/view/ComponentViewBehaviours.h"
#include "visuals/materials/DynamicMaterial.h"
#include "visuals/materials/ShinyAnimator.h"

namespace Kelmar::UI {

// A ShinyAnimator that also runs while the game is paused.
class RealTimeShinyAnimator : public Brindle::Framework::Visuals::DynamicMaterial::Animator::Shiny::ShinyAnimator {
public:
    static void Describe(Engine::TypeBuilder<RealTimeShinyAnimator>& type) { type.Base<ShinyAnimator>(); }

protected:
    float GetDeltaTime() const override { return Engine::Time::UnscaledDelta(); }
};

// Enables the DynamicMaterial on the same object while the view is shown.
class DynamicMaterialBehaviour
    : public Orvik::View::AComponentViewBehaviour<Brindle::Framework::Visuals::DynamicMaterial::DynamicMaterial> {
public:
    static void Describe(Engine::TypeBuilder<DynamicMaterialBehaviour>& type) { type.Base<AViewBehaviour>(); }
};
// Enables the ShinyAnimator on the same object while the view is shown.
class ShinyAnimatorBehaviour
    : public Orvik::View::AComponentViewBehaviour<Brindle::Framework::Visuals::DynamicMaterial::Animator::Shiny::ShinyAnimator> {
public:
    static void Describe(Engine::TypeBuilder<ShinyAnimatorBehaviour>& type) { type.Base<AViewBehaviour>(); }
};

}  // namespace Kelmar::UI
