#include "framework/saving/DataStorage.h"

#include <algorithm>
#include <latch>
#include <span>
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
    try {
        std::optional<std::string> text = ReadRawText();
        const bool isEmpty = !text || text->empty();
        if (isEmpty || !_crypt) return text;
        return DecryptOrRestore(*text);
    } catch (const Files::NotATextFileError& error) {
        LogFileError("cannot be read (" + std::string(error.what()) + ")", "it stays until the next save");
        return std::nullopt;
    } catch (const IoError& error) {
        StopSaving(error);  // a save could overwrite progress that is intact
        return std::nullopt;
    }
}

std::optional<std::string> ADataStorage::ReadRawText() {
    SetFileState(FileState::Unreadable);  // remains if ReadLatest() throws an error
    std::optional<std::string> text = Files::ReadLatest(GetFilePath(_uniqueSaveID, _fileExtension));
    SetFileState(text ? FileState::Readable : FileState::Missing);
    return text;
}

void ADataStorage::SetFileState(FileState state) {
    _saveFileExists = state != FileState::Missing;
    _wasFilePresent = state == FileState::Readable;      // an unreadable file is not reported as deleted
    _canOverwriteFile = state != FileState::Unreadable;  // an unreadable file is copied to a backup before the next save
}

std::optional<std::string> ADataStorage::DecryptOrRestore(const std::string& text) {
    std::optional<std::string> decrypted = _crypt->Decrypt(text);
    _fileDecrypted = decrypted.has_value();
    if (decrypted) return decrypted;

    // The key depends on the device identifier. If the stored identifier is unreadable or not the one in use, the file may be intact.
    // StoreDeviceIdentifier() then throws an IoError, so that the file is not replaced.
    StoreDeviceIdentifier();

    BackUpDamagedFile("cannot be deciphered");
    const bool isRestored = RestoreBackup();
    return isRestored ? ReadFile() : std::nullopt;
}

static std::string ReadTextOrEmpty(const Files::Path& path) {
    try {
        return Files::ReadText(path).value_or("");
    } catch (const Files::NotATextFileError&) {  // e.g. a folder
        return {};
    }
}

static void ReplaceWithBackup(const Files::Path& file, const Files::Path& backup, const std::string& backupText) {
    Files::MakeBackup(file);  // keeps the current file, which cannot be decrypted
    Files::WriteText(file, backupText);
    Files::Delete(backup);  // prevents a later start from restoring this old progress again
    Log::Info("'" + backup.filename().string() + "' can be deciphered and takes its place.");
}

// Replaces the file with a backup that can be decrypted. Returns false if there is no such backup.
//
// The backup rescues the progress if the device identifier was missing at an earlier start. The game then used another key, could not
// decrypt the intact file and made a backup of this file.
bool ADataStorage::RestoreBackup() const {
    const Files::Path file = GetFilePath(_uniqueSaveID, _fileExtension);

    // Start with the highest number, which is normally the latest backup.
    constexpr int maxBackupNumber = 9;  // a limit, because a manipulated folder may contain thousands of backups
    for (int number = maxBackupNumber; number > 0; --number) {
        const Files::Path backup = Files::BackupPath(file, number);
        const std::string backupText = ReadTextOrEmpty(backup);
        const bool isIntact = _crypt->Decrypt(backupText).has_value();
        if (isIntact) {
            ReplaceWithBackup(file, backup, backupText);
            return true;
        }
    }
    return false;
}

std::filesystem::path ADataStorage::PrepareWriting() {
    const std::string stopReason = WhySavingStopped();
    if (!stopReason.empty()) throw IoError(stopReason);

    const std::filesystem::path file = GetFilePath(_uniqueSaveID, _fileExtension);
    if (_crypt) StoreDeviceIdentifier();
    if (!_canOverwriteFile) Files::MakeBackup(file);
    return file;
}

bool ADataStorage::WasFileDeleted() const {
    try {
        return _wasFilePresent && Files::IsMissing(GetFilePath(_uniqueSaveID, _fileExtension));
    } catch (const IoError&) {  // the system cannot tell whether the file exists
        return false;
    }
}

void ADataStorage::BackUpDamagedFile(std::string_view reason) {
    Files::Path backup;
    try {
        backup = Files::MakeBackup(GetFilePath(_uniqueSaveID, _fileExtension));
    } catch (const IoError&) {}  // PrepareWriting() tries again before the next save
    const bool hasBackup = !backup.empty();
    _canOverwriteFile = hasBackup;
    LogFileError(reason, hasBackup ? "it is kept as '" + backup.filename().string() + "'" : "it stays until the next save");
}
void ADataStorage::LogFileError(std::string_view reason, const std::string& consequence) const {
    Log::Error("The save file '" + _uniqueSaveID + "." + _fileExtension + "' " + std::string(reason) + "; " + consequence + ".");
}

// ---- AJsonDataStorage: the save object

// Locks the serializer of a storage for this thread and makes the serializer use the storage's dictionary of assets. `->` gives access to
// the serializer.
class AJsonDataStorage::LockedSerializer {
public:
    explicit LockedSerializer(const AJsonDataStorage& storage)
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
    // Create the serializer first: static objects are deleted in reverse order of creation, and the storage needs the serializer until its
    // end.
    GlobalSaveSerializer();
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
        const std::string errors = FillSaveObject(text.value_or(""), overrideExisting);
        if (!errors.empty()) BackUpDamagedFile("is damaged; all that can be read was read (" + errors + ")");
    }
    if (!text) WriteDefaults();
    _saveObject->OnLoaded();
    return true;
}

std::string AJsonDataStorage::FillSaveObject(std::string_view json, bool canReuseObject) {
    if (!canReuseObject) DiscardSaveObject();
    if (!_saveObject) WriteDefaults();  // creates a new object
    if (json.empty()) return {};        // no errors

    LockedSerializer saveSerializer(*this);
    const std::lock_guard objectLock(_saveObject->Lock);
    if (saveSerializer->WarnAboutMissingMember) WarnAboutUnknownKeys(saveSerializer, json);
    const JsonErrorSummary errors = saveSerializer->Serializer.FillSkippingErrors(*_saveObject, json);
    return errors.ToText();
}

void AJsonDataStorage::DiscardSaveObject() {
    if (!_saveObject) return;
    OnSaveObjectDisposed(*_saveObject);
    _saveObject = nullptr;
}

void AJsonDataStorage::WarnAboutUnknownKeys(LockedSerializer& saveSerializer, std::string_view json) const {
    // LogFirstUnknownKey() stops reading at the first unknown key. So read into a temporary object instead of the real one.
    const std::shared_ptr<ASaveObject> temporary = NewSaveObject();
    saveSerializer->LogFirstUnknownKey("'" + _uniqueSaveID + "'", [&] { saveSerializer->Serializer.Fill(*temporary, json); });
}

// The files that one SaveAsTransaction() writes.
struct AJsonDataStorage::Batch {
    static inline thread_local Batch* Current = nullptr;  // the batch that SaveAsTransaction() is collecting on this thread, or null
    static inline std::unique_ptr<Batch> Last;            // the latest batch, until FinishSaving() handles its result

    std::vector<AJsonDataStorage*> Storages;
    std::vector<Files::NewText> Texts;                        // the new file of each storage, in the same order
    std::string PrepareError;                                 // why a file could not be prepared; if not empty, no file is written
    std::shared_future<std::vector<Files::NewText>> Results;  // available when the files are written

    // Call this function if a file cannot be prepared. If a batch is being collected, none of its files is written.
    static void CancelCurrent(const std::string& error) {
        if (Current) Current->PrepareError = error;
    }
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
    void WaitAndReportResults() const {
        const bool isPrepared = PrepareError.empty();
        bool areAllWritten = isPrepared;
        for (std::size_t i = 0; i < Storages.size(); ++i) {
            const std::string& error = isPrepared ? Results.get()[i].ErrorText : PrepareError;
            const bool isWritten = Storages[i]->HandleWriteResult(error);
            if (!isWritten) areAllWritten = false;
        }
        if (areAllWritten) ReportSaveResult("");
    }
};

void AJsonDataStorage::SaveAsTransaction(const std::function<void()>& saveStorages) {
    FinishSaving();  // ends the previous batch; if a file could not be written, its storage becomes dirty again
    auto batch = std::make_unique<Batch>();
    Batch::Current = batch.get();
    TryOrLog(saveStorages);  // after an exception, the batch contains the storages that were saved before the exception
    Batch::Current = nullptr;
    if (batch->PrepareError.empty()) batch->Results = Files::WriteTransactionAsync(std::move(batch->Texts));
    Batch::Last = std::move(batch);
}

void AJsonDataStorage::FinishSaving() {
    const std::unique_ptr<Batch> batch = std::move(Batch::Last);
    if (batch) batch->WaitAndReportResults();
}
bool AJsonDataStorage::TryFinishSaving() {
    if (Batch::Last && Batch::Last->IsBeingWritten()) return false;
    FinishSaving();
    return true;
}

bool AJsonDataStorage::Save() {
    if (_disposed) return false;
    const LockedSerializer lock(*this);
    OnBeforeWrite();  // a dirty storage clears its flag here

    try {
        return WriteOrAddToBatch();
    } catch (const IoError& error) {
        Batch::CancelCurrent(error.what());
        HandleWriteError(error.what());
        return false;
    } catch (const std::exception& error) {  // a bug, for example while serializing
        LogSavingError(error);
        OnWriteFailed();
        return false;
    }
}

bool AJsonDataStorage::WriteOrAddToBatch() {
    const std::filesystem::path file = PrepareWriting();
    const std::string json = ToJson(/*indented=*/false);
    Files::NewText newText{file, Encrypted(json)};

    // Within SaveAsTransaction(), all files are written later, as one batch.
    if (Batch::Current) {
        Batch::Current->Add(*this, std::move(newText));
        return true;
    }

    const std::span<Files::NewText> singleFile(&newText, 1);
    Files::WriteTransaction(singleFile);
    return HandleWriteResult(newText.ErrorText);
}

bool AJsonDataStorage::HandleWriteResult(const std::string& error) {
    if (!error.empty()) {
        HandleWriteError(error);
        return false;
    }
    MarkAsWritten();
    return true;
}

void AJsonDataStorage::HandleWriteError(const std::string& error) {
    ReportSaveResult(error);
    LogSavingError(IoError(error));
    OnWriteFailed();
}

std::string AJsonDataStorage::ToJson(bool indented) const {
    LockedSerializer saveSerializer(*this);
    const std::lock_guard objectLock(_saveObject->Lock);
    return saveSerializer->Serializer.Write(*_saveObject, indented);
}

std::string AJsonDataStorage::ExternalSaveData(bool disableEncryption, bool indented) const {
    const std::string json = ToJson(indented);
    return disableEncryption ? json : Encrypted(json);
}

bool AJsonDataStorage::ExternalLoadData(std::string_view data, bool overrideExisting, bool disableEncryption) {
    const bool isEncrypted = _crypt && !disableEncryption;
    if (!isEncrypted) return FillSaveObject(data, overrideExisting).empty();
    const std::optional<std::string> decrypted = _crypt->Decrypt(data);
    return decrypted && FillSaveObject(*decrypted, overrideExisting).empty();
}

std::optional<std::string> AJsonDataStorage::DirectLoad() const {
    const std::optional<std::string> text = Files::ReadLatest(GetFilePath(_uniqueSaveID, _fileExtension));
    const bool isEncrypted = _crypt && text && !text->empty();
    return isEncrypted ? _crypt->Decrypt(*text) : text;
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
    _wasFilePresent = false;
    _saveFileExists = false;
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
thread_local const AJsonDataStorage* currentWorkerStorage = nullptr;  // the storage whose worker thread this is; null on other threads
}

bool AJsonDataStorage::TryStartTask(Task task) {
    if (_disposed) {
        task.OnFinished(*_saveObject);  // the caller may be waiting for this callback
        return true;
    }

    // A storage runs one task at a time.
    const bool wasBusy = _threadActive.exchange(true);
    if (wasBusy) return false;

    _task = std::move(task);
    StartOrContinueWorker();
    return true;
}

void AJsonDataStorage::StartOrContinueWorker() {
    // If the callback of the previous task has started the new task, this is the worker thread. It continues when the callback returns.
    const bool isWorkerThread = currentWorkerStorage == this;
    if (isWorkerThread)
        _hasNextTask = true;
    else
        StartWorker();
}

void AJsonDataStorage::StartWorker() {
    if (_worker.joinable()) _worker.join();  // the previous task is done, but its callback may still be running

    // The new thread must not run the task before _worker is set: as soon as the task is done, another thread may destroy this storage, and
    // the destructor then has to join _worker.
    const auto startSignal = std::make_shared<std::latch>(1);
    _worker = std::thread([this, startSignal] {
        startSignal->wait();
        RunTasks();
    });
    startSignal->count_down();
}

void AJsonDataStorage::RunTasks() {
    currentWorkerStorage = this;
    do {
        _hasNextTask = false;
        RunTask(std::exchange(_task, {}));
    } while (_hasNextTask);  // true if the callback of the task has started another task
}

void AJsonDataStorage::RunTask(const Task& task) {
    TryOrLog([&] { task.Run(*this); });
    const std::shared_ptr<ASaveObject> object = _saveObject;  // kept alive: another task may replace _saveObject

    // The callback may start the next task, so the storage must not count as busy any more.
    _threadActive = false;
    TryOrLog([&] { task.OnFinished(*object); });
}

void AJsonDataStorage::JoinWorker() {
    if (_worker.joinable()) _worker.join();
}

bool AJsonDataStorage::LoadAsync(SavedCallback callback) {
    return TryStartTask({[](AJsonDataStorage& storage) { storage.Load(); }, std::move(callback)});
}
bool AJsonDataStorage::SaveAsync(SavedCallback callback) {
    return TryStartTask({[](AJsonDataStorage& storage) { storage.Save(); }, std::move(callback)});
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
void AJsonDataStorageDirty::OnWriteFailed() { SetDirty(Dirty::DirtyFlag::WithinOneSecond); }  // schedules another try

// The SavingManager is not thread-safe, so UpdateSavingTime() must run on the main thread.
void AJsonDataStorageDirty::UpdateSavingTimeOnMainThread() {
    if (std::this_thread::get_id() == _mainThread)
        UpdateSavingTime();
    else
        Core::AGame::CallOnMainThread({this, &AJsonDataStorageDirty::UpdateSavingTime});
}

static SavingTime ToSavingTime(DirtyFlag flag) {
    switch (flag) {
        case DirtyFlag::NoChange:
            return SavingTime::None;
        case DirtyFlag::OnPause:
            return SavingTime::ApplicationPaused;
        case DirtyFlag::WithinOneSecond:
            return SavingTime::OneSecond;
        case DirtyFlag::OnEndOfFrame:
            return SavingTime::EndOfFrame;
        default:
            throw ArgumentRangeError("DirtyFlag", static_cast<int>(flag));
    }
}

void AJsonDataStorageDirty::UpdateSavingTime() {
    const Dirty::DirtyFlag flag = DirtyFlag();
    if (flag == Dirty::DirtyFlag::Manual) return;  // does not schedule a save
    if (flag == Dirty::DirtyFlag::Immediate) {
        Save();  // clears the flag, which calls this function again
        return;
    }

    const SavingTime previous = _currentSavingTime;
    _currentSavingTime = ToSavingTime(flag);
    if (_currentSavingTime != previous) _onSavingTimeChangeEvent(*this, previous);
}

}  // namespace Dirty
}  // namespace Orvik::Saving
