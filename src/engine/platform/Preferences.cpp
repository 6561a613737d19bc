#include "engine/platform/Preferences.h"

#include <map>
#include <utility>
#include <variant>

#include "engine/core/Log.h"
#include "engine/core/ProcessState.h"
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
        if (const T* current = Find<T>(key); current && *current == value) return;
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
    void Parse(std::string_view text) {  // keeps values that have been set before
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
        std::string text;
        JsonWriter writer(text, true);
        writer.ObjectBegin();
        for (const auto& [key, value] : _values) {
            writer.Key(key);
            if (const int* number = std::get_if<int>(&value))
                writer.Integer(*number);
            else
                writer.Text(std::get<std::string>(value));
        }
        writer.ObjectEnd();
        return text;
    }

    std::map<std::string, std::variant<int, std::string>, std::less<>> _values;
    bool _hasChanged = false;
    bool _hasFile = false;   // when it was last read or written
    bool _isLoaded = false;  // false after an error: the file may hold more values and is read before it is written
};

Store& Shared() {
    static constinit ProcessState<Store> store;
    return *store;
}

}  // namespace

int Int(std::string_view key, int otherwise) {
    const int* value = Shared().Find<int>(key);
    return value ? *value : otherwise;
}
void SetInt(std::string_view key, int value) { Shared().Set(key, value); }

std::string Text(std::string_view key) {
    const std::string* value = Shared().Find<std::string>(key);
    return value ? *value : std::string();
}
void SetText(std::string_view key, std::string value) { Shared().Set(key, std::move(value)); }

void Save() { Shared().Save(); }

}  // namespace Engine::Preferences
