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

// A vendor with three boxes: two hold money, one the best reward. The rewards and their order are drawn before the first box is opened, so
// it makes no difference which box the player chooses.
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
    RewardPtr DequeueNextReward(int& pickOrder);  // null once all rewards have been taken; pickOrder counts from 0
    std::vector<RewardPtr> GetRewardsQueueCopyAsList() const { return {_rewardsQueue.begin(), _rewardsQueue.end()}; }

private:
    std::array<RewardPtr, 3> _rewardsWorstToBest;
    std::deque<RewardPtr> _rewardsQueue;
    int _pickOrder = 0;
};

class LuckyDrawContextDefinition : public Engine::DataAsset {  // the context with which the window is opened
public:
    static void Describe(Engine::TypeBuilder<LuckyDrawContextDefinition>& type);
    Engine::Ref<Engine::Sprite> PlaceholderSprite() const { return _PlaceholderSprite; }
    const std::string& AnalyticsRewardedVideoUniqueID() const { return _AnalyticsRewardedVideoUniqueID; }
    static bool HasWonOnFirstRoll();
    static void SetHasWonOnFirstRoll(bool hasWon);

    std::shared_ptr<LuckyDrawSession> ConstructSession() const;
    RewardPtr GenerateBestReward() const;
    std::array<RewardPtr, 3> GenerateRewards() const;  // worst to best
    // Draws the order of the rewards, as indices in GenerateRewards(). Calls SetHasWonOnFirstRoll() if the best one comes first.
    std::array<int, 3> GenerateOrder() const;

private:
    std::shared_ptr<Orvik::Rewards::IRewardDefinition> _BestReward;
    Engine::Ref<Orvik::CurrencySystem::Definitions::CurrencyDefinitionInt> _FillerRewardCurrency;
    std::vector<int> _FillerRewardValues;
    float _FirstRollBestRewardChanceIfNeverWon = 0.5f, _FirstRollMediumRewardChance = 0.3f, _SecondRollBestRewardChance = 0.2f;
    Engine::Ref<Engine::Sprite> _PlaceholderSprite;  // shown on closed boxes
    std::string _AnalyticsRewardedVideoUniqueID = "lucky_draw";
};

class LuckyDrawOfferDisplay : public Engine::Component {  // one of the boxes
public:
    using SuccessCallback = Engine::Callback<void(PurchasePrice::Ptr)>;
    static void Describe(Engine::TypeBuilder<LuckyDrawOfferDisplay>& type);
    // successCallback is called with the price when the player has paid for the box.
    void Initialize(SuccessCallback successCallback, Engine::Ref<Engine::Sprite> placeholderSprite);
    void SetPrice(PurchasePrice::Ptr price);
    void ShowReward(RewardPtr reward);
    bool IsClaimed() const { return CurrentReward && CurrentReward->IsClaimed(); }
    void Terminate();

private:
    void OnSuccess() { CurrentSuccessCallback(CurrentPrice); }

    Engine::Ref<Kelmar::Rewards::PriceDisplays::PriceButton> _PriceButton;
    Engine::Ref<RewardInstanceDisplayController> _RewardDisplay;
    Engine::Ref<Engine::Image> _PlaceholderImage;  // may be absent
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
    void OnOpenSuccess(LuckyDrawOfferDisplay& openedBox, const PurchasePrice::Ptr& purchasePrice);
    void SetCanLeave(bool canLeave);  // with the exit button and the back key

    std::vector<Engine::Ref<LuckyDrawOfferDisplay>> _OfferDisplays;
    Engine::Ref<RewardInstanceDisplayController> _BestPrizeRewardDisplay;
    Engine::Ref<Orvik::StateControls::Toggle::AToggleableBehaviour> _ExitButtonState;
    const LuckyDrawContextDefinition* _context = nullptr;
    std::shared_ptr<LuckyDrawSession> Session;
};

}  // namespace Entities::LuckyDraw
