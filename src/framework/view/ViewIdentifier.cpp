#include "framework/view/ViewIdentifier.h"

using namespace Engine;

namespace Orvik::View {

void ViewIdentifier::Describe(TypeBuilder<ViewIdentifier>& type) { type.Base<DataAsset>(); }
void ViewIdentifier::OnShow() {
    _isVisible = true;
    _showSignal.Dispatch();
}
void ViewIdentifier::OnHide() {
    _isVisible = _isFirstTime = false;
    _hideSignal.Dispatch();
}

void ViewStateNotifier::Describe(TypeBuilder<ViewStateNotifier>& type) {
    type.Base<AViewBehaviour>().Field<&ViewStateNotifier::identifier>("identifier");
}
void ViewStateNotifier::OnShow() {
    if (identifier) identifier->OnShow();
}
void ViewStateNotifier::OnHide() {
    if (identifier) identifier->OnHide();
}

}  // namespace Orvik::View
