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

// Limits an amount to what the pocket of an integer currency can store. The pocket would never reach a larger total, so the difference
// would be paid again and again.
std::int64_t ClampToPocket(std::int64_t amount) { return std::clamp<std::int64_t>(amount, 0, std::numeric_limits<int>::max()); }

bool Claim(std::shared_ptr<WalletRewardClaimer> claimer, IRewardInstance& reward) {  // also a MultiRewardInstance
    return Rewards::MultiRewardClaimer({std::move(claimer)}).TryClaim(&reward);
}
IRewardInstance::Ptr Combine(std::vector<IRewardInstance::Ptr> rewards) {
    if (rewards.size() <= 1) return rewards.empty() ? nullptr : rewards.front();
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
    if (auto wallet = currencies.TryGetCustomWallet(CustomWalletID)) return wallet;

    auto wallet = currencies.GetOrCreateCustomWallet(CustomWalletID);
    // What was earned before this first report counts as paid, so only the change is paid now.
    for (const OfferWallCurrencyUpdate& update : updates) {
        const std::int64_t earnedBefore = ClampToPocket(ClampToPocket(update.Total) - ClampToPocket(update.Change));
        const auto paid = CurrencyRewardsExtensionMethods::CreateCurrencyRewardInstance(TranslateId(update.CurrencyID), earnedBefore);
        if (paid) wallet->SetCurrency(*paid->CurrencyAmount(), OnEndOfFrame);
    }
    return wallet;
}
bool OfferWallManager::TryGetRewardDifference(const OfferWallCurrencyUpdates& updates, IRewardInstance::Ptr& reward) {
    reward = nullptr;
    if (updates.empty() || !AGame::Service<ICurrencyManager>()) return false;
    const std::shared_ptr<Wallet> paidWallet = GetOrCreatePaidOutWallet(updates);
    std::vector<IRewardInstance::Ptr> rewards;
    for (const OfferWallCurrencyUpdate& update : updates) {
        const Ref<ABaseCurrencyDefinition> currency = TranslateId(update.CurrencyID);
        const auto* paid = paidWallet->GetCurrencyPocket(currency);
        if (!paid) continue;
        const std::int64_t difference = ClampToPocket(update.Total) - paid->CurrencyAmount()->GetValue<std::int64_t>();
        if (difference >= 1) rewards.push_back(CurrencyRewardsExtensionMethods::CreateCurrencyRewardInstance(currency, difference));
    }
    const bool hasRewardForEach = rewards.size() == updates.size();
    reward = Combine(std::move(rewards));
    return hasRewardForEach;
}

// ---- Claiming

bool OfferWallManager::ConfirmRewardsAsClaimed(IRewardInstance& reward) {
    auto* currencies = AGame::Service<ICurrencyManager>();
    const auto paidWallet = currencies ? currencies->TryGetCustomWallet(CustomWalletID) : nullptr;
    return paidWallet && Claim(std::make_shared<WalletRewardClaimer>(*paidWallet), reward);
}
OfferWallManager::WalletClaimer OfferWallManager::TryGetTargetWalletRewardClaimer() const {
    const auto* claimer = AGame::Service<IGlobalCurrencyClaimer>();
    return claimer ? claimer->WalletSilentRewardClaimer() : nullptr;
}
bool OfferWallManager::TryClaimReward(IRewardInstance& reward) {
    WalletClaimer claimer = TryGetTargetWalletRewardClaimer();
    if (!claimer || !Claim(std::move(claimer), reward)) return false;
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
    if (allow)
        ListenToCredits();
    else if (auto* ads = AGame::Service<IAds>())
        ads->OnOfferWallCurrencyChangeSignal.RemoveListener({this, &OfferWallManager::OnOfferWallCurrencyChange});
}
void OfferWallManager::ListenToCredits() {
    if (!std::exchange(_isWaitingForAds, true)) AGame::WhenService<IAds>().Then({this, &OfferWallManager::OnAds});
}
void OfferWallManager::OnAds(Ref<IAds> ads) {
    _isWaitingForAds = false;
    if (ads && _allowAsyncCreditUpdates)
        ads->OnOfferWallCurrencyChangeSignal.AddListener({this, &OfferWallManager::OnOfferWallCurrencyChange});
}
void OfferWallManager::OnOfferWallCurrencyChange(const OfferWallCurrencyUpdates& updates) {
    IRewardInstance::Ptr reward;
    if (TryGetRewardDifference(updates, reward) && TryClaimReward(*reward)) ShowClaimedReward(reward, ClaimRewardWindow);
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
bool OfferWallCurrencyExtensions::TryGetReward(const OfferWallCurrencyUpdates& updates, IRewardInstance::Ptr& reward) {
    reward = nullptr;
    const auto* manager = AGame::Service<IOfferWallManager>();
    if (!manager || updates.empty()) return false;
    std::vector<IRewardInstance::Ptr> rewards;
    for (const OfferWallCurrencyUpdate& update : updates)
        if (auto money = TryGetCurrencyRewardInstance(update, *manager)) rewards.push_back(std::move(money));
    const bool hasRewardForEach = rewards.size() == updates.size();
    reward = Combine(std::move(rewards));
    return hasRewardForEach;
}

}  // namespace Orvik::Adverts::OfferWallUtils
