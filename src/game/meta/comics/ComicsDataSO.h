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

// Saved state of one comic page. Every change dispatches SetDirtySignal, then StateUpdatedSignal.
class ComicDataSO : public Engine::RefTarget {
public:
    static void Describe(Engine::TypeBuilder<ComicDataSO>& type);

    bool IsUnlocked() const { return _IsUnlocked; }
    void SetIsUnlocked(bool unlocked);  // also sets IsNew to the same value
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

// Saved states of all comic pages, by the save IDs of the pages' definitions. Forwards the signals of the states.
class ComicsDataSO : public Engine::RefTarget {
public:
    static void Describe(Engine::TypeBuilder<ComicsDataSO>& type);

    // Returns the saved state of the page. If there is none, creates a new one.
    ComicDataSO& GetComicData(const Orvik::Saving::DefinitionTranslation::ISavedDefinition& comicDefinition);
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
