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

void Phone::OpenAddress(const std::string& address) {
    const std::size_t schemeEnd = address.find("://");
    const std::string scheme = Text::ToLower(address.substr(0, schemeEnd));
    const bool isSupported = schemeEnd != address.npos && (scheme == "http" || scheme == "https" || scheme == "market");
    const bool isPrintable = std::none_of(address.begin(), address.end(), [](unsigned char c) { return c <= ' ' || c == 0x7f; });
    if (!isPrintable || !isSupported)
        Log::Warning("Only http, https and market addresses can be opened, not '" + address + "'.");
    else if (SDL_OpenURL(address.c_str()) != 0)
        Log::Warning("The address " + address + " cannot be opened: " + SDL_GetError());
}

void Phone::ShowToast(const std::string&, bool) {}
void Phone::ShareText(const std::string&, const std::string&, bool) {}
bool Phone::MoveToBackground() { return false; }
bool Phone::CanVibrate() { return false; }
void Phone::Vibrate(std::int64_t) {}
void Phone::Vibrate(const std::vector<std::int64_t>&, int) {}

}  // namespace Engine
