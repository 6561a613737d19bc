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
    bool IsMissing = false;
};
Statics& Shared() {
    static constinit ProcessState<Statics> statics;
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
        Shared().Instance = {};
        Shared().IsMissing = false;
    });
}

int GlobalData::DataAssetData::CompareTo(const DataAssetData* other) const {
    if (other == this) return 0;
    if (!other) return 1;
    const auto nameOf = [](const DataAssetData& data) { return data._DataAsset ? data._DataAsset->Name() : std::string(); };
    const int order = nameOf(*this).compare(nameOf(*other));
    return (order > 0) - (order < 0);
}

GlobalData* GlobalData::Instance() {
    Statics& shared = Shared();
    if (!shared.Instance && !shared.IsMissing) {
        shared.Instance = Content::Load<GlobalData>(FILE_PATH);
        shared.IsMissing = !shared.Instance;
        if (shared.IsMissing)
            Log::Error("The content folder has no 'GlobalData': no settings can be found.");
        else
            shared.WhenLoaded.Resolve(shared.Instance);
    }
    return shared.Instance.Get();
}

Promise<Ref<GlobalData>> GlobalData::WhenGlobalDataLoadedPromise() { return Shared().WhenLoaded; }

void GlobalData::OnRuntimeMethodLoad() {
    if (GlobalData* instance = Instance()) instance->BuildMap();
}

void GlobalData::OnEnable() { BuildMap(); }
void GlobalData::OnDisable() {
    _dataDictionary = {};
    Statics& shared = Shared();
    if (shared.Instance.Get() != this) return;
    shared.Instance = nullptr;
    shared.IsMissing = true;  // so that services that are destroyed later do not load it again
}

void GlobalData::BuildMap() {
    if (_dataDictionary.Count() != 0) return;
    for (const DataAssetData& data : _RegisteredDataAssets) {
        if (const Type* type = data._Settings.Type()) TryOrLog([&] { Register(*type, data._DataAsset); }, data._DataAsset);
    }
}

void GlobalData::Register(const Type& type, Ref<DataAsset> data) {
    if (const Ref<DataAsset>* previous = _dataDictionary.Find(&type))
        if (auto* callback = Cast<IGlobalDataUnregisteredCallback>(previous->Get())) callback->OnUnregisteredFromGlobalData();
    _dataDictionary[&type] = data;
    if (auto* callback = Cast<IGlobalDataRegisteredCallback>(data.Get())) callback->OnRegisteredInGlobalData();
}

bool GlobalData::Unregister(const Type& type) {
    const Ref<DataAsset>* data = _dataDictionary.Find(&type);
    if (!data) return false;
    if (auto* callback = Cast<IGlobalDataUnregisteredCallback>(data->Get())) callback->OnUnregisteredFromGlobalData();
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
