#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "framework/ui/states/StatePreset.h"

namespace Orvik::StateControls::StateChange {

// Shows one of several states, starting with the authored one. A state is selected by its case-sensitive id, or by the enumeration value
// of that name. ApplyState() returns false if no state has the id, but still stores it as the current one.
class AMultiStateBehaviour : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AMultiStateBehaviour>& type);

    const std::string& CurrentState() const { return currentState; }
    void SetCurrentState(std::string_view stateID) { ApplyState(stateID); }
    virtual bool ApplyState(std::string_view stateID);
    template <Engine::NamedEnum E> bool ApplyState(E stateID) { return ApplyState(Engine::NameOf(stateID)); }

protected:
    void OnWake() override { ApplyState(std::string_view(currentState)); }

    std::string currentState;
};

class MultiStatePresetBehaviour : public AMultiStateBehaviour {
public:
    static void Describe(Engine::TypeBuilder<MultiStatePresetBehaviour>& type);
    using AMultiStateBehaviour::ApplyState;
    bool ApplyState(std::string_view stateID) override;

private:
    std::vector<StatePreset> _statePresets;
};

// Shows the objects of the current state and hides those of all others.
class MultiStateSceneObjectBehaviour : public AMultiStateBehaviour {
public:
    class SceneObjectItem {
    public:
        static void Describe(Engine::TypeBuilder<SceneObjectItem>& type);
        const std::string& StateID() const { return stateID; }
        const std::vector<Engine::Ref<Engine::SceneObject>>& Targets() const { return targets; }
        void SetActive(bool active) const;

    private:
        std::string stateID;
        std::vector<Engine::Ref<Engine::SceneObject>> targets;
    };

    static void Describe(Engine::TypeBuilder<MultiStateSceneObjectBehaviour>& type);
    using AMultiStateBehaviour::ApplyState;
    bool ApplyState(std::string_view stateID) override;

private:
    std::vector<SceneObjectItem> statePresets;
};

}  // namespace Orvik::StateControls::StateChange
