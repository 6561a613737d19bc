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
        .AfterFill<&Togglable::FindTargetComponents>();
}

void Togglable::UpdateTarget(Ref<SceneObject> target) {
    _target = target;
    _targetImage = target ? target->Get<Image>() : nullptr;
    _targetText = target ? target->Get<RichTextLabel>() : nullptr;
}
void Togglable::FindTargetComponents() {  // content may set only _target
    if (!_targetImage && !_targetText) UpdateTarget(_target);
}

void Togglable::UpdateState() {
    if (ChangeVisibility && !SetVisibleState(_state ? OnStateSet : OffStateSet)) return;
    const auto& sprite = _state ? OnSprite : OffSprite;
    const auto& color = _state ? OnColor : OffColor;
    if (_targetImage && ChangeSprite && sprite) _targetImage->SetSprite(sprite->Sprite);
    if (!ChangeColor || !color) return;
    if (_targetImage) _targetImage->SetColor(color->Color);
    if (_targetText) _targetText->SetColor(color->Color);
}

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
