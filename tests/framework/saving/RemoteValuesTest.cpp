#include <gtest/gtest.h>

#include "engine/core/Error.h"
#include "engine/platform/LocalAnalyticsSdk.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Transform.h"
#include "framework/core/AGame.h"
#include "framework/core/GlobalData.h"
#include "framework/saving/conditions/ConditionComponents.h"
#include "framework/saving/conditions/RemoteConditions.h"
#include "framework/saving/remote/RemoteDataValueUpdater.h"
#include "framework/saving/remote/SdkAppLoader.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik;
using namespace Orvik::RemoteData;
using Conditions::ConditionEvaluator;
using Conditions::ICondition;

namespace {

class TestSdk : public LocalAnalyticsSdk {
public:
    void CheckDependencies(Callback<void(bool)> done) override {
        FailAt(1);
        if (IsThere)
            LocalAnalyticsSdk::CheckDependencies(std::move(done));
        else
            done(false);
    }
    void Fetch(std::optional<TimeSpan> cacheExpiration, Callback<void(TaskResult)> done) override {
        FailAt(2);
        LocalAnalyticsSdk::Fetch(cacheExpiration,
                                 [this, done](TaskResult) { done(HasNetwork ? TaskResult::Completed : TaskResult::Failed); });
    }
    void Activate(Callback<void(TaskResult)> done) override {
        FailAt(3);
        LocalAnalyticsSdk::Activate([this, done](TaskResult) { done(End); });
    }
    bool IsThere = true, HasNetwork = true;
    TaskResult End = TaskResult::Completed;
    int BrokenStep = 0;

private:
    void FailAt(int step) const {
        if (step == BrokenStep) throw IoError("no line");
    }
};

struct RemoteValuesTest : testing::Test {
    RemoteValuesTest() {
        auto sdk = std::make_unique<TestSdk>();
        Sdk = sdk.get();
        Sdk->FetchSeconds = 0;
        Sdk->RemoteValuesPath.clear();
        AnalyticsSdk::Use(std::move(sdk));
        Sdk->FixedValues = {{"shadow", "0.25"},
                            {"blank", "  "},
                            {"empty", ""},
                            {"nested", R"({"M":{"a":[1,2.5]},"on":"yes","day":"9000-01-02T00:00:00Z"})"},
                            {"broken", "{"},
                            {"speed_TEST", "9"},
                            {"debug_overrides", R"({"speed":1,"jump":{"h":2},"gone":""})"}};
        Data::GlobalData::RegisterData<RemoteConfigGlobalData>(Content::Load<RemoteConfigGlobalData>("Saving/RemoteValues"));
    }
    void Frames(int count) {
        for (int i = 0; i < count; ++i) {
            AnalyticsSdk::Current().Step();
            World.RunFrame();
        }
    }
    void Fetch() {
        RemoteConfigFetcher::Fetch();
        Frames(2);
    }
    static std::string TextOf(const std::string& id) { return RemoteConfigFetcher::GetValueImmediately(id).StringValue(); }

    TestWorld World;
    TestSdk* Sdk = nullptr;
};

TEST_F(RemoteValuesTest, WhoWaitsIsCalledOnceTheFetchHasEnded) {
    int calls = 0;
    float shadow = 0;
    RemoteConfigFetcher::DoWhenFetchFinished([] { throw FormatError("a bad neighbour"); });
    EXPECT_FALSE(RemoteConfigFetcher::GetValue("shadow", [&](const RemoteDataValue& value) { ++calls, shadow = value.FloatValue(); }));
    RemoteConfigField<float> early("shadow", [] { return 7.0f; }), late("shadow", [] { return 7.0f; });
    EXPECT_EQ(early.Value(), 7);
    RemoteConfigFetcher::Fetch();
    EXPECT_EQ(calls, 0);
    Frames(2);
    EXPECT_EQ(RemoteConfigFetcher::CurrentState(), FetchState::Successful);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(shadow, 0.25f);
    EXPECT_TRUE(RemoteConfigFetcher::GetValue("shadow", [&](const RemoteDataValue&) { ++calls; }));
    EXPECT_EQ(calls, 2);
    EXPECT_EQ(early.Value(), 7) << "a field keeps what it read first";
    EXPECT_EQ(late.Value(), 0.25f);
}

TEST_F(RemoteValuesTest, WithoutANetworkTheDefaultsHoldAndWhoWaitsIsCalled) {
    Sdk->HasNetwork = false;
    std::string heard;
    RemoteConfigFetcher::DoWhenFetchFinished([&] { heard += "end "; });
    RemoteConfigFetcher::GetValue("shadow", [&](const RemoteDataValue& value) { heard += value.StringValue() + ' '; });
    RemoteConfigFetcher::GetValue("other", [&](const RemoteDataValue& value) { heard += value.HasValue() ? "some" : "none"; });
    Fetch();
    EXPECT_EQ(RemoteConfigFetcher::CurrentState(), FetchState::Failed);
    EXPECT_EQ(heard, "end 1 none");
}

TEST_F(RemoteValuesTest, KeepsWhatHasTextAndDefaultsOnlyWhenNothingCame) {
    Fetch();
    const auto* data = Data::GlobalData::Get<RemoteConfigGlobalData>();
    EXPECT_EQ(TextOf("shadow"), "0.25");
    for (const char* absent : {"blank", "empty", "other", "speed"}) EXPECT_EQ(TextOf(absent), "") << absent;
    EXPECT_EQ(TextOf("speed_TEST"), "9");
    EXPECT_EQ(data->ValueOverrides().at("speed").StringValue(), "9") << "a later test value replaces an earlier one";
    EXPECT_EQ(data->ValueOverrides().count("gone"), 0u);

    Sdk->FixedValues.clear();
    Fetch();
    EXPECT_EQ(RemoteConfigFetcher::CurrentState(), FetchState::Successful);
    EXPECT_EQ(TextOf("shadow"), "1") << "the authored default";
    Sdk->FixedValues = {{"shadow", "0.5"}};
    Sdk->End = TaskResult::Cancelled;
    Fetch();
    EXPECT_EQ(RemoteConfigFetcher::CurrentState(), FetchState::Failed);
    EXPECT_EQ(TextOf("shadow"), "1");
}

TEST(RemoteDataValueTest, ReadsTextsByKind) {
    for (const char* yes : {"YES", "1", "true", "On"}) EXPECT_TRUE(RemoteDataValue(yes).BooleanValue()) << yes;
    for (const char* no : {"", "off", "N", "0"}) EXPECT_FALSE(RemoteDataValue(no).BooleanValue()) << no;
    try {
        RemoteDataValue("2").BooleanValue();
        FAIL();
    } catch (const FormatError& error) {
        EXPECT_STREQ(error.what(), "ConfigValue '2' is not a boolean value");
    }
    EXPECT_EQ(RemoteDataValue(" (1,234) ").IntValue(), -1234);
    EXPECT_EQ(RemoteDataValue("1.2e3").IntValue(), 1200);
    EXPECT_EQ(RemoteDataValue("9007199254740993").LongValue(), 9007199254740993);
    EXPECT_EQ(RemoteDataValue("\u00a42.5").DoubleValue(), 2.5);
    for (const char* wrong : {"", "x", "1.5", "3000000000"}) EXPECT_THROW(RemoteDataValue(wrong).IntValue(), Error) << wrong;

    const RemoteDataValue nested(R"({"M":{"a":[1,2.5],"t":"x"}})");
    RemoteDataValue child;
    EXPECT_TRUE(nested.TryGetChildValue("M.a", child));
    EXPECT_EQ(child.Vector2Value(), Vec2(1, 2.5f));
    EXPECT_EQ(child.TypedValue<std::vector<float>>().size(), 2u);
    EXPECT_TRUE(nested.TryGetChildValue(std::vector<std::string>{"M", "a[1]"}, child));
    EXPECT_EQ(child.FloatValue(), 2.5f);
    EXPECT_TRUE(nested.TryGetChildValue(" ", child));
    EXPECT_EQ(child.StringValue(), nested.StringValue());
    EXPECT_FALSE(nested.TryGetChildValue("M.b", child));
    EXPECT_FALSE(child.HasValue());
    EXPECT_FALSE(RemoteDataValue("5").TryGetChildValue("M", child));
    int number = 3;
    EXPECT_FALSE(nested.TryGetTypedValue(number));
    EXPECT_EQ(number, 0);
}

class TestUpdater : public RemoteConfig::RemoteConfigValueUpdater {
public:
    static void Describe(TypeBuilder<TestUpdater>& type) { type.Base<RemoteConfigValueUpdater>(); }
};
struct Sources : DataAsset {
    static void Describe(TypeBuilder<Sources>& type) {
        type.Base<DataAsset>().Field<&Sources::Good>("Good").Field<&Sources::Without>("Without").Field<&Sources::WrongKind>("WrongKind");
    }
    TestUpdater Good, Without, WrongKind;
};

TEST_F(RemoteValuesTest, AuthoredDataNamesAPartOfAValue) {
    RegisterType<Sources>();
    const Ref<Sources> sources = Content::Load<Sources>("Saving/RemoteSources");
    ASSERT_TRUE(sources);
    std::string answers;
    const auto note = [&](const std::vector<float>& list, RemoteUpdateResolveResult result) {
        answers += std::to_string(list.size()) + (result == RemoteUpdateResolveResult::Success ? "+ " : "- ");
    };
    sources->Without.UpdateValue<std::vector<float>>(note);
    EXPECT_EQ(answers, "0- ") << "needs no fetch to fail";
    sources->Good.UpdateValue<std::vector<float>>(note);
    sources->WrongKind.UpdateValue<std::vector<float>>(note);
    Fetch();
    EXPECT_EQ(answers, "0- 2+ 0- ");
    EXPECT_TRUE(World.HasLogged("A remote value is not used: ")) << "whoever set it has to learn of it";
}

TEST_F(RemoteValuesTest, StartUpFetchesAndItsLoaderGoes) {
    SceneObject::Make("Game").Add<Core::DefaultGame>();
    struct Case {
        bool IsThere;
        int BrokenStep;
        FetchState End;
    };
    using enum FetchState;
    for (const auto& [isThere, brokenStep, end] :
         {Case{false, 0, Initial}, Case{true, 1, Initial}, Case{true, 2, Failed}, Case{true, 3, Failed}, Case{true, 0, Successful}}) {
        Sdk->IsThere = isThere;
        Sdk->BrokenStep = brokenStep;
        const bool isFetching = end != Initial;
        const Ref<SceneObject> made = Instantiate(Content::Load<SceneObject>("Saving/SdkLoader"));
        auto* loader = made->Get<External::SdkExtensions::SdkAppLoader>();
        loader->StartRoutine(loader->LoadingRoutine());
        EXPECT_EQ(loader->GetLoadingProgress(), isFetching ? 0 : 1);
        const RoutineHandle tail = loader->StartRoutine(loader->AsyncLoadingRoutine());
        Frames(8);
        EXPECT_FALSE(tail.IsRunning()) << brokenStep;
        EXPECT_EQ(!made, isFetching) << "without the service it stays without effect";
        EXPECT_EQ(RemoteConfigFetcher::CurrentState(), end);
    }
}

TEST_F(RemoteValuesTest, ConditionsGoByTheirDefaultsUntilTheValuesCome) {
    Sdk->FixedValues.emplace_back("any", R"({"$type":"CompoundCondition","operator":1,"conditions":[
        {"$type":"RemoteConfigIntCondition","activationRule":3,"activationVal":1,"remoteId":"speed_TEST"},
        {"$type":"RemoteConfigBoolCondition","remoteId":"nested","remoteKeyTree":["on"]}]})");
    Sdk->FixedValues.emplace_back("ring", R"({"$type":"RemoteConfigCondition","remoteId":"ring"})");
    struct Case {
        const char* Json;
        int Before, After;  // 2: an error
    };
    const Case cases[] = {
        {R"({"$type":"CompoundCondition"})", 1, 1},
        {R"({"$type":"CompoundCondition","operator":"Any"})", 0, 0},
        {R"({"$type":"CompoundCondition","operator":7})", 1, 1},
        {R"({"$type":"RemoteConfigBoolCondition","activationRule":1,"remoteId":"none","defaultValue":true})", 0, 0},
        {R"({"$type":"RemoteConfigBoolCondition","remoteId":"nested","remoteKeyTree":["on"]})", 0, 1},
        {R"({"$type":"RemoteConfigBoolCondition","remoteId":"shadow"})", 0, 2},
        {R"({"$type":"RemoteConfigIntCondition","activationRule":4,"activationVal":5})", 0, 0},
        {R"({"$type":"RemoteConfigIntCondition","activationRule":1,"activationVal":8,"remoteId":"speed_TEST"})", 0, 1},
        {R"({"$type":"RemoteConfigIntCondition","activationRule":9,"remoteId":"speed_TEST"})", 2, 2},
        {R"({"$type":"ConstRemoteConfigDateTimeCondition","useCurrentTime":true,"remoteId":"nested","remoteKeyTree":["day"]})", 0, 1},
        {R"({"$type":"RemoteConfigCondition","remoteId":"any"})", 0, 1},
        {R"({"$type":"RemoteConfigCondition","activationRule":1,"remoteId":"any"})", 1, 0},
        {R"({"$type":"RemoteConfigCondition","remoteId":"broken"})", 0, 2},
        {R"({"$type":"RemoteConfigCondition","remoteId":"ring"})", 0, 2},
    };
    const auto evaluate = [](const char* json) {
        try {
            return int(Saving::JsonDataStorageUtils::Deserialize<std::shared_ptr<ICondition>>(json)->Evaluate());
        } catch (const Error&) {
            return 2;
        }
    };
    for (const Case& each : cases) EXPECT_EQ(evaluate(each.Json), each.Before) << each.Json;
    Fetch();
    for (const Case& each : cases) EXPECT_EQ(evaluate(each.Json), each.After) << each.Json;
}

struct Asked : ICondition {
    static void Describe(TypeBuilder<Asked>& type) { type.Base<ICondition>(); }
    bool Evaluate() const override {
        ++Count;
        if (Fails) throw FormatError("no answer");
        return Answer;
    }
    static inline int Count = 0;
    static inline bool Answer = true, Fails = false;
};
struct Switches : DataAsset {
    static void Describe(TypeBuilder<Switches>& type) {
        type.Base<DataAsset>().Field<&Switches::Evaluator>("Evaluator").Field<&Switches::Shared>("Shared");
    }
    ConditionEvaluator Evaluator;
    std::shared_ptr<ICondition> Shared;
};

TEST_F(RemoteValuesTest, AnEvaluatorAsksItsGuestsFirstAndSurvivesErrors) {
    RegisterType<Asked>();
    RegisterType<Switches>();
    const Ref<Switches> switches = Content::Load<Switches>("Saving/Switches");
    ASSERT_TRUE(switches);
    EXPECT_FALSE(switches->Shared->Evaluate());
    EXPECT_TRUE(World.HasLogged("Condition missing!"));

    ConditionEvaluator& evaluator = switches->Evaluator;
    Asked::Count = 0;
    EXPECT_TRUE(evaluator.Evaluate());
    const ConditionEvaluator::EvaluateCondition refusal([] { return false; });
    evaluator.RegisterCondition(refusal);
    EXPECT_FALSE(evaluator.Evaluate());
    EXPECT_EQ(Asked::Count, 1);
    evaluator.UnregisterCondition(refusal);
    {
        struct Guest : RefTarget {
        } gone;
        evaluator.RegisterCondition({&gone, [] { return false; }});
    }
    EXPECT_TRUE(evaluator.Evaluate()) << "a guest that is gone has no say";
    Asked::Fails = true;
    EXPECT_TRUE(evaluator.Evaluate()) << "the default";
    EXPECT_TRUE(World.HasLogged("Evaluation of condition failed, returning default value!"));
    Asked::Fails = false;
}

TEST_F(RemoteValuesTest, ComponentsSwitchObjectsByConditions) {
    RegisterType<Asked>();
    Asked::Answer = false;
    const Ref<SceneObject> made = Instantiate(Content::Load<SceneObject>("Saving/Switched"));
    const auto isActive = [&](const char* name) {
        for (const Transform& child : made->GetTransform().Children())
            if (child.Name() == name) return child.GetSceneObject().IsActive();
        return false;
    };
    EXPECT_FALSE(isActive("Awake"));
    EXPECT_FALSE(isActive("Disabler"));
    EXPECT_TRUE(isActive("Shown"));
    made->Get<Conditions::Utils::View::OnShowConditionEnabler>()->OnShowView(nullptr);
    EXPECT_FALSE(isActive("Shown"));
    Asked::Answer = true;
    made->Get<Conditions::Utils::View::OnShowConditionEnabler>()->OnHideView(nullptr);
    made->Get<Conditions::Utils::View::OnShowConditionEnabler>()->OnShowView(nullptr);
    EXPECT_TRUE(isActive("Shown"));
}

}  // namespace
