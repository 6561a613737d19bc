#pragma once
#include "services/ads/Ads.h"

namespace Orvik::Adverts {

// The room that a layout leaves free for a banner.
struct BannerUtil {
    static float GetBannerHeightInDensityPixels(BannerSize bannerSize);  // 160 of them are an inch
    static float GetBannerHeightInPixels(BannerSize bannerSize);         // of this screen
};

}  // namespace Orvik::Adverts
