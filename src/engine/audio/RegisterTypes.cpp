#include "engine/RegisterEngine.h"
#include "engine/audio/AudioDevice.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/SoundGroup.h"
#include "engine/audio/SoundName.h"
#include "engine/content/Content.h"
#include "engine/scene/Loop.h"

namespace Engine {

void RegisterAudioTypes() {
    RegisterType<AudioBus>();
    RegisterType<AudioManager>();
    RegisterType<AudioMixerSnapshot>();
    RegisterType<AudioSource>();
    RegisterType<SoundClip>();
    RegisterType<SoundVariation>();
    RegisterType<SoundGroup>();

    Content::AddReader(".wav", SoundClip::Read);
    Content::AddCheck(&CheckSounds);
    Loop::AddToPhase(Phase::LateFrame, [](float, float) { AudioManager::UpdateAll(); });
    Loop::AddAtStop([] { AudioDevice::Instance().Close(); });
}

}  // namespace Engine
