#include "services/mobile/game/Vibrations.h"

#include "engine/core/TryOrLog.h"
#include "engine/platform/Phone.h"
#include "framework/saving/game/AppDataSO.h"
#include "framework/saving/game/SaveData.h"

using Engine::Phone;

namespace Kelmar::Mobile {

void Vibrations::Vibrate(std::int64_t milliseconds) {
    // If the phone reports an error, log it and continue the game without the vibration.
    Engine::TryOrLog([&] {
        const bool shouldVibrate = VibrationsEnabled() && Phone::Current().CanVibrate();
        if (shouldVibrate) Phone::Current().Vibrate(milliseconds);
    });
}
void Vibrations::Vibrate(const std::vector<std::int64_t>& pattern, int repeat) {
    if (Phone::Current().CanVibrate()) Phone::Current().Vibrate(pattern, repeat);
}
bool Vibrations::VibrationsEnabled() { return Data::SaveData::AppData().VibrationsOn(); }
void Vibrations::SetVibrationsEnabled(bool enabled) { Data::SaveData::AppData().SetVibrationsOn(enabled); }

}  // namespace Kelmar::Mobile
