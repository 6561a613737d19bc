#include "game/meta/ViewExtensions.h"

#include "engine/scene/Instantiate.h"
#include "game/flow/manager/GameplayManager.h"
#include "game/meta/messages/PopupMessage.h"

using namespace Engine;

namespace Kelmar {

void ViewExtensions::Describe(TypeBuilder<ViewExtensions>& type) {
    type.Base<AServiceManager>()
        .Field<&ViewExtensions::_CurrencyOverlay>("_CurrencyOverlay")
        .Field<&ViewExtensions::_PopupMessageRoot>("_PopupMessageRoot");
}
void ViewExtensions::SetRequiredCurrencies(const ACurrencyOverlay::CurrencyList& currencies) {
    if (_CurrencyOverlay) _CurrencyOverlay->SetWindowCurrencies(currencies);
}
void ViewExtensions::WillRequireCurrencies(const ACurrencyOverlay::CurrencyList& currencies) {
    if (_CurrencyOverlay) _CurrencyOverlay->WillRequireCurrencies(currencies);
}

void ViewExtensions::ShowInMenu(Ref<UI::APopupMessageController> messageTemplate, Preparation initialize) {
    const Callback<void()> show(this, [this, messageTemplate, initialize] {
        UI::APopupMessageController& message = *Instantiate(messageTemplate, _PopupMessageRoot);
        initialize(message);
        message.CompletedSignal.AddListener({&message, [&message] { Destroy(&message.GetSceneObject()); }});
    });
    auto* gameplay = Orvik::Core::AGame::Service<Gameplay::GameplayManager>();
    if (gameplay && gameplay->IsGameplayInProgress())
        gameplay->SignalLevelInitialized.AddOnce(show, Orvik::Utils::CallbackPriority::LowPriority);
    else
        show();
}

}  // namespace Kelmar
