#include "services/consent/ConsentController.h"

#include <string>

#include "engine/core/Error.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Controls.h"

using namespace Engine;

namespace Orvik::Consent {

static void Show(const Ref<Button>& button, bool shown) {
    if (button) button->GetSceneObject().SetActive(shown);
}
static void Require(const Ref<Button>& button, const char* name) {
    if (!button) throw NullReferenceError(std::string(name) + " reference missing");
}

void ConsentController::Describe(TypeBuilder<ConsentController>& type) {
    type.Base<Component>()
        .Field<&ConsentController::_AcceptButton>("_AcceptButton")
        .Field<&ConsentController::_RejectButton>("_RejectButton")
        .Field<&ConsentController::_ContinueButton>("_ContinueButton");
}
void ConsentController::OnWake() {
    Require(_AcceptButton, "AcceptButton");
    Show(_AcceptButton, true);
    _AcceptButton->SignalClicked().AddListener({this, &ConsentController::OnAccepted});
    Require(_RejectButton, "RejectButton");
    Show(_RejectButton, true);
    _RejectButton->SignalClicked().AddListener({this, &ConsentController::OnRejected});
    Require(_ContinueButton, "ContinueButton");
    Show(_ContinueButton, false);
    _ContinueButton->SignalClicked().AddListener({this, &ConsentController::OnRejected});
}
void ConsentController::OnDestroy() { OnConsentResult.Clear(); }
void ConsentController::SetAcceptOnlyMode() {
    Require(_AcceptButton, "AcceptButton");
    Show(_AcceptButton, true);
    Show(_RejectButton, false);
    Show(_ContinueButton, false);
}
void ConsentController::SetContinueOnlyMode() {
    Require(_ContinueButton, "ContinueButton");
    Show(_AcceptButton, false);
    Show(_RejectButton, false);
    Show(_ContinueButton, true);
}
void ConsentController::Answer(bool accepted) {
    OnConsentResult.CallAndClear(accepted);  // a second tap in the same frame has no effect
    Destroy(&GetSceneObject());
}

}  // namespace Orvik::Consent
