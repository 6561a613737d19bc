#include "services/RegisterServices.h"
#include "services/ads/KelmarAds.h"
#include "services/ads/LocalAdverts.h"
#include "services/ads/MediationAds.h"

using namespace Engine;

namespace Kelmar {

void RegisterAdTypes() {
    using namespace Orvik::Adverts::MediationAds;
    RegisterType<MediationSettings>();
    RegisterType<MediationAdverts>();
    RegisterType<MediationInitializeWithConsent>();
    RegisterType<MediationInterstitialAds>();
    RegisterType<MediationRewardedVideoAds>();
    RegisterType<MediationBannerAds>();
    RegisterType<MediationOfferWallAds>();
    RegisterType<Orvik::Adverts::LocalAds::LocalAdStage>();
    RegisterType<Orvik::Adverts::LocalAds::LocalAdCover>();
    RegisterType<Orvik::Adverts::LocalAds::LocalAdBanner>();
    RegisterType<Mobile::KelmarAdsManager>();
    RegisterType<Mobile::InterstitialDisplayManager>();
}

}  // namespace Kelmar
