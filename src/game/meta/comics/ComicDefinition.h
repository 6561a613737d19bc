#pragma once
#include <memory>
#include <vector>

#include "framework/saving/SavedDefinition.h"
#include "game/meta/comics/ComicUnlockTypes.h"
#include "game/meta/comics/ComicsDataSO.h"
#include "game/meta/comics/StoryEvents.h"

namespace Kelmar::Comics {
class ComicPageController;

// One comic page. ComicsManager links the definition to the saved state of the page.
class ComicDefinition : public Orvik::Saving::DefinitionTranslation::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<ComicDefinition>& type);

    Engine::Ref<ComicPageController> PageTemplate() const { return _PageTemplate; }
    const Engine::Ref<ComicDataSO>& LinkedSaveData() const { return _linkedSaveData; }
    void SetLinkedSaveData(Engine::Ref<ComicDataSO> data) { _linkedSaveData = data; }
    bool TryUnlock();  // returns true if this call has unlocked the page
    void ExecuteStoryEvents() const;

private:
    std::shared_ptr<ComicUnlockType> _UnlockType;  // if null, the first TryUnlock() succeeds
    Engine::Ref<ComicPageController> _PageTemplate;
    std::vector<std::shared_ptr<AStoryEvent>> _StoryEvents;
    Engine::Ref<ComicDataSO> _linkedSaveData;
};

class ComicDefinitionsTranslator : public Orvik::Saving::DefinitionTranslation::ADefinitionsTranslator<ComicDefinition> {
public:
    static void Describe(Engine::TypeBuilder<ComicDefinitionsTranslator>& type) { type.Base<ADefinitionsTranslator>(); }
};

}  // namespace Kelmar::Comics
