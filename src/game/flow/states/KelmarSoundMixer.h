#pragma once
#include "engine/content/DataAsset.h"

namespace Engine {
class AudioMixerSnapshot;
}

namespace Kelmar::Sound {

class KelmarSoundMixer : public Engine::DataAsset {  // settings asset: the mixer snapshots of the game states
public:
    static void Describe(Engine::TypeBuilder<KelmarSoundMixer>& type);
    Engine::Ref<Engine::AudioMixerSnapshot> SnapshotLowPass() const { return _SnapshotLowPass; }
    Engine::Ref<Engine::AudioMixerSnapshot> SnapshotNormal() const { return _SnapshotNormal; }

private:
    Engine::Ref<Engine::AudioMixerSnapshot> _SnapshotLowPass, _SnapshotNormal;
};

}  // namespace Kelmar::Sound
