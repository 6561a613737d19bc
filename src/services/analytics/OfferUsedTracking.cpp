#include "services/analytics/OfferUsedTracking.h"

#include "framework/currency/exchange/VCExchangeButtons.h"
#include "services/analytics/Analytics.h"

namespace Orvik::Analytics::Utils {

void OfferUsedTracking::OnWake() {
    auto* button = Get<IOfferConsumer>();
    if (button) button->OnOfferConsumedEvent.Add({this, &OfferUsedTracking::OnOfferConsumed});
}
void OfferUsedTracking::OnOfferConsumed(IOfferConsumer&, const Purchasing::Display::Buttons::OfferConsumedArgs& offer) {
    auto* analytics = Core::AGame::Service<IAnalytics>();
    if (analytics) analytics->LogEvent(std::string(OfferConsumedID), {{"offer", offer.OfferID}});
}

}  // namespace Orvik::Analytics::Utils
