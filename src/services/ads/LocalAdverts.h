#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/platform/AdMediation.h"
#include "engine/platform/LocalAdMediation.h"
#include "engine/scene/Component.h"

namespace Engine {
class ALabel;
class Button;
class RectTransform;
class Transform;
}  // namespace Engine

// Displays the placeholder adverts of LocalAdMediation (engine/platform/LocalAdMediation.h).
namespace Orvik::Adverts::LocalAds {

// Creates an object from a template for each advert, and destroys the object when the advert ends.
class LocalAdStage : public Engine::Component, public virtual Engine::AdStage {
public:
    static void Describe(Engine::TypeBuilder<LocalAdStage>& type);
    void ShowFullScreenAd(Engine::AdUnit unit) override;
    void HideFullScreenAd() override;
    void ShowBanner(Engine::AdBannerSize size, bool isAtTop) override;
    void HideBanner() override;

protected:
    void OnWake() override;

private:
    using ObjectRef = Engine::Ref<Engine::SceneObject>;
    const ObjectRef& FullScreenTemplate(Engine::AdUnit unit) const;

    ObjectRef _Interstitial, _RewardedVideo, _OfferWall, _Banner;  // templates
    ObjectRef _fullScreenAd, _banner;                              // the adverts that are shown now; null if there is none
};

// A full-screen advert: an interstitial or a video with a countdown, or the offer wall. Each advert shows the next of its _Posters. The
// advert does not appear in the blurred backgrounds of windows.
class LocalAdCover : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LocalAdCover>& type);
    static void CheckPosters(const Engine::Object& object, std::vector<std::string>& errors);  // for Content::AddCheck()

protected:
    void OnWake() override;
    void OnFrame() override;

private:
    void ShowNextPoster();
    void OnCloseClicked();
    void CompleteOffer();
    void UpdateCountdown();
    void SetCamerasEnabled(bool enabled);

    std::vector<std::string> _Posters;     // paths of templates, so that each poster is loaded only when it is shown
    Engine::Ref<Engine::Transform> _Wall;  // the parent of the poster
    Engine::Ref<Engine::ALabel> _Seconds;
    std::vector<Engine::Ref<Engine::SceneObject>> _Meanwhile, _Afterwards;  // objects shown during the countdown; objects shown after it
    Engine::Ref<Engine::SceneObject> _OfferDone;                            // active after the offer has been completed
    Engine::Ref<Engine::Button> _Close, _Offer;
    int _shownSeconds = -1;
    std::optional<double> _closeTime;  // when the advert closes, on the clock of Time::UnscaledNow(); nullopt until the player taps _Close
};

class LocalAdBanner : public Engine::Component {  // a placeholder banner with the height from BannerUtil
public:
    static void Describe(Engine::TypeBuilder<LocalAdBanner>& type);
    void SetSizeAndEdge(Engine::AdBannerSize size, bool isAtTop);

private:
    Engine::Ref<Engine::RectTransform> _BannerRect;
};

}  // namespace Orvik::Adverts::LocalAds
