#include <gtest/gtest.h>

#include "engine/core/Error.h"
#include "engine/platform/LocalAdMediation.h"
#include "engine/platform/LocalAnalyticsSdk.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/game/KelmarGame.h"
#include "services/analytics/AnalyticsImplementations.h"
#include "services/analytics/EngagementTimeTracker.h"
#include "tests/support/AuthoredField.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::Analytics;
using Orvik::Core::AGame;
using enum AvailabilityState;

namespace {

class RecordingBackEnd : public AAnalyticsImplementation {  // records its calls as text
public:
    static void Describe(TypeBuilder<RecordingBackEnd>& type) { type.Base<AAnalyticsImplementation>(); }
    AvailabilityState Availability() const override { return State; }
    void SetAvailability(AvailabilityState state) {
        State = state;
        AvailabilityStateChangeSignal.Dispatch(state);
    }
    void LogEvent(const std::string& name, const AnalyticsParameters& parameters) override {
        Calls += name + std::to_string(parameters.size()) + " ";
        LastParameters = parameters;
    }
    void SetUserProperty(const std::string& name, const std::string& value) override { Calls += name + "=" + value + " "; }
    void SetCurrentScreen(const std::string& name, const std::string& kind) override { Calls += name + ":" + kind + " "; }
    AvailabilityState State = Uninitialized;
    std::string Calls;
    AnalyticsParameters LastParameters;
};

struct AnalyticsTest : testing::Test {
    AnalyticsTest() {
        RegisterType<RecordingBackEnd>();
        SceneObject::Make("Game").Add<Kelmar::KelmarGame>();
        SceneObject& object = SceneObject::Make("Analytics");
        object.SetActive(false);
        for (RecordingBackEnd*& backEnd : BackEnds) backEnd = &SceneObject::Make("BackEnd").Add<RecordingBackEnd>();
        AllBackEnds = &object.Add<MultiAnalyticsManager>();
        SetField(*AllBackEnds, "_Implementations", std::vector<Ref<AAnalyticsImplementation>>{BackEnds[0], BackEnds[1]});
        Manager = &object.Add<BaseAnalyticsManager>();
        Manager->SetImplementation(AllBackEnds);
        object.SetActive(true);
        Manager->StartRoutine(Manager->LoadingRoutine());
    }
    TestWorld World;
    RecordingBackEnd* BackEnds[2];
    MultiAnalyticsManager* AllBackEnds;
    BaseAnalyticsManager* Manager;
};

}  // namespace

TEST_F(AnalyticsTest, TheServiceIsAvailableAsSoonAsOneBackEndIsReady) {
    EXPECT_FALSE(AGame::Service<IAnalytics>());
    BackEnds[0]->SetAvailability(Failed);
    EXPECT_EQ(AllBackEnds->Availability(), Uninitialized) << "the other back-end may still become ready";
    EXPECT_FALSE(AGame::Service<IAnalytics>());
    BackEnds[1]->SetAvailability(Initialized);
    EXPECT_EQ(AGame::Service<IAnalytics>(), Manager);
    BackEnds[1]->SetAvailability(Failed);
    EXPECT_EQ(AllBackEnds->Availability(), Failed);
}

TEST_F(AnalyticsTest, EveryBackEndReceivesAllCalls) {
    Manager->LogEvent("jump", {{"height", 2.5}});
    Manager->SetUserProperty("cape", "red");
    Manager->SetCurrentScreen("Level", "Game");
    Manager->SetCurrentScreen("Level", "Game");  // ignored, because the screen has not changed
    Manager->SetCurrentScreen("Level", "Menu");
    EXPECT_EQ(BackEnds[0]->Calls, "jump1 cape=red Level:Game Level:Menu ");
    EXPECT_EQ(BackEnds[1]->Calls, BackEnds[0]->Calls);
}

TEST_F(AnalyticsTest, TheTimeInTheGameIsAParameterOnlyIfItIsMeasured) {
    struct FixedTimeTracker : Component, EngagementTracking::IEngagementTimeTracker {
        static void Describe(TypeBuilder<FixedTimeTracker>& type) { type.Base<Component>(); }
        bool IsUserEligibleForTracking() const override { return IsEligible; }
        std::optional<std::int64_t> TotalUserEngagement() const override { return 40; }
        std::int64_t TrackingStartTimestamp() const override { return 0; }
        std::int64_t GetCurrentTimestamp() const override { return 40; }
        bool IsEligible = false;
    };
    EXPECT_FALSE(Manager->ParamTimeInGame());
    RegisterType<FixedTimeTracker>();
    auto& tracker = SceneObject::Make("Tracker").Add<FixedTimeTracker>();
    AGame::RegisterService<EngagementTracking::IEngagementTimeTracker>(Value(&tracker));
    EXPECT_FALSE(Manager->ParamTimeInGame());
    tracker.IsEligible = true;
    EXPECT_EQ(Manager->ParamTimeInGame(), (AnalyticsParameter{"timeInGame", 40}));
}

TEST_F(AnalyticsTest, TheRevenueOfAnAdvertIsLoggedWithItsSource) {
    struct NamedMediation : LocalAdMediation {
        std::string Name() const override { return "agency"; }
    };
    AdMediation::Use(std::make_unique<NamedMediation>());
    BackEnds[0]->SetAvailability(Initialized);
    SceneObject::Make("Impressions").Add<Mediation::MediationImpressionsTracking>();
    AdMediation::Current().SignalImpressionSucceeded.Dispatch({"network", "unit", "full", 0.25});
    const AnalyticsParameters expected = {{"platform", "agency"}, {"source", "network"}, {"unit", "unit"},
                                          {"format", "full"},     {"currency", "USD"},   {"value", 0.25}};
    EXPECT_EQ(BackEnds[0]->LastParameters, expected);
}

TEST_F(AnalyticsTest, ExceptionsOfTheSdkAreLoggedAndDoNotReachTheCaller) {
    struct BrokenSdk : LocalAnalyticsSdk {
        void LogEvent(const std::string&, const AnalyticsParameters&) override { throw IoError("no line"); }
    };
    Engine::AnalyticsSdk::Use(std::make_unique<BrokenSdk>());
    auto& implementation = SceneObject::Make("Analytics").Add<Orvik::Analytics::AnalyticsSdk::AnalyticsSdkImplementation>();
    implementation.StartRoutine(implementation.Initialize());
    World.RunFor(0.1);
    implementation.LogEvent("jump");
    EXPECT_TRUE(World.HasLogged("no line"));
}
