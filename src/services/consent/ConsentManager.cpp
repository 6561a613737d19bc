#include "services/consent/ConsentManager.h"

#include "engine/platform/Preferences.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"

using namespace Engine;

namespace Orvik::Consent {

void ConsentManager::Describe(TypeBuilder<ConsentManager>& type) {
    type.Base<Component>()
        .Field<&ConsentManager::_RootTransform>("_RootTransform")
        .Field<&ConsentManager::_PrivacyPolicyAndToSTemplate>("_PrivacyPolicyAndToSTemplate")
        .Field<&ConsentManager::_PersonalizedAdsPopup>("_PersonalizedAdsPopup");
}
bool ConsentManager::ReadFlag(std::string_view key) { return Preferences::Int(key) == 1; }
void ConsentManager::SaveFlag(std::string_view key, bool value) {
    Preferences::SetInt(key, value ? 1 : 0);
    Preferences::Save();
}

Routine ConsentManager::LoadingRoutine() {
    co_await NextFrame();
    const bool isAskingForTerms = TryGetPPToSConsent();
    if (!isAskingForTerms) TryGetAndroidPAConsent();
    while (!_confirmationsFinished) co_await NextFrame();
    Destroy(&GetSceneObject());
    co_await NextFrame();
}
bool ConsentManager::TryGetPPToSConsent() {
    if (PPToSConsentReceived() || !_PrivacyPolicyAndToSTemplate) return false;
    ConsentController& popup = *Instantiate(_PrivacyPolicyAndToSTemplate, _RootTransform);
    popup.SetAcceptOnlyMode();
    popup.OnConsentResult.Add({this, &ConsentManager::OnPPToSConsent});
    return true;
}
void ConsentManager::OnPPToSConsent(bool accepted) {
    if (accepted) SetPPToSConsentReceived(true);
    TryGetAndroidPAConsent();
}
// Asks the player whether he accepts personalised adverts, unless he has already been asked.
void ConsentManager::TryGetAndroidPAConsent() {
    if (PersonalizedAdsConsentDisplayed() || !_PersonalizedAdsPopup) {
        _confirmationsFinished = true;
        return;
    }

    ConsentController& popup = *Instantiate(_PersonalizedAdsPopup, _RootTransform);
    popup.OnConsentResult.Add({this, &ConsentManager::OnPersonalizedAdsConsent});

    // Store this before the player answers. A player who leaves the game without an answer is not asked again and counts as rejecting.
    SetPersonalizedAdsConsentDisplayed(true);
}
void ConsentManager::OnPersonalizedAdsConsent(bool accepted) {
    SetPersonalizedAdsConsentReceived(accepted);
    _confirmationsFinished = true;
}

}  // namespace Orvik::Consent
