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

// Creates displays from a template, whose root object has the display component. Can keep unused displays in a pool.
class ARewardDisplayPreset : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<ARewardDisplayPreset>& type);
    // Returns the display that InstantiateDisplay() copies, e.g. to check which rewards it supports. May return null.
    ARewardDisplay* GetDisplayInTemplate() const;
    // Takes a display from the pool if it contains one, and creates a new one otherwise.
    ARewardDisplay& GetDisplay(Engine::Ref<Engine::Transform> parentTransform, bool worldPositionStays = false);
    ARewardDisplay& InstantiateDisplay(Engine::Ref<Engine::Transform> parentTransform, bool worldPositionStays = false);

    bool Pooled = false;
    int InitInstances = 4;  // number of displays that RewardDisplaysPool creates in advance if Pooled is true
    int MaxPoolSize = 8;

protected:
    DisplayListModificationType DisplayListModification = DisplayListModificationType::Unmodified;

private:
    Engine::Ref<Engine::SceneObject> _displayTemplate;
};

// The display of a multi reward contains displays of the rewards inside. By default, these inner displays are chosen from the same list of
// presets as the outer display. The preset of the outer display can define a different list for them. If several presets in a list support
// a reward, the first of them is used.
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
        for (const auto& removedPreset : RemoveDisplayPresets) {
            const auto position = std::ranges::find(presets, removedPreset);
            if (position != presets.end()) presets.erase(position);
        }
        for (const auto& addedPreset : AddDisplayPresets) {
            const bool isInList = std::ranges::find(presets, addedPreset) != presets.end();
            if (!isInList) presets.push_back(addedPreset);
        }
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
    // Returns null if no preset supports the reward.
    RewardDefinitionDisplayPreset* GetDisplayPresetForDefinition(const IRewardDefinition& rewardDefinition) const;
    // Returns a display for the reward, or null if no preset supports the reward. The caller must set the parent of the display.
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

// Shows a reward below `parent` with a display from `preset`. Returns false if `preset` is null or has no display.
// - setReward(display) passes the reward to the display.
// - showContents(container) is called for multi rewards, whose display is a TContainer. It creates the displays of the rewards inside.
//
// If ShouldCreateInstance() returns false, only the displays of the rewards inside are created. Then showContents() receives the display
// component of the template.
template <class TContainer, class ShowContents, class SetReward>
bool ShowReward(ARewardDisplayPreset* preset, Engine::Ref<Engine::Transform> parent, ShowContents showContents, SetReward setReward) {
    ARewardDisplay* templateDisplay = preset ? preset->GetDisplayInTemplate() : nullptr;
    if (!templateDisplay) return false;

    auto* templateContainer = Engine::Cast<TContainer>(templateDisplay);
    if (templateContainer && !templateContainer->ShouldCreateInstance()) {
        showContents(*templateContainer);
        return true;
    }

    ARewardDisplay& display = preset->GetDisplay(parent);
    if (templateContainer) showContents(*Engine::Cast<TContainer>(&display));
    setReward(display);
    return true;
}

}  // namespace Orvik::Rewards::Displays
