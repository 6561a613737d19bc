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

static void RemoveSkinSoundGroups(const Transform& managerTransform) {
    for (int i = managerTransform.ChildCount() - 1; i >= 0; --i) {
        const Transform& child = managerTransform.Child(i);
        if (child.Get<GameFactoryAudioGroupHandler>()) DestroyNow(&child.GetSceneObject());
    }
}

void GameFactoryAudioManager::OnBeforeAudioAwake(AudioManager& audioManager) {
    const Skin::GameFactorySkin* skin = CurrentGameFactorySkin();
    if (!skin) return;
    Transform& managerTransform = audioManager.GetTransform();
    RemoveSkinSoundGroups(managerTransform);

    // Add the sound groups of the current skin.
    for (const auto& reference : skin->AudioGroups().GetAllReferences()) {
        Ref<GameFactoryAudioGroupHandler> groupTemplate;
        if (!skin->AudioGroups().TryGetValue(reference.Get(), groupTemplate)) continue;
        GameFactoryAudioGroupHandler* group = Instantiate(groupTemplate, &managerTransform);
        group->UpdateName();
    }
}

}  // namespace Orvik::GameFactory::Utils
