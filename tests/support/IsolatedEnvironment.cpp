#include "tests/support/IsolatedEnvironment.h"

IsolatedEnvironment::IsolatedEnvironment() {
    for (const char* name : {"LANGUAGE", "DISPLAY", "WAYLAND_DISPLAY", "XDG_CONFIG_HOME", "XDG_CACHE_HOME"}) unsetenv(name);
    setenv("LC_ALL", "C.UTF-8", 1);
    setenv("no_proxy", "*", 1);
}

// The address sanitizer reads this at the start. Else its leak detector takes what a loaded library keeps for each thread for something
// else, if that happens to lie at the start of a page, and crashes: now and then after drawing. It finds the same leaks without.
extern "C" const char* __asan_default_options() { return "intercept_tls_get_addr=0"; }

// The thread sanitizer reads this. It does not see how the libraries that draw and sound guard what their own threads share.
extern "C" const char* __tsan_default_suppressions() { return "race:_dri.so\nrace:libgallium\nrace:libopenal\nrace:libpulse\n"; }
