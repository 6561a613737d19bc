#pragma once
#include "services/analytics/Analytics.h"
#include "services/analytics/game/RewardContexts.h"

namespace Orvik::Adverts {
class IAds;
}
namespace Orvik::CurrencySystem::Global {
class ICurrencyManager;
}
namespace Orvik::CurrencySystem::Pockets {
class ACurrencyPocket;
class ICurrencyChange;
}  // namespace Orvik::CurrencySystem::Pockets
namespace Orvik::QuestSystem {
class AQuestInstance;
class QuestManager;
}  // namespace Orvik::QuestSystem
namespace Kelmar::Events {
struct EventLevelOptionalReward;
}
namespace Kelmar::Rewards {
class IGlobalRewardClaimer;
}

namespace Kelmar::Analytics {

// Reports what happens in the game as analytics events.
class KelmarAnalyticsManager : public Orvik::Analytics::BaseAnalyticsManager {
public:
    static void Describe(Engine::TypeBuilder<KelmarAnalyticsManager>& type) { type.Base<BaseAnalyticsManager>(); }

protected:
    std::string_view ParamTimeInGameID() const override { return "time_in_game"; }
    Engine::Routine ServiceLoadingRoutine() override;

private:
    void ListenToServices();
    void ListenToAds(Engine::Ref<Orvik::Adverts::IAds> ads);
    void ListenToCurrencies(Engine::Ref<Orvik::CurrencySystem::Global::ICurrencyManager> currencies);
    void ListenToQuests(Engine::Ref<Orvik::QuestSystem::QuestManager> quests);
    void ListenToRewards(Engine::Ref<Rewards::IGlobalRewardClaimer> claimer);
    void ListenToInterstitials();
    void ListenToRuns();
    void ListenToLevels();
    void ListenToVendors();
    void OnVideoResult(const std::string& id, bool completed);
    void OnCurrencyChanged(Orvik::CurrencySystem::Pockets::ACurrencyPocket& pocket,
                           const Orvik::CurrencySystem::Pockets::ICurrencyChange& change);
    void OnQuestRewardClaimed(Orvik::QuestSystem::AQuestInstance& quest);
    void OnCurrencyGained(const CurrencyGainedContext& gain);
    void OnItemGained(const ItemGainedContext& gain);
    void OnOptionalReward(const Events::EventLevelOptionalReward& event);
    void AddTimeInGame(Orvik::Analytics::AnalyticsParameters& parameters) const;
    void LogEventWithTime(const std::string& name, Orvik::Analytics::AnalyticsParameters parameters);  // adds the parameter "time_in_game"
};

}  // namespace Kelmar::Analytics
