#pragma once
#include <string>

#include "engine/core/Callback.h"
#include "engine/core/Routine.h"

namespace Brindle::Framework::Core::Helpers {

struct WebHelper {
    // Waits for the response and returns at most the first maxLength bytes. Returns an empty string if the request fails.
    static std::string GetHtmlFromUri(const std::string& url, int maxLength);
    // Loads a test page and returns whether it has the expected title. Waits for the response.
    static bool CheckInternetReachability();

    // The same functions as coroutines, which do not block the game and pass the result to `onDone`.
    static Engine::Routine GetHtmlFromUriAsync(std::string url, int maxLength, Engine::Callback<void(std::string)> onDone);
    static Engine::Routine CheckInternetReachabilityAsync(Engine::Callback<void(bool)> onDone);
};

}  // namespace Brindle::Framework::Core::Helpers
