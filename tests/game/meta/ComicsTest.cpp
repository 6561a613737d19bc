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
        Page->RevealCompletedSignal.AddListener([this] { ++CompletedCount; });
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
    // Returns one character per panel: '0' is covered, '1' is visible, '?' is being revealed.
    std::string DescribePanels() const {
        std::string description;
        for (LinearComicCoverController* cover : Covers) {
            const float revealProgress = cover->PreviewState();
            if (revealProgress <= 0)
                description += '0';
            else if (revealProgress >= 1)
                description += '1';
            else
                description += '?';
        }
        return description;
    }

    TestWorld World;
    ComicPageController* Page;
    std::vector<LinearComicCoverController*> Covers;
    int CompletedCount = 0;
};

TEST_F(ComicPageTest, PanelsAreRevealedOneAfterAnother) {
    AddPanels(3);
    EXPECT_FLOAT_EQ(Page->GetStartTimeOfPanel(0), 0);
    EXPECT_FLOAT_EQ(Page->GetStartTimeOfPanel(2), 3.4f);
    Page->PlayRevealEffect();
    World.RunFor(0.1);
    EXPECT_EQ(DescribePanels(), "?00");
    World.RunFor(1.5);
    EXPECT_EQ(DescribePanels(), "100");
    World.RunFor(0.5);
    EXPECT_EQ(DescribePanels(), "110");
    EXPECT_TRUE(Page->IsPlaying());
    World.RunFor(1.6);
    EXPECT_EQ(DescribePanels(), "111");
    EXPECT_EQ(CompletedCount, 1) << "the page is complete as soon as the last panel is visible";
    EXPECT_FALSE(Page->IsPlaying());
}

TEST_F(ComicPageTest, ATapSkipsToTheNextPanel) {
    AddPanels(3);
    Page->PlayRevealEffect();
    World.RunFor(0.1);
    Page->SkipPanel();
    EXPECT_EQ(CompletedCount, 1);
    World.RunFrame();
    World.RunFrame();
    EXPECT_EQ(DescribePanels().substr(0, 1) + DescribePanels().substr(2), "10");
    World.RunFor(0.3);
    EXPECT_EQ(DescribePanels(), "110");
    Page->SkipPanel();
    World.RunFor(0.1);
    Page->SkipPanel();  // skips the last panel
    EXPECT_EQ(CompletedCount, 4);
    World.RunFor(0.1);
    EXPECT_EQ(CompletedCount, 5);
    EXPECT_EQ(DescribePanels(), "111");
    EXPECT_FALSE(Page->IsPlaying());

    Page->SetCovered(true);
    EXPECT_EQ(DescribePanels(), "000");
    Page->SkipPanel();  // starts the page, because it is not playing
    World.RunFor(0.3);
    EXPECT_EQ(DescribePanels(), "100");
    DestroyNow(&Page->GetSceneObject());
    EXPECT_EQ(CompletedCount, 6);
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(ComicPageTest, CoversRevealAPanelFromEdgeToEdge) {
    SceneObject& object = SceneObject::Make("Cover");
    object.GetTransform().SetLocalScale({2, -2, 1});
    auto& sprite = object.Add<SpriteRenderer>();
    const StrongRef<PixelTexture> texture = PixelTexture::Make(40, 30);
    constexpr Vec2 PivotInCorner{0, 0};
    constexpr float PixelsPerUnit = 10;  // with the scale of 2, the sprite has 8 × 6 units in the world
    const StrongRef<Sprite> panelSprite = Sprite::Make(texture, {0, 0, 40, 30}, PivotInCorner, PixelsPerUnit);
    sprite.SetSprite(panelSprite);
    // Returns the value of the shader property while the panel is covered and when it is visible.
    const auto propertyRange = [&](AComicCoverController& cover, std::string_view property) {
        std::pair<float, float> range;
        cover.SetSmoothness(0.5f);
        cover.SetPreviewState(0);
        range.first = sprite.Material()->Float(Shader::Property(property));
        cover.SetPreviewState(1);
        range.second = sprite.Material()->Float(Shader::Property(property));
        return range;
    };
    auto& linear = object.Add<LinearComicCoverController>();
    EXPECT_EQ(propertyRange(linear, "_Offset"), std::pair(-0.25f, 8.25f));
    linear.SetDirection(180);
    EXPECT_NEAR(propertyRange(linear, "_Offset").first, -8.25f, 1e-4f);
    auto& radial = object.Add<RadialComicCoverController>();
    EXPECT_EQ(propertyRange(radial, "_Radius"), std::pair(0.f, 5.25f));
    radial.SetCenter({0.5f, -0.5f});
    EXPECT_EQ(propertyRange(radial, "_Radius"), std::pair(0.f, 10.25f));
}

// ---- The comics manager and its window

class UnlockedFeature : public Kelmar::Entities::FeatureSystem::AFeatureDefinition {
public:
    static void Describe(TypeBuilder<UnlockedFeature>& type) { type.Base<AFeatureDefinition>(); }
    bool CheckCurrentState() const override { return true; }
};

class TestUnlockType : public ComicUnlockType {
public:
    static void Describe(TypeBuilder<TestUnlockType>& type) { type.Base<ComicUnlockType>(); }
    bool IsUnlocked() const override { return AreComicsUnlocked; }
    static inline bool AreComicsUnlocked = false;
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
    ComicsManager& CreateManager(int storyPages, int specialPages) {
        auto& manager = *Instantiate(Content::Load<SceneObject>("Managers/Comics"))->Get<ComicsManager>();
        for (int i = 0; i < storyPages + specialPages; ++i) {
            auto& page = Content::Make<ComicDefinition>();
            page.Invalidate("page" + std::to_string(i));
            SetField(page, "_PageTemplate", Content::Load<ComicDefinition>("Comics/Rooftops")->PageTemplate());
            SetField(page, "_UnlockType", std::shared_ptr<ComicUnlockType>(std::make_shared<TestUnlockType>()));
            Pages.push_back(&page);
        }
        using Comics = ComicsManager::Comics;
        SetField(manager, "_StoryComicPages", Comics(Pages.begin(), Pages.begin() + storyPages));
        SetField(manager, "_SpecialComicPages", Comics(Pages.begin() + storyPages, Pages.end()));
        SetField(manager, "_Feature", Ref<Kelmar::Entities::FeatureSystem::AFeatureDefinition>(&ComicsFeature));
        manager.StartRoutine(manager.LoadingRoutine());
        return manager;
    }
    void StartLevel(bool areComicsUnlocked) const {
        TestUnlockType::AreComicsUnlocked = areComicsUnlocked;
        Gameplay->SignalLevelInitialized.Dispatch();
    }
    ComicsWindowController& OpenWindow(Value context = {}) {
        SceneObject* window = Instantiate(Content::Load<SceneObject>("Windows/ComicsWindow"));
        auto& controller = *window->Get<ComicsWindowController>();
        static_cast<ModularWindowController&>(controller).PrepareToOpenWindow(context);
        World.RunFrame();
        return controller;
    }
    // Returns the labels of the page indicators, such as "0 [1] 2 - A ". The selected page is in brackets, '-' is a locked page.
    static std::string DescribePageIndicators(const ComicsWindowController& window) {
        std::vector<ComicPageTickController*> indicators;
        window.GetSceneObject().GetAllInTree(indicators, true);
        std::string description;
        for (const ComicPageTickController* indicator : indicators) {
            const std::string& state = indicator->Get<Orvik::StateControls::StateChange::AMultiStateBehaviour>()->CurrentState();
            std::vector<ALabel*> labels;
            indicator->GetSceneObject().GetAllInTree(labels, true);
            if (state == "Locked")
                description += "- ";
            else if (state == "Selected")
                description += "[" + labels[0]->Text() + "] ";
            else
                description += labels[0]->Text() + " ";
        }
        return description;
    }
    template <class T> static T& FindInWindow(const ComicsWindowController& window) {
        std::vector<T*> components;
        window.GetSceneObject().GetAllInTree(components, true);
        return *components.at(0);
    }
    std::string DescribeNewPages() const {  // one character per page, '1' for a new page
        std::string description;
        for (const auto& page : Pages) description += page->LinkedSaveData()->IsNew() ? '1' : '0';
        return description;
    }

    TemporaryDataFolder Folder;
    TestWorld World{TestWorld::Content::Shipped};
    Gameplay::GameplayManager* Gameplay;
    UnlockedFeature& ComicsFeature = Content::Make<UnlockedFeature>();
    std::vector<Ref<ComicDefinition>> Pages;
};

TEST_F(ComicsTest, PagesAreUnlockedWhenALevelIsInitialized) {
    ComicsManager& comics = CreateManager(28, 27);
    StartLevel(false);
    EXPECT_FALSE(ComicsFeature.IsNotificationActive());
    StartLevel(true);
    EXPECT_TRUE(ComicsFeature.IsNotificationActive());
    EXPECT_EQ(comics.AllUnlockedPages().size(), 55u);
    for (const auto& page : Pages) page->LinkedSaveData()->SetIsNew(false);
    EXPECT_FALSE(ComicsFeature.IsNotificationActive());
    StartLevel(true);
    EXPECT_FALSE(ComicsFeature.IsNotificationActive()) << "a page is new only when it is unlocked for the first time";

    const std::pair<int, const char*> labels[] = {{0, "0"}, {27, "27"}, {28, "A"}, {53, "Z"}, {54, ""}};
    for (const auto& [page, label] : labels) EXPECT_EQ(comics.GetComicIndexLabel(Pages[page]), label);
    EXPECT_EQ(comics.GetComicIndexLabel({}), "");
}

TEST_F(ComicsTest, AComicIsQueuedOnlyOnce) {
    ComicsManager& comics = CreateManager(1, 0);
    auto* sequencer = AGame::Service<Orvik::SequenceActions::ISequencer>();
    comics.ShowComic(Pages[0]);
    comics.ShowComic(Pages[0]);
    EXPECT_EQ(sequencer->GetTrackSequence("PopUps")->Actions().size(), 1u);
}

TEST_F(ComicsTest, EachRequestedPageHasItsOwnRenderer) {
    ComicsManager& comics = CreateManager(3, 0);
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

TEST_F(ComicsTest, TheWindowOpensAtTheFirstNewPage) {
    CreateManager(3, 2);
    StartLevel(true);
    Pages[0]->LinkedSaveData()->SetIsNew(false);
    ComicsWindowController& window = OpenWindow();
    EXPECT_EQ(DescribePageIndicators(window), "0 [1] 2 - A ");
    EXPECT_EQ(DescribeNewPages(), "00111");
    auto& pages = FindInWindow<ComicsScrollView>(window);
    ComicPageDisplay* display = nullptr;
    ASSERT_TRUE(pages.TryGetDisplayForPage(Pages[1], display));
    EXPECT_TRUE(display->CurrentPage()->IsPlaying() || World.RunUntil([&] { return display->CurrentPage()->IsPlaying(); }));

    const auto tapNext = [&] {
        std::vector<Button*> buttons;
        window.GetSceneObject().GetAllInTree(buttons, true);
        for (Button* button : buttons)
            if (button->Name() == "Next") button->SignalClicked().Dispatch();
        World.RunFor(0.5);
    };
    const auto isButtonVisible = [&](std::string_view name) {
        std::vector<Button*> buttons;
        window.GetSceneObject().GetAllInTree(buttons);
        return std::ranges::any_of(buttons, [&](const Button* button) { return button->Name() == name; });
    };
    tapNext();
    EXPECT_EQ(pages.CurrentPageIndex(), 1) << "a new page cannot be skipped";
    EXPECT_FALSE(isButtonVisible("Next"));
    World.RunFor(10);
    EXPECT_TRUE(isButtonVisible("Next"));
    tapNext();
    tapNext();
    EXPECT_EQ(DescribePageIndicators(window), "2 - [A] B - ");
    EXPECT_EQ(DescribeNewPages(), "00001");
    EXPECT_TRUE(isButtonVisible("Next"));
    EXPECT_TRUE(isButtonVisible("Previous"));
    tapNext();
    EXPECT_FALSE(isButtonVisible("Next")) << "this is the last page";
    EXPECT_EQ(World.ConsumeWarnings(), std::vector<std::string>());
}

TEST_F(ComicsTest, ARequestedPageStaysOpenUntilItIsTapped) {
    CreateManager(3, 0);
    StartLevel(true);
    for (const auto& page : Pages) page->LinkedSaveData()->SetIsNew(false);
    ComicsWindowController& window = OpenWindow(Value(std::make_shared<ComicsContext>(Pages[2], Ref<Items::Outfits::OutfitDefinition>())));
    auto& pages = FindInWindow<ComicsScrollView>(window);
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

TEST_F(ComicsTest, StoryEventsLendTheHeroAnOutfit) {
    using Items::Outfits::OutfitDefinition;
    const auto loadOutfit = [](const char* name) { return Content::Load<OutfitDefinition>(std::string("Outfits/") + name); };
    const Ref<ComicDefinition> courierComic = Content::Load<ComicDefinition>("Comics/Courier");
    courierComic->ExecuteStoryEvents();  // has no effect, because the items have not been loaded

    auto& outfits = *Instantiate(Content::Load<SceneObject>("Managers/Items"))->Get<Items::Outfits::OutfitItemsManager>();
    outfits.StartRoutine(outfits.LoadingRoutine());
    const auto* courier = Items::_Common::ItemsCache<Items::Outfits::OutfitItem>::Find(loadOutfit("Courier"));
    EXPECT_FALSE(courier->IsOwned());
    courierComic->ExecuteStoryEvents();
    EXPECT_TRUE(courier->IsOwned());
    EXPECT_EQ(outfits.ActiveItem(), loadOutfit("Courier"));
    Content::Load<ComicDefinition>("Comics/Hero")->ExecuteStoryEvents();
    EXPECT_FALSE(courier->IsOwned());
    EXPECT_EQ(outfits.ActiveItem(), loadOutfit("Kelmar"));
}

TEST_F(ComicsTest, AllTextsFitIntoTheirSpeechBubblesInEveryLanguage) {
    int textCount = 0;
    for (const Ref<LanguageTexts>& texts : Content::LoadAll<LanguageTexts>("Texts")) {
        ASSERT_TRUE(Localization::SetLanguage(texts->Name()));
        for (const Ref<ComicDefinition>& comic : Content::LoadAll<ComicDefinition>()) {
            std::vector<ALabel*> labels;
            Instantiate(comic->PageTemplate())->GetSceneObject().GetAllInTree(labels);
            for (const ALabel* label : labels) {
                EXPECT_LE(label->PreferredHeight(), label->Rectangle().LocalRect().height) << texts->Name() << ": " << label->Text();
                ++textCount;
            }
        }
    }
    EXPECT_GT(textCount, 10);
}

}  // namespace
