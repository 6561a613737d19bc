#include "services/ads/LocalAdverts.h"

#include <cmath>
#include <string>

#include "engine/core/Time.h"
#include "engine/render/Camera.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "engine/text/Label.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "framework/view/window/CachedRenderTextures.h"
#include "services/ads/BannerUtil.h"

using namespace Engine;

namespace Orvik::Adverts::LocalAds {
namespace {

void Remove(Ref<SceneObject>& advert) {
    if (advert) DestroyNow(advert.Get());
    advert = {};
}
void SetActive(const Ref<SceneObject>& object, bool active) {
    if (object) object->SetActive(active);
}
BannerSize ToBannerSize(AdBannerSize size) {
    if (size == AdBannerSize::Standard) return BannerSize::Small;
    if (size == AdBannerSize::Large) return BannerSize::Large;
    return BannerSize::Smart;
}

}  // namespace

void LocalAdStage::Describe(TypeBuilder<LocalAdStage>& type) {
    type.Base<Component>()
        .Field<&LocalAdStage::_Interstitial>("_Interstitial")
        .Field<&LocalAdStage::_RewardedVideo>("_RewardedVideo")
        .Field<&LocalAdStage::_OfferWall>("_OfferWall")
        .Field<&LocalAdStage::_Banner>("_Banner");
}
void LocalAdStage::OnWake() {
    if (auto* adverts = LocalAdMediation::Instance()) adverts->SetStage(this);
}
const LocalAdStage::Template& LocalAdStage::FullScreenTemplate(AdUnit unit) const {
    if (unit == AdUnit::Interstitial) return _Interstitial;
    if (unit == AdUnit::OfferWall) return _OfferWall;
    return _RewardedVideo;
}
void LocalAdStage::ShowFullScreenAd(AdUnit unit) {
    HideFullScreenAd();
    _fullScreenAd = Instantiate(FullScreenTemplate(unit), &GetTransform());
}
void LocalAdStage::HideFullScreenAd() { Remove(_fullScreenAd); }
void LocalAdStage::ShowBanner(AdBannerSize size, bool top) {
    HideBanner();
    _banner = Instantiate(_Banner, &GetTransform());
    if (auto* banner = _banner->Get<LocalAdBanner>()) banner->SetSizeAndEdge(size, top);
}
void LocalAdStage::HideBanner() { Remove(_banner); }

void LocalAdCover::Describe(TypeBuilder<LocalAdCover>& type) {
    type.Base<Component>()
        .Field<&LocalAdCover::_Seconds>("_Seconds")
        .Field<&LocalAdCover::_Meanwhile>("_Meanwhile")
        .Field<&LocalAdCover::_Afterwards>("_Afterwards")
        .Field<&LocalAdCover::_OfferDone>("_OfferDone")
        .Field<&LocalAdCover::_Close>("_Close")
        .Field<&LocalAdCover::_Offer>("_Offer");
}
void LocalAdCover::OnWake() {
    if (_Close) _Close->SignalClicked().AddListener({this, &LocalAdCover::OnCloseClicked});
    if (_Offer) _Offer->SignalClicked().AddListener({this, &LocalAdCover::CompleteOffer});
    SetActive(_OfferDone, false);
    using namespace View::Window::CachedRenderTextures;
    SignalWillRenderBlurredBackground().AddListener({this, [this] { SetCamerasEnabled(false); }});
    SignalBlurredBackgroundRenderingFinished().AddListener({this, [this] { SetCamerasEnabled(true); }});
}
void LocalAdCover::SetCamerasEnabled(bool enabled) {
    std::vector<Camera*> cameras;
    GetSceneObject().GetAllInTree(cameras);
    for (Camera* camera : cameras) camera->SetEnabled(enabled);
}
void LocalAdCover::OnCloseClicked() {
    constexpr double CloseDelay = 0.35;  // seconds; the second tap of a double tap must not hit a button of the game below
    _closesAt = Time::UnscaledNow() + CloseDelay;
    _Close->GetSceneObject().SetActive(false);
}
void LocalAdCover::CompleteOffer() {
    if (auto* adverts = LocalAdMediation::Instance()) adverts->CompleteOffer();
    _Offer->GetSceneObject().SetActive(false);
    SetActive(_OfferDone, true);
}
void LocalAdCover::OnFrame() {
    UpdateCountdown();
    auto* adverts = LocalAdMediation::Instance();
    if (adverts && _closesAt && Time::UnscaledNow() >= *_closesAt) adverts->CloseFullScreenAd();
}
void LocalAdCover::UpdateCountdown() {
    const auto* adverts = LocalAdMediation::Instance();
    const int seconds = adverts ? static_cast<int>(std::ceil(adverts->RemainingWatchSeconds())) : 0;
    if (seconds == _shownSeconds) return;
    _shownSeconds = seconds;
    if (_Seconds) _Seconds->SetText(std::to_string(seconds));
    for (const auto& object : _Meanwhile) SetActive(object, seconds > 0);
    for (const auto& object : _Afterwards) SetActive(object, seconds == 0);
}

void LocalAdBanner::Describe(TypeBuilder<LocalAdBanner>& type) { type.Base<Component>().Field<&LocalAdBanner::_Strip>("_Strip"); }
void LocalAdBanner::SetSizeAndEdge(AdBannerSize size, bool top) {
    const float edge = top ? 1 : 0;
    _Strip->SetAnchorMin({0, edge});
    _Strip->SetAnchorMax({1, edge});
    _Strip->SetPivot({0.5f, edge});
    const float height = BannerUtil::GetBannerHeightInPixels(ToBannerSize(size));
    const Ref canvas = _Strip->GetSceneObject().FindUpwards<Canvas>();
    _Strip->SetSizeDelta({0, height / canvas->ScaleFactor()});
}

}  // namespace Orvik::Adverts::LocalAds
