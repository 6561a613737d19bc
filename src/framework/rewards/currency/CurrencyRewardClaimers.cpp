#include "framework/rewards/currency/CurrencyRewardClaimers.h"

#include <algorithm>

using namespace Engine;

namespace Orvik::Rewards::CurrencyRewards {

using CurrencySystem::Pockets::CurrencyChange;
using CurrencySystem::Pockets::CurrencyPocketChangeEntry;
constexpr auto OnEndOfFrame = Saving::Dirty::DirtyFlag::OnEndOfFrame;

bool WalletRewardClaimer::IsFullyClaimable(IRewardInstance* reward) {
    const auto* currencyReward = dynamic_cast<ACurrencyRewardInstance*>(reward);
    return currencyReward && _targetWallet && _targetWallet->CanHoldCurrency(currencyReward->CurrencyDefinition());
}
bool WalletRewardClaimer::TryClaim(IRewardInstance* reward) {
    auto* currencyReward = dynamic_cast<ACurrencyRewardInstance*>(reward);
    if (!currencyReward || currencyReward->IsClaimed() || !_targetWallet) return false;

    if (ClaimSilently) {
        const IUpdateCurrencyDisplayValue::Ptr displayUpdate = ClaimWithoutDisplay(*currencyReward, *_targetWallet);
        currencyReward->UpdateCurrencyDisplayValue = displayUpdate;
        OnSilentClaimEvent(displayUpdate);
    } else {
        Claim(*currencyReward, *_targetWallet);
    }
    currencyReward->SetIsClaimed(true);
    return true;
}
void WalletRewardClaimer::Claim(ACurrencyRewardInstance& reward, Wallet& wallet) {
    wallet.AddCurrency(*reward.CurrencyAmount(), OnEndOfFrame);
}
IUpdateCurrencyDisplayValue::Ptr WalletRewardClaimer::ClaimWithoutDisplay(ACurrencyRewardInstance& reward, Wallet& wallet) {
    return wallet.AddCurrencySilent(*reward.CurrencyAmount(), OnEndOfFrame);
}
void FakeWalletRewardClaimer::Claim(ACurrencyRewardInstance& reward, Wallet& wallet) {
    if (const auto* intReward = dynamic_cast<CurrencyIntRewardInstance*>(&reward))
        wallet.AddToCurrencyDisplayValue(intReward->CurrencyDefinition(), intReward->Value());
}
IUpdateCurrencyDisplayValue::Ptr FakeWalletRewardClaimer::ClaimWithoutDisplay(ACurrencyRewardInstance& reward, Wallet& wallet) {
    return wallet.FakeAddCurrency(*reward.CurrencyAmount());
}

UpdatedCurrencyCollector::UpdatedCurrencyCollector(WalletRewardClaimer& claimer) : _claimer(claimer) {
    claimer.OnSilentClaimEvent.Add({this, &UpdatedCurrencyCollector::AddUpdate});
}
UpdatedCurrencyCollector::~UpdatedCurrencyCollector() { _claimer.OnSilentClaimEvent.Remove({this, &UpdatedCurrencyCollector::AddUpdate}); }

void GlobalCurrencyClaimer::Initialize(WalletClaimer rewardClaimer, WalletClaimer silentRewardClaimer) {
    _rewardClaimer.RewardClaimers = {rewardClaimer};
    _silentRewardClaimer.RewardClaimers = {silentRewardClaimer};
    _walletRewardClaimer = std::move(rewardClaimer);
    _walletSilentRewardClaimer = std::move(silentRewardClaimer);
}
void GlobalCurrencyClaimer::Initialize(Wallet& globalWallet) {
    const bool claimSilently = true;
    Initialize(std::make_shared<CurrencyRewards::WalletRewardClaimer>(globalWallet),
               std::make_shared<CurrencyRewards::WalletRewardClaimer>(globalWallet, claimSilently));
}
bool GlobalCurrencyClaimer::TryClaimSilently(IRewardInstance* reward, bool claimAll, DisplayUpdates& updatedCurrencies) {
    updatedCurrencies.clear();
    if (!_walletSilentRewardClaimer) return false;
    if (claimAll && !_silentRewardClaimer.IsFullyClaimable(reward)) return false;

    UpdatedCurrencyCollector collector(*_walletSilentRewardClaimer);
    const bool isClaimed = _silentRewardClaimer.TryClaim(reward);
    updatedCurrencies = std::move(collector.UpdatedCurrencies);
    return isClaimed;
}

std::shared_ptr<ACurrencyRewardInstance> CurrencyRewardsExtensionMethods::ToRewardInstance(const ICurrencyAmount& amount) {
    return CurrencySystem::VisitAmount(amount, [](const auto& typedAmount) -> std::shared_ptr<ACurrencyRewardInstance> {
        using T = decltype(typedAmount.Value());
        return std::make_shared<CurrencyRewardInstance<T>>(typedAmount);
    });
}
std::shared_ptr<ACurrencyRewardInstance> CurrencyRewardsExtensionMethods::CreateCurrencyRewardInstance(
    Ref<ABaseCurrencyDefinition> currency, std::int64_t amount) {
    if (Cast<CurrencySystem::Definitions::ACurrencyDefinition<double>>(currency.Get()))
        return std::make_shared<CurrencyDoubleRewardInstance>(currency, static_cast<double>(amount));
    if (Cast<CurrencySystem::Definitions::ACurrencyDefinition<int>>(currency.Get()))
        return std::make_shared<CurrencyIntRewardInstance>(currency, static_cast<int>(amount));
    return nullptr;
}

IRewardInstance::Ptr CurrencyRewardsExtensionMethods::ToRewardInstance(const DefinitionList& definitions) {
    if (definitions.size() == 1) return definitions.front()->CreateReward();
    return ToRewardInstanceAppend(definitions, nullptr);
}
std::shared_ptr<MultiRewardInstance> CurrencyRewardsExtensionMethods::ToRewardInstanceAppend(const DefinitionList& definitions,
                                                                                             std::shared_ptr<MultiRewardInstance> target) {
    if (!target && !definitions.empty()) target = std::make_shared<MultiRewardInstance>();
    for (const auto& definition : definitions) target->AddReward(definition->CreateReward());
    return target;
}

// ---- Searching for currency rewards

using CurrencyRewardList = std::vector<std::shared_ptr<ACurrencyRewardInstance>>;

static void AppendCurrencyRewards(const IRewardInstance::Ptr& reward, CurrencyRewardList& found) {
    if (auto currencyReward = std::dynamic_pointer_cast<ACurrencyRewardInstance>(reward)) {
        found.push_back(std::move(currencyReward));
    } else if (auto* multiReward = dynamic_cast<Interface::IMultiRewardInstance*>(reward.get())) {
        for (const auto& child : multiReward->Rewards()) AppendCurrencyRewards(child, found);
    }
}
static CurrencyRewardList FindCurrencyRewards(const IRewardInstance::Ptr& reward) {
    CurrencyRewardList found;
    AppendCurrencyRewards(reward, found);
    return found;
}

std::vector<Ref<ABaseCurrencyDefinition>> CurrencyRewardsExtensionMethods::ExtractCurrencyDefinitions(const IRewardInstance::Ptr& reward) {
    std::vector<Ref<ABaseCurrencyDefinition>> currencies;
    for (const auto& currencyReward : FindCurrencyRewards(reward)) currencies.push_back(currencyReward->CurrencyDefinition());
    return currencies;
}
std::vector<std::shared_ptr<ACurrencyRewardInstance>> CurrencyRewardsExtensionMethods::ExtractSpecificCurrencyRewards(
    const IRewardInstance::Ptr& reward, const std::vector<Ref<ABaseCurrencyDefinition>>& currencies) {
    CurrencyRewardList found;
    for (const auto& currencyReward : FindCurrencyRewards(reward))
        for (const auto& currency : currencies)
            if (currencyReward->CurrencyDefinition() == currency) found.push_back(currencyReward);
    return found;
}
std::shared_ptr<ACurrencyRewardInstance> CurrencyRewardsExtensionMethods::ExtractCurrencyRewardInstance(
    const IRewardInstance::Ptr& reward, Ref<ABaseCurrencyDefinition> currency) {
    const auto found = ExtractSpecificCurrencyRewards(reward, {currency});
    return found.empty() ? nullptr : found.front();
}
static void AddToAmount(ACurrencyRewardInstance& target, const ACurrencyRewardInstance& reward) {
    target.SetCurrencyAmount(*target.CurrencyAmount()->Add(*reward.CurrencyAmount()));
}
// Marks each multi reward as claimed if all rewards inside are claimed, and as unclaimed otherwise.
static void UpdateClaimedStateOfMultiRewards(IRewardInstance* reward) {
    auto* multiReward = dynamic_cast<Interface::IMultiRewardInstance*>(reward);
    if (!multiReward) return;
    for (const auto& child : multiReward->Rewards()) UpdateClaimedStateOfMultiRewards(child.get());
    const bool areAllClaimed = std::ranges::all_of(multiReward->Rewards(), [](const auto& child) { return child->IsClaimed(); });
    multiReward->SetIsClaimed(areAllClaimed);
}
std::vector<std::shared_ptr<ACurrencyRewardInstance>> CurrencyRewardsExtensionMethods::ExtractAndSumUpCurrencyInstances(
    const IRewardInstance::Ptr& reward, bool markAsClaimed) {
    CurrencyRewardList sums;
    for (const auto& currencyReward : FindCurrencyRewards(reward)) {
        if (markAsClaimed) currencyReward->SetIsClaimed(true);
        const auto currency = currencyReward->CurrencyDefinition();
        const auto sum = std::ranges::find_if(sums, [&](const auto& existing) { return existing->CurrencyDefinition() == currency; });
        if (sum == sums.end())
            sums.push_back(currencyReward);
        else
            AddToAmount(**sum, *currencyReward);
    }
    if (markAsClaimed) UpdateClaimedStateOfMultiRewards(reward.get());
    return sums;
}

// ---- Merging

// Merges two updates of the same displayed balance. Returns null if one of them is not of type T, or if the pocket no longer exists.
template <class T>
static IUpdateCurrencyDisplayValue::Ptr MergeUpdatesOfType(const IUpdateCurrencyDisplayValue* a, const IUpdateCurrencyDisplayValue* b) {
    const auto* first = dynamic_cast<const CurrencyPocketChangeEntry<T>*>(a);
    const auto* second = dynamic_cast<const CurrencyPocketChangeEntry<T>*>(b);
    if (!first || !second || !first->CurrencyPocket()) return nullptr;
    const T addedAmount = second->Change().ChangeDelta;
    const CurrencyChange<T> sum(first->Change().ChangeDelta + addedAmount, first->Change().CurrentValue + addedAmount);
    return CurrencyPocketChangeEntry<T>(sum, *first->CurrencyPocket()).ToPtr();
}
// Returns one update for both amounts. Both parameters may be null. If the updates cannot be merged, returns the existing one.
static IUpdateCurrencyDisplayValue::Ptr MergeUpdates(const IUpdateCurrencyDisplayValue::Ptr& existing,
                                                     const IUpdateCurrencyDisplayValue::Ptr& added) {
    if (!existing) return added;
    if (auto intUpdate = MergeUpdatesOfType<int>(existing.get(), added.get())) return intUpdate;
    if (auto doubleUpdate = MergeUpdatesOfType<double>(existing.get(), added.get())) return doubleUpdate;
    return existing;
}
bool CurrencyRewardsExtensionMethods::TrySumUp(ACurrencyRewardInstance& target, const ACurrencyRewardInstance& reward) {
    if (target.CurrencyDefinition() != reward.CurrencyDefinition()) return false;
    AddToAmount(target, reward);

    // After a silent claim, the rewards also have updates for the displayed balance.
    target.UpdateCurrencyDisplayValue = MergeUpdates(target.UpdateCurrencyDisplayValue, reward.UpdateCurrencyDisplayValue);
    return true;
}
// Adds the amount of a currency reward to the first reward in the list that has the same currency. Returns false if there is no such reward
// before `index`.
static bool TryMergeIntoEarlierReward(const std::vector<IRewardInstance::Ptr>& rewards, std::size_t index) {
    const auto* currencyReward = dynamic_cast<ACurrencyRewardInstance*>(rewards[index].get());
    if (!currencyReward) return false;
    for (std::size_t i = 0; i < index; ++i) {
        auto* earlierReward = dynamic_cast<ACurrencyRewardInstance*>(rewards[i].get());
        const bool isMerged = earlierReward && CurrencyRewardsExtensionMethods::TrySumUp(*earlierReward, *currencyReward);
        if (isMerged) return true;
    }
    return false;
}
void CurrencyRewardsExtensionMethods::SumUpCurrencyRewardInstances(std::vector<IRewardInstance::Ptr>& rewards) {
    // Run backwards: the loop removes merged rewards from the list.
    for (std::size_t i = rewards.size(); i-- > 1;) {
        const bool isMerged = TryMergeIntoEarlierReward(rewards, i);
        if (isMerged) rewards.erase(rewards.begin() + static_cast<std::ptrdiff_t>(i));
    }
}
std::vector<IRewardInstance::Ptr> CurrencyRewardsExtensionMethods::FlattenAndSimplifyCurrenciesToList(const IRewardInstance::Ptr& reward) {
    if (!reward) return {};
    std::vector<IRewardInstance::Ptr> flatRewards = RewardUtils::FlattenRewardInstanceToList(reward->GetCopy());
    SumUpCurrencyRewardInstances(flatRewards);
    return flatRewards;
}
IRewardInstance::Ptr CurrencyRewardsExtensionMethods::FlattenAndSimplifyCurrencies(const IRewardInstance::Ptr& reward) {
    return RewardUtils::FlattenRewardInstance(std::make_shared<MultiRewardInstance>(FlattenAndSimplifyCurrenciesToList(reward)));
}
// Creates an update that adds the amount to the displayed balance. Returns null if the pocket is missing or has another number type (int or
// double) than the amount.
static IUpdateCurrencyDisplayValue::Ptr CreateDisplayUpdate(CurrencySystem::Pockets::ACurrencyPocket* pocket,
                                                            const ICurrencyAmount& amount) {
    return CurrencySystem::VisitAmount(amount, [&](const auto& typedAmount) -> IUpdateCurrencyDisplayValue::Ptr {
        using T = decltype(typedAmount.Value());
        auto* typedPocket = dynamic_cast<CurrencySystem::Pockets::CurrencyPocket<T>*>(pocket);
        return typedPocket ? typedPocket->GetFakeChangeEntry(typedAmount.Value(), 0).ToPtr() : nullptr;
    });
}
static std::shared_ptr<ACurrencyRewardInstance> FindCurrencyReward(MultiRewardInstance& multiReward,
                                                                   const Ref<ABaseCurrencyDefinition>& currency) {
    for (const auto& reward : multiReward.Rewards()) {
        auto currencyReward = CurrencyRewardsExtensionMethods::ExtractCurrencyRewardInstance(reward, currency);
        if (currencyReward) return currencyReward;
    }
    return nullptr;
}
void CurrencyRewardsExtensionMethods::AddOrSumUpCurrencyReward(MultiRewardInstance& target, const ICurrencyAmount& amount) {
    const auto addedReward = ToRewardInstance(amount);
    const auto existingReward = FindCurrencyReward(target, amount.CurrencyDefinition());
    if (!existingReward) {
        target.AddReward(addedReward);
        return;
    }

    // If the existing reward will update the displayed balance, this update must also include the added amount.
    const auto& existingUpdate = existingReward->UpdateCurrencyDisplayValue;
    if (existingUpdate) addedReward->UpdateCurrencyDisplayValue = CreateDisplayUpdate(existingUpdate->CurrencyPocket(), amount);
    TrySumUp(*existingReward, *addedReward);
}
void CurrencyRewardsExtensionMethods::SimplifyAndAdd(MultiRewardInstance& target, const IRewardInstance::Ptr& reward) {
    for (const auto& flatReward : RewardUtils::FlattenRewardInstanceToList(reward)) {
        if (dynamic_cast<EmptyRewardInstance*>(flatReward.get())) continue;

        // Rewards that are not currencies are added as they are.
        const auto* currencyReward = dynamic_cast<ACurrencyRewardInstance*>(flatReward.get());
        if (!currencyReward) {
            target.AddReward(flatReward);
            continue;
        }

        const ICurrencyAmount::Ptr amount = currencyReward->CurrencyAmount();
        if (amount->GetValue<double>() > 0) AddOrSumUpCurrencyReward(target, *amount);
    }
}

void CurrencyRewardsExtensionMethods::MultiplyCurrencies(IRewardInstance& reward, float multiplier, bool includeNestedCurrencies) {
    if (auto* currencyReward = dynamic_cast<ACurrencyRewardInstance*>(&reward)) {
        currencyReward->SetCurrencyAmount(*currencyReward->CurrencyAmount()->Multiply(multiplier));
    } else if (auto* multiReward = dynamic_cast<Interface::IMultiRewardInstance*>(&reward)) {
        for (const auto& child : multiReward->Rewards()) {
            const bool isNestedMultiReward = dynamic_cast<Interface::IMultiRewardInstance*>(child.get());
            if (includeNestedCurrencies || !isNestedMultiReward) MultiplyCurrencies(*child, multiplier, includeNestedCurrencies);
        }
    }
}
void CurrencyRewardsExtensionMethods::AnimateClaimedCurrencies(const IRewardInstance::Ptr& reward, Vec3 fromPosition) {
    for (const auto& flatReward : FlattenAndSimplifyCurrenciesToList(reward)) {
        const auto* currencyReward = dynamic_cast<ACurrencyRewardInstance*>(flatReward.get());
        if (!currencyReward || !currencyReward->IsClaimed()) continue;
        if (const auto& update = currencyReward->UpdateCurrencyDisplayValue) update->Animate(fromPosition);
    }
}

}  // namespace Orvik::Rewards::CurrencyRewards
