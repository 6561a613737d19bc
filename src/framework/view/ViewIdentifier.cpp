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
    // Screens and pooled windows are hidden once before they are first shown, which does not count.
    if (std::exchange(_isVisible, false)) _isFirstTime = false;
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
