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

TEST(ItemSelectPaging, EachCategoryBeginsANewPage) {
    struct Case {
        std::string ItemCategories;  // one letter per item; '-' is an item without a category
        std::string Pages;           // one word per page, with the category of each item
    };
    for (const Case& testCase :
         {Case{"AAAAAAABBB", "AAAAAA A BBB "}, Case{"AAAAAA", "AAAAAA "}, Case{"ABA", "AA B "}, Case{"-B-", "B "}, Case{"", ""}}) {
        TestWorld world;
        std::map<char, Ref<OutfitCategory>> categories{{'A', &Content::Make<OutfitCategory>()}, {'B', &Content::Make<OutfitCategory>()}};
        std::vector<Ref<OutfitDefinition>> definitions;
        for (const char category : testCase.ItemCategories) {
            definitions.emplace_back(&Content::Make<OutfitDefinition>());
            SetField(*definitions.back(), "_uniqueID", std::to_string(definitions.size()));
            SetField(*definitions.back(), "category", categories[category]);
        }
        _Common::ItemsCache<OutfitItem>::Initialize(definitions);
        std::string pages;
        const auto paging = _Common::ItemSelectPagingBuilder<OutfitItem>::Build(6);
        for (const auto& page : paging.Pages())
            pages += std::string(page.Items.size(), page.Category == categories['A'].Get() ? 'A' : 'B') + " ";
        EXPECT_EQ(pages, testCase.Pages) << testCase.ItemCategories;
    }
}

namespace {

struct GalleriesTest : ItemsWorld {
    void OpenGallery() {
        SceneObject& window = SceneObject::Make("Window", {}, true);
        Parent = &window.Add<Orvik::View::BaseParentViewBehaviour>();
        Gallery = Instantiate(Content::Load<WeaponSelect::WeaponSelectView>("Collection/WeaponGallery"), &window.GetTransform());
        Parent->OnShowView(nullptr);
    }
    template <class T> std::vector<T*> FindAllInWindow() const {
        std::vector<T*> components;
        Parent->GetSceneObject().GetAllInTree(components, true);
        return components;
    }
    std::string CardStates() const {
        std::string states;
        for (const auto* cell : FindAllInWindow<WeaponSelect::WeaponDisplay>())
            states += cell->Get<Orvik::StateControls::StateChange::AMultiStateBehaviour>()->CurrentState() + " ";
        return states;
    }
    void TapButton(std::string_view name) const {
        const auto buttons = FindAllInWindow<Button>();
        const auto button = std::ranges::find_if(buttons, [&](const Button* candidate) { return candidate->Name() == name; });
        ASSERT_NE(button, buttons.end()) << "there is no button " << name;
        (*button)->SignalClicked().Dispatch();
    }
    Ref<Orvik::View::BaseParentViewBehaviour> Parent;
    Ref<WeaponSelect::WeaponSelectView> Gallery;
};

}  // namespace

TEST_F(GalleriesTest, ATapEquipsAWeaponThatThePlayerOwns) {
    Weapon("Poppers").StateData().SetIsOwned(true);
    OpenGallery();
    EXPECT_EQ(CardStates(), "Selected Available Locked Empty ");
    FindAllInWindow<WeaponSelect::WeaponDisplay>()[2]->Get<Button>()->SignalClicked().Dispatch();
    EXPECT_EQ(CardStates(), "Selected Available Locked Empty ");
    FindAllInWindow<WeaponSelect::WeaponDisplay>()[1]->Get<Button>()->SignalClicked().Dispatch();
    EXPECT_EQ(CardStates(), "Available Selected Locked Empty ");
    EXPECT_EQ(Weapons->ActiveItem()->Name(), Weapon("Poppers").Definition().Name());
}

TEST_F(GalleriesTest, ButtonsSwitchBetweenPages) {
    Weapon("Blaster").StateData().SetIsOwned(true);
    Weapons->SetActiveItem(&Weapon("Blaster").Definition());
    OpenGallery();
    EXPECT_EQ(CardStates(), "Locked Selected Empty Empty ") << "the gallery opens at the page of the equipped weapon";
    Gallery->GoToNextPage();
    EXPECT_EQ(CardStates(), "Available Locked Locked Empty ");
    Gallery->GoToPreviousPage();
    EXPECT_EQ(CardStates(), "Locked Selected Empty Empty ");
    FindAllInWindow<Orvik::StateControls::Toggle::ToggleState>()[0]->Get<Button>()->SignalClicked().Dispatch();
    EXPECT_EQ(CardStates(), "Available Locked Locked Empty ") << "each page indicator opens its page";
    Parent->OnHideView(nullptr);
    Parent->OnShowView(nullptr);
    EXPECT_EQ(CardStates(), "Locked Selected Empty Empty ");
    TapButton("Category");
    EXPECT_EQ(CardStates(), "Available Locked Locked Empty ")
        << "a tap opens only the next page, even after the gallery was hidden and shown again";
}

TEST_F(GalleriesTest, ALockedCardHasTheSameColourAfterAnyOtherState) {
    SceneObject& window = SceneObject::Make("Window", {}, true);
    for (const char* path : {"Collection/WeaponCard", "Collection/OutfitCard"}) {
        const SceneObject& card = *Instantiate(Content::Load<SceneObject>(path), &window.GetTransform());
        auto& states = *card.Get<Orvik::StateControls::StateChange::AMultiStateBehaviour>();
        states.SetCurrentState("Locked");
        World->RunFor(0.1);
        const Color lockedColor = card.Get<Image>()->Color();
        for (const char* otherState : {"Empty", "Available", "Selected"}) {
            states.SetCurrentState(otherState);
            World->RunFor(0.1);
            EXPECT_NE(card.Get<Image>()->Color(), lockedColor) << path << " " << otherState;
            states.SetCurrentState("Locked");
            World->RunFor(0.1);
            EXPECT_EQ(card.Get<Image>()->Color(), lockedColor) << path << " " << otherState;
        }
    }
}

TEST_F(GalleriesTest, ALockedOutfitExplainsHowToGetIt) {
    auto& card = *Instantiate(Content::Load<OutfitSelect::OutfitItemDisplay>("Collection/OutfitCard"));
    std::vector<Localize*> labels;
    card.GetSceneObject().GetAllInTree(labels, true);
    ASSERT_EQ(labels.size(), 1u);
    Outfit("Overlord").SetBossBeaten(true);
    for (const auto& [outfit, term] :
         {std::pair("NightOwl", "WinLevels"), {"BaronBolt", "BeatHim"}, {"Overlord", "WinLevels"}, {"SirShine", "InABundle"}}) {
        card.LinkItem(&Outfit(outfit));
        EXPECT_EQ(labels.front()->Term(), std::string("Collection/") + term) << outfit;
    }
}

TEST_F(GalleriesTest, ArrowsChangeTheSkinOfAWeaponWithSeveralSkins) {
    WeaponItem& pistol = Weapon("Pistol");
    const auto loadSkin = [](const char* name) {
        return Content::Load<WeaponSkins::WeaponSkinDefinition>("Weapons/Skins/" + std::string(name));
    };
    OpenGallery();
    auto* selector = FindAllInWindow<View::WeaponSkinSelectorDisplayModule>()[0];
    const Orvik::StateControls::Toggle::ToggleSceneObject& arrows = *selector->Get<Orvik::StateControls::Toggle::ToggleSceneObject>();
    EXPECT_FALSE(arrows.State());
    pistol.SetSkinOwned(loadSkin("Gold"), true);
    pistol.SetSkinOwned(loadSkin("Neon"), true);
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

TEST_F(GalleriesTest, RewardDisplaysShowThumbnailsOfWeaponsAndSkins) {
    Instantiate(Content::Load<SceneObject>("Managers/Thumbnails"));
    SceneObject& parent = SceneObject::Make("Place", {}, true);
    Parent = &parent.Add<Orvik::View::BaseParentViewBehaviour>();
    Parent->OnShowView(nullptr);
    const auto displays = Content::Load<Orvik::Rewards::Displays::AvailableRewardInstanceDisplays>("Rewards/RewardDisplays");
    WeaponRewardInstance weapon(&Weapon("Cannon").Definition());
    WeaponSkinRewardInstance skin(&Weapon("Pistol").Definition(), Content::Load<WeaponSkins::WeaponSkinDefinition>("Weapons/Skins/Gold"));
    for (Orvik::Rewards::IRewardInstance* reward : std::initializer_list<Orvik::Rewards::IRewardInstance*>{&weapon, &skin}) {
        auto& controller = parent.Add<Orvik::Rewards::Displays::RewardInstanceDisplayController>();
        SetField(controller, "AvailableDisplays", displays);
        SetField(controller, "parentTransform", Ref(parent.Get<RectTransform>()));
        controller.SetRewardInstance(reward);
    }
    EXPECT_FALSE(FindAllInWindow<RawImage>()[0]->IsEnabled());
    EXPECT_FALSE(Scenes::FindObject("NoPicture")) << "a placeholder would only be visible for a moment";
    World->RunFor(0.2);
    ASSERT_EQ(FindAllInWindow<RawImage>().size(), 2u);
    for (const RawImage* image : FindAllInWindow<RawImage>()) EXPECT_TRUE(image->IsEnabled() && image->Texture());
    EXPECT_NE(FindAllInWindow<RawImage>()[0]->Texture(), FindAllInWindow<RawImage>()[1]->Texture());
}
