#pragma once
#include <algorithm>

#include "engine/content/DataAsset.h"
#include "engine/core/Error.h"
#include "framework/rewards/display/RewardDisplay.h"

namespace Orvik::Rewards::Displays {

enum class DisplayListModificationType : int { Unmodified = 0, Replace = 1, AddAndRemove = 2 };
inline std::array<Engine::EnumName, 3> EnumNames(DisplayListModificationType) {
    return {{{"Unmodified", 0}, {"Replace", 1}, {"AddAndRemove", 2}}};
}

class ARewardDisplayPreset : public Engine::DataAsset {  // a template with a display on its root, and its pool settings
public:
    static void Describe(Engine::TypeBuilder<ARewardDisplayPreset>& type);
    ARewardDisplay* GetDisplayInTemplate() const;  // for queries such as CanDisplay(); it is never shown
    ARewardDisplay& GetDisplay(Engine::Ref<Engine::Transform> parentTransform, bool worldPositionStays = false);  // pooled or new
    ARewardDisplay& InstantiateDisplay(Engine::Ref<Engine::Transform> parentTransform, bool worldPositionStays = false);

    bool Pooled = false;
    int InitInstances = 4;  // made when the pool starts
    int MaxPoolSize = 8;

protected:
    DisplayListModificationType DisplayListModification = DisplayListModificationType::Unmodified;

private:
    Engine::Ref<Engine::SceneObject> _displayTemplate;
};

// A display can contain displays of nested rewards; its preset can change the list of presets that these use. Earlier presets in a list
// have priority.
template <class TPreset> class ARewardDisplayPresetOf : public ARewardDisplayPreset {
public:
    using List = std::vector<Engine::Ref<TPreset>>;
    static void Describe(Engine::TypeBuilder<ARewardDisplayPresetOf>& type) {
        type.template Name<TPreset>("Orvik.Rewards.Displays.ARewardDisplayPreset")
            .template Base<ARewardDisplayPreset>()
            .template Field<&ARewardDisplayPresetOf::ReplaceByDisplayPresets>("ReplaceByDisplayPresets")
            .template Field<&ARewardDisplayPresetOf::AddDisplayPresets>("AddDisplayPresets")
            .template Field<&ARewardDisplayPresetOf::RemoveDisplayPresets>("RemoveDisplayPresets");
    }
    List GetDisplayPresetsForNestedDisplays(const List& displayPresets) const {
        if (DisplayListModification == DisplayListModificationType::Unmodified) return displayPresets;
        if (DisplayListModification == DisplayListModificationType::Replace) return ReplaceByDisplayPresets;
        if (DisplayListModification != DisplayListModificationType::AddAndRemove)
            throw Engine::ArgumentRangeError("DisplayListModification", static_cast<int>(DisplayListModification));
        List presets = displayPresets;
        for (const auto& preset : RemoveDisplayPresets)
            if (const auto found = std::find(presets.begin(), presets.end(), preset); found != presets.end()) presets.erase(found);
        for (const auto& preset : AddDisplayPresets)
            if (std::find(presets.begin(), presets.end(), preset) == presets.end()) presets.push_back(preset);
        return presets;
    }

private:
    List ReplaceByDisplayPresets, AddDisplayPresets, RemoveDisplayPresets;
};

class RewardDefinitionDisplayPreset : public ARewardDisplayPresetOf<RewardDefinitionDisplayPreset> {
public:
    static void Describe(Engine::TypeBuilder<RewardDefinitionDisplayPreset>& type) { type.Base<ARewardDisplayPresetOf>(); }
    virtual bool CanDisplayRewardDefinition(const IRewardDefinition& rewardDefinition) const;
    static RewardDefinitionDisplayPreset* GetDisplayPresetForDefinition(const List& displayPresets,
                                                                        const IRewardDefinition& rewardDefinition);
};
class RewardInstanceDisplayPreset : public ARewardDisplayPresetOf<RewardInstanceDisplayPreset> {
public:
    static void Describe(Engine::TypeBuilder<RewardInstanceDisplayPreset>& type) { type.Base<ARewardDisplayPresetOf>(); }
    bool CanDisplayRewardInstance(IRewardInstance& rewardInstance) const;
    static RewardInstanceDisplayPreset* GetDisplayPresetForInstance(const List& displayPresets, IRewardInstance& rewardInstance);
};

class AvailableRewardDefinitionDisplays : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<AvailableRewardDefinitionDisplays>& type);
    // Both return null if no preset supports the reward. The caller must set the parent of the display.
    RewardDefinitionDisplayPreset* GetDisplayPresetForDefinition(const IRewardDefinition& rewardDefinition) const;
    ABaseRewardDefinitionDisplay* GetDisplayForDefinition(const IRewardDefinition& rewardDefinition) const;
    RewardDefinitionDisplayPreset::List Displays;
};
class AvailableRewardInstanceDisplays : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<AvailableRewardInstanceDisplays>& type);
    RewardInstanceDisplayPreset* GetDisplayPresetForInstance(IRewardInstance& rewardInstance) const;
    ABaseRewardInstanceDisplay* GetDisplayForInstance(IRewardInstance& rewardInstance) const;
    RewardInstanceDisplayPreset::List Displays;
};

// Shows a reward below `parent` with the display of its preset; returns false if there is no preset. If the display is a container for
// several rewards (TContainer), showParts is called before showWhole. A container whose ShouldCreateInstance() returns false is not
// instantiated: its template creates the displays of the parts directly below `parent`.
template <class TContainer, class ShowParts, class ShowWhole>
bool ShowReward(ARewardDisplayPreset* preset, Engine::Ref<Engine::Transform> parent, ShowParts showParts, ShowWhole showWhole) {
    ARewardDisplay* display = preset ? preset->GetDisplayInTemplate() : nullptr;
    if (!display) return false;
    const auto* container = Engine::Cast<TContainer>(display);
    const bool isInstantiated = !container || container->ShouldCreateInstance();
    if (isInstantiated) display = &preset->GetDisplay(parent);
    if (container) showParts(*Engine::Cast<TContainer>(display));
    if (isInstantiated) showWhole(*display);
    return true;
}

}  // namespace Orvik::Rewards::Displays
