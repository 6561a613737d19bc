#include "framework/view/ViewIdentifier.h"

#include <utility>

using namespace Engine;

namespace Orvik::View {

void ViewIdentifier::Describe(TypeBuilder<ViewIdentifier>& type) { type.Base<DataAsset>(); }
void ViewIdentifier::OnShow() {
    _isVisible = true;
    _showSignal.Dispatch();
}
void ViewIdentifier::OnHide() {
    // A view can be hidden before it was ever visible. Then its first time is still to come.
    const bool wasVisible = std::exchange(_isVisible, false);
    if (wasVisible) _isFirstTime = false;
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
