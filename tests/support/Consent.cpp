#include "tests/support/Consent.h"

#include "services/consent/ConsentManager.h"

using Orvik::Consent::ConsentManager;

void GrantAllConsents() {
    ConsentManager::SetPPToSConsentReceived(true);
    ConsentManager::SetPersonalizedAdsConsentDisplayed(true);
    ConsentManager::SetPersonalizedAdsConsentReceived(true);
}
