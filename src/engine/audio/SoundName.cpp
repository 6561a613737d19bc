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

struct KnownSounds {
    std::set<std::string, std::less<>> Groups, Buses;
    bool IsRead = false;
};

void Read(KnownSounds& known) {
    known.IsRead = true;
    for (const Ref<SceneObject>& manager : Content::LoadAll<SceneObject>()) {
        const auto* sounds = manager->Get<AudioManager>();
        if (!sounds) continue;
        ForEachValue<AudioBus>(*sounds, [&](const AudioBus& bus) { known.Buses.insert(bus._Name); });
        const Transform& place = manager->GetTransform();
        for (int i = 0; i < place.ChildCount(); ++i)
            if (place.Child(i).Get<SoundGroup>()) known.Groups.insert(place.Child(i).Name());
    }
}

}  // namespace

void CheckSounds(const Object& object, std::vector<std::string>& faults) {
    static constinit ProcessState<KnownSounds> sounds;
    if (!sounds->IsRead) Read(*sounds);
    ForEachValue<SoundName>(object, [&](const SoundName& name) {
        if (!Text::IsBlank(name) && !sounds->Groups.contains(name)) faults.push_back("unknown sound '" + name + "'");
    });
    const auto* group = Cast<SoundGroup>(&object);
    if (!group) return;
    if (!sounds->Buses.contains(group->Bus())) faults.push_back("unknown bus '" + group->Bus() + "'");
    if (group->Variations().empty()) faults.emplace_back("there is no variation to play");
}

}  // namespace Engine
