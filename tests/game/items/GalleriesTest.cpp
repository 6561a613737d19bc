#include "engine/scene/RectTransform.h"
#include "engine/ui/Image.h"
#include "framework/rewards/display/RewardDisplayControllers.h"
#include "game/items/galleries/OutfitSelect.h"
#include "game/items/galleries/WeaponRewardDisplays.h"
#include "game/items/galleries/WeaponSelect.h"
#include "tests/game/items/ItemsWorld.h"
#include "tests/support/AuthoredField.h"

using namespace Engine;
using namespace Kelmar::Items;
using namespace Kelmar::Items::Weapons;
using namespace Kelmar::View::ItemSelect;
using Outfits::OutfitCategory;
using Outfits::OutfitDefinition;
using Outfits::OutfitItem;

TEST(ItemSelectPaging, ACategoryBeginsANewPage) {
    struct Case {
        std::string Items;  // a letter for each one's category, - for none
        std::string Pages;
    };
    for (const Case& each :
         {Case{"AAAAAAABBB", "AAAAAA A BBB "}, Case{"AAAAAA", "AAAAAA "}, Case{"ABA", "AA B "}, Case{"-B-", "B "}, Case{"", ""}}) {
        TestWorld world;
        std::map<char, Ref<OutfitCategory>> categories{{'A', &Content::Make<OutfitCategory>()}, {'B', &Content::Make<OutfitCategory>()}};
        std::vector<Ref<OutfitDefinition>> definitions;
        for (const char category : each.Items) {
            definitions.emplace_back(&Content::Make<OutfitDefinition>());
            SetField(*definitions.back(), "_uniqueID", std::to_string(definitions.size()));
            SetField(*definitions.back(), "category", categories[category]);
        }
        _Common::ItemsCache<OutfitItem>::Initialize(definitions);
        std::string pages;
        const auto paging = _Common::ItemSelectPagingBuilder<OutfitItem>::Build(6);
        for (const auto& page : paging.Pages())
            pages += std::string(page.Items.size(), page.Category == categories['A'].Get() ? 'A' : 'B') + " ";
        EXPECT_EQ(pages, each.Pages) << each.Items;
    }
}

namespace {

struct GalleriesTest : ItemsWorld {
    void Open() {
        SceneObject& window = SceneObject::Make("Window", {}, true);
        Parent = &window.Add<Orvik::View::BaseParentViewBehaviour>();
        Gallery = Instantiate(Content::Load<WeaponSelect::WeaponSelectView>("Collection/WeaponGallery"), &window.GetTransform());
        Parent->OnShowView(nullptr);
    }
    template <class T> std::vector<T*> All() const {
        std::vector<T*> found;
        Parent->GetSceneObject().GetAllInTree(found, true);
        return found;
    }
    std::string States() const {
        std::string states;
        for (const auto* cell : All<WeaponSelect::WeaponDisplay>())
            states += cell->Get<Orvik::StateControls::StateChange::AMultiStateBehaviour>()->CurrentState() + " ";
        return states;
    }
    void Tap(std::string_view name, int number = 0) const {
        for (Button* button : All<Button>())
            if (button->Name() == name && number-- == 0) return button->SignalClicked().Dispatch();
        ADD_FAILURE() << "there is no button " << name;
    }
    Ref<Orvik::View::BaseParentViewBehaviour> Parent;
    Ref<WeaponSelect::WeaponSelectView> Gallery;
};

}  // namespace

TEST_F(GalleriesTest, ATapTakesWhatThePlayerOwns) {
    Weapon("Poppers").StateData().SetIsOwned(true);
    Open();
    EXPECT_EQ(States(), "Selected Available Locked Empty ");
    All<WeaponSelect::WeaponDisplay>()[2]->Get<Button>()->SignalClicked().Dispatch();
    EXPECT_EQ(States(), "Selected Available Locked Empty ");
    All<WeaponSelect::WeaponDisplay>()[1]->Get<Button>()->SignalClicked().Dispatch();
    EXPECT_EQ(States(), "Available Selected Locked Empty ");
    EXPECT_EQ(Weapons->ActiveItem()->Name(), Weapon("Poppers").Definition().Name());
}

TEST_F(GalleriesTest, PagesGoRound) {
    Weapon("Blaster").StateData().SetIsOwned(true);
    Weapons->SetActiveItem(&Weapon("Blaster").Definition());
    Open();
    EXPECT_EQ(States(), "Locked Selected Empty Empty ") << "it opens where the weapon in use is";
    Gallery->GoToNextPage();
    EXPECT_EQ(States(), "Available Locked Locked Empty ");
    Gallery->GoToPreviousPage();
    EXPECT_EQ(States(), "Locked Selected Empty Empty ");
    All<Orvik::StateControls::Toggle::ToggleState>()[0]->Get<Button>()->SignalClicked().Dispatch();
    EXPECT_EQ(States(), "Available Locked Locked Empty ") << "a tick for each page";
    Parent->OnHideView(nullptr);
    Parent->OnShowView(nullptr);
    EXPECT_EQ(States(), "Locked Selected Empty Empty ");
    Tap("Category");
    EXPECT_EQ(States(), "Available Locked Locked Empty ") << "one tap, one page";
}

TEST_F(GalleriesTest, ALockedCardLooksTheSameWhateverWasOnItBefore) {
    SceneObject& window = SceneObject::Make("Window", {}, true);
    for (const char* path : {"Collection/WeaponCard", "Collection/OutfitCard"}) {
        const SceneObject& card = *Instantiate(Content::Load<SceneObject>(path), &window.GetTransform());
        auto& states = *card.Get<Orvik::StateControls::StateChange::AMultiStateBehaviour>();
        states.SetCurrentState("Locked");
        World->RunFor(0.1);
        const Color locked = card.Get<Image>()->Color();
        for (const char* before : {"Empty", "Available", "Selected"}) {
            states.SetCurrentState(before);
            World->RunFor(0.1);
            EXPECT_NE(card.Get<Image>()->Color(), locked) << path << before;
            states.SetCurrentState("Locked");
            World->RunFor(0.1);
            EXPECT_EQ(card.Get<Image>()->Color(), locked) << path << before;
        }
    }
}

TEST_F(GalleriesTest, ALockedOutfitNamesTheWayToIt) {
    auto& card = *Instantiate(Content::Load<OutfitSelect::OutfitItemDisplay>("Collection/OutfitCard"));
    std::vector<Localize*> terms;
    card.GetSceneObject().GetAllInTree(terms, true);
    ASSERT_EQ(terms.size(), 1u);
    Outfit("Overlord").SetBossBeaten(true);
    for (const auto& [outfit, way] :
         {std::pair("NightOwl", "WinLevels"), {"BaronBolt", "BeatHim"}, {"Overlord", "WinLevels"}, {"SirShine", "InABundle"}}) {
        card.LinkItem(&Outfit(outfit));
        EXPECT_EQ(terms.front()->Term(), std::string("Collection/") + way) << outfit;
    }
}

TEST_F(GalleriesTest, ArrowsChangeTheSkinWhenThereAreSeveral) {
    WeaponItem& pistol = Weapon("Pistol");
    const auto skin = [](const char* name) {
        return Content::Load<WeaponSkins::WeaponSkinDefinition>("Weapons/Skins/" + std::string(name));
    };
    Open();
    auto* selector = All<View::WeaponSkinSelectorDisplayModule>()[0];
    const Orvik::StateControls::Toggle::ToggleSceneObject& arrows = *selector->Get<Orvik::StateControls::Toggle::ToggleSceneObject>();
    EXPECT_FALSE(arrows.State());
    pistol.SetSkinOwned(skin("Gold"), true);
    pistol.SetSkinOwned(skin("Neon"), true);
    selector->Get<View::WeaponModularDisplay>()->LinkData({});
    selector->Get<View::WeaponModularDisplay>()->LinkData(&pistol);
    EXPECT_TRUE(arrows.State());
    std::string skins;
    for (const int offset : {1, 1, 1, -1}) {
        selector->OffsetSkinSelectionBy(offset);
        skins += pistol.ActiveSkin()->SaveID() + " ";
    }
    EXPECT_EQ(skins, "gold neon steel neon ");
}

TEST_F(GalleriesTest, CardsShowWonWeaponsAndSkins) {
    Instantiate(Content::Load<SceneObject>("Managers/Thumbnails"));
    SceneObject& place = SceneObject::Make("Place", {}, true);
    Parent = &place.Add<Orvik::View::BaseParentViewBehaviour>();
    Parent->OnShowView(nullptr);
    const auto displays = Content::Load<Orvik::Rewards::Displays::AvailableRewardInstanceDisplays>("Rewards/RewardDisplays");
    WeaponRewardInstance weapon(&Weapon("Cannon").Definition());
    WeaponSkinRewardInstance skin(&Weapon("Pistol").Definition(), Content::Load<WeaponSkins::WeaponSkinDefinition>("Weapons/Skins/Gold"));
    for (Orvik::Rewards::IRewardInstance* reward : std::initializer_list<Orvik::Rewards::IRewardInstance*>{&weapon, &skin}) {
        auto& controller = place.Add<Orvik::Rewards::Displays::RewardInstanceDisplayController>();
        SetField(controller, "AvailableDisplays", displays);
        SetField(controller, "parentTransform", Ref(place.Get<RectTransform>()));
        controller.SetRewardInstance(reward);
    }
    EXPECT_FALSE(All<RawImage>()[0]->IsEnabled());
    EXPECT_FALSE(Scenes::FindObject("NoPicture")) << "it would only flash";
    World->RunFor(0.2);
    ASSERT_EQ(All<RawImage>().size(), 2u);
    for (const RawImage* picture : All<RawImage>()) EXPECT_TRUE(picture->IsEnabled() && picture->Texture());
    EXPECT_NE(All<RawImage>()[0]->Texture(), All<RawImage>()[1]->Texture());
}
