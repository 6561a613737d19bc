#include "framework/core/GlobalData.h"

#include "engine/core/Log.h"
#include "engine/core/TryOrLog.h"
#include "framework/core/DomainReloadUtil.h"

using namespace Engine;
using Orvik::Core::External::DomainReloadHelper::DomainReloadUtil;

namespace Orvik::Data {
namespace {
struct Statics {
    Ref<GlobalData> Instance;
    Promise<Ref<GlobalData>> WhenLoaded;
    bool IsMissing = false;  // true if the file could not be loaded, or if the asset was destroyed
};
Statics& GetStatics() {
    static constinit Resettable<Statics> statics;
    return *statics;
}
}  // namespace

void GlobalData::DataSettings::Describe(TypeBuilder<DataSettings>& type) { type.Field<&DataSettings::_Type>("_Type"); }
void GlobalData::DataAssetData::Describe(TypeBuilder<DataAssetData>& type) {
    type.Field<&DataAssetData::_Settings>("_Settings").Field<&DataAssetData::_DataAsset>("_DataAsset");
}
void GlobalData::Describe(TypeBuilder<GlobalData>& type) {
    type.Base<DataAsset>().Field<&GlobalData::_RegisteredDataAssets>("_RegisteredDataAssets");
    DomainReloadUtil::RegisterStaticField(TypeOf<GlobalData>(), "_instance", [] {
        GetStatics().Instance = {};
        GetStatics().IsMissing = false;
    });
}

int GlobalData::DataAssetData::CompareTo(const DataAssetData* other) const {
    if (other == this) return 0;
    if (!other) return 1;
    const auto nameOf = [](const DataAssetData& data) { return data._DataAsset ? data._DataAsset->Name() : std::string(); };
    const int order = nameOf(*this).compare(nameOf(*other));
    return (order > 0) - (order < 0);  // -1, 0 or 1
}

GlobalData* GlobalData::Instance() {
    Statics& statics = GetStatics();
    if (statics.Instance || statics.IsMissing) return statics.Instance.Get();

    // Load the file at the first call. If loading fails, later calls return null.
    statics.Instance = Content::Load<GlobalData>(FILE_PATH);
    statics.IsMissing = !statics.Instance;
    if (statics.IsMissing)
        Log::Error("The content file 'GlobalData' is missing, so no settings can be found by their class");
    else
        statics.WhenLoaded.Resolve(statics.Instance);
    return statics.Instance.Get();
}

Promise<Ref<GlobalData>> GlobalData::WhenGlobalDataLoadedPromise() { return GetStatics().WhenLoaded; }

void GlobalData::OnRuntimeMethodLoad() {
    if (GlobalData* instance = Instance()) instance->BuildMap();
}

void GlobalData::OnEnable() { BuildMap(); }
void GlobalData::OnDisable() {
    _dataDictionary = {};
    Statics& statics = GetStatics();
    if (statics.Instance.Get() != this) return;
    statics.Instance = nullptr;
    // Services that are destroyed later may still look up settings. IsMissing prevents these services from loading this asset again.
    statics.IsMissing = true;
}

void GlobalData::BuildMap() {
    if (_dataDictionary.Count() != 0) return;
    for (const DataAssetData& data : _RegisteredDataAssets) {
        if (const Type* type = data._Settings.Type()) TryOrLog([&] { Register(*type, data._DataAsset); }, data._DataAsset);
    }
}

static void NotifyUnregistered(const Ref<DataAsset>& data) {
    if (auto* callback = Cast<IGlobalDataUnregisteredCallback>(data.Get())) callback->OnUnregisteredFromGlobalData();
}

void GlobalData::Register(const Type& type, Ref<DataAsset> data) {
    const Ref<DataAsset>* previous = _dataDictionary.Find(&type);
    if (previous) NotifyUnregistered(*previous);
    _dataDictionary[&type] = data;
    if (auto* callback = Cast<IGlobalDataRegisteredCallback>(data.Get())) callback->OnRegisteredInGlobalData();
}

bool GlobalData::Unregister(const Type& type) {
    const Ref<DataAsset>* data = _dataDictionary.Find(&type);
    if (!data) return false;
    NotifyUnregistered(*data);
    return _dataDictionary.Remove(&type);
}

bool GlobalData::TryGet(const Type& type, DataAsset*& data) {
    GlobalData* instance = Instance();
    const Ref<DataAsset>* found = instance ? instance->_dataDictionary.Find(&type) : nullptr;
    data = found ? found->Get() : nullptr;
    return found != nullptr;
}

DataAsset* GlobalData::Get(const Type& type) {
    DataAsset* data = nullptr;
    TryGet(type, data);
    return data;
}

std::vector<const Type*> GlobalData::GetAllRegisteredTypes() {
    std::vector<const Type*> types;
    if (const GlobalData* instance = Instance())
        for (const DataAssetData& data : instance->_RegisteredDataAssets) types.push_back(data._Settings.Type());
    return types;
}

}  // namespace Orvik::Data
