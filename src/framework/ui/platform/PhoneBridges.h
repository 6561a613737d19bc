#pragma once
#include <string>

#include "engine/core/Type.h"
#include "engine/scene/Component.h"

namespace Engine {
class Button;
}

namespace Orvik::Utils {

struct AndroidToast {
    static bool ShowMessage(const std::string& message, bool longDuration);  // always returns true, even on platforms without toasts
};
struct NativeShare {
    static void ShareText(const std::string& text, const std::string& subject, bool asJson);
};

class OpenWebsiteButton : public Engine::Component {  // opens a web address when a button is clicked
public:
    static void Describe(Engine::TypeBuilder<OpenWebsiteButton>& type);
    Engine::Button* Button();
    const std::string& GetURL() const { return _AndroidURL; }
    void OnClick();

protected:
    void OnWake() override;

private:
    std::string _AndroidURL, _IosURL;
    Engine::Ref<Engine::Button> _button;  // if null, Button() uses the button on the same scene object
};

// Deactivates its scene object on the selected platforms. Every build counts as an Android release build, so DisableInIos has no effect.
class PlatformObjectDisabler : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PlatformObjectDisabler>& type);
    void OnEnabled();
    bool DisableInIos = false, DisableInAndroid = false, DisableInRelease = false;

protected:
    void OnStart() override { OnEnabled(); }
};

}  // namespace Orvik::Utils
