#pragma once
#include <string>

#include "engine/core/Callback.h"
#include "engine/core/Routine.h"

namespace Brindle::Framework::Core::Helpers {

struct WebHelper {                                                               // both block; no answer is an empty text
    static std::string GetHtmlFromUri(const std::string& resource, int lenght);  // only so many letters
    static bool CheckInternetReachability();

    // The same for a component's routine, without blocking.
    static Engine::Routine GetHtmlFromUriAsync(std::string resource, int lenght, Engine::Callback<void(std::string)> done);
    static Engine::Routine CheckInternetReachabilityAsync(Engine::Callback<void(bool)> done);
};

}  // namespace Brindle::Framework::Core::Helpers
