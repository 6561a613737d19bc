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
        SetField(*Editor, "cape", Ref(Below<SoftBoneChain>(figure)[0]));
        SetField(*Below<Kelmar::UI::DragRotator>(window)[0], "target", Ref(&figure.GetTransform()));
        SetField(*Below<Kelmar::LiveOffscreenRenderer>(window)[0], "renderCamera", Ref(Below<Camera>(figure)[0]));
        Body = display->Get<SkinnedRenderer>();
        parent.OnShowView(nullptr);
    }
    template <class T> static std::vector<T*> Below(const SceneObject& object) {
        std::vector<T*> found;
        object.GetAllInTree(found, true);
        return found;
    }
    template <class T> T& Part(int number = 0) const { return *Below<T>(Editor->GetSceneObject())[static_cast<std::size_t>(number)]; }
    void Tap(int swatch) const { Part<ColorDisplay>(swatch).Get<Button>()->SignalClicked().Dispatch(); }
    Color Shown(const char* part) const { return Body->Material()->ColorOf(Shader::Property(part)); }
    void GiveCoins(int amount) const { Currencies->AddCurrency(CurrencyAmountInt(Coins, amount)); }
    static Colors::ColorItem& ColorOf(const char* name) {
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

TEST_F(ColorSelectTest, AColourIsTriedAndThenBought) {
    OutfitItem& kelmar = Outfit("Kelmar");
    Tap(1);
    EXPECT_EQ(Shown("_Clr1"), ColorOf("Teal").Definition().Color());
    EXPECT_FALSE(kelmar.GetOutfitColorDef(0)) << "he has not paid";
    EXPECT_FALSE(Part<ColorBuyPrompt>().GetSceneObject().IsActive());
    Tap(1);
    EXPECT_TRUE(Part<ColorBuyPrompt>().GetSceneObject().IsActive());
    Button& buy = *Below<CurrencySpendButton>(Part<ColorBuyPrompt>().GetSceneObject())[0]->Button();
    buy.SignalClicked().Dispatch();
    EXPECT_FALSE(ColorOf("Teal").IsOwned()) << "he has no money";
    GiveCoins(150);
    buy.SignalClicked().Dispatch();
    EXPECT_TRUE(ColorOf("Teal").IsOwned());
    EXPECT_EQ(kelmar.GetOutfitColorDef(0), Ref(&ColorOf("Teal").Definition()));
    EXPECT_FALSE(Part<ColorBuyPrompt>().GetSceneObject().IsActive());

    Tap(0);
    EXPECT_FALSE(kelmar.GetOutfitColorDef(0)) << "the outfit's own again";
    EXPECT_EQ(Shown("_Clr1"), kelmar.Definition().DefaultColors()[0]);
}

TEST_F(ColorSelectTest, WhoLeavesIsAskedAboutWhatHeHasNotPaid) {
    Tap(1);
    Editor->ChangeSlot(2);
    Tap(1);
    Editor->ChangeSlot(4);
    Tap(2);
    const auto next = [&] { Below<Button>(Editor->GetSceneObject())[1]->SignalClicked().Dispatch(); };
    next();
    auto& prompt = Part<ColorNotOwnedBuyPrompt>();
    ASSERT_TRUE(prompt.GetSceneObject().IsActive());
    EXPECT_EQ(Editor->CurrentOutfit(), &Outfit("Kelmar"));
    EXPECT_EQ(Below<UnboughtColorDisplay>(prompt.GetSceneObject()).size(), 2u) << "each colour once";
    const auto buttons = Below<CurrencySpendButton>(prompt.GetSceneObject());
    EXPECT_EQ(buttons.back()->CurrentPrice()->GetValue<int>(), 300);

    GiveCoins(100);
    buttons.front()->Button()->SignalClicked().Dispatch();
    EXPECT_EQ(Outfit("Kelmar").GetOutfitColorDef(2), Ref(&ColorOf("Teal").Definition())) << "on both parts";
    EXPECT_EQ(buttons.back()->CurrentPrice()->GetValue<int>(), 200);
    prompt.Proceed();
    EXPECT_EQ(Editor->CurrentOutfit(), &Outfit("NightOwl"));
    EXPECT_EQ(Outfits->ActiveItem(), Ref(&Outfit("NightOwl").Definition())) << "what is on view is worn";
    EXPECT_FALSE(Outfit("Kelmar").GetOutfitColorDef(4)) << "he went without it";
}

TEST_F(ColorSelectTest, AColourIsPaidOnceForAllPartsThatWearIt) {
    Tap(1);
    Editor->ChangeSlot(2);
    Tap(1);
    Tap(1);
    GiveCoins(100);
    Below<CurrencySpendButton>(Part<ColorBuyPrompt>().GetSceneObject())[0]->Button()->SignalClicked().Dispatch();
    for (const int slot : {0, 2}) EXPECT_EQ(Outfit("Kelmar").GetOutfitColorDef(slot), Ref(&ColorOf("Teal").Definition())) << slot;
}

TEST_F(ColorSelectTest, OneSumPaysOnlyWhatCostsItsCurrency) {
    const auto gems = Content::Load<Orvik::CurrencySystem::Definitions::CurrencyDefinitionInt>("Currencies/Gems");
    Colors::ColorItem &teal = ColorOf("Teal"), &precious = ColorOf("Pink");
    SetField(precious.Definition(), "_UnlockPrice", CurrencyAmountInt(gems, 7));
    Tap(1);
    Editor->ChangeSlot(2);
    Tap(2);
    Below<Button>(Editor->GetSceneObject())[1]->SignalClicked().Dispatch();
    CurrencySpendButton& all = *Below<CurrencySpendButton>(Part<ColorNotOwnedBuyPrompt>().GetSceneObject()).back();
    GiveCoins(100);
    all.Button()->SignalClicked().Dispatch();
    EXPECT_TRUE(teal.IsOwned());
    EXPECT_FALSE(precious.IsOwned()) << "he has paid no gems";
    EXPECT_EQ(all.CurrentPrice()->CurrencyDefinition(), gems);
    EXPECT_EQ(all.CurrentPrice()->GetValue<int>(), 7);
}

TEST_F(ColorSelectTest, AColourIsPaidOnceAlsoWhenADisplayFails) {
    for (int i = 0; i < 2; ++i) Tap(1);
    ColorOf("Teal").StateData().SignalOwnedStateChanged().AddListener([] { throw Error("a mistake"); });
    GiveCoins(100);
    Below<CurrencySpendButton>(Part<ColorBuyPrompt>().GetSceneObject())[0]->Button()->SignalClicked().Dispatch();
    EXPECT_TRUE(ColorOf("Teal").IsOwned());
    EXPECT_FALSE(Part<ColorBuyPrompt>().GetSceneObject().IsActive()) << "it would take his money again";
}

TEST_F(ColorSelectTest, OneSumPaysForAllAlsoWhenADisplayFails) {
    Tap(1);
    Editor->ChangeSlot(2);
    Tap(2);
    Below<Button>(Editor->GetSceneObject())[1]->SignalClicked().Dispatch();
    ColorOf("Teal").StateData().SignalOwnedStateChanged().AddListener([] { throw Error("a mistake"); });
    GiveCoins(300);
    Below<CurrencySpendButton>(Part<ColorNotOwnedBuyPrompt>().GetSceneObject()).back()->Button()->SignalClicked().Dispatch();
    for (const char* color : {"Teal", "Pink"}) EXPECT_TRUE(ColorOf(color).IsOwned()) << color;
}

TEST_F(ColorSelectTest, APartThatTheNextOutfitLacksIsLeft) {
    SetField(Outfit("NightOwl").Definition(), "customizableColors", 2);
    Editor->ChangeSlot(2);
    Editor->ChangeOutfit(1);
    EXPECT_EQ(Editor->CurrentSlotIndex(), 0);
}
