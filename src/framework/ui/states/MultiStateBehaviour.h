#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "framework/ui/states/StatePreset.h"

namespace Orvik::StateControls::StateChange {

// Shows one of several visual states. Content defines the states and which of them is shown first. Code selects a state by its
// case-sensitive id, or by an enumeration value that has the id as its name.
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

// Activates the scene objects of the current state and deactivates the objects of all other states.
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
