#include "services/consent/ConsentController.h"

#include <string>

#include "engine/core/Error.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Controls.h"

using namespace Engine;

namespace Orvik::Consent {

static void SetVisible(const Ref<Button>& button, bool isVisible) {
    if (button) button->GetSceneObject().SetActive(isVisible);
}
static void ThrowIfNull(const Ref<Button>& button, const char* name) {
    if (!button) throw NullReferenceError(std::string(name) + " reference missing");
}

void ConsentController::Describe(TypeBuilder<ConsentController>& type) {
    type.Base<Component>()
        .Field<&ConsentController::_AcceptButton>("_AcceptButton")
        .Field<&ConsentController::_RejectButton>("_RejectButton")
        .Field<&ConsentController::_ContinueButton>("_ContinueButton");
}
void ConsentController::OnWake() {
    // By default, the player can accept or reject. The button for continuing is hidden.
    ThrowIfNull(_AcceptButton, "AcceptButton");
    SetVisible(_AcceptButton, true);
    _AcceptButton->SignalClicked().AddListener({this, &ConsentController::OnAccepted});

    ThrowIfNull(_RejectButton, "RejectButton");
    SetVisible(_RejectButton, true);
    _RejectButton->SignalClicked().AddListener({this, &ConsentController::OnRejected});

    ThrowIfNull(_ContinueButton, "ContinueButton");
    SetVisible(_ContinueButton, false);
    _ContinueButton->SignalClicked().AddListener({this, &ConsentController::OnRejected});  // continuing counts as rejecting
}
void ConsentController::OnDestroy() { OnConsentResult.Clear(); }
void ConsentController::SetAcceptOnlyMode() {
    ThrowIfNull(_AcceptButton, "AcceptButton");
    SetVisible(_AcceptButton, true);
    SetVisible(_RejectButton, false);
    SetVisible(_ContinueButton, false);
}
void ConsentController::SetContinueOnlyMode() {
    ThrowIfNull(_ContinueButton, "ContinueButton");
    SetVisible(_AcceptButton, false);
    SetVisible(_RejectButton, false);
    SetVisible(_ContinueButton, true);
}
void ConsentController::ReportResultAndClose(bool isAccepted) {
    OnConsentResult.CallAndClear(isAccepted);  // the list is cleared, so that a second tap in the same frame has no effect
    Destroy(&GetSceneObject());
}

}  // namespace Orvik::Consent
