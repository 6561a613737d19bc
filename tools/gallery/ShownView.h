#pragma once
#include "engine/scene/Component.h"

// Shows the view on its object, as a screen or window does.
class ShownView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ShownView>& type);

protected:
    void OnStart() override;
};
