#pragma once
#include <string>
#include <vector>

#include "engine/scene/Component.h"

namespace Engine {
class SoundClip;
}

namespace Kelmar::Sound {

// Base for components that load their sound clips on demand. On waking, each SoundClip field that is listed in _PropertyNames gets a
// silent placeholder; Inicialize() replaces it by the real clip. This class itself has no such fields.
class SoundModel : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SoundModel>& type);
    static SoundModel* Instance();  // the instance that woke last

    // Loads and returns the real clip for a placeholder. Returns any other clip unchanged.
    Engine::Ref<Engine::SoundClip> Inicialize(Engine::Ref<Engine::SoundClip> clip);
    void SetIsSoundEnabled(bool /*enabled*/) {}  // both setters do nothing: SoundManager mutes the game
    void SetIsMusicEnabled(bool /*enabled*/) {}

protected:
    void OnWake() override;

private:
    struct Placeholder {
        Engine::Held<Engine::SoundClip> Silence;
        void* FieldAddress;
        std::string Path;
    };
    std::vector<std::string> _IgnoredProperties;
    std::vector<std::string> _PropertyNames, _Paths;  // _Paths[i] is the path of the clip for the field _PropertyNames[i]
    std::vector<Placeholder> _placeholders;
};

}  // namespace Kelmar::Sound
