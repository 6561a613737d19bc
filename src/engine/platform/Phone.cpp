#include "engine/platform/Phone.h"

#include <SDL_error.h>
#include <SDL_misc.h>

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/platform/ReplaceableService.h"

namespace Engine {

Phone& Phone::Current() { return ReplaceableService<Phone, Phone>::Current(); }
void Phone::Use(std::unique_ptr<Phone> phone) { ReplaceableService<Phone, Phone>::Use(std::move(phone)); }

void Phone::OpenUrl(const std::string& url) {
    const std::size_t schemeEnd = url.find("://");
    const std::string scheme = Text::ToLower(url.substr(0, schemeEnd));
    const bool isSupported = schemeEnd != url.npos && (scheme == "http" || scheme == "https" || scheme == "market");

    // A URL cannot contain spaces or control characters.
    const auto isSpaceOrControl = [](unsigned char character) { return character <= ' ' || character == 0x7f; };
    const bool isWellFormed = std::none_of(url.begin(), url.end(), isSpaceOrControl);

    if (!isSupported || !isWellFormed)
        Log::Warning("Only http, https and market addresses can be opened, not '" + url + "'.");
    else if (SDL_OpenURL(url.c_str()) != 0)
        Log::Warning("The address " + url + " cannot be opened: " + SDL_GetError());
}

void Phone::ShowToast(const std::string&, bool) {}
void Phone::ShareText(const std::string&, const std::string&, bool) {}
bool Phone::MoveToBackground() { return false; }
bool Phone::CanVibrate() { return false; }
void Phone::Vibrate(std::int64_t) {}
void Phone::Vibrate(const std::vector<std::int64_t>&, int) {}

}  // namespace Engine
