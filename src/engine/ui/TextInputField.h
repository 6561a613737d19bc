#pragma once
#include <string>
#include <string_view>

#include "engine/core/MathTypes.h"
#include "engine/core/Signal.h"
#include "engine/ui/Controls.h"

namespace Engine {
class ALabel;
class Graphic;

// A text that the player can edit. Pressing the field starts the input. The Return key (unless the field has several lines), a press
// elsewhere or Pointer::ClearSelection() ends it.
class TextInputField : public Selectable, public virtual SelectionReceiver {
public:
    static void Describe(TypeBuilder<TextInputField>& type);

    const std::string& Text() const { return _Text; }
    void SetText(std::string_view text);  // does not dispatch SignalEditEnded()
    Color NormalColor() const { return _NormalColor; }
    void SetNormalColor(Color color);  // the background's colour
    Signal<const std::string&>& SignalEditEnded() { return _signalEditEnded; }
    void OnSelectionChange(bool isSelected) override;

protected:
    void OnEnable() override { UpdateView(); }
    void OnDisable() override;

private:
    void OnTyped(const std::string& typed);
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
