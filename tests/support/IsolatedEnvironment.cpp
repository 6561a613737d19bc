#include "tests/support/IsolatedEnvironment.h"

IsolatedEnvironment::IsolatedEnvironment() {
    for (const char* name : {"LANGUAGE", "DISPLAY", "WAYLAND_DISPLAY", "XDG_CONFIG_HOME", "XDG_CACHE_HOME"}) unsetenv(name);
    setenv("LC_ALL", "C.UTF-8", 1);
    setenv("no_proxy", "*", 1);
}

// The address sanitizer reads its options from this function. Without this option, its leak detector sometimes crashes after drawing.
extern "C" const char* __asan_default_options() { return "intercept_tls_get_addr=0"; }

// The thread sanitizer ignores data races in these libraries for graphics and sound. It cannot see how their threads are synchronised and
// would report races that do not exist.
extern "C" const char* __tsan_default_suppressions() { return "race:_dri.so\nrace:libgallium\nrace:libopenal\nrace:libpulse\n"; }
