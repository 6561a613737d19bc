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
    const auto isFirstScreenOpen = [] {
        const auto* screens = KelmarGame::ScreenMgr();
        return screens && !screens->IsChanging() && screens->CurrentScreenID() == "Level";
    };
    for (int i = 0; i < 30'000 && !isFirstScreenOpen(); ++i) {  // in real time, because a worker thread loads the saves
        host.Step(0.001);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    ASSERT_TRUE(isFirstScreenOpen()) << "the first screen never opened";
    for (int i = 0; i < 12; ++i) host.Step(1 / 60.0);

    EXPECT_EQ(arrivals, "windows screens ");
    EXPECT_EQ(KelmarGame::WindowMgr(), Core::AGame::Service<View::Window::WindowManager>());
    EXPECT_TRUE(std::is_sorted(progress.begin(), progress.end()));
    EXPECT_NEAR(progress.back(), 1, 1e-5);
    EXPECT_EQ(KelmarGame::Instance()->GameVersion()->Version().GetString(3, {}, {}), BuildSettings::Version)
        << "the content and the program must have the same version";
    EXPECT_FALSE(Scenes::Find("Start")) << "the loading screen must be closed";
    EXPECT_TRUE(Scenes::Find("Managers"));
    EXPECT_TRUE(Scenes::FindFirst<View::Screen::BaseScreenController>()->HasFocus());
    EXPECT_TRUE(RemoteData::RemoteConfigFetcher::IsFetchFinished());
    EXPECT_EQ(world.ConsumeWarnings(), std::vector<std::string>());
}

TEST(Start, TheLoadOrderContainsAllManagers) {
    const TestWorld world(TestWorld::Content::Shipped);
    std::set<std::string> loaded;
    for (Core::LoadOrderSection& section : Content::Load<Core::LoadOrderDefinition>("Settings/LoadOrder")->LoadSections())
        for (const Core::LoadOrderItem& item : section.LoadList()) loaded.insert(item.Template()->Name());
    for (const Ref<SceneObject>& manager : Content::LoadAll<SceneObject>("Managers"))
        EXPECT_TRUE(loaded.contains(manager->Name())) << manager->Name();
}

class LoggingSdk : public LocalAnalyticsSdk {  // logs the names of events and user properties, and "fetch"
public:
    explicit LoggingSdk(std::string& log) : _log(log) {}
    void Fetch(std::optional<TimeSpan> expiration, Callback<void(TaskResult)> done) override {
        _log += "fetch ";
        LocalAnalyticsSdk::Fetch(expiration, std::move(done));
    }
    void LogEvent(const std::string& name, const AnalyticsParameters&) override { _log += name + ' '; }
    void SetUserProperty(const std::string& name, const std::string&) override { _log += name + ' '; }

private:
    std::string& _log;
};

TEST(Start, NoServiceIsContactedBeforeThePlayerAgrees) {
    const TemporaryDataFolder saves;
    std::string contacts;
    TestWorld world(TestWorld::Content::Shipped);
    Host host({.ProductName = "Tests", .Display = HostDisplay::None}, Loop::Step);
    AnalyticsSdk::Use(std::make_unique<LoggingSdk>(contacts));
    Loop::Start("Scenes/Start");
    const auto stepUntil = [&](const auto& condition) {
        for (int i = 0; i < 10'000 && !condition(); ++i) {
            host.Step(0.001);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return condition();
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

void WriteEncryptedSave(const char* saveId, std::string_view keyPiece, std::string_view json) {
    Files::WriteText(Saving::ADataStorage::GetFilePath(saveId, "dat"), Saving::Crypt(keyPiece).Encrypt(json));
}
bool IsFirstScreenActive() {
    const auto* screens = KelmarGame::ScreenMgr();
    return screens && screens->ActiveSceneController();
}

// These files are valid JSON, but parts are missing or null, and one number is negative.
TEST(Start, SucceedsIfPartsOfTheSavesAreMissing) {
    const TemporaryDataFolder saves;
    TestWorld world(TestWorld::Content::Shipped);
    WriteEncryptedSave("worldProgress", BuildSettings::WorldProgressKeyPiece,
                       R"({"main":{"lv":1,"w":{"LevelList":[null,{}],"WorldDefinition":"city"}},"vOcc":{"dealer":-1}})");
    WriteEncryptedSave("_CRC", BuildSettings::CurrencyKeyPiece, R"({"GlobalW":{"CItms":[null]}})");
    GrantAllConsents();
    Loop::Start("Scenes/Start");
    EXPECT_TRUE(world.RunUntil(IsFirstScreenActive, 0.001));
    world.RunFor(0.2);
    EXPECT_TRUE(Scenes::FindObject("TapToPlay"));
    EXPECT_EQ(world.ConsumeWarnings(), std::vector<std::string>());
}

// A player may have manipulated these files: they contain very long lists, negative numbers and values of wrong types.
TEST(Start, SucceedsWithManipulatedSaves) {
    const TemporaryDataFolder saves;
    TestWorld world(TestWorld::Content::Shipped);
    std::string sections, skins;
    for (int i = 0; i < 3000; ++i) sections += R"({"SectionName":"Roofs1"},)";
    for (int i = 0; i < 30'000; ++i) skins += "\"x" + std::to_string(i) + "\":{},";
    WriteEncryptedSave(
        "worldProgress", BuildSettings::WorldProgressKeyPiece,
        R"({"main":{"lv":-7,"lvV":2147483647,"w":{"WorldIndex":2147483647,"LevelList":[{"Type":{"$type":"gone"},"Sections":[)" + sections +
            R"({}]}],"WorldDefinition":"city"}},"run":2147483647,"runC":2147483647,"bossU":-1000000,"bossR":-5,"vOcc":"x","kmr":7})");
    WriteEncryptedSave("itemsData", BuildSettings::ItemsKeyPiece,
                       R"({"prc":{"dealer_weapons":-1},"weapons":{"s":{)" + skins + R"("y":{}}},"wvs":{"a":-2147483648}})");
    WriteEncryptedSave("_CRC", BuildSettings::CurrencyKeyPiece, R"({"GlobalW":{"CItms":[{"$type":"_CDbl","id":"Coins","V":7}]}})");
    GrantAllConsents();
    Loop::Start("Scenes/Start");
    EXPECT_TRUE(world.RunUntil(IsFirstScreenActive, 0.001));
    world.RunFor(0.2);
    EXPECT_TRUE(Scenes::FindObject("TapToPlay"));
    for (const std::string& warning : world.ConsumeWarnings()) EXPECT_TRUE(warning.starts_with("The save file '")) << warning;
}

TEST(KelmarGame, RecognizesTheFirstStartOfItsVersion) {
    const TemporaryDataFolder saves;
    TestWorld world;
    auto& game = SceneObject::Make("Game").Add<KelmarGame>();
    auto& version = Content::Make<Core::Versions::GameVersion>();
    version.SetVersion({1, 4, 0, 2});
    game.SetGameVersion(&version);
    ::Data::AppDataSO& appData = Kelmar::Data::SaveData::AppData();
    appData.TryRegisterPlayedVersion(version.Version());
    EXPECT_TRUE(game.IsFirstOpenInCurrentVersion()) << "without earlier starts, the list of played versions must not matter";
    appData.SetAppOpenCount(3);
    EXPECT_FALSE(game.IsFirstOpenInCurrentVersion());
    version.SetBuild(3);
    EXPECT_TRUE(game.IsFirstOpenInCurrentVersion());
}

TEST(Start, AMissingFirstSceneIsAnError) {
    TestWorld world(TestWorld::Content::Shipped);
    EXPECT_THROW(Loop::Start("Scenes/Nowhere"), Error);
}

}  // namespace
