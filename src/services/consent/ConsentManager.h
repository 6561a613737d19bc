#pragma once
#include <string_view>

#include "engine/scene/Component.h"
#include "framework/core/LoadingRoutine.h"
#include "services/consent/ConsentController.h"

namespace Engine {
class RectTransform;
}

namespace Orvik::Consent {

// Asks for the player's consent before the game starts. The question about the terms is repeated at every start until the player accepts
// them; the question about personalised adverts is asked once. The startup waits for the answers, which are stored in the Preferences.
class ConsentManager : public Engine::Component, public virtual Core::IHasLoadingRoutine {
public:
    static void Describe(Engine::TypeBuilder<ConsentManager>& type);

    static bool PPToSConsentReceived() { return ReadFlag("PP&ToSConsent"); }
    static void SetPPToSConsentReceived(bool received) { SaveFlag("PP&ToSConsent", received); }
    static bool PersonalizedAdsConsentDisplayed() { return ReadFlag("PAConsentDisplayed"); }
    static void SetPersonalizedAdsConsentDisplayed(bool displayed) { SaveFlag("PAConsentDisplayed", displayed); }
    static bool PersonalizedAdsConsentReceived() { return ReadFlag("PAConsent"); }
    static void SetPersonalizedAdsConsentReceived(bool received) { SaveFlag("PAConsent", received); }

    Engine::Routine LoadingRoutine() override;
    float GetLoadingProgress() const override { return _confirmationsFinished ? 1 : 0; }
    bool TryGetPPToSConsent();  // asks for consent to the terms; returns false if the player does not have to be asked
    void TryGetPersonalizedAdsConsent() { TryGetAndroidPAConsent(); }

private:
    static bool ReadFlag(std::string_view key);
    static void SaveFlag(std::string_view key, bool value);
    void TryGetAndroidPAConsent();
    void OnPPToSConsent(bool accepted);
    void OnPersonalizedAdsConsent(bool accepted);

    Engine::Ref<Engine::RectTransform> _RootTransform;
    Engine::Ref<ConsentController> _PrivacyPolicyAndToSTemplate, _PersonalizedAdsPopup;
    bool _confirmationsFinished = false;
};

}  // namespace Orvik::Consent
