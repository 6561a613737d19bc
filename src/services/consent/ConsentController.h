#pragma once
#include "engine/core/Callback.h"
#include "engine/scene/Component.h"

namespace Engine {
class Button;
}

namespace Orvik::Consent {

// A pop-up that asks one question and closes when the player answers. All three buttons must be set. By default, the buttons to accept and
// to reject are shown.
class ConsentController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ConsentController>& type);
    void SetAcceptOnlyMode();
    void SetContinueOnlyMode();  // continuing counts as rejecting

    Engine::CallbackList<bool> OnConsentResult;  // the argument is true if the player has accepted

protected:
    void OnWake() override;
    void OnDestroy() override;

private:
    using Button = Engine::Ref<Engine::Button>;
    void OnAccepted() { ReportResultAndClose(true); }
    void OnRejected() { ReportResultAndClose(false); }
    void ReportResultAndClose(bool isAccepted);

    Button _AcceptButton, _RejectButton, _ContinueButton;
};

}  // namespace Orvik::Consent
