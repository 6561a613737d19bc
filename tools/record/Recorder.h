#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "tests/support/HiddenHost.h"
#include "tests/support/Strip.h"
#include "tests/support/Thumb.h"

// Plays a small script in the hidden game and keeps a strip of pictures of it. Each line of the script is a word and what it needs:
//
//     size 720 1680      the window, in pixels; only as the first line, else it is 720 by 1280
//     questions          a picture of each that is asked at the first start; only before all other words
//     ready              taps away what comes up by itself, until a level waits for its tap
//     wait NAME          until there is an object of this name, or an open window with this ID
//     tap NAME           taps an object, or what stands below one: "Small/Buy"
//     back               presses the back key
//     at 360 200         taps a place of the window, in pixels from its lower left corner
//     sleep 0.5          seconds pass
//     play 60 NAME       plays well and taps onwards for 60 seconds, or until NAME is there
//     idle 60 NAME       the same, but never fires
//     wild 60 7          taps buttons, places and the back key at random for 60 seconds, often several at once; 7 is the seed
//     skip 5             levels
//     give Coins 500     money
//     open Rate          a window, by its ID
//     speak de           a language
//     network off        and on again
//     away               the game goes to the background for a moment
//     restart            quits and starts again; "kill" ends the program where it stands and starts again
//     tell               prints money, level and open windows
//     shot               one picture
//     shots 4 0.5        four pictures, one every half second, while the next lines go on
//
// The first line that cannot be done ends the play, with a last picture; errors in the log are faults, too.
class Recorder {
public:
    explicit Recorder(const std::filesystem::path& script);
    std::string Run();  // what went wrong, if anything
    const Strip& Pictures() const { return _strip; }

private:
    struct Script {
        int Width = 720, Height = 1280;
        bool ShowsQuestions = false;
        std::vector<std::string> Lines;
    };
    explicit Recorder(Script script);
    static Script Read(const std::filesystem::path& file);

    void Start();
    void Restart(bool quits);
    void Tell() const;
    void Step(double seconds = 1 / 60.0);
    void Do(const std::string& line);
    void Sleep(double seconds);
    void Wait(const std::string& name);
    void GetReady();
    void PressBack();
    void GoWild(double seconds, int seed);
    void Play(double seconds, const std::string& until, bool fires);

    Script _script;
    std::optional<HiddenHost> _host;
    Strip _strip;
    Thumb _thumb;
    double _seconds = 0, _nextShot = 0, _shotsEvery = 0;
    int _shots = 0;   // still to come
    int _errors = 0;  // in the log
};
