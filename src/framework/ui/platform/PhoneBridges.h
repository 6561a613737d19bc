#pragma once
#include <string>

#include "engine/core/Type.h"
#include "engine/scene/Component.h"

namespace Engine {
class Button;
}

namespace Orvik::Utils {

struct AndroidToast {
    static bool ShowMessage(const std::string& message, bool longDuration);  // true, also where nothing can be shown
};
struct NativeShare {
    static void ShareText(const std::string& text, const std::string& subject, bool asJson);
};

class OpenWebsiteButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<OpenWebsiteButton>& type);
    Engine::Button* Button();
    const std::string& GetURL() const { return _AndroidURL; }
    void OnClick();

protected:
    void OnWake() override;

private:
    std::string _AndroidURL, _IosURL;
    Engine::Ref<Engine::Button> _button;  // none: the one on its object
};

// Deactivates its object where it is not wanted. The game counts as an Android release wherever it runs.
class PlatformObjectDisabler : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PlatformObjectDisabler>& type);
    void OnEnabled();
    bool DisableInIos = false, DisableInAndroid = false, DisableInRelease = false;

protected:
    void OnStart() override { OnEnabled(); }
};

}  // namespace Orvik::Utils
