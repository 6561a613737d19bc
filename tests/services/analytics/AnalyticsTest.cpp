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

class Notebook : public AAnalyticsImplementation {  // a back-end that writes down what it gets
public:
    static void Describe(TypeBuilder<Notebook>& type) { type.Base<AAnalyticsImplementation>(); }
    AvailabilityState Availability() const override { return State; }
    void Become(AvailabilityState state) { AvailabilityStateChangeSignal.Dispatch(State = state); }
    void LogEvent(const std::string& name, const AnalyticsParameters& parameters) override {
        Text += name + std::to_string(parameters.size()) + " ";
        Last = parameters;
    }
    void SetUserProperty(const std::string& name, const std::string& value) override { Text += name + "=" + value + " "; }
    void SetCurrentScreen(const std::string& name, const std::string& kind) override { Text += name + ":" + kind + " "; }
    AvailabilityState State = Uninitialized;
    std::string Text;
    AnalyticsParameters Last;
};

struct AnalyticsTest : testing::Test {
    AnalyticsTest() {
        RegisterType<Notebook>();
        SceneObject::Make("Game").Add<Kelmar::KelmarGame>();
        SceneObject& object = SceneObject::Make("Analytics");
        object.SetActive(false);
        for (Notebook*& each : Books) each = &SceneObject::Make("Notebook").Add<Notebook>();
        Both = &object.Add<MultiAnalyticsManager>();
        SetField(*Both, "_Implementations", std::vector<Ref<AAnalyticsImplementation>>{Books[0], Books[1]});
        Manager = &object.Add<BaseAnalyticsManager>();
        Manager->SetImplementation(Both);
        object.SetActive(true);
        Manager->StartRoutine(Manager->LoadingRoutine());
    }
    TestWorld World;
    Notebook* Books[2];
    MultiAnalyticsManager* Both;
    BaseAnalyticsManager* Manager;
};

}  // namespace

TEST_F(AnalyticsTest, TheServiceIsThereOnceABackEndIs) {
    EXPECT_FALSE(AGame::Service<IAnalytics>());
    Books[0]->Become(Failed);
    EXPECT_EQ(Both->Availability(), Uninitialized) << "there is another one";
    EXPECT_FALSE(AGame::Service<IAnalytics>());
    Books[1]->Become(Initialized);
    EXPECT_EQ(AGame::Service<IAnalytics>(), Manager);
    Books[1]->Become(Failed);
    EXPECT_EQ(Both->Availability(), Failed);
}

TEST_F(AnalyticsTest, EveryBackEndGetsEverything) {
    Manager->LogEvent("jump", {{"height", 2.5}});
    Manager->SetUserProperty("cape", "red");
    Manager->SetCurrentScreen("Level", "Game");
    Manager->SetCurrentScreen("Level", "Game");
    Manager->SetCurrentScreen("Level", "Menu");
    EXPECT_EQ(Books[0]->Text, "jump1 cape=red Level:Game Level:Menu ");
    EXPECT_EQ(Books[1]->Text, Books[0]->Text);
}

TEST_F(AnalyticsTest, TheTimeInTheGameGoesAlongOnceItIsMeasured) {
    struct Clock : Component, EngagementTracking::IEngagementTimeTracker {
        static void Describe(TypeBuilder<Clock>& type) { type.Base<Component>(); }
        bool IsUserEligibleForTracking() const override { return IsEligible; }
        std::optional<std::int64_t> TotalUserEngagement() const override { return 40; }
        std::int64_t TrackingStartTimestamp() const override { return 0; }
        std::int64_t GetCurrentTimestamp() const override { return 40; }
        bool IsEligible = false;
    };
    EXPECT_FALSE(Manager->ParamTimeInGame());
    RegisterType<Clock>();
    auto& clock = SceneObject::Make("Clock").Add<Clock>();
    AGame::RegisterService<EngagementTracking::IEngagementTimeTracker>(Value(&clock));
    EXPECT_FALSE(Manager->ParamTimeInGame());
    clock.IsEligible = true;
    EXPECT_EQ(Manager->ParamTimeInGame(), (AnalyticsParameter{"timeInGame", 40}));
}

TEST_F(AnalyticsTest, WhatAnAdvertBringsInIsCountedForWhoeverBroughtIt) {
    struct Agency : LocalAdMediation {
        std::string Name() const override { return "agency"; }
    };
    AdMediation::Use(std::make_unique<Agency>());
    Books[0]->Become(Initialized);
    SceneObject::Make("Impressions").Add<Mediation::MediationImpressionsTracking>();
    AdMediation::Current().SignalImpressionSucceeded.Dispatch({"network", "unit", "full", 0.25});
    const AnalyticsParameters told = {{"platform", "agency"}, {"source", "network"}, {"unit", "unit"},
                                      {"format", "full"},     {"currency", "USD"},   {"value", 0.25}};
    EXPECT_EQ(Books[0]->Last, told);
}

TEST_F(AnalyticsTest, AnOutsidePartyThatFailsHoldsNobodyUp) {
    struct Broken : LocalAnalyticsSdk {
        void LogEvent(const std::string&, const AnalyticsParameters&) override { throw IoError("no line"); }
    };
    Engine::AnalyticsSdk::Use(std::make_unique<Broken>());
    auto& party = SceneObject::Make("Party").Add<Orvik::Analytics::AnalyticsSdk::AnalyticsSdkImplementation>();
    party.StartRoutine(party.Initialize());
    World.RunFor(0.1);
    party.LogEvent("jump");
    EXPECT_TRUE(World.HasLogged("no line"));
}
