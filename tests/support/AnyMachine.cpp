#include "tests/support/AnyMachine.h"

AnyMachine::AnyMachine() {
    for (const char* name : {"LANGUAGE", "DISPLAY", "WAYLAND_DISPLAY", "XDG_CONFIG_HOME", "XDG_CACHE_HOME"}) unsetenv(name);
    setenv("LC_ALL", "C.UTF-8", 1);
    setenv("no_proxy", "*", 1);
}
