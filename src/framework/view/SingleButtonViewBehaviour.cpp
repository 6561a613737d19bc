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
    if (Button) ListenWhileShown(Button->SignalClicked(), {this, &SingleButtonViewBehaviour::DispatchClickEvent});
}
}  // namespace Orvik::View
