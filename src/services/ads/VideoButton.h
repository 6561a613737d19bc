#pragma once
#include <limits>

#include "engine/core/Random.h"
#include "engine/platform/Device.h"
#include "framework/core/AGame.h"
#include "framework/ui/states/MultiStateBehaviour.h"
#include "framework/view/ViewBehaviour.h"
#include "services/ads/Ads.h"

namespace Engine {
class Button;
}

namespace Orvik::Adverts::View {

enum class VideoButtonState : int { Unavailable = 0, Loading = 1, Ready = 2 };  // Unavailable: also without a network
inline std::array<Engine::EnumName, 3> EnumNames(VideoButtonState) { return {{{"Unavailable", 0}, {"Loading", 1}, {"Ready", 2}}}; }

// Base of the buttons that start a rewarded video. Shows whether a video is ready, and dispatches a signal with the result of the video
// that it has started. The listeners give the reward. They have to listen even while they are hidden, because another window may have
// opened by the time the video ends.
template <class TView> class AVideoButton : public TView {
public:
    const std::string& LocationID() const { return _locationID; }  // a random number unless set
    void SetLocationID(std::string locationID) { _locationID = std::move(locationID); }

    Engine::Signal<> SignalVideoNotAvailable, SignalVideoWatched, SignalVideoCanceled;

protected:
    void OnWake() override {
        TView::OnWake();
        if (_locationID.empty())
            _locationID = std::to_string(Engine::GlobalRandom().Range(std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
    }
    void OnShow() override {
        TView::OnShow();
        if (auto* ads = Ads())
            this->ListenWhileShown(ads->OnRewardedVideoAvailabilityChangeSignal, {this, &AVideoButton::OnAvailabilityChanged});
        UpdateReadyState();
    }
    virtual void OnAvailabilityChanged(bool ready) { ShowState(ready); }
    virtual void UpdateReadyState() { ShowState(Ads() && Ads()->IsRewardedVideoReady()); }
    void ShowState(bool ready, bool isPossible = true) {
        if (!_availabilityState) return;
        VideoButtonState state = ready ? VideoButtonState::Ready : VideoButtonState::Loading;
        if (!isPossible || !Engine::IsNetworkReachable()) state = VideoButtonState::Unavailable;
        _availabilityState->ApplyState(state);
    }

    bool TryStartVideo() {
        if (!Ads() || !Ads()->ShowRewardedVideoIfReady(_locationID)) return false;
        Ads()->OnRewardedVideoResultSignal.AddListener({this, &AVideoButton::OnRewardedVideoResult});
        return true;
    }
    virtual void OnFailedToStartVideo() {
        SignalVideoNotAvailable.Dispatch();
        UpdateReadyState();
    }
    virtual void OnVideoWatched() {
        SignalVideoWatched.Dispatch();
        UpdateReadyState();
    }
    virtual void OnVideoCanceled() {
        SignalVideoCanceled.Dispatch();
        UpdateReadyState();
    }
    virtual void OnRewardedVideoResult(const std::string& locationID, bool finished) {
        if (locationID != _locationID) return;
        Ads()->OnRewardedVideoResultSignal.RemoveListener({this, &AVideoButton::OnRewardedVideoResult});
        if (finished)
            OnVideoWatched();
        else
            OnVideoCanceled();
    }

    std::string _locationID;
    Engine::Ref<StateControls::StateChange::AMultiStateBehaviour> _availabilityState;

private:
    static IAds* Ads() { return Core::AGame::Service<IAds>(); }
};

class VideoButton : public AVideoButton<Orvik::View::AViewBehaviour> {  // starts a rewarded video when clicked
public:
    static void Describe(Engine::TypeBuilder<VideoButton>& type);

protected:
    void OnWake() override;
    virtual void OnClick();

private:
    Engine::Ref<Engine::Button> _Button;  // null: the Button on the same object
};

}  // namespace Orvik::Adverts::View
