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

enum class VideoButtonState : int { Unavailable = 0, Loading = 1, Ready = 2 };  // without a network, the state is Unavailable
inline std::array<Engine::EnumName, 3> EnumNames(VideoButtonState) { return {{{"Unavailable", 0}, {"Loading", 1}, {"Ready", 2}}}; }

// The base class of buttons that start a rewarded video. When the video has ended, the button dispatches SignalVideoWatched or
// SignalVideoCanceled. Another window may open before the video ends, so listeners that give the reward must keep listening while their
// view is hidden.
template <class TView> class AVideoButton : public TView {
public:
    const std::string& LocationID() const { return _locationID; }  // identifies this button; a random number by default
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
    virtual void OnAvailabilityChanged(bool ready) { ApplyReadyState(ready); }
    virtual void UpdateReadyState() { ApplyReadyState(Ads() && Ads()->IsRewardedVideoReady()); }
    void ApplyReadyState(bool ready, bool isEnabled = true) {
        if (!_availabilityState) return;
        VideoButtonState state = ready ? VideoButtonState::Ready : VideoButtonState::Loading;
        const bool isAvailable = isEnabled && Engine::IsNetworkReachable();
        if (!isAvailable) state = VideoButtonState::Unavailable;
        _availabilityState->ApplyState(state);
    }

    bool TryStartVideo() {
        const bool isStarted = Ads() && Ads()->ShowRewardedVideoIfReady(_locationID);
        if (isStarted) Ads()->OnRewardedVideoResultSignal.AddListener({this, &AVideoButton::OnRewardedVideoResult});
        return isStarted;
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

class VideoButton : public AVideoButton<Orvik::View::AViewBehaviour> {
public:
    static void Describe(Engine::TypeBuilder<VideoButton>& type);

protected:
    void OnWake() override;
    virtual void OnClick();

private:
    Engine::Ref<Engine::Button> _Button;  // if null, the Button on the same object is used
};

}  // namespace Orvik::Adverts::View
