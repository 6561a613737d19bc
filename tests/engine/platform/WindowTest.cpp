#include "engine/platform/Window.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include "engine/RegisterEngine.h"
#include "engine/platform/Application.h"
#include "engine/platform/Device.h"
#include "engine/platform/Host.h"
#include "engine/render/Camera.h"
#include "engine/render/Graphics.h"
#include "engine/render/GraphicsDevice.h"
#include "engine/scene/Loop.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Pointer.h"
#include "tests/support/HiddenHost.h"
#include "tests/support/ScopedEnvironmentVariable.h"
#include "tests/support/TemporaryFolder.h"

namespace Engine {
namespace {

SDL_Event MakeMouseEvent(Uint32 type, int x, int y, Uint8 button = SDL_BUTTON_LEFT) {
    SDL_Event event{};
    event.type = type;
    if (type == SDL_MOUSEMOTION) {
        event.motion.x = x;
        event.motion.y = y;
    } else {
        event.button.x = x;
        event.button.y = y;
        event.button.button = button;
    }
    return event;
}
SDL_Event MakeFingerEvent(Uint32 type, int finger, float x, float y) {
    SDL_Event event{};
    event.type = type;
    event.tfinger.fingerId = finger;
    event.tfinger.x = x;
    event.tfinger.y = y;
    return event;
}
SDL_Event MakeKeyEvent(Uint32 type, SDL_Keycode key) {
    SDL_Event event{};
    event.type = type;
    event.key.keysym.sym = key;
    return event;
}
SDL_Event MakeWindowEvent(Uint8 type) {
    SDL_Event event{};
    event.type = SDL_WINDOWEVENT;
    event.window.event = type;
    return event;
}

TEST(Window, HasItsSizeEvenIfGraphicsAreNotAvailable) {
    const ScopedEnvironmentVariable missingGraphicsLibrary("SDL_VIDEO_EGL_DRIVER", "/nowhere");
    const Window window({.Display = HostDisplay::Hidden, .Width = 200, .Height = 100});
    EXPECT_FALSE(GraphicsDevice::IsOpen());
    EXPECT_EQ(Screen().Width, 200);
    EXPECT_EQ(Screen().Height, 100);
}

TEST(Window, WithoutADisplayFramesAreOnlyDrawnWhenTheScreenIsRead) {
    { const HiddenHost driverLoader(64, 64); }  // prevents the graphics driver from being unloaded, see HiddenHost.cpp
    const TemporaryDataFolder folder;           // a host with a window locks the data folder, which another test may be using
    RegisterEngine();
    SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
    Host host({.ProductName = "Tests", .Display = HostDisplay::Window, .Width = 64, .Height = 96}, Loop::Step);
    struct CountingDrawSource : DrawSource {
        int Layer() const override { return 0; }
        void AddToDrawList(const Camera&, DrawList&) override { ++DrawCount; }
        int DrawCount = 0;
    } drawSource;
    Graphics::Add(drawSource);
    SceneObject::Make("Camera").Add<Camera>();
    for (int i = 0; i < 5; ++i) host.Step(0.02);
    EXPECT_EQ(drawSource.DrawCount, 0);
    Graphics::ReadScreen();
    EXPECT_EQ(drawSource.DrawCount, 1);
    Graphics::Remove(drawSource);
    Application::Quit();
    host.Step(0);
}

TEST(Window, ReportsEventsInOrderWithPositionsFromTheBottomLeft) {
    using Kind = WindowEvent::Kind;
    const HiddenHost driverLoader(200, 100);  // prevents the graphics driver from being unloaded, see HiddenHost.cpp
    Window window({.Display = HostDisplay::Hidden, .Width = 200, .Height = 100});
    std::vector<WindowEvent> events;
    window.PollEvents(events);
    events.clear();

    struct {
        SDL_Event SystemEvent;
        std::optional<WindowEvent> Expected;  // nullopt if the window ignores the event or replaces it with a later one
    } rows[] = {
        {MakeMouseEvent(SDL_MOUSEBUTTONDOWN, 20, 10), WindowEvent{Kind::Press, {20, 90}}},
        {MakeMouseEvent(SDL_MOUSEMOTION, 25, 50), {}},  // of consecutive movements, only the last one is reported
        {MakeMouseEvent(SDL_MOUSEMOTION, 30, 100), WindowEvent{Kind::Move, {30, 0}}},
        {MakeMouseEvent(SDL_MOUSEBUTTONUP, 30, 10, SDL_BUTTON_RIGHT), WindowEvent{Kind::Release, {30, 90}, PointerButton::Secondary}},
        {MakeMouseEvent(SDL_MOUSEBUTTONDOWN, 1, 1, SDL_BUTTON_MIDDLE), {}},
        {MakeFingerEvent(SDL_FINGERDOWN, 7, 0.5f, 0.25f), WindowEvent{Kind::Press, {100, 75}}},
        {MakeFingerEvent(SDL_FINGERDOWN, 8, 0, 0), WindowEvent{Kind::Press, {0, 100}}},  // the newest finger replaces the first one
        {MakeFingerEvent(SDL_FINGERMOTION, 7, 0, 0), {}},
        {MakeFingerEvent(SDL_FINGERUP, 8, 1, 1), WindowEvent{Kind::Release, {200, 0}}},
        {MakeFingerEvent(SDL_FINGERUP, 7, 0, 0), {}},
        {MakeKeyEvent(SDL_KEYDOWN, SDLK_ESCAPE), WindowEvent{Kind::BackKeyDown}},
        {MakeKeyEvent(SDL_KEYUP, SDLK_AC_BACK), WindowEvent{Kind::BackKeyUp}},
        {MakeKeyEvent(SDL_KEYDOWN, SDLK_RETURN), WindowEvent{.Type = Kind::TextInput, .Text = "\n"}},
        {MakeKeyEvent(SDL_KEYDOWN, SDLK_a), {}},  // letters are reported by another event, as text
        {MakeWindowEvent(SDL_WINDOWEVENT_MINIMIZED), WindowEvent{Kind::Minimized}},
        {MakeWindowEvent(SDL_WINDOWEVENT_FOCUS_LOST), {}},
        {MakeWindowEvent(SDL_WINDOWEVENT_RESTORED), WindowEvent{Kind::Restored}},
    };
    for (auto& row : rows) ASSERT_EQ(SDL_PushEvent(&row.SystemEvent), 1);
    window.PollEvents(events);

    std::size_t eventCount = 0;
    for (const auto& row : rows) {
        if (!row.Expected) continue;
        ASSERT_LT(eventCount, events.size());
        const WindowEvent& event = events[eventCount++];
        EXPECT_EQ(event.Type, row.Expected->Type) << eventCount;
        EXPECT_EQ(event.Position, row.Expected->Position) << eventCount;
        EXPECT_EQ(event.Button, row.Expected->Button) << eventCount;
        EXPECT_EQ(event.Text, row.Expected->Text) << eventCount;
    }
    EXPECT_EQ(eventCount, events.size());
}

TEST(Window, EventsDuringSleepAreReportedAfterwards) {
    const HiddenHost driverLoader(64, 64);
    std::string log;
    Host game({.Display = HostDisplay::Hidden, .Width = 64, .Height = 64}, [&log](double) { log += "frame "; });
    Application::SignalLowMemory().AddListener([&log] { log += "memory "; });
    const auto step = [&game](SDL_Event event) {
        SDL_PushEvent(&event);
        game.Step(0.1);
    };
    step(MakeWindowEvent(SDL_WINDOWEVENT_MINIMIZED));
    step({.type = SDL_APP_LOWMEMORY});
    step(MakeWindowEvent(SDL_WINDOWEVENT_RESTORED));
    game.Step(0.1);
    EXPECT_EQ(log, "frame memory frame frame ");
}

TEST(Window, KeepsTheScreenAwakeOnlyWhileTheGameIsVisible) {
    HiddenHost game(64, 64);
    Application::SetSleepTimeout(-1);
    game->Step(0.1);
    EXPECT_FALSE(SDL_IsScreenSaverEnabled());
    game->SetMinimized(true);
    game->Step(0.1);
    EXPECT_TRUE(SDL_IsScreenSaverEnabled());
    game->SetMinimized(false);
    game->Step(0.1);
    EXPECT_FALSE(SDL_IsScreenSaverEnabled());
}

}  // namespace
}  // namespace Engine
