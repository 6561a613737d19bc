#include <gtest/gtest.h>

#include "engine/platform/Device.h"
#include "engine/render/Material.h"
#include "engine/render/Shader.h"
#include "engine/render/Sprite.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/render/Texture.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "engine/text/Label.h"
#include "engine/text/Localization.h"
#include "engine/ui/Controls.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/data/Variables.h"
#include "framework/saving/game/SaveData.h"
#include "framework/saving/game/SaveDataLoader.h"
#include "framework/sequencing/sequencer/Sequencer.h"
#include "framework/ui/states/MultiStateBehaviour.h"
#include "game/flow/FeatureDefinition.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/items/kinds/OutfitDefinition.h"
#include "game/meta/comics/ComicCovers.h"
#include "game/meta/comics/ComicDefinition.h"
#include "game/meta/comics/ComicPageController.h"
#include "game/meta/comics/ComicRenderingController.h"
#include "game/meta/comics/ComicsScrollView.h"
#include "game/meta/comics/ComicsWindowController.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Kelmar;
using namespace Kelmar::Comics;
using Orvik::Core::AGame;

namespace {

// ---- A page

struct ComicPageTest : testing::Test {
    ComicPageTest() {
        auto& time = Content::Make<Orvik::DataStructures::Variables::FloatVariable>();
        time.SetValue(1.5f);
        Page = &SceneObject::Make("Page").Add<ComicPageController>();
        SetField(*Page, "_DefaultPanelTime", Ref(&time));
        Page->RevealCompletedSignal.AddListener([this] { ++Completed; });
    }
    void AddPanels(int count) {
        std::vector<PanelDefinition> panels;
        for (int i = 0; i < count; ++i) {
            SceneObject& object = SceneObject::Make("Panel", &Page->GetTransform());
            object.Add<SpriteRenderer>().SetSprite(Content::Load<Sprite>("Sprites/Square"));
            Covers.push_back(&object.Add<LinearComicCoverController>());
            panels.emplace_back(Covers.back());
        }
        SetField(*Page, "_PanelDefinitions", panels);
    }
    std::string Free() const {  // 1: free, 0: covered, ?: between
        std::string text;
        for (LinearComicCoverController* cover : Covers) text += cover->PreviewState() <= 0 ? '0' : cover->PreviewState() >= 1 ? '1' : '?';
        return text;
    }

    TestWorld World;
    ComicPageController* Page;
    std::vector<LinearComicCoverController*> Covers;
    int Completed = 0;
};

TEST_F(ComicPageTest, PanelsAreUncoveredOneAfterTheOther) {
    AddPanels(3);
    EXPECT_FLOAT_EQ(Page->GetStartTimeOfPanel(0), 0);
    EXPECT_FLOAT_EQ(Page->GetStartTimeOfPanel(2), 3.4f);
    Page->PlayRevealEffect();
    World.RunFor(0.1);
    EXPECT_EQ(Free(), "?00");
    World.RunFor(1.5);
    EXPECT_EQ(Free(), "100");
    World.RunFor(0.5);
    EXPECT_EQ(Free(), "110");
    EXPECT_TRUE(Page->IsPlaying());
    World.RunFor(1.6);
    EXPECT_EQ(Free(), "111");
    EXPECT_EQ(Completed, 1) << "nobody waits after the last one";
    EXPECT_FALSE(Page->IsPlaying());
}

TEST_F(ComicPageTest, ATapSkipsToTheNextPanel) {
    AddPanels(3);
    Page->PlayRevealEffect();
    World.RunFor(0.1);
    Page->SkipPanel();
    EXPECT_EQ(Completed, 1);
    World.RunFrame();
    World.RunFrame();
    EXPECT_EQ(Free().substr(0, 1) + Free().substr(2), "10");
    World.RunFor(0.3);
    EXPECT_EQ(Free(), "110");
    Page->SkipPanel();
    World.RunFor(0.1);
    Page->SkipPanel();  // beyond the end
    EXPECT_EQ(Completed, 4);
    World.RunFor(0.1);
    EXPECT_EQ(Completed, 5);
    EXPECT_EQ(Free(), "111");
    EXPECT_FALSE(Page->IsPlaying());

    Page->SetCovered(true);
    EXPECT_EQ(Free(), "000");
    Page->SkipPanel();  // of a page at rest: from the beginning
    World.RunFor(0.3);
    EXPECT_EQ(Free(), "100");
    DestroyNow(&Page->GetSceneObject());
    EXPECT_EQ(Completed, 6);
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(ComicPageTest, CoversReachFromEdgeToEdge) {
    SceneObject& object = SceneObject::Make("Cover");
    object.GetTransform().SetLocalScale({2, -2, 1});
    auto& sprite = object.Add<SpriteRenderer>();
    const Held<PixelTexture> picture = PixelTexture::Make(40, 30);
    const Held<Sprite> cornered = Sprite::Make(picture, {0, 0, 40, 30}, {0, 0}, 10);  // 8 x 6 in the world, from its corner on
    sprite.SetSprite(cornered);
    const auto ends = [&](AComicCoverController& cover, std::string_view property) {
        std::pair<float, float> found;
        cover.SetSmoothness(0.5f);
        cover.SetPreviewState(0);
        found.first = sprite.Material()->Float(Shader::Property(property));
        cover.SetPreviewState(1);
        found.second = sprite.Material()->Float(Shader::Property(property));
        return found;
    };
    auto& linear = object.Add<LinearComicCoverController>();
    EXPECT_EQ(ends(linear, "_Offset"), std::pair(-0.25f, 8.25f));
    linear.SetDirection(180);
    EXPECT_NEAR(ends(linear, "_Offset").first, -8.25f, 1e-4f);
    auto& radial = object.Add<RadialComicCoverController>();
    EXPECT_EQ(ends(radial, "_Radius"), std::pair(0.f, 5.25f));
    radial.SetCenter({0.5f, -0.5f});
    EXPECT_EQ(ends(radial, "_Radius"), std::pair(0.f, 10.25f));
}

// ---- The manager and its window, with the pages that ship

class Feature : public Kelmar::Entities::FeatureSystem::AFeatureDefinition {
public:
    static void Describe(TypeBuilder<Feature>& type) { type.Base<AFeatureDefinition>(); }
    bool CheckCurrentState() const override { return true; }
};

class Rule : public ComicUnlockType {
public:
    static void Describe(TypeBuilder<Rule>& type) { type.Base<ComicUnlockType>(); }
    bool IsUnlocked() const override { return Holds; }
    static inline bool Holds = false;
};

struct ComicsTest : testing::Test {
    ComicsTest() {
        SetScreen({.Width = 720, .Height = 1280});
        SceneObject& game = SceneObject::Make("Game");
        game.Add<KelmarGame>();
        game.Add<Orvik::SequenceActions::RegisterISequencer>();
        auto& loader = game.Add<Kelmar::Data::SaveDataLoader>();
        loader.StartRoutine(loader.LoadingRoutine());
        World.RunUntil([] { return Kelmar::Data::SaveData::IsLoaded(); }, 0.001);
        Gameplay = &SceneObject::Make("Gameplay").Add<Gameplay::GameplayManager>();
    }
    ComicsManager& Load(int storyPages, int specialPages) {
        auto& manager = *Instantiate(Content::Load<SceneObject>("Managers/Comics"))->Get<ComicsManager>();
        for (int i = 0; i < storyPages + specialPages; ++i) {
            auto& page = Content::Make<ComicDefinition>();
            page.Invalidate("page" + std::to_string(i));
            SetField(page, "_PageTemplate", Content::Load<ComicDefinition>("Comics/Rooftops")->PageTemplate());
            SetField(page, "_UnlockType", std::shared_ptr<ComicUnlockType>(std::make_shared<Rule>()));
            Pages.push_back(&page);
        }
        using Comics = ComicsManager::Comics;
        SetField(manager, "_StoryComicPages", Comics(Pages.begin(), Pages.begin() + storyPages));
        SetField(manager, "_SpecialComicPages", Comics(Pages.begin() + storyPages, Pages.end()));
        SetField(manager, "_Feature", Ref<Kelmar::Entities::FeatureSystem::AFeatureDefinition>(&Badge));
        manager.StartRoutine(manager.LoadingRoutine());
        return manager;
    }
    void BeginLevel(bool areUnlocked) const {
        Rule::Holds = areUnlocked;
        Gameplay->SignalLevelInitialized.Dispatch();
    }
    ComicsWindowController& Open(Value context = {}) {
        SceneObject* window = Instantiate(Content::Load<SceneObject>("Windows/ComicsWindow"));
        auto& controller = *window->Get<ComicsWindowController>();
        static_cast<ModularWindowController&>(controller).PrepareToOpenWindow(context);
        World.RunFrame();
        return controller;
    }
    static std::string Ticks(const ComicsWindowController& window) {  // "0 [1] 2 - A"
        std::vector<ComicPageTickController*> ticks;
        window.GetSceneObject().GetAllInTree(ticks, true);
        std::string text;
        for (const ComicPageTickController* tick : ticks) {
            const std::string& state = tick->Get<Orvik::StateControls::StateChange::AMultiStateBehaviour>()->CurrentState();
            std::vector<ALabel*> labels;
            tick->GetSceneObject().GetAllInTree(labels, true);
            text += state == "Locked" ? "- " : state == "Selected" ? "[" + labels[0]->Text() + "] " : labels[0]->Text() + " ";
        }
        return text;
    }
    template <class T> static T& Part(const ComicsWindowController& window) {
        std::vector<T*> parts;
        window.GetSceneObject().GetAllInTree(parts, true);
        return *parts.at(0);
    }
    std::string New() const {
        std::string text;
        for (const auto& page : Pages) text += page->LinkedSaveData()->IsNew() ? '1' : '0';
        return text;
    }

    TemporaryDataFolder Folder;
    TestWorld World{TestWorld::Content::Shipped};
    Gameplay::GameplayManager* Gameplay;
    Feature& Badge = Content::Make<Feature>();
    std::vector<Ref<ComicDefinition>> Pages;
};

TEST_F(ComicsTest, PagesAreUnlockedWhenALevelStands) {
    ComicsManager& comics = Load(28, 27);
    BeginLevel(false);
    EXPECT_FALSE(Badge.IsNotificationActive());
    BeginLevel(true);
    EXPECT_TRUE(Badge.IsNotificationActive());
    EXPECT_EQ(comics.AllUnlockedPages().size(), 55u);
    for (const auto& page : Pages) page->LinkedSaveData()->SetIsNew(false);
    EXPECT_FALSE(Badge.IsNotificationActive());
    BeginLevel(true);
    EXPECT_FALSE(Badge.IsNotificationActive()) << "they are unlocked once";

    const std::pair<int, const char*> labels[] = {{0, "0"}, {27, "27"}, {28, "A"}, {53, "Z"}, {54, ""}};
    for (const auto& [page, label] : labels) EXPECT_EQ(comics.GetComicIndexLabel(Pages[page]), label);
    EXPECT_EQ(comics.GetComicIndexLabel({}), "");
}

TEST_F(ComicsTest, WaitsInTurnAndOnlyOnce) {
    ComicsManager& comics = Load(1, 0);
    auto* sequencer = AGame::Service<Orvik::SequenceActions::ISequencer>();
    comics.ShowComic(Pages[0]);
    comics.ShowComic(Pages[0]);
    EXPECT_EQ(sequencer->GetTrackSequence("PopUps")->Actions().size(), 1u);
}

TEST_F(ComicsTest, EachPageOnShowHasItsOwnPicture) {
    ComicsManager& comics = Load(3, 0);
    const auto first = comics.RequestRenderer(Pages[0]), second = comics.RequestRenderer(Pages[1]),
               third = comics.RequestRenderer(Pages[2]);
    EXPECT_EQ(comics.RequestRenderer(Pages[1]), second);
    EXPECT_EQ(second->RenderTexture()->Width(), 720);
    EXPECT_EQ(second->RenderTexture()->Height(), 1280);
    comics.ClearRenderer(Pages[1]);
    EXPECT_EQ(first->GetTransform().LocalPosition(), Vec3(0));
    EXPECT_EQ(third->GetTransform().LocalPosition(), Vec3(20, 0, 0));
    World.RunFrame();
    EXPECT_FALSE(second);
    EXPECT_FALSE(comics.RequestRenderer({}));
    comics.ClearRenderer({});
    comics.ClearAllRenderers();
    World.RunFrame();
    EXPECT_FALSE(first || third);
}

TEST_F(ComicsTest, TheWindowBeginsWithTheFirstNewPage) {
    Load(3, 2);
    BeginLevel(true);
    Pages[0]->LinkedSaveData()->SetIsNew(false);
    ComicsWindowController& window = Open();
    EXPECT_EQ(Ticks(window), "0 [1] 2 - A ");
    EXPECT_EQ(New(), "00111");
    auto& pages = Part<ComicsScrollView>(window);
    ComicPageDisplay* display = nullptr;
    ASSERT_TRUE(pages.TryGetDisplayForPage(Pages[1], display));
    EXPECT_TRUE(display->CurrentPage()->IsPlaying() || World.RunUntil([&] { return display->CurrentPage()->IsPlaying(); }));

    const auto turn = [&](int button) {
        std::vector<Button*> buttons;
        window.GetSceneObject().GetAllInTree(buttons, true);
        for (Button* each : buttons)
            if (each->Name() == (button > 0 ? "Next" : "Previous")) each->SignalClicked().Dispatch();
        World.RunFor(0.5);
    };
    const auto isThere = [&](std::string_view name) {
        std::vector<Button*> buttons;
        window.GetSceneObject().GetAllInTree(buttons);
        return std::ranges::any_of(buttons, [&](const Button* each) { return each->Name() == name; });
    };
    turn(1);
    EXPECT_EQ(pages.CurrentPageIndex(), 1) << "it has to be read first";
    EXPECT_FALSE(isThere("Next"));
    World.RunFor(10);
    EXPECT_TRUE(isThere("Next"));
    turn(1);
    turn(1);
    EXPECT_EQ(Ticks(window), "2 - [A] B - ");
    EXPECT_EQ(New(), "00001");
    EXPECT_TRUE(isThere("Next") && isThere("Previous"));
    turn(1);
    EXPECT_FALSE(isThere("Next")) << "that was the last page";
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(ComicsTest, AReadPageThatWasAskedForHoldsThePagerUntilItIsTapped) {
    Load(3, 0);
    BeginLevel(true);
    for (const auto& page : Pages) page->LinkedSaveData()->SetIsNew(false);
    ComicsWindowController& window = Open(Value(std::make_shared<ComicsContext>(Pages[2], Ref<Items::Outfits::OutfitDefinition>())));
    auto& pages = Part<ComicsScrollView>(window);
    ComicPageDisplay* display = nullptr;
    ASSERT_TRUE(pages.TryGetDisplayForPage(Pages[2], display));
    World.RunFor(5);
    pages.ScrollToIndex(0);
    World.RunFor(1);
    EXPECT_EQ(pages.CurrentPageIndex(), 2);
    for (int tap = 0; tap < 2; ++tap) {
        display->Get<Button>()->SignalClicked().Dispatch();
        World.RunFor(0.1);
    }
    pages.ScrollToIndex(0);
    World.RunFor(1);
    EXPECT_EQ(pages.CurrentPageIndex(), 0);
}

TEST_F(ComicsTest, TheStoryLendsTheHeroAnOutfit) {
    using Items::Outfits::OutfitDefinition;
    const auto outfit = [](const char* name) { return Content::Load<OutfitDefinition>(std::string("Outfits/") + name); };
    const Ref<ComicDefinition> dressed = Content::Load<ComicDefinition>("Comics/Courier");
    dressed->ExecuteStoryEvents();  // before there are items: nothing

    auto& outfits = *Instantiate(Content::Load<SceneObject>("Managers/Items"))->Get<Items::Outfits::OutfitItemsManager>();
    outfits.StartRoutine(outfits.LoadingRoutine());
    const auto* courier = Items::_Common::ItemsCache<Items::Outfits::OutfitItem>::Find(outfit("Courier"));
    EXPECT_FALSE(courier->IsOwned());
    dressed->ExecuteStoryEvents();
    EXPECT_TRUE(courier->IsOwned());
    EXPECT_EQ(outfits.ActiveItem(), outfit("Courier"));
    Content::Load<ComicDefinition>("Comics/Hero")->ExecuteStoryEvents();
    EXPECT_FALSE(courier->IsOwned());
    EXPECT_EQ(outfits.ActiveItem(), outfit("Kelmar"));
}

// Every page that ships, in each language.
TEST_F(ComicsTest, TheWordsFitIntoTheirBubbles) {
    int seen = 0;
    for (const Ref<LanguageTexts>& texts : Content::LoadAll<LanguageTexts>("Texts")) {
        ASSERT_TRUE(Localization::SetLanguage(texts->Name()));
        for (const Ref<ComicDefinition>& comic : Content::LoadAll<ComicDefinition>()) {
            std::vector<ALabel*> labels;
            Instantiate(comic->PageTemplate())->GetSceneObject().GetAllInTree(labels);
            for (const ALabel* label : labels) {
                EXPECT_LE(label->PreferredHeight(), label->Rectangle().LocalRect().height) << texts->Name() << ": " << label->Text();
                ++seen;
            }
        }
    }
    EXPECT_GT(seen, 10);
}

}  // namespace
