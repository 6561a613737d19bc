#pragma once
#include <atomic>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <thread>

#include "framework/saving/SaveFormat.h"
#include "framework/saving/SaveObject.h"

// A data storage loads one save file into a save object and writes the object back to the file.
//
//     JsonDataStorageDirty<WalletSO> storage("wallet", BuildSettings::CurrencyKeyPiece, true, "dat");
//     storage.Data().Add(5);  // marks the object as dirty, so that the SavingManager writes "wallet.dat"
//
// After a load, the save object is usable even if the file was missing or damaged. A damaged file is copied to a backup before it is
// replaced. If the system refuses to read an existing file, no storage writes its file until the game is restarted.
//
// The SavingManager writes all storages that are due as one transaction: if the game is killed, the next start finds either all new files
// or all old ones. So make changes that belong together, such as paying a price and receiving the item, in the same frame. Save() and
// DirtyFlag::Immediate write a single file. Use Save() and Immediate only for data that does not depend on other files.
//
// If a write fails, the storage is marked as dirty again, so that the SavingManager repeats the write.
namespace Orvik::Saving {

class ADataStorage : public Engine::RefTarget, public virtual ISavableObject {
public:
    ADataStorage(std::string uniqueSaveID, std::string_view key, std::string extension);  // with an empty key, the file is not encrypted
    ADataStorage(const ADataStorage&) = delete;
    ADataStorage& operator=(const ADataStorage&) = delete;

    static std::filesystem::path GetFilePath(const std::string& uniqueSaveID, const std::string& extension);
    static bool Exists(const std::string& uniqueSaveID, const std::string& extension);
    static void DeleteSaveFile(const std::string& uniqueSaveID, const std::string& extension);

    const std::string& SaveID() const { return _uniqueSaveID; }
    const std::string& SaveFileExtension() const { return _fileExtension; }
    bool Locked() const { return _crypt.has_value(); }
    bool SaveFileExists() const { return _saveFileExists; }  // true if the last load found a file, even an unreadable one
    bool FileDecrypted() const { return _fileDecrypted; }    // true if the last decryption in ReadFile() succeeded
    bool WasFileDeleted() const;                             // true if the file was deleted while the game runs
    void BackUpDamagedFile(std::string_view reason);         // copies the file and logs "The save file 'x.dat' REASON; ..."

protected:
    // Returns the decrypted text, or nullopt if the file is missing, unreadable or cannot be decrypted.
    std::optional<std::string> ReadFile();
    // Returns the path to write to. First makes a backup if the existing file may contain progress that was not loaded. Throws an IoError
    // if the file must not be written.
    std::filesystem::path PrepareWriting();
    void MarkAsWritten() {
        _wasFilePresent = true;
        _canOverwriteFile = true;
    }
    std::string Encrypted(std::string_view text) const { return _crypt ? _crypt->Encrypt(text) : std::string(text); }

    const std::string _uniqueSaveID, _fileExtension;
    std::optional<Crypt> _crypt;
    std::atomic<bool> _saveFileExists = false, _fileDecrypted = false;
    std::atomic<bool> _wasFilePresent = false;  // true after the file was read or written; if it is missing later, it was deleted

private:
    enum class FileState { Missing, Readable, Unreadable };
    void SetFileState(FileState state);
    std::optional<std::string> ReadRawText();  // returns the text as it is in the file, or nullopt if the file is missing
    std::optional<std::string> DecryptOrRestore(const std::string& text);  // tries a backup if the text cannot be decrypted
    bool RestoreBackup() const;
    void LogFileError(std::string_view reason, const std::string& consequence) const;

    std::atomic<bool> _canOverwriteFile = false;  // if false, the next save first makes a backup of the existing file
};

class AJsonDataStorage : public ADataStorage {
public:
    // Loads the file into the existing save object. If `overrideExisting` is false and the file exists, a new save object replaces the
    // existing one. Always returns true.
    bool Load(bool overrideExisting = true);
    bool Save() override;  // returns false after an error or if the storage is disposed

    // Calls a function that saves several storages, and writes their files as one transaction in the background. Within the function,
    // Save() serializes the storage, but does not write the file yet. Calls must not be nested.
    static void SaveAsTransaction(const std::function<void()>& saveStorages);
    // Waits until the files of the last SaveAsTransaction() are written. Calls OnWriteFailed() of each storage whose file was not written.
    static void FinishSaving();
    static bool TryFinishSaving();  // like FinishSaving(), but does not wait: returns false if the files are still being written

    // LoadAsync() and SaveAsync() do their work on a worker thread of this storage. Both functions return false if the worker thread is
    // still busy. The callback is called on the worker thread, even after an error. The callback may start the next load or save, but must
    // neither dispose nor destroy the storage. After Dispose(), both functions call the callback immediately, without loading or saving.
    bool LoadAsync(SavedCallback callback);
    bool SaveAsync(SavedCallback callback) override;
    void JoinWorker();  // blocks until the worker thread has ended

    // DirectLoad() and PreloadStringValue() read the file without changing the save object.
    // Returns the decrypted text, or nullopt if the file is missing or cannot be decrypted. Throws an IoError if the file cannot be read.
    std::optional<std::string> DirectLoad() const;
    std::optional<std::string> PreloadStringValue(std::string_view propertyName);  // returns the first string with this key

    std::string GetIndentedJsonString() const { return ToJson(/*indented=*/true); }
    static std::unique_ptr<SaveSerializer> InitNewJsonSerializer();  // the new serializer has no converters for assets and definitions
    void WriteDefaults();  // calls WriteDefaults() of the save object; creates the object if there is none
    void DeleteData();     // deletes the file and calls WriteDefaults()

    // ExternalSaveData() returns the save object as a text. ExternalLoadData() reads such a text into the save object, without calling
    // OnLoaded(). If `overrideExisting` is false, a new save object replaces the existing one.
    std::string ExternalSaveData(bool disableEncryption, bool indented) const;
    bool ExternalLoadData(std::string_view data, bool overrideExisting, bool disableEncryption);  // returns false if the data is damaged
    void Dispose();

protected:
    AJsonDataStorage(std::string uniqueSaveID, std::string_view key, std::string extension, const Engine::Type& objectType);
    void Initialize(bool autoLoad);  // calls virtual functions, so the most derived class must call it in its constructor

    virtual void OnSaveObjectCreated(ASaveObject& object);
    virtual void OnSaveObjectDisposed(ASaveObject& object);
    virtual void OnInitialized() {}
    virtual void OnBeforeWrite() {}  // called before the save object is serialized
    virtual void OnWriteFailed() {}
    virtual void OnDisposing() {}

    std::shared_ptr<ASaveObject> _saveObject;
    std::shared_ptr<DataAssetDictionary> CustomDictionary;  // maps GUIDs to assets; if null, the serializer's dictionary is used
    std::shared_ptr<SaveSerializer> _customSerializer;      // if null, the global serializer is used

private:
    class LockedSerializer;
    struct Batch;
    struct Task {
        void (*Run)(AJsonDataStorage&) = nullptr;
        SavedCallback OnFinished;
    };
    std::shared_ptr<ASaveObject> NewSaveObject() const;
    // Reads the text into the existing save object, or into a new one if there is none or `canReuseObject` is false. Skips damaged values.
    // Returns a description of the damage, or an empty text if all values could be read.
    std::string FillSaveObject(std::string_view json, bool canReuseObject);
    void DiscardSaveObject();
    void WarnAboutUnknownKeys(LockedSerializer& saveSerializer, std::string_view json) const;
    std::string ToJson(bool indented) const;
    void OnSaveRequested() { Save(); }
    void OnAsyncSaveRequested(SavedCallback callback) { SaveAsync(std::move(callback)); }
    bool TryStartTask(Task task);  // returns false if the worker thread is busy
    void StartOrContinueWorker();
    void StartWorker();
    void RunTasks();
    void RunTask(const Task& task);  // loads or saves the file, then calls the callback
    bool WriteOrAddToBatch();
    bool HandleWriteResult(const std::string& error);  // an empty error means success; returns true if the file was written
    void HandleWriteError(const std::string& error);

    const Engine::Type& _objectType;
    std::thread _worker;
    std::atomic<bool> _threadActive = false;
    Task _task;                 // the next task; changed by the thread that has set _threadActive to true, and by the worker thread
    bool _hasNextTask = false;  // true if the callback of a task has started another task; used on the worker thread
    bool _disposed = false;
};

template <class T, class Base = AJsonDataStorage> class JsonDataStorage : public Base {
public:
    JsonDataStorage(std::string uniqueSaveID, std::string_view key, bool autoLoad, std::string extension = "dat")
        : Base(std::move(uniqueSaveID), key, std::move(extension), Engine::TypeOf<T>()) {
        this->Initialize(autoLoad);
    }
    JsonDataStorage(std::string uniqueSaveID, std::string_view key, std::shared_ptr<DataAssetDictionary> dictionary, bool autoLoad,
                    std::string extension = "dat")
        : Base(std::move(uniqueSaveID), key, std::move(extension), Engine::TypeOf<T>()) {
        this->CustomDictionary = std::move(dictionary);
        this->Initialize(autoLoad);
    }
    JsonDataStorage(std::string uniqueSaveID, std::string_view key, std::shared_ptr<SaveSerializer> serializer, bool autoLoad,
                    std::string extension = "dat")
        : Base(std::move(uniqueSaveID), key, std::move(extension), Engine::TypeOf<T>()) {
        this->_customSerializer = std::move(serializer);
        this->Initialize(autoLoad);
    }
    ~JsonDataStorage() override { this->Dispose(); }
    T& Data() const { return static_cast<T&>(*this->_saveObject); }
    std::shared_ptr<T> SharedData() const { return std::static_pointer_cast<T>(this->_saveObject); }
};

namespace Dirty {

class IDataStorageDirty : public virtual IDirtyFlag {
public:
    using ChangeListener = Engine::Callback<void(IDataStorageDirty& storage, SavingTime previous)>;
    virtual void AddSavingTimeChangeListener(ChangeListener listener) = 0;
    virtual void RemoveSavingTimeChangeListener(const ChangeListener& listener) = 0;
    virtual void SaveEventHandle(SavingTime savingTime) = 0;  // saves the storage; called by the SavingManager
    virtual SavingTime CurrentSavingTime() const = 0;
};

// A storage that the SavingManager saves after changes. The dirty flag of the save object determines how soon. After changes with
// DirtyFlag::Manual, the SavingManager does not save.
class AJsonDataStorageDirty : public AJsonDataStorage, public virtual IDataStorageDirty {
public:
    void AddSavingTimeChangeListener(ChangeListener listener) override { _onSavingTimeChangeEvent.Add(std::move(listener)); }
    void RemoveSavingTimeChangeListener(const ChangeListener& listener) override { _onSavingTimeChangeEvent.Remove(listener); }
    void SaveEventHandle(SavingTime) override { Save(); }
    SavingTime CurrentSavingTime() const override { return _currentSavingTime; }
    void SetDirty(Dirty::DirtyFlag flag) override { Object().SetDirty(flag); }
    void ClearDirty() override { Object().ClearDirty(); }
    bool IsDirty() const override { return DirtyFlag() != Dirty::DirtyFlag::NoChange; }
    Dirty::DirtyFlag DirtyFlag() const override { return Object().DirtyFlag(); }

protected:
    using AJsonDataStorage::AJsonDataStorage;
    void OnSaveObjectCreated(ASaveObject& object) override;
    void OnSaveObjectDisposed(ASaveObject& object) override;
    void OnInitialized() override;
    // The flag must be cleared before serializing, so that a change during SaveAsync() sets the flag again.
    void OnBeforeWrite() override { ClearDirty(); }
    void OnWriteFailed() override;
    void OnDisposing() override;

private:
    ASaveObjectDirty& Object() const { return static_cast<ASaveObjectDirty&>(*_saveObject); }
    void OnDirtyFlagChange(ISaveObjectDirty& object, Dirty::DirtyFlag previous);
    void UpdateSavingTimeOnMainThread();
    void UpdateSavingTime();

    Engine::CallbackList<IDataStorageDirty&, SavingTime> _onSavingTimeChangeEvent;
    SavingTime _currentSavingTime = SavingTime::None;
    std::thread::id _mainThread = std::this_thread::get_id();  // storages are created on the main thread
    bool _isInitialized = false;
};

template <class T> using JsonDataStorageDirty = JsonDataStorage<T, AJsonDataStorageDirty>;

}  // namespace Dirty
}  // namespace Orvik::Saving
