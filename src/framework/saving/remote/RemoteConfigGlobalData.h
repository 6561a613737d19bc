#pragma once
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "engine/content/DataAsset.h"
#include "engine/core/Type.h"
#include "framework/saving/remote/RemoteDataValue.h"

namespace Orvik::RemoteData {

using RemoteDictionary = std::vector<std::pair<std::string, std::string>>;  // key and text, in the service's order

class IRemoteConfigUpdatable {  // a data asset that takes new values; listed in the settings asset below
public:
    virtual ~IRemoteConfigUpdatable() = default;
    virtual void OnRemoteUpdate() = 0;
};

struct RemoteKeyValuePair {
    static void Describe(Engine::TypeBuilder<RemoteKeyValuePair>& type);
    std::string Key, Value;
};

// The remote values of this run, a settings asset. Before the fetch has ended it holds none, and when the fetch brings none the
// authored defaults. Others ask for them through RemoteConfigFetcher.
class RemoteConfigGlobalData : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<RemoteConfigGlobalData>& type);

    void Init(const RemoteDictionary& remoteDictionary);                     // none: the defaults; then the listed assets are told
    bool TryGetValue(const std::string& id, RemoteDataValue& result) const;  // false also for an empty text
    // Values set for trying things out: the members of "debug_overrides", and K from "K_TEST". Lookups never read them.
    const std::map<std::string, RemoteDataValue>& OverrideValues() const { return _overrideValues; }

private:
    void ParseDictionary(const RemoteDictionary& dictionary);
    bool ParseOverrides(const std::string& text);  // false: the entry is to be skipped
    RemoteDictionary Defaults() const;

    std::vector<RemoteKeyValuePair> _DefaultValues;
    std::vector<Engine::Ref<Engine::DataAsset>> _UpdatedDataAssets;
    std::map<std::string, RemoteDataValue> _localValues, _overrideValues;
};

}  // namespace Orvik::RemoteData
