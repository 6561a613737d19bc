#include "framework/saving/DataStorage.h"

#include <algorithm>
#include <latch>
#include <vector>

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/TryOrLog.h"
#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "engine/platform/UnsavedWarning.h"
#include "framework/core/AGame.h"
#include "framework/saving/SavingManager.h"

using namespace Engine;

namespace Orvik::Saving {

// ---- ADataStorage: the file

ADataStorage::ADataStorage(std::string uniqueSaveID, std::string_view key, std::string extension)
    : _uniqueSaveID(std::move(uniqueSaveID)), _fileExtension(std::move(extension)) {
    if (!key.empty()) _crypt.emplace(key);
}

std::filesystem::path ADataStorage::GetFilePath(const std::string& uniqueSaveID, const std::string& extension) {
    return StandardPaths::SaveDataDirectory() / (uniqueSaveID + "." + extension);
}
bool ADataStorage::Exists(const std::string& uniqueSaveID, const std::string& extension) {
    return std::filesystem::exists(GetFilePath(uniqueSaveID, extension));
}
void ADataStorage::DeleteSaveFile(const std::string& uniqueSaveID, const std::string& extension) {
    AJsonDataStorage::FinishSaving();
    Files::Delete(GetFilePath(uniqueSaveID, extension));
}

std::optional<std::string> ADataStorage::ReadFile() {
    _saveFileExists = true;
    _canOverwriteFile = _shouldFileExist = false;
    try {
        std::optional<std::string> text = Files::ReadLatest(GetFilePath(_uniqueSaveID, _fileExtension));
        _canOverwriteFile = true;
        _saveFileExists = _shouldFileExist = text.has_value();
        if (!text || text->empty() || !_crypt) return text;
        text = _crypt->Decrypt(*text);
        _fileDecrypted = text.has_value();
        if (text) return text;
        StoreDeviceIdentifier();  // throws if the device identifier has changed or cannot be read: then the key is wrong, not the file
        BackUpDamagedFile("cannot be deciphered");
        if (RestoreBackup()) return ReadFile();
    } catch (const Files::NotATextFileError& error) {
        LogFileError("cannot be read (" + std::string(error.what()) + ")", "it stays until the next save");
    } catch (const IoError& error) {
        StopSaving(error);
    }
    return {};
}

// Replaces the file by its latest backup that can be decrypted; returns false if there is none. An intact file becomes a backup when the
// device identifier, and with it the key, was replaced for a while.
bool ADataStorage::RestoreBackup() const {
    const Files::Path file = GetFilePath(_uniqueSaveID, _fileExtension);
    constexpr int maxBackups = 9;  // a manipulated folder may contain thousands
    for (int number = maxBackups; number > 0; --number) {
        const Files::Path copy = Files::BackupPath(file, number);
        std::string text;
        try {
            text = Files::ReadText(copy).value_or("");
        } catch (const Files::NotATextFileError&) {}  // e.g. a folder; skipped, as the empty text cannot be decrypted
        if (!_crypt->Decrypt(text)) continue;
        Files::MakeBackup(file);
        Files::WriteText(file, text);
        Files::Delete(copy);  // otherwise it could be restored again later, when the other files are newer
        Log::Info("'" + copy.filename().string() + "' can be deciphered and takes its place.");
        return true;
    }
    return false;
}

std::filesystem::path ADataStorage::PrepareWriting() {
    if (const std::string reason = WhySavingStopped(); !reason.empty()) throw IoError(reason);
    const std::filesystem::path file = GetFilePath(_uniqueSaveID, _fileExtension);
    if (_crypt) StoreDeviceIdentifier();
    if (!_canOverwriteFile) Files::MakeBackup(file);
    return file;
}

bool ADataStorage::WasFileDeleted() const {
    try {
        return _shouldFileExist && Files::IsMissing(GetFilePath(_uniqueSaveID, _fileExtension));
    } catch (const IoError&) {
        return false;
    }
}

void ADataStorage::BackUpDamagedFile(std::string_view reason) {
    Files::Path copy;
    try {
        copy = Files::MakeBackup(GetFilePath(_uniqueSaveID, _fileExtension));
    } catch (const IoError&) {}  // PrepareWriting tries again before the next save
    _canOverwriteFile = !copy.empty();
    LogFileError(reason, _canOverwriteFile ? "it is kept as '" + copy.filename().string() + "'" : "it stays until the next save");
}
void ADataStorage::LogFileError(std::string_view reason, const std::string& consequence) const {
    Log::Error("The save file '" + _uniqueSaveID + "." + _fileExtension + "' " + std::string(reason) + "; " + consequence + ".");
}

// ---- AJsonDataStorage: the save object

// Locks the storage's serializer for this thread and makes it use the storage's dictionary of assets.
class AJsonDataStorage::SerializerLock {
public:
    explicit SerializerLock(const AJsonDataStorage& storage)
        : _serializer(storage._customSerializer ? *storage._customSerializer : GlobalSaveSerializer()),
          _lock(_serializer.Serializer.Lock),
          _dictionaryScope(_serializer, storage.CustomDictionary.get()) {}
    SaveSerializer* operator->() { return &_serializer; }

private:
    SaveSerializer& _serializer;
    std::lock_guard<std::recursive_mutex> _lock;
    DictionaryScope _dictionaryScope;
};

AJsonDataStorage::AJsonDataStorage(std::string uniqueSaveID, std::string_view key, std::string extension, const Type& objectType)
    : ADataStorage(std::move(uniqueSaveID), key, std::move(extension)), _objectType(objectType) {
    GlobalSaveSerializer();  // creates the serializer before the storage, so that it is destroyed after the storage and its worker
}

void AJsonDataStorage::Initialize(bool autoLoad) {
    if (autoLoad)
        Load(true);
    else
        WriteDefaults();
    _saveObject->OnInitialized();
    OnInitialized();
}

std::shared_ptr<ASaveObject> AJsonDataStorage::NewSaveObject() const {
    const std::shared_ptr<void> object = _objectType.Data().NewShared();
    auto* saveObject = static_cast<ASaveObject*>(_objectType.Upcast(object.get(), TypeOf<ASaveObject>()));
    return std::shared_ptr<ASaveObject>(object, saveObject);
}

void AJsonDataStorage::WriteDefaults() {
    if (!_saveObject) {
        _saveObject = NewSaveObject();
        OnSaveObjectCreated(*_saveObject);
    }
    _saveObject->WriteDefaults();
}

void AJsonDataStorage::OnSaveObjectCreated(ASaveObject& object) {
    object.AddSaveListener({this, &AJsonDataStorage::OnSaveRequested});
    object.AddAsyncSaveListener({this, &AJsonDataStorage::OnAsyncSaveRequested});
}
void AJsonDataStorage::OnSaveObjectDisposed(ASaveObject& object) {
    object.RemoveSaveListener({this, &AJsonDataStorage::OnSaveRequested});
    object.RemoveAsyncSaveListener({this, &AJsonDataStorage::OnAsyncSaveRequested});
}

bool AJsonDataStorage::Load(bool overrideExisting) {
    const std::optional<std::string> text = ReadFile();
    if (_saveFileExists) {
        const std::string damage = FillSaveObject(text.value_or(""), overrideExisting);
        if (!damage.empty()) BackUpDamagedFile("is damaged; all that can be read was read (" + damage + ")");
    }
    if (!text) WriteDefaults();
    _saveObject->OnLoaded();
    return true;
}

std::string AJsonDataStorage::FillSaveObject(std::string_view data, bool overrideExisting) {
    if (!overrideExisting && _saveObject) {
        OnSaveObjectDisposed(*_saveObject);
        _saveObject = nullptr;
    }
    if (!_saveObject) WriteDefaults();
    if (data.empty()) return {};
    SerializerLock serializer(*this);
    const std::lock_guard objectLock(_saveObject->Lock);
    if (serializer->WarnAboutMissingMember) {
        const std::shared_ptr<ASaveObject> temporary = NewSaveObject();  // strict reading stops at the first unknown key
        serializer->LogFirstUnknownKey("'" + _uniqueSaveID + "'", [&] { serializer->Serializer.Fill(*temporary, data); });
    }
    return serializer->Serializer.FillSkippingErrors(*_saveObject, data).ToText();
}

// The files of one SaveTogether.
struct AJsonDataStorage::Batch {
    std::vector<AJsonDataStorage*> Storages;
    std::vector<Files::NewText> Texts;  // the new file of each storage
    std::string Error;                  // set if any file could not be prepared; then no file of the batch is written

    void Add(AJsonDataStorage& storage, Files::NewText text) {
        const auto existing = std::find(Storages.begin(), Storages.end(), &storage);
        if (existing != Storages.end()) {
            Texts[static_cast<std::size_t>(existing - Storages.begin())] = std::move(text);
            return;
        }
        Storages.push_back(&storage);
        Texts.push_back(std::move(text));
    }
    bool IsBeingWritten() const { return Results.valid() && Results.wait_for(std::chrono::seconds(0)) == std::future_status::timeout; }
    void ReportResults() const {  // waits until the files are written
        bool isAllWritten = Error.empty();
        for (std::size_t i = 0; i < Storages.size(); ++i) {
            const std::string& error = Error.empty() ? Results.get()[i].ErrorText : Error;
            if (!Storages[i]->HandleWriteResult(error)) isAllWritten = false;
        }
        if (isAllWritten) ReportSaveResult("");
    }
    std::shared_future<std::vector<Files::NewText>> Results;  // available when the files are written
    static inline thread_local Batch* Collecting = nullptr;   // set while this thread is in SaveTogether
    static inline std::unique_ptr<Batch> Writing;  // the last batch; FinishSaving resets it before any of its storages is destroyed
};

void AJsonDataStorage::SaveTogether(const std::function<void()>& saves) {
    FinishSaving();  // marks storages that could not be written as dirty again, so that this batch includes them
    auto batch = std::make_unique<Batch>();
    Batch::Collecting = batch.get();
    TryOrLog(saves);  // if it throws, the storages that were saved before are still written
    Batch::Collecting = nullptr;
    if (batch->Error.empty()) batch->Results = Files::WriteTransactionAsync(std::move(batch->Texts));
    Batch::Writing = std::move(batch);
}

void AJsonDataStorage::FinishSaving() {
    const std::unique_ptr<Batch> batch = std::move(Batch::Writing);
    if (batch) batch->ReportResults();
}
bool AJsonDataStorage::TryFinishSaving() {
    if (Batch::Writing && Batch::Writing->IsBeingWritten()) return false;
    FinishSaving();
    return true;
}

bool AJsonDataStorage::Save() {
    if (_disposed) return false;
    const SerializerLock serializer(*this);
    OnWriting();
    try {
        Files::NewText text{PrepareWriting(), Encrypted(ExternalSaveData(true, false))};
        if (Batch::Collecting) {
            Batch::Collecting->Add(*this, std::move(text));
            return true;
        }
        Files::WriteTransaction({&text, 1});
        return HandleWriteResult(text.ErrorText);
    } catch (const IoError& error) {
        if (Batch::Collecting) Batch::Collecting->Error = error.what();
        return HandleWriteResult(error.what());
    } catch (const std::exception& error) {
        LogSavingError(error);
        OnWriteFailed();
        return false;
    }
}

bool AJsonDataStorage::HandleWriteResult(const std::string& error) {
    if (error.empty()) {
        MarkAsWritten();
        return true;
    }
    ReportSaveResult(error);
    LogSavingError(IoError(error));
    OnWriteFailed();
    return false;
}

std::string AJsonDataStorage::ExternalSaveData(bool disableEncryption, bool indented) const {
    SerializerLock serializer(*this);
    const std::lock_guard objectLock(_saveObject->Lock);
    const std::string text = serializer->Serializer.Write(*_saveObject, indented);
    return disableEncryption ? text : Encrypted(text);
}

bool AJsonDataStorage::ExternalLoadData(std::string_view data, bool overrideExisting, bool disableEncryption) {
    if (disableEncryption || !_crypt) return FillSaveObject(data, overrideExisting).empty();
    const std::optional<std::string> plain = _crypt->Decrypt(data);
    return plain && FillSaveObject(*plain, overrideExisting).empty();
}

std::optional<std::string> AJsonDataStorage::DirectLoad() const {
    const std::optional<std::string> text = Files::ReadLatest(GetFilePath(_uniqueSaveID, _fileExtension));
    return text && !text->empty() && _crypt ? _crypt->Decrypt(*text) : text;
}
std::optional<std::string> AJsonDataStorage::PreloadStringValue(std::string_view propertyName) {
    const std::optional<std::string> text = ReadFile();
    return text ? JsonDataStorageUtils::PreloadStringValue(*text, propertyName) : std::nullopt;
}
std::unique_ptr<SaveSerializer> AJsonDataStorage::InitNewJsonSerializer() {
    auto serializer = std::make_unique<SaveSerializer>();
    serializer->Serializer.RemoveConverter(*serializer->AssetConverter);
    return serializer;
}

void AJsonDataStorage::DeleteData() {
    DeleteSaveFile(_uniqueSaveID, _fileExtension);
    _saveFileExists = _shouldFileExist = false;
    WriteDefaults();
}

void AJsonDataStorage::Dispose() {
    if (_disposed) return;
    FinishSaving();  // the last batch may contain this storage
    JoinWorker();
    OnDisposing();
    OnSaveObjectDisposed(*_saveObject);
    _disposed = true;
}

// ---- AJsonDataStorage: LoadAsync and SaveAsync, with one worker thread for each storage

namespace {
thread_local const AJsonDataStorage* storageOfThisWorker = nullptr;  // null on all other threads
}

bool AJsonDataStorage::StartTask(Task task) {
    if (_disposed) {  // the callback is still called, since somebody may be waiting for it
        task.OnFinished(*_saveObject);
        return true;
    }
    if (_threadActive.exchange(true)) return false;
    _task = std::move(task);
    if (storageOfThisWorker == this) {  // called from a callback: RunTasks continues with this task
        _hasNextTask = true;
        return true;
    }
    if (_worker.joinable()) _worker.join();  // its task is done, but the callback may still be running
    const auto isWorkerAssigned = std::make_shared<std::latch>(1);
    _worker = std::thread([this, isWorkerAssigned] {
        isWorkerAssigned->wait();  // another thread may destroy this storage as soon as the task is done, and has to join _worker
        RunTasks();
    });
    isWorkerAssigned->count_down();
    return true;
}

void AJsonDataStorage::RunTasks() {
    storageOfThisWorker = this;
    do {
        const Task task = std::exchange(_task, {});
        TryOrLog([&] { task.Run(*this); });
        const std::shared_ptr<ASaveObject> object = _saveObject;
        _hasNextTask = false;
        _threadActive = false;
        TryOrLog([&] { task.OnFinished(*object); });
    } while (_hasNextTask);
}

void AJsonDataStorage::JoinWorker() {
    if (_worker.joinable()) _worker.join();
}

bool AJsonDataStorage::LoadAsync(SavedCallback callback) {
    return StartTask({[](AJsonDataStorage& storage) { return storage.Load(true); }, std::move(callback)});
}
bool AJsonDataStorage::SaveAsync(SavedCallback callback) {
    return StartTask({[](AJsonDataStorage& storage) { return storage.Save(); }, std::move(callback)});
}

// ---- AJsonDataStorageDirty: saving after changes

namespace Dirty {

void AJsonDataStorageDirty::OnSaveObjectCreated(ASaveObject& object) {
    AJsonDataStorage::OnSaveObjectCreated(object);
    static_cast<ASaveObjectDirty&>(object).AddDirtyFlagChangeListener({this, &AJsonDataStorageDirty::OnDirtyFlagChange});
    if (_isInitialized) UpdateSavingTimeOnMainThread();  // cancels a scheduled save of the previous object
}
void AJsonDataStorageDirty::OnSaveObjectDisposed(ASaveObject& object) {
    AJsonDataStorage::OnSaveObjectDisposed(object);
    static_cast<ASaveObjectDirty&>(object).RemoveDirtyFlagChangeListener({this, &AJsonDataStorageDirty::OnDirtyFlagChange});
}
void AJsonDataStorageDirty::OnInitialized() {
    SavingManager::AddDataStorage(*this);
    _isInitialized = true;
}
void AJsonDataStorageDirty::OnDisposing() { SavingManager::RemoveDataStorage(*this); }

void AJsonDataStorageDirty::OnDirtyFlagChange(ISaveObjectDirty&, Dirty::DirtyFlag) {
    if (!_isInitialized)
        throw InvalidOperationError(
            "[JsonDataStorageDirty] Setting dirty flag before data storage is fully initialized. Perhaps SetDirty was called in "
            "WriteDefaults() of the SaveObject?");
    UpdateSavingTimeOnMainThread();
}
void AJsonDataStorageDirty::OnWriteFailed() { SetDirty(Dirty::DirtyFlag::WithinOneSecond); }

void AJsonDataStorageDirty::UpdateSavingTimeOnMainThread() {  // since it notifies the SavingManager, which is not thread-safe
    if (std::this_thread::get_id() == _mainThread)
        UpdateSavingTime();
    else
        Core::AGame::CallOnMainThread({this, &AJsonDataStorageDirty::UpdateSavingTime});
}

void AJsonDataStorageDirty::UpdateSavingTime() {
    const SavingTime previous = _currentSavingTime;
    switch (DirtyFlag()) {
        case Dirty::DirtyFlag::NoChange:
            _currentSavingTime = SavingTime::None;
            break;
        case Dirty::DirtyFlag::Manual:
            break;
        case Dirty::DirtyFlag::OnPause:
            _currentSavingTime = SavingTime::ApplicationPaused;
            break;
        case Dirty::DirtyFlag::WithinOneSecond:
            _currentSavingTime = SavingTime::OneSecond;
            break;
        case Dirty::DirtyFlag::OnEndOfFrame:
            _currentSavingTime = SavingTime::EndOfFrame;
            break;
        case Dirty::DirtyFlag::Immediate:
            Save();
            return;
        default:
            throw ArgumentRangeError("DirtyFlag", static_cast<int>(DirtyFlag()));
    }
    if (_currentSavingTime != previous) _onSavingTimeChangeEvent(*this, previous);
}

}  // namespace Dirty
}  // namespace Orvik::Saving
