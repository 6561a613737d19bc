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

// One file and the save object in it.
//
//     JsonDataStorageDirty<WalletSO> storage("wallet", BuildSettings::CurrencyKeyPiece, true, "dat");
//     storage.Data().Add(5);  // written when the raised flag says
//
// A load always leaves a usable object. A file that is damaged is copied beside itself with the ending ".bkp" and stays until the next
// save. One that the system does not let us read may be intact: then no storage writes anything in this run, since what belongs together
// lies in several files. Files are replaced whole or not at all.
//
// The saving manager writes all that waits as one: after a kill at any moment the next start finds the files of one moment. So what
// belongs together, such as a price and what it buys, only has to change in the same frame, whatever flags are raised. Save() and
// DirtyFlag::Immediate write one file, in the midst of the frame: only for what stands alone.
//
// A write that the disk refuses is tried again every second. Save answers false, the log says so once, and if it lasts, the player is told.
namespace Orvik::Saving {

class ADataStorage : public Engine::Living, public virtual ISavableObject {
public:
    ADataStorage(std::string uniqueSaveID, std::string_view key, std::string extension);  // an empty key: the file is plain text
    ADataStorage(const ADataStorage&) = delete;
    ADataStorage& operator=(const ADataStorage&) = delete;

    static std::filesystem::path GetFilePath(const std::string& uniqueSaveID, const std::string& extension);
    static bool Exists(const std::string& uniqueSaveID, const std::string& extension);
    static void DeleteSaveFile(const std::string& uniqueSaveID, const std::string& extension);

    const std::string& SaveID() const { return _uniqueSaveID; }
    const std::string& SaveFileExtension() const { return _fileExtension; }
    bool Locked() const { return _crypt.has_value(); }
    bool SaveFileExists() const { return _saveFileExists; }  // at the last load
    bool FileDecrypted() const { return _fileDecrypted; }    // at the last attempt
    bool HasLostItsFile() const;                             // read or written before, and somebody deleted it
    void BackUp(std::string_view reason);                    // logs "The save file 'x.dat' REASON; ..." and keeps a copy

protected:
    std::optional<std::string> ReadFile();   // the plain text; none: missing, damaged or unreadable
    std::filesystem::path PrepareWriting();  // answers the file; throws when something would be lost by it
    void MarkAsWritten() { _isKnown = _isKept = true; }
    std::string Encrypted(std::string_view text) const { return _crypt ? _crypt->Encrypt(text) : std::string(text); }

    const std::string _uniqueSaveID, _fileExtension;
    std::optional<Crypt> _crypt;
    std::atomic<bool> _saveFileExists = false, _fileDecrypted = false, _isKept = false;

private:
    bool PutCopyBack() const;
    std::atomic<bool> _isKnown = false;  // false: what lies there, if anything, is set aside before the next save
    void SayWhatIsWrong(std::string_view reason, const std::string& fate) const;
};

class AJsonDataStorage : public ADataStorage {
public:
    bool Load(bool overrideExisting = true);  // true: into the object that is there; false: a new one takes its place
    bool Save() override;                     // now; false: it failed, or the storage is disposed
    // What the given calls save, on this thread, reaches the disk after them and as one: all or none. A thread writes it, and Save answers
    // true meanwhile. Never within another one.
    static void SaveTogether(const std::function<void()>& saves);
    // Tells the storages how that went, so that what was refused is tried again. False: it still writes, and this does not wait for it.
    static bool EndSaving(bool waits = true);
    // On a thread of their own; false while one runs. The callback comes there, also after an error, and may start the next, but neither
    // dispose of the storage nor destroy it.
    bool LoadAsync(SavedCallback callback);
    bool SaveAsync(SavedCallback callback) override;
    void AwaitWorker();
    std::optional<std::string> DirectLoad() const;  // the file's text as it lies there; none: missing or not to be deciphered
    std::optional<std::string> PreloadStringValue(std::string_view propertyName);  // the first text under that name, before any load
    std::string GetIndentedJsonString() const { return ExternalSaveData(true, true); }
    static std::unique_ptr<SaveSerializer> InitNewJsonSerializer();  // it knows neither assets by GUID nor definitions
    void WriteDefaults();
    void DeleteData();  // the file; the object gets its defaults
    std::string ExternalSaveData(bool disableEncryption, bool indented) const;
    bool ExternalLoadData(std::string_view data, bool overrideExisting, bool disableEncryption);
    void Dispose();

protected:
    AJsonDataStorage(std::string uniqueSaveID, std::string_view key, std::string extension, const Engine::Type& objectType);
    void Initialize(bool autoLoad);  // by the constructor of the concrete storage

    virtual void OnSaveObjectCreated(ASaveObject& object);
    virtual void OnSaveObjectDisposed(ASaveObject& object);
    virtual void OnInitialized() {}
    virtual void OnWriting() {}  // before the text is made
    virtual void OnWriteFailed() {}
    virtual void OnDisposing() {}

    std::shared_ptr<ASaveObject> _saveObject;
    std::shared_ptr<DataAssetDictionary> CustomDictionary;  // for assets by GUID; none: the global one
    std::shared_ptr<SaveSerializer> _ownSerializer;         // none: the global one

private:
    class Format;
    struct Unit;
    struct Work {
        bool (*Do)(AJsonDataStorage&) = nullptr;
        SavedCallback WhenDone;
    };
    std::string Parse(std::string_view data, bool overrideExisting);  // reads what can be read; answers what could not, if anything
    void SaveNow() { Save(); }
    void StartSaving(SavedCallback callback) { SaveAsync(std::move(callback)); }
    bool Start(Work work);
    void WorkOff();
    bool EndWriting(const std::string& fault);

    const Engine::Type& _objectType;
    std::thread _worker;
    std::atomic<bool> _threadActive = false;
    Work _work;                 // belongs to whoever raised _threadActive, until the worker takes it
    bool _hasMoreWork = false;  // the worker's own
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
        this->_ownSerializer = std::move(serializer);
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
    virtual void SaveEventHandle(SavingTime savingTime) = 0;  // writes
    virtual SavingTime CurrentSavingTime() const = 0;         // None: nothing waits
};

// Writes itself when the object's flag says; the saving manager keeps the time.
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
    void OnWriting() override { ClearDirty(); }  // what changes from now on, while a worker writes, is marked anew
    void OnWriteFailed() override;
    void OnDisposing() override;

private:
    ASaveObjectDirty& Object() const { return static_cast<ASaveObjectDirty&>(*_saveObject); }
    void OnDirtyFlagChange(ISaveObjectDirty& object, Dirty::DirtyFlag previous);
    void FollowFlagOnMainThread();
    void FollowFlag();

    Engine::CallbackList<IDataStorageDirty&, SavingTime> _onSavingTimeChangeEvent;
    SavingTime _currentSavingTime = SavingTime::None;
    std::thread::id _home = std::this_thread::get_id();
    bool _isInitialized = false;
};

template <class T> using JsonDataStorageDirty = JsonDataStorage<T, AJsonDataStorageDirty>;

}  // namespace Dirty
}  // namespace Orvik::Saving
