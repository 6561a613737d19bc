#pragma once
#include <functional>

#include "engine/content/DataAsset.h"
#include "framework/view/screen/ScreenDetail.h"

namespace Engine {
class Image;
class RawImage;
}  // namespace Engine

namespace Orvik::View::Screen::Transitions {

// How the passage from one screen to the next looks. One change calls the hooks from top to bottom, on a copy of the asset: fields may
// hold what belongs to this change. Cleanup also comes when the change has failed, and leaves nothing on the screen.
class AScreenTransition : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<AScreenTransition>& type);

    virtual Engine::Routine OnOldScreenClosing(std::shared_ptr<ScreenDetail> /*oldScreen*/) { return {}; }  // none at the first change
    virtual void EnableTransitionOverlay() {}
    virtual Engine::Routine OnNewScreenLoaded(std::shared_ptr<ScreenDetail> /*newScreen*/) { return {}; }
    virtual bool DisposeOldScreenBeforeAnimation() const = 0;  // false: both are there while it animates
    virtual Engine::Routine Animate() = 0;
    virtual void Cleanup() {}

protected:
    float DeltaTime() const;
    Engine::Routine Play(float duration, std::function<void(float)> step) const;  // once a frame, from 0 up to exactly 1

private:
    bool UseUnscaledDeltaTime = false;
};

// Pictures over the whole screen that transitions draw with: below the windows, above all else there. None without window manager.
namespace ScreenTransitionUtils {
Engine::Image* GetOrCreateImage();
Engine::RawImage* GetOrCreateRawImage();
}  // namespace ScreenTransitionUtils

}  // namespace Orvik::View::Screen::Transitions
