#include "services/mobile/game/Vibrations.h"

#include "engine/core/TryOrLog.h"
#include "engine/platform/Phone.h"
#include "framework/saving/game/AppDataSO.h"
#include "framework/saving/game/SaveData.h"

using Engine::Phone;

namespace Kelmar::Mobile {

void Vibrations::Vibrate(std::int64_t milliseconds) {  // called for each shot, which an error of the phone must not prevent
    Engine::TryOrLog([&] {
        if (VibrationsEnabled() && Phone::Current().CanVibrate()) Phone::Current().Vibrate(milliseconds);
    });
}
void Vibrations::Vibrate(const std::vector<std::int64_t>& pattern, int repeat) {
    if (Phone::Current().CanVibrate()) Phone::Current().Vibrate(pattern, repeat);
}
bool Vibrations::VibrationsEnabled() { return Data::SaveData::AppData().VibrationsOn(); }
void Vibrations::SetVibrationsEnabled(bool enabled) { Data::SaveData::AppData().SetVibrationsOn(enabled); }

}  // namespace Kelmar::Mobile
