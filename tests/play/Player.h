#pragma once
#include <filesystem>
#include <string>
#include <vector>

// What the scripted player does, one step after the other: waits for something to be there, taps it, keeps a picture.
class Player {
public:
    explicit Player(std::filesystem::path pictures);
    void AfterFrame(double seconds);  // since the start
    int Finish() const;               // says which steps were never reached, and how many

private:
    struct Step {
        std::string Says;
        std::string WaitsFor = {};  // an active object of this name
        double Pause = 0.5;         // before the next step
        std::string Taps = {};
    };
    static std::vector<Step> Steps();
    static void Tap(const std::string& name);

    std::filesystem::path _pictures;
    std::vector<Step> _steps = Steps();
    std::size_t _next = 0;
    double _notBefore = 0;
};
