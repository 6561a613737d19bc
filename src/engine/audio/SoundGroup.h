#pragma once
#include <string>
#include <vector>

#include "engine/audio/SoundClip.h"
#include "engine/scene/Component.h"

namespace Engine {

struct SoundVariation {
    static void Describe(TypeBuilder<SoundVariation>& type);
    std::string _Name;
    Ref<SoundClip> _Clip;
    float _Volume = 1, _Pitch = 1;
};

// A sound with one or more variations, of which AudioManager::Play() plays one. The name of the group is the name of its object, which must
// be a direct child of the AudioManager. Changes of the volume and the pitch also affect sounds that are already playing, but
// SoundOptions::Pitch replaces the pitch.
class SoundGroup : public Component {
public:
    static void Describe(TypeBuilder<SoundGroup>& type);

    const std::string& Bus() const { return _Bus; }
    float Volume() const { return _Volume; }
    void SetVolume(float volume) { _Volume = volume; }
    float Pitch() const { return _Pitch; }
    void SetPitch(float pitch) { _Pitch = pitch; }
    bool Loops() const { return _Loop; }
    const std::vector<SoundVariation>& Variations() const { return _Variations; }

private:
    std::string _Bus;
    float _Volume = 1, _Pitch = 1;
    bool _Loop = false;
    std::vector<SoundVariation> _Variations;
};

}  // namespace Engine
