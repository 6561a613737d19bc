#include "framework/ui/widgets/RectButton.h"

using namespace Engine;

namespace Orvik::CustomUI::Buttons {

void RectButton::Describe(TypeBuilder<RectButton>& type) { type.Base<Graphic>().Field<&RectButton::m_OnClick>("m_OnClick"); }

void RectButton::OnWake() {
    constexpr Engine::Color Transparent(0, 0, 0, 0);
    Graphic::OnWake();
    SetColor(Transparent);
}
void RectButton::OnPopulateMesh(VertexStream& vertices) { vertices.Clear(); }

void RectButton::Press() {
    if (IsActiveAndEnabled()) m_OnClick.Invoke();
}
void RectButton::OnPointerClick(PointerEvent& event) {
    if (event.Button == PointerButton::Primary) Press();
}
void RectButton::OnPointerDown(PointerEvent&) { _isDown = true; }
void RectButton::OnPointerUp(PointerEvent& event) {
    if (_isDown && event.Button == PointerButton::Primary) m_OnClick.Invoke();
    _isDown = false;
}
void RectButton::OnPointerExit(PointerEvent&) { _isDown = false; }

}  // namespace Orvik::CustomUI::Buttons
