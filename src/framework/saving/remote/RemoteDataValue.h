#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/MathTypes.h"
#include "engine/json/JsonTree.h"
#include "framework/saving/SaveFormat.h"

namespace Orvik::RemoteData {

// One value that was set from outside: a text, often a JSON object with values of its own. The plain readers throw a FormatError for
// a text of another form; whoever cannot be sure of it asks HasValue and uses the Try forms.
class RemoteDataValue {
public:
    static constexpr const char *BOOLEAN_TRUE_PATTERN = "^(1|true|t|yes|y|on)$", *BOOLEAN_FALSE_PATTERN = "^(0|false|f|no|n|off|)$";

    RemoteDataValue() = default;
    explicit RemoteDataValue(std::string text);
    explicit RemoteDataValue(Engine::JsonTree token);

    const std::string& StringValue() const { return _StringValue; }
    bool HasValue() const { return !_StringValue.empty(); }
    bool BooleanValue() const;
    int IntValue() const;
    std::int64_t LongValue() const;
    float FloatValue() const { return static_cast<float>(DoubleValue()); }
    double DoubleValue() const;
    Engine::Vec2 Vector2Value() const;  // the first two items of a JSON value; zero when there are fewer
    const std::optional<Engine::JsonTree>& JsonTokenValue() const { return _backingJsonToken; }  // none: no JSON object

    template <class T> bool TryGetTypedValue(T& result) const {  // in the form of the save files; T() and a warning when it has another
        try {
            result = Saving::JsonDataStorageUtils::Deserialize<T>(_StringValue);
            return true;
        } catch (const std::exception& error) {
            LogUnreadable(error);
            result = T();
            return false;
        }
    }
    template <class T> T TypedValue() const {
        T result{};
        TryGetTypedValue(result);
        return result;
    }

    // "M.a[1].b" inside a JSON object; a blank path is the value itself.
    bool TryGetChildValue(std::string_view path, RemoteDataValue& result) const;
    bool TryGetChildValue(const std::vector<std::string>& splitPath, RemoteDataValue& result) const;

private:
    void LogUnreadable(const std::exception& error) const;

    std::string _StringValue;
    std::optional<Engine::JsonTree> _backingJsonToken;
};

}  // namespace Orvik::RemoteData
