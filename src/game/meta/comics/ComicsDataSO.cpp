#include "game/meta/comics/ComicsDataSO.h"

#include "framework/saving/SavedDefinition.h"

using namespace Engine;

namespace Kelmar::Comics {

void ComicDataSO::Describe(TypeBuilder<ComicDataSO>& type) { type.Json<&ComicDataSO::_IsUnlocked>("u").Json<&ComicDataSO::_IsNew>("n"); }
void ComicDataSO::SetIsUnlocked(bool unlocked) {
    _IsUnlocked = unlocked;
    _IsNew = unlocked;
    OnChanged();
}
void ComicDataSO::SetIsNew(bool isNew) {
    _IsNew = isNew;
    OnChanged();
}
void ComicDataSO::OnChanged() {
    SetDirty();
    InvokeStateUpdated();
}

void ComicsDataSO::Describe(TypeBuilder<ComicsDataSO>& type) { type.Json<&ComicsDataSO::_comicsData>("c"); }

ComicDataSO& ComicsDataSO::GetComicData(const Orvik::Saving::DefinitionTranslation::ISavedDefinition& comicDefinition) {
    std::shared_ptr<ComicDataSO>& record = _comicsData[comicDefinition.SaveID()];
    if (!record) {
        record = std::make_shared<ComicDataSO>();
        RegisterComic(record.get());
    }
    return *record;
}
void ComicsDataSO::RegisterComic(ComicDataSO* record) {
    if (!record) return;
    record->SetDirtySignal.AddListener({this, &ComicsDataSO::SetDirty});
    record->StateUpdatedSignal.AddListener({this, &ComicsDataSO::DispatchStateUpdatedSignal});
}
void ComicsDataSO::UnregisterComic(ComicDataSO* record) {
    if (!record) return;
    record->SetDirtySignal.RemoveListener({this, &ComicsDataSO::SetDirty});
    record->StateUpdatedSignal.RemoveListener({this, &ComicsDataSO::DispatchStateUpdatedSignal});
}
void ComicsDataSO::WriteDefaults() { _comicsData.Clear(); }
void ComicsDataSO::OnLoaded() {
    for (const auto& entry : _comicsData) RegisterComic(entry.Value.get());
}

}  // namespace Kelmar::Comics
