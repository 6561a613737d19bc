#include "game/flow/states/KelmarSoundMixer.h"

#include "engine/audio/AudioManager.h"

using namespace Engine;

namespace Kelmar::Sound {

void KelmarSoundMixer::Describe(TypeBuilder<KelmarSoundMixer>& type) {
    type.Base<DataAsset>()
        .Field<&KelmarSoundMixer::_SnapshotLowPass>("_SnapshotLowPass")
        .Field<&KelmarSoundMixer::_SnapshotNormal>("_SnapshotNormal");
}

}  // namespace Kelmar::Sound
