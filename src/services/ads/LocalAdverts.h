#pragma once
#include <optional>
#include <vector>

#include "engine/platform/AdMediation.h"
#include "engine/platform/LocalAdMediation.h"
#include "engine/scene/Component.h"

namespace Engine {
class ALabel;
class Button;
class RectTransform;
}  // namespace Engine

// Displays the made-up adverts of LocalAdMediation (engine/platform/LocalAdMediation.h).
namespace Orvik::Adverts::LocalAds {

// Creates an object from a template for each advert, and destroys it when the advert ends.
class LocalAdStage : public Engine::Component, public virtual Engine::AdStage {
public:
    static void Describe(Engine::TypeBuilder<LocalAdStage>& type);
    void ShowFullScreenAd(Engine::AdUnit unit) override;
    void HideFullScreenAd() override;
    void ShowBanner(Engine::AdBannerSize size, bool top) override;
    void HideBanner() override;

protected:
    void OnWake() override;

private:
    using Template = Engine::Ref<Engine::SceneObject>;
    const Template& FullScreenTemplate(Engine::AdUnit unit) const;

    Template _Interstitial, _RewardedVideo, _OfferWall, _Banner;
    Template _fullScreenAd, _banner;
};

// A full-screen advert with a countdown. Some objects are active only during the countdown, others only after it. The advert does not
// appear in the blurred backgrounds of windows.
class LocalAdCover : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LocalAdCover>& type);

protected:
    void OnWake() override;
    void OnFrame() override;

private:
    void OnCloseClicked();
    void CompleteOffer();
    void UpdateCountdown();
    void SetCamerasEnabled(bool enabled);

    Engine::Ref<Engine::ALabel> _Seconds;
    std::vector<Engine::Ref<Engine::SceneObject>> _Meanwhile, _Afterwards;
    Engine::Ref<Engine::SceneObject> _OfferDone;
    Engine::Ref<Engine::Button> _Close, _Offer;
    int _shownSeconds = -1;
    std::optional<double> _closesAt;
};

class LocalAdBanner : public Engine::Component {  // has the height that layouts leave free for a banner
public:
    static void Describe(Engine::TypeBuilder<LocalAdBanner>& type);
    void SetSizeAndEdge(Engine::AdBannerSize size, bool top);

private:
    Engine::Ref<Engine::RectTransform> _Strip;
};

}  // namespace Orvik::Adverts::LocalAds
