#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "framework/core/AGame.h"
#include "framework/currency/flyin/CurrencyChunksManager.h"
#include "framework/currency/flyin/MultiCurrencyChunksManager.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik;
using namespace Orvik::CurrencySystem;
using namespace Orvik::CurrencyFlyIn;

namespace {

struct CurrencyFlyInTest : testing::Test {
    CurrencyFlyInTest() {
        SceneObject::Make("Game").Add<Core::DefaultGame>();
        Manager = Instantiate(Content::Load<SceneObject>("Managers/Currencies"))->Get<Global::CurrencyManager>();
        const auto note = [this](Pockets::CurrencyPocket<int>&, const Pockets::CurrencyChange<int>& change) {
            Arrived += std::to_string(change.ChangeDelta) + " ";
        };
        for (const auto& currency : {Coins, Gems})
            Manager->GetCurrencyPocket<int>(currency)->SignalOnCurrencyDisplayValueChange.AddListener(note);
    }
    template <class T> T& MakeChunks() {
        SceneObject& place = SceneObject::Make("Chunks", {}, true);
        place.SetActive(false);
        T& chunks = place.Add<T>();
        SetField(chunks, "AdditionPoolUniqueID", std::string("Flying"));
        SetField(chunks, "AdditionChunkTemplate", Content::Load<SceneObject>("Hud/FlyingCurrency"));
        SetField(chunks, "SubtractionPoolUniqueID", std::string("Spent"));
        SetField(chunks, "SubtractionChunkTemplate", Content::Load<SceneObject>("Hud/SpentCurrency"));
        place.SetActive(true);
        return chunks;
    }
    int Shown(const Ref<Definitions::CurrencyDefinitionInt>& currency) { return Manager->GetCurrencyPocket<int>(currency)->DisplayValue(); }
    std::string Arrived;  // what the screens have been told
    TemporaryDataFolder Folder;
    TestWorld World{TestWorld::Content::Shipped};
    Ref<Definitions::CurrencyDefinitionInt> Coins = Content::Load<Definitions::CurrencyDefinitionInt>("Currencies/Coins");
    Ref<Definitions::CurrencyDefinitionInt> Gems = Content::Load<Definitions::CurrencyDefinitionInt>("Currencies/Gems");
    Global::CurrencyManager* Manager;
    Ref<Transform> Bar = &SceneObject::Make("Bar", {}, true).GetTransform();
};

}  // namespace

TEST_F(CurrencyFlyInTest, AGainArrivesInPieces) {
    auto& many = MakeChunks<GlobalMultiCurrencyChunksManager>();
    many.OnShowView(nullptr);
    auto& one = MakeChunks<GlobalCurrencyChunksManager>();
    SetField(one, "TweenTarget", Bar);
    one.SetCurrencyDefinition(Coins);
    one.OnShowView(nullptr);
    const struct {
        int Gain;
        std::string_view One, Many;
    } cases[] = {{1, "1 ", "1 "},
                 {7, "1 1 1 1 1 1 1 ", "1 1 1 1 1 1 1 "},
                 {11, "2 2 2 2 3 ", "2 1 1 1 1 1 1 1 1 1 "},
                 {25, "3 3 3 3 3 3 3 4 ", "3 3 3 3 3 2 2 2 2 2 "}};
    for (const auto& each : cases) {
        Manager->AddCurrencySilent(CurrencyAmountInt(Coins, each.Gain))->Animate(Vec3(3, 2, 0));
        World.RunFor(0.5);
        EXPECT_EQ(Arrived, "");
        World.RunFor(1.5);
        EXPECT_EQ(std::exchange(Arrived, {}), each.One);

        bool isOver = false;
        many.AnimateCurrency(each.Gain, Bar, Gems, Vec3(3, 2, 0), 0.5f).Finally([&] { isOver = true; });
        World.RunFor(0.9);
        EXPECT_EQ(Arrived, "");
        EXPECT_FALSE(isOver);
        World.RunFor(1.5);
        EXPECT_EQ(std::exchange(Arrived, {}), each.Many);
        EXPECT_TRUE(isOver);
    }
    EXPECT_EQ(Shown(Coins), 44);

    Manager->AddCurrencySilent(CurrencyAmountInt(Coins, 5))->Animate();  // from nowhere
    Manager->SpendCurrencySilent(CurrencyAmountInt(Coins, 9))->Animate();
    EXPECT_EQ(std::exchange(Arrived, {}), "5 -9 ");
    bool isOver = false;
    EXPECT_FALSE(many.AnimateCurrencySpend(3, Bar, Coins));
    many.AnimateCurrencySpend(-3, Bar, Coins)->Finally([&] { isOver = true; });
    World.RunFor(1.2);
    EXPECT_FALSE(isOver);
    World.RunFor(0.2);
    EXPECT_TRUE(isOver);
    EXPECT_EQ(Arrived, "");
    EXPECT_TRUE(World.ConsumeWarnings().empty());
}

TEST_F(CurrencyFlyInTest, WhateverHappensNothingIsLost) {
    using Chunks = GlobalMultiCurrencyChunksManager;
    const struct {
        std::string_view What;
        void (*Before)(Chunks& chunks);
        void (*During)(Chunks& chunks, Transform& bar);
    } cases[] = {
        {"never shown", [](Chunks&) {}, [](Chunks&, Transform&) {}},
        {"inactive", [](Chunks& chunks) { chunks.OnShowView(nullptr), chunks.GetSceneObject().SetActive(false); },
         [](Chunks&, Transform&) {}},
        {"deactivated", [](Chunks& chunks) { chunks.OnShowView(nullptr); },
         [](Chunks& chunks, Transform&) { chunks.GetSceneObject().SetActive(false); }},
        {"destroyed", [](Chunks& chunks) { chunks.OnShowView(nullptr); },
         [](Chunks& chunks, Transform&) { DestroyNow(&chunks.GetSceneObject()); }},
        {"no bar any more", [](Chunks& chunks) { chunks.OnShowView(nullptr); },
         [](Chunks&, Transform& bar) { DestroyNow(&bar.GetSceneObject()); }},
    };
    int sum = 0;
    for (const auto& each : cases) {
        Ref<Chunks> chunks = &MakeChunks<Chunks>();
        Transform& bar = SceneObject::Make("Bar", {}, true).GetTransform();
        each.Before(*chunks);
        bool isOver = false;
        chunks->AnimateCurrency(25, &bar, Coins, Vec3(3, 2, 0)).Finally([&] { isOver = true; });
        World.RunFor(0.2);
        each.During(*chunks, bar);
        World.RunFor(1);
        EXPECT_EQ(Shown(Coins), sum += 25) << each.What;
        EXPECT_TRUE(isOver) << each.What;
        if (chunks) DestroyNow(&chunks->GetSceneObject());
    }

    auto& one = MakeChunks<GlobalCurrencyChunksManager>();  // coins on their way are no gems
    SetField(one, "TweenTarget", Bar);
    one.SetCurrencyDefinition(Coins);
    one.OnShowView(nullptr);
    Manager->AddCurrencySilent(CurrencyAmountInt(Coins, 25))->Animate(Vec3(3, 2, 0));
    World.RunFor(0.2);
    one.SetCurrencyDefinition(Gems);
    World.RunFor(2);
    EXPECT_EQ(Shown(Coins), sum + 25);
    EXPECT_EQ(Shown(Gems), 0);
    EXPECT_TRUE(World.ConsumeWarnings().empty());
}
