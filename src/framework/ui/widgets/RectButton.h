#pragma once
#include "engine/content/AuthoredEvent.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Pointer.h"

namespace Orvik::CustomUI::Buttons {

// An invisible area that can be clicked. The event system calls OnPointerClick(), but not the other pointer functions, because this class
// is only a PointerClickReceiver.
class RectButton : public Engine::Graphic, public virtual Engine::PointerClickReceiver {
public:
    using ButtonClickedEvent = Engine::AuthoredEvent<>;
    static void Describe(Engine::TypeBuilder<RectButton>& type);

    ButtonClickedEvent& OnClick() { return m_OnClick; }
    bool IsDown() const { return _isDown; }
    void SetIsDown(bool down) { _isDown = down; }

    void Press();
    void OnPointerClick(Engine::PointerEvent& event) override;
    void OnPointerDown(Engine::PointerEvent& event);
    void OnPointerUp(Engine::PointerEvent& event);
    void OnPointerExit(Engine::PointerEvent& event);

protected:
    void OnWake() override;
    void OnStart() override { _isDown = false; }
    void OnPopulateMesh(Engine::VertexStream& vertices) override;

private:
    ButtonClickedEvent m_OnClick;
    bool _isDown = false;
};

}  // namespace Orvik::CustomUI::Buttons
