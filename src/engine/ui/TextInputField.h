#pragma once
#include <string>
#include <string_view>

#include "engine/core/MathTypes.h"
#include "engine/core/Signal.h"
#include "engine/ui/Controls.h"

namespace Engine {
class ALabel;
class Graphic;

// A text that the player can edit. A press on the field starts the input, and a press elsewhere ends it. The Return key also ends the
// input, or starts a new line if _Multiline is true. Code can end the input with Pointer::ClearSelection().
class TextInputField : public Selectable, public virtual SelectionReceiver {
public:
    static void Describe(TypeBuilder<TextInputField>& type);

    const std::string& Text() const { return _Text; }
    void SetText(std::string_view text);  // does not dispatch SignalEditEnded()
    Color NormalColor() const { return _NormalColor; }
    void SetNormalColor(Color color);  // colour of the background
    Signal<const std::string&>& SignalEditEnded() { return _signalEditEnded; }
    void OnFocusChange(bool isFocused) override;

protected:
    void OnEnable() override { UpdateView(); }
    void OnDisable() override;

private:
    void OnTyped(const std::string& input);
    void UpdateView();

    std::string _Text;
    bool _Multiline = false;
    Color _NormalColor{1, 1, 1, 1};
    Ref<Graphic> _Background;
    Ref<ALabel> _Label;
    Ref<SceneObject> _Placeholder;  // shown while the text is empty and the player is not typing
    Signal<const std::string&> _signalEditEnded;
    bool _isTyping = false;
};

}  // namespace Engine
