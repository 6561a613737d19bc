#include "game/meta/analytics/KelmarAnalytics.h"

#include <algorithm>

#include "engine/core/Text.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/currency/manager/CurrencyManager.h"
#include "framework/saving/game/AppDataSO.h"
#include "framework/saving/game/SaveData.h"
#include "framework/saving/game/WorldProgressSO.h"
#include "framework/sequencing/quests/QuestDefinition.h"
#include "framework/sequencing/quests/QuestManager.h"
#include "game/flow/LevelRecords.h"
#include "game/flow/LevelTypes.h"
#include "game/flow/events/GameplayEvents.h"
#include "game/flow/runs/RunData.h"
#include "game/items/kinds/OutfitDefinition.h"
#include "game/items/kinds/WeaponItem.h"
#include "game/items/luckydraw/LuckyDraw.h"
#include "game/items/rewards/GlobalRewardClaimer.h"
#include "services/ads/game/KelmarAds.h"
#include "services/analytics/EngagementTimeTracker.h"

using namespace Engine;
using namespace Kelmar::Events;
using namespace Kelmar::Run;
using namespace Orvik::CurrencySystem;
using Orvik::Adverts::IAds;
using Orvik::Analytics::AnalyticsParameters;
using Orvik::Analytics::EngagementTracking::Engagement;
using Orvik::Core::AGame;
using Orvik::QuestSystem::QuestManager;
using Orvik::Rewards::Interface::IRewardInstance;

namespace Kelmar::Analytics {
namespace {

struct Money {
    std::int64_t Coins = 0, Gems = 0;
    void Add(const std::string& currencyID, std::int64_t amount) {
        if (currencyID == "Coins") Coins += amount;
        if (currencyID == "Gems") Gems += amount;
    }
};
Money MoneyIn(IRewardInstance& reward) {
    Money money;
    if (auto* multi = dynamic_cast<Orvik::Rewards::Interface::IMultiRewardInstance*>(&reward)) {
        for (const auto& innerReward : multi->Rewards()) {
            const Money innerMoney = MoneyIn(*innerReward);
            money.Coins += innerMoney.Coins;
            money.Gems += innerMoney.Gems;
        }
    } else if (const auto* coins = dynamic_cast<Orvik::Rewards::CurrencyRewards::CurrencyIntRewardInstance*>(&reward)) {
        money.Add(CurrencyIDOf(coins->CurrencyDefinition()), coins->Value());
    }
    return money;
}
Money GainsIn(const std::vector<IUpdateCurrencyDisplayValue::Ptr>& updates) {
    Money money;
    for (const auto& update : updates)
        if (const auto* entry = dynamic_cast<const Pockets::CurrencyPocketChangeEntry<int>*>(update.get()))
            if (entry->CurrencyPocket() && entry->Change().ChangeDelta > 0)
                money.Add(CurrencyIDOf(entry->CurrencyPocket()->Definition()), entry->Change().ChangeDelta);
    return money;
}

class ParameterList : public Orvik::Analytics::AnalyticsParamsBuilder {  // leaves out texts that are nullopt
public:
    using AnalyticsParamsBuilder::AnalyticsParamsBuilder;
    ParameterList& Add(std::string name, AnalyticsValue value) {
        push_back({std::move(name), std::move(value)});
        return *this;
    }
    ParameterList& Add(std::string name, const std::optional<std::string>& text) {
        return text ? Add(std::move(name), AnalyticsValue(*text)) : *this;
    }
    ParameterList& Add(std::string name, std::string text) { return Add(std::move(name), AnalyticsValue(std::move(text))); }
    ParameterList& Add(std::string name, std::int64_t number) { return Add(std::move(name), AnalyticsValue(number)); }
    ParameterList& Add(std::string name, int number) { return Add(std::move(name), std::int64_t(number)); }
    ParameterList& Add(std::string name, bool flag) { return Add(std::move(name), std::int64_t(flag)); }
    template <class TDefinition> ParameterList& Add(std::string name, const Ref<TDefinition>& definition) {
        return Add(std::move(name), definition ? std::optional(definition->SaveID()) : std::nullopt);
    }

    ParameterList& AddLevel(const RunData& run) {
        Add("level_number", run.LevelNumber);
        const Definitions::World::LevelType* type = run.LevelInstanceSO ? run.LevelInstanceSO->Type.get() : nullptr;
        return Add("level_type", std::string(type ? type->GetAnalyticsLevelTypeID() : "normal"));
    }
    ParameterList& AddRun(const RunData& run) { return AddLevel(run).Add("run_uid", run.RunUniqueID).Add("run_number", run.RunNumber); }
    ParameterList& AddEquipment(const RunData& run) {
        return Add("outfit_id", run.ActiveOutfit).Add("weapon_id", run.ActiveWeapon).Add("weaponskin_id", run.ActiveWeaponSkin);
    }
    ParameterList& AddPrice(const Rewards::PurchasePrice* price) {
        return Add("price_type", price ? price->PriceTypeForAnalytics() : "Free")
            .Add("price_amount", price ? price->PriceAmountForAnalytics() : 0);
    }
    ParameterList& AddSpent(const Rewards::PurchasePrice* price) {
        Money spent;
        if (price) spent.Add(price->PriceTypeForAnalytics(), price->PriceAmountForAnalytics());
        return Add("coins_spent", spent.Coins)
            .Add("gems_spent", spent.Gems)
            .Add("ad_watched", dynamic_cast<const Rewards::PurchasePriceSingleRewardedVideo*>(price) != nullptr);
    }
    ParameterList& AddRewards(const std::vector<IRewardInstance::Ptr>& rewards, std::size_t maxCount) {
        for (std::size_t i = 0; i < std::min(rewards.size(), maxCount); ++i) AddReward("reward_" + std::to_string(i + 1), rewards[i]);
        return *this;
    }
    ParameterList& AddReward(std::string name, const IRewardInstance::Ptr& reward) { return Add(std::move(name), IdOf(reward.get())); }

private:
    static std::optional<std::string> IdOf(const IRewardInstance* reward) {
        if (!reward) return {};
        if (const auto* item = dynamic_cast<const Items::_Common::IItemRewardInstance*>(reward))
            return item->ItemType() + "_" + item->ItemID();
        if (const auto* money = dynamic_cast<const Orvik::Rewards::CurrencyRewards::CurrencyIntRewardInstance*>(reward))
            return "Currency_" + CurrencyIDOf(money->CurrencyDefinition()) + "_" + std::to_string(money->Value());
        return std::string(Type::Of(typeid(*reward))->ShortName());
    }
};

}  // namespace

Routine KelmarAnalyticsManager::ServiceLoadingRoutine() {
    co_await BaseAnalyticsManager::ServiceLoadingRoutine();
    ListenToServices();
    ListenToRuns();
    ListenToLevels();
    ListenToVendors();
}
void KelmarAnalyticsManager::AddTimeInGame(AnalyticsParameters& parameters) const {
    if (const auto time = ParamTimeInGame()) parameters.push_back(*time);
}
void KelmarAnalyticsManager::LogEventWithTime(const std::string& name, AnalyticsParameters parameters) {
    AddTimeInGame(parameters);
    LogEvent(name, parameters);
}

void KelmarAnalyticsManager::ListenToServices() {
    using Self = KelmarAnalyticsManager;
    AGame::WhenService<IAds>().Then({this, [this](Ref<IAds> ads) {
                                         ads->OnRewardedVideoResultSignal.AddListener({this, &Self::OnVideoResult});
                                     }});
    AGame::WhenService<Global::ICurrencyManager>().Then(
        {this, [this](Ref<Global::ICurrencyManager> currencies) {
             currencies->SignalOnCurrencyChange().AddListener({this, &Self::OnMoneyChanged});
         }});
    AGame::WhenService<QuestManager>().Then({this, [this](Ref<QuestManager> quests) {
                                                 quests->QuestRewardClaimedSignal.AddListener({this, &Self::OnMissionClaimed});
                                             }});
    AGame::WhenService<Rewards::IGlobalRewardClaimer>().Then({this, [this](Ref<Rewards::IGlobalRewardClaimer> claimer) {
                                                                  claimer->SignalCurrencyGained.AddListener({this, &Self::OnMoneyGained});
                                                                  claimer->SignalItemGained.AddListener({this, &Self::OnItemGained});
                                                              }});
    RegisterEventHandler<Mobile::EventInterstitialShown>([this](const Mobile::EventInterstitialShown& evt) {
        SetUserProperty("ads_watched_inter", std::to_string(Data::SaveData::AppData().InterstitialsShownCount()));
        LogEventWithTime("interstitial_shown", ParameterList().Add("context", evt.Source));
    });
}
void KelmarAnalyticsManager::OnVideoResult(const std::string& id, bool completed) {
    if (completed) SetUserProperty("ads_watched_rew", std::to_string(Data::SaveData::AppData().RewardedAdsWatchedCount()));
    LogEventWithTime(completed ? "video_ad_watched" : "video_ad_cancel", ParameterList().Add("context", id));
}
void KelmarAnalyticsManager::OnMoneyChanged(Pockets::ACurrencyPocket& pocket, const Pockets::ICurrencyChange& change) {
    if (const auto* intChange = dynamic_cast<const Pockets::CurrencyChange<int>*>(&change))
        SetUserProperty("inv_" + Text::ToLower(CurrencyIDOf(pocket.Definition())), std::to_string(intChange->CurrentValue));
}
void KelmarAnalyticsManager::OnMissionClaimed(Orvik::QuestSystem::AQuestInstance& quest) {
    const auto* definition = quest.Definition();
    if (!definition) return;
    const Money gained = quest.Reward() ? MoneyIn(*quest.Reward()) : Money();
    ParameterList parameters;
    parameters.Add("mission_ID", definition->UniqueID()).Add("coins_gained", gained.Coins).Add("gems_gained", gained.Gems);
    LogEventWithTime("daily_mission_claimed", parameters.Add("mission_type", std::string(definition->GetType().ShortName())));
}
void KelmarAnalyticsManager::OnMoneyGained(const CurrencyGainedContext& gain) {
    if (!gain.RunData) return;
    Money gained;
    gained.Add(CurrencyIDOf(gain.CurrencyReward.CurrencyDefinition()), gain.CurrencyReward.CurrencyAmount()->GetValue<int>());
    ParameterList parameters;
    parameters.AddRun(*gain.RunData).Add("currency_source", std::string(gain.Source.ToText())).AddPrice(gain.PurchasePrice.get());
    parameters.Add("coins_gained", gained.Coins).Add("gems_gained", gained.Gems).AddSpent(gain.PurchasePrice.get());
    if (gain.PickOrder) parameters.Add("pick_order", *gain.PickOrder);
    LogEventWithTime("currency_gained", parameters);
}
void KelmarAnalyticsManager::OnItemGained(const ItemGainedContext& gain) {
    if (!gain.RunData) return;
    ParameterList parameters;
    parameters.AddRun(*gain.RunData).Add("item_ID", gain.ItemReward.ItemID());
    parameters.Add("item_source", std::string(gain.Source.ToText())).Add("item_type", gain.ItemReward.ItemType());
    parameters.AddPrice(gain.PurchasePrice.get()).AddSpent(gain.PurchasePrice.get());
    if (gain.PickOrder) parameters.Add("pick_order", *gain.PickOrder);
    LogEventWithTime("item_gained", parameters);
}

void KelmarAnalyticsManager::ListenToRuns() {
    RegisterEventHandler<EventRunStarted>([this](const EventRunStarted& evt) {
        const RunData& run = *evt.RunData;
        SetUserProperty("runs_started", std::to_string(Data::SaveData::WorldProgress().RunsStartedCount()));
        ParameterList parameters;
        parameters.AddRun(run).Add("checkpoint_count", run.CheckpointCount).Add("start_checkpoint_index", run.StartCheckpointIndex);
        LogEventWithTime("run_start", parameters.AddEquipment(run));
    });
    RegisterEventHandler<EventRunEnded>([this](const EventRunEnded& evt) {
        const RunData& run = *evt.RunData;
        const std::int64_t now = Engagement::Time().value_or(0);
        const Money gained = GainsIn(evt.UpdatedCurrencies);
        ParameterList parameters;
        parameters.AddLevel(run).Add("run_outcome", std::string(evt.RunOutcome == RunOutcome::Success ? "Success" : "Fail"));
        parameters.Add("run_uid", run.RunUniqueID).Add("run_number", run.RunNumber).Add("run_kills", run.NumEnemiesKilled);
        parameters.Add("checkpoint_count", run.CheckpointCount).Add("checkpoint_reached", evt.CheckpointReachedIndex);
        parameters.Add("start_checkpoint_index", run.StartCheckpointIndex)
            .Add("coins_gained", gained.Coins)
            .Add("gems_gained", gained.Gems);
        parameters.Add("time_in_run", now - run.StartTimestamp);
        for (int i = 0; i < 3; ++i) parameters.Add("section_" + std::to_string(i + 1), run.LevelInstanceSO->GetSectionNameAtIndex(i));
        LogEventWithTime("run_ended", parameters.Add("death_section", evt.DeathSection()).AddEquipment(run));
    });
    RegisterEventHandler<EventRunFailed>([this](const EventRunFailed&) {
        SetUserProperty("runs_failed", std::to_string(Data::SaveData::WorldProgress().RunsFailedCount()));
    });
}

void KelmarAnalyticsManager::ListenToLevels() {
    RegisterEventHandler<EventLevelSkipped>([this](const EventLevelSkipped& evt) {
        SetUserProperty("levels_skipped", std::to_string(Data::SaveData::WorldProgress().LevelsSkippedCount()));
        ParameterList parameters;
        parameters.Add("run_uid", evt.RunData->RunUniqueID).AddLevel(*evt.RunData).Add("checkpoint_count", evt.CheckpointCount);
        LogEventWithTime("level_skip", parameters.Add("checkpoint_reached", evt.CheckpointReachedIndex).Add("level_deaths", evt.FailCount));
    });
    RegisterEventHandler<EventLevelOptionalReward>([this](const EventLevelOptionalReward& evt) {
        ParameterList parameters;
        parameters.Add("run_uid", evt.RunData->RunUniqueID).AddLevel(*evt.RunData);
        parameters.Add("checkpoint_count", evt.RunData->CheckpointCount);
        AddTimeInGame(parameters);  // in this event, the time is not the last parameter
        parameters.Add("ad_watched", evt.AdWatched);
        LogEvent("level_optional_reward", parameters);
    });
    RegisterEventHandler<EventNewOutfitResult>([this](const EventNewOutfitResult& evt) {
        LogEventWithTime("new_outfit",
                         ParameterList().AddRun(*evt.RunData).Add("outfit_id", evt.OfferedOutfit).Add("ad_watched", evt.OutfitClaimed));
    });
    RegisterEventHandler<EventNewLevel>(
        [this](const EventNewLevel& evt) { SetUserProperty("max_level", std::to_string(evt.LevelNumber())); });
}

void KelmarAnalyticsManager::ListenToVendors() {
    RegisterEventHandler<EventVendorWeaponsDealer>([this](const EventVendorWeaponsDealer& evt) {
        LogEventWithTime("vendor_weapons_dealer", ParameterList().AddRun(*evt.RunData).AddRewards(evt.Rewards, 3));
    });
    RegisterEventHandler<EventVendorLuckyDraw>([this](const EventVendorLuckyDraw& evt) {
        ParameterList parameters;
        parameters.AddRun(*evt.RunData).AddRewards(evt.Session->GetRewardsQueueCopyAsList(), 3);
        LogEventWithTime("vendor_lucky_draw", parameters.AddReward("best_reward", evt.Session->BestReward()));
    });
    RegisterEventHandler<EventVendorLuckyWheel>([this](const EventVendorLuckyWheel& evt) {
        LogEventWithTime("vendor_lucky_wheel", ParameterList().AddRun(*evt.RunData).AddRewards(evt.Rewards, 6));
    });
}

}  // namespace Kelmar::Analytics
