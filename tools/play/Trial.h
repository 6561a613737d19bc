#pragma once
#include <filesystem>
#include <string>

#include "tests/support/Strip.h"
#include "tests/support/Thumb.h"

// A look at one's own work: the first levels consist of the given section in the given world, and the hero carries the given weapon, earned
// or not. It is played by itself, or rests behind the given window, and leaves a picture every half second, or a strip of small ones.
class Trial {
public:
    struct Wishes {
        std::string Section, World, Weapon, Window;  // by the names of their files, or a weapon's save id; none: as the game has it
        double Seconds = 20;                         // of play
        double StripEvery = 0;                       // seconds; 0: no strip
        double After = 0;                            // seconds without pictures
    };
    static Wishes Read(int count, char** words);  // of the command line, with what "kelmar" takes; others: std::invalid_argument

    Trial(Wishes wishes, std::filesystem::path pictures);  // what does not exist: std::invalid_argument
    void AfterFrame(double seconds);
    bool IsLoading() const { return _start < 0; }
    bool KeepsRealTime() const { return IsLoading(); }
    bool IsDone(double seconds) const { return !IsLoading() && seconds > _start + _wishes.Seconds; }
    void Finish() const;  // writes the strip

private:
    void Begin(double seconds);
    void KeepPicture(double second);

    Wishes _wishes;
    std::filesystem::path _pictures;
    Strip _strip{360, 640};
    Thumb _thumb;
    bool _isWindowOpen = false;
    double _start = -1, _nextPicture = 0;
};
