#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Log.h"

// A running engine for a test or tool. Time passes only in the calls below, and no display or sound card is needed:
//
//     TestWorld world;
//     SceneObject& hero = SceneObject::Make("Hero");
//     world.RunFor(0.5);
//
// The constructor and the destructor reset all process state. By default, content is loaded from content/ and tests/content/.
class TestWorld : public Engine::RefTarget {
public:
    enum class Content { All, Shipped };  // Shipped: only content/, without the additional files in tests/content/
    explicit TestWorld(Content content = Content::All);
    ~TestWorld();
    TestWorld(const TestWorld&) = delete;
    TestWorld& operator=(const TestWorld&) = delete;

    void RunFrame(double seconds = 1.0 / 60);  // runs a single frame that takes this long
    void RunFor(double seconds);               // runs frames of 1/60 second
    // Runs frames until the condition is true. Returns false after ten seconds of game time. Each frame also sleeps for a millisecond, so
    // frames of 0.001 seconds run in real time. Use them to wait for other threads, such as those that load saves.
    template <class Condition> bool RunUntil(Condition isFulfilled, double frameSeconds = 1.0 / 60) {
        constexpr double Timeout = 10;
        for (double remaining = Timeout; remaining > 0; remaining -= frameSeconds) {
            if (isFulfilled()) return true;
            RunFrame(frameSeconds);
            SleepMillisecond();
        }
        return false;
    }

    std::vector<std::string> ConsumeWarnings();   // returns the warnings and errors that were logged since the last call
    bool HasLogged(std::string_view text) const;  // searches all messages since the start, not only warnings

private:
    static void SleepMillisecond();

    std::vector<Engine::LogEntry> _log;
    std::size_t _consumedCount = 0;  // number of log entries that ConsumeWarnings() has already examined
};
