#pragma once
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "engine/content/DataAsset.h"
#include "engine/core/Type.h"
#include "framework/saving/remote/RemoteDataValue.h"

namespace Orvik::RemoteData {

using RemoteDictionary = std::vector<std::pair<std::string, std::string>>;  // keys and values, in the order of the service

class IRemoteConfigUpdatable {  // for data assets that RemoteConfigGlobalData notifies of new values
public:
    virtual ~IRemoteConfigUpdatable() = default;
    virtual void OnRemoteUpdate() = 0;
};

struct RemoteKeyValuePair {
    static void Describe(Engine::TypeBuilder<RemoteKeyValuePair>& type);
    std::string Key, Value;
};

// The asset that stores the remote values. It is empty until the fetch has ended. If the fetch returns no values, it contains the authored
// default values. Use RemoteConfigFetcher to read the values.
class RemoteConfigGlobalData : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<RemoteConfigGlobalData>& type);

    void Init(const RemoteDictionary& remoteDictionary);                     // an empty dictionary sets the default values
    bool TryGetValue(const std::string& id, RemoteDataValue& result) const;  // false if the value is missing or empty
    // Values for testing: the members of the remote value "debug_overrides", and each remote value "KEY_TEST" under the name "KEY".
    // TryGetValue does not use them.
    const std::map<std::string, RemoteDataValue>& ValueOverrides() const { return _overrideValues; }

private:
    void ParseDictionary(const RemoteDictionary& dictionary);
    void ParseOverrides(const std::string& text);
    RemoteDictionary Defaults() const;

    std::vector<RemoteKeyValuePair> _DefaultValues;
    std::vector<Engine::Ref<Engine::DataAsset>> _UpdatedDataAssets;  // notified by Init
    std::map<std::string, RemoteDataValue> _localValues, _overrideValues;
};

}  // namespace Orvik::RemoteData
