#pragma once
#include <string>
#include <vector>

#include "engine/scene/Component.h"

namespace Engine {
class SoundClip;
}

namespace Kelmar::Sound {

// Base class for components that load their sound clips on demand. OnWake() puts a silent placeholder into each SoundClip field that is
// listed in _PropertyNames but not in _IgnoredProperties. Inicialize() replaces a placeholder with the real clip.
class SoundModel : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SoundModel>& type);
    static SoundModel* Instance();  // the instance that woke last, or null if it no longer exists

    // Loads and returns the real clip for a placeholder. Returns any other clip unchanged.
    Engine::Ref<Engine::SoundClip> Inicialize(Engine::Ref<Engine::SoundClip> clip);
    // These two setters have no effect. To mute sounds or music, use SoundManager.
    void SetIsSoundEnabled(bool /*enabled*/) {}
    void SetIsMusicEnabled(bool /*enabled*/) {}

protected:
    void OnWake() override;

private:
    struct Placeholder {
        Engine::StrongRef<Engine::SoundClip> Silence;
        void* FieldAddress;
        std::string Path;
    };
    void InsertPlaceholder(const Engine::ValueType& fieldType, void* fieldAddress, const std::string& clipPath);
    const std::string* FindClipPath(const std::string& fieldName) const;  // returns null if the field has no path

    std::vector<std::string> _IgnoredProperties;
    std::vector<std::string> _PropertyNames, _Paths;  // _Paths[i] is the path of the clip for the field _PropertyNames[i]
    std::vector<Placeholder> _placeholders;
};

}  // namespace Kelmar::Sound
