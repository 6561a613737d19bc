#include "game/meta/kit/slides/SlideTriggers.h"

#include "engine/core/Math.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/flow/states/GameState.h"

using namespace Engine;
using Kelmar::Gameplay::GameplayManager;
using Kelmar::Gameplay::GameState;

namespace Kelmar::UI {

void BaseAutoSlideIn::Describe(TypeBuilder<BaseAutoSlideIn>& type) {
    type.Base<AViewBehaviour>()
        .Field<&BaseAutoSlideIn::SlideIn>("SlideIn")
        .Field<&BaseAutoSlideIn::DefaultMultiplierByAxis>("DefaultMultiplierByAxis")
        .Field<&BaseAutoSlideIn::_AdditionalSlideInDelay>("_AdditionalSlideInDelay");
}
void BaseAutoSlideIn::OnWake() {
    AViewBehaviour::OnWake();
    InitDelays();
}
// Returns the position of the panel's center on the canvas: (0, 0) is the bottom left corner, (1, 1) is the top right corner.
static Vec2 GetPositionOnCanvas(const SlideIn& panel) {
    const Ref<Canvas> canvas = panel.GetSceneObject().FindUpwards<Canvas>(/*inactiveToo=*/true);
    const RectTransform& canvasTransform = RectTransform::Require(*canvas, "Canvas");
    const RectTransform& panelTransform = RectTransform::Require(panel, "SlideIn");
    const Rect canvasRect = canvasTransform.LocalRect(), panelRect = panelTransform.LocalRect();
    const Vec3 panelCenter(panelRect.x + panelRect.width / 2, panelRect.y + panelRect.height / 2, 0);
    const Vec3 centerOnCanvas = canvasTransform.PointToLocal(panelTransform.PointToWorld(panelCenter));
    return {Math::InverseLerp(canvasRect.x, canvasRect.x + canvasRect.width, centerOnCanvas.x),
            Math::InverseLerp(canvasRect.y, canvasRect.y + canvasRect.height, centerOnCanvas.y)};
}
void BaseAutoSlideIn::InitDelays() {
    // With positive multipliers, a panel in the top right corner slides in last and slides out first.
    const Vec2 position = GetPositionOnCanvas(*SlideIn);
    SlideIn->SlideInDelay = AdditionalSlideInDelay() + glm::dot(position, MultiplierByAxis());
    SlideIn->SlideOutDelay = glm::dot(Vec2(1) - position, MultiplierByAxis());
}

void AutoSlideByGameState::Describe(TypeBuilder<AutoSlideByGameState>& type) {
    type.Base<BaseAutoSlideIn>()
        .Field<&AutoSlideByGameState::Menu>("Menu")
        .Field<&AutoSlideByGameState::Playing>("Playing")
        .Field<&AutoSlideByGameState::Failed>("Failed")
        .Field<&AutoSlideByGameState::Won>("Won")
        .Field<&AutoSlideByGameState::VendorOnly>("VendorOnly")
        .Field<&AutoSlideByGameState::Default>("Default");
}
void AutoSlideByGameState::OnStart() {
    SlideIn->SetStateOut();
    GameState::SignalGameStateChanged().AddListener({this, &AutoSlideByGameState::OnGameStateChanged});
    UpdateState();
}
bool AutoSlideByGameState::IsActive() const {
    const GameState* state = GameState::Current();
    if (state == &GameState::Menu()) return Menu;
    if (state == &GameState::Playing()) return Playing;
    if (state == &GameState::Failed()) return Failed;
    if (state == &GameState::Won()) return Won && (!VendorOnly || GameState::Won().HasVendor);
    return Default;
}

void AutoSlideInView::Describe(TypeBuilder<AutoSlideInView>& type) {
    type.Base<BaseAutoSlideIn>().Field<&AutoSlideInView::_multiplierByAxis>("_multiplierByAxis");
}
void AutoSlideInView::OnShow() {
    BaseAutoSlideIn::OnShow();
    SlideIn->SetStateOut();
    SlideIn->TweenSlideIn();
}

void AutoSlideInsideGameplay::OnStart() {
    SlideIn->SetStateOut();
    GameState::SignalGameStateChanged().AddListener({this, &AutoSlideInsideGameplay::OnGameStateChanged});
    UpdateState(GameState::Current());
}
void AutoSlideInsideGameplay::UpdateState(const Gameplay::IGameState* state) { SlideInOrOut(state == &GameState::Playing()); }

AutoSlideOutsideGameplay::Variable* AutoSlideOutsideGameplay::FindGameplayInProgressVariable() {
    auto* gameplay = Orvik::Core::AGame::Service<GameplayManager>();
    return gameplay ? gameplay->IsGameplayInProgressVariable() : nullptr;
}
void AutoSlideOutsideGameplay::OnStart() {
    SlideIn->SetStateOut();
    if (Variable* isInProgress = FindGameplayInProgressVariable())
        isInProgress->RegisterAutoUpdate({this, &AutoSlideOutsideGameplay::OnGameplayInProgressChanged});
}
void AutoSlideOutsideGameplay::OnDestroy() {
    if (Variable* isInProgress = FindGameplayInProgressVariable())
        isInProgress->UnregisterAutoUpdate({this, &AutoSlideOutsideGameplay::OnGameplayInProgressChanged});
    BaseAutoSlideIn::OnDestroy();
}

void SlideByOpenCloseButtons::Describe(TypeBuilder<SlideByOpenCloseButtons>& type) {
    type.Base<AViewBehaviour>()
        .Field<&SlideByOpenCloseButtons::_OpenButton>("_OpenButton")
        .Field<&SlideByOpenCloseButtons::_CloseButton>("_CloseButton")
        .Field<&SlideByOpenCloseButtons::_TargetSlideIn>("_TargetSlideIn");
}
void SlideByOpenCloseButtons::OnWake() {
    AViewBehaviour::OnWake();
    _OpenButton->SignalClicked().AddListener({this, &SlideByOpenCloseButtons::Open});
    _CloseButton->SignalClicked().AddListener({this, &SlideByOpenCloseButtons::Close});
    _TargetSlideIn->SetStateOut();
}

}  // namespace Kelmar::UI
