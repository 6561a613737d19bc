#include "services/ads/VideoButton.h"

#include "engine/ui/Controls.h"

using namespace Engine;

namespace Orvik::Adverts::View {

void VideoButton::Describe(TypeBuilder<VideoButton>& type) {
    type.Base<Orvik::View::AViewBehaviour>()
        .Field<&VideoButton::_Button>("_Button")
        .Field<&VideoButton::_locationID>("_UniqueLocationID")
        .Field<&VideoButton::_availabilityState>("_AvailabilityState");
}
void VideoButton::OnWake() {
    AVideoButton::OnWake();
    if (!_Button) _Button = Get<Button>();
    if (_Button) _Button->SignalClicked().AddListener({this, &VideoButton::OnClick});
}
void VideoButton::OnClick() {
    const bool isStarted = TryStartVideo();
    if (isStarted)
        ApplyReadyState(/*ready=*/false);
    else
        OnFailedToStartVideo();
}

}  // namespace Orvik::Adverts::View
