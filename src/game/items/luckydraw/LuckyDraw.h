#pragma once
#include <array>
#include <deque>

#include "engine/content/DataAsset.h"
#include "framework/currency/definitions/CurrencyDefinitions.h"
#include "framework/rewards/model/RewardDefinitions.h"
#include "game/items/rewards/PurchasePrice.h"
#include "game/meta/kit/ModularWindow.h"

namespace Engine {
class Image;
class Sprite;
}  // namespace Engine
namespace Kelmar::Rewards::PriceDisplays {
class PriceButton;
}
namespace Orvik::Rewards::Displays {
class RewardInstanceDisplayController;
}
namespace Orvik::StateControls::Toggle {
class AToggleableBehaviour;
}

// A vendor with three boxes. Two boxes contain an amount of currency, and one box contains the best reward. The order of the rewards is
// chosen at random before the player opens the first box.
namespace Entities::LuckyDraw {
using Kelmar::Rewards::PurchasePrice;
using Orvik::Rewards::Displays::RewardInstanceDisplayController;
using RewardPtr = Orvik::Rewards::IRewardInstance::Ptr;

class LuckyDrawSession {  // the rewards of one visit
public:
    LuckyDrawSession(std::array<RewardPtr, 3> rewardsWorstToBest, const std::array<int, 3>& rewardsOrder);
    const std::array<RewardPtr, 3>& RewardsWorstToBest() const { return _rewardsWorstToBest; }
    const RewardPtr& WorstReward() const { return _rewardsWorstToBest[0]; }
    const RewardPtr& MediumReward() const { return _rewardsWorstToBest[1]; }
    const RewardPtr& BestReward() const { return _rewardsWorstToBest[2]; }
    RewardPtr DequeueNextReward(int& pickOrder);  // returns null when no reward is left; pickOrder is 0 for the first reward
    std::vector<RewardPtr> GetRewardsQueueCopyAsList() const { return {_rewardsQueue.begin(), _rewardsQueue.end()}; }

private:
    std::array<RewardPtr, 3> _rewardsWorstToBest;
    std::deque<RewardPtr> _rewardsQueue;
    int _pickOrder = 0;
};

class LuckyDrawContextDefinition : public Engine::DataAsset {  // the rewards in the boxes, and the chances of finding them
public:
    static void Describe(Engine::TypeBuilder<LuckyDrawContextDefinition>& type);
    Engine::Ref<Engine::Sprite> PlaceholderSprite() const { return _PlaceholderSprite; }
    const std::string& AnalyticsRewardedVideoUniqueID() const { return _AnalyticsRewardedVideoUniqueID; }
    static bool HasWonOnFirstRoll();
    static void SetHasWonOnFirstRoll(bool hasWon);

    std::shared_ptr<LuckyDrawSession> ConstructSession() const;
    RewardPtr GenerateBestReward() const;
    std::array<RewardPtr, 3> GenerateRewards() const;  // sorted from the worst to the best reward
    // Returns a random order of the rewards, as indices in the array from GenerateRewards().
    std::array<int, 3> GenerateOrder() const;

private:
    std::shared_ptr<Orvik::Rewards::IRewardDefinition> _BestReward;
    Engine::Ref<Orvik::CurrencySystem::Definitions::CurrencyDefinitionInt> _FillerRewardCurrency;
    std::vector<int> _FillerRewardValues;
    float _FirstRollBestRewardChanceIfNeverWon = 0.5f, _FirstRollMediumRewardChance = 0.3f, _SecondRollBestRewardChance = 0.2f;
    Engine::Ref<Engine::Sprite> _PlaceholderSprite;  // shown on closed boxes
    std::string _AnalyticsRewardedVideoUniqueID = "lucky_draw";
};

class LuckyDrawOfferDisplay : public Engine::Component {  // one of the three boxes
public:
    using SuccessCallback = Engine::Callback<void(PurchasePrice::Ptr)>;
    static void Describe(Engine::TypeBuilder<LuckyDrawOfferDisplay>& type);
    // Calls successCallback with the price when the player has paid for the box.
    void Initialize(SuccessCallback successCallback, Engine::Ref<Engine::Sprite> placeholderSprite);
    void SetPrice(PurchasePrice::Ptr price);
    void ShowReward(RewardPtr reward);
    bool IsClaimed() const { return CurrentReward && CurrentReward->IsClaimed(); }
    void Terminate();

private:
    void OnSuccess() { CurrentSuccessCallback(CurrentPrice); }

    Engine::Ref<Kelmar::Rewards::PriceDisplays::PriceButton> _PriceButton;
    Engine::Ref<RewardInstanceDisplayController> _RewardDisplay;
    Engine::Ref<Engine::Image> _PlaceholderImage;  // optional
    RewardPtr CurrentReward;                       // null while the box is closed
    PurchasePrice::Ptr CurrentPrice;
    SuccessCallback CurrentSuccessCallback;
};

class LuckyDrawController : public Kelmar::AModularViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<LuckyDrawController>& type);

protected:
    void InitializeWithContext(const Engine::Value& context) override;
    void OnParentClosed(Kelmar::IModularView& parentView) override;

private:
    void InitializeBoxes();
    void ReportOfferedDraw() const;
    void OfferVideosForClosedBoxes();
    void OnOpenSuccess(LuckyDrawOfferDisplay& openedBox, const PurchasePrice::Ptr& purchasePrice);
    void SetCanLeave(bool canLeave);  // enables or disables the exit button and the back key

    std::vector<Engine::Ref<LuckyDrawOfferDisplay>> _OfferDisplays;
    Engine::Ref<RewardInstanceDisplayController> _BestPrizeRewardDisplay;
    Engine::Ref<Orvik::StateControls::Toggle::AToggleableBehaviour> _ExitButtonState;
    Engine::Ref<Orvik::StateControls::Toggle::AToggleableBehaviour> _BestPrizeFoundState;
    const LuckyDrawContextDefinition* _context = nullptr;
    std::shared_ptr<LuckyDrawSession> Session;
};

}  // namespace Entities::LuckyDraw
