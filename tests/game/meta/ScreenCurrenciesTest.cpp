#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/scene/Instantiate.h"
#include "framework/core/AGame.h"
#include "game/meta/KelmarScreenController.h"
#include "game/meta/kit/ViewExtensions.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar;
using Orvik::CurrencySystem::Overlay::DynamicCurrencyOverlay;
using Currencies = DynamicCurrencyOverlay::CurrencyList;

TEST(ScreenCurrencies, TheOverlayShowsTheCurrenciesOfTheFocusedScreen) {
    const TemporaryDataFolder folder;
    TestWorld world(TestWorld::Content::Shipped);
    SceneObject::Make("Game").Add<Orvik::Core::DefaultGame>();
    Instantiate(Content::Load<SceneObject>("Managers/Currencies"));
    const Currencies gems{Content::Load<Orvik::CurrencySystem::Definitions::CurrencyDefinitionInt>("Currencies/Gems")};
    auto& menu = SceneObject::Make("Menu").Add<KelmarScreenController>();
    SetField(menu, "CurrenciesInOverlay", gems);
    auto& intro = SceneObject::Make("Intro").Add<KelmarScreenController>();

    menu.SetFocus(true);  // shows no currencies, because there is no overlay yet
    menu.SetFocus(false);
    auto& overlay = *Instantiate(Content::Load<SceneObject>("Hud/CurrencyOverlay"))->Get<DynamicCurrencyOverlay>();
    overlay.OnShowView(nullptr);
    SetField(SceneObject::Make("Views").Add<ViewExtensions>(), "_CurrencyOverlay", Ref<ViewExtensions::ACurrencyOverlay>(&overlay));
    world.RunFrame();
    menu.SetFocus(true);
    ASSERT_EQ(overlay.ActiveItems().size(), 1u);
    EXPECT_EQ(overlay.ActiveItems()[0]->CurrencyDefinition(), gems[0]);
    world.RunFor(3);
    menu.SetFocus(false);
    EXPECT_TRUE(overlay.ActiveItems()[0]->IsRequested()) << "the currencies stay until another screen has the focus";
    intro.SetFocus(true);
    world.RunFor(1);
    EXPECT_TRUE(overlay.ActiveItems().empty());
    EXPECT_TRUE(world.ConsumeWarnings().empty());
}
