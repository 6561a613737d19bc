#pragma once
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "engine/content/DataAsset.h"
#include "engine/core/Type.h"
#include "framework/saving/remote/RemoteDataValue.h"

namespace Orvik::RemoteData {

using RemoteDictionary = std::vector<std::pair<std::string, std::string>>;  // keys and values

class IRemoteConfigUpdatable {  // for assets that RemoteConfigGlobalData::Init() notifies
public:
    virtual ~IRemoteConfigUpdatable() = default;
    virtual void OnRemoteUpdate() = 0;
};

struct RemoteKeyValuePair {
    static void Describe(Engine::TypeBuilder<RemoteKeyValuePair>& type);
    std::string Key, Value;
};

// The asset that stores the remote values. The asset contains no values before Init(). Use RemoteConfigFetcher to read the values.
class RemoteConfigGlobalData : public Engine::DataAsset {
public:
    static void Describe(Engine::TypeBuilder<RemoteConfigGlobalData>& type);

    void Init(const RemoteDictionary& remoteDictionary);                     // if the dictionary is empty, uses the default values
    bool TryGetValue(const std::string& id, RemoteDataValue& result) const;  // returns false if the value is missing or empty
    // Values for testing, which TryGetValue() does not use: the members of the remote value "debug_overrides", and the remote values whose
    // key ends with "_TEST". The key is stored without this ending: "speed_TEST" becomes "speed".
    const std::map<std::string, RemoteDataValue>& ValueOverrides() const { return _overrideValues; }

private:
    void ParseDictionary(const RemoteDictionary& dictionary);
    void AddValue(const std::string& key, const std::string& text);  // the text must not be blank
    void ParseOverrides(const std::string& text);
    RemoteDictionary Defaults() const;

    std::vector<RemoteKeyValuePair> _DefaultValues;
    std::vector<Engine::Ref<Engine::DataAsset>> _UpdatedDataAssets;  // the assets that Init() notifies
    std::map<std::string, RemoteDataValue> _localValues, _overrideValues;
};

}  // namespace Orvik::RemoteData
