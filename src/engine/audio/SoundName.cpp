#include "engine/audio/SoundName.h"

#include <set>

#include "engine/audio/AudioManager.h"
#include "engine/audio/SoundGroup.h"
#include "engine/content/Content.h"
#include "engine/content/ContentWalk.h"
#include "engine/core/Resettable.h"
#include "engine/core/Text.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

struct AvailableSounds {
    std::set<std::string, std::less<>> SoundNames, BusNames;
    bool IsCollected = false;
};

// Collects the names of the sound groups and buses of all AudioManager templates.
void CollectNames(AvailableSounds& available) {
    available.IsCollected = true;
    for (const Ref<SceneObject>& root : Content::LoadAll<SceneObject>()) {
        const auto* manager = root->Get<AudioManager>();
        if (!manager) continue;
        ForEachValue<AudioBus>(*manager, [&](const AudioBus& bus) { available.BusNames.insert(bus._Name); });
        for (const Transform& child : root->GetTransform().Children())
            if (child.Get<SoundGroup>()) available.SoundNames.insert(child.Name());
    }
}

// Collects the names in the first call.
const AvailableSounds& GetAvailableSounds() {
    static constinit Resettable<AvailableSounds> available;
    if (!available->IsCollected) CollectNames(*available);
    return *available;
}

void CheckSoundNames(const Object& object, const AvailableSounds& available, std::vector<std::string>& errors) {
    ForEachValue<SoundName>(object, [&](const SoundName& name) {
        const bool isUnknown = !Text::IsBlank(name) && !available.SoundNames.contains(name);
        if (isUnknown) errors.push_back("unknown sound '" + name + "'");
    });
}

void CheckSoundGroup(const SoundGroup& group, const AvailableSounds& available, std::vector<std::string>& errors) {
    if (!available.BusNames.contains(group.Bus())) errors.push_back("unknown bus '" + group.Bus() + "'");
    if (group.Variations().empty()) errors.emplace_back("the sound group has no variations");
}

}  // namespace

void CheckSounds(const Object& object, std::vector<std::string>& errors) {
    const AvailableSounds& available = GetAvailableSounds();
    CheckSoundNames(object, available, errors);
    if (const auto* group = Cast<SoundGroup>(&object)) CheckSoundGroup(*group, available, errors);
}

}  // namespace Engine
