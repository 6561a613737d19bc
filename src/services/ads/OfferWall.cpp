#include "services/ads/OfferWall.h"

#include <algorithm>
#include <limits>

#include "framework/currency/manager/CurrencyManager.h"
#include "framework/rewards/currency/CurrencyRewardClaimers.h"
#include "framework/view/window/WindowManager.h"

using namespace Engine;
using Orvik::Core::AGame;
using Orvik::CurrencySystem::Wallet;
using Orvik::CurrencySystem::Global::ICurrencyManager;
using namespace Orvik::Rewards::CurrencyRewards;

namespace Orvik::Adverts::OfferWallUtils {
namespace {

constexpr auto OnEndOfFrame = Saving::Dirty::DirtyFlag::OnEndOfFrame;

// Limits an amount to the range that a wallet can store.
std::int64_t ClampToPocket(std::int64_t amount) { return std::clamp<std::int64_t>(amount, 0, std::numeric_limits<int>::max()); }

// Returns the total before the latest change. Both numbers are limited first, so that the subtraction cannot overflow.
std::int64_t PreviousTotal(const OfferWallCurrencyUpdate& update) {
    return ClampToPocket(ClampToPocket(update.Total) - ClampToPocket(update.Change));
}

// The reward may be a MultiRewardInstance, which combines several rewards. A WalletRewardClaimer alone cannot claim those.
bool TryClaim(std::shared_ptr<WalletRewardClaimer> claimer, IRewardInstance& reward) {
    return Rewards::MultiRewardClaimer({std::move(claimer)}).TryClaim(&reward);
}

// Returns the part of the total that has not been paid yet, or 0 if the currency is unknown.
std::int64_t UnpaidAmount(std::int64_t total, const Ref<ABaseCurrencyDefinition>& currency, Wallet& paidWallet) {
    const auto* paidPocket = paidWallet.GetCurrencyPocket(currency);
    return paidPocket ? ClampToPocket(total) - paidPocket->CurrencyAmount()->GetValue<std::int64_t>() : 0;
}

IRewardInstance::Ptr Combine(std::vector<IRewardInstance::Ptr> rewards) {
    if (rewards.empty()) return nullptr;
    if (rewards.size() == 1) return rewards.front();
    return std::make_shared<Rewards::MultiRewardInstance>(std::move(rewards));
}

}  // namespace

void CurrencyIDToDefinition::Describe(TypeBuilder<CurrencyIDToDefinition>& type) {
    type.Field<&CurrencyIDToDefinition::ID>("ID").Field<&CurrencyIDToDefinition::CurrencyDefinition>("CurrencyDefinition");
}
void OfferWallManager::Describe(TypeBuilder<OfferWallManager>& type) {
    type.Base<AService<IOfferWallManager>>()
        .Field<&OfferWallManager::TranslationEntries>("TranslationEntries")
        .Field<&OfferWallManager::CustomWalletID>("CustomWalletID")
        .Field<&OfferWallManager::_allowAsyncCreditUpdates>("_allowAsyncCreditUpdates")
        .Field<&OfferWallManager::ClaimRewardWindow>("ClaimRewardWindow");
}

Ref<ABaseCurrencyDefinition> OfferWallManager::TranslateId(const std::string& currencyID) const {
    for (const CurrencyIDToDefinition& entry : TranslationEntries)
        if (entry.ID == currencyID) return entry.CurrencyDefinition;
    return {};
}

// ---- Rewards that the player has not received yet

std::shared_ptr<Wallet> OfferWallManager::GetOrCreatePaidOutWallet(const OfferWallCurrencyUpdates& updates) const {
    auto& currencies = AGame::RequiredService<ICurrencyManager>();
    if (auto existingWallet = currencies.TryGetCustomWallet(CustomWalletID)) return existingWallet;

    // There is no wallet of paid amounts yet. Everything before the latest change counts as paid.
    auto newWallet = currencies.GetOrCreateCustomWallet(CustomWalletID);
    for (const OfferWallCurrencyUpdate& update : updates) {
        const Ref<ABaseCurrencyDefinition> currency = TranslateId(update.CurrencyID);
        const auto paidReward = CurrencyRewardsExtensionMethods::CreateCurrencyRewardInstance(currency, PreviousTotal(update));
        if (paidReward) newWallet->SetCurrency(*paidReward->CurrencyAmount(), OnEndOfFrame);
    }
    return newWallet;
}
std::vector<IRewardInstance::Ptr> OfferWallManager::CreateUnpaidRewards(const OfferWallCurrencyUpdates& updates) const {
    const std::shared_ptr<Wallet> paidWallet = GetOrCreatePaidOutWallet(updates);
    std::vector<IRewardInstance::Ptr> rewards;
    for (const OfferWallCurrencyUpdate& update : updates) {
        const Ref<ABaseCurrencyDefinition> currency = TranslateId(update.CurrencyID);
        const std::int64_t unpaidAmount = UnpaidAmount(update.Total, currency, *paidWallet);
        if (unpaidAmount > 0) rewards.push_back(CurrencyRewardsExtensionMethods::CreateCurrencyRewardInstance(currency, unpaidAmount));
    }
    return rewards;
}
bool OfferWallManager::TryGetRewardDifference(const OfferWallCurrencyUpdates& updates, IRewardInstance::Ptr& reward) {
    reward = nullptr;
    if (updates.empty() || !AGame::Service<ICurrencyManager>()) return false;

    std::vector<IRewardInstance::Ptr> unpaidRewards = CreateUnpaidRewards(updates);
    const bool hasRewardForEachUpdate = unpaidRewards.size() == updates.size();
    reward = Combine(std::move(unpaidRewards));  // set even if the function returns false
    return hasRewardForEachUpdate;
}

// ---- Claiming

bool OfferWallManager::ConfirmRewardsAsClaimed(IRewardInstance& reward) {
    auto* currencies = AGame::Service<ICurrencyManager>();
    const auto paidWallet = currencies ? currencies->TryGetCustomWallet(CustomWalletID) : nullptr;
    return paidWallet && TryClaim(std::make_shared<WalletRewardClaimer>(*paidWallet), reward);
}
OfferWallManager::WalletClaimer OfferWallManager::TryGetTargetWalletRewardClaimer() const {
    const auto* claimer = AGame::Service<IGlobalCurrencyClaimer>();
    return claimer ? claimer->WalletSilentRewardClaimer() : nullptr;
}
bool OfferWallManager::TryClaimReward(IRewardInstance& reward) {
    WalletClaimer claimer = TryGetTargetWalletRewardClaimer();
    const bool isClaimed = claimer && TryClaim(std::move(claimer), reward);
    if (!isClaimed) return false;

    // Record that the reward has been paid, so that the player does not receive it again. ConfirmRewardsAsClaimed() ignores rewards that
    // are already marked as claimed, so remove the mark first.
    Rewards::RewardUtils::ResetClaimedState(reward);
    ConfirmRewardsAsClaimed(reward);
    return true;
}

// ---- Credits that the offer wall reports without a request

void OfferWallManager::OnStart() {
    if (_allowAsyncCreditUpdates) ListenToCredits();
}
void OfferWallManager::SetAllowAsyncCreditUpdates(bool allow) {
    if (allow == _allowAsyncCreditUpdates) return;
    _allowAsyncCreditUpdates = allow;
    if (allow) {
        ListenToCredits();
        return;
    }
    auto* ads = AGame::Service<IAds>();
    if (ads) ads->OnOfferWallCurrencyChangeSignal.RemoveListener({this, &OfferWallManager::OnOfferWallCurrencyChange});
}
void OfferWallManager::ListenToCredits() {
    if (_isWaitingForAds) return;
    _isWaitingForAds = true;
    AGame::WhenService<IAds>().Then({this, &OfferWallManager::OnAds});
}
void OfferWallManager::OnAds(Ref<IAds> ads) {
    _isWaitingForAds = false;
    if (ads && _allowAsyncCreditUpdates)
        ads->OnOfferWallCurrencyChangeSignal.AddListener({this, &OfferWallManager::OnOfferWallCurrencyChange});
}
void OfferWallManager::OnOfferWallCurrencyChange(const OfferWallCurrencyUpdates& updates) {
    IRewardInstance::Ptr reward;
    const bool hasReward = TryGetRewardDifference(updates, reward);
    const bool isClaimed = hasReward && TryClaimReward(*reward);
    if (isClaimed) ShowClaimedReward(reward, ClaimRewardWindow);
}
void OfferWallManager::ShowClaimedReward(const IRewardInstance::Ptr& reward, Ref<View::Window::WindowDefinition> claimWindow) {
    auto* windows = AGame::Service<View::Window::WindowManager>();
    const bool isWindowOpened = claimWindow && windows && windows->OpenWindowOnRoot(claimWindow, Value(reward));
    if (isWindowOpened) return;
    const Vec3 screenCenter = windows ? windows->TopUI()->Position() : Vec3(0, 0, 30);
    CurrencyRewardsExtensionMethods::AnimateClaimedCurrencies(reward, screenCenter);
}

// ---- Rewards of single updates

std::shared_ptr<ACurrencyRewardInstance> OfferWallCurrencyExtensions::TryGetCurrencyRewardInstance(const OfferWallCurrencyUpdate& update,
                                                                                                   const IOfferWallManager& manager) {
    return CurrencyRewardsExtensionMethods::CreateCurrencyRewardInstance(manager.TranslateId(update.CurrencyID),
                                                                         ClampToPocket(update.Change));
}
// Returns a reward for each update whose currency is known.
static std::vector<IRewardInstance::Ptr> CreateRewards(const OfferWallCurrencyUpdates& updates, const IOfferWallManager& manager) {
    std::vector<IRewardInstance::Ptr> rewards;
    for (const OfferWallCurrencyUpdate& update : updates) {
        auto reward = OfferWallCurrencyExtensions::TryGetCurrencyRewardInstance(update, manager);
        if (reward) rewards.push_back(std::move(reward));
    }
    return rewards;
}
bool OfferWallCurrencyExtensions::TryGetReward(const OfferWallCurrencyUpdates& updates, IRewardInstance::Ptr& reward) {
    // Combine the rewards of all known currencies. If some currencies are unknown, `reward` is incomplete and the result is false.
    reward = nullptr;
    const auto* manager = AGame::Service<IOfferWallManager>();
    if (!manager || updates.empty()) return false;

    std::vector<IRewardInstance::Ptr> knownRewards = CreateRewards(updates, *manager);
    const bool isComplete = knownRewards.size() == updates.size();
    reward = Combine(std::move(knownRewards));
    return isComplete;
}

}  // namespace Orvik::Adverts::OfferWallUtils
