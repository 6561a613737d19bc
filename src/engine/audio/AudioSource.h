#pragma once
#include <string>

#include "engine/audio/AudioManager.h"
#include "engine/audio/SoundName.h"

namespace Engine {

// A sound with a place, a volume and a pitch of its own: it plays a group of the audio manager from where its object stands, and ends
// when it is disabled. Changes are heard at once.
class AudioSource : public Component {
public:
    static void Describe(TypeBuilder<AudioSource>& type);

    void Play();  // from the beginning
    void Stop() { _voice.Stop(); }
    bool IsPlaying() const { return _voice.IsPlaying(); }
    float Volume() const { return _Volume; }  // these two multiply the group's
    void SetVolume(float volume);
    float Pitch() const { return _Pitch; }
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
