#pragma once
#include "engine/scene/Component.h"

// Shows the view on the same object when the scene starts.
class ShownView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ShownView>& type);

protected:
    void OnStart() override;
};
