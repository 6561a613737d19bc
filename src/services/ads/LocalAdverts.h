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

// How the adverts look that this machine makes up itself (engine/platform/LocalAdMediation.h).
namespace Orvik::Adverts::LocalAds {

// Puts a template over everything for each advert that is shown, and takes it away again.
class LocalAdStage : public Engine::Component, public virtual Engine::AdStage {
public:
    static void Describe(Engine::TypeBuilder<LocalAdStage>& type);
    void ShowCover(Engine::AdUnit unit) override;
    void HideCover() override;
    void ShowBanner(Engine::AdBannerSize size, bool top) override;
    void HideBanner() override;

protected:
    void OnWake() override;

private:
    using Template = Engine::Ref<Engine::SceneObject>;
    Template _Interstitial, _RewardedVideo, _OfferWall, _Banner;
    Template _cover, _banner;
};

// A cover counts its seconds down, and shows some things only meanwhile and others only afterwards. As it is no part of the game, the
// blurred pictures behind windows are without it.
class LocalAdCover : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LocalAdCover>& type);

protected:
    void OnWake() override;
    void OnFrame() override;

private:
    void OnCloseClicked();
    void CompleteOffer();
    void ShowSeconds();
    void SetIsSeen(bool seen);

    Engine::Ref<Engine::ALabel> _Seconds;
    std::vector<Engine::Ref<Engine::SceneObject>> _Meanwhile, _Afterwards;
    Engine::Ref<Engine::SceneObject> _OfferDone;
    Engine::Ref<Engine::Button> _Close, _Offer;
    int _shownSeconds = -1;
    std::optional<double> _closesAt;
};

class LocalAdBanner : public Engine::Component {  // as high as the room that is left for it
public:
    static void Describe(Engine::TypeBuilder<LocalAdBanner>& type);
    void Place(Engine::AdBannerSize size, bool top);

private:
    Engine::Ref<Engine::RectTransform> _Strip;
};

}  // namespace Orvik::Adverts::LocalAds
