#pragma once
#include <array>
#include <string>
#include <vector>

#include "engine/audio/SoundName.h"
#include "engine/core/Type.h"
#include "engine/scene/Component.h"

namespace Engine {
class SoundVoice;
}

namespace Orvik::Sounds {

class PlaySoundGroup : public Engine::Component {
public:
    enum class SoundVariationType : int { PlaySpecific = 0, PlayRandom = 1 };
    friend std::array<Engine::EnumName, 2> EnumNames(SoundVariationType) { return {{{"PlaySpecific", 0}, {"PlayRandom", 1}}}; }
    static void Describe(Engine::TypeBuilder<PlaySoundGroup>& type);
    void PlaySoundAndForget();
    Engine::SoundVoice PlaySound();

    Engine::SoundName GroupName;
    SoundVariationType VariationType = SoundVariationType::PlayRandom;
    std::string VariationName;
    float Volume = 1, Pitch = 1, Delay = 0;
};

class ButtonSound : public PlaySoundGroup {  // plays its sound when the button on the same scene object is clicked
public:
    static void Describe(Engine::TypeBuilder<ButtonSound>& type);
    void OnClicked();

protected:
    void OnWake() override;
};

// Plays sounds for the Animator on the same scene object, whose animation events call PlaySound(int) and PlaySpecificSound() by name.
class AnimatorTriggerSounds : public Engine::Component {
public:
    struct SoundPreset {
        static void Describe(Engine::TypeBuilder<SoundPreset>& type);
        SoundPreset() = default;
        SoundPreset(std::string groupName, std::string variationName, float volume)
            : GroupName(std::move(groupName)), VariationName(std::move(variationName)), Volume(volume) {}
        SoundPreset(std::string groupName, std::string variationName, float volume, float pitch)
            : GroupName(std::move(groupName)), VariationName(std::move(variationName)), Volume(volume), OverridePitch(true), Pitch(pitch) {}
        static SoundPreset GetDefault() { return {}; }

        Engine::SoundName GroupName;
        std::string VariationName;  // if the name is blank, a random variation is played
        float Volume = 1;
        bool OverridePitch = false;
        float Pitch = 1;
    };
    static void Describe(Engine::TypeBuilder<AnimatorTriggerSounds>& type);
    static SoundPreset GetDefaultValue() { return {}; }
    void PlaySound(int index);  // does nothing if the index is out of range
    void PlaySound(const SoundPreset& preset);
    void PlaySpecificSound(const std::string& groupName);

    std::vector<SoundPreset> Sounds;
};

class PlaySoundOnCollision : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PlaySoundOnCollision>& type);
    Engine::SoundName GroupName;

protected:
    virtual void TriggerEvent() {}
    virtual bool Filter(const Engine::Collision&) { return true; }
    void OnCollisionBegan(const Engine::Collision& collision) override;
};

}  // namespace Orvik::Sounds
