#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/core/Text.h"
#include "framework/saving/remote/RemoteConfigFetcher.h"

// Remote values that authored data names by id.
namespace Orvik::RemoteData {

enum class RemoteUpdateResolveResult : int { Fail = 0, Success = 1 };
template <class T> using RemoteUpdateResolveDelegate = Engine::Callback<void(const T& value, RemoteUpdateResolveResult result)>;

// Resolves one remote value, or the part of it under a path of keys. Without an id, value or part, and for one that is no T, the
// delegate gets an empty value and Fail. It is called once: at once, or when the values have come.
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

// A value that code names by id, read once: before the fetch has ended it stays the default.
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

struct PlatformDependentBool {  // one flag a platform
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
