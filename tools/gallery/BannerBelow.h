#pragma once
#include "engine/scene/Component.h"

namespace Engine {
class RectTransform;
}

// Shows a banner at the lower edge and moves a rectangle up by the room that it takes, as a screen with banners would.
class BannerBelow : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BannerBelow>& type);

protected:
    void OnStart() override;

private:
    Engine::Ref<Engine::RectTransform> _Above;
};
