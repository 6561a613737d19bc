#pragma once
#include <string>

#include "engine/audio/AudioManager.h"
#include "engine/audio/SoundName.h"

namespace Engine {

// Plays a sound group at the position of its object. Disabling the component stops the sound. SetVolume() and SetPitch() also affect a
// sound that is already playing.
class AudioSource : public Component {
public:
    static void Describe(TypeBuilder<AudioSource>& type);

    void Play();  // restarts the sound if it is already playing
    void Stop() { _voice.Stop(); }
    bool IsPlaying() const { return _voice.IsPlaying(); }
    float Volume() const { return _Volume; }  // 1 plays the sound group at its normal volume, 0.5 at half of it
    void SetVolume(float volume);
    float Pitch() const { return _Pitch; }  // 1 plays the sound group at its normal pitch, 2 an octave higher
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
