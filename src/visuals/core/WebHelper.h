#pragma once
#include <string>

#include "engine/core/Callback.h"
#include "engine/core/Routine.h"

namespace Brindle::Framework::Core::Helpers {

struct WebHelper {
    // These two functions block. The text is empty if there is no successful reply.
    static std::string GetHtmlFromUri(const std::string& resource, int lenght);  // at most `lenght` bytes
    static bool CheckInternetReachability();

    // The same as coroutines, without blocking.
    static Engine::Routine GetHtmlFromUriAsync(std::string resource, int lenght, Engine::Callback<void(std::string)> done);
    static Engine::Routine CheckInternetReachabilityAsync(Engine::Callback<void(bool)> done);
};

}  // namespace Brindle::Framework::Core::Helpers
