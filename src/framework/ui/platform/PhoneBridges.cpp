#include "framework/ui/platform/PhoneBridges.h"

#include "engine/platform/Phone.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Controls.h"

using namespace Engine;

namespace Orvik::Utils {

bool AndroidToast::ShowMessage(const std::string& message, bool longDuration) {
    Phone::Current().ShowToast(message, longDuration);
    return true;
}
void NativeShare::ShareText(const std::string& text, const std::string& subject, bool asJson) {
    Phone::Current().ShareText(text, subject, asJson);
}

void OpenWebsiteButton::Describe(TypeBuilder<OpenWebsiteButton>& type) {
    type.Base<Component>()
        .Field<&OpenWebsiteButton::_AndroidURL>("_AndroidURL")
        .Field<&OpenWebsiteButton::_IosURL>("_IosURL")
        .Field<&OpenWebsiteButton::_button>("_button");
}
Engine::Button* OpenWebsiteButton::Button() {
    if (!_button) _button = Get<Engine::Button>();
    return _button.Get();
}
void OpenWebsiteButton::OnWake() {
    if (Engine::Button* button = Button()) button->SignalClicked().AddListener({this, &OpenWebsiteButton::OnClick});
}
void OpenWebsiteButton::OnClick() {
    if (!_AndroidURL.empty()) Phone::Current().OpenUrl(_AndroidURL);
}

void PlatformObjectDisabler::Describe(TypeBuilder<PlatformObjectDisabler>& type) {
    type.Base<Component>()
        .Field<&PlatformObjectDisabler::DisableInIos>("DisableInIos")
        .Field<&PlatformObjectDisabler::DisableInAndroid>("DisableInAndroid")
        .Field<&PlatformObjectDisabler::DisableInRelease>("DisableInRelease");
}
void PlatformObjectDisabler::OnEnabled() {
    if (DisableInAndroid || DisableInRelease) GetSceneObject().SetActive(false);
}

}  // namespace Orvik::Utils
