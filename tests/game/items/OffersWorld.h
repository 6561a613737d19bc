#pragma once
#include <chrono>
#include <sstream>
#include <thread>

#include "engine/ui/Controls.h"
#include "framework/currency/manager/CurrencyManager.h"
#include "framework/saving/SavingManager.h"
#include "framework/view/window/WindowManager.h"
#include "game/items/offers/LimitedOffers.h"
#include "tests/game/items/ItemsWorld.h"
#include "tests/support/CoinsAndGems.h"

// The same player with his money, and all who want it: their windows open as in the game.
struct OffersWorld : ItemsWorld {
    using LimitedOfferManager = Kelmar::Entities::LimitedOffers::LimitedOfferManager;
    using WindowManager = Orvik::View::Window::WindowManager;
    using Window = WindowManager::WindowPtr;

    OffersWorld() { OpenShops(); }
    void OpenShops() {
        namespace Content = Engine::Content;
        using Engine::SceneObject;
        for (const char* name : {"Managers/Timers", "Managers/Currencies", "Managers/Rewards"})
            Engine::Instantiate(Content::Load<SceneObject>(name));
        auto& windows = *Engine::Instantiate(Content::Load<WindowManager>("Managers/Windows"));
        windows.StartRoutine(windows.LoadingRoutine());
        auto& limited = *Engine::Instantiate(Content::Load<LimitedOfferManager>("Managers/Offers"));
        limited.StartRoutine(limited.LoadingRoutine());
        EXPECT_TRUE(World->RunUntil([] { return Limited() && Kelmar::KelmarGame::WindowMgr(); }));
    }
    void StartAgain(std::chrono::milliseconds later = {}) {
        World->RunFrame();
        Orvik::Saving::Dirty::SavingManager::Instance()->OnApplicationPause(true);
        World.reset();
        std::this_thread::sleep_for(later);
        World = std::make_unique<TestWorld>(TestWorld::Content::Shipped);
        Start();
        OpenShops();
    }

    static LimitedOfferManager* Limited() { return Kelmar::KelmarGame::Service<LimitedOfferManager>(); }
    static Orvik::CurrencySystem::ICurrencyAmount::Ptr Money(const char* currency, int amount) {
        return std::make_shared<Orvik::CurrencySystem::CurrencyAmountInt>(currency, amount);
    }
    static std::string Wallet() { return CoinsAndGems(*Currencies()->GlobalWallet()); }
    static Orvik::CurrencySystem::Global::ICurrencyManager* Currencies() {
        return Kelmar::KelmarGame::Service<Orvik::CurrencySystem::Global::ICurrencyManager>();
    }
    Window Opened(std::string_view id) {
        const Window window = Kelmar::KelmarGame::WindowMgr()->GetOpenedWindow(id);
        if (window) World->RunUntil([&] { return window->State() == Orvik::View::Window::WindowState::Opened; });
        return window;
    }
    template <class T> static T& In(const Window& window, const std::string& path) {  // "Card/Take"
        const Engine::Transform* place = &window->RootSceneObject()->GetTransform();
        std::istringstream names(path);
        for (std::string name; std::getline(names, name, '/');) {
            int child = 0;
            while (place->Child(child).GetSceneObject().Name() != name) ++child;
            place = &place->Child(child);
        }
        return *place->GetSceneObject().Get<T>();
    }
    static void Tap(const Window& window, const std::string& path) {
        auto& button = In<Engine::Button>(window, path);
        if (button.IsInteractable() && button.IsActiveAndEnabled()) button.SignalClicked().Dispatch();
    }
};
