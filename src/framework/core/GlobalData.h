#pragma once
#include <vector>

#include "engine/content/Content.h"
#include "engine/content/DataAsset.h"
#include "engine/core/Error.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Promise.h"
#include "engine/core/Resettable.h"
#include "framework/data/UType.h"

// Access to settings assets by their class, without a reference to the asset.
namespace Orvik::Data {

struct IGlobalDataRegisteredCallback {
    virtual ~IGlobalDataRegisteredCallback() = default;
    virtual void OnRegisteredInGlobalData() = 0;
};
struct IGlobalDataUnregisteredCallback {
    virtual ~IGlobalDataUnregisteredCallback() = default;
    virtual void OnUnregisteredFromGlobalData() = 0;
};

// The asset "GlobalData" lists settings classes and their assets. The file is loaded by the first lookup, or when the objects of the first
// scene have woken. Lookups return null or false for classes that are not registered.
class GlobalData : public Engine::DataAsset {
public:
    static constexpr std::string_view FILE_PATH = "GlobalData";

    struct DataSettings {
        static void Describe(Engine::TypeBuilder<DataSettings>& type);
        const Engine::Type* Type() const { return _Type.Type(); }
        DataStructures::UType _Type;
    };
    struct DataAssetData {
        static void Describe(Engine::TypeBuilder<DataAssetData>& type);
        int CompareTo(const DataAssetData* other) const;  // orders entries by the name of the asset; null comes first
        DataSettings _Settings;
        Engine::Ref<Engine::DataAsset> _DataAsset;
    };

    static void Describe(Engine::TypeBuilder<GlobalData>& type);
    static void OnRuntimeMethodLoad();  // called once, when the objects of the first scene have woken

    static GlobalData* Instance();
    static Engine::Promise<Engine::Ref<GlobalData>> WhenGlobalDataLoadedPromise();

    template <class T> static T* Get() {
        T* data = nullptr;
        TryGet(data);
        return data;
    }
    static Engine::DataAsset* Get(const Engine::Type& type);
    // Returns true if T is registered, even with a null asset. Throws InvalidCastError if the asset is of another class.
    template <class T> static bool TryGet(T*& data) {
        Engine::DataAsset* asset = nullptr;
        const bool isRegistered = TryGet(Engine::TypeOf<T>(), asset);
        data = Engine::Cast<T>(asset);
        if (asset && !data) throw Engine::InvalidCastError("'" + asset->Name() + "' is not a " + std::string(Engine::TypeOf<T>().Name()));
        return isRegistered;
    }
    static bool TryGet(const Engine::Type& type, Engine::DataAsset*& data);
    // Appends all registered assets that are of class T or derived from it.
    template <class T, class TBase = T> static void GetAll(std::vector<TBase*>& results) {
        if (GlobalData* instance = Instance())
            for (const auto& entry : instance->_dataDictionary)
                if (T* data = Engine::Cast<T>(entry.Value.Get())) results.push_back(data);
    }
    template <class T> static void RegisterData(Engine::Ref<T> data) {
        if (GlobalData* instance = Instance()) instance->Register(Engine::TypeOf<T>(), data);
    }
    template <class T> static bool UnregisterData() {
        GlobalData* instance = Instance();
        return instance && instance->Unregister(Engine::TypeOf<T>());
    }
    template <class T> static bool UnregisterData(Engine::Ref<T> data) {
        Engine::DataAsset* registered = nullptr;
        return TryGet(Engine::TypeOf<T>(), registered) && registered == data.Get() && UnregisterData<T>();
    }
    template <class T> static bool IsTypeRegistered() {
        Engine::DataAsset* data = nullptr;
        return TryGet(Engine::TypeOf<T>(), data);
    }
    // Returns the class of each entry in the file. The class is null if the name in the file is unknown.
    static std::vector<const Engine::Type*> GetAllRegisteredTypes();

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void BuildMap();
    void Register(const Engine::Type& type, Engine::Ref<Engine::DataAsset> data);
    bool Unregister(const Engine::Type& type);

    std::vector<DataAssetData> _RegisteredDataAssets;
    Engine::OrderedMap<const Engine::Type*, Engine::Ref<Engine::DataAsset>> _dataDictionary;
};

// Base of settings classes that have a single instance. Instance() returns the first asset of class T in the content folder "Settings". If
// that folder contains none, Instance() searches all content files. If there is no such asset at all, Instance() creates one with default
// values.
template <class T> class Settings : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<Settings>& type) { type.template Name<T>("Orvik.Data.Settings").template Base<DataAsset>(); }
    static T& Instance() {
        static constinit Engine::Resettable<Engine::Ref<T>> instance;
        if (!*instance) {
            std::vector<Engine::Ref<T>> found = Engine::Content::LoadAll<T>("Settings");
            if (found.empty()) found = Engine::Content::LoadAll<T>();
            *instance = found.empty() ? Engine::Ref<T>(&Engine::Content::Make<T>()) : found.front();
        }
        return **instance;
    }
    static bool HasInstance() { return Engine::Ref<T>(&Instance()) != nullptr; }
};

}  // namespace Orvik::Data
