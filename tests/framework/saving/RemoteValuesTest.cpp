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
        ThrowIfFailing(DependencyCheck);
        if (IsAvailable)
            LocalAnalyticsSdk::CheckDependencies(std::move(done));
        else
            done(false);
    }
    void Fetch(std::optional<TimeSpan> cacheExpiration, Callback<void(TaskResult)> done) override {
        ThrowIfFailing(Fetching);
        const auto onFetched = [this, done](TaskResult) { done(HasNetwork ? TaskResult::Completed : TaskResult::Failed); };
        LocalAnalyticsSdk::Fetch(cacheExpiration, onFetched);
    }
    void Activate(Callback<void(TaskResult)> done) override {
        ThrowIfFailing(Activation);
        LocalAnalyticsSdk::Activate([this, done](TaskResult) { done(ActivationResult); });
    }

    enum Step { NoStep, DependencyCheck, Fetching, Activation };
    bool IsAvailable = true, HasNetwork = true;
    TaskResult ActivationResult = TaskResult::Completed;
    Step FailingStep = NoStep;

private:
    void ThrowIfFailing(Step step) const {
        if (step == FailingStep) throw IoError("no connection");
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
    void RunFrames(int count) {
        for (int i = 0; i < count; ++i) {
            AnalyticsSdk::Current().Step();
            World.RunFrame();
        }
    }
    void Fetch() {
        RemoteConfigFetcher::Fetch();
        RunFrames(2);
    }
    static std::string ValueText(const std::string& id) { return RemoteConfigFetcher::GetValueImmediately(id).StringValue(); }

    TestWorld World;
    TestSdk* Sdk = nullptr;
};

TEST_F(RemoteValuesTest, CallbacksAreCalledWhenTheFetchHasEnded) {
    int calls = 0;
    float shadow = 0;
    RemoteConfigFetcher::DoWhenFetchFinished([] { throw FormatError("an error in another callback"); });
    EXPECT_FALSE(RemoteConfigFetcher::GetValue("shadow", [&](const RemoteDataValue& value) {
        ++calls;
        shadow = value.FloatValue();
    }));
    const auto getDefault = [] { return 7.0f; };
    RemoteConfigField<float> readBeforeFetch("shadow", getDefault), readAfterFetch("shadow", getDefault);
    EXPECT_EQ(readBeforeFetch.Value(), 7);
    RemoteConfigFetcher::Fetch();
    EXPECT_EQ(calls, 0);
    RunFrames(2);
    EXPECT_EQ(RemoteConfigFetcher::CurrentState(), FetchState::Successful);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(shadow, 0.25f);
    EXPECT_TRUE(RemoteConfigFetcher::GetValue("shadow", [&](const RemoteDataValue&) { ++calls; }));
    EXPECT_EQ(calls, 2);
    EXPECT_EQ(readBeforeFetch.Value(), 7) << "a field keeps the value that it returned first";
    EXPECT_EQ(readAfterFetch.Value(), 0.25f);
}

TEST_F(RemoteValuesTest, WithoutANetworkCallbacksReceiveTheDefaults) {
    Sdk->HasNetwork = false;
    std::string calls;
    RemoteConfigFetcher::DoWhenFetchFinished([&] { calls += "end "; });
    RemoteConfigFetcher::GetValue("shadow", [&](const RemoteDataValue& value) { calls += value.StringValue() + ' '; });
    RemoteConfigFetcher::GetValue("other", [&](const RemoteDataValue& value) { calls += value.HasValue() ? "some" : "none"; });
    Fetch();
    EXPECT_EQ(RemoteConfigFetcher::CurrentState(), FetchState::Failed);
    EXPECT_EQ(calls, "end 1 none");
}

TEST_F(RemoteValuesTest, BlankValuesAreIgnoredAndDefaultsAreUsedOnlyIfNothingWasFetched) {
    Fetch();
    const auto* data = Data::GlobalData::Get<RemoteConfigGlobalData>();
    EXPECT_EQ(ValueText("shadow"), "0.25");
    for (const char* absent : {"blank", "empty", "other", "speed"}) EXPECT_EQ(ValueText(absent), "") << absent;
    EXPECT_EQ(ValueText("speed_TEST"), "9");
    EXPECT_EQ(data->ValueOverrides().at("speed").StringValue(), "9") << "a later test value replaces an earlier one";
    EXPECT_EQ(data->ValueOverrides().count("gone"), 0u);

    Sdk->FixedValues.clear();
    Fetch();
    EXPECT_EQ(RemoteConfigFetcher::CurrentState(), FetchState::Successful);
    EXPECT_EQ(ValueText("shadow"), "1") << "the default from the content file";

    Sdk->FixedValues = {{"shadow", "0.5"}};
    Sdk->ActivationResult = TaskResult::Cancelled;
    Fetch();
    EXPECT_EQ(RemoteConfigFetcher::CurrentState(), FetchState::Failed);
    EXPECT_EQ(ValueText("shadow"), "1");
}

TEST(RemoteDataValueTest, ConvertsTextsToTheRequestedType) {
    for (const char* text : {"YES", "1", "true", "On"}) EXPECT_TRUE(RemoteDataValue(text).BooleanValue()) << text;
    for (const char* text : {"", "off", "N", "0"}) EXPECT_FALSE(RemoteDataValue(text).BooleanValue()) << text;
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
    for (const char* text : {"", "x", "1.5", "3000000000"}) EXPECT_THROW(RemoteDataValue(text).IntValue(), Error) << text;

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

TEST_F(RemoteValuesTest, ContentCanReferToAPartOfAValue) {
    RegisterType<Sources>();
    const Ref<Sources> sources = Content::Load<Sources>("Saving/RemoteSources");
    ASSERT_TRUE(sources);
    std::string results;
    const auto recordResult = [&](const std::vector<float>& list, RemoteUpdateResolveResult result) {
        results += std::to_string(list.size()) + (result == RemoteUpdateResolveResult::Success ? "+ " : "- ");
    };
    sources->Without.UpdateValue<std::vector<float>>(recordResult);
    EXPECT_EQ(results, "0- ") << "an updater without a remote ID fails without waiting for the fetch";
    sources->Good.UpdateValue<std::vector<float>>(recordResult);
    sources->WrongKind.UpdateValue<std::vector<float>>(recordResult);
    Fetch();
    EXPECT_EQ(results, "0- 2+ 0- ");
    EXPECT_TRUE(World.HasLogged("A remote value is not used: ")) << "a remote value of the wrong type must be reported";
}

TEST_F(RemoteValuesTest, TheStartupLoaderFetchesTheValuesAndDestroysItself) {
    SceneObject::Make("Game").Add<Core::DefaultGame>();
    struct Case {
        bool IsAvailable;
        TestSdk::Step FailingStep;
        FetchState ExpectedState;
    };
    using enum FetchState;
    const Case cases[] = {{false, TestSdk::NoStep, Initial},
                          {true, TestSdk::DependencyCheck, Initial},
                          {true, TestSdk::Fetching, Failed},
                          {true, TestSdk::Activation, Failed},
                          {true, TestSdk::NoStep, Successful}};
    for (const auto& [isAvailable, failingStep, expectedState] : cases) {
        Sdk->IsAvailable = isAvailable;
        Sdk->FailingStep = failingStep;
        const bool isFetching = expectedState != Initial;
        const Ref<SceneObject> loaderObject = Instantiate(Content::Load<SceneObject>("Saving/SdkLoader"));
        auto* loader = loaderObject->Get<External::SdkExtensions::SdkAppLoader>();
        loader->StartRoutine(loader->LoadingRoutine());
        EXPECT_EQ(loader->GetLoadingProgress(), isFetching ? 0 : 1);
        const RoutineHandle asyncLoading = loader->StartRoutine(loader->AsyncLoadingRoutine());
        RunFrames(8);
        EXPECT_FALSE(asyncLoading.IsRunning()) << failingStep;
        EXPECT_EQ(!loaderObject, isFetching) << "the loader destroys itself only if the service is available";
        EXPECT_EQ(RemoteConfigFetcher::CurrentState(), expectedState);
    }
}

TEST_F(RemoteValuesTest, ConditionsUseDefaultsUntilTheValuesAreFetched) {
    Sdk->FixedValues.emplace_back("any", R"({"$type":"CompoundCondition","operator":1,"conditions":[
        {"$type":"RemoteConfigIntCondition","activationRule":3,"activationVal":1,"remoteId":"speed_TEST"},
        {"$type":"RemoteConfigBoolCondition","remoteId":"nested","remoteKeyTree":["on"]}]})");
    Sdk->FixedValues.emplace_back("ring", R"({"$type":"RemoteConfigCondition","remoteId":"ring"})");
    struct Case {
        const char* Json;
        int BeforeFetch, AfterFetch;  // expected results: 0 is false, 1 is true, 2 is an exception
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
    for (const Case& test : cases) EXPECT_EQ(evaluate(test.Json), test.BeforeFetch) << test.Json;
    Fetch();
    for (const Case& test : cases) EXPECT_EQ(evaluate(test.Json), test.AfterFetch) << test.Json;
}

struct Asked : ICondition {  // a condition whose result the test controls
    static void Describe(TypeBuilder<Asked>& type) { type.Base<ICondition>(); }
    bool Evaluate() const override {
        ++EvaluationCount;
        if (Fails) throw FormatError("cannot be evaluated");
        return Result;
    }
    static inline int EvaluationCount = 0;
    static inline bool Result = true, Fails = false;
};
struct Switches : DataAsset {
    static void Describe(TypeBuilder<Switches>& type) {
        type.Base<DataAsset>().Field<&Switches::Evaluator>("Evaluator").Field<&Switches::Shared>("Shared");
    }
    ConditionEvaluator Evaluator;
    std::shared_ptr<ICondition> Shared;
};

TEST_F(RemoteValuesTest, AnEvaluatorChecksRegisteredConditionsFirstAndSurvivesErrors) {
    RegisterType<Asked>();
    RegisterType<Switches>();
    const Ref<Switches> switches = Content::Load<Switches>("Saving/Switches");
    ASSERT_TRUE(switches);
    EXPECT_FALSE(switches->Shared->Evaluate());
    EXPECT_TRUE(World.HasLogged("Condition missing!"));

    ConditionEvaluator& evaluator = switches->Evaluator;
    Asked::EvaluationCount = 0;
    EXPECT_TRUE(evaluator.Evaluate());
    const ConditionEvaluator::EvaluateCondition alwaysFalse([] { return false; });
    evaluator.RegisterCondition(alwaysFalse);
    EXPECT_FALSE(evaluator.Evaluate());
    EXPECT_EQ(Asked::EvaluationCount, 1);
    evaluator.UnregisterCondition(alwaysFalse);
    {
        struct ConditionOwner : RefTarget {
        } owner;
        evaluator.RegisterCondition({&owner, [] { return false; }});
    }
    EXPECT_TRUE(evaluator.Evaluate()) << "a condition is ignored after its owner was destroyed";
    Asked::Fails = true;
    EXPECT_TRUE(evaluator.Evaluate()) << "the default value";
    EXPECT_TRUE(World.HasLogged("Evaluation of condition failed, returning default value!"));
    Asked::Fails = false;
}

TEST_F(RemoteValuesTest, ComponentsActivateObjectsByConditions) {
    RegisterType<Asked>();
    Asked::Result = false;
    const Ref<SceneObject> instance = Instantiate(Content::Load<SceneObject>("Saving/Switched"));
    const auto isActive = [&](const char* name) {
        for (const Transform& child : instance->GetTransform().Children())
            if (child.Name() == name) return child.GetSceneObject().IsActive();
        return false;
    };
    EXPECT_FALSE(isActive("Awake"));
    EXPECT_FALSE(isActive("Disabler"));
    EXPECT_TRUE(isActive("Shown"));
    auto* onShowEnabler = instance->Get<Conditions::Utils::View::OnShowConditionEnabler>();
    onShowEnabler->OnShowView(nullptr);
    EXPECT_FALSE(isActive("Shown"));
    Asked::Result = true;
    onShowEnabler->OnHideView(nullptr);
    onShowEnabler->OnShowView(nullptr);
    EXPECT_TRUE(isActive("Shown"));
}

}  // namespace
