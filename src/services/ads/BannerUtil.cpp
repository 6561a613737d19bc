#include "services/ads/BannerUtil.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/platform/Device.h"

namespace Orvik::Adverts {

static float PixelsPerDensityPixel() { return Engine::Screen().Dpi / 160; }

float BannerUtil::GetBannerHeightInDensityPixels(BannerSize bannerSize) {
    const auto& screen = Engine::Screen();
    switch (bannerSize) {
        case BannerSize::Undefined:
        case BannerSize::Small:
            return 50;
        case BannerSize::Large:
            return 90;
        case BannerSize::Normal:
        case BannerSize::Smart:
            return static_cast<float>(std::min(screen.Width, screen.Height)) / PixelsPerDensityPixel() <= 720 ? 50 : 90;
    }
    throw Engine::ArgumentRangeError("bannerSize", static_cast<int>(bannerSize));
}
float BannerUtil::GetBannerHeightInPixels(BannerSize bannerSize) {
    return GetBannerHeightInDensityPixels(bannerSize) * PixelsPerDensityPixel();
}

}  // namespace Orvik::Adverts
