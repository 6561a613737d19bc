#include "engine/platform/SoundCard.h"

#include <AL/alc.h>
#include <dlfcn.h>
#include <sys/mman.h>
#include <unistd.h>

#include <cstdlib>
#include <string>

namespace Engine {
namespace {

using ErrorHandler = void (*)(const char* file, int line, const char* function, int error, const char* format, ...);
void Ignore(const char*, int, const char*, int, const char*, ...) {}

// OpenAL reads these settings only from a file, so they are written to one that exists only in memory. Without "allow-moves", the sound
// would stay on the loudspeaker when the player connects headphones. Without "channels", a game that is started on a headset in a call
// would stay mono on every other device.
void ConfigureOpenAl() {
    constexpr std::string_view settings = "channels=stereo\n[pulse]\nallow-moves=true\n";
    const int file = memfd_create("alsoft.conf", MFD_CLOEXEC);
    if (file < 0 || write(file, settings.data(), settings.size()) < 0) return;
    setenv("ALSOFT_CONF", ("/proc/" + std::to_string(getpid()) + "/fd/" + std::to_string(file)).c_str(), 0);
}

bool SilenceDrivers() {
    setenv("ALSOFT_LOGLEVEL", "0", 0);
    setenv("PULSE_LOG_SYSLOG", "1", 0);
    void* driver = dlopen("libasound.so.2", RTLD_LAZY);
    if (!driver) return false;
    if (void* setHandler = dlsym(driver, "snd_lib_error_set_handler")) reinterpret_cast<int (*)(ErrorHandler)>(setHandler)(Ignore);
    return true;
}

}  // namespace

void PrepareSoundLibrary() { [[maybe_unused]] static const bool isPrepared = (ConfigureOpenAl(), SilenceDrivers()); }

ALCdevice* OpenSoundCard() {
    PrepareSoundLibrary();
    return alcOpenDevice(nullptr);
}

}  // namespace Engine
