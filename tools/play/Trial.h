#pragma once
#include <filesystem>
#include <string>

#include "tests/support/ScreenshotStrip.h"
#include "tests/support/TapBot.h"

// Shows a section, world, weapon or window in the game. The first levels contain the given section in the given world, and the hero carries
// the given weapon even if the player does not own it. A TapBot plays the levels. If a window is given, it stays open above the menu
// instead. Saves a picture every half second, or a strip of small pictures.
class Trial {
public:
    struct Options {
        // Names of content files; a weapon can also be named by its save ID. If the name of a section, world or weapon is empty, the game
        // chooses. If Window is empty, no window is opened.
        std::string Section, World, Weapon, Window;
        double Seconds = 20;       // length of the run, which starts when the first level is ready
        double StripInterval = 0;  // seconds between the pictures of a strip; 0 saves separate pictures instead
        double PictureDelay = 0;   // seconds between the start of the run and the first picture
    };
    // Also turns on the debug switches among the arguments, such as --casts. Throws std::invalid_argument for invalid arguments.
    static Options ParseArguments(int count, char** arguments);

    // Throws std::invalid_argument if the section, world, weapon or window does not exist.
    Trial(Options options, std::filesystem::path pictureFolder);
    void AfterFrame(double seconds);
    bool IsLoading() const { return _startTime < 0; }
    bool NeedsRealTime() const { return IsLoading(); }  // whether the game has to run in real time at the moment
    bool IsDone(double seconds) const { return !IsLoading() && seconds > _startTime + _options.Seconds; }
    void SaveStrip() const;  // does nothing if separate pictures were saved

private:
    void Begin(double seconds);  // called when the first level is ready
    void OpenWindowOnce(double seconds);
    void SavePictureWhenDue(double seconds);
    void SavePicture(double secondsSinceStart);

    Options _options;
    std::filesystem::path _pictureFolder;
    ScreenshotStrip _strip{360, 640};
    TapBot _tapBot;
    bool _isWindowOpen = false;
    double _startTime = -1;  // when the first level was ready, -1 before that
    double _nextPictureTime = 0;
};
