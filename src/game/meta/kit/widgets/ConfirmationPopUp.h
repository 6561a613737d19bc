#pragma once
#include <vector>

#include "engine/core/TryOrLog.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Controls.h"
#include "framework/view/ParentViewBehaviour.h"

namespace Kelmar::UI {

// A panel inside a view that asks the player to confirm an action.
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
        // The panel must also close if the callback throws. Otherwise, the player could confirm again.
        const Engine::Callback<void()> callback = std::exchange(CallbackOnProceedClicked, {});
        Engine::TryOrLog(callback, this);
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
