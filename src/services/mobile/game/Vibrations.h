#pragma once
#include <cstdint>
#include <vector>

namespace Kelmar::Mobile {

class VibrationIntensity {  // how long the phone vibrates, in milliseconds: a longer vibration feels stronger
public:
    constexpr explicit VibrationIntensity(std::int64_t duration) : _duration(duration) {}
    constexpr operator std::int64_t() const { return _duration; }
    static const VibrationIntensity Light, Moderate, Strong;

private:
    std::int64_t _duration;
};
inline constexpr VibrationIntensity VibrationIntensity::Light{9}, VibrationIntensity::Moderate{12}, VibrationIntensity::Strong{20};

// Vibrates the phone. Does nothing on a device that cannot vibrate.
struct Vibrations {
    static void Vibrate(std::int64_t milliseconds);                             // does nothing if the player has turned vibrations off
    static void Vibrate(const std::vector<std::int64_t>& pattern, int repeat);  // vibrates even if the player has turned vibrations off
    static bool VibrationsEnabled();
    static void SetVibrationsEnabled(bool enabled);
};

}  // namespace Kelmar::Mobile
