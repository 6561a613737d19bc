#include "engine/platform/SoundCard.h"

#include <AL/alc.h>
#include <dlfcn.h>

#include <cstdlib>

namespace Engine {
namespace {

using ErrorHandler = void (*)(const char* file, int line, const char* function, int error, const char* format, ...);
void Ignore(const char*, int, const char*, int, const char*, ...) {}

bool SilenceDrivers() {
    setenv("ALSOFT_LOGLEVEL", "0", 0);
    setenv("PULSE_LOG_SYSLOG", "1", 0);
    void* driver = dlopen("libasound.so.2", RTLD_LAZY);
    if (!driver) return false;
    if (void* setHandler = dlsym(driver, "snd_lib_error_set_handler")) reinterpret_cast<int (*)(ErrorHandler)>(setHandler)(Ignore);
    return true;
}

}  // namespace

void QuietenSoundDrivers() { [[maybe_unused]] static const bool once = SilenceDrivers(); }

ALCdevice* OpenSoundCard() {
    QuietenSoundDrivers();
    return alcOpenDevice(nullptr);
}

}  // namespace Engine
