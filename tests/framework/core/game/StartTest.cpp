#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <set>
#include <thread>

#include "BuildSettings.h"
#include "engine/content/Content.h"
#include "engine/core/Error.h"
#include "engine/platform/Files.h"
#include "engine/platform/Host.h"
#include "engine/platform/LocalAnalyticsSdk.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/EventAggregator.h"
#include "framework/core/GameLoaderOrdered.h"
#include "framework/core/LoadOrder.h"
#include "framework/core/Version.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/data/ObjectPools.h"
#include "framework/saving/DataStorage.h"
#include "framework/saving/game/AppDataSO.h"
#include "framework/saving/game/SaveData.h"
#include "framework/saving/remote/RemoteConfigFetcher.h"
#include "framework/view/screen/ScreenManager.h"
#include "framework/view/window/WindowManager.h"
#include "services/ads/Ads.h"
#include "services/consent/ConsentManager.h"
#include "tests/support/Consent.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik;
using Kelmar::KelmarGame;

namespace {

TEST(Start, OpensTheFirstScreen) {
    const TemporaryDataFolder saves;
    TestWorld world(TestWorld::Content::Shipped);
    Host host({.ProductName = "Tests", .Display = HostDisplay::None}, Loop::Step);
    GrantAllConsents();
    Loop::Start("Scenes/Start");

    EXPECT_EQ(Core::AGame::Service<Core::Events::EventAggregator>(), &KelmarGame::EventAggregator());
    EXPECT_EQ(Core::AGame::Service<Utils::ObjectPools>(), &KelmarGame::ObjectPools());
    EXPECT_FALSE(KelmarGame::ScreenMgr());
    std::string arrivals;
    Core::AGame::WhenService<View::Window::WindowManager>().Then([&](Ref<View::Window::WindowManager>) { arrivals += "windows "; });
    Core::AGame::WhenService<View::Screen::ScreenManager>().Then([&](Ref<View::Screen::ScreenManager>) { arrivals += "screens "; });

    std::vector<float> progress;
    Scenes::FindFirst<Core::AGameLoader>()->SignalOnProgressChanged().AddListener([&](float value) { progress.push_back(value); });
    const auto isOpen = [] {
        const auto* screens = KelmarGame::ScreenMgr();
        return screens && !screens->IsChanging() && screens->CurrentScreenID() == "Level";
    };
    for (int i = 0; i < 30'000 && !isOpen(); ++i) {  // at the clock's pace: the saves are read on a thread of their own
        host.Step(0.001);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    ASSERT_TRUE(isOpen()) << "the first screen never opened";
    for (int i = 0; i < 12; ++i) host.Step(1 / 60.0);

    EXPECT_EQ(arrivals, "windows screens ");
    EXPECT_EQ(KelmarGame::WindowMgr(), Core::AGame::Service<View::Window::WindowManager>());
    EXPECT_TRUE(std::is_sorted(progress.begin(), progress.end()));
    EXPECT_NEAR(progress.back(), 1, 1e-5);
    EXPECT_EQ(KelmarGame::Instance()->GameVersion()->Version().GetString(3, {}, {}), BuildSettings::Version) << "one build, one version";
    EXPECT_FALSE(Scenes::Find("Start")) << "the loading screen is gone";
    EXPECT_TRUE(Scenes::Find("Managers"));
    EXPECT_TRUE(Scenes::FindFirst<View::Screen::BaseScreenController>()->HasFocus());
    EXPECT_TRUE(RemoteData::RemoteConfigFetcher::IsFetchFinished());
    EXPECT_EQ(world.ConsumeWarnings(), std::vector<std::string>());
}

TEST(Start, NoManagerIsForgotten) {
    const TestWorld world(TestWorld::Content::Shipped);
    std::set<std::string> loaded;
    for (Core::LoadOrderSection& section : Content::Load<Core::LoadOrderDefinition>("Settings/LoadOrder")->LoadSections())
        for (const Core::LoadOrderItem& item : section.LoadList()) loaded.insert(item.Template()->Name());
    for (const Ref<SceneObject>& manager : Content::LoadAll<SceneObject>("Managers"))
        EXPECT_TRUE(loaded.contains(manager->Name())) << manager->Name();
}

class Witness : public LocalAnalyticsSdk {
public:
    explicit Witness(std::string& log) : _log(log) {}
    void Fetch(std::optional<TimeSpan> expiration, Callback<void(TaskResult)> done) override {
        _log += "fetch ";
        LocalAnalyticsSdk::Fetch(expiration, std::move(done));
    }
    void LogEvent(const std::string& name, const AnalyticsParameters&) override { _log += name + ' '; }
    void SetUserProperty(const std::string& name, const std::string&) override { _log += name + ' '; }

private:
    std::string& _log;
};

TEST(Start, NobodyIsContactedBeforeThePlayerAgrees) {
    const TemporaryDataFolder saves;
    std::string contacts;
    TestWorld world(TestWorld::Content::Shipped);
    Host host({.ProductName = "Tests", .Display = HostDisplay::None}, Loop::Step);
    AnalyticsSdk::Use(std::make_unique<Witness>(contacts));
    Loop::Start("Scenes/Start");
    const auto stepUntil = [&](const auto& isSo) {
        for (int i = 0; i < 10'000 && !isSo(); ++i) {
            host.Step(0.001);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return isSo();
    };
    using Consent::ConsentController;
    ASSERT_TRUE(stepUntil([] { return Scenes::FindFirst<ConsentController>() != nullptr; }));
    for (int i = 0; i < 100; ++i) host.Step(0.1);
    EXPECT_EQ(contacts, "");
    EXPECT_FALSE(Core::AGame::Service<Adverts::IAds>());

    Scenes::FindFirst<ConsentController>()->OnConsentResult(true);
    EXPECT_TRUE(stepUntil([] { return Consent::ConsentManager::PersonalizedAdsConsentDisplayed(); }));
    EXPECT_EQ(contacts, "");
}

// Damage that can still be read: every part of the game meets it on its own.
TEST(Start, HolesInTheSavesHinderNobody) {
    const TemporaryDataFolder saves;
    TestWorld world(TestWorld::Content::Shipped);
    const auto put = [](const char* file, std::string_view keyPiece, std::string_view text) {
        Files::WriteText(Saving::ADataStorage::GetFilePath(file, "dat"), Saving::Crypt(keyPiece).Encrypt(text));
    };
    put("worldProgress", BuildSettings::WorldProgressKeyPiece,
        R"({"main":{"lv":1,"w":{"LevelList":[null,{}],"WorldDefinition":"city"}},"vOcc":{"dealer":-1}})");
    put("_CRC", BuildSettings::CurrencyKeyPiece, R"({"GlobalW":{"CItms":[null]}})");
    GrantAllConsents();
    Loop::Start("Scenes/Start");
    EXPECT_TRUE(world.RunUntil([] { return KelmarGame::ScreenMgr() && KelmarGame::ScreenMgr()->ActiveSceneController(); }, 0.001));
    world.RunFor(0.2);
    EXPECT_TRUE(Scenes::FindObject("TapToPlay"));
    EXPECT_EQ(world.ConsumeWarnings(), std::vector<std::string>());
}

// Made up by somebody: lists without end, numbers below zero, foreign kinds. It spoils itself and nothing else.
TEST(Start, AStrangersSavesNeverKeepTheGameFromStarting) {
    const TemporaryDataFolder saves;
    TestWorld world(TestWorld::Content::Shipped);
    const auto put = [](const char* file, std::string_view keyPiece, std::string_view text) {
        Files::WriteText(Saving::ADataStorage::GetFilePath(file, "dat"), Saving::Crypt(keyPiece).Encrypt(text));
    };
    std::string sections, skins;
    for (int i = 0; i < 3000; ++i) sections += R"({"SectionName":"Roofs1"},)";
    for (int i = 0; i < 30'000; ++i) skins += "\"x" + std::to_string(i) + "\":{},";
    put("worldProgress", BuildSettings::WorldProgressKeyPiece,
        R"({"main":{"lv":-7,"lvV":2147483647,"w":{"WorldIndex":2147483647,"LevelList":[{"Type":{"$type":"gone"},"Sections":[)" + sections +
            R"({}]}],"WorldDefinition":"city"}},"run":2147483647,"runC":2147483647,"bossU":-1000000,"bossR":-5,"vOcc":"x","kmr":7})");
    put("itemsData", BuildSettings::ItemsKeyPiece,
        R"({"prc":{"dealer_weapons":-1},"weapons":{"s":{)" + skins + R"("y":{}}},"wvs":{"a":-2147483648}})");
    put("_CRC", BuildSettings::CurrencyKeyPiece, R"({"GlobalW":{"CItms":[{"$type":"_CDbl","id":"Coins","V":7}]}})");
    GrantAllConsents();
    Loop::Start("Scenes/Start");
    EXPECT_TRUE(world.RunUntil([] { return KelmarGame::ScreenMgr() && KelmarGame::ScreenMgr()->ActiveSceneController(); }, 0.001));
    world.RunFor(0.2);
    EXPECT_TRUE(Scenes::FindObject("TapToPlay"));
    for (const std::string& fault : world.ConsumeWarnings()) EXPECT_TRUE(fault.starts_with("The save file '")) << fault;
}

TEST(KelmarGame, KnowsTheFirstOpenInItsVersion) {
    const TemporaryDataFolder saves;
    TestWorld world;
    auto& game = SceneObject::Make("Game").Add<KelmarGame>();
    auto& version = Content::Make<Core::Versions::GameVersion>();
    version.SetVersion({1, 4, 0, 2});
    game.SetGameVersion(&version);
    ::Data::AppDataSO& appData = Kelmar::Data::SaveData::AppData();
    appData.TryRegisterPlayedVersion(version.Version());
    EXPECT_TRUE(game.IsFirstOpenInCurrentVersion()) << "never opened before, whatever the list says";
    appData.SetAppOpenCount(3);
    EXPECT_FALSE(game.IsFirstOpenInCurrentVersion());
    version.SetBuild(3);
    EXPECT_TRUE(game.IsFirstOpenInCurrentVersion());
}

TEST(Start, WithoutAFirstSceneItSaysSo) {
    TestWorld world(TestWorld::Content::Shipped);
    EXPECT_THROW(Loop::Start("Scenes/Nowhere"), Error);
}

}  // namespace
