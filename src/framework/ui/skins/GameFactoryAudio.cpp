#include "framework/ui/skins/GameFactoryAudio.h"

#include "engine/audio/AudioManager.h"
#include "engine/audio/SoundGroup.h"
#include "engine/scene/Instantiate.h"
#include "framework/ui/skins/GameFactorySkin.h"

using namespace Engine;

namespace Orvik::GameFactory::Utils {

void GameFactoryAudioGroupHandler::Describe(TypeBuilder<GameFactoryAudioGroupHandler>& type) {
    type.Base<Component>().Field<&GameFactoryAudioGroupHandler::audioGroupName>("audioGroupName");
}
SoundGroup* GameFactoryAudioGroupHandler::AudioGroup() {
    if (!_audioGroup) _audioGroup = Get<SoundGroup>();
    return _audioGroup.Get();
}

void GameFactoryAudioManager::Describe(TypeBuilder<GameFactoryAudioManager>& type) { type.Base<Component>(); }
Skin::GameFactorySkin* GameFactoryAudioManager::CurrentGameFactorySkin() { return GameFactory::GetCurrentSkin<Skin::GameFactorySkin>(); }
void GameFactoryAudioManager::OnWake() { AudioManager::SignalWillWake().AddListener({this, &GameFactoryAudioManager::OnBeforeAudioAwake}); }

void GameFactoryAudioManager::OnBeforeAudioAwake(AudioManager& audioManager) {
    const Skin::GameFactorySkin* skin = CurrentGameFactorySkin();
    if (!skin) return;
    Transform& manager = audioManager.GetTransform();
    for (int i = manager.ChildCount() - 1; i >= 0; --i)
        if (manager.Child(i).Get<GameFactoryAudioGroupHandler>()) DestroyNow(&manager.Child(i).GetSceneObject());
    for (const auto& reference : skin->AudioGroups().GetAllReferences()) {
        Ref<GameFactoryAudioGroupHandler> group;
        if (skin->AudioGroups().TryGetValue(reference.Get(), group)) Instantiate(group, &manager)->UpdateName();
    }
}

}  // namespace Orvik::GameFactory::Utils
