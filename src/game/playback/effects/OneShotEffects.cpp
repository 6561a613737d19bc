#include "game/playback/effects/OneShotEffects.h"

#include "engine/core/TypeBuilder.h"
#include "engine/motion/TransformTweens.h"
#include "engine/motion/UiTweens.h"
#include "engine/render/ParticleSystem.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/text/Label.h"
#include "framework/core/SceneExtensions.h"
#include "framework/data/TweenExtensions.h"

using namespace Engine;
using namespace Orvik;

namespace Kelmar {

void AOneShotFxBehaviour::Describe(TypeBuilder<AOneShotFxBehaviour>& type) { type.Base<Component>(); }
void AOneShotFxBehaviour::Initialize(const SpawnedFxInstanceRecord& record) {
    _record = record;
    Play();
}

void OneShotParticleSystem::Describe(TypeBuilder<OneShotParticleSystem>& type) {
    type.Base<AOneShotFxBehaviour>().Field<&OneShotParticleSystem::particles>("particles");
}
void OneShotParticleSystem::Play() {
    if (!particles) particles = Get<ParticleSystem>();
    particles->Play();
    const float duration = Utils::ParticleSystemExtensions::GetDuration(*particles);
    Core::ExtensionMethods::ComponentExtensions::InvokeAfterTime(*this, {this, &OneShotParticleSystem::RequestDespawn}, duration);
}

void OneShotFloatingText::Describe(TypeBuilder<OneShotFloatingText>& type) {
    type.Base<AOneShotFxBehaviour>()
        .Field<&OneShotFloatingText::textComponent>("textComponent")
        .Field<&OneShotFloatingText::fadeInDuration>("fadeInDuration")
        .Field<&OneShotFloatingText::fadeOutDuration>("fadeOutDuration")
        .Field<&OneShotFloatingText::floatDuration>("floatDuration")
        .Field<&OneShotFloatingText::floatDistance>("floatDistance");
}
void OneShotFloatingText::SetText(std::string_view text) { textComponent->SetText(text); }
void OneShotFloatingText::Play() {
    RichTextLabel& text = *textComponent;
    Transform& transform = text.GetTransform();

    // Stop the previous animation and reset the text.
    Tweens::Kill(*this);
    transform.SetLocalPosition({transform.LocalPosition().x, 0, transform.LocalPosition().z});
    Utils::GraphicExtensionMethods::SetAlpha(text, 0);

    // Let the text float upwards, fade in at the start, and fade out at the end.
    TweenSequence sequence = Tweens::Sequence(*this);
    sequence.Insert(0, Tweens::Fade(text, 1, fadeInDuration).SetEase(Ease::InOutCubic));
    sequence.Insert(0, Tweens::LocalMoveY(transform, floatDistance, floatDuration));
    sequence.Insert(floatDuration - fadeOutDuration, Tweens::Fade(text, 0, fadeOutDuration));
    sequence.OnComplete({this, &OneShotFloatingText::RequestDespawn});
    sequence.SetUnscaled();
}

}  // namespace Kelmar
