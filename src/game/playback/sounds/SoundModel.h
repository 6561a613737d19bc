#pragma once
#include <string>
#include <vector>

#include "engine/scene/Component.h"

namespace Engine {
class SoundClip;
}

namespace Kelmar::Sound {

// Base for a component with many sounds of its own that are to be loaded only once they are needed: when it wakes, each listed field of
// a clip gets a silent one, and Inicialize exchanges that for the real one. By itself it has no such field.
class SoundModel : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SoundModel>& type);
    static SoundModel* Instance();  // the latest that woke

    Engine::Ref<Engine::SoundClip> Inicialize(Engine::Ref<Engine::SoundClip> clip);  // one that is loaded already comes back
    void SetIsSoundEnabled(bool /*enabled*/) {}                                      // these two do nothing: SoundManager has the switches
    void SetIsMusicEnabled(bool /*enabled*/) {}

protected:
    void OnWake() override;

private:
    struct Waiting {
        Engine::Held<Engine::SoundClip> Silence;
        void* Field;
        std::string Path;
    };
    std::vector<std::string> _IgnoredProperties, _PropertyNames, _Paths;  // the path of each name, at its place
    std::vector<Waiting> _waiting;
};

}  // namespace Kelmar::Sound
