#include "framework/ui/states/Togglable.h"

#include "engine/core/Error.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Label.h"
#include "engine/ui/Image.h"
#include "framework/core/StylePresets.h"

using namespace Engine;

namespace Orvik::StateControls::Toggle {

void Togglable::Describe(TypeBuilder<Togglable>& type) {
    type.Field<&Togglable::_target>("_target")
        .Field<&Togglable::_targetImage>("_targetImage")
        .Field<&Togglable::_targetText>("_targetText")
        .Field<&Togglable::ChangeVisibility>("ChangeVisibility")
        .Field<&Togglable::OnStateSet>("OnStateSet")
        .Field<&Togglable::OffStateSet>("OffStateSet")
        .Field<&Togglable::ChangeSprite>("ChangeSprite")
        .Field<&Togglable::OnSprite>("OnSprite")
        .Field<&Togglable::OffSprite>("OffSprite")
        .Field<&Togglable::ChangeColor>("ChangeColor")
        .Field<&Togglable::OnColor>("OnColor")
        .Field<&Togglable::OffColor>("OffColor")
        .Field<&Togglable::_state>("_state")
        .AfterFieldsLoaded<&Togglable::FindTargetComponents>();
}

void Togglable::UpdateTarget(Ref<SceneObject> target) {
    _target = target;
    _targetImage = target ? target->Get<Image>() : nullptr;
    _targetText = target ? target->Get<RichTextLabel>() : nullptr;
}
// Called after loading. Finds the image and the text of the target, if content sets neither of the two.
void Togglable::FindTargetComponents() {
    if (!_targetImage && !_targetText) UpdateTarget(_target);
}

void Togglable::UpdateState() {
    if (ChangeVisibility) {
        const bool isVisible = SetVisibleState(_state ? OnStateSet : OffStateSet);
        if (!isVisible) return;  // a hidden target needs no sprite or colour
    }
    if (ChangeSprite) UpdateSprite();
    if (ChangeColor) UpdateColor();
}

void Togglable::UpdateSprite() {
    const auto& spriteStyle = _state ? OnSprite : OffSprite;
    if (_targetImage && spriteStyle) _targetImage->SetSprite(spriteStyle->Sprite);
}

void Togglable::UpdateColor() {
    const auto& colorStyle = _state ? OnColor : OffColor;
    if (!colorStyle) return;
    if (_targetImage) _targetImage->SetColor(colorStyle->Color);
    if (_targetText) _targetText->SetColor(colorStyle->Color);
}

// Returns false if the change has hidden the target. Ignore does not change the target, so the result is true.
bool Togglable::SetVisibleState(VisibilityChange change) {
    switch (change) {
        case VisibilityChange::Ignore:
            return true;
        case VisibilityChange::Activate:
        case VisibilityChange::Deactivate: {
            const bool isActive = change == VisibilityChange::Activate;
            if (_target) _target->SetActive(isActive);
            return isActive;
        }
        case VisibilityChange::Enable:
        case VisibilityChange::Disable: {
            const bool isEnabled = change == VisibilityChange::Enable;
            if (_targetImage) _targetImage->SetEnabled(isEnabled);
            if (_targetText) _targetText->SetEnabled(isEnabled);
            return isEnabled;
        }
    }
    throw ArgumentRangeError("change", static_cast<int>(change));
}

}  // namespace Orvik::StateControls::Toggle
