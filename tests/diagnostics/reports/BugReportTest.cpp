#include <gtest/gtest.h>

#include <algorithm>
#include <limits>
#include <utility>

#include "BuildSettings.h"
#include "diagnostics/reports/BugReportApi.h"
#include "diagnostics/reports/BugReportPopover.h"
#include "engine/content/Content.h"
#include "engine/core/Error.h"
#include "engine/json/JsonTree.h"
#include "engine/platform/Application.h"
#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "engine/platform/Host.h"
#include "engine/platform/Phone.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/WebRequest.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Scene.h"
#include "engine/text/Label.h"
#include "engine/ui/TextInputField.h"
#include "framework/core/game/KelmarGame.h"
#include "framework/view/window/WindowManager.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::External::Debugger::CustomBugReport;

namespace {

// The collection service.
struct Collector : WebTransport {
    void Start(std::shared_ptr<WebExchange> exchange) override {
        if (IsBroken) throw InvalidOperationError("no thread can be started");
        Calls.push_back(exchange->Call);
        Last = exchange;
        if (!IsSilent) exchange->Finish(Answer);
    }
    std::vector<WebCall> Calls;
    std::shared_ptr<WebExchange> Last;
    bool IsSilent = false, IsBroken = false;
    WebReply Answer{.Status = 200};
};

struct BugReport : testing::Test {
    BugReport() {
        SetNetworkReachable(true);
        WebTransport::Use(Service);
        TakesPictures = std::exchange(CustomBugReportSettings::Instance()->EnableBugReportScreenshot, false);  // they take a while
        SceneObject::Make("Game").Add<Kelmar::KelmarGame>();
        Instantiate(Content::Load<SceneObject>("Managers/BugReport"));
        Manager = Scenes::FindFirst<OrvikBugReportService>();
        Manager->ShowBugReportSheet(
            "kelmar", [this](bool success) { Closed += success ? "sent " : "not "; }, false);
        World.RunFor(0.1);
    }
    ~BugReport() override { SetNetworkReachable({}); }

    static SceneObject* Find(const char* name) { return Scenes::FindObject(name); }
    static TextInputField& Field(const char* name) { return *Find(name)->Get<TextInputField>(); }
    void Tap(const char* button) {
        PointerEvent event;
        Pointer::Send(*Find(button), Pointer::Kind::Click, event);
        World.RunFor(0.1);
    }
    std::string Result() { return Find("Result") ? Find("Result")->Get<RichTextLabel>()->Text() : ""; }

    TemporaryDataFolder Saves;
    TestWorld World{TestWorld::Content::Shipped};
    std::shared_ptr<Collector> Service = std::make_shared<Collector>();
    Ref<OrvikBugReportService> Manager;
    std::string Closed;
    bool TakesPictures = false;
};

}  // namespace

TEST_F(BugReport, CarriesWhatHelpsToFindTheBug) {
    Log::Warning("the bridge is missing");
    Manager->ShowBugReportSheet();  // one is open
    Field("Email").SetText("ann@example.com");
    Field("Description").SetText("I fell\nthrough \"it\"");
    OrvikBugReportScreenshotUtil::ScreenshotData() = {std::byte{'P'}, std::byte{'N'}, std::byte{'G'}};
    OrvikBugReportAdditionalData::Instance().AdditionalData.emplace()["level"] = "12";
    Tap("Submit");

    ASSERT_EQ(Service->Calls.size(), 1u);
    const WebCall& call = Service->Calls.front();
    EXPECT_EQ(call.Method, "POST");
    EXPECT_TRUE(call.Url.starts_with("https://") && call.Url.ends_with("/report/submit")) << call.Url;
    const std::pair<std::string, std::string> key("X-ApiKey", CustomBugReportSettings::Instance()->ApiKey);
    EXPECT_EQ(std::ranges::count(call.Headers, key), 1) << "nobody would take it";
    const JsonTree body = *JsonTree::ParseObject(call.Body);
    const auto text = [&](const char* path) { return body.Select(path)->Text(); };
    EXPECT_EQ(text("userEmail"), "ann@example.com");
    EXPECT_EQ(text("userDescription"), "kelmar I fell\nthrough \"it\"");
    EXPECT_EQ(text("screenshot"), "UE5H");
    EXPECT_EQ(text("systemInformation.AdditionalData.level"), "12");
    EXPECT_EQ(text("systemInformation.Display.Resolution"), "540x960");
    EXPECT_EQ(body.Select("systemInformation.System")->Children().size(), 6u) << "the device's name stays there";
    const std::vector<JsonTree> lines = body.Select("console")->Children();
    ASSERT_FALSE(lines.empty());
    EXPECT_EQ(lines.back().Select("[0]")->Text() + ": " + lines.back().Select("[1]")->Text(), "Warning: the bridge is missing");

    EXPECT_EQ(Result(), "Bug report submitted successfully");
    World.RunFor(1.5);
    EXPECT_EQ(Closed, "sent ");
    EXPECT_FALSE(Find("Submit"));
    EXPECT_TRUE(OrvikBugReportScreenshotUtil::ScreenshotData().empty());
    Manager->ShowBugReportSheet({}, {}, false, "As before");
    World.RunFor(0.1);
    EXPECT_EQ(Field("Email").Text(), "ann@example.com");
    EXPECT_EQ(Field("Description").Text(), "As before");
}

TEST_F(BugReport, StaysOpenUntilItIsSentOrCancelled) {
    Field("Description").SetText("  \n ");
    Tap("Submit");
    EXPECT_TRUE(Find("Missing"));
    EXPECT_TRUE(Service->Calls.empty());

    Field("Description").SetText("It hangs");
    struct Case {
        WebReply Answer;
        const char* Says;
    };
    for (const Case& each : {
             Case{{.ConnectionError = "no route"}, "Request Error: no route"},
             {{.Status = 500, .Body = R"({"errorMessage":"Invalid key","errors":["a",null,"b"]})"}, "Server: Invalid key a  b"},
             {{.Status = 404, .Body = "<html>Oops</html>"}, "Server: Unknown response from server"},
             {{.Status = 201, .Body = "Bad gateway"}, "Server: Bad gateway"},
             {{.Status = 400, .Body = R"({"errors":["a"]})"}, R"(Server: {"errors":["a"]})"},
             {{.Status = 503, .Body = "upstream connect error or disconnect before headers, retried, reset reason: connection failure"},
              "Server: upstream connect error or disconnect before headers, retried, ..."},
         }) {
        Service->Answer = each.Answer;
        Tap("Submit");
        EXPECT_EQ(Result(), "Error sending bug report (<b>" + std::string(each.Says) + "</b>)");
        EXPECT_TRUE(Find("Submit") && Field("Description").IsInteractable()) << "can be tried again";
    }
    Service->IsBroken = true;
    Tap("Submit");
    EXPECT_EQ(Result(), "Error sending bug report (<b>Error building bug report request.</b>)");
    SetNetworkReachable(false);
    Tap("Submit");
    EXPECT_EQ(Result(), "Error sending bug report (<b>No Internet Connection</b>)");
    EXPECT_EQ(Service->Calls.size(), 6u);
    EXPECT_EQ(Closed, "");
    Tap("Cancel");
    EXPECT_EQ(Closed, "not ");
    EXPECT_FALSE(Find("Cancel"));
}

TEST_F(BugReport, LeavesAPhoneThatRefusesToVibrate) {
    struct RefusingPhone : Phone {
        bool CanVibrate() override { throw InvalidOperationError("not allowed"); }
    };
    Phone::Use(std::make_unique<RefusingPhone>());
    Field("Description").SetText("It hangs");
    Tap("Submit");
    EXPECT_EQ(Result(), "Bug report submitted successfully");
    EXPECT_TRUE(World.HasLogged("not allowed"));
}

TEST_F(BugReport, HasANewPictureWhenItIsTriedAgain) {
    CustomBugReportSettings::Instance()->EnableBugReportScreenshot = TakesPictures;
    OrvikBugReportScreenshotUtil::ScreenshotData() = {std::byte{'P'}, std::byte{'N'}, std::byte{'G'}};
    Field("Description").SetText("It hangs");
    SetNetworkReachable(false);
    Tap("Submit");
    SetNetworkReachable(true);
    Tap("Submit");
    ASSERT_TRUE(World.RunUntil([this] { return !Service->Calls.empty(); }));
    const auto picture = JsonTree::ParseObject(Service->Calls.front().Body)->Select("screenshot");
    ASSERT_TRUE(picture);
    EXPECT_TRUE(picture->Text().starts_with("iVBORw0KGgo")) << "no PNG file";
}

TEST_F(BugReport, CanBeCancelledWhileTheServerIsSilent) {
    Service->IsSilent = true;
    Field("Description").SetText("It hangs");
    Tap("Submit");
    World.RunFor(5);
    EXPECT_FALSE(Find("Submit") || Find("Cancel"));
    Tap("Stop");
    EXPECT_EQ(Closed, "not ");
    EXPECT_TRUE(Service->Last->IsCancelled());

    Service->IsSilent = false;
    Manager->ShowBugReportSheet({}, {}, false, "It hung");
    World.RunFor(0.1);
    EXPECT_FALSE(Find("Stop"));
    Tap("Submit");
    EXPECT_EQ(Result(), "Bug report submitted successfully");
}

TEST_F(BugReport, TheBackKeyClosesItWhateverItIsDoing) {
    Host host({.Display = HostDisplay::None}, {&World, [this](double seconds) { World.RunFor(seconds); }});
    const auto pressBack = [&] {
        host.SetBackKeyDown(true);
        host.SetBackKeyDown(false);
        host.Step(0.1);
        EXPECT_FALSE(Application::IsBackKeyReleased()) << "a screen below would hear it, too";
        return std::exchange(Closed, {});
    };
    EXPECT_EQ(pressBack(), "not ");

    const auto submit = [&] {
        Manager->ShowBugReportSheet(
            {}, [this](bool success) { Closed += success ? "sent " : "not "; }, false, "It hangs");
        World.RunFor(0.1);
        Tap("Submit");
    };
    Service->IsSilent = true;
    submit();
    EXPECT_EQ(pressBack(), "not ");
    EXPECT_TRUE(Service->Last->IsCancelled());
    Service->IsSilent = false;
    submit();
    EXPECT_EQ(pressBack(), "sent ");
    EXPECT_FALSE(Scenes::FindFirst<OrvikBugReportPopoverRoot>());
}

TEST_F(BugReport, OpensWithoutAPictureWhereNoneCanBeTaken) {
    Tap("Cancel");
    ScreenInfo screen = Screen();
    screen.Width = screen.Height = std::numeric_limits<int>::max();  // more than any memory holds
    SetScreen(screen);
    Manager->ShowBugReportSheet({}, {}, true, "It hangs");
    World.RunFor(0.1);
    EXPECT_TRUE(Find("Submit"));
    EXPECT_EQ(Field("Description").Text(), "It hangs");
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
}

TEST_F(BugReport, OpensWhileItsPictureIsStillPacked) {
    Tap("Cancel");
    Manager->ShowBugReportSheet();
    for (int i = 0; i < 3; ++i) World.RunFrame();
    EXPECT_TRUE(Find("Submit"));
    Tap("Cancel");
    World.RunFor(1);
    EXPECT_TRUE(OrvikBugReportScreenshotUtil::ScreenshotData().empty()) << "the next report has another one";
}

TEST_F(BugReport, TheLastTenStayHereAsLongAsNobodyCollectsThem) {
    if (!BuildSettings::BugReportHost.ends_with(".invalid")) GTEST_SKIP() << "this build has a real service";
    WebTransport::Use(nullptr);
    Files::WriteText(DataFolder() / "bug-report-10.json", "the eleventh");
    for (int i = 1; i < 10; ++i) Files::WriteText(DataFolder() / ("bug-report-" + std::to_string(i) + ".json"), std::to_string(i));
    Field("Description").SetText("It hangs");
    Tap("Submit");
    EXPECT_EQ(Result(), "Bug report submitted successfully");
    const std::string latest = Files::ReadText(DataFolder() / "bug-report-1.json").value_or("");
    EXPECT_EQ(JsonTree::ParseObject(latest)->Select("userDescription")->Text(), "kelmar It hangs");
    Files::Delete(DataFolder() / "bug-report-1.json");  // as if there had been no room for it
    World.RunFor(1.5);
    Manager->ShowBugReportSheet({}, {}, false, "It hung");
    World.RunFor(0.1);
    Tap("Submit");
    EXPECT_FALSE(Files::IsMissing(DataFolder() / "bug-report-1.json"));
    for (int i = 1; i < 10; ++i)
        EXPECT_EQ(Files::ReadText(DataFolder() / ("bug-report-" + std::to_string(i + 1) + ".json")), std::to_string(i));
    EXPECT_FALSE(Files::ReadText(DataFolder() / "bug-report-11.json"));
}

TEST_F(BugReport, ItsPictureWaitsForTheWindowThatTheTapCloses) {
    using namespace Orvik::View::Window;
    Tap("Cancel");
    auto& windows = *Instantiate(Content::Load<WindowManager>("Managers/Windows"));
    windows.StartRoutine(windows.LoadingRoutine());
    ASSERT_TRUE(World.RunUntil([] { return Orvik::Core::AGame::IsServiceRegistered<WindowManager>(); }));
    const auto settings = windows.OpenWindowOnRoot(Content::Load<WindowDefinition>("Windows/Settings"));
    ASSERT_TRUE(World.RunUntil([&] { return settings->State() == WindowState::Opened; }));
    Manager->ShowBugReportSheet();
    windows.CloseWindow(settings);
    EXPECT_TRUE(World.RunUntil([] { return Find("Submit") != nullptr; }));
    EXPECT_TRUE(windows.OpenedWindows().empty());
}

TEST(BugReportConsole, KeepsTheLatestLinesAndTheirCounts) {
    TestWorld world;
    OrvikConsoleService console;
    for (int i = 0; i < 400; ++i) Log::Warning("w");
    for (int i = 0; i < 600; ++i) Log::Error(std::to_string(i));
    Log::Info("last");
    EXPECT_EQ(console.WarningCount(), 399);
    EXPECT_EQ(console.ErrorCount(), 600);
    EXPECT_EQ(console.InfoCount(), 1);
    const std::vector<OrvikConsoleEntry> entries = console.AllEntries();
    ASSERT_EQ(entries.size(), 1000u);
    EXPECT_EQ(entries.front().Message, "w");
    EXPECT_EQ(entries[399].Message, "0");
    EXPECT_EQ(entries.back().Message, "last");
    console.Clear();
    Log::Error("one more");
    EXPECT_EQ(console.ErrorCount(), 1);
    EXPECT_EQ(console.WarningCount() + console.InfoCount(), 0);
    EXPECT_EQ(console.AllEntries().size(), 1000u);
}

TEST(BugReportConsole, NamesNoFolderAndNoRun) {
    const TemporaryDataFolder folder;
    TestWorld world;
    OrvikConsoleService console;
    Log::Error("Progress cannot be saved: " + (folder.Path() / "a b" / "save.dat").string() + ": No space left");
    Log::Error("'/home/anna/content/Level.json' is missing, see content/Readme.json:12 and https://example.org/help");
    Log::Info("event level_done run_uid=\"" + DeviceIdentifier().substr(0, 15) + "17000_l1\" level=3");
    std::vector<std::string> lines;
    for (const OrvikConsoleEntry& entry : console.AllEntries()) lines.push_back(entry.Message);
    EXPECT_EQ(lines, (std::vector<std::string>{"Progress cannot be saved: ~/a b/save.dat: No space left",
                                               "'/Level.json' is missing, see content/Readme.json:12 and https://example.org/help",
                                               "event level_done run_uid=\"...\" level=3"}));
}

TEST(BugReportConsole, KeepsTheBeginningOfALongLine) {  // searching all of it would take seconds
    TestWorld world;
    OrvikConsoleService console;
    Log::Error("'x" + std::string(100'000, '/') + "' is damaged");
    EXPECT_EQ(console.AllEntries().back().Message, "'x" + std::string(2998, '/'));
}

TEST(BugReportConsole, HearsThatTheDeviceIsForgotten) {  // and asks for it to leave it out
    const TemporaryDataFolder folder;
    TestWorld world;
    Files::WriteText(DataFolder() / "appdata.dat", "of another device");
    OrvikConsoleService console;
    EXPECT_EQ(DeviceIdentifier().size(), 32u);
    EXPECT_EQ(console.ErrorCount(), 1);
}

TEST(BugReportConsole, PreviewsAreTheFirstLineCutShort) {
    const OrvikConsoleEntry entry{.Message = std::string(179, '-') + "äöü", .StackTrace = "first\nsecond"};
    EXPECT_EQ(entry.MessagePreview(), std::string(179, '-') + "ä");
    EXPECT_EQ(entry.StackTracePreview(), "first");
}

TEST(CircularBuffer, DropsAtTheOtherEndAndRefusesWhatIsNotThere) {
    CircularBuffer<int> ring(3);
    EXPECT_THROW(ring.Front(), InvalidOperationError);
    for (int i = 1; i <= 4; ++i) ring.PushBack(i);
    EXPECT_EQ(ring.ToArray(), (std::vector{2, 3, 4}));
    ring.PushFront(1);
    EXPECT_EQ(ring.ToArray(), (std::vector{1, 2, 3}));
    ring.PopFront();
    EXPECT_EQ(ring.Front() * 10 + ring.Back(), 23);
    for (const int index : {-1, 2}) EXPECT_THROW(ring[index], IndexRangeError);
    EXPECT_THROW(CircularBuffer<int>(0), ArgumentError);
    EXPECT_THROW(CircularBuffer<int>(1, {1, 2}), ArgumentError);
}

TEST(SystemInformation, SizesAreReadableAndFailuresAreTold) {
    const std::pair<std::int64_t, const char*> sizes[] = {{0, "0 B"},
                                                          {1023, "1023 B"},
                                                          {1024, "1 KB"},
                                                          {1536, "1.5 KB"},
                                                          {(1 << 20) - 1, "1023.999 KB"},
                                                          {std::int64_t{4096} << 20, "4 GB"},
                                                          {std::int64_t{1} << 60, "1 EB"}};
    for (const auto& [bytes, text] : sizes) EXPECT_EQ(OrvikSystemInformationService::GetBytesReadable(bytes), text);
    const InfoEntry row = InfoEntry::Create("Row", []() -> InfoValue { throw IndexRangeError("no such level"); });
    EXPECT_EQ(std::get<std::string>(row.Value()), "Error (IndexRangeError)");
}
