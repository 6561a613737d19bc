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
    const auto offers = context.Get<IOfferManager::OfferList>();
    const auto offer = offers.empty() ? nullptr : offers.front();
    const auto bundle = std::dynamic_pointer_cast<Bundles::BundleOfferDefinition>(offer);
    const auto exchange = std::dynamic_pointer_cast<IVirtualCurrencyOfferDefinition>(offer);
    _Bundle->GetSceneObject().SetActive(bundle != nullptr);
    _Exchange->GetSceneObject().SetActive(exchange != nullptr);
    _Bundle->SetOffer(bundle);
    if (exchange) _Exchange->SetOffer(exchange, false, true);
}

void CheckOffersForMissingMoney(const Object& object, std::vector<std::string>& errors) {
    const auto* manager = Cast<Orvik::Offers::BaseOfferManager>(&object);
    if (!manager) return;
    for (const auto& generator : manager->GeneratorsForMissingCurrency()) {
        const auto* packs = Cast<Orvik::Offers::Generators::IPackOfferGenerator>(generator.Get());
        const auto offers = packs ? packs->RealCurrencyOffers() : std::vector<Orvik::Offers::Definitions::PackOfferDefinition::Ptr>();
        const auto unsupported = std::ranges::find_if(
            offers, [](const auto& offer) { return offer && !std::dynamic_pointer_cast<Bundles::BundleOfferDefinition>(offer); });
        if (unsupported != offers.end())
            errors.push_back("CurrencyOfferGenerators: the window for missing money shows bundles and exchanges, not '" +
                             (*unsupported)->OfferID() + "' of '" + generator->Name() + "'");
    }
}

void CheckExchangeRows(const Object& object, std::vector<std::string>& errors) {
    const auto* row = Cast<Orvik::Purchasing::Display::VCOfferExchangeDisplay>(&object);
    const std::string offer = row ? row->ExchangeOfferID() : "";
    if (offer.empty()) return;
    const auto manager = Content::Load<Orvik::Offers::BaseOfferManager>("Managers/Offers");
    if (manager && !manager->GetVirtualCurrencyOffer(offer))
        errors.push_back("no exchange in \"OfferGenerators\" of Managers/Offers is called '" + offer + "'");
}

// ---- Claimed rewards

using Updates = IGlobalCurrencyClaimer::DisplayUpdates;

// The currency updates of a reward that has been claimed.
static Updates CollectUpdates(const IRewardInstance::Ptr& reward) {
    Updates updates;
    for (const auto& leaf : CurrencyRewardsExtensionMethods::FlattenAndSimplifyCurrenciesToList(reward)) {
        const auto* money = dynamic_cast<const ACurrencyRewardInstance*>(leaf.get());
        if (money && money->UpdateCurrencyDisplayValue) updates.push_back(money->UpdateCurrencyDisplayValue);
    }
    return updates;
}

template <class T> static IRewardInstance::Ptr TryCreateMoney(const IUpdateCurrencyDisplayValue& update) {
    const auto* change = dynamic_cast<const Orvik::CurrencySystem::Pockets::CurrencyPocketChangeEntry<T>*>(&update);
    if (!change || !change->CurrencyPocket()) return nullptr;
    return std::make_shared<CurrencyRewardInstance<T>>(change->CurrencyPocket()->Definition(), change->Change().ChangeDelta);
}

// A reward with the money that the updates have brought.
static IRewardInstance::Ptr CreateReward(const Updates& updates) {
    const auto all = std::make_shared<MultiRewardInstance>();
    for (const auto& update : updates) {
        IRewardInstance::Ptr money = TryCreateMoney<int>(*update);
        if (!money) money = TryCreateMoney<double>(*update);
        if (money) all->AddReward(std::move(money));
    }
    return CurrencyRewardsExtensionMethods::FlattenAndSimplifyCurrencies(all);
}

void ClaimedWindowController::Describe(TypeBuilder<ClaimedWindowController>& type) {
    type.Base<BaseKelmarWindowController>().Field<&ClaimedWindowController::_RewardDisplay>("_RewardDisplay");
}
void ClaimedWindowController::PrepareToOpenWindow(const Value& context) {
    BaseKelmarWindowController::PrepareToOpenWindow(context);
    AnimateMoney();  // of an earlier opening that was interrupted
    auto reward = context.Get<IRewardInstance::Ptr>();
    if (reward) {
        _updates = CollectUpdates(reward);
    } else {
        _updates = context.Get<Updates>();
        reward = CreateReward(_updates);
    }
    _RewardDisplay->CleanDisplay();
    _RewardDisplay->SetRewardInstance(reward.get());
}
void ClaimedWindowController::OnWindowOpened() {
    BaseKelmarWindowController::OnWindowOpened();
    AudioManager::Play("diamonds");
    AnimateMoney();
}
void ClaimedWindowController::OnWindowClosed(bool onPreload) {
    AnimateMoney();
    BaseKelmarWindowController::OnWindowClosed(onPreload);
}
void ClaimedWindowController::AnimateMoney() {
    for (const auto& update : std::exchange(_updates, {})) update->Animate(*_RewardDisplay);
}

}  // namespace Kelmar::Entities::Offers
