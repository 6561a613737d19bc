#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/core/Text.h"
#include "framework/saving/remote/RemoteConfigFetcher.h"

namespace Orvik::RemoteData {

enum class RemoteUpdateResolveResult : int { Fail = 0, Success = 1 };
template <class T> using RemoteUpdateResolveDelegate = Engine::Callback<void(const T& value, RemoteUpdateResolveResult result)>;

// An authored reference to a remote value, or to the part of it at the path _RemoteKeyTree. UpdateValue calls back once, as soon as the
// remote values are fetched. If the value is missing or has the wrong type, the callback gets an empty value and Fail.
class RemoteDataValueUpdater {
public:
    static void Describe(Engine::TypeBuilder<RemoteDataValueUpdater>& type);
    virtual ~RemoteDataValueUpdater() = default;

    virtual void GetValue(const std::string& id, RemoteConfigFetcher::ResultCallback resultCallback) const = 0;
    void UpdateValue(RemoteUpdateResolveDelegate<RemoteDataValue> resolve) const;
    template <class T> void UpdateValue(RemoteUpdateResolveDelegate<T> resolve) const {
        UpdateValue(RemoteUpdateResolveDelegate<RemoteDataValue>(
            [resolve = std::move(resolve)](const RemoteDataValue& value, RemoteUpdateResolveResult result) {
                T converted{};
                if (result == RemoteUpdateResolveResult::Success && !value.TryGetTypedValue(converted))
                    result = RemoteUpdateResolveResult::Fail;
                resolve(converted, result);
            }));
    }

private:
    std::string _RemoteId;
    std::vector<std::string> _RemoteKeyTree;
};

// A remote value that is read by the first call of Value() and cached. If the fetch has not ended by then, it keeps the default value.
template <class T> class RemoteConfigField {
public:
    explicit RemoteConfigField(std::string remoteConfigID, std::function<T()> getDefaultValue = {})
        : _remoteConfigID(std::move(remoteConfigID)), _getDefaultValue(std::move(getDefaultValue)) {}

    const T& Value() {
        if (!_hasValue) _value = LoadValue();
        _hasValue = true;
        return _value;
    }
    T LoadValue() const {
        T value{};
        if (!Engine::Text::IsBlank(_remoteConfigID) && RemoteConfigFetcher::IsFetchFinished()) {
            const RemoteDataValue remote = RemoteConfigFetcher::GetValueImmediately(_remoteConfigID);
            if (remote.HasValue() && remote.TryGetTypedValue(value)) return value;
        }
        return GetDefaultValue();
    }
    T GetDefaultValue() const { return _getDefaultValue ? _getDefaultValue() : T(); }

private:
    std::string _remoteConfigID;
    std::function<T()> _getDefaultValue;
    bool _hasValue = false;
    T _value{};
};

struct PlatformDependentBool {  // a flag for each platform
    static void Describe(Engine::TypeBuilder<PlatformDependentBool>& type);
    bool Value() const { return android; }
    bool android = false, ios = false, other = false;
};

}  // namespace Orvik::RemoteData

namespace Orvik::RemoteConfig {

class RemoteConfigValueUpdater : public RemoteData::RemoteDataValueUpdater {
public:
    static void Describe(Engine::TypeBuilder<RemoteConfigValueUpdater>& type);
    void GetValue(const std::string& id, RemoteData::RemoteConfigFetcher::ResultCallback resultCallback) const override;
};

}  // namespace Orvik::RemoteConfig
