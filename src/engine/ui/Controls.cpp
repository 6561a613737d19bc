#include "engine/ui/Controls.h"

#include "engine/core/Math.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"

namespace Engine {

void Selectable::Describe(TypeBuilder<Selectable>& type) { type.Base<Component>().Field<&Selectable::_Interactable>("_Interactable"); }

bool Selectable::IsInteractable() const {
    if (!_Interactable) return false;
    for (const Transform* object = &GetTransform(); object; object = object->Parent()) {
        const auto* group = object->GetSceneObject().Get<CanvasGroup>();
        const bool isDisabledByGroup = group && group->IsEnabled() && !group->IsInteractable();
        if (isDisabledByGroup) return false;
    }
    return true;
}

void Button::Describe(TypeBuilder<Button>& type) { type.Base<Selectable>().Field<&Button::_Click>("_Click"); }

void Button::OnPointerClick(PointerEvent& event) {
    if (event.Button != PointerButton::Primary) return;
    if (IsActiveAndEnabled() && IsInteractable()) _Click.Invoke();
}

void Slider::Describe(TypeBuilder<Slider>& type) {
    type.Base<Selectable>().Field<&Slider::_Value>("_Value").Field<&Slider::_Fill>("_Fill");
}

void Slider::OnEnable() {
    _Value = Math::Clamp01(_Value);  // the JSON file may contain a value outside 0..1
    UpdateFillAnchors();
}

void Slider::SetValue(float value) {
    value = Math::Clamp01(value);
    if (value == _Value) return;
    _Value = value;
    UpdateFillAnchors();
}

void Slider::SetFill(Ref<RectTransform> rectangle) {
    _Fill = rectangle;
    UpdateFillAnchors();
}

void Slider::UpdateFillAnchors() {
    if (!_Fill) return;
    _Fill->SetAnchorMin({0, _Fill->AnchorMin().y});
    _Fill->SetAnchorMax({_Value, _Fill->AnchorMax().y});
}

}  // namespace Engine
