#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Log.h"

// A whole world in one line, with a clock of its own and without display or sound card:
//
//     TestWorld world;
//     SceneObject& hero = SceneObject::Make("Hero");
//     world.Step(0.5);
//
// It begins and ends with all process state reset; content comes from content/ and tests/content/.
class TestWorld : public Engine::RefTarget {
public:
    enum class Content { All, Shipped };  // Shipped: without tests/content/
    explicit TestWorld(Content content = Content::All);
    ~TestWorld();
    TestWorld(const TestWorld&) = delete;
    TestWorld& operator=(const TestWorld&) = delete;

    void RunFrame(double seconds = 1.0 / 60);  // exactly one
    void RunFor(double seconds);               // frames of 1/60 until that time has passed
    // Frames until it is so; false: not within ten seconds. Frames of a millisecond keep the clock's pace, for what workers do.
    template <class Condition> bool RunUntil(Condition isSo, double frame = 1.0 / 60) {
        for (double left = 10; left > 0; left -= frame, SleepMillisecond()) {
            if (isSo()) return true;
            RunFrame(frame);
        }
        return false;
    }

    // What was logged as a warning or worse since the last call, in order.
    std::vector<std::string> ConsumeWarnings();
    bool HasLogged(std::string_view part) const;  // in any line of any kind so far

private:
    static void SleepMillisecond();  // a millisecond

    std::vector<Engine::LogEntry> _log;
    std::size_t _consumedCount = 0;
};
