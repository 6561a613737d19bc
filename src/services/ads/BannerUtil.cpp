#include "services/ads/BannerUtil.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/platform/Device.h"

namespace Orvik::Adverts {

static float PixelsPerDensityPixel() {
    constexpr float densityPixelsPerInch = 160;
    return Engine::Screen().Dpi / densityPixelsPerInch;
}
static bool IsPhone() {
    constexpr float maxPhoneWidth = 720;
    const auto& screen = Engine::Screen();
    const float shortSide = static_cast<float>(std::min(screen.Width, screen.Height)) / PixelsPerDensityPixel();
    return shortSide <= maxPhoneWidth;
}

float BannerUtil::GetBannerHeightInDensityPixels(BannerSize bannerSize) {
    constexpr float phoneHeight = 50, tabletHeight = 90;
    switch (bannerSize) {
        case BannerSize::Undefined:
        case BannerSize::Small:
            return phoneHeight;
        case BannerSize::Large:
            return tabletHeight;
        case BannerSize::Normal:
        case BannerSize::Smart:
            return IsPhone() ? phoneHeight : tabletHeight;
    }
    throw Engine::ArgumentRangeError("bannerSize", static_cast<int>(bannerSize));
}
float BannerUtil::GetBannerHeightInPixels(BannerSize bannerSize) {
    return GetBannerHeightInDensityPixels(bannerSize) * PixelsPerDensityPixel();
}

}  // namespace Orvik::Adverts
