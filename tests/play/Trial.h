#pragma once
#include <filesystem>
#include <string>

#include "tests/support/Thumb.h"

// A look at one's own work: the first levels consist of the given section, and the hero carries the given weapon, earned or not. It is
// played by itself, or rests behind the given window, and leaves a picture every half second.
class Trial {
public:
    struct Wishes {
        std::string Section, Weapon, Window;  // by the names of their files, or a weapon's save id; none: as the game has it
        double Seconds = 20;          // of play
    };
    static Wishes Read(int count, char** words);  // of the command line, with what "kelmar" takes; others: std::invalid_argument

    Trial(Wishes wishes, std::filesystem::path pictures);  // what does not exist: std::invalid_argument
    void AfterFrame(double seconds);
    bool IsLoading() const { return _start < 0; }
    bool KeepsRealTime() const { return IsLoading(); }
    bool IsDone(double seconds) const { return !IsLoading() && seconds > _start + _wishes.Seconds; }

private:
    void Begin(double seconds);

    Wishes _wishes;
    std::filesystem::path _pictures;
    Thumb _thumb;
    bool _isWindowOpen = false;
    double _start = -1, _nextPicture = 0;
};
