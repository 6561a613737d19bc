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

// Adds currencies, offers and shops to ItemsWorld.
struct OffersWorld : ItemsWorld {
    using LimitedOfferManager = Kelmar::Entities::LimitedOffers::LimitedOfferManager;
    using WindowManager = Orvik::View::Window::WindowManager;
    using Window = WindowManager::WindowPtr;

    OffersWorld() { StartOfferManagers(); }
    void StartOfferManagers() {
        namespace Content = Engine::Content;
        using Engine::SceneObject;
        for (const char* name : {"Managers/Timers", "Managers/Currencies", "Managers/Rewards"})
            Engine::Instantiate(Content::Load<SceneObject>(name));
        auto& windows = *Engine::Instantiate(Content::Load<WindowManager>("Managers/Windows"));
        windows.StartRoutine(windows.LoadingRoutine());
        auto& limitedOffers = *Engine::Instantiate(Content::Load<LimitedOfferManager>("Managers/Offers"));
        limitedOffers.StartRoutine(limitedOffers.LoadingRoutine());
        EXPECT_TRUE(World->RunUntil([] { return LimitedOffers() && Kelmar::KelmarGame::WindowMgr(); }));
    }
    void RestartGame(std::chrono::milliseconds timeBetween = {}) {
        World->RunFrame();
        Orvik::Saving::Dirty::SavingManager::Instance()->OnApplicationPause(true);
        World.reset();
        std::this_thread::sleep_for(timeBetween);
        World = std::make_unique<TestWorld>(TestWorld::Content::Shipped);
        Start();
        StartOfferManagers();
    }

    static LimitedOfferManager* LimitedOffers() { return Kelmar::KelmarGame::Service<LimitedOfferManager>(); }
    static Orvik::CurrencySystem::ICurrencyAmount::Ptr Amount(const char* currency, int amount) {
        return std::make_shared<Orvik::CurrencySystem::CurrencyAmountInt>(currency, amount);
    }
    static std::string WalletText() { return CoinsAndGems(*CurrencyManager()->GlobalWallet()); }
    static Orvik::CurrencySystem::Global::ICurrencyManager* CurrencyManager() {
        return Kelmar::KelmarGame::Service<Orvik::CurrencySystem::Global::ICurrencyManager>();
    }
    // Returns null if the window is not open. Otherwise waits until its opening animation has ended.
    Window FindOpenWindow(std::string_view id) {
        const Window window = Kelmar::KelmarGame::WindowMgr()->GetOpenedWindow(id);
        if (window) World->RunUntil([&] { return window->State() == Orvik::View::Window::WindowState::Opened; });
        return window;
    }
    // Finds the component by the path of its object below the window, such as "Card/Take".
    template <class T> static T& ComponentAt(const Window& window, const std::string& path) {
        const Engine::Transform* transform = &window->RootSceneObject()->GetTransform();
        std::istringstream pathStream(path);
        for (std::string name; std::getline(pathStream, name, '/');) {
            int childIndex = 0;
            while (transform->Child(childIndex).GetSceneObject().Name() != name) ++childIndex;
            transform = &transform->Child(childIndex);
        }
        return *transform->GetSceneObject().Get<T>();
    }
    static void TapButton(const Window& window, const std::string& path) {
        auto& button = ComponentAt<Engine::Button>(window, path);
        if (button.IsInteractable() && button.IsActiveAndEnabled()) button.SignalClicked().Dispatch();
    }
};
