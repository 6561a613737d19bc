#pragma once
#include <filesystem>
#include <string>
#include <vector>

namespace Engine {
class Host;
}

// What the scripted player does, one step after the other: waits for something to be there, taps it, keeps a picture.
class Player {
public:
    Player(Engine::Host& host, std::filesystem::path pictures);
    void AfterFrame(double seconds);  // since the start
    int Finish() const;               // says which steps were never reached, and how many

private:
    struct Step {
        std::string Says;
        std::string WaitsFor = {};           // an active object of this name
        std::string Taps = {}, Speaks = {};  // a language
        bool PressesBack = false;
        std::string Opens = {};  // a screen
        bool Returns = false;    // from it, at once
        double Pause = 0.6;      // before the next step
    };
    static std::vector<Step> Steps();
    static void Tap(const std::string& name);
    void PressBack();
    static void Open(const std::string& screen, bool returns);

    Engine::Host& _host;
    std::filesystem::path _pictures;
    std::vector<Step> _steps = Steps();
    std::size_t _next = 0;
    double _notBefore = 0;
};
