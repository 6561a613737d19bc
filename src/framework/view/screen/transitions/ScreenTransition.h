#pragma once
#include <functional>

#include "engine/content/DataAsset.h"
#include "framework/view/screen/ScreenDetail.h"

namespace Engine {
class Image;
class RawImage;
}  // namespace Engine

namespace Orvik::View::Screen::Transitions {

// An animated change from one screen to the next. The functions are called in the order in which they are declared. Cleanup() must remove
// everything that the transition displays, and is also called if the change has failed. Each screen change uses its own copy of the asset,
// so a transition can store its state in members.
class AScreenTransition : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<AScreenTransition>& type);

    virtual Engine::Routine OnOldScreenClosing(std::shared_ptr<ScreenDetail> /*oldScreen*/) { return {}; }  // oldScreen may be null
    virtual void EnableTransitionOverlay() {}
    virtual Engine::Routine OnNewScreenLoaded(std::shared_ptr<ScreenDetail> /*newScreen*/) { return {}; }
    virtual bool DisposeOldScreenBeforeAnimation() const = 0;  // false if Animate() needs both screens
    virtual Engine::Routine Animate() = 0;
    virtual void Cleanup() {}

protected:
    float DeltaTime() const;
    // Calls setProgress() once per frame with the elapsed fraction of the duration. The last value is exactly 1.
    Engine::Routine Play(float duration, std::function<void(float)> setProgress) const;

private:
    bool UseUnscaledDeltaTime = false;
};

// Full-screen images for transitions. Both images are in the BottomUI of the WindowManager, so they cover the screen but not the windows.
// The functions return null if there is no BottomUI.
namespace ScreenTransitionUtils {
Engine::Image* GetOrCreateImage();
Engine::RawImage* GetOrCreateRawImage();
}  // namespace ScreenTransitionUtils

}  // namespace Orvik::View::Screen::Transitions
