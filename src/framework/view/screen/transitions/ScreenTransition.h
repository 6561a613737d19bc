#pragma once
#include <functional>

#include "engine/content/DataAsset.h"
#include "framework/view/screen/ScreenDetail.h"

namespace Engine {
class Image;
class RawImage;
}  // namespace Engine

namespace Orvik::View::Screen::Transitions {

// An animated change from one screen to the next. Every change copies the asset and calls the functions below from top to bottom, so a
// transition may keep its state in fields. Cleanup is also called if the change has failed; it must remove everything from the screen.
class AScreenTransition : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<AScreenTransition>& type);

    virtual Engine::Routine OnOldScreenClosing(std::shared_ptr<ScreenDetail> /*oldScreen*/) { return {}; }  // null for the first screen
    virtual void EnableTransitionOverlay() {}
    virtual Engine::Routine OnNewScreenLoaded(std::shared_ptr<ScreenDetail> /*newScreen*/) { return {}; }
    virtual bool DisposeOldScreenBeforeAnimation() const = 0;  // false if Animate() needs both screens
    virtual Engine::Routine Animate() = 0;
    virtual void Cleanup() {}

protected:
    float DeltaTime() const;
    // Calls step(progress) once per frame. The last progress is exactly 1.
    Engine::Routine Play(float duration, std::function<void(float)> step) const;

private:
    bool UseUnscaledDeltaTime = false;
};

// Images over the whole screen, for transitions to draw with. They are in the BottomUI of the WindowManager, above everything else there
// but below the windows. Null if there is no WindowManager.
namespace ScreenTransitionUtils {
Engine::Image* GetOrCreateImage();
Engine::RawImage* GetOrCreateRawImage();
}  // namespace ScreenTransitionUtils

}  // namespace Orvik::View::Screen::Transitions
