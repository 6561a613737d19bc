#pragma once
#include <string_view>

#include "engine/scene/Component.h"
#include "framework/core/LoadingRoutine.h"
#include "services/consent/ConsentController.h"

namespace Engine {
class RectTransform;
}

namespace Orvik::Consent {

// Asks for the player's consent before the game starts: to the terms at every start until they are accepted, and to personalised adverts
// only once. The start-up loader waits for the answers, which are stored in the Preferences.
class ConsentManager : public Engine::Component, public virtual Core::IHasLoadingRoutine {
public:
    static void Describe(Engine::TypeBuilder<ConsentManager>& type);

    static bool PPToSConsentReceived() { return IsSet("PP&ToSConsent"); }
    static void SetPPToSConsentReceived(bool received) { Set("PP&ToSConsent", received); }
    static bool PersonalizedAdsConsentDisplayed() { return IsSet("PAConsentDisplayed"); }
    static void SetPersonalizedAdsConsentDisplayed(bool displayed) { Set("PAConsentDisplayed", displayed); }
    static bool PersonalizedAdsConsentReceived() { return IsSet("PAConsent"); }
    static void SetPersonalizedAdsConsentReceived(bool received) { Set("PAConsent", received); }

    Engine::Routine LoadingRoutine() override;
    float GetLoadingProgress() const override { return _confirmationsFinished ? 1 : 0; }
    bool TryGetPPToSConsent();  // returns false if there is nothing to ask
    void TryGetPersonalizedAdsConsent() { TryGetAndroidPAConsent(); }

private:
    static bool IsSet(std::string_view key);
    static void Set(std::string_view key, bool value);
    void TryGetAndroidPAConsent();
    void OnPPToSConsent(bool accepted);
    void OnPersonalizedAdsConsent(bool accepted);

    Engine::Ref<Engine::RectTransform> _RootTransform;
    Engine::Ref<ConsentController> _PrivacyPolicyAndToSTemplate, _PersonalizedAdsPopup;
    bool _confirmationsFinished = false;
};

}  // namespace Orvik::Consent
