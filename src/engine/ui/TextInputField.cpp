#include "engine/ui/TextInputField.h"

#include "engine/platform/Application.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Label.h"

namespace Engine {

void TextInputField::Describe(TypeBuilder<TextInputField>& type) {
    type.Base<Selectable>()
        .Field<&TextInputField::_Text>("_Text")
        .Field<&TextInputField::_Multiline>("_Multiline")
        .Field<&TextInputField::_NormalColor>("_NormalColor")
        .Field<&TextInputField::_Background>("_Background")
        .Field<&TextInputField::_Label>("_Label")
        .Field<&TextInputField::_Placeholder>("_Placeholder");
}

void TextInputField::SetText(std::string_view text) {
    _Text = text;
    Show();
}
void TextInputField::SetNormalColor(Color color) {
    _NormalColor = color;
    Show();
}

void TextInputField::OnDisable() {
    if (_isTyping) Pointer::ClearSelection();
}

void TextInputField::OnSelectionChange(bool isSelected) {
    if (isSelected == _isTyping || (isSelected && !(IsActiveAndEnabled() && IsInteractable()))) return;
    _isTyping = isSelected;
    Application::SetTyping(isSelected);
    const Callback<void(const std::string&)> listener(this, &TextInputField::OnTyped);
    if (isSelected)
        Application::SignalTyped().AddListener(listener);
    else
        Application::SignalTyped().RemoveListener(listener);
    Show();
    if (!isSelected) _signalEditEnded.Dispatch(_Text);
}

void TextInputField::OnTyped(const std::string& typed) {
    if (!IsInteractable()) return;
    if (typed == "\n" && !_Multiline) return Pointer::ClearSelection();
    if (typed == "\b") {
        const auto isInsideCharacter = [this] { return !_Text.empty() && (_Text.back() & 0xC0) == 0x80; };
        while (isInsideCharacter()) _Text.pop_back();
        if (!_Text.empty()) _Text.pop_back();
    } else {
        _Text += typed;
    }
    Show();
}

// What does not fit leaves at the beginning: the player sees what he types.
void TextInputField::Show() {
    if (_Background) _Background->SetColor(_NormalColor);
    if (_Placeholder) _Placeholder->SetActive(_Text.empty() && !_isTyping);
    if (!_Label) return;
    _Label->SetText(_isTyping ? _Text + '|' : _Text);
    const Rect room = _Label->Rectangle().LocalRect();
    if (_Multiline)
        _Label->SetAlignY(_Label->PreferredHeight() > room.height ? AlignY::Bottom : AlignY::Top);
    else
        _Label->SetAlignX(_Label->PreferredWidth() > room.width ? AlignX::Right : AlignX::Left);
}

}  // namespace Engine
