#include "game/items/offers/OfferWindows.h"

#include <algorithm>

#include "engine/audio/AudioManager.h"
#include "engine/content/Content.h"
#include "framework/currency/exchange/VCExchangeButtons.h"
#include "framework/rewards/display/RewardDisplayControllers.h"
#include "game/items/offers/BundlesWindow.h"

using namespace Engine;
using namespace Orvik::Rewards;
using namespace Orvik::Rewards::CurrencyRewards;
using Orvik::Offers::IOfferManager;
using Orvik::Offers::Definitions::IVirtualCurrencyOfferDefinition;

namespace Kelmar::Entities::Offers {

void SingleOfferWindowController::Describe(TypeBuilder<SingleOfferWindowController>& type) {
    type.Base<BaseKelmarWindowController>()
        .Field<&SingleOfferWindowController::_Exchange>("_Exchange")
        .Field<&SingleOfferWindowController::_Bundle>("_Bundle");
}
void SingleOfferWindowController::OnWake() {
    BaseKelmarWindowController::OnWake();
    _Bundle->SignalTaken.AddListener({this, &SingleOfferWindowController::OnOfferTaken});
    if (auto* button = _Exchange->Get<Orvik::Purchasing::Display::Buttons::IOfferConsumer>())
        button->OnOfferConsumedEvent.Add({this, [this](auto&, auto&) { OnOfferTaken(); }});
}
void SingleOfferWindowController::PrepareToOpenWindow(const Value& context) {
    BaseKelmarWindowController::PrepareToOpenWindow(context);

    // The window shows the first offer: a bundle or an exchange.
    const auto offers = context.Get<IOfferManager::OfferList>();
    const auto offer = offers.empty() ? nullptr : offers.front();
    const auto bundle = std::dynamic_pointer_cast<Bundles::BundleOfferDefinition>(offer);
    const auto exchange = std::dynamic_pointer_cast<IVirtualCurrencyOfferDefinition>(offer);

    _Bundle->GetSceneObject().SetActive(bundle != nullptr);
    _Exchange->GetSceneObject().SetActive(exchange != nullptr);
    if (bundle) _Bundle->SetOffer(bundle);
    if (exchange) _Exchange->SetOffer(exchange, /*createAndShowInstance=*/false, /*updateGraphic=*/true);
}

// Returns an offer for real money that is not a bundle, or null if there is none. The window for missing money cannot show such an offer.
static auto FindUnsupportedOffer(const Orvik::Offers::Generators::IPackOfferGenerator& generator) {
    const auto isUnsupported = [](const auto& offer) { return offer && !std::dynamic_pointer_cast<Bundles::BundleOfferDefinition>(offer); };
    const auto offers = generator.RealCurrencyOffers();
    const auto found = std::ranges::find_if(offers, isUnsupported);
    return found != offers.end() ? *found : nullptr;
}

void CheckCurrencyOfferGenerators(const Object& object, std::vector<std::string>& errors) {
    const auto* offerManager = Cast<Orvik::Offers::BaseOfferManager>(&object);
    if (!offerManager) return;

    for (const auto& generator : offerManager->GeneratorsForMissingCurrency()) {
        const auto* packGenerator = Cast<Orvik::Offers::Generators::IPackOfferGenerator>(generator.Get());
        if (!packGenerator) continue;  // all other generators create only exchanges, which the window can show
        const auto unsupportedOffer = FindUnsupportedOffer(*packGenerator);
        if (!unsupportedOffer) continue;
        errors.push_back("CurrencyOfferGenerators: the window for missing money shows bundles and exchanges, not '" +
                         unsupportedOffer->OfferID() + "' of '" + generator->Name() + "'");
    }
}

void CheckExchangeRows(const Object& object, std::vector<std::string>& errors) {
    const auto* exchangeRow = Cast<Orvik::Purchasing::Display::VCOfferExchangeDisplay>(&object);
    const std::string offerID = exchangeRow ? exchangeRow->ExchangeOfferID() : "";
    if (offerID.empty()) return;
    const auto offerManager = Content::Load<Orvik::Offers::BaseOfferManager>("Managers/Offers");
    if (offerManager && !offerManager->GetVirtualCurrencyOffer(offerID))
        errors.push_back("no exchange in \"OfferGenerators\" of Managers/Offers is called '" + offerID + "'");
}

// ---- Claimed rewards

using DisplayUpdates = IGlobalCurrencyClaimer::DisplayUpdates;

// Returns the updates that the currency bars need after the claim of the reward.
static DisplayUpdates CollectDisplayUpdates(const IRewardInstance::Ptr& reward) {
    DisplayUpdates updates;
    for (const auto& nestedReward : CurrencyRewardsExtensionMethods::FlattenAndSimplifyCurrenciesToList(reward)) {
        const auto* currencyReward = dynamic_cast<const ACurrencyRewardInstance*>(nestedReward.get());
        if (currencyReward && currencyReward->UpdateCurrencyDisplayValue) updates.push_back(currencyReward->UpdateCurrencyDisplayValue);
    }
    return updates;
}

// Creates a reward with the amount of the update. Returns null if the amount does not have the type T.
template <class T> static IRewardInstance::Ptr TryCreateCurrencyReward(const IUpdateCurrencyDisplayValue& update) {
    const auto* change = dynamic_cast<const Orvik::CurrencySystem::Pockets::CurrencyPocketChangeEntry<T>*>(&update);
    if (!change || !change->CurrencyPocket()) return nullptr;
    return std::make_shared<CurrencyRewardInstance<T>>(change->CurrencyPocket()->Definition(), change->Change().ChangeDelta);
}

static IRewardInstance::Ptr CreateRewardFromUpdates(const DisplayUpdates& updates) {
    const auto multiReward = std::make_shared<MultiRewardInstance>();
    for (const auto& update : updates) {
        IRewardInstance::Ptr currencyReward = TryCreateCurrencyReward<int>(*update);
        if (!currencyReward) currencyReward = TryCreateCurrencyReward<double>(*update);
        if (currencyReward) multiReward->AddReward(std::move(currencyReward));
    }
    return CurrencyRewardsExtensionMethods::FlattenAndSimplifyCurrencies(multiReward);
}

void ClaimedWindowController::Describe(TypeBuilder<ClaimedWindowController>& type) {
    type.Base<BaseKelmarWindowController>().Field<&ClaimedWindowController::_RewardDisplay>("_RewardDisplay");
}
void ClaimedWindowController::PrepareToOpenWindow(const Value& context) {
    BaseKelmarWindowController::PrepareToOpenWindow(context);
    AnimateCurrencyBars();  // for the previous reward, if its animations have not been started yet

    // The context is either the claimed reward, or the changes of the currency bars that the claim has caused.
    auto reward = context.Get<IRewardInstance::Ptr>();
    if (reward) {
        _currencyBarUpdates = CollectDisplayUpdates(reward);
    } else {
        _currencyBarUpdates = context.Get<DisplayUpdates>();
        reward = CreateRewardFromUpdates(_currencyBarUpdates);
    }

    _RewardDisplay->CleanDisplay();
    _RewardDisplay->SetRewardInstance(reward.get());
}
void ClaimedWindowController::OnWindowOpened() {
    BaseKelmarWindowController::OnWindowOpened();
    AudioManager::Play("diamonds");
    AnimateCurrencyBars();
}
void ClaimedWindowController::OnWindowClosed(bool onPreload) {
    AnimateCurrencyBars();
    BaseKelmarWindowController::OnWindowClosed(onPreload);
}
void ClaimedWindowController::AnimateCurrencyBars() {
    const DisplayUpdates updates = std::exchange(_currencyBarUpdates, {});
    for (const auto& update : updates) update->Animate(*_RewardDisplay);
}

}  // namespace Kelmar::Entities::Offers
