#include "services/ads/LocalAdverts.h"

#include <cmath>
#include <string>

#include "engine/content/Content.h"
#include "engine/content/ContentUse.h"
#include "engine/core/Time.h"
#include "engine/platform/Preferences.h"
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

void DestroyAndReset(Ref<SceneObject>& advert) {
    if (advert) DestroyNow(advert.Get());
    advert = {};
}
void SetActiveIfNotNull(const Ref<SceneObject>& object, bool isActive) {
    if (object) object->SetActive(isActive);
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
    auto* mediation = LocalAdMediation::Instance();
    if (mediation) mediation->SetStage(this);
}
const LocalAdStage::ObjectRef& LocalAdStage::FullScreenTemplate(AdUnit unit) const {
    if (unit == AdUnit::Interstitial) return _Interstitial;
    if (unit == AdUnit::OfferWall) return _OfferWall;
    return _RewardedVideo;
}
void LocalAdStage::ShowFullScreenAd(AdUnit unit) {
    HideFullScreenAd();
    _fullScreenAd = Instantiate(FullScreenTemplate(unit), &GetTransform());
}
void LocalAdStage::HideFullScreenAd() { DestroyAndReset(_fullScreenAd); }
void LocalAdStage::ShowBanner(AdBannerSize size, bool isAtTop) {
    HideBanner();
    _banner = Instantiate(_Banner, &GetTransform());
    auto* component = _banner->Get<LocalAdBanner>();
    if (component) component->SetSizeAndEdge(size, isAtTop);
}
void LocalAdStage::HideBanner() { DestroyAndReset(_banner); }

void LocalAdCover::Describe(TypeBuilder<LocalAdCover>& type) {
    type.Base<Component>()
        .Field<&LocalAdCover::_Posters>("_Posters")
        .Field<&LocalAdCover::_Wall>("_Wall")
        .Field<&LocalAdCover::_Seconds>("_Seconds")
        .Field<&LocalAdCover::_Meanwhile>("_Meanwhile")
        .Field<&LocalAdCover::_Afterwards>("_Afterwards")
        .Field<&LocalAdCover::_OfferDone>("_OfferDone")
        .Field<&LocalAdCover::_Close>("_Close")
        .Field<&LocalAdCover::_Offer>("_Offer");
}
void LocalAdCover::OnWake() {
    ShowNextPoster();
    if (_Close) _Close->SignalClicked().AddListener({this, &LocalAdCover::OnCloseClicked});
    if (_Offer) _Offer->SignalClicked().AddListener({this, &LocalAdCover::CompleteOffer});
    SetActiveIfNotNull(_OfferDone, false);

    // Disable the cameras of the advert while the blurred background of a window is rendered, so that the advert does not appear in it.
    using namespace View::Window::CachedRenderTextures;
    SignalWillRenderBlurredBackground().AddListener({this, [this] { SetCamerasEnabled(false); }});
    SignalBlurredBackgroundRenderingFinished().AddListener({this, [this] { SetCamerasEnabled(true); }});
}
void LocalAdCover::CheckPosters(const Object& object, std::vector<std::string>& errors) {
    const auto* cover = Cast<LocalAdCover>(&object);
    if (!cover) return;
    for (const std::string& path : cover->_Posters)
        if (!Content::Load<SceneObject>(path)) errors.push_back("there is no poster '" + path + "'");
}
void LocalAdCover::ShowNextPoster() {
    if (_Posters.empty()) return;
    constexpr const char* nextPosterKey = "NextLocalAdPoster";  // saved, so that a restart does not repeat the first poster
    const auto index = static_cast<std::size_t>(Preferences::Int(nextPosterKey)) % _Posters.size();
    const std::string& path = _Posters[index];
    const Ref poster = Content::Load<SceneObject>(path);
    if (poster) Instantiate(poster, _Wall);
    Content::AllowUnloading(path);  // the copy does not need the template

    const bool hasSeveralPosters = _Posters.size() > 1;
    if (hasSeveralPosters) Preferences::SetInt(nextPosterKey, static_cast<int>(index + 1));
}
void LocalAdCover::SetCamerasEnabled(bool enabled) {
    std::vector<Camera*> cameras;
    GetSceneObject().GetAllInTree(cameras);
    for (Camera* camera : cameras) camera->SetEnabled(enabled);
}
void LocalAdCover::OnCloseClicked() {
    // Keep the advert for a moment, so that a double tap does not hit a button behind the advert.
    constexpr double closeDelaySeconds = 0.35;
    _closeTime = Time::UnscaledNow() + closeDelaySeconds;
    _Close->GetSceneObject().SetActive(false);
}
void LocalAdCover::CompleteOffer() {
    auto* mediation = LocalAdMediation::Instance();
    if (mediation) mediation->CompleteOffer();
    _Offer->GetSceneObject().SetActive(false);
    SetActiveIfNotNull(_OfferDone, true);
}
void LocalAdCover::OnFrame() {
    UpdateCountdown();
    auto* mediation = LocalAdMediation::Instance();
    const bool shouldClose = _closeTime && Time::UnscaledNow() >= *_closeTime;
    if (mediation && shouldClose) mediation->CloseFullScreenAd();
}
void LocalAdCover::UpdateCountdown() {
    const auto* mediation = LocalAdMediation::Instance();
    const int seconds = mediation ? static_cast<int>(std::ceil(mediation->RemainingWatchSeconds())) : 0;
    if (seconds == _shownSeconds) return;
    _shownSeconds = seconds;
    if (_Seconds) _Seconds->SetText(std::to_string(seconds));
    const bool isCountingDown = seconds > 0;
    for (const auto& object : _Meanwhile) SetActiveIfNotNull(object, isCountingDown);
    for (const auto& object : _Afterwards) SetActiveIfNotNull(object, !isCountingDown);
}

void LocalAdBanner::Describe(TypeBuilder<LocalAdBanner>& type) { type.Base<Component>().Field<&LocalAdBanner::_BannerRect>("_Strip"); }
void LocalAdBanner::SetSizeAndEdge(AdBannerSize size, bool isAtTop) {
    // Attach the banner to the upper or lower edge of the screen, and stretch it over the whole width.
    const float edgeY = isAtTop ? 1 : 0;
    _BannerRect->SetAnchorMin({0, edgeY});
    _BannerRect->SetAnchorMax({1, edgeY});
    _BannerRect->SetPivot({0.5f, edgeY});

    // The canvas may be scaled, but the height of the banner is given in pixels of the screen.
    const float heightInPixels = BannerUtil::GetBannerHeightInPixels(ToBannerSize(size));
    const Ref canvas = _BannerRect->GetSceneObject().FindUpwards<Canvas>();
    _BannerRect->SetSizeDelta({0, heightInPixels / canvas->ScaleFactor()});
}

}  // namespace Orvik::Adverts::LocalAds
