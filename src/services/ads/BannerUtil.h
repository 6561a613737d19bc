#pragma once
#include "services/ads/Ads.h"

namespace Orvik::Adverts {

// The height that a layout has to leave free for a banner.
struct BannerUtil {
    static float GetBannerHeightInDensityPixels(BannerSize bannerSize);  // in density-independent pixels (160 per inch)
    static float GetBannerHeightInPixels(BannerSize bannerSize);
};

}  // namespace Orvik::Adverts
