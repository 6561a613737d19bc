#pragma once
#include "framework/view/ComponentViewBehaviours.h"
#include "visuals/materials/DynamicMaterial.h"
#include "visuals/materials/ShinyAnimator.h"

// Live colours and shines that are on only while their view is shown.
namespace Kelmar::UI {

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
