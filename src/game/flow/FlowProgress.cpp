#include "game/flow/FlowProgress.h"

#include <algorithm>

#include "framework/saving/SaveObject.h"

using namespace Engine;

namespace Kelmar {
namespace {

constexpr int MaxPlausibleIndex = 100'000'000;  // a save file with higher indices is damaged

}  // namespace

void AGameFlowProgressSO::Describe(TypeBuilder<AGameFlowProgressSO>& type) {
    type.Json<&AGameFlowProgressSO::_currentLevelIndex>("lv")
        .Json<&AGameFlowProgressSO::_maxVisitedLevelIndex>("lvV")
        .Json<&AGameFlowProgressSO::_lastFailedLevelIndex>("lvF")
        .Json<&AGameFlowProgressSO::_lastFailedLevelFailCount>("lvFC")
        .Json<&AGameFlowProgressSO::_currentLevelProgressProgressState>("lvS");
}
void AGameFlowProgressSO::WriteDefaults() {
    _maxVisitedLevelIndex = -1;
    _lastFailedLevelIndex = -1;
    _lastFailedLevelFailCount = 0;
}
void AGameFlowProgressSO::OnLoaded() {
    for (int* index : {&_currentLevelIndex, &_maxVisitedLevelIndex, &_lastFailedLevelIndex})
        *index = std::clamp(*index, -1, MaxPlausibleIndex);
    Orvik::Saving::ClampCounts(_lastFailedLevelFailCount);
}
void AGameFlowProgressSO::RecordLevelFail(int levelIndex) {
    if (levelIndex != _lastFailedLevelIndex) _lastFailedLevelFailCount = 0;
    ++_lastFailedLevelFailCount;
    _lastFailedLevelIndex = levelIndex;
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void MainGameFlowProgressSO::Describe(TypeBuilder<MainGameFlowProgressSO>& type) {
    type.Base<AGameFlowProgressSO>().Json<&MainGameFlowProgressSO::_currentWorldFlow>("w");
}
void MainGameFlowProgressSO::OnLoaded() {
    AGameFlowProgressSO::OnLoaded();
    if (!_currentWorldFlow) return;
    const auto isPlausible = [](int index) { return index >= 0 && index <= MaxPlausibleIndex; };
    if (!isPlausible(_currentWorldFlow->WorldIndex) || !isPlausible(_currentWorldFlow->StartIndex))
        _currentWorldFlow = nullptr;  // MainGameFlow will generate a new world
}
void SecretGameFlowProgressSO::Describe(TypeBuilder<SecretGameFlowProgressSO>& type) { type.Base<AGameFlowProgressSO>(); }

}  // namespace Kelmar
