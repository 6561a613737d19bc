#include "services/RegisterServices.h"
#include "services/ads/KelmarAds.h"
#include "services/ads/MediationAds.h"

using namespace Engine;

namespace Kelmar {

void RegisterAdTypes() {
    using namespace Orvik::Adverts::MediationAds;
    RegisterType<MediationSettings>();
    RegisterType<MediationAdverts>();
    RegisterType<MediationInterstitialAds>();
    RegisterType<MediationRewardedVideoAds>();
    RegisterType<MediationBannerAds>();
    RegisterType<MediationOfferWallAds>();
    RegisterType<Mobile::KelmarAdsManager>();
    RegisterType<Mobile::InterstitialDisplayManager>();
}

}  // namespace Kelmar
