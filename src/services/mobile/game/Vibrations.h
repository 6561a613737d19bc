#pragma once
#include <cstdint>
#include <vector>

namespace Kelmar::Mobile {

class VibrationIntensity {  // a duration in milliseconds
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
    static void Vibrate(std::int64_t milliseconds);                             // only if the player's setting allows it
    static void Vibrate(const std::vector<std::int64_t>& pattern, int repeat);  // ignores the player's setting
    static bool VibrationsEnabled();
    static void SetVibrationsEnabled(bool enabled);
};

}  // namespace Kelmar::Mobile
