#include "tools/gallery/BannerBelow.h"

#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "services/ads/BannerUtil.h"
#include "services/ads/LocalAdverts.h"

using namespace Engine;
using namespace Orvik::Adverts;

void BannerBelow::Describe(TypeBuilder<BannerBelow>& type) { type.Base<Component>().Field<&BannerBelow::_contentAboveBanner>("_Above"); }
void BannerBelow::OnStart() {
    constexpr bool IsAtTop = false;
    Get<LocalAds::LocalAdStage>()->ShowBanner(AdBannerSize::Smart, IsAtTop);
    const Canvas* canvas = _contentAboveBanner->GetSceneObject().FindUpwards<Canvas>();
    const float bannerHeight = BannerUtil::GetBannerHeightInPixels(BannerSize::Smart) / canvas->ScaleFactor();
    _contentAboveBanner->SetAnchoredPosition(_contentAboveBanner->AnchoredPosition() + Vec2(0, bannerHeight));
}
