#include "engine/platform/Preferences.h"

#include <map>
#include <utility>
#include <variant>

#include "engine/core/Log.h"
#include "engine/core/Resettable.h"
#include "engine/json/JsonReader.h"
#include "engine/json/JsonWriter.h"
#include "engine/platform/Files.h"
#include "engine/platform/UnsavedWarning.h"

namespace Engine::Preferences {
namespace {

Files::Path FilePath() { return DataFolder() / "preferences.json"; }

class Store {
public:
    Store() {
        try {
            Load();
        } catch (const IoError& error) {
            LogSavingError(error);
        }
    }

    template <class T> const T* Find(std::string_view key) const {
        const auto found = _values.find(key);
        return found == _values.end() ? nullptr : std::get_if<T>(&found->second);
    }

    template <class T> void Set(std::string_view key, T value) {
        const T* current = Find<T>(key);
        const bool isUnchanged = current && *current == value;
        if (isUnchanged) return;
        _values.insert_or_assign(std::string(key), std::move(value));
        _hasChanged = true;
    }

    void Save() {
        try {
            const bool needsWriting = _hasChanged || (_hasFile && Files::IsMissing(FilePath()));
            if (!needsWriting) return;
            if (!_isLoaded) Load();
            Files::WriteText(FilePath(), ToJson());
            _hasChanged = false;
            _hasFile = true;
        } catch (const IoError& error) {
            LogSavingError(error);
        }
    }

private:
    void Load() {
        try {
            const std::optional<std::string> text = Files::ReadText(FilePath());
            _hasFile = text.has_value();
            if (text) Parse(*text);
        } catch (const JsonError& error) {
            Log::Warning(std::string("The preferences are damaged, the readable ones are used: ") + error.what());
        } catch (const Files::NotATextFileError& error) {
            const std::string copy = Files::MakeBackup(FilePath()).filename().string();
            Log::Warning(std::string("The preferences cannot be read and are kept as '") + copy + "': " + error.what());
        }
        _isLoaded = true;
    }
    // Adds the values of the file, except those that SetInt() or SetText() has already changed: the changed values are newer.
    void Parse(std::string_view text) {
        JsonReader reader(text);
        reader.Consume(JsonKind::ObjectBegin);
        while (reader.Peek().Kind != JsonKind::ObjectEnd) {
            const std::string key(reader.Consume(JsonKind::Key).Text);
            const JsonToken& value = reader.Peek();
            if (value.Kind == JsonKind::Text) _values.try_emplace(key, std::string(value.Text));
            if (value.Kind == JsonKind::Integer && std::in_range<int>(value.Integer))
                _values.try_emplace(key, static_cast<int>(value.Integer));
            reader.Skip();
        }
    }

    std::string ToJson() const {
        constexpr bool isIndented = true;
        std::string text;
        JsonWriter writer(text, isIndented);
        writer.ObjectBegin();
        for (const auto& [key, value] : _values) {
            writer.Key(key);
            const int* number = std::get_if<int>(&value);
            if (number)
                writer.Integer(*number);
            else
                writer.Text(std::get<std::string>(value));
        }
        writer.ObjectEnd();
        return text;
    }

    std::map<std::string, std::variant<int, std::string>, std::less<>> _values;
    bool _hasChanged = false;  // true if a value was changed since the file was last written
    bool _hasFile = false;     // true if the file existed when it was last read or written; Save() restores it if it was deleted later
    bool _isLoaded = false;    // false if the file could not be read; Save() then reads the file first, to keep the other values
};

Store& Shared() {
    static constinit Resettable<Store> store;
    return *store;
}

}  // namespace

int Int(std::string_view key, int defaultValue) {
    const int* value = Shared().Find<int>(key);
    return value ? *value : defaultValue;
}
void SetInt(std::string_view key, int value) { Shared().Set(key, value); }

std::string Text(std::string_view key) {
    const std::string* value = Shared().Find<std::string>(key);
    return value ? *value : std::string();
}
void SetText(std::string_view key, std::string value) { Shared().Set(key, std::move(value)); }

void Save() { Shared().Save(); }

}  // namespace Engine::Preferences
