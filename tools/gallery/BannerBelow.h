#pragma once
#include "engine/scene/Component.h"

namespace Engine {
class RectTransform;
}

// Shows a banner advert at the bottom of the screen and moves a rectangle up, so that the banner does not cover it.
class BannerBelow : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BannerBelow>& type);

protected:
    void OnStart() override;

private:
    Engine::Ref<Engine::RectTransform> _contentAboveBanner;
};
