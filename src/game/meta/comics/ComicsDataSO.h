#pragma once
#include <memory>
#include <string>

#include "engine/core/OrderedMap.h"
#include "engine/core/Signal.h"
#include "engine/core/Type.h"

namespace Orvik::Saving::DefinitionTranslation {
class ISavedDefinition;
}
namespace Kelmar::Comics {

// What the player has seen of one comic page. Every change asks for a save first, then tells those who show the page.
class ComicDataSO : public Engine::Living {
public:
    static void Describe(Engine::TypeBuilder<ComicDataSO>& type);

    bool IsUnlocked() const { return _IsUnlocked; }
    void SetIsUnlocked(bool unlocked);  // a page that is unlocked is new, one that is locked is not
    bool IsNew() const { return _IsNew; }
    void SetIsNew(bool isNew);
    void Unlock() { SetIsUnlocked(true); }
    void SetDirty() { SetDirtySignal.Dispatch(); }
    void InvokeStateUpdated() { StateUpdatedSignal.Dispatch(); }

    Engine::Signal<> StateUpdatedSignal, SetDirtySignal;

private:
    void OnChanged();
    bool _IsUnlocked = false, _IsNew = false;
};

// The records of all pages, by the save ids of their definitions. Its signals pass on those of every record.
class ComicsDataSO : public Engine::Living {
public:
    static void Describe(Engine::TypeBuilder<ComicsDataSO>& type);

    ComicDataSO& GetComicData(const Orvik::Saving::DefinitionTranslation::ISavedDefinition& comicDefinition);  // made when missing
    void RegisterComic(ComicDataSO* record);
    void UnregisterComic(ComicDataSO* record);
    void WriteDefaults();
    void OnLoaded();
    void SetDirty() { SetDirtySignal.Dispatch(); }
    void DispatchStateUpdatedSignal() { StateUpdatedSignal.Dispatch(); }

    Engine::Signal<> SetDirtySignal, StateUpdatedSignal;

private:
    Engine::OrderedMap<std::string, std::shared_ptr<ComicDataSO>> _comicsData;
};

}  // namespace Kelmar::Comics
