#pragma once
#include <string>
#include <string_view>

#include "engine/core/MathTypes.h"
#include "engine/core/Signal.h"
#include "engine/ui/Controls.h"

namespace Engine {
class ALabel;
class Graphic;

// A text that the player types. A press selects it; return (in a single line), a press elsewhere and Pointer::ClearSelection() end
// the typing.
class TextInputField : public Selectable, public virtual TakesSelection {
public:
    static void Describe(TypeBuilder<TextInputField>& type);

    const std::string& Text() const { return _Text; }
    void SetText(std::string_view text);  // raises nothing
    Color NormalColor() const { return _NormalColor; }
    void SetNormalColor(Color color);  // of the background
    Signal<const std::string&>& SignalEditEnded() { return _signalEditEnded; }
    void OnSelectionChange(bool isSelected) override;

protected:
    void OnEnable() override { Show(); }
    void OnDisable() override;

private:
    void OnTyped(const std::string& typed);
    void Show();

    std::string _Text;
    bool _Multiline = false;
    Color _NormalColor{1, 1, 1, 1};
    Ref<Graphic> _Background;
    Ref<ALabel> _Label;
    Ref<SceneObject> _Placeholder;  // shown while there is no text
    Signal<const std::string&> _signalEditEnded;
    bool _isTyping = false;
};

}  // namespace Engine
