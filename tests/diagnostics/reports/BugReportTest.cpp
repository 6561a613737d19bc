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

// Takes the place of the server for bug reports.
struct FakeServer : WebTransport {
    void Start(std::shared_ptr<WebExchange> exchange) override {
        if (Throws) throw InvalidOperationError("no thread can be started");
        Requests.push_back(exchange->Call);
        LastExchange = exchange;
        if (!IsUnresponsive) exchange->Finish(Reply);
    }
    std::vector<WebCall> Requests;
    std::shared_ptr<WebExchange> LastExchange;
    bool IsUnresponsive = false, Throws = false;
    WebResponse Reply{.Status = 200};
};

struct BugReport : testing::Test {
    BugReport() {
        SetNetworkReachable(true);
        WebTransport::Use(Server);
        // Screenshots are slow, so they are disabled except in the tests that need them.
        DefaultScreenshotSetting = std::exchange(CustomBugReportSettings::Instance()->EnableBugReportScreenshot, false);
        SceneObject::Make("Game").Add<Kelmar::KelmarGame>();
        Instantiate(Content::Load<SceneObject>("Managers/BugReport"));
        Manager = Scenes::FindFirst<OrvikBugReportService>();
        Manager->ShowBugReportSheet("kelmar", ResultRecorder(), /*takeScreenshot=*/false);
        World.RunFor(0.1);
    }
    ~BugReport() override { SetNetworkReachable({}); }

    Callback<void(bool)> ResultRecorder() {
        return [this](bool isSent) { Results += isSent ? "sent " : "cancelled "; };
    }
    void OpenSheet(const char* description) {
        Manager->ShowBugReportSheet({}, {}, /*takeScreenshot=*/false, description);
        World.RunFor(0.1);
    }
    static SceneObject* Find(const char* name) { return Scenes::FindObject(name); }
    static TextInputField& Field(const char* name) { return *Find(name)->Get<TextInputField>(); }
    void Tap(const char* button) {
        PointerEvent event;
        Pointer::Send(*Find(button), Pointer::Kind::Click, event);
        World.RunFor(0.1);
    }
    std::string ResultText() { return Find("Result") ? Find("Result")->Get<RichTextLabel>()->Text() : ""; }

    TemporaryDataFolder Saves;
    TestWorld World{TestWorld::Content::Shipped};
    std::shared_ptr<FakeServer> Server = std::make_shared<FakeServer>();
    Ref<OrvikBugReportService> Manager;
    std::string Results;  // "sent " or "cancelled " for each call of a ResultRecorder()
    bool DefaultScreenshotSetting = false;
};

}  // namespace

TEST_F(BugReport, ContainsTheTextsScreenshotLogAndSystemInformation) {
    Log::Warning("the bridge is missing");
    Manager->ShowBugReportSheet();  // ignored, because a sheet is already open
    Field("Email").SetText("ann@example.com");
    Field("Description").SetText("I fell\nthrough \"it\"");
    OrvikBugReportScreenshotUtil::ScreenshotData() = {std::byte{'P'}, std::byte{'N'}, std::byte{'G'}};
    OrvikBugReportAdditionalData::Instance().AdditionalData.emplace()["level"] = "12";
    Tap("Submit");

    ASSERT_EQ(Server->Requests.size(), 1u);
    const WebCall& request = Server->Requests.front();
    EXPECT_EQ(request.Method, "POST");
    EXPECT_TRUE(request.Url.starts_with("https://") && request.Url.ends_with("/report/submit")) << request.Url;
    const std::pair<std::string, std::string> key("X-ApiKey", CustomBugReportSettings::Instance()->ApiKey);
    EXPECT_EQ(std::ranges::count(request.Headers, key), 1) << "the server rejects reports without the key";
    const JsonTree body = *JsonTree::ParseObject(request.Body);
    const auto textAt = [&](const char* path) { return body.Select(path)->Text(); };
    EXPECT_EQ(textAt("userEmail"), "ann@example.com");
    EXPECT_EQ(textAt("userDescription"), "kelmar I fell\nthrough \"it\"");
    EXPECT_EQ(textAt("screenshot"), "UE5H");
    EXPECT_EQ(textAt("systemInformation.AdditionalData.level"), "12");
    EXPECT_EQ(textAt("systemInformation.Display.Resolution"), "540x960");
    EXPECT_EQ(body.Select("systemInformation.System")->Children().size(), 6u) << "the name of the device is not sent";
    const std::vector<JsonTree> logEntries = body.Select("console")->Children();
    ASSERT_FALSE(logEntries.empty());
    EXPECT_EQ(logEntries.back().Select("[0]")->Text(), "Warning");
    EXPECT_EQ(logEntries.back().Select("[1]")->Text(), "the bridge is missing");

    EXPECT_EQ(ResultText(), "Bug report submitted successfully");
    World.RunFor(1.5);
    EXPECT_EQ(Results, "sent ");
    EXPECT_FALSE(Find("Submit"));
    EXPECT_TRUE(OrvikBugReportScreenshotUtil::ScreenshotData().empty());
    OpenSheet("As before");
    EXPECT_EQ(Field("Email").Text(), "ann@example.com");
    EXPECT_EQ(Field("Description").Text(), "As before");
}

TEST_F(BugReport, StaysOpenUntilItIsSentOrCancelled) {
    Field("Description").SetText("  \n ");
    Tap("Submit");
    EXPECT_TRUE(Find("Missing"));
    EXPECT_TRUE(Server->Requests.empty());

    Field("Description").SetText("It hangs");
    struct Case {
        WebResponse Reply;
        const char* ExpectedError;
    };
    for (const Case& testCase : {
             Case{{.ConnectionError = "no route"}, "Request Error: no route"},
             {{.Status = 500, .Body = R"({"errorMessage":"Invalid key","errors":["a",null,"b"]})"}, "Server: Invalid key a  b"},
             {{.Status = 404, .Body = "<html>Oops</html>"}, "Server: Unknown response from server"},
             {{.Status = 201, .Body = "Bad gateway"}, "Server: Bad gateway"},
             {{.Status = 400, .Body = R"({"errors":["a"]})"}, R"(Server: {"errors":["a"]})"},
             {{.Status = 503, .Body = "upstream connect error or disconnect before headers, retried, reset reason: connection failure"},
              "Server: upstream connect error or disconnect before headers, retried, ..."},
         }) {
        Server->Reply = testCase.Reply;
        Tap("Submit");
        EXPECT_EQ(ResultText(), "Error sending bug report (<b>" + std::string(testCase.ExpectedError) + "</b>)");
        EXPECT_TRUE(Find("Submit") && Field("Description").IsInteractable()) << "the player can try again";
    }
    Server->Throws = true;
    Tap("Submit");
    EXPECT_EQ(ResultText(), "Error sending bug report (<b>Error building bug report request.</b>)");
    SetNetworkReachable(false);
    Tap("Submit");
    EXPECT_EQ(ResultText(), "Error sending bug report (<b>No Internet Connection</b>)");
    EXPECT_EQ(Server->Requests.size(), 6u);
    EXPECT_EQ(Results, "");
    Tap("Cancel");
    EXPECT_EQ(Results, "cancelled ");
    EXPECT_FALSE(Find("Cancel"));
}

TEST_F(BugReport, IsSentEvenIfThePhoneCannotVibrate) {
    struct RefusingPhone : Phone {
        bool CanVibrate() override { throw InvalidOperationError("not allowed"); }
    };
    Phone::Use(std::make_unique<RefusingPhone>());
    Field("Description").SetText("It hangs");
    Tap("Submit");
    EXPECT_EQ(ResultText(), "Bug report submitted successfully");
    EXPECT_TRUE(World.HasLogged("not allowed"));
}

TEST_F(BugReport, ASecondAttemptTakesANewScreenshot) {
    CustomBugReportSettings::Instance()->EnableBugReportScreenshot = DefaultScreenshotSetting;
    OrvikBugReportScreenshotUtil::ScreenshotData() = {std::byte{'P'}, std::byte{'N'}, std::byte{'G'}};
    Field("Description").SetText("It hangs");
    SetNetworkReachable(false);
    Tap("Submit");
    SetNetworkReachable(true);
    Tap("Submit");
    ASSERT_TRUE(World.RunUntil([this] { return !Server->Requests.empty(); }));
    const auto screenshot = JsonTree::ParseObject(Server->Requests.front().Body)->Select("screenshot");
    ASSERT_TRUE(screenshot);
    EXPECT_TRUE(screenshot->Text().starts_with("iVBORw0KGgo")) << "the text is not a PNG file in Base64";
}

TEST_F(BugReport, CanBeCancelledWhileTheServerDoesNotReply) {
    Server->IsUnresponsive = true;
    Field("Description").SetText("It hangs");
    Tap("Submit");
    World.RunFor(5);
    EXPECT_FALSE(Find("Submit") || Find("Cancel"));
    Tap("Stop");
    EXPECT_EQ(Results, "cancelled ");
    EXPECT_TRUE(Server->LastExchange->IsCancelled());

    Server->IsUnresponsive = false;
    OpenSheet("It hung");
    EXPECT_FALSE(Find("Stop"));
    Tap("Submit");
    EXPECT_EQ(ResultText(), "Bug report submitted successfully");
}

TEST_F(BugReport, TheBackKeyClosesItInEveryState) {
    Host host({.Display = HostDisplay::None}, {&World, [this](double seconds) { World.RunFor(seconds); }});
    const auto pressBack = [&] {
        host.SetBackKeyDown(true);
        host.SetBackKeyDown(false);
        host.Step(0.1);
        EXPECT_FALSE(Application::IsBackKeyReleased()) << "the key must not reach the screen below";
        return std::exchange(Results, {});  // the result of the sheet that the key has closed
    };
    EXPECT_EQ(pressBack(), "cancelled ");

    const auto submit = [&] {
        Manager->ShowBugReportSheet({}, ResultRecorder(), /*takeScreenshot=*/false, "It hangs");
        World.RunFor(0.1);
        Tap("Submit");
    };
    Server->IsUnresponsive = true;
    submit();
    EXPECT_EQ(pressBack(), "cancelled ");
    EXPECT_TRUE(Server->LastExchange->IsCancelled());
    Server->IsUnresponsive = false;
    submit();
    EXPECT_EQ(pressBack(), "sent ");
    EXPECT_FALSE(Scenes::FindFirst<OrvikBugReportPopoverRoot>());
}

TEST_F(BugReport, OpensWithoutAScreenshotIfNoneCanBeTaken) {
    Tap("Cancel");
    ScreenInfo screen = Screen();
    screen.Width = screen.Height = std::numeric_limits<int>::max();  // a screenshot of this size does not fit into memory
    SetScreen(screen);
    Manager->ShowBugReportSheet({}, {}, /*takeScreenshot=*/true, "It hangs");
    World.RunFor(0.1);
    EXPECT_TRUE(Find("Submit"));
    EXPECT_EQ(Field("Description").Text(), "It hangs");
    EXPECT_EQ(World.ConsumeWarnings().size(), 1u);
}

TEST_F(BugReport, OpensWhileItsScreenshotIsStillBeingEncoded) {
    Tap("Cancel");
    Manager->ShowBugReportSheet();
    for (int i = 0; i < 3; ++i) World.RunFrame();
    EXPECT_TRUE(Find("Submit"));
    Tap("Cancel");
    World.RunFor(1);
    EXPECT_TRUE(OrvikBugReportScreenshotUtil::ScreenshotData().empty()) << "the next report needs a new screenshot";
}

TEST_F(BugReport, WithoutAServerTheLastTenReportsAreKeptAsFiles) {
    if (!BuildSettings::BugReportHost.ends_with(".invalid")) GTEST_SKIP() << "this build sends reports to a real server";
    const auto reportPath = [](int number) { return DataFolder() / ("bug-report-" + std::to_string(number) + ".json"); };
    WebTransport::Use(nullptr);
    Files::WriteText(reportPath(10), "the eleventh");
    for (int i = 1; i < 10; ++i) Files::WriteText(reportPath(i), std::to_string(i));
    Field("Description").SetText("It hangs");
    Tap("Submit");
    EXPECT_EQ(ResultText(), "Bug report submitted successfully");
    const std::string latest = Files::ReadText(reportPath(1)).value_or("");
    EXPECT_EQ(JsonTree::ParseObject(latest)->Select("userDescription")->Text(), "kelmar It hangs");

    // If the latest report is missing, the next one takes its number and the others are not renamed.
    Files::Delete(reportPath(1));
    World.RunFor(1.5);
    OpenSheet("It hung");
    Tap("Submit");
    EXPECT_FALSE(Files::IsMissing(reportPath(1)));
    for (int i = 1; i < 10; ++i) EXPECT_EQ(Files::ReadText(reportPath(i + 1)), std::to_string(i));
    EXPECT_FALSE(Files::ReadText(reportPath(11)));
}

TEST_F(BugReport, TheScreenshotWaitsUntilAClosingWindowIsGone) {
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

TEST(BugReportConsole, RemovesFolderNamesAndRunIds) {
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

// Searching a very long message for folder names is slow.
TEST(BugReportConsole, KeepsOnlyTheBeginningOfALongMessage) {
    TestWorld world;
    OrvikConsoleService console;
    Log::Error("'x" + std::string(100'000, '/') + "' is damaged");
    EXPECT_EQ(console.AllEntries().back().Message, "'x" + std::string(2998, '/'));
}

// DeviceIdentifier() logs an error here. While the console records this error, it calls DeviceIdentifier() again.
TEST(BugReportConsole, RecordsThatTheDeviceIdentifierIsMissing) {
    const TemporaryDataFolder folder;
    TestWorld world;
    Files::WriteText(DataFolder() / "appdata.dat", "of another device");
    OrvikConsoleService console;
    EXPECT_EQ(DeviceIdentifier().size(), 32u);
    EXPECT_EQ(console.ErrorCount(), 1);
}

TEST(BugReportConsole, PreviewsContainTheBeginningOfTheFirstLine) {
    const OrvikConsoleEntry entry{.Message = std::string(179, '-') + "äöü", .StackTrace = "first\nsecond"};
    EXPECT_EQ(entry.MessagePreview(), std::string(179, '-') + "ä");
    EXPECT_EQ(entry.StackTracePreview(), "first");
}

TEST(CircularBuffer, DropsItemsAtTheOtherEndAndRejectsInvalidIndices) {
    CircularBuffer<int> buffer(3);
    EXPECT_THROW(buffer.Front(), InvalidOperationError);
    for (int i = 1; i <= 4; ++i) buffer.PushBack(i);
    EXPECT_EQ(buffer.ToArray(), (std::vector{2, 3, 4}));
    buffer.PushFront(1);
    EXPECT_EQ(buffer.ToArray(), (std::vector{1, 2, 3}));
    buffer.PopFront();
    EXPECT_EQ(buffer.Front(), 2);
    EXPECT_EQ(buffer.Back(), 3);
    for (const int index : {-1, 2}) EXPECT_THROW(buffer[index], IndexRangeError);
    EXPECT_THROW(CircularBuffer<int>(0), ArgumentError);
    EXPECT_THROW(CircularBuffer<int>(1, {1, 2}), ArgumentError);
}

TEST(SystemInformation, FormatsSizesAndReportsExceptions) {
    const std::pair<std::int64_t, const char*> sizes[] = {{0, "0 B"},
                                                          {1023, "1023 B"},
                                                          {1024, "1 KB"},
                                                          {1536, "1.5 KB"},
                                                          {(1 << 20) - 1, "1023.999 KB"},
                                                          {std::int64_t{4096} << 20, "4 GB"},
                                                          {std::int64_t{1} << 60, "1 EB"}};
    for (const auto& [bytes, text] : sizes) EXPECT_EQ(OrvikSystemInformationService::GetBytesReadable(bytes), text);
    const InfoEntry entry = InfoEntry::Create("Row", []() -> InfoValue { throw IndexRangeError("no such level"); });
    EXPECT_EQ(std::get<std::string>(entry.Value()), "Error (IndexRangeError)");
}
