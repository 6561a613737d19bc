#pragma once
#include <string>

#include "engine/audio/AudioManager.h"
#include "engine/audio/SoundName.h"

namespace Engine {

// Plays a sound group at the position of its object. Disabling the component stops the sound. Changes of the volume and the pitch also
// affect a sound that is already playing.
class AudioSource : public Component {
public:
    static void Describe(TypeBuilder<AudioSource>& type);

    void Play();  // restarts the sound if it is already playing
    void Stop() { _voice.Stop(); }
    bool IsPlaying() const { return _voice.IsPlaying(); }
    float Volume() const { return _Volume; }  // multiplied by the volume of the sound group
    void SetVolume(float volume);
    float Pitch() const { return _Pitch; }  // multiplied by the pitch of the sound group
    void SetPitch(float pitch);

protected:
    void OnEnable() override;
    void OnDisable() override { Stop(); }

private:
    SoundName _Group;
    float _Volume = 1, _Pitch = 1;
    bool _PlayOnEnable = true;
    SoundVoice _voice;
};

}  // namespace Engine
