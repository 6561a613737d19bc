#include "game/items/luckydraw/LuckyDraw.h"

#include "engine/core/Log.h"
#include "engine/core/TryOrLog.h"
#include "engine/ui/Image.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/data/RandomHelper.h"
#include "framework/rewards/currency/CurrencyRewards.h"
#include "framework/rewards/display/RewardDisplayControllers.h"
#include "framework/saving/game/SaveData.h"
#include "framework/ui/states/ToggleableBehaviour.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/items/model/ItemsDataSO.h"
#include "game/items/rewards/GlobalRewardClaimer.h"
#include "game/items/rewards/VideoButton.h"
#include "game/items/vendors/LuckyDrawEvents.h"

using namespace Engine;
using Kelmar::KelmarGame;
using Kelmar::Data::SaveData;
using Orvik::CurrencySystem::CurrencyAmountInt;
using Orvik::Rewards::CurrencyRewards::CurrencyIntRewardInstance;

namespace Entities::LuckyDraw {

LuckyDrawSession::LuckyDrawSession(std::array<RewardPtr, 3> rewardsWorstToBest, const std::array<int, 3>& rewardsOrder)
    : _rewardsWorstToBest(std::move(rewardsWorstToBest)) {
    for (const int index : rewardsOrder) _rewardsQueue.push_back(_rewardsWorstToBest[static_cast<std::size_t>(index)]);
}
RewardPtr LuckyDrawSession::DequeueNextReward(int& pickOrder) {
    if (_rewardsQueue.empty()) return nullptr;
    pickOrder = _pickOrder++;
    RewardPtr next = std::move(_rewardsQueue.front());
    _rewardsQueue.pop_front();
    return next;
}

void LuckyDrawContextDefinition::Describe(TypeBuilder<LuckyDrawContextDefinition>& type) {
    type.Base<DataAsset>()
        .Field<&LuckyDrawContextDefinition::_BestReward>("_BestReward")
        .Field<&LuckyDrawContextDefinition::_FillerRewardCurrency>("_FillerRewardCurrency")
        .Field<&LuckyDrawContextDefinition::_FillerRewardValues>("_FillerRewardValues")
        .Field<&LuckyDrawContextDefinition::_FirstRollBestRewardChanceIfNeverWon>("_FirstRollBestRewardChanceIfNeverWon")
        .Field<&LuckyDrawContextDefinition::_FirstRollMediumRewardChance>("_FirstRollMediumRewardChance")
        .Field<&LuckyDrawContextDefinition::_SecondRollBestRewardChance>("_SecondRollBestRewardChance")
        .Field<&LuckyDrawContextDefinition::_PlaceholderSprite>("_PlaceholderSprite")
        .Field<&LuckyDrawContextDefinition::_AnalyticsRewardedVideoUniqueID>("_AnalyticsRewardedVideoUniqueID");
}
bool LuckyDrawContextDefinition::HasWonOnFirstRoll() { return SaveData::ItemsData().LuckyDrawHasWonOnFirstRoll(); }
void LuckyDrawContextDefinition::SetHasWonOnFirstRoll(bool hasWon) { SaveData::ItemsData().SetLuckyDrawHasWonOnFirstRoll(hasWon); }

std::shared_ptr<LuckyDrawSession> LuckyDrawContextDefinition::ConstructSession() const {
    return std::make_shared<LuckyDrawSession>(GenerateRewards(), GenerateOrder());
}
RewardPtr LuckyDrawContextDefinition::GenerateBestReward() const {
    if (_BestReward) return _BestReward->CreateReward();
    Log::Error("The lucky draw '" + Name() + "' has no _BestReward", this);
    return std::make_shared<Orvik::Rewards::EmptyRewardInstance>();
}
std::array<RewardPtr, 3> LuckyDrawContextDefinition::GenerateRewards() const {
    const auto drawAmount = [this] { return Orvik::Utils::RandomHelper::RandomItem(_FillerRewardValues); };
    const auto [lowerAmount, higherAmount] = std::minmax({drawAmount(), drawAmount()});
    const auto createReward = [this](int amount) { return std::make_shared<CurrencyIntRewardInstance>(_FillerRewardCurrency, amount); };
    return {createReward(lowerAmount), createReward(higherAmount), GenerateBestReward()};
}
std::array<int, 3> LuckyDrawContextDefinition::GenerateOrder() const {
    constexpr int Worst = 0, Medium = 1, Best = 2;
    const auto rollSucceeds = [](float chance) { return Orvik::Utils::RandomHelper::GlobalRng().NextFloat() < chance; };

    // With some luck, the best reward is in the first box that the player opens. This happens at most once in the whole game.
    const bool isBestFirst = !HasWonOnFirstRoll() && rollSucceeds(_FirstRollBestRewardChanceIfNeverWon);
    if (isBestFirst) {
        SetHasWonOnFirstRoll(true);
        return {Best, Worst, Medium};
    }

    // Otherwise, the best reward is in the second or third box.
    std::array<int, 3> order{Worst, Medium, Best};
    const bool isMediumFirst = rollSucceeds(_FirstRollMediumRewardChance);
    if (isMediumFirst) std::swap(order[0], order[1]);
    const bool isBestSecond = rollSucceeds(_SecondRollBestRewardChance);
    if (isBestSecond) std::swap(order[1], order[2]);
    return order;
}

void LuckyDrawOfferDisplay::Describe(TypeBuilder<LuckyDrawOfferDisplay>& type) {
    type.Base<Component>()
        .Field<&LuckyDrawOfferDisplay::_PriceButton>("_PriceButton")
        .Field<&LuckyDrawOfferDisplay::_RewardDisplay>("_RewardDisplay")
        .Field<&LuckyDrawOfferDisplay::_PlaceholderImage>("_PlaceholderImage");
}
void LuckyDrawOfferDisplay::Initialize(SuccessCallback successCallback, Ref<Sprite> placeholderSprite) {
    // Remove the reward and the listener of the previous draw.
    Terminate();
    CurrentReward = nullptr;
    _RewardDisplay->CleanDisplay();

    CurrentSuccessCallback = std::move(successCallback);
    _PriceButton->SignalSuccess.AddListener({this, &LuckyDrawOfferDisplay::OnSuccess});

    // Until the box is opened, show a placeholder instead of the reward.
    if (!_PlaceholderImage || !placeholderSprite) return;
    _PlaceholderImage->SetSprite(placeholderSprite);
    _PlaceholderImage->SetEnabled(true);
}
void LuckyDrawOfferDisplay::SetPrice(PurchasePrice::Ptr price) {
    _PriceButton->SetPrice(price);
    CurrentPrice = std::move(price);
}
void LuckyDrawOfferDisplay::ShowReward(RewardPtr reward) {
    CurrentReward = std::move(reward);
    if (_PlaceholderImage) _PlaceholderImage->SetEnabled(false);
    _RewardDisplay->SetRewardInstance(CurrentReward.get());
}
void LuckyDrawOfferDisplay::Terminate() {
    if (_PriceButton) _PriceButton->SignalSuccess.RemoveListener({this, &LuckyDrawOfferDisplay::OnSuccess});
    CurrentSuccessCallback = {};
}

void LuckyDrawController::Describe(TypeBuilder<LuckyDrawController>& type) {
    type.Base<AModularViewBehaviour>()
        .Field<&LuckyDrawController::_OfferDisplays>("_OfferDisplays")
        .Field<&LuckyDrawController::_BestPrizeRewardDisplay>("_BestPrizeRewardDisplay")
        .Field<&LuckyDrawController::_ExitButtonState>("_ExitButtonState")
        .Field<&LuckyDrawController::_BestPrizeFoundState>("_BestPrizeFoundState");
}
void LuckyDrawController::InitializeWithContext(const Value& context) {
    const auto* definition = context.As<LuckyDrawContextDefinition>();
    if (!definition) return;
    _context = definition;
    Session = definition->ConstructSession();

    _BestPrizeRewardDisplay->CleanDisplay();
    _BestPrizeRewardDisplay->SetRewardInstance(Session->BestReward().get());
    _BestPrizeFoundState->SetState(false);
    InitializeBoxes();
    SetCanLeave(false);
    ReportOfferedDraw();
}
void LuckyDrawController::InitializeBoxes() {
    // All boxes are free until the player has opened one of them.
    const PurchasePrice::Ptr freePrice = PurchasePrice::VirtualCurrency(CurrencyAmountInt());
    for (const Ref<LuckyDrawOfferDisplay>& box : _OfferDisplays) {
        const LuckyDrawOfferDisplay::SuccessCallback onPaid(this,
                                                            [this, box](const PurchasePrice::Ptr& price) { OnOpenSuccess(*box, price); });
        box->Initialize(onPaid, _context->PlaceholderSprite());
        box->SetPrice(freePrice);
    }
}
void LuckyDrawController::ReportOfferedDraw() const {
    const auto* gameplayManager = KelmarGame::Service<Kelmar::Gameplay::GameplayManager>();
    if (!gameplayManager || !gameplayManager->CurrentRun()) return;
    Kelmar::Events::EventVendorLuckyDraw event;
    event.RunData = gameplayManager->CurrentRun();
    event.Session = Session;
    KelmarGame::EventAggregator().Trigger(event);
}
void LuckyDrawController::OnOpenSuccess(LuckyDrawOfferDisplay& openedBox, const PurchasePrice::Ptr& purchasePrice) {
    int pickOrder = 0;
    const RewardPtr reward = Session->DequeueNextReward(pickOrder);
    if (!reward) return;

    // The player must get the reward even if a listener of the event throws an error.
    EventLuckyDrawClaimed event;
    event.Reward = reward;
    TryOrLog([&] { KelmarGame::EventAggregator().Trigger(event); }, this);

    auto* rewardClaimer = KelmarGame::Service<Kelmar::Rewards::IGlobalRewardClaimer>();
    if (rewardClaimer->TryClaim(reward.get(), Kelmar::Rewards::RewardSource::VendorLuckyDraw, purchasePrice, pickOrder))
        openedBox.ShowReward(reward);
    _BestPrizeFoundState->SetState(Session->BestReward()->IsClaimed());
    OfferVideosForClosedBoxes();
    SetCanLeave(true);
}
void LuckyDrawController::OfferVideosForClosedBoxes() {
    // The player can open each of the other boxes by watching a video.
    for (const Ref<LuckyDrawOfferDisplay>& box : _OfferDisplays)
        if (!box->IsClaimed()) box->SetPrice(PurchasePrice::SingleRewardedVideo(_context->AnalyticsRewardedVideoUniqueID()));
}
void LuckyDrawController::SetCanLeave(bool canLeave) {
    _ExitButtonState->SetState(canLeave);
    constexpr bool includeInactive = true;
    if (auto* window = GetSceneObject().FindUpwards<Orvik::View::Window::BaseWindowController>(includeInactive))
        window->SetCloseWindowOnBackPress(canLeave);
}
void LuckyDrawController::OnParentClosed(Kelmar::IModularView& parentView) {
    for (const Ref<LuckyDrawOfferDisplay>& box : _OfferDisplays) box->Terminate();
    AModularViewBehaviour::OnParentClosed(parentView);
}

}  // namespace Entities::LuckyDraw
