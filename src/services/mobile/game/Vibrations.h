#pragma once
#include <cstdint>
#include <vector>

namespace Kelmar::Mobile {

class VibrationIntensity {  // how long, in milliseconds
public:
    constexpr explicit VibrationIntensity(std::int64_t duration) : _duration(duration) {}
    constexpr operator std::int64_t() const { return _duration; }
    static const VibrationIntensity Light, Moderate, Strong;

private:
    std::int64_t _duration;
};
inline constexpr VibrationIntensity VibrationIntensity::Light{9}, VibrationIntensity::Moderate{12}, VibrationIntensity::Strong{20};

// Short feedback in the player's hand, as long as the saved setting allows it. Without a vibrator nothing happens.
struct Vibrations {
    static void Vibrate(std::int64_t milliseconds);
    static void Vibrate(const std::vector<std::int64_t>& pattern, int repeat);  // whatever the setting says
    static bool VibrationsEnabled();
    static void SetVibrationsEnabled(bool enabled);
};

}  // namespace Kelmar::Mobile
