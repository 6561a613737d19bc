#pragma once
#include "engine/core/Error.h"
#include "engine/platform/Files.h"
#include "engine/platform/UnsavedWarning.h"
#include "framework/saving/DataStorage.h"

namespace Orvik::Saving {

// Loads and saves a value of any type with a Describe() function. Call Save() after changes. If there is no file, the value is T().
template <class T> class JSDataStorage : public ADataStorage {
public:
    explicit JSDataStorage(std::string uniqueSaveID, std::string_view key = {}, bool autoLoad = true)
        : ADataStorage(std::move(uniqueSaveID), key, "dat") {
        if (autoLoad) Load();
    }
    T& Data() { return _data; }

    bool Load() {  // returns false if the file is missing, empty or unreadable
        _data = T();
        const std::optional<std::string> text = ReadFile();
        if (!text || text->empty()) return false;
        const Engine::JsonErrorSummary errors = Engine::JsonSerializer().FillSkippingErrors(_data, *text);
        if (!errors.IsEmpty()) BackUpDamagedFile("is damaged (" + errors.ToText() + ")");
        return true;
    }
    bool Save() override {
        try {
            Engine::Files::NewText text{PrepareWriting(), Encrypted(Engine::JsonSerializer().Write(_data))};
            Engine::Files::WriteTransaction({&text, 1});
            if (!text.ErrorText.empty()) throw Engine::IoError(text.ErrorText);
            MarkAsWritten();
            return true;
        } catch (const Engine::IoError& error) {
            Engine::LogSavingError(error);
            return false;
        }
    }
    bool LoadAsync(SavedCallback) { throw Engine::NotImplementedError("JSDataStorage has no worker thread"); }
    bool SaveAsync(SavedCallback) override { throw Engine::NotImplementedError("JSDataStorage has no worker thread"); }

private:
    T _data;
};

}  // namespace Orvik::Saving
