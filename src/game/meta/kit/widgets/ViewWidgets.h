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

class ToggleStatesBar : public Engine::Component {  // a row of lights, of which the first `count` are on
public:
    static void Describe(Engine::TypeBuilder<ToggleStatesBar>& type);
    void SetActiveCount(int count);

private:
    std::vector<Engine::Ref<Orvik::StateControls::Toggle::ToggleState>> _Blips;
};

class HideUntilLevel : public Orvik::View::AViewBehaviour {  // its object is inactive until the player has reached _MinLevelIndex
public:
    static void Describe(Engine::TypeBuilder<HideUntilLevel>& type);
    void OnShowView(Orvik::View::BaseParentViewBehaviour* parentView) override;
    void OnHideView(Orvik::View::BaseParentViewBehaviour* parentView) override;

private:
    void OnNewLevel(const Events::EventNewLevel&) { Refresh(); }
    void Refresh();

    int _MinLevelIndex = 0;  // in the main flow
};

class TapToPlayBand : public Engine::Component {  // shows a band while a tap would start the level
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
