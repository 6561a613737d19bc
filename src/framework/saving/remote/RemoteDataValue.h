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

// A remote value is a string, which can contain a JSON object. Getters such as IntValue throw an error if the string cannot be converted;
// TryGetTypedValue returns false instead.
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
    Engine::Vec2 Vector2Value() const;  // the first two items of JsonTokenValue(), or zero if there are fewer than two
    // Returns nullopt if the value is neither a JSON object nor a part of a JSON object.
    const std::optional<Engine::JsonTree>& JsonTokenValue() const { return _backingJsonToken; }

    // Converts the JSON text to any type with a Describe() function. If the conversion fails, logs a warning, sets `result` to T() and
    // returns false.
    template <class T> bool TryGetTypedValue(T& result) const {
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

    // Finds a value inside the JSON object by its path, such as "M.a[1].b". With a blank path, `result` is a copy of this value.
    bool TryGetChildValue(std::string_view path, RemoteDataValue& result) const;
    bool TryGetChildValue(const std::vector<std::string>& splitPath, RemoteDataValue& result) const;

private:
    void LogUnreadable(const std::exception& error) const;

    std::string _StringValue;
    std::optional<Engine::JsonTree> _backingJsonToken;
};

}  // namespace Orvik::RemoteData
