#include "game/RegisterGame.h"
#include "services/ads/game/KelmarAds.h"

namespace Kelmar {

void RegisterInterstitialTypes() {
    Engine::RegisterType<Mobile::KelmarAdsManager>();
    Engine::RegisterType<Mobile::InterstitialDisplayManager>();
}

}  // namespace Kelmar
