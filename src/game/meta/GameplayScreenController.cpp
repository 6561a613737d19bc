#include "game/meta/GameplayScreenController.h"

#include "engine/core/ProcessState.h"
#include "engine/core/Promise.h"

using namespace Engine;

namespace Kelmar {
namespace {

Promise<>& ScreenActive() {
    static constinit ProcessState<Promise<>> promise;
    return *promise;
}

}  // namespace

void GameplayScreenController::Describe(TypeBuilder<GameplayScreenController>& type) { type.Base<KelmarScreenController>(); }
void GameplayScreenController::DoWhenScreenActive(Callback<void()> callback) { ScreenActive().Then(std::move(callback)); }

void GameplayScreenController::OnScreenActiveChange(bool active) {
    KelmarScreenController::OnScreenActiveChange(active);
    if (active) ScreenActive().Resolve();
}

}  // namespace Kelmar
