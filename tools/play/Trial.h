#pragma once
#include <filesystem>
#include <string>

#include "tests/support/ScreenshotStrip.h"
#include "tests/support/TapBot.h"

// Shows new content in the game: the first levels consist of the given section in the given world, and the hero carries the given weapon
// even if it is locked. The game plays by itself, or waits behind the given window. Saves a picture every half second, or a strip of small
// pictures.
class Trial {
public:
    struct Options {
        std::string Section, World, Weapon, Window;  // names of content files, or a weapon's save id; empty for the game's own choice
        double Seconds = 20;                         // length of the run
        double StripInterval = 0;                    // seconds between the pictures of a strip, 0 for separate pictures
        double PictureDelay = 0;                     // seconds before the first picture
    };
    // Also applies the debug switches of "kelmar". Throws std::invalid_argument for unknown arguments.
    static Options ParseArguments(int count, char** arguments);

    // Throws std::invalid_argument if the section, world, weapon or window does not exist.
    Trial(Options options, std::filesystem::path pictures);
    void AfterFrame(double seconds);
    bool IsLoading() const { return _startTime < 0; }
    bool KeepsRealTime() const { return IsLoading(); }
    bool IsDone(double seconds) const { return !IsLoading() && seconds > _startTime + _options.Seconds; }
    void Finish() const;  // writes the strip

private:
    void Begin(double seconds);
    void SavePicture(double second);

    Options _options;
    std::filesystem::path _pictures;
    ScreenshotStrip _strip{360, 640};
    TapBot _tapBot;
    bool _isWindowOpen = false;
    double _startTime = -1, _nextPicture = 0;
};
