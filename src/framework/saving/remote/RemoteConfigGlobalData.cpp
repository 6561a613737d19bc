#include "framework/saving/remote/RemoteConfigGlobalData.h"

#include <algorithm>

#include "engine/core/Error.h"
#include "engine/core/Text.h"
#include "engine/core/TryOrLog.h"

using namespace Engine;

namespace Orvik::RemoteData {
namespace {

bool IsJsonNull(std::string_view text) { return text.substr(text.find_first_not_of(" \t\r\n")).starts_with("null"); }

}  // namespace

void RemoteKeyValuePair::Describe(TypeBuilder<RemoteKeyValuePair>& type) {
    type.Field<&RemoteKeyValuePair::Key>("Key").Field<&RemoteKeyValuePair::Value>("Value");
}

void RemoteConfigGlobalData::Describe(TypeBuilder<RemoteConfigGlobalData>& type) {
    type.Base<DataAsset>()
        .Field<&RemoteConfigGlobalData::_DefaultValues>("_DefaultValues")
        .Field<&RemoteConfigGlobalData::_UpdatedDataAssets>("_UpdatedDataAssets");
}

void RemoteConfigGlobalData::Init(const RemoteDictionary& remoteDictionary) {
    ParseDictionary(remoteDictionary.empty() ? Defaults() : remoteDictionary);
    for (const Ref<DataAsset>& asset : _UpdatedDataAssets) {
        auto* updatable = Cast<IRemoteConfigUpdatable>(asset.Get());
        if (updatable) TryOrLog([&] { updatable->OnRemoteUpdate(); }, asset);
    }
}

RemoteDictionary RemoteConfigGlobalData::Defaults() const {
    RemoteDictionary defaults;
    for (const RemoteKeyValuePair& pair : _DefaultValues) {
        const auto hasSameKey = [&](const auto& entry) { return entry.first == pair.Key; };
        const bool isDuplicate = std::any_of(defaults.begin(), defaults.end(), hasSameKey);
        if (isDuplicate) throw DuplicateKeyError("'" + Name() + "' has two default values for '" + pair.Key + "'");
        defaults.emplace_back(pair.Key, pair.Value);
    }
    return defaults;
}

void RemoteConfigGlobalData::ParseDictionary(const RemoteDictionary& dictionary) {
    _localValues.clear();
    _overrideValues.clear();
    for (const auto& [key, text] : dictionary)
        if (!Text::IsBlank(text)) AddValue(key, text);
}

void RemoteConfigGlobalData::AddValue(const std::string& key, const std::string& text) {
    // This key contains a JSON object with further values for testing. The object is also stored below, like any other value.
    if (key == "debug_overrides") {
        if (IsJsonNull(text)) return;
        ParseOverrides(text);
    }

    const RemoteDataValue value(text);
    _localValues[key] = value;

    // A key such as "speed_TEST" contains a value for testing, which is stored as "speed", too.
    constexpr std::string_view overrideSuffix = "_TEST";
    if (key.ends_with(overrideSuffix)) {
        const std::string overriddenKey = key.substr(0, key.size() - overrideSuffix.size());
        _overrideValues[overriddenKey] = value;
    }
}

void RemoteConfigGlobalData::ParseOverrides(const std::string& text) {
    const std::optional<JsonTree> overrides = JsonTree::ParseObject(text);
    if (!overrides) return;
    for (const JsonTree& member : overrides->Children()) {
        std::string value = member.Text();
        if (!Text::IsBlank(value)) _overrideValues.try_emplace(std::string(member.Name()), std::move(value));
    }
}

bool RemoteConfigGlobalData::TryGetValue(const std::string& id, RemoteDataValue& result) const {
    const auto found = _localValues.find(id);
    result = found == _localValues.end() ? RemoteDataValue() : found->second;
    return result.HasValue();
}

}  // namespace Orvik::RemoteData
