#pragma once
#include <string_view>

#include "game/playback/effects/AOneShotFxBehaviour.h"

namespace Engine {
class ParticleSystem;
class RichTextLabel;
}  // namespace Engine

namespace Kelmar {

class OneShotParticleSystem : public AOneShotFxBehaviour {
public:
    static void Describe(Engine::TypeBuilder<OneShotParticleSystem>& type);

protected:
    void Play() override;

private:
    Engine::Ref<Engine::ParticleSystem> particles;  // defaults to the particle system on the same object
};

// A text that fades in, rises and fades out. Ignores slow motion.
class OneShotFloatingText : public AOneShotFxBehaviour {
public:
    static void Describe(Engine::TypeBuilder<OneShotFloatingText>& type);
    void SetText(std::string_view text);

protected:
    void Play() override;

private:
    Engine::Ref<Engine::RichTextLabel> textComponent;
    float fadeInDuration = 0.3f, fadeOutDuration = 2, floatDuration = 3, floatDistance = 1.5f;
};

}  // namespace Kelmar
