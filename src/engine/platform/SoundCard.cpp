#include "engine/platform/SoundCard.h"

#include <AL/alc.h>
#include <dlfcn.h>

#include <cstdlib>

namespace Engine {
namespace {

using ErrorHandler = void (*)(const char* file, int line, const char* function, int error, const char* format, ...);
void Ignore(const char*, int, const char*, int, const char*, ...) {}

void QuietenDrivers() {
    setenv("ALSOFT_LOGLEVEL", "0", 0);  // read with the library's first call
    void* driver = dlopen("libasound.so.2", RTLD_LAZY);
    if (!driver) return;
    if (void* setHandler = dlsym(driver, "snd_lib_error_set_handler")) reinterpret_cast<int (*)(ErrorHandler)>(setHandler)(Ignore);
}

}  // namespace

ALCdevice_struct* OpenSoundCard() {
    static const bool isQuiet = (QuietenDrivers(), true);
    static_cast<void>(isQuiet);
    return alcOpenDevice(nullptr);
}

}  // namespace Engine
