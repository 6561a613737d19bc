#pragma once
#include "engine/core/Error.h"
#include "engine/platform/Files.h"
#include "engine/platform/UnsavedWarning.h"
#include "framework/saving/DataStorage.h"

namespace Orvik::Saving {

// A file for any described value, without save object, flags or threads. The value's own defaults count.
template <class T> class JSDataStorage : public ADataStorage {
public:
    explicit JSDataStorage(std::string uniqueSaveID, std::string_view key = {}, bool autoLoad = true)
        : ADataStorage(std::move(uniqueSaveID), key, "dat") {
        if (autoLoad) Load();
    }
    T& Data() { return _data; }

    bool Load() {  // false: there is nothing to read
        _data = T();
        const std::optional<std::string> text = ReadFile();
        if (!text || text->empty()) return false;
        const Engine::JsonFaults faults = Engine::JsonSerializer().FillReadable(_data, *text);
        if (!faults.IsEmpty()) BackUp("is damaged (" + faults.ToText() + ")");
        return true;
    }
    bool Save() override {
        try {
            Engine::Files::NewText text{PrepareWriting(), Encrypted(Engine::JsonSerializer().Write(_data))};
            Engine::Files::WriteTogether({&text, 1});
            if (!text.Fault.empty()) throw Engine::IoError(text.Fault);
            MarkAsWritten();
            return true;
        } catch (const Engine::IoError& error) {
            Engine::WarnOfUnsavedData(error);
            return false;
        }
    }
    bool LoadAsync(SavedCallback) { throw Engine::NotImplementedError("JSDataStorage has no thread of its own"); }
    bool SaveAsync(SavedCallback) override { throw Engine::NotImplementedError("JSDataStorage has no thread of its own"); }

private:
    T _data;
};

}  // namespace Orvik::Saving
