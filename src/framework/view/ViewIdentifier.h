#pragma once
#include "engine/content/DataAsset.h"
#include "engine/core/Signal.h"
#include "framework/view/ViewBehaviour.h"

namespace Orvik::View {

// An asset that tells whether a view is visible, for code that has no reference to the view. A ViewStateNotifier updates the asset.
class ViewIdentifier : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<ViewIdentifier>& type);
    Engine::Signal<>& ShowSignal() { return _showSignal; }
    Engine::Signal<>& HideSignal() { return _hideSignal; }
    bool IsVisible() const { return _isVisible; }
    void SetIsVisible(bool visible) { _isVisible = visible; }
    bool IsFirstTimeVisible() const { return _isVisible && _isFirstTime; }
    void OnShow();
    void OnHide();

private:
    Engine::Signal<> _showSignal, _hideSignal;
    bool _isVisible = false, _isFirstTime = true;
};

class ViewStateNotifier : public AViewBehaviour {  // updates a ViewIdentifier when this view is shown or hidden
public:
    static void Describe(Engine::TypeBuilder<ViewStateNotifier>& type);
    Engine::Ref<ViewIdentifier> Identifier() const { return identifier; }

protected:
    void OnShow() override;
    void OnHide() override;

private:
    Engine::Ref<ViewIdentifier> identifier;
};

}  // namespace Orvik::View
