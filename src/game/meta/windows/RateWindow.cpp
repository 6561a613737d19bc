#include "game/meta/windows/RateWindow.h"

#include "engine/core/TryOrLog.h"
#include "engine/platform/Application.h"
#include "engine/platform/Host.h"
#include "engine/platform/Phone.h"
#include "engine/ui/Controls.h"
#include "framework/saving/game/AppDataSO.h"
#include "framework/saving/game/SaveData.h"

using namespace Engine;

namespace Kelmar::Windows::Controllers {

void RateWindowController::Describe(TypeBuilder<RateWindowController>& type) {
    type.Base<BaseKelmarWindowController>()
        .Field<&RateWindowController::sendRatingButton>("sendRatingButton")
        .Field<&RateWindowController::closeButton>("closeButton")
        .Field<&RateWindowController::activeStars>("activeStars")
        .Field<&RateWindowController::inactiveStars>("inactiveStars")
        .Callable<&RateWindowController::ReactOnStarClick>("ReactOnStarClick");
}
void RateWindowController::OnShow() {
    BaseKelmarWindowController::OnShow();
    if (sendRatingButton) ListenWhileShown(sendRatingButton->SignalClicked(), {this, &RateWindowController::OnSendClicked});
    if (closeButton) ListenWhileShown(closeButton->SignalClicked(), {this, &RateWindowController::OnCloseClicked});
}
void RateWindowController::ReactOnStarClick(int starIndex) {
    _currentRating = starIndex + 1;
    for (int i = 0; i < static_cast<int>(activeStars.size()); ++i)
        activeStars[static_cast<std::size_t>(i)]->GetSceneObject().SetActive(i <= starIndex);
    for (int i = 0; i < static_cast<int>(inactiveStars.size()); ++i)
        inactiveStars[static_cast<std::size_t>(i)]->GetSceneObject().SetActive(i > starIndex);
}
void RateWindowController::OnSendClicked() {
    constexpr int MaxRating = 5;
    const auto openStore = [] { Phone::Current().OpenUrl("market://details?id=" + Application::Setup().Identifier); };
    bool isStoreOpened = false;
    if (_currentRating == MaxRating) isStoreOpened = TryOrLog(openStore, this);
    if (isStoreOpened) Data::SaveData::AppData().SetRatedApp(true);
    CloseWindow(isStoreOpened);
}

}  // namespace Kelmar::Windows::Controllers
