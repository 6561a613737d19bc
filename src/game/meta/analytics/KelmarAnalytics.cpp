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

struct CurrencyAmounts {
    std::int64_t Coins = 0, Gems = 0;
    void Add(const std::string& currencyID, std::int64_t amount) {
        if (currencyID == "Coins") Coins += amount;
        if (currencyID == "Gems") Gems += amount;
    }
    CurrencyAmounts& operator+=(const CurrencyAmounts& other) {
        Coins += other.Coins;
        Gems += other.Gems;
        return *this;
    }
};
CurrencyAmounts SumCurrencies(IRewardInstance& reward) {
    // If the reward contains other rewards, add up the currencies in all of them.
    CurrencyAmounts total;
    if (auto* multiReward = dynamic_cast<Orvik::Rewards::Interface::IMultiRewardInstance*>(&reward)) {
        for (const auto& childReward : multiReward->Rewards()) total += SumCurrencies(*childReward);
    } else if (const auto* currencyReward = dynamic_cast<Orvik::Rewards::CurrencyRewards::CurrencyIntRewardInstance*>(&reward)) {
        total.Add(CurrencyIDOf(currencyReward->CurrencyDefinition()), currencyReward->Value());
    }
    return total;
}
CurrencyAmounts SumGains(const std::vector<IUpdateCurrencyDisplayValue::Ptr>& updates) {
    CurrencyAmounts total;
    for (const auto& update : updates) {
        const auto* entry = dynamic_cast<const Pockets::CurrencyPocketChangeEntry<int>*>(update.get());
        if (!entry || !entry->CurrencyPocket()) continue;
        const int change = entry->Change().ChangeDelta;
        if (change > 0) total.Add(CurrencyIDOf(entry->CurrencyPocket()->Definition()), change);
    }
    return total;
}

// The parameters of an event. The Add functions return the list, so that calls can be chained.
class ParameterList : public Orvik::Analytics::AnalyticsParamsBuilder {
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
        CurrencyAmounts spent;
        if (price) spent.Add(price->PriceTypeForAnalytics(), price->PriceAmountForAnalytics());
        return Add("coins_spent", spent.Coins)
            .Add("gems_spent", spent.Gems)
            .Add("ad_watched", dynamic_cast<const Rewards::PurchasePriceSingleRewardedVideo*>(price) != nullptr);
    }
    ParameterList& AddRewards(const std::vector<IRewardInstance::Ptr>& rewards, std::size_t maxCount) {
        for (std::size_t i = 0; i < std::min(rewards.size(), maxCount); ++i) AddReward("reward_" + std::to_string(i + 1), rewards[i]);
        return *this;
    }
    ParameterList& AddReward(std::string name, const IRewardInstance::Ptr& reward) { return Add(std::move(name), RewardID(reward.get())); }

private:
    static std::optional<std::string> RewardID(const IRewardInstance* reward) {
        if (!reward) return {};
        if (const auto* itemReward = dynamic_cast<const Items::_Common::IItemRewardInstance*>(reward))
            return itemReward->ItemType() + "_" + itemReward->ItemID();
        if (const auto* currencyReward = dynamic_cast<const Orvik::Rewards::CurrencyRewards::CurrencyIntRewardInstance*>(reward))
            return "Currency_" + CurrencyIDOf(currencyReward->CurrencyDefinition()) + "_" + std::to_string(currencyReward->Value());
        return std::string(Type::Of(typeid(*reward))->ShortName());
    }
};

void AddSectionNames(ParameterList& parameters, const RunData& run) {
    constexpr int SectionCount = 3;
    for (int i = 0; i < SectionCount; ++i)
        parameters.Add("section_" + std::to_string(i + 1), run.LevelInstanceSO->GetSectionNameAtIndex(i));
}

ParameterList RunStartedParameters(const RunData& run) {
    ParameterList parameters;
    parameters.AddRun(run);
    parameters.Add("checkpoint_count", run.CheckpointCount);
    parameters.Add("start_checkpoint_index", run.StartCheckpointIndex);
    parameters.AddEquipment(run);
    return parameters;
}
ParameterList RunEndedParameters(const EventRunEnded& event) {
    const RunData& run = *event.RunData;
    const char* outcome = event.RunOutcome == RunOutcome::Success ? "Success" : "Fail";
    const CurrencyAmounts gained = SumGains(event.UpdatedCurrencies);
    const std::int64_t engagementTime = Engagement::Time().value_or(0);

    ParameterList parameters;
    parameters.AddLevel(run);
    parameters.Add("run_outcome", std::string(outcome));
    parameters.Add("run_uid", run.RunUniqueID);
    parameters.Add("run_number", run.RunNumber);
    parameters.Add("run_kills", run.NumEnemiesKilled);
    parameters.Add("checkpoint_count", run.CheckpointCount);
    parameters.Add("checkpoint_reached", event.CheckpointReachedIndex);
    parameters.Add("start_checkpoint_index", run.StartCheckpointIndex);
    parameters.Add("coins_gained", gained.Coins);
    parameters.Add("gems_gained", gained.Gems);
    parameters.Add("time_in_run", engagementTime - run.StartTimestamp);
    AddSectionNames(parameters, run);
    parameters.Add("death_section", event.DeathSection());
    parameters.AddEquipment(run);
    return parameters;
}
ParameterList LevelSkippedParameters(const EventLevelSkipped& event) {
    ParameterList parameters;
    parameters.Add("run_uid", event.RunData->RunUniqueID).AddLevel(*event.RunData);
    parameters.Add("checkpoint_count", event.CheckpointCount).Add("checkpoint_reached", event.CheckpointReachedIndex);
    return parameters.Add("level_deaths", event.FailCount);
}
ParameterList NewOutfitParameters(const EventNewOutfitResult& event) {
    ParameterList parameters;
    return parameters.AddRun(*event.RunData).Add("outfit_id", event.OfferedOutfit).Add("ad_watched", event.OutfitClaimed);
}

}  // namespace

Routine KelmarAnalyticsManager::ServiceLoadingRoutine() {
    co_await BaseAnalyticsManager::ServiceLoadingRoutine();
    ListenToServices();
    ListenToInterstitials();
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
    // Some services may not exist yet, so each function is called when its service is available.
    AGame::WhenService<IAds>().Then({this, &KelmarAnalyticsManager::ListenToAds});
    AGame::WhenService<Global::ICurrencyManager>().Then({this, &KelmarAnalyticsManager::ListenToCurrencies});
    AGame::WhenService<QuestManager>().Then({this, &KelmarAnalyticsManager::ListenToQuests});
    AGame::WhenService<Rewards::IGlobalRewardClaimer>().Then({this, &KelmarAnalyticsManager::ListenToRewards});
}
void KelmarAnalyticsManager::ListenToAds(Ref<IAds> ads) {
    ads->OnRewardedVideoResultSignal.AddListener({this, &KelmarAnalyticsManager::OnVideoResult});
}
void KelmarAnalyticsManager::ListenToCurrencies(Ref<Global::ICurrencyManager> currencies) {
    currencies->SignalOnCurrencyChange().AddListener({this, &KelmarAnalyticsManager::OnCurrencyChanged});
}
void KelmarAnalyticsManager::ListenToQuests(Ref<QuestManager> quests) {
    quests->QuestRewardClaimedSignal.AddListener({this, &KelmarAnalyticsManager::OnQuestRewardClaimed});
}
void KelmarAnalyticsManager::ListenToRewards(Ref<Rewards::IGlobalRewardClaimer> claimer) {
    claimer->SignalCurrencyGained.AddListener({this, &KelmarAnalyticsManager::OnCurrencyGained});
    claimer->SignalItemGained.AddListener({this, &KelmarAnalyticsManager::OnItemGained});
}
void KelmarAnalyticsManager::ListenToInterstitials() {
    RegisterEventHandler<Mobile::EventInterstitialShown>([this](const Mobile::EventInterstitialShown& event) {
        SetUserProperty("ads_watched_inter", std::to_string(Data::SaveData::AppData().InterstitialsShownCount()));
        LogEventWithTime("interstitial_shown", ParameterList().Add("context", event.Source));
    });
}
void KelmarAnalyticsManager::OnVideoResult(const std::string& id, bool completed) {
    if (completed) SetUserProperty("ads_watched_rew", std::to_string(Data::SaveData::AppData().RewardedAdsWatchedCount()));
    LogEventWithTime(completed ? "video_ad_watched" : "video_ad_cancel", ParameterList().Add("context", id));
}
void KelmarAnalyticsManager::OnCurrencyChanged(Pockets::ACurrencyPocket& pocket, const Pockets::ICurrencyChange& change) {
    const auto* intChange = dynamic_cast<const Pockets::CurrencyChange<int>*>(&change);
    if (!intChange) return;
    const std::string propertyName = "inv_" + Text::ToLower(CurrencyIDOf(pocket.Definition()));
    SetUserProperty(propertyName, std::to_string(intChange->CurrentValue));
}
void KelmarAnalyticsManager::OnQuestRewardClaimed(Orvik::QuestSystem::AQuestInstance& quest) {
    const auto* definition = quest.Definition();
    if (!definition) return;
    const CurrencyAmounts gained = quest.Reward() ? SumCurrencies(*quest.Reward()) : CurrencyAmounts();
    ParameterList parameters;
    parameters.Add("mission_ID", definition->UniqueID()).Add("coins_gained", gained.Coins).Add("gems_gained", gained.Gems);
    parameters.Add("mission_type", std::string(definition->GetType().ShortName()));
    LogEventWithTime("daily_mission_claimed", parameters);
}
void KelmarAnalyticsManager::OnCurrencyGained(const CurrencyGainedContext& gain) {
    if (!gain.RunData) return;
    CurrencyAmounts gained;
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
    RegisterEventHandler<EventRunStarted>([this](const EventRunStarted& event) {
        SetUserProperty("runs_started", std::to_string(Data::SaveData::WorldProgress().RunsStartedCount()));
        LogEventWithTime("run_start", RunStartedParameters(*event.RunData));
    });

    RegisterEventHandler<EventRunEnded>([this](const EventRunEnded& event) { LogEventWithTime("run_ended", RunEndedParameters(event)); });

    RegisterEventHandler<EventRunFailed>([this](const EventRunFailed&) {
        SetUserProperty("runs_failed", std::to_string(Data::SaveData::WorldProgress().RunsFailedCount()));
    });
}

void KelmarAnalyticsManager::ListenToLevels() {
    RegisterEventHandler<EventLevelSkipped>([this](const EventLevelSkipped& event) {
        SetUserProperty("levels_skipped", std::to_string(Data::SaveData::WorldProgress().LevelsSkippedCount()));
        LogEventWithTime("level_skip", LevelSkippedParameters(event));
    });

    RegisterEventHandler<EventLevelOptionalReward>([this](const EventLevelOptionalReward& event) { OnOptionalReward(event); });

    RegisterEventHandler<EventNewOutfitResult>(
        [this](const EventNewOutfitResult& event) { LogEventWithTime("new_outfit", NewOutfitParameters(event)); });

    RegisterEventHandler<EventNewLevel>(
        [this](const EventNewLevel& event) { SetUserProperty("max_level", std::to_string(event.LevelNumber())); });
}

void KelmarAnalyticsManager::OnOptionalReward(const EventLevelOptionalReward& event) {
    const RunData& run = *event.RunData;
    ParameterList parameters;
    parameters.Add("run_uid", run.RunUniqueID);
    parameters.AddLevel(run);
    parameters.Add("checkpoint_count", run.CheckpointCount);
    AddTimeInGame(parameters);  // the time precedes "ad_watched"; LogEventWithTime() would add it at the end
    parameters.Add("ad_watched", event.AdWatched);
    LogEvent("level_optional_reward", parameters);
}

void KelmarAnalyticsManager::ListenToVendors() {
    RegisterEventHandler<EventVendorWeaponsDealer>([this](const EventVendorWeaponsDealer& event) {
        LogEventWithTime("vendor_weapons_dealer", ParameterList().AddRun(*event.RunData).AddRewards(event.Rewards, /*maxCount=*/3));
    });

    RegisterEventHandler<EventVendorLuckyDraw>([this](const EventVendorLuckyDraw& event) {
        ParameterList parameters;
        parameters.AddRun(*event.RunData).AddRewards(event.Session->GetRewardsQueueCopyAsList(), /*maxCount=*/3);
        parameters.AddReward("best_reward", event.Session->BestReward());
        LogEventWithTime("vendor_lucky_draw", parameters);
    });

    RegisterEventHandler<EventVendorLuckyWheel>([this](const EventVendorLuckyWheel& event) {
        LogEventWithTime("vendor_lucky_wheel", ParameterList().AddRun(*event.RunData).AddRewards(event.Rewards, /*maxCount=*/6));
    });
}

}  // namespace Kelmar::Analytics
