#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/AGame.h"
#include "framework/currency/manager/CurrencyManager.h"
#include "framework/currency/view/CurrencyController.h"
#include "framework/currency/view/CurrencyDisplay.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik;
using namespace Orvik::CurrencySystem;
using namespace Orvik::CurrencySystem::View;

namespace {

struct CurrencyViewTest : testing::Test {
    CurrencyViewTest() {
        SceneObject::Make("Game").Add<Core::DefaultGame>();
        Manager = Instantiate(Content::Load<SceneObject>("Managers/Currencies"))->Get<Global::CurrencyManager>();
        Bar = Instantiate(Content::Load<SceneObject>("Hud/CurrencyBar"));
        Text = Bar->GetTransform().Child(1).Get<RichTextLabel>();
    }
    TemporaryDataFolder Folder;
    TestWorld World{TestWorld::Content::Shipped};
    Ref<Definitions::CurrencyDefinitionInt> Coins = Content::Load<Definitions::CurrencyDefinitionInt>("Currencies/Coins");
    Ref<Definitions::CurrencyDefinitionInt> Gems = Content::Load<Definitions::CurrencyDefinitionInt>("Currencies/Gems");
    Global::CurrencyManager* Manager;
    Ref<SceneObject> Bar;
    Ref<RichTextLabel> Text;
};

}  // namespace

TEST_F(CurrencyViewTest, ABarShowsTheDisplayValue) {
    auto& controller = *Bar->Get<GlobalCurrencyController>();
    Manager->AddCurrency(CurrencyAmountInt(Coins, 1200));
    controller.OnShowView(nullptr);
    EXPECT_EQ(Text->Text(), "1,200");
    const auto gain = Manager->AddCurrencySilent(CurrencyAmountInt(Coins, 50));
    EXPECT_EQ(Text->Text(), "1,200");
    gain->ApplyToDisplayValue();
    EXPECT_EQ(Text->Text(), "1,250");
    controller.SetCurrencyDefinition(Gems);
    EXPECT_EQ(Text->Text(), "0");
    EXPECT_EQ(Bar->GetTransform().Child(0).Get<Image>()->Sprite(), Content::Load<Sprite>("Sprites/gem"));
    controller.OnHideView(nullptr);
    Manager->AddCurrency(CurrencyAmountInt(Gems, 3));
    EXPECT_EQ(Text->Text(), "0");
    World.RunFor(1);  // after its shake animations, the icon must have its original rotation
    EXPECT_NEAR(Bar->GetTransform().Child(0).LocalRotation().z, 0, 1e-5f);
    EXPECT_TRUE(World.ConsumeWarnings().empty());
}

TEST_F(CurrencyViewTest, APriceIsShownWithTheBalance) {
    Manager->AddCurrency(CurrencyAmountInt(Coins, 120));
    auto& price = SceneObject::Make("Price").Add<CurrencyDisplayWithTotalAmount>();
    SetField(price, "_ValueText", Orvik::Utils::ToggleableField<Ref<RichTextLabel>>(Text));
    price.SetAmount(CurrencyAmountInt(Coins, 50));
    EXPECT_EQ(Text->Text(), "120/50");
    SetField(price, "_TotalAmountOrder", CurrencyDisplayTotalAmountOrder::FirstCurrent);
    price.OnShowView(nullptr);
    Manager->SpendCurrency(CurrencyAmountInt(Coins, 100));
    EXPECT_EQ(Text->Text(), "50/20");
    price.OnHideView(nullptr);
    Manager->SpendCurrency(CurrencyAmountInt(Coins, 5));
    price.OnShowView(nullptr);
    EXPECT_EQ(Text->Text(), "50/15") << "the text must include changes from the time when it was hidden";
    EXPECT_FALSE(price.TrySetAmount(1.5));
}

TEST_F(CurrencyViewTest, LargeNumbersAreAbbreviatedWithALetter) {
    const Formatters::SimpleLetterSuffixedCurrencyFormatter& formatter = Content::Make<Formatters::SimpleLetterSuffixedCurrencyFormatter>();
    const struct {
        ICurrencyAmount::Ptr Amount;
        std::string_view Text;
    } cases[] = {{CurrencyAmountInt(Coins, 999).Copy(), "999"},      {CurrencyAmountInt(Coins, 1999).Copy(), "1K"},
                 {CurrencyAmountInt(Coins, 2500000).Copy(), "2M"},   {CurrencyAmountInt(Coins, -5000).Copy(), "-5000"},
                 {CurrencyAmountDouble(Coins, 1500).Copy(), "1.5K"}, {CurrencyAmountDouble(Coins, 2500000).Copy(), "2.5M"}};
    for (const auto& test : cases) EXPECT_EQ(formatter.FormatValue(*test.Amount), test.Text);

    auto& preset = Content::Make<LocalizationUtils::UniversalTranslation::CurrencySystem::UTCurrencyAmountParamSOPreset>();
    SetField(preset, "_showNumberSign", true);
    SetField(preset, "_spriteNameID", Content::Load<Definitions::CurrencySpriteNameID>("Currencies/Ids/InText"));
    EXPECT_EQ(preset.GetParamValue(CurrencyAmountInt(Coins, 5)), "+5 <sprite name=\"coin\">");
    EXPECT_EQ(preset.GetParamValue(CurrencyAmountInt(Ref<Definitions::ABaseCurrencyDefinition>(), 5)), "5");

    SceneObject& textObject = Text->GetSceneObject();
    auto& param = textObject.Add<LocalizationUtils::UniversalTranslation::CurrencySystem::CurrencyParam>();
    param.DisplayPreset = &preset;
    textObject.Add<Localize>().SetTerm("Level/Number");
    param.SetCurrencyAmount({Coins, 7});
    EXPECT_EQ(Text->Text(), "Level +7 <sprite name=\"coin\">");
}
