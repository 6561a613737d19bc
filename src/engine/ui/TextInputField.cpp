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

void TextInputField::OnFocusChange(bool isFocused) {
    if (isFocused == _isTyping) return;
    const bool canType = IsActiveAndEnabled() && IsInteractable();
    if (isFocused && !canType) return;

    _isTyping = isFocused;
    Application::SetTextInputActive(isFocused);
    const Callback<void(const std::string&)> listener(this, &TextInputField::OnTyped);
    if (isFocused)
        Application::SignalTextInput().AddListener(listener);
    else
        Application::SignalTextInput().RemoveListener(listener);

    UpdateView();
    if (!isFocused) _signalEditEnded.Dispatch(_Text);
}

// Removes the last UTF-8 character: up to three continuation bytes, then the first byte.
static void RemoveLastCharacter(std::string& text) {
    const auto endsWithContinuationByte = [&text] { return !text.empty() && (text.back() & 0xC0) == 0x80; };
    while (endsWithContinuationByte()) text.pop_back();
    if (!text.empty()) text.pop_back();
}

void TextInputField::OnTyped(const std::string& input) {
    if (!IsInteractable()) return;

    // The return key ends the input, unless _Multiline is true.
    if (input == "\n" && !_Multiline) {
        Pointer::ClearSelection();
        return;
    }

    const bool isBackspace = input == "\b";
    if (isBackspace)
        RemoveLastCharacter(_Text);
    else
        _Text += input;
    UpdateView();
}

void TextInputField::UpdateView() {
    if (_Background) _Background->SetColor(_NormalColor);
    if (_Placeholder) _Placeholder->SetActive(_Text.empty() && !_isTyping);
    if (!_Label) return;
    _Label->SetText(_isTyping ? _Text + '|' : _Text);  // shows a cursor while the player is typing

    // If the text is too long, show its end, where the player is typing.
    const Rect area = _Label->Rectangle().LocalRect();
    if (_Multiline)
        _Label->SetAlignY(_Label->PreferredHeight() > area.height ? AlignY::Bottom : AlignY::Top);
    else
        _Label->SetAlignX(_Label->PreferredWidth() > area.width ? AlignX::Right : AlignX::Left);
}

}  // namespace Engine
