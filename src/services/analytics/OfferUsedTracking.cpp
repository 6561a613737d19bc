#include "services/analytics/OfferUsedTracking.h"

#include "framework/currency/exchange/VCExchangeButtons.h"
#include "services/analytics/Analytics.h"

namespace Orvik::Analytics::Utils {

void OfferUsedTracking::OnWake() {
    if (auto* consumer = Get<IOfferConsumer>()) consumer->OnOfferConsumedEvent.Add({this, &OfferUsedTracking::OnOfferConsumed});
}
void OfferUsedTracking::OnOfferConsumed(IOfferConsumer&, const Purchasing::Display::Buttons::OfferConsumedArgs& offer) {
    if (auto* analytics = Core::AGame::Service<IAnalytics>()) analytics->LogEvent(std::string(OfferConsumedID), {{"offer", offer.OfferID}});
}

}  // namespace Orvik::Analytics::Utils
