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
    UpdateView();
}
void TextInputField::SetNormalColor(Color color) {
    _NormalColor = color;
    UpdateView();
}

void TextInputField::OnDisable() {
    if (_isTyping) Pointer::ClearSelection();
}

void TextInputField::OnSelectionChange(bool isSelected) {
    if (isSelected == _isTyping) return;
    if (isSelected && !(IsActiveAndEnabled() && IsInteractable())) return;
    _isTyping = isSelected;
    Application::SetTextInputActive(isSelected);
    const Callback<void(const std::string&)> listener(this, &TextInputField::OnTyped);
    if (isSelected)
        Application::SignalTextInput().AddListener(listener);
    else
        Application::SignalTextInput().RemoveListener(listener);
    UpdateView();
    if (!isSelected) _signalEditEnded.Dispatch(_Text);
}

void TextInputField::OnTyped(const std::string& typed) {
    if (!IsInteractable()) return;
    if (typed == "\n" && !_Multiline) return Pointer::ClearSelection();
    if (typed == "\b") {
        // A UTF-8 character is a first byte and up to three continuation bytes.
        const auto endsWithContinuationByte = [this] { return !_Text.empty() && (_Text.back() & 0xC0) == 0x80; };
        while (endsWithContinuationByte()) _Text.pop_back();
        if (!_Text.empty()) _Text.pop_back();
    } else {
        _Text += typed;
    }
    UpdateView();
}

// If the text is too long, its end is shown, so that the player sees what he types.
void TextInputField::UpdateView() {
    if (_Background) _Background->SetColor(_NormalColor);
    if (_Placeholder) _Placeholder->SetActive(_Text.empty() && !_isTyping);
    if (!_Label) return;
    _Label->SetText(_isTyping ? _Text + '|' : _Text);
    const Rect area = _Label->Rectangle().LocalRect();
    if (_Multiline)
        _Label->SetAlignY(_Label->PreferredHeight() > area.height ? AlignY::Bottom : AlignY::Top);
    else
        _Label->SetAlignX(_Label->PreferredWidth() > area.width ? AlignX::Right : AlignX::Left);
}

}  // namespace Engine
