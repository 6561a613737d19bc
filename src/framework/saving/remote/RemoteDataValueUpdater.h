#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/core/Text.h"
#include "framework/saving/remote/RemoteConfigFetcher.h"

namespace Orvik::RemoteData {

enum class RemoteUpdateResolveResult : int { Fail = 0, Success = 1 };
template <class T> using RemoteUpdateResolveDelegate = Engine::Callback<void(const T& value, RemoteUpdateResolveResult result)>;

// A reference to a remote value, which is set in content files. `_RemoteKeyTree` can be a path to a part of the value. UpdateValue() passes
// the value to its callback, either immediately or when the remote values have been fetched. If the value is missing or has the wrong type,
// the callback receives an empty value and the result Fail.
class RemoteDataValueUpdater {
public:
    static void Describe(Engine::TypeBuilder<RemoteDataValueUpdater>& type);
    virtual ~RemoteDataValueUpdater() = default;

    virtual void GetValue(const std::string& id, RemoteConfigFetcher::ResultCallback resultCallback) const = 0;
    void UpdateValue(RemoteUpdateResolveDelegate<RemoteDataValue> resolve) const;
    template <class T> void UpdateValue(RemoteUpdateResolveDelegate<T> resolve) const {
        RemoteUpdateResolveDelegate<RemoteDataValue> convertAndResolve(
            [resolve = std::move(resolve)](const RemoteDataValue& value, RemoteUpdateResolveResult result) {
                T converted{};
                const bool isConverted = result == RemoteUpdateResolveResult::Success && value.TryGetTypedValue(converted);
                resolve(converted, isConverted ? RemoteUpdateResolveResult::Success : RemoteUpdateResolveResult::Fail);
            });
        UpdateValue(std::move(convertAndResolve));
    }

private:
    std::string _RemoteId;
    std::vector<std::string> _RemoteKeyTree;
};

// The first call of Value() reads a remote value and caches it. If the remote values have not been fetched at that time, Value() returns
// the default value from then on.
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
            const RemoteDataValue remoteValue = RemoteConfigFetcher::GetValueImmediately(_remoteConfigID);
            if (remoteValue.HasValue() && remoteValue.TryGetTypedValue(value)) return value;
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

struct PlatformDependentBool {
    static void Describe(Engine::TypeBuilder<PlatformDependentBool>& type);
    bool Value() const { return android; }  // the desktop build uses the value for Android, too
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
