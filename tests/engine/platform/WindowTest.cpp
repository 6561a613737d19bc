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

SDL_Event Mouse(Uint32 type, int x, int y, Uint8 button = SDL_BUTTON_LEFT) {
    SDL_Event event{};
    event.type = type;
    if (type == SDL_MOUSEMOTION) {
        event.motion.x = x, event.motion.y = y;
    } else {
        event.button.x = x, event.button.y = y, event.button.button = button;
    }
    return event;
}
SDL_Event Finger(Uint32 type, int finger, float x, float y) {
    SDL_Event event{};
    event.type = type;
    event.tfinger.fingerId = finger, event.tfinger.x = x, event.tfinger.y = y;
    return event;
}
SDL_Event Key(Uint32 type, SDL_Keycode key) {
    SDL_Event event{};
    event.type = type;
    event.key.keysym.sym = key;
    return event;
}
SDL_Event Change(Uint8 change) {
    SDL_Event event{};
    event.type = SDL_WINDOWEVENT;
    event.window.event = change;
    return event;
}

TEST(Window, HasItsSizeAlsoWhereNothingCanBeDrawn) {
    const ScopedEnvironmentVariable noLibrary("SDL_VIDEO_EGL_DRIVER", "/nowhere");
    const Window window({.Display = HostDisplay::Hidden, .Width = 200, .Height = 100});
    EXPECT_FALSE(GraphicsDevice::IsOpen());
    EXPECT_EQ(Screen().Width, 200);
    EXPECT_EQ(Screen().Height, 100);
}

TEST(Window, WithoutADisplayAPictureIsDrawnOnlyForWhoReadsIt) {
    { const HiddenHost driver(64, 64); }  // keeps the graphics driver loaded, too
    const TemporaryDataFolder folder;     // another run may hold the usual one
    RegisterEngine();
    SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
    Host host({.ProductName = "Tests", .Display = HostDisplay::Window, .Width = 64, .Height = 96}, Loop::Step);
    struct Painter : DrawSource {
        int Layer() const override { return 0; }
        void Collect(const Camera&, DrawList&) override { ++Pictures; }
        int Pictures = 0;
    } painter;
    Graphics::Add(painter);
    SceneObject::Make("Camera").Add<Camera>();
    for (int i = 0; i < 5; ++i) host.Step(0.02);
    EXPECT_EQ(painter.Pictures, 0);
    Graphics::ReadScreen();
    EXPECT_EQ(painter.Pictures, 1);
    Graphics::Remove(painter);
    Application::Quit();
    host.Step(0);
}

TEST(Window, TellsWhatHappenedInOrderAndInPixelsFromTheBottomLeft) {
    using Kind = WindowEvent::Kind;
    const HiddenHost host(200, 100);  // keeps the graphics driver loaded
    Window window({.Display = HostDisplay::Hidden, .Width = 200, .Height = 100});
    std::vector<WindowEvent> events;
    window.PollEvents(events);
    events.clear();

    struct {
        SDL_Event Given;
        std::optional<WindowEvent> Want;
    } rows[] = {
        {Mouse(SDL_MOUSEBUTTONDOWN, 20, 10), WindowEvent{Kind::Press, {20, 90}}},
        {Mouse(SDL_MOUSEMOTION, 25, 50), {}},  // one way a frame
        {Mouse(SDL_MOUSEMOTION, 30, 100), WindowEvent{Kind::Move, {30, 0}}},
        {Mouse(SDL_MOUSEBUTTONUP, 30, 10, SDL_BUTTON_RIGHT), WindowEvent{Kind::Release, {30, 90}, PointerButton::Secondary}},
        {Mouse(SDL_MOUSEBUTTONDOWN, 1, 1, SDL_BUTTON_MIDDLE), {}},
        {Finger(SDL_FINGERDOWN, 7, 0.5f, 0.25f), WindowEvent{Kind::Press, {100, 75}}},
        {Finger(SDL_FINGERDOWN, 8, 0, 0), WindowEvent{Kind::Press, {0, 100}}},  // the other one rests
        {Finger(SDL_FINGERMOTION, 7, 0, 0), {}},
        {Finger(SDL_FINGERUP, 8, 1, 1), WindowEvent{Kind::Release, {200, 0}}},
        {Finger(SDL_FINGERUP, 7, 0, 0), {}},
        {Key(SDL_KEYDOWN, SDLK_ESCAPE), WindowEvent{Kind::BackKeyDown}},
        {Key(SDL_KEYUP, SDLK_AC_BACK), WindowEvent{Kind::BackKeyUp}},
        {Key(SDL_KEYDOWN, SDLK_RETURN), WindowEvent{.What = Kind::TextInput, .Text = "\n"}},
        {Key(SDL_KEYDOWN, SDLK_a), {}},  // comes as text
        {Change(SDL_WINDOWEVENT_MINIMIZED), WindowEvent{Kind::Minimized}},
        {Change(SDL_WINDOWEVENT_FOCUS_LOST), {}},
        {Change(SDL_WINDOWEVENT_RESTORED), WindowEvent{Kind::Restored}},
    };
    for (auto& row : rows) ASSERT_EQ(SDL_PushEvent(&row.Given), 1);
    window.PollEvents(events);

    std::size_t next = 0;
    for (const auto& row : rows) {
        if (!row.Want) continue;
        ASSERT_LT(next, events.size());
        const WindowEvent& event = events[next++];
        EXPECT_EQ(event.What, row.Want->What) << next;
        EXPECT_EQ(event.Position, row.Want->Position) << next;
        EXPECT_EQ(event.Button, row.Want->Button) << next;
        EXPECT_EQ(event.Text, row.Want->Text) << next;
    }
    EXPECT_EQ(next, events.size());
}

TEST(Window, WhatHappensWhileTheProgramSleepsIsHandedOnWhenItIsBack) {
    const HiddenHost driver(64, 64);
    std::string heard;
    Host game({.Display = HostDisplay::Hidden, .Width = 64, .Height = 64}, [&heard](double) { heard += "frame "; });
    Application::SignalLowMemory().AddListener([&heard] { heard += "memory "; });
    const auto step = [&game](SDL_Event event) {
        SDL_PushEvent(&event);
        game.Step(0.1);
    };
    step(Change(SDL_WINDOWEVENT_MINIMIZED));
    step({.type = SDL_APP_LOWMEMORY});
    step(Change(SDL_WINDOWEVENT_RESTORED));
    game.Step(0.1);
    EXPECT_EQ(heard, "frame memory frame frame ");
}

TEST(Window, TheScreenStaysAwakeOnlyWhileTheGameIsSeen) {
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
