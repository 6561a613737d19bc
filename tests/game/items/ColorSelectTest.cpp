#include "engine/motion/SoftBoneChain.h"
#include "engine/render/Camera.h"
#include "engine/render/Shader.h"
#include "engine/render/SkinnedRenderer.h"
#include "engine/scene/RectTransform.h"
#include "framework/currency/manager/game/KelmarCurrencyManager.h"
#include "game/items/galleries/ColorPrompts.h"
#include "game/items/rewards/SpendButtons.h"
#include "game/meta/kit/widgets/DragRotator.h"
#include "game/playback/render/LiveOffscreenRenderer.h"
#include "tests/game/items/ItemsWorld.h"
#include "tests/support/AuthoredField.h"

using namespace Engine;
using namespace Kelmar::Items;
using namespace Kelmar::View::ItemSelect::ColorSelect;
using Kelmar::Rewards::PriceDisplays::CurrencySpendButton;
using Orvik::CurrencySystem::CurrencyAmountInt;

namespace {

struct ColorSelectTest : ItemsWorld {
    ColorSelectTest() {
        Outfit("NightOwl").StateData().SetIsOwned(true);
        SceneObject& window = SceneObject::Make("Window", {}, true);
        auto& parent = window.Add<Orvik::View::BaseParentViewBehaviour>();
        SceneObject& figure = *Instantiate(Content::Load<SceneObject>("Collection/DyedFigure"));
        Editor = Instantiate(Content::Load<ColorSelectView>("Collection/ColorEditor"), &window.GetTransform());
        auto* display = figure.GetTransform().Child(0).Get<ColorSelectOutfitDisplay>();
        SetField(*display, "_ColorSelectView", Editor);
        SetField(*Editor, "_OutfitDisplay", Ref(display));
        SetField(*Editor, "cape", Ref(FindAllInTree<SoftBoneChain>(figure)[0]));
        SetField(*FindAllInTree<Kelmar::UI::DragRotator>(window)[0], "target", Ref(&figure.GetTransform()));
        SetField(*FindAllInTree<Kelmar::LiveOffscreenRenderer>(window)[0], "renderCamera", Ref(FindAllInTree<Camera>(figure)[0]));
        Body = display->Get<SkinnedRenderer>();
        parent.OnShowView(nullptr);
    }
    template <class T> static std::vector<T*> FindAllInTree(const SceneObject& object) {
        std::vector<T*> components;
        object.GetAllInTree(components, true);
        return components;
    }
    template <class T> T& FindInEditor(int index = 0) const {
        return *FindAllInTree<T>(Editor->GetSceneObject())[static_cast<std::size_t>(index)];
    }
    void TapSwatch(int index) const { FindInEditor<ColorDisplay>(index).Get<Button>()->SignalClicked().Dispatch(); }
    void TapNextOutfit() const { FindAllInTree<Button>(Editor->GetSceneObject())[1]->SignalClicked().Dispatch(); }
    Color ShownColor(const char* shaderProperty) const { return Body->Material()->ColorOf(Shader::Property(shaderProperty)); }
    void GiveCoins(int amount) const { Currencies->AddCurrency(CurrencyAmountInt(Coins, amount)); }
    static Colors::ColorItem& ColorItemOf(const char* name) {
        return *_Common::ItemsCache<Colors::ColorItem>::Find(Content::Load<Colors::ColorDefinition>("Colors/" + std::string(name)));
    }

    Orvik::CurrencySystem::Global::ICurrencyManager* Currencies =
        Instantiate(Content::Load<SceneObject>("Managers/Currencies"))->Get<Kelmar::Data::KelmarCurrencyManager>();
    Ref<Orvik::CurrencySystem::Definitions::CurrencyDefinitionInt> Coins =
        Content::Load<Orvik::CurrencySystem::Definitions::CurrencyDefinitionInt>("Currencies/Coins");
    Ref<ColorSelectView> Editor;
    Ref<SkinnedRenderer> Body;
};

}  // namespace

TEST_F(ColorSelectTest, TheFirstTapShowsAColourAndTheSecondOffersToBuyIt) {
    OutfitItem& kelmar = Outfit("Kelmar");
    TapSwatch(1);
    EXPECT_EQ(ShownColor("_Clr1"), ColorItemOf("Teal").Definition().Color());
    EXPECT_FALSE(kelmar.GetOutfitColorDef(0)) << "the colour is shown but not bought";
    EXPECT_FALSE(FindInEditor<ColorBuyPrompt>().GetSceneObject().IsActive());
    TapSwatch(1);
    EXPECT_TRUE(FindInEditor<ColorBuyPrompt>().GetSceneObject().IsActive());
    Button& buy = *FindAllInTree<CurrencySpendButton>(FindInEditor<ColorBuyPrompt>().GetSceneObject())[0]->Button();
    buy.SignalClicked().Dispatch();
    EXPECT_FALSE(ColorItemOf("Teal").IsOwned()) << "the player has no money";
    GiveCoins(150);
    buy.SignalClicked().Dispatch();
    EXPECT_TRUE(ColorItemOf("Teal").IsOwned());
    EXPECT_EQ(kelmar.GetOutfitColorDef(0), Ref(&ColorItemOf("Teal").Definition()));
    EXPECT_FALSE(FindInEditor<ColorBuyPrompt>().GetSceneObject().IsActive());

    TapSwatch(0);
    EXPECT_FALSE(kelmar.GetOutfitColorDef(0)) << "the first swatch restores the default colour";
    EXPECT_EQ(ShownColor("_Clr1"), kelmar.Definition().DefaultColors()[0]);
}

TEST_F(ColorSelectTest, LeavingAnOutfitOpensAPromptForUnboughtColours) {
    TapSwatch(1);
    Editor->ChangeSlot(2);
    TapSwatch(1);
    Editor->ChangeSlot(4);
    TapSwatch(2);
    TapNextOutfit();
    auto& prompt = FindInEditor<ColorNotOwnedBuyPrompt>();
    ASSERT_TRUE(prompt.GetSceneObject().IsActive());
    EXPECT_EQ(Editor->CurrentOutfit(), &Outfit("Kelmar"));
    EXPECT_EQ(FindAllInTree<UnboughtColorDisplay>(prompt.GetSceneObject()).size(), 2u) << "the prompt lists each colour once";
    const auto buttons = FindAllInTree<CurrencySpendButton>(prompt.GetSceneObject());
    EXPECT_EQ(buttons.back()->CurrentPrice()->GetValue<int>(), 300);

    GiveCoins(100);
    buttons.front()->Button()->SignalClicked().Dispatch();
    EXPECT_EQ(Outfit("Kelmar").GetOutfitColorDef(2), Ref(&ColorItemOf("Teal").Definition())) << "the colour is applied to both parts";
    EXPECT_EQ(buttons.back()->CurrentPrice()->GetValue<int>(), 200);
    prompt.Proceed();
    EXPECT_EQ(Editor->CurrentOutfit(), &Outfit("NightOwl"));
    EXPECT_EQ(Outfits->ActiveItem(), Ref(&Outfit("NightOwl").Definition())) << "the editor equips the outfit that it shows";
    EXPECT_FALSE(Outfit("Kelmar").GetOutfitColorDef(4)) << "a colour that was not bought is discarded";
}

TEST_F(ColorSelectTest, AColourIsBoughtOnceForAllPartsThatUseIt) {
    TapSwatch(1);
    Editor->ChangeSlot(2);
    TapSwatch(1);
    TapSwatch(1);
    GiveCoins(100);
    FindAllInTree<CurrencySpendButton>(FindInEditor<ColorBuyPrompt>().GetSceneObject())[0]->Button()->SignalClicked().Dispatch();
    for (const int slot : {0, 2}) EXPECT_EQ(Outfit("Kelmar").GetOutfitColorDef(slot), Ref(&ColorItemOf("Teal").Definition())) << slot;
}

TEST_F(ColorSelectTest, BuyingAllColoursBuysOnlyThoseWithThePricesCurrency) {
    const auto gems = Content::Load<Orvik::CurrencySystem::Definitions::CurrencyDefinitionInt>("Currencies/Gems");
    Colors::ColorItem &teal = ColorItemOf("Teal"), &pink = ColorItemOf("Pink");
    SetField(pink.Definition(), "_UnlockPrice", CurrencyAmountInt(gems, 7));
    TapSwatch(1);
    Editor->ChangeSlot(2);
    TapSwatch(2);
    TapNextOutfit();
    CurrencySpendButton& buyAllButton = *FindAllInTree<CurrencySpendButton>(FindInEditor<ColorNotOwnedBuyPrompt>().GetSceneObject()).back();
    GiveCoins(100);
    buyAllButton.Button()->SignalClicked().Dispatch();
    EXPECT_TRUE(teal.IsOwned());
    EXPECT_FALSE(pink.IsOwned()) << "this colour costs gems, but only coins were paid";
    EXPECT_EQ(buyAllButton.CurrentPrice()->CurrencyDefinition(), gems);
    EXPECT_EQ(buyAllButton.CurrentPrice()->GetValue<int>(), 7);
}

TEST_F(ColorSelectTest, AColourIsPaidOnceEvenIfAListenerThrows) {
    for (int i = 0; i < 2; ++i) TapSwatch(1);
    ColorItemOf("Teal").StateData().SignalOwnedStateChanged().AddListener([] { throw Error("a mistake"); });
    GiveCoins(100);
    FindAllInTree<CurrencySpendButton>(FindInEditor<ColorBuyPrompt>().GetSceneObject())[0]->Button()->SignalClicked().Dispatch();
    EXPECT_TRUE(ColorItemOf("Teal").IsOwned());
    EXPECT_FALSE(FindInEditor<ColorBuyPrompt>().GetSceneObject().IsActive()) << "an open prompt could take the money again";
}

TEST_F(ColorSelectTest, AllColoursAreBoughtEvenIfAListenerThrows) {
    TapSwatch(1);
    Editor->ChangeSlot(2);
    TapSwatch(2);
    TapNextOutfit();
    ColorItemOf("Teal").StateData().SignalOwnedStateChanged().AddListener([] { throw Error("a mistake"); });
    GiveCoins(300);
    FindAllInTree<CurrencySpendButton>(FindInEditor<ColorNotOwnedBuyPrompt>().GetSceneObject())
        .back()
        ->Button()
        ->SignalClicked()
        .Dispatch();
    for (const char* color : {"Teal", "Pink"}) EXPECT_TRUE(ColorItemOf(color).IsOwned()) << color;
}

TEST_F(ColorSelectTest, SelectsTheFirstPartIfTheNextOutfitLacksTheCurrentOne) {
    SetField(Outfit("NightOwl").Definition(), "customizableColors", 2);
    Editor->ChangeSlot(2);
    Editor->ChangeOutfit(1);
    EXPECT_EQ(Editor->CurrentSlotIndex(), 0);
}
