#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "tests/support/HiddenHost.h"
#include "tests/support/ScreenshotStrip.h"
#include "tests/support/TapBot.h"

// Plays the game in a hidden window as a script says and collects pictures in a strip. Lines that begin with # are comments. All other
// lines are commands:
//
//     size 720 1680      sets the size of the window in pixels; the default is 720 by 1280
//     questions          takes a picture of each question that the game asks at its first start
//     ready              waits until a level can be started, and closes all windows and messages that cover it
//     wait NAME          waits for an object with this name, or for an open window with this ID
//     tap NAME           taps an object; "Small/Buy" is the object Buy below Small
//     back               presses the back key
//     at 360 200         taps a position in the window, in pixels from the lower left corner
//     sleep 0.5          lets the game run for half a second
//     play 60 NAME       plays one level after the other for 60 seconds, or until the object or window NAME exists, and fires at enemies
//     idle 60 NAME       like "play", but never fires
//     wild 60 7          taps at random for 60 seconds, up to three times in a frame, and presses the back key; 7 is the random seed
//     skip 5             skips five levels
//     give Coins 500     gives the player a currency
//     open Rate          opens the window with this ID
//     speak de           changes the language
//     network off        disconnects the game from the network; "network on" reconnects it
//     away               sends the game to the background for one frame
//     restart            quits the game and starts it again; "kill" does the same, but the game ends as in a crash
//     tell               prints the time, the level, the player's currencies and the open windows
//     shot               takes a picture
//     shots 4 0.5        takes four pictures, one every half second, while the next commands run
//
// When a command fails, the recorder takes a last picture and stops. Errors in the log of the game also make the recording fail.
class Recorder {
public:
    explicit Recorder(const std::filesystem::path& script);
    std::string Run();  // returns an error message, or an empty string
    const ScreenshotStrip& Pictures() const { return _strip; }

private:
    struct Script {
        int Width = 720, Height = 1280;
        bool CapturesQuestions = false;  // whether to take pictures of the consent questions
        std::vector<std::string> Lines;
    };
    explicit Recorder(Script script);
    static Script ReadScript(const std::filesystem::path& file);

    void Start();
    void CaptureConsentQuestion();  // does nothing if the game asks no question at the moment
    void QuitAndRestart();
    void KillAndRestart();
    void PrintStatus() const;
    std::string DescribeLoggedErrors() const;  // returns an empty string if the log has no errors
    void RunFrame(double seconds = 1 / 60.0);  // also takes the pictures of the command "shots"
    void Execute(const std::string& line);
    void RunFor(double seconds);
    void WaitFor(const std::string& name);
    void WaitForLevel();
    void PressBack();
    void TapRandomly(double seconds, int seed);
    // Stops early when an object or window with the name `awaitedName` exists. If the name is empty, plays for `maxSeconds`.
    void Play(double maxSeconds, const std::string& awaitedName, bool firesAtEnemies);

    Script _script;
    std::optional<HiddenHost> _host;
    ScreenshotStrip _strip;
    TapBot _tapBot;
    double _gameTime = 0;  // seconds since the first start

    // State of the command "shots".
    int _remainingShots = 0;
    double _nextShotTime = 0, _shotInterval = 0;

    int _loggedErrorCount = 0;
};
