#include "engine/audio/SoundName.h"

#include <set>

#include "engine/audio/AudioManager.h"
#include "engine/audio/SoundGroup.h"
#include "engine/content/Content.h"
#include "engine/content/ContentWalk.h"
#include "engine/core/ProcessState.h"
#include "engine/core/Text.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

struct AvailableSounds {
    std::set<std::string, std::less<>> Groups, Buses;
    bool IsCollected = false;
};

void CollectNames(AvailableSounds& names) {
    names.IsCollected = true;
    for (const Ref<SceneObject>& manager : Content::LoadAll<SceneObject>()) {
        const auto* sounds = manager->Get<AudioManager>();
        if (!sounds) continue;
        ForEachValue<AudioBus>(*sounds, [&](const AudioBus& bus) { names.Buses.insert(bus._Name); });
        for (const Transform& child : manager->GetTransform().Children())
            if (child.Get<SoundGroup>()) names.Groups.insert(child.Name());
    }
}

}  // namespace

void CheckSounds(const Object& object, std::vector<std::string>& errors) {
    static constinit ProcessState<AvailableSounds> sounds;
    if (!sounds->IsCollected) CollectNames(*sounds);
    ForEachValue<SoundName>(object, [&](const SoundName& name) {
        if (!Text::IsBlank(name) && !sounds->Groups.contains(name)) errors.push_back("unknown sound '" + name + "'");
    });
    const auto* group = Cast<SoundGroup>(&object);
    if (!group) return;
    if (!sounds->Buses.contains(group->Bus())) errors.push_back("unknown bus '" + group->Bus() + "'");
    if (group->Variations().empty()) errors.emplace_back("there is no variation to play");
}

}  // namespace Engine
