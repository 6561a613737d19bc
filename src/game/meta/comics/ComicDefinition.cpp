#include "game/meta/comics/ComicDefinition.h"

#include "game/meta/comics/ComicPageController.h"

using namespace Engine;

namespace Kelmar::Comics {

void ComicDefinition::Describe(TypeBuilder<ComicDefinition>& type) {
    type.Base<SavedDefinition>()
        .Field<&ComicDefinition::_UnlockType>("_UnlockType")
        .Field<&ComicDefinition::_PageTemplate>("_PageTemplate")
        .Field<&ComicDefinition::_StoryEvents>("_StoryEvents");
}
bool ComicDefinition::TryUnlock() {
    if (_linkedSaveData->IsUnlocked()) return false;
    if (_UnlockType && !_UnlockType->IsUnlocked()) return false;
    _linkedSaveData->Unlock();
    return true;
}
void ComicDefinition::ExecuteStoryEvents() const {
    for (const auto& event : _StoryEvents)
        if (event) event->Execute();
}

}  // namespace Kelmar::Comics
