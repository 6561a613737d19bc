#include "game/playback/weapons/FireRateLimit.h"

#include "engine/core/Time.h"
#include "framework/core/AGame.h"
#include "framework/core/SceneExtensions.h"

using namespace Engine;
using namespace Orvik::Core;
using ExtensionMethods::ComponentExtensions;

namespace Kelmar::Items::Weapons::Runtime {

double FireRateLimit::CurrentTime() { return Time::UnscaledNow(); }

void FireRateLimit::TryExecute(const Action& action) {
    if (!IsInProgress())
        ExecuteImmediately(action);
    else if (!IsQueued())
        ExecuteDelayed(action);
}
void FireRateLimit::ExecuteImmediately(const Action& action) {
    _inProgressUntil = CurrentTime() + _minInterval;
    action();
}
void FireRateLimit::ExecuteDelayed(const Action& action) {
    _queuedUntil = _inProgressUntil + _minInterval;
    // The game's root object runs the delay, so that the delay continues if the weapon is deactivated.
    AGame* game = AGame::Instance();
    if (!game) return;
    const Action delayedAction(this, [this, action] { ExecuteImmediately(action); });
    const auto delay = static_cast<float>(_queuedUntil - CurrentTime());
    ComponentExtensions::InvokeAfterTimeRealtime(*game, delayedAction, delay);
}

}  // namespace Kelmar::Items::Weapons::Runtime
