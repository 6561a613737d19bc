#include "services/RegisterServices.h"
#include "services/analytics/AnalyticsImplementations.h"
#include "services/analytics/OfferUsedTracking.h"

namespace Kelmar {

void RegisterAnalyticsTypes() {
    Engine::RegisterType<Orvik::Analytics::AnalyticsSdk::AnalyticsSdkImplementation>();
    Engine::RegisterType<Orvik::Analytics::MultiAnalyticsManager>();
    Engine::RegisterType<Orvik::Analytics::MockAnalyticsImplementation>();
    Engine::RegisterType<Orvik::Analytics::Mediation::MediationImpressionsTracking>();
    Engine::RegisterType<Orvik::Analytics::Utils::OfferUsedTracking>();
}

}  // namespace Kelmar
