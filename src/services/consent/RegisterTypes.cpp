#include "engine/core/TypeBuilder.h"
#include "services/RegisterServices.h"
#include "services/consent/ConsentManager.h"

namespace Kelmar {

void RegisterConsentTypes() {
    Engine::RegisterType<Orvik::Consent::ConsentManager>();
    Engine::RegisterType<Orvik::Consent::ConsentController>();
}

}  // namespace Kelmar
