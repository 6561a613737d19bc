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
// After a load there is always a usable object, at worst with default values. A damaged file is first copied to "wallet.bkp" and then
// replaced by the next save. If the system refuses to read an existing file, its content may be intact. In that case no storage writes
// anything until the game is restarted, because a player's progress is consistent only across all files.
//
// The SavingManager writes all changed storages as one transaction: if the game is killed, the next start finds either all new files or
// all old ones. Changes that belong together, such as a price and the item it pays for, only have to happen in the same frame, with any
// flags. Save() and DirtyFlag::Immediate write a single file at once. Use them only for data that does not depend on other files.
//
// A failed write is logged once and retried every second. If it keeps failing, the player is told.
namespace Orvik::Saving {

class ADataStorage : public Engine::RefTarget, public virtual ISavableObject {
public:
    ADataStorage(std::string uniqueSaveID, std::string_view key, std::string extension);  // an empty key turns encryption off
    ADataStorage(const ADataStorage&) = delete;
    ADataStorage& operator=(const ADataStorage&) = delete;

    static std::filesystem::path GetFilePath(const std::string& uniqueSaveID, const std::string& extension);
    static bool Exists(const std::string& uniqueSaveID, const std::string& extension);
    static void DeleteSaveFile(const std::string& uniqueSaveID, const std::string& extension);

    const std::string& SaveID() const { return _uniqueSaveID; }
    const std::string& SaveFileExtension() const { return _fileExtension; }
    bool Locked() const { return _crypt.has_value(); }
    bool SaveFileExists() const { return _saveFileExists; }  // whether the last load found a file
    bool FileDecrypted() const { return _fileDecrypted; }    // whether the last decryption succeeded
    bool WasFileDeleted() const;                             // true if somebody deleted the file while the game runs
    void BackUpDamagedFile(std::string_view reason);         // copies the file and logs "The save file 'x.dat' REASON; ..."

protected:
    std::optional<std::string> ReadFile();   // the decrypted text; nullopt if the file is missing, damaged or unreadable
    std::filesystem::path PrepareWriting();  // returns the file's path; throws an IoError if writing could destroy progress
    void MarkAsWritten() { _canOverwriteFile = _shouldFileExist = true; }
    std::string Encrypted(std::string_view text) const { return _crypt ? _crypt->Encrypt(text) : std::string(text); }

    const std::string _uniqueSaveID, _fileExtension;
    std::optional<Crypt> _crypt;
    std::atomic<bool> _saveFileExists = false, _fileDecrypted = false, _shouldFileExist = false;

private:
    bool RestoreBackup() const;
    void LogFileError(std::string_view reason, const std::string& consequence) const;

    std::atomic<bool> _canOverwriteFile = false;  // while false, the next save first makes a backup of the existing file
};

class AJsonDataStorage : public ADataStorage {
public:
    bool Load(bool overrideExisting = true);  // true fills the existing save object, false replaces it by a new one
    bool Save() override;                     // writes the file at once; false if that failed or the storage is disposed

    // Calls `saves`, collects the files that it saves on this thread and starts to write them as one transaction in the background. While
    // collecting, Save() returns true without having written anything. Calls must not be nested.
    static void SaveTogether(const std::function<void()>& saves);
    // Waits until the files of the last SaveTogether are written and tells its storages the result, so that failed ones are saved again.
    static void FinishSaving();
    static bool TryFinishSaving();  // does the same without waiting; returns false if the files are still being written

    // LoadAsync and SaveAsync work on a thread of this storage and return false if it is busy. The callback is called on that thread, even
    // after an error. It may start the next load or save, but must neither dispose nor destroy the storage.
    bool LoadAsync(SavedCallback callback);
    bool SaveAsync(SavedCallback callback) override;
    void JoinWorker();  // blocks until that thread has ended

    // DirectLoad and PreloadStringValue read the file but leave the save object unchanged.
    std::optional<std::string> DirectLoad() const;  // the decrypted text; nullopt if the file is missing or cannot be decrypted
    std::optional<std::string> PreloadStringValue(std::string_view propertyName);  // the first string with that key

    std::string GetIndentedJsonString() const { return ExternalSaveData(true, true); }
    static std::unique_ptr<SaveSerializer> InitNewJsonSerializer();  // without converters for assets and definitions
    void WriteDefaults();                                            // resets the save object, which is created if necessary
    void DeleteData();                                               // deletes the file and resets the save object
    // Like Save and Load, but to and from a string instead of the file.
    std::string ExternalSaveData(bool disableEncryption, bool indented) const;
    bool ExternalLoadData(std::string_view data, bool overrideExisting, bool disableEncryption);
    void Dispose();

protected:
    AJsonDataStorage(std::string uniqueSaveID, std::string_view key, std::string extension, const Engine::Type& objectType);
    void Initialize(bool autoLoad);  // must be called by the constructor of the concrete storage

    virtual void OnSaveObjectCreated(ASaveObject& object);
    virtual void OnSaveObjectDisposed(ASaveObject& object);
    virtual void OnInitialized() {}
    virtual void OnWriting() {}  // called before the save object is serialized
    virtual void OnWriteFailed() {}
    virtual void OnDisposing() {}

    std::shared_ptr<ASaveObject> _saveObject;
    std::shared_ptr<DataAssetDictionary> CustomDictionary;  // GUIDs of the assets in this file; null: the serializer's dictionary
    std::shared_ptr<SaveSerializer> _customSerializer;      // null: the global serializer

private:
    class SerializerLock;
    struct Batch;
    struct Task {
        bool (*Run)(AJsonDataStorage&) = nullptr;
        SavedCallback OnFinished;
    };
    std::shared_ptr<ASaveObject> NewSaveObject() const;
    std::string FillSaveObject(std::string_view data,
                               bool overrideExisting);  // skips damaged values and returns a text that describes them
    void OnSaveRequested() { Save(); }
    void OnAsyncSaveRequested(SavedCallback callback) { SaveAsync(std::move(callback)); }
    bool StartTask(Task task);
    void RunTasks();
    bool HandleWriteResult(const std::string& error);  // an empty error means success; returns true then

    const Engine::Type& _objectType;
    std::thread _worker;
    std::atomic<bool> _threadActive = false;
    Task _task;                 // set by the thread that has set _threadActive, then taken over by the worker
    bool _hasNextTask = false;  // set when a callback starts another task; only used on the worker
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
    virtual void SaveEventHandle(SavingTime savingTime) = 0;  // called by the SavingManager to write the file
    virtual SavingTime CurrentSavingTime() const = 0;
};

// A storage that the SavingManager saves after each change. The save object's dirty flag determines how soon.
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
    void OnWriting() override { ClearDirty(); }  // before serializing: a change during an asynchronous save must set the flag again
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
