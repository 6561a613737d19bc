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
class TestWorld : public Engine::Living {
public:
    enum class Content { All, Shipped };  // Shipped: without tests/content/
    explicit TestWorld(Content content = Content::All);
    ~TestWorld();
    TestWorld(const TestWorld&) = delete;
    TestWorld& operator=(const TestWorld&) = delete;

    void Frame(double seconds = 1.0 / 60);  // exactly one
    void Step(double seconds);              // frames of 1/60 until that time has passed
    // Frames until it is so; false: not within ten seconds. Frames of a millisecond keep the clock's pace, for what workers do.
    template <class Condition> bool StepUntil(Condition isSo, double frame = 1.0 / 60) {
        for (double left = 10; left > 0; left -= frame, Pause()) {
            if (isSo()) return true;
            Frame(frame);
        }
        return false;
    }

    // What was logged as a warning or worse since the last call, in order.
    std::vector<std::string> TakeFaults();
    bool HasLogged(std::string_view part) const;  // in any line of any kind so far

private:
    static void Pause();  // a millisecond

    std::vector<Engine::LogEntry> _log;
    std::size_t _taken = 0;
};
