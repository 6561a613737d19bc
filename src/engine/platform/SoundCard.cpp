#include "engine/platform/SoundCard.h"

#include <AL/alc.h>
#include <dlfcn.h>
#include <sys/mman.h>
#include <unistd.h>

#include <cstdlib>
#include <string>

namespace Engine {
namespace {

void SetDefaultEnvironmentVariable(const char* name, const char* value) {
    constexpr int overwrite = 0;  // keeps the value if the player has already set the variable
    setenv(name, value, overwrite);
}

// OpenAL reads these settings from a file, so this function creates a file in memory.
// - "allow-moves" lets the system move the sound to another output device, such as headphones.
// - "channels" selects stereo, even if the game is started while the output device plays mono.
void ConfigureOpenAl() {
    constexpr std::string_view settings = "channels=stereo\n[pulse]\nallow-moves=true\n";
    const int file = memfd_create("alsoft.conf", MFD_CLOEXEC);
    if (file < 0) return;
    if (write(file, settings.data(), settings.size()) < 0) return;
    const std::string path = "/proc/" + std::to_string(getpid()) + "/fd/" + std::to_string(file);
    SetDefaultEnvironmentVariable("ALSOFT_CONF", path.c_str());
}

using ErrorHandler = void (*)(const char* file, int line, const char* function, int error, const char* format, ...);
void IgnoreError(const char*, int, const char*, int, const char*, ...) {}

// Keeps audio drivers from writing messages to the standard error output.
void SilenceDrivers() {
    SetDefaultEnvironmentVariable("ALSOFT_LOGLEVEL", "0");
    SetDefaultEnvironmentVariable("PULSE_LOG_SYSLOG", "1");

    using SetErrorHandler = int (*)(ErrorHandler);
    void* driver = dlopen("libasound.so.2", RTLD_LAZY);
    void* setErrorHandler = driver ? dlsym(driver, "snd_lib_error_set_handler") : nullptr;
    if (setErrorHandler) reinterpret_cast<SetErrorHandler>(setErrorHandler)(IgnoreError);
}

}  // namespace

void PrepareSoundLibrary() {
    // The function that initializes this static variable runs only once, even if several threads call PrepareSoundLibrary().
    [[maybe_unused]] static const bool isPrepared = [] {
        ConfigureOpenAl();
        SilenceDrivers();
        return true;
    }();
}

ALCdevice* OpenSoundCard() {
    PrepareSoundLibrary();
    return alcOpenDevice(nullptr);
}

}  // namespace Engine
