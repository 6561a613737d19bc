#pragma once
#include <vector>

#include "engine/core/TryOrLog.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Controls.h"
#include "framework/view/ParentViewBehaviour.h"

namespace Kelmar::UI {

// A panel inside a view that asks the player to confirm an action. Its object is only active while it is shown.
template <class TContext> class AConfirmationPopUp : public Orvik::View::ParentViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<AConfirmationPopUp>& type) {
        type.template Name<TContext>("Kelmar.UI.AConfirmationPopUp")
            .template Base<ParentViewBehaviour>()
            .template Field<&AConfirmationPopUp::_CloseButtons>("_CloseButtons");
    }
    void ShowPopUp(TContext context, Engine::Callback<void()> callbackOnProceed) {
        CallbackOnProceedClicked = std::move(callbackOnProceed);
        Context = std::move(context);
        InitializeWithContext(Context);
        GetSceneObject().SetActive(true);
    }
    void HidePopUp() { GetSceneObject().SetActive(false); }
    void Proceed() {
        // If the callback throws, the panel must still close, or the player could pay again.
        Engine::TryOrLog(std::exchange(CallbackOnProceedClicked, {}), this);
        HidePopUp();
    }
    void Cancel() {
        CallbackOnProceedClicked = {};
        HidePopUp();
    }

protected:
    virtual void Initialize() {
        for (const auto& button : _CloseButtons) button->SignalClicked().AddListener({this, &AConfirmationPopUp::Cancel});
    }
    virtual void Terminate() {
        for (const auto& button : _CloseButtons)
            if (button) button->SignalClicked().RemoveListener({this, &AConfirmationPopUp::Cancel});
    }
    virtual void InitializeWithContext(const TContext& context) = 0;
    void OnShow() override {
        ParentViewBehaviour::OnShow();
        Initialize();
    }
    void OnHide() override {
        Terminate();
        ParentViewBehaviour::OnHide();
    }

    TContext Context{};
    Engine::Callback<void()> CallbackOnProceedClicked;

private:
    std::vector<Engine::Ref<Engine::Button>> _CloseButtons;
};

}  // namespace Kelmar::UI
