#include "framework/view/SingleButtonViewBehaviour.h"

#include "engine/ui/Controls.h"

using namespace Engine;

namespace Orvik::View {

void SingleButtonViewBehaviour::Describe(TypeBuilder<SingleButtonViewBehaviour>& type) {
    type.Base<AViewBehaviour>().Field<&SingleButtonViewBehaviour::Button>("Button");
}
void SingleButtonViewBehaviour::DispatchClickEvent() {
    OnButtonClicked();
    ClickEvent();
}
void SingleButtonViewBehaviour::OnShow() {
    if (Button) Button->SignalClicked().AddListener({this, &SingleButtonViewBehaviour::DispatchClickEvent});
}
void SingleButtonViewBehaviour::OnHide() {
    if (Button) Button->SignalClicked().RemoveListener({this, &SingleButtonViewBehaviour::DispatchClickEvent});
}

}  // namespace Orvik::View
