#pragma once
#include "services/analytics/Analytics.h"
#include "services/analytics/game/RewardContexts.h"

namespace Orvik::CurrencySystem::Pockets {
class ACurrencyPocket;
class ICurrencyChange;
}  // namespace Orvik::CurrencySystem::Pockets
namespace Orvik::QuestSystem {
class AQuestInstance;
}

namespace Kelmar::Analytics {

// Turns what happens in the game into the events that are counted. The source is their catalogue.
class KelmarAnalyticsManager : public Orvik::Analytics::BaseAnalyticsManager {
public:
    static void Describe(Engine::TypeBuilder<KelmarAnalyticsManager>& type) { type.Base<BaseAnalyticsManager>(); }

protected:
    std::string_view ParamTimeInGameID() const override { return "time_in_game"; }
    Engine::Routine ServiceLoadingRoutine() override;

private:
    void HearServices();
    void HearRuns();
    void HearLevels();
    void HearVendors();
    void OnVideoResult(const std::string& id, bool completed);
    void OnMoneyChanged(Orvik::CurrencySystem::Pockets::ACurrencyPocket& pocket,
                        const Orvik::CurrencySystem::Pockets::ICurrencyChange& change);
    void OnMissionClaimed(Orvik::QuestSystem::AQuestInstance& quest);
    void OnMoneyGained(const CurrencyGainedContext& gain);
    void OnItemGained(const ItemGainedContext& gain);
    void AddTimeInGame(Orvik::Analytics::AnalyticsParameters& parameters) const;
    void Log(const std::string& name, Orvik::Analytics::AnalyticsParameters parameters);  // and the player's time in the game
};

}  // namespace Kelmar::Analytics
