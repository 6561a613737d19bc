#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "tests/support/HiddenHost.h"
#include "tests/support/ScreenshotStrip.h"
#include "tests/support/TapBot.h"

// Runs a script in a hidden game and collects pictures of it in a strip. Each line of the script is a command with its arguments:
//
//     size 720 1680      the size of the window in pixels, 720 by 1280 by default; must be the first line
//     questions          takes a picture of each question at the first start; must precede the commands below
//     ready              closes whatever opens by itself, until a level waits for the first tap
//     wait NAME          waits for an object with this name, or for an open window with this ID
//     tap NAME           taps an object; "Small/Buy" is the object Buy below Small
//     back               presses the back key
//     at 360 200         taps a position in the window, in pixels from the lower left corner
//     sleep 0.5          lets the game run for half a second
//     play 60 NAME       plays well, from level to level, for 60 seconds or until NAME exists
//     idle 60 NAME       like play, but never fires
//     wild 60 7          taps at random and presses the back key for 60 seconds, often with several fingers; 7 is the seed
//     skip 5             skips five levels
//     give Coins 500     gives the player a currency
//     open Rate          opens the window with this ID
//     speak de           changes the language
//     network off        disconnects the game; "network on" connects it again
//     away               sends the game to the background for a moment
//     restart            quits the game and starts it again; "kill" ends it abruptly instead of quitting
//     tell               prints the currencies, the level and the open windows
//     shot               takes a picture
//     shots 4 0.5        takes four pictures, one every half second, while the next commands run
//
// The recording ends with a last picture when a command fails. It also counts as failed if the game logs an error.
class Recorder {
public:
    explicit Recorder(const std::filesystem::path& script);
    std::string Run();  // returns an error message, or an empty string
    const ScreenshotStrip& Pictures() const { return _strip; }

private:
    struct Script {
        int Width = 720, Height = 1280;
        bool ShowsQuestions = false;
        std::vector<std::string> Lines;
    };
    explicit Recorder(Script script);
    static Script ReadScript(const std::filesystem::path& file);

    void Start();
    void Restart(bool quits);
    void PrintStatus() const;
    void Step(double seconds = 1 / 60.0);
    void Execute(const std::string& line);
    void RunFor(double seconds);
    void WaitFor(const std::string& name);
    void WaitForLevel();
    void PressBack();
    void TapRandomly(double seconds, int seed);
    void Play(double seconds, const std::string& until, bool fires);

    Script _script;
    std::optional<HiddenHost> _host;
    ScreenshotStrip _strip;
    TapBot _tapBot;
    double _seconds = 0, _nextShot = 0, _shotInterval = 0;
    int _remainingShots = 0;
    int _loggedErrors = 0;
};
