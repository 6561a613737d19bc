#pragma once
#include "engine/core/Callback.h"
#include "engine/scene/Component.h"

namespace Engine {
class Button;
}

namespace Orvik::Consent {

// A pop-up that asks one question and closes with the answer. All three buttons have to be set; at first, those to accept and to reject are
// shown.
class ConsentController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ConsentController>& type);
    void SetAcceptOnlyMode();
    void SetContinueOnlyMode();  // continuing counts as rejecting

    Engine::CallbackList<bool> OnConsentResult;  // true: accepted

protected:
    void OnWake() override;
    void OnDestroy() override;

private:
    using Button = Engine::Ref<Engine::Button>;
    void OnAccepted() { Answer(true); }
    void OnRejected() { Answer(false); }
    void Answer(bool accepted);

    Button _AcceptButton, _RejectButton, _ContinueButton;
};

}  // namespace Orvik::Consent
