#pragma once
#include <memory>

#include "framework/saving/DirtyFlag.h"
#include "game/flow/LevelRecords.h"

namespace Kelmar {

// The player's saved progress in one flow, which is a sequence of levels. Stored in WorldProgressSO, which the setters mark as changed.
class AGameFlowProgressSO : public Engine::RefTarget {
public:
    using DirtyFlag = Orvik::Saving::Dirty::DirtyFlag;
    using LevelStateSO = Definitions::World::SaveDataTypes::LevelStateSO;

    static void Describe(Engine::TypeBuilder<AGameFlowProgressSO>& type);
    virtual ~AGameFlowProgressSO() = default;
    virtual void WriteDefaults();
    virtual void OnLoaded();  // corrects impossible values from a damaged save file
    virtual void SetDirty(DirtyFlag flag) { _setDirtyCallback(flag); }
    void SetSaveCallback(Engine::Callback<void(DirtyFlag)> callback) { _setDirtyCallback = std::move(callback); }

    int CurrentLevelIndex() const { return _currentLevelIndex; }
    void SetCurrentLevelIndex(int index) { SetAndMarkDirty(_currentLevelIndex, index); }
    int MaxVisitedLevelIndex() const { return _maxVisitedLevelIndex; }  // -1 if no level has been visited yet
    void SetMaxVisitedLevelIndex(int index) { SetAndMarkDirty(_maxVisitedLevelIndex, index); }
    const std::shared_ptr<LevelStateSO>& CurrentLevelProgressState() const { return _currentLevelProgressProgressState; }
    void SetCurrentLevelProgressState(std::shared_ptr<LevelStateSO> state) {
        SetAndMarkDirty(_currentLevelProgressProgressState, std::move(state));
    }
    void RecordLevelFail(int levelIndex);
    // Returns the level that the player lost last, or -1 if he has not lost any. failCount restarts when the player loses another level.
    void GetLastFailedLevel(int& levelIndex, int& failCount) const {
        levelIndex = _lastFailedLevelIndex;
        failCount = _lastFailedLevelFailCount;
    }

protected:
    template <class T> void SetAndMarkDirty(T& member, T value) {
        member = std::move(value);
        SetDirty(DirtyFlag::OnPause);
    }

private:
    int _currentLevelIndex = 0, _maxVisitedLevelIndex = 0, _lastFailedLevelIndex = -1, _lastFailedLevelFailCount = 0;
    std::shared_ptr<LevelStateSO> _currentLevelProgressProgressState;  // state at the last checkpoint, or null
    Engine::Callback<void(DirtyFlag)> _setDirtyCallback;
};

class MainGameFlowProgressSO : public AGameFlowProgressSO {
public:
    using WorldFlowInstanceSO = Definitions::World::SaveDataTypes::WorldFlowInstanceSO;
    static void Describe(Engine::TypeBuilder<MainGameFlowProgressSO>& type);
    void OnLoaded() override;
    const std::shared_ptr<WorldFlowInstanceSO>& CurrentWorldFlow() const { return _currentWorldFlow; }
    void SetCurrentWorldFlow(std::shared_ptr<WorldFlowInstanceSO> flow) { SetAndMarkDirty(_currentWorldFlow, std::move(flow)); }
    int CurrentWorldIndex() const { return _currentWorldFlow ? _currentWorldFlow->WorldIndex : 0; }

private:
    std::shared_ptr<WorldFlowInstanceSO> _currentWorldFlow;  // the world of the current level, with its levels; may be null
};

class SecretGameFlowProgressSO : public AGameFlowProgressSO {
public:
    static void Describe(Engine::TypeBuilder<SecretGameFlowProgressSO>& type);
};

}  // namespace Kelmar
