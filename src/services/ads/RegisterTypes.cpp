#include "engine/content/Content.h"
#include "services/RegisterServices.h"
#include "services/ads/LocalAdverts.h"
#include "services/ads/MediationAds.h"
#include "services/ads/MockAds.h"
#include "services/ads/OfferWallButtons.h"
#include "services/ads/PriorityAdsManager.h"
#include "services/ads/VideoButton.h"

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
    Content::AddCheck(&Orvik::Adverts::LocalAds::LocalAdCover::CheckPosters);
    RegisterType<Orvik::Adverts::LocalAds::LocalAdBanner>();
    RegisterType<Orvik::Adverts::Managers::PriorityAdsManager>();
    RegisterType<Orvik::Adverts::View::VideoButton>();
    RegisterType<Orvik::Adverts::MockAds::MockAdverts>();
    RegisterType<Orvik::Adverts::MockAds::MockInterstitialAds>();
    RegisterType<Orvik::Adverts::MockAds::MockRewardedVideoAds>();
    using namespace Orvik::Adverts::OfferWallUtils;
    RegisterType<OfferWallManager>();
    RegisterType<OpenOfferWallButton>();
    RegisterType<OfferWallCurrencyUpdateButton>();
}

}  // namespace Kelmar
