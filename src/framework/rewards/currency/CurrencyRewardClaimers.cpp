#include "framework/rewards/currency/CurrencyRewardClaimers.h"

#include <algorithm>

using namespace Engine;

namespace Orvik::Rewards::CurrencyRewards {

using CurrencySystem::Pockets::CurrencyChange;
using CurrencySystem::Pockets::CurrencyPocketChangeEntry;
constexpr auto OnEndOfFrame = Saving::Dirty::DirtyFlag::OnEndOfFrame;

bool WalletRewardClaimer::IsFullyClaimable(IRewardInstance* reward) {
    const auto* money = dynamic_cast<ACurrencyRewardInstance*>(reward);
    return money && _targetWallet && _targetWallet->CanHoldCurrency(money->CurrencyDefinition());
}
bool WalletRewardClaimer::TryClaim(IRewardInstance* reward) {
    auto* money = dynamic_cast<ACurrencyRewardInstance*>(reward);
    if (!money || money->IsClaimed() || !_targetWallet) return false;
    if (ClaimSilently) {
        money->UpdateCurrencyDisplayValue = ClaimSilent(*money, *_targetWallet);
        OnSilentClaimEvent(money->UpdateCurrencyDisplayValue);
    } else {
        Claim(*money, *_targetWallet);
    }
    money->SetIsClaimed(true);
    return true;
}
void WalletRewardClaimer::Claim(ACurrencyRewardInstance& reward, Wallet& wallet) {
    wallet.AddCurrency(*reward.CurrencyAmount(), OnEndOfFrame);
}
IUpdateCurrencyDisplayValue::Ptr WalletRewardClaimer::ClaimSilent(ACurrencyRewardInstance& reward, Wallet& wallet) {
    return wallet.AddCurrencySilent(*reward.CurrencyAmount(), OnEndOfFrame);
}
void FakeWalletRewardClaimer::Claim(ACurrencyRewardInstance& reward, Wallet& wallet) {
    if (const auto* whole = dynamic_cast<CurrencyIntRewardInstance*>(&reward))
        wallet.AddToCurrencyDisplayValue(whole->CurrencyDefinition(), whole->Value());
}
IUpdateCurrencyDisplayValue::Ptr FakeWalletRewardClaimer::ClaimSilent(ACurrencyRewardInstance& reward, Wallet& wallet) {
    return wallet.FakeAddCurrency(*reward.CurrencyAmount());
}

UpdatedCurrencyCollector::UpdatedCurrencyCollector(WalletRewardClaimer& target) : _target(target) {
    target.OnSilentClaimEvent.Add({this, &UpdatedCurrencyCollector::Collect});
}
UpdatedCurrencyCollector::~UpdatedCurrencyCollector() { _target.OnSilentClaimEvent.Remove({this, &UpdatedCurrencyCollector::Collect}); }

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
bool GlobalCurrencyClaimer::TryClaimSilently(IRewardInstance* reward, bool claimAllCondition, DisplayUpdates& updatedCurrencies) {
    updatedCurrencies.clear();
    if (!_walletSilentRewardClaimer || (claimAllCondition && !_silentRewardClaimer.IsFullyClaimable(reward))) return false;
    UpdatedCurrencyCollector collector(*_walletSilentRewardClaimer);
    const bool isClaimed = _silentRewardClaimer.TryClaim(reward);
    updatedCurrencies = std::move(collector.UpdatedCurrencies);
    return isClaimed;
}

namespace {

// Merges two display updates of the same pocket. Returns null if one of them is not of type T, or if the pocket no longer exists.
template <class T> IUpdateCurrencyDisplayValue::Ptr Merged(const IUpdateCurrencyDisplayValue* a, const IUpdateCurrencyDisplayValue* b) {
    const auto* first = dynamic_cast<const CurrencyPocketChangeEntry<T>*>(a);
    const auto* second = dynamic_cast<const CurrencyPocketChangeEntry<T>*>(b);
    if (!first || !second || !first->CurrencyPocket()) return nullptr;
    const T delta = second->Change().ChangeDelta;
    const CurrencyChange<T> sum(first->Change().ChangeDelta + delta, first->Change().CurrentValue + delta);
    return CurrencyPocketChangeEntry<T>(sum, *first->CurrencyPocket()).ToPtr();
}

}  // namespace

std::shared_ptr<ACurrencyRewardInstance> CurrencyRewardsExtensionMethods::ToRewardInstance(const ICurrencyAmount& amount) {
    return CurrencySystem::VisitAmount(amount, [](const auto& typed) -> std::shared_ptr<ACurrencyRewardInstance> {
        return std::make_shared<CurrencyRewardInstance<decltype(typed.Value())>>(typed);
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

// Calls onCurrencyReward for each currency reward in order, and onMulti for each multi reward after its contents.
template <class OnCurrencyReward, class OnMulti>
static void VisitCurrencyRewards(const IRewardInstance::Ptr& reward, const OnCurrencyReward& onCurrencyReward, const OnMulti& onMulti) {
    if (auto money = std::dynamic_pointer_cast<ACurrencyRewardInstance>(reward)) return onCurrencyReward(money);
    auto* multi = dynamic_cast<Interface::IMultiRewardInstance*>(reward.get());
    if (!multi) return;
    for (const auto& child : multi->Rewards()) VisitCurrencyRewards(child, onCurrencyReward, onMulti);
    onMulti(*multi);
}
static std::vector<std::shared_ptr<ACurrencyRewardInstance>> FindCurrencyRewards(const IRewardInstance::Ptr& reward) {
    std::vector<std::shared_ptr<ACurrencyRewardInstance>> found;
    VisitCurrencyRewards(
        reward, [&](const auto& money) { found.push_back(money); }, [](auto&) {});
    return found;
}

std::vector<Ref<ABaseCurrencyDefinition>> CurrencyRewardsExtensionMethods::ExtractCurrencyDefinitions(const IRewardInstance::Ptr& reward) {
    std::vector<Ref<ABaseCurrencyDefinition>> currencies;
    for (const auto& money : FindCurrencyRewards(reward)) currencies.push_back(money->CurrencyDefinition());
    return currencies;
}
std::vector<std::shared_ptr<ACurrencyRewardInstance>> CurrencyRewardsExtensionMethods::ExtractSpecificCurrencyRewards(
    const IRewardInstance::Ptr& reward, const std::vector<Ref<ABaseCurrencyDefinition>>& searchFor) {
    std::vector<std::shared_ptr<ACurrencyRewardInstance>> found;
    for (const auto& money : FindCurrencyRewards(reward))
        for (const auto& currency : searchFor)
            if (money->CurrencyDefinition() == currency) found.push_back(money);
    return found;
}
std::shared_ptr<ACurrencyRewardInstance> CurrencyRewardsExtensionMethods::ExtractCurrencyRewardInstance(
    const IRewardInstance::Ptr& reward, Ref<ABaseCurrencyDefinition> currency) {
    const auto found = ExtractSpecificCurrencyRewards(reward, {currency});
    return found.empty() ? nullptr : found.front();
}
std::vector<std::shared_ptr<ACurrencyRewardInstance>> CurrencyRewardsExtensionMethods::ExtractAndSumUpCurrencyInstances(
    const IRewardInstance::Ptr& reward, bool markAsClaimed) {
    std::vector<std::shared_ptr<ACurrencyRewardInstance>> sums;
    const auto sumUp = [&](const std::shared_ptr<ACurrencyRewardInstance>& money) {
        if (markAsClaimed) money->SetIsClaimed(true);
        const auto same = std::find_if(sums.begin(), sums.end(),
                                       [&](const auto& sum) { return sum->CurrencyDefinition() == money->CurrencyDefinition(); });
        if (same == sums.end())
            sums.push_back(money);
        else
            (*same)->SetCurrencyAmount(*(*same)->CurrencyAmount()->Add(*money->CurrencyAmount()));
    };
    VisitCurrencyRewards(reward, sumUp, [&](Interface::IMultiRewardInstance& multi) {
        const auto& parts = multi.Rewards();
        if (markAsClaimed) multi.SetIsClaimed(std::all_of(parts.begin(), parts.end(), [](const auto& part) { return part->IsClaimed(); }));
    });
    return sums;
}

// ---- Merging

bool CurrencyRewardsExtensionMethods::TrySumUp(ACurrencyRewardInstance& target, const ACurrencyRewardInstance& reward) {
    if (target.CurrencyDefinition() != reward.CurrencyDefinition()) return false;
    target.SetCurrencyAmount(*target.CurrencyAmount()->Add(*reward.CurrencyAmount()));
    auto& update = target.UpdateCurrencyDisplayValue;
    const auto* addedUpdate = reward.UpdateCurrencyDisplayValue.get();
    if (!update)
        update = reward.UpdateCurrencyDisplayValue;
    else if (auto joined = Merged<int>(update.get(), addedUpdate))
        update = std::move(joined);
    else if (auto fractional = Merged<double>(update.get(), addedUpdate))
        update = std::move(fractional);
    return true;
}
void CurrencyRewardsExtensionMethods::SumUpCurrencyRewardInstances(std::vector<IRewardInstance::Ptr>& rewards) {
    for (std::size_t i = rewards.size(); i-- > 1;) {
        const auto* money = dynamic_cast<ACurrencyRewardInstance*>(rewards[i].get());
        if (!money) continue;
        for (std::size_t earlier = 0; earlier < i; ++earlier) {
            auto* target = dynamic_cast<ACurrencyRewardInstance*>(rewards[earlier].get());
            if (!target || !TrySumUp(*target, *money)) continue;
            rewards.erase(rewards.begin() + static_cast<std::ptrdiff_t>(i));
            break;
        }
    }
}
std::vector<IRewardInstance::Ptr> CurrencyRewardsExtensionMethods::FlattenAndSimplifyCurrenciesToList(const IRewardInstance::Ptr& reward) {
    std::vector<IRewardInstance::Ptr> leaves = RewardUtils::FlattenRewardInstanceToList(reward ? reward->GetCopy() : nullptr);
    SumUpCurrencyRewardInstances(leaves);
    return leaves;
}
IRewardInstance::Ptr CurrencyRewardsExtensionMethods::FlattenAndSimplifyCurrencies(const IRewardInstance::Ptr& reward) {
    return RewardUtils::FlattenRewardInstance(std::make_shared<MultiRewardInstance>(FlattenAndSimplifyCurrenciesToList(reward)));
}
// Returns a display update as if the amount had been added to the pocket, or null if the pocket is null or has another number type.
static IUpdateCurrencyDisplayValue::Ptr CreateDisplayUpdate(CurrencySystem::Pockets::ACurrencyPocket* pocket,
                                                            const ICurrencyAmount& amount) {
    return CurrencySystem::VisitAmount(amount, [&](const auto& typedAmount) -> IUpdateCurrencyDisplayValue::Ptr {
        using T = decltype(typedAmount.Value());
        auto* typedPocket = dynamic_cast<CurrencySystem::Pockets::CurrencyPocket<T>*>(pocket);
        return typedPocket ? typedPocket->GetFakeChangeEntry(typedAmount.Value(), 0).ToPtr() : nullptr;
    });
}
void CurrencyRewardsExtensionMethods::AddOrSumUpCurrencyReward(MultiRewardInstance& target, const ICurrencyAmount& amount) {
    const auto addition = ToRewardInstance(amount);
    for (const auto& child : target.Rewards()) {
        const auto same = ExtractCurrencyRewardInstance(child, amount.CurrencyDefinition());
        if (!same) continue;
        if (same->UpdateCurrencyDisplayValue)
            addition->UpdateCurrencyDisplayValue = CreateDisplayUpdate(same->UpdateCurrencyDisplayValue->CurrencyPocket(), amount);
        TrySumUp(*same, *addition);
        return;
    }
    target.AddReward(addition);
}
void CurrencyRewardsExtensionMethods::SimplifyAndAdd(MultiRewardInstance& target, const IRewardInstance::Ptr& reward) {
    for (auto& leaf : RewardUtils::FlattenRewardInstanceToList(reward)) {
        if (dynamic_cast<EmptyRewardInstance*>(leaf.get())) continue;
        const auto* money = dynamic_cast<ACurrencyRewardInstance*>(leaf.get());
        if (!money)
            target.AddReward(leaf);
        else if (const auto amount = money->CurrencyAmount(); amount->GetValue<double>() > 0)
            AddOrSumUpCurrencyReward(target, *amount);
    }
}

void CurrencyRewardsExtensionMethods::MultiplyCurrencies(IRewardInstance& reward, float multiplier, bool includeNestedCurrencies) {
    if (auto* money = dynamic_cast<ACurrencyRewardInstance*>(&reward)) {
        money->SetCurrencyAmount(*money->CurrencyAmount()->Multiply(multiplier));
    } else if (auto* multi = dynamic_cast<Interface::IMultiRewardInstance*>(&reward)) {
        for (const auto& child : multi->Rewards())
            if (includeNestedCurrencies || !dynamic_cast<Interface::IMultiRewardInstance*>(child.get()))
                MultiplyCurrencies(*child, multiplier, includeNestedCurrencies);
    }
}
void CurrencyRewardsExtensionMethods::AnimateClaimedCurrencies(const IRewardInstance::Ptr& reward, Vec3 fromPosition) {
    for (const auto& leaf : FlattenAndSimplifyCurrenciesToList(reward)) {
        const auto* money = dynamic_cast<ACurrencyRewardInstance*>(leaf.get());
        if (money && money->IsClaimed() && money->UpdateCurrencyDisplayValue) money->UpdateCurrencyDisplayValue->Animate(fromPosition);
    }
}

}  // namespace Orvik::Rewards::CurrencyRewards
