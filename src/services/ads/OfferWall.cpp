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

// No pocket for whole amounts holds more; what is earned beyond that would be paid again and again.
std::int64_t Held(std::int64_t total) { return std::clamp<std::int64_t>(total, 0, std::numeric_limits<int>::max()); }

// Several rewards at once come as one that holds them.
bool Claim(std::shared_ptr<WalletRewardClaimer> claimer, IRewardInstance& reward) {
    return Rewards::MultiRewardClaimer({std::move(claimer)}).TryClaim(&reward);
}
IRewardInstance::Ptr Together(std::vector<IRewardInstance::Ptr> rewards) {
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

// ---- What the player has not got yet

std::shared_ptr<Wallet> OfferWallManager::MirrorWallet(const OfferWallCurrencyUpdates& updates) const {
    auto& currencies = AGame::NeededService<ICurrencyManager>();
    if (auto wallet = currencies.TryGetCustomWallet(CustomWalletID)) return wallet;
    auto wallet = currencies.GetOrCreateCustomWallet(CustomWalletID);
    for (const OfferWallCurrencyUpdate& update : updates)  // the first report pays what is new in it, not what was earned before
        if (const auto before = CurrencyRewardsExtensionMethods::CreateCurrencyRewardInstance(
                TranslateId(update.CurrencyID), Held(Held(update.Total) - Held(update.Change))))
            wallet->SetCurrency(*before->CurrencyAmount(), OnEndOfFrame);
    return wallet;
}
bool OfferWallManager::TryGetRewardDifference(const OfferWallCurrencyUpdates& updates, IRewardInstance::Ptr& reward) {
    reward = nullptr;
    if (updates.empty() || !AGame::Service<ICurrencyManager>()) return false;
    const std::shared_ptr<Wallet> mirror = MirrorWallet(updates);
    std::vector<IRewardInstance::Ptr> rewards;
    for (const OfferWallCurrencyUpdate& update : updates) {
        const Ref<ABaseCurrencyDefinition> currency = TranslateId(update.CurrencyID);
        const auto* given = mirror->GetCurrencyPocket(currency);
        if (!given) continue;
        const std::int64_t difference = Held(update.Total) - given->CurrencyAmount()->GetValue<std::int64_t>();
        if (difference >= 1) rewards.push_back(CurrencyRewardsExtensionMethods::CreateCurrencyRewardInstance(currency, difference));
    }
    const bool isOfEvery = rewards.size() == updates.size();
    reward = Together(std::move(rewards));
    return isOfEvery;
}

// ---- Giving it to him

bool OfferWallManager::ConfirmRewardsAsClaimed(IRewardInstance& reward) {
    auto* currencies = AGame::Service<ICurrencyManager>();
    const auto mirror = currencies ? currencies->TryGetCustomWallet(CustomWalletID) : nullptr;
    return mirror && Claim(std::make_shared<WalletRewardClaimer>(*mirror), reward);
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

// ---- Credits that nobody asked for

void OfferWallManager::OnStart() {
    if (_allowAsyncCreditUpdates) ListenToCredits();
}
void OfferWallManager::SetAllowAsyncCreditUpdates(bool allow) {
    if (std::exchange(_allowAsyncCreditUpdates, allow) == allow) return;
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
    if (TryGetRewardDifference(updates, reward) && TryClaimReward(*reward)) ShowClaimed(reward, ClaimRewardWindow);
}
void OfferWallManager::ShowClaimed(const IRewardInstance::Ptr& reward, Ref<View::Window::WindowDefinition> claimWindow) {
    auto* windows = AGame::Service<View::Window::WindowManager>();
    if (!claimWindow || !windows || !windows->OpenWindowOnRoot(claimWindow, Value(reward)))  // from the middle of the screen
        CurrencyRewardsExtensionMethods::AnimateClaimedCurrencies(reward, windows ? windows->TopUI()->Position() : Vec3(0, 0, 30));
}

// ---- Rewards of single updates

std::shared_ptr<ACurrencyRewardInstance> OfferWallCurrencyExtensions::TryGetCurrencyRewardInstance(const OfferWallCurrencyUpdate& update,
                                                                                                   const IOfferWallManager& manager) {
    return CurrencyRewardsExtensionMethods::CreateCurrencyRewardInstance(manager.TranslateId(update.CurrencyID), Held(update.Change));
}
bool OfferWallCurrencyExtensions::TryGetReward(const OfferWallCurrencyUpdates& updates, IRewardInstance::Ptr& reward) {
    reward = nullptr;
    const auto* manager = AGame::Service<IOfferWallManager>();
    if (!manager || updates.empty()) return false;
    std::vector<IRewardInstance::Ptr> rewards;
    for (const OfferWallCurrencyUpdate& update : updates)
        if (auto money = TryGetCurrencyRewardInstance(update, *manager)) rewards.push_back(std::move(money));
    const bool isOfEvery = rewards.size() == updates.size();
    reward = Together(std::move(rewards));
    return isOfEvery;
}

}  // namespace Orvik::Adverts::OfferWallUtils
