#include <gtest/gtest.h>

#include <algorithm>

#include "engine/core/Text.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Label.h"
#include "framework/rewards/model/Reward.h"
#include "framework/sequencing/quests/QuestCategory.h"
#include "framework/sequencing/quests/QuestDefinition.h"
#include "framework/sequencing/quests/QuestDisplay.h"
#include "framework/sequencing/quests/QuestManager.h"
#include "framework/ui/states/MultiStateBehaviour.h"
#include "framework/ui/widgets/AnchoredProgressBarFill.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik;
using namespace Orvik::QuestSystem;

namespace {

DateTime Clock;
Signal<> Shots;

class TestTimerManager : public Timer::LocalTimerManager {
public:
    static void Describe(TypeBuilder<TestTimerManager>& type) { type.Base<LocalTimerManager>(); }
    DateTime GetCurrentLocalDateTime() const override { return Clock; }
};

class ShootQuest : public AQuestInstanceOf<QuestSystem::Data::PrimitiveQuestSaveData<int>> {
public:
    static void Describe(TypeBuilder<ShootQuest>& type) {
        type.Base<AQuestInstanceOf>().JsonName("testShoot").Json<&ShootQuest::_shots>("cnt");
    }
    ShootQuest() = default;
    ShootQuest(int shots, AQuestDefinition& definition)
        : AQuestInstanceOf(&definition, std::make_shared<Rewards::EmptyRewardInstance>()), _shots(shots) {}
    bool IsCompleted() const override { return SaveData().CurrentValue >= _shots; }
    float CurrentProgress() const override { return static_cast<float>(SaveData().CurrentValue) / static_cast<float>(_shots); }
    std::string GetProgressText() const override { return Text::Format("{0}/{1}", {SaveData().CurrentValue, _shots}); }
    void RegisterListeners() override { Shots.AddListener({this, &ShootQuest::OnShot}); }
    void UnRegisterListeners() override { Shots.RemoveListener({this, &ShootQuest::OnShot}); }

private:
    void OnShot() {
        ++SaveData().CurrentValue;
        InvokeStateUpdated();
        SetDirty();
    }
    int _shots = 0;
};
class ShootDefinition : public AQuestDefinition {
public:
    static void Describe(TypeBuilder<ShootDefinition>& type) { type.Base<AQuestDefinition>().Field<&ShootDefinition::_Shots>("_Shots"); }
    LocalizedString TitleLocalized() const override { return {"Shoot {[Count]}!"}; }
    QuestPtr CreateInstance() override { return _Shots > 0 ? std::make_shared<ShootQuest>(_Shots, *this) : nullptr; }
    void PopulateLocalizeParams(LocalizeParams& params) const override { params["Count"] = std::to_string(_Shots); }

private:
    int _Shots = 0;
};
class ShootDisplay : public QuestSystem::View::AQuestDisplayController {
public:
    static void Describe(TypeBuilder<ShootDisplay>& type) { type.Base<AQuestDisplayController>(); }
};

struct QuestTest : testing::Test {
    QuestTest() {
        Clock = DateTime::Of(2026, 3, 1, 17, 45);
        RegisterType<ShootQuest>();
        RegisterType<ShootDefinition>();
        RegisterType<ShootDisplay>();
        StartGame();
    }
    void StartGame(bool startsTimers = true) {  // ends the previous game, if there is one
        World = nullptr;
        World = std::make_unique<TestWorld>();
        SceneObject::Make("Game").Add<Core::DefaultGame>();
        Content::Load<QuestSystem::Data::QuestDefinitionsTranslator>("Tasks/Definitions")->OnRegisteredInGlobalData();
        Daily = Content::Load<AQuestCategoryDefinition>("Tasks/Daily");
        Chest = Content::Load<AQuestCategoryDefinition>("Tasks/Chest");
        Manager = Instantiate(Content::Load<QuestManager>("Tasks/Manager"));
        Manager->StartRoutine(Manager->LoadingRoutine());
        if (startsTimers) StartTimers();
    }
    void StartTimers() {
        Timers = &SceneObject::Make("Timers").Add<TestTimerManager>();
        World->RunFrame();
    }
    void AdvanceClock(TimeSpan time) {
        Clock = Clock + time;
        World->RunFor(0.5);
    }
    static std::string ProgressTexts(const QuestList& quests) {  // e.g. "1/1 1/2 "
        std::string text;
        for (const QuestPtr& quest : quests) text += quest->GetProgressText() + " ";
        return text;
    }

    TemporaryDataFolder Folder;
    std::unique_ptr<TestWorld> World;
    Ref<QuestManager> Manager;
    Ref<TestTimerManager> Timers;
    Ref<AQuestCategoryDefinition> Daily, Chest;
};

constexpr std::int64_t Minute = 60 * Timer::TicksPerSecond, Day = 24 * 60 * Minute;

}  // namespace

TEST_F(QuestTest, AQuestCountsUntilItIsCompletedAndIsClaimedOnce) {
    const QuestPtr quest = Chest->GetCurrentQuests()[1];
    std::string log;
    quest->StateUpdatedSignal.AddListener([&] { log += "u"; });
    quest->CompletedSignal.AddListener([&] { log += "c"; });
    quest->RewardClaimedSignal.AddListener([&] { log += "r"; });
    Manager->QuestCompletedSignal.AddListener([&](AQuestInstance& completedQuest) {
        if (&completedQuest == quest.get()) log += "C";
    });
    Manager->QuestRewardClaimedSignal.AddListener([&](AQuestInstance& claimedQuest) {
        if (&claimedQuest == quest.get()) log += "R";
    });
    quest->SetIsNew(false);

    Shots.Dispatch();
    EXPECT_FALSE(quest->IsNew());
    Shots.Dispatch();
    EXPECT_TRUE(quest->IsNew()) << "a quest must become new again when its reward can be claimed";
    EXPECT_TRUE(Manager->HasAnyClaimableRewards());
    Shots.Dispatch();
    EXPECT_EQ(log, "uuCc");
    EXPECT_EQ(quest->GetProgressText(), "2/2") << "a completed quest must not count any more";

    quest->OnRewardClaimed();
    EXPECT_EQ(log, "uuCcRru");
    EXPECT_TRUE(quest->IsClaimed());
    EXPECT_FALSE(quest->IsClaimable());
    EXPECT_FALSE(quest->IsNew());
}

TEST_F(QuestTest, QuestsAreRestoredInTheNextGame) {
    Shots.Dispatch();
    Chest->GetCurrentQuests()[0]->OnRewardClaimed();
    Chest->GetCurrentQuests()[2]->SetReward(nullptr);
    World->RunFrame();
    const std::string daily = ProgressTexts(Daily->GetCurrentQuests());

    StartGame();
    EXPECT_EQ(ProgressTexts(Chest->GetCurrentQuests()), "1/1 1/2 1/3 ");
    EXPECT_EQ(ProgressTexts(Daily->GetCurrentQuests()), daily);
    EXPECT_TRUE(Chest->GetCurrentQuests()[0]->IsClaimed());
    EXPECT_EQ(Chest->GetCurrentQuests()[1]->Definition()->SaveID(), "shoot2");
    Shots.Dispatch();
    EXPECT_EQ(ProgressTexts(Chest->GetCurrentQuests()), "1/1 2/2 2/3 ");
    Chest->GetCurrentQuests()[2]->SetClaimed();
    EXPECT_TRUE(Chest->GetCurrentQuests()[2]->IsClaimed()) << "a quest must be claimable even if its reward no longer exists";
    EXPECT_TRUE(World->ConsumeWarnings().empty());
}

TEST_F(QuestTest, AQuestIsNotClaimableAgainIfAListenerThrows) {
    Shots.Dispatch();
    World->RunFrame();
    Manager->QuestRewardClaimedSignal.AddListener([](AQuestInstance&) { throw Error("error in a listener"); });
    Chest->GetCurrentQuests()[0]->OnRewardClaimed();
    World->RunFrame();
    StartGame();
    EXPECT_FALSE(Chest->GetCurrentQuests()[0]->IsClaimable());
}

TEST_F(QuestTest, QuestsAreGeneratedAgainIfTheirFileIsMissing) {
    World = nullptr;
    Saving::ADataStorage::DeleteSaveFile("quests", "dat");
    Clock = Clock + TimeSpan{60 * Minute};
    StartGame();
    EXPECT_EQ(Daily->GetCurrentQuests().size(), 3u);
    EXPECT_EQ(Timers->GetRemainingTicks("daily"), 5 * 60 * Minute + 15 * Minute) << "the timer must still end at midnight";
    Shots.Dispatch();
    EXPECT_TRUE(Manager->HasAnyClaimableRewards()) << "the new quests must count";
}

TEST_F(QuestTest, AQuestStaysUsableIfItsDefinitionWasRemoved) {
    const auto loadQuest = [](const std::string& definitionId) {
        const std::string text = R"([{"$type":"testShoot","def":")" + definitionId + R"(","cnt":4,"saveData":{"val":1}}])";
        return Saving::JsonDataStorageUtils::Deserialize<QuestList>(text).at(0);
    };
    EXPECT_EQ(loadQuest("shoot1")->Definition(), Content::Load<AQuestDefinition>("Tasks/Shoot1").Get());
    const QuestPtr questWithoutDefinition = loadQuest("shoot9");
    EXPECT_EQ(questWithoutDefinition->GetProgressText(), "1/4");
    EXPECT_NE(Saving::JsonDataStorageUtils::Serialize(*questWithoutDefinition).find(R"("def":"shoot9")"), std::string::npos);
}

TEST_F(QuestTest, QuestsAreGeneratedOnceTheTimersAreAvailable) {
    World = nullptr;
    for (const char* file : {"quests", "casy"}) Saving::ADataStorage::DeleteSaveFile(file, "dat");
    StartGame(false);
    World->RunFor(0.5);
    EXPECT_TRUE(Saving::ADataStorage::Exists("quests", "dat"));
    EXPECT_FALSE(Core::AGame::Service<QuestManager>());
    EXPECT_TRUE(Daily->GetCurrentQuests().empty());
    EXPECT_THROW(Manager->ResetAllCategories(), InvalidOperationError);
    StartTimers();
    EXPECT_EQ(Core::AGame::Service<QuestManager>(), Manager.Get());
    EXPECT_EQ(Daily->GetCurrentQuests().size(), 3u);
}

TEST_F(QuestTest, CategoriesAreResetWhenTheirTimerExpires) {
    EXPECT_EQ(Timers->GetRemainingTicks("daily"), 6 * 60 * Minute + 15 * Minute);
    EXPECT_EQ(Timers->GetRemainingTicks("chest"), 10 * Minute) << "the first period has its own duration";
    int resets = 0;
    Daily->QuestsResetSignal.AddListener([&] { ++resets; });
    Chest->QuestsResetSignal.AddListener([&] { ++resets; });

    AdvanceClock({10 * Minute});
    EXPECT_EQ(Timers->GetRemainingTicks("chest"), 2 * Day);
    EXPECT_EQ(resets, 1);
    AdvanceClock({6 * 60 * Minute + 5 * Minute});
    EXPECT_EQ(Timers->GetRemainingTicks("daily"), Day) << "the daily quests are reset at midnight";
    EXPECT_EQ(resets, 2);

    Clock = Clock + TimeSpan{Day + 60 * Minute};  // while the game is closed
    StartGame();
    EXPECT_EQ(Timers->GetRemainingTicks("daily"), Day - 60 * Minute);
    EXPECT_EQ(Daily->GetArchivedQuests().size(), 6u);
    Daily->ResetQuests();
    EXPECT_EQ(Daily->GetArchivedQuests().size(), 12u) << "an early reset ends the timer, which causes a second reset";
}

TEST_F(QuestTest, AResetKeepsQuestsWithUnclaimedRewards) {
    Shots.Dispatch();
    const QuestList& dailyQuests = Daily->GetCurrentQuests();
    const auto found = std::ranges::find_if(dailyQuests, [](const QuestPtr& quest) { return quest->IsClaimable(); });
    ASSERT_NE(found, dailyQuests.end());
    const QuestPtr claimableQuest = *found;
    AdvanceClock({6 * 60 * Minute + 15 * Minute});
    EXPECT_EQ(Daily->GetCurrentQuests().size(), 4u);
    EXPECT_EQ(Daily->GetCurrentQuests()[0], claimableQuest);
    EXPECT_EQ(ProgressTexts(Chest->GetArchivedQuests()), "1/3 1/2 1/1 ")
        << "all quests of this category must be archived, the last one first";

    Shots.Dispatch();
    EXPECT_EQ(ProgressTexts(Chest->GetArchivedQuests()), "1/3 1/2 1/1 ") << "archived quests must not count any more";

    int updates = 0;
    Manager->StateUpdatedSignal.AddListener([&] { ++updates; });
    Manager->ClearCurrentQuests();
    EXPECT_EQ(updates, 1);
    EXPECT_TRUE(Daily->GetCurrentQuests().empty());
    EXPECT_FALSE(Manager->HasAnyNewQuests());
}

TEST_F(QuestTest, RandomQuestsRepeatOnlyAfterAllHaveBeenUsed) {
    const auto generate = [](int amount, const std::vector<std::string>& names) {
        IQuestGenerateStrategy::Definitions definitions;
        for (const std::string& name : names) definitions.push_back(Content::Load<AQuestDefinition>("Tasks/" + name));
        RandomQuestGenerateStrategy strategy;
        SetField(strategy, "_GenerateAmount", amount);
        return strategy.GenerateQuests(definitions);
    };
    const QuestList quests = generate(5, {"Shoot1", "Never", "Shoot2"});
    ASSERT_EQ(quests.size(), 5u);
    EXPECT_NE(quests[0]->Definition(), quests[1]->Definition());
    EXPECT_NE(quests[2]->Definition(), quests[3]->Definition());
    EXPECT_TRUE(generate(2, {"Never"}).empty());
    EXPECT_TRUE(generate(2, {}).empty());
}

TEST_F(QuestTest, ADisplayFollowsTheStateOfItsQuest) {
    const Ref<ShootDisplay> display = Instantiate(Content::Load<ShootDisplay>("Tasks/Row"));
    const QuestList quests = Chest->GetCurrentQuests();
    enum ChildIndex { Title, Percent, Progress, Bar };
    const auto child = [&](int index) -> SceneObject& { return display->GetTransform().Child(index).GetSceneObject(); };
    const auto text = [&](int index) { return child(index).Get<RichTextLabel>()->Text(); };
    const auto& state = *display->Get<StateControls::StateChange::AMultiStateBehaviour>();
    display->Initialize(quests[0]);
    display->Initialize(quests[1]);
    display->Initialize(nullptr);
    EXPECT_FALSE(quests[1]->IsNew());
    EXPECT_EQ(text(Title), "Shoot 2!");
    EXPECT_EQ(state.CurrentState(), "InProgress");

    Shots.Dispatch();  // also completes the first quest, which the display must no longer observe
    EXPECT_EQ(text(Percent) + text(Progress), "50%1/2");
    EXPECT_EQ(child(Bar).Get<CustomUI::Progress::AnchoredProgressBarFill>()->FillAmount(), 0.5f);
    Shots.Dispatch();
    EXPECT_EQ(state.CurrentState(), "Claimable");
    quests[1]->OnRewardClaimed();
    EXPECT_EQ(state.CurrentState(), "Claimed");
    DestroyNow(&display->GetSceneObject());
    quests[1]->InvokeStateUpdated();
}
