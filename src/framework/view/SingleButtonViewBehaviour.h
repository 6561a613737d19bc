#pragma once
#include "framework/view/ViewBehaviour.h"

namespace Engine {
class Button;
}

namespace Orvik::View {

class SingleButtonViewBehaviour : public AViewBehaviour {  // reacts to clicks on a button while the view is shown
public:
    static void Describe(Engine::TypeBuilder<SingleButtonViewBehaviour>& type);
    Engine::Ref<Engine::Button> Button;
    Engine::CallbackList<> ClickEvent;
    void DispatchClickEvent();

protected:
    virtual void OnButtonClicked() {}
    void OnShow() override;
};

}  // namespace Orvik::View
