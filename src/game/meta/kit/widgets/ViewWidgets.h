#pragma once
#include <string>
#include <vector>

#include "engine/core/TypeBuilder.h"
#include "framework/view/ComponentViewBehaviours.h"

namespace Engine {
class Light;
}
namespace Kelmar::Events {
struct EventNewLevel;
}
namespace Orvik::StateControls::Toggle {
class ToggleState;
}

namespace Kelmar::UI {

// A row of lights.
class ToggleStatesBar : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ToggleStatesBar>& type);
    void SetActiveCount(int count);  // switches on the first `count` lights and switches off the others

private:
    std::vector<Engine::Ref<Orvik::StateControls::Toggle::ToggleState>> _Blips;
};

// Hides the scene object until the player has reached the level _MinLevelIndex of the main flow.
class HideUntilLevel : public Orvik::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<HideUntilLevel>& type);
    void OnShowView(Orvik::View::BaseParentViewBehaviour* parentView) override;
    void OnHideView(Orvik::View::BaseParentViewBehaviour* parentView) override;

private:
    void OnNewLevel(const Events::EventNewLevel&) { Refresh(); }
    void Refresh();

    int _MinLevelIndex = 0;
};

// Shows a band while a tap on the screen would start the level.
class TapToPlayBand : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TapToPlayBand>& type);

protected:
    void OnFrame() override;

private:
    Engine::Ref<Engine::SceneObject> _band;
};

class OpenLinkOnClick : public Engine::Component {  // requires a Button on the same object
public:
    static void Describe(Engine::TypeBuilder<OpenLinkOnClick>& type);
    void OpenURL();

protected:
    void OnStart() override;

private:
    std::string url;
};

class ViewLightBehaviour : public Orvik::View::AComponentViewBehaviour<Engine::Light> {
public:
    static void Describe(Engine::TypeBuilder<ViewLightBehaviour>& type) { type.Base<AViewBehaviour>(); }
};

}  // namespace Kelmar::UI
