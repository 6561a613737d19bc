#include "game/flow/FlowProgress.h"

using namespace Engine;

namespace Kelmar {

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
void AGameFlowProgressSO::RecordLevelFail(int levelIndex) {
    _lastFailedLevelFailCount = levelIndex == _lastFailedLevelIndex ? _lastFailedLevelFailCount + 1 : 1;
    _lastFailedLevelIndex = levelIndex;
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void MainGameFlowProgressSO::Describe(TypeBuilder<MainGameFlowProgressSO>& type) {
    type.Base<AGameFlowProgressSO>().Json<&MainGameFlowProgressSO::_currentWorldFlow>("w");
}
void SecretGameFlowProgressSO::Describe(TypeBuilder<SecretGameFlowProgressSO>& type) { type.Base<AGameFlowProgressSO>(); }

}  // namespace Kelmar
