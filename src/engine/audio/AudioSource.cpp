#include "engine/audio/AudioSource.h"

#include "engine/core/TypeBuilder.h"
#include "engine/scene/Transform.h"

namespace Engine {

void AudioSource::Describe(TypeBuilder<AudioSource>& type) {
    type.Base<Component>()
        .Field<&AudioSource::_Group>("_Group")
        .Field<&AudioSource::_Volume>("_Volume")
        .Field<&AudioSource::_Pitch>("_Pitch")
        .Field<&AudioSource::_PlayOnEnable>("_PlayOnEnable")
        .Callable<&AudioSource::Play>("Play")
        .Callable<&AudioSource::Stop>("Stop");
}

void AudioSource::OnEnable() {
    if (_PlayOnEnable) Play();
}

void AudioSource::Play() {
    Stop();
    _voice = AudioManager::Play(_Group, {.Position = SoundPosition::Following(&GetTransform())});
    _voice.SetVolume(_Volume);
    _voice.SetPitch(_Pitch);
}
void AudioSource::SetVolume(float volume) {
    _Volume = volume;
    _voice.SetVolume(volume);
}
void AudioSource::SetPitch(float pitch) {
    _Pitch = pitch;
    _voice.SetPitch(pitch);
}

}  // namespace Engine
