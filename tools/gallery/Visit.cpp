#include "tools/gallery/Visit.h"

#include "engine/content/DataAsset.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/currency/manager/CurrencyManager.h"
#include "game/items/offers/LimitedOffers.h"
#include "game/items/vendors/WeaponsVendor.h"
#include "tools/gallery/Saves.h"

using namespace Engine;
using Kelmar::KelmarGame;
using Orvik::CurrencySystem::CurrencyAmountInt;

void Visit::Describe(TypeBuilder<Visit>& type) {
    type.Base<Component>()
        .Field<&Visit::_Window>("_Window")
        .Field<&Visit::_Context>("_Context")
        .Field<&Visit::_objectToActivate>("_SwitchedOn")
        .Field<&Visit::_Coins>("_Coins")
        .Field<&Visit::_Gems>("_Gems");
}
static void GiveCurrencies(int coins, int gems) {
    auto* currencies = KelmarGame::Service<Orvik::CurrencySystem::Global::ICurrencyManager>();
    currencies->AddCurrency(CurrencyAmountInt("Coins", coins));
    currencies->AddCurrency(CurrencyAmountInt("Gems", gems));
}

// An offer can only start for a price that the player cannot pay.
static void StartLimitedOffer(int ownedCoins) {
    constexpr int MissingCoins = 400;
    constexpr bool OpensWindow = false;
    const auto unaffordablePrice = std::make_shared<CurrencyAmountInt>("Coins", ownedCoins + MissingCoins);
    KelmarGame::Service<Kelmar::Entities::LimitedOffers::LimitedOfferManager>()->TryCreateOffer(unaffordablePrice, OpensWindow);
}

void Visit::OnStart() { StartRoutine(Run()); }
Routine Visit::Run() {
    co_await LoadSaves();
    std::vector<Orvik::Core::IHasLoadingRoutine*> managers;
    Scenes::FindAll(managers);
    for (auto* manager : managers) co_await manager->LoadingRoutine();

    GiveCurrencies(_Coins, _Gems);
    StartLimitedOffer(_Coins);
    if (_objectToActivate) _objectToActivate->SetActive(true);
    if (_Window) OpenWindow();
}

void Visit::OpenWindow() {
    const auto* vendor = KelmarGame::Service<Kelmar::Rewards::WeaponsVendor::WeaponsVendorManager>();
    const Value context = _Context ? Value(_Context) : Value(vendor->TryGenerateOffers());
    KelmarGame::WindowMgr()->OpenWindowOnRoot(_Window, context);
}
