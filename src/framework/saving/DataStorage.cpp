#include "framework/saving/DataStorage.h"

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "engine/platform/UnsavedWarning.h"
#include "framework/core/AGame.h"
#include "framework/saving/SavingManager.h"

using namespace Engine;

namespace Orvik::Saving {

// ---- The file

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
    Files::Delete(GetFilePath(uniqueSaveID, extension));
}

std::filesystem::path ADataStorage::BackupPath() const { return GetFilePath(_uniqueSaveID, _fileExtension).replace_extension(".bkp"); }

std::optional<std::string> ADataStorage::ReadFile() {
    std::optional<std::string> text;
    _saveFileExists = false;
    _isUnread = true;
    try {
        const std::filesystem::path file = GetFilePath(_uniqueSaveID, _fileExtension);
        std::error_code error;
        _saveFileExists = std::filesystem::exists(file, error);
        if (error) throw IoError(file.string() + ": " + error.message());
        text = Files::ReadText(file);
        _isUnread = false;
    } catch (const IoError& error) {
        if (_saveFileExists)
            BackUp("cannot be read (" + std::string(error.what()) + ")");
        else  // no folder to read from: as on the first start
            WarnOfUnsavedData(error);
    }
    if (!text || text->empty() || !_crypt) return text;
    std::optional<std::string> plain = _crypt->Decrypt(*text);
    _fileDecrypted = plain.has_value();
    if (!plain) BackUp("cannot be deciphered");
    return plain;
}

void ADataStorage::WriteFile(std::string_view text) {
    const std::filesystem::path file = GetFilePath(_uniqueSaveID, _fileExtension), backup = BackupPath();
    if (_crypt) KeepDeviceIdentifier();
    std::error_code error;  // what hinders the move hinders the writing too
    if (_isUnread && !std::filesystem::exists(backup, error)) std::filesystem::rename(file, backup, error);
    Files::WriteText(file, Encrypted(text));
    _isUnread = false;
}

void ADataStorage::BackUp(std::string_view reason) {
    const std::filesystem::path file = GetFilePath(_uniqueSaveID, _fileExtension), backup = BackupPath();
    std::error_code error;
    const bool hasOlder = std::filesystem::exists(backup, error);
    Log::Error("The save file '" + file.filename().string() + "' " + std::string(reason) + "; " +
               (hasOlder ? "an older one is kept as '" : "it is kept as '") + backup.filename().string() + "'.");
    if (hasOlder) return;
    try {
        Files::Copy(file, backup);
    } catch (const IoError&) {
        _isUnread = true;
    }
}

// ---- The object in it

AJsonDataStorage::AJsonDataStorage(std::string uniqueSaveID, std::string_view key, std::string extension, const Type& objectType)
    : ADataStorage(std::move(uniqueSaveID), key, std::move(extension)), _objectType(objectType) {
    GlobalSaveSerializer();  // so that it outlives the storage and its worker
}

void AJsonDataStorage::Initialize(bool autoLoad) {
    if (autoLoad)
        Load(true);
    else
        WriteDefaults();
    _saveObject->OnInitialized();
    OnInitialized();
}

void AJsonDataStorage::WriteDefaults() {
    if (!_saveObject) {
        const std::shared_ptr<void> made = _objectType.Data().NewShared();
        _saveObject = std::shared_ptr<ASaveObject>(made, static_cast<ASaveObject*>(_objectType.Up(made.get(), TypeOf<ASaveObject>())));
        OnSaveObjectCreated(*_saveObject);
    }
    _saveObject->WriteDefaults();
}

void AJsonDataStorage::OnSaveObjectCreated(ASaveObject& object) {
    object.AddSaveListener({this, &AJsonDataStorage::SaveNow});
    object.AddAsyncSaveListener({this, &AJsonDataStorage::StartSaving});
}
void AJsonDataStorage::OnSaveObjectDisposed(ASaveObject& object) {
    object.RemoveSaveListener({this, &AJsonDataStorage::SaveNow});
    object.RemoveAsyncSaveListener({this, &AJsonDataStorage::StartSaving});
}

bool AJsonDataStorage::Load(bool overrideExisting) {
    const std::optional<std::string> text = ReadFile();
    if (_saveFileExists && !ParseData(text.value_or(""), overrideExisting)) BackUp("is damaged; the part before the damage was read");
    if (!text) WriteDefaults();
    _saveObject->OnLoaded();
    return true;
}

bool AJsonDataStorage::ParseData(std::string_view data, bool overrideExisting) {
    if (!overrideExisting && _saveObject) {
        OnSaveObjectDisposed(*_saveObject);
        _saveObject = nullptr;
    }
    if (!_saveObject) WriteDefaults();
    if (data.empty()) return true;
    SaveSerializer& global = GlobalSaveSerializer();
    const std::lock_guard serializerLock(global.Serializer.Lock);
    const std::lock_guard objectLock(_saveObject->Lock);
    if (global.WarnAboutMissingMember) WarnAboutMissingMembers(data);
    try {
        global.Serializer.Fill(*_saveObject, data);
        return true;
    } catch (const std::exception& error) {
        Log::Exception(error);
        return false;
    }
}

// A trial into an object that is thrown away, so that the real one is read whole.
void AJsonDataStorage::WarnAboutMissingMembers(std::string_view data) const {
    JsonSerializer& serializer = GlobalSaveSerializer().Serializer;
    const std::shared_ptr<void> made = _objectType.Data().NewShared();
    auto& trial = *static_cast<ASaveObject*>(_objectType.Up(made.get(), TypeOf<ASaveObject>()));
    serializer.UnknownMembersAreErrors = true;
    try {
        serializer.Fill(trial, data);
    } catch (const std::exception& error) {
        Log::Warning("'" + _uniqueSaveID + "': " + error.what());
    }
    serializer.UnknownMembersAreErrors = false;
}

bool AJsonDataStorage::Save() {
    if (_disposed) return false;
    const std::lock_guard serializerLock(GlobalSaveSerializer().Serializer.Lock);
    OnWriting();
    try {
        WriteFile(ExternalSaveData(true, false));
    } catch (const std::exception& error) {
        WarnOfUnsavedData(error);
        OnWriteFailed();
        return false;
    }
    OnWritten();
    return true;
}

std::string AJsonDataStorage::ExternalSaveData(bool disableEncryption, bool indented) const {
    JsonSerializer& serializer = GlobalSaveSerializer().Serializer;
    const std::lock_guard serializerLock(serializer.Lock);
    const std::lock_guard objectLock(_saveObject->Lock);
    const std::string text = serializer.Write(*_saveObject, indented);
    return disableEncryption ? text : Encrypted(text);
}

bool AJsonDataStorage::ExternalLoadData(std::string_view data, bool overrideExisting, bool disableEncryption) {
    if (disableEncryption || !_crypt) return ParseData(data, overrideExisting);
    const std::optional<std::string> plain = _crypt->Decrypt(data);
    return plain && ParseData(*plain, overrideExisting);
}

void AJsonDataStorage::DeleteData() {
    DeleteSaveFile(_uniqueSaveID, _fileExtension);
    _saveFileExists = false;
    WriteDefaults();
}

void AJsonDataStorage::Dispose() {
    if (_disposed) return;
    if (_worker.joinable()) _worker.join();
    OnDisposing();
    OnSaveObjectDisposed(*_saveObject);
    _disposed = true;
}

// ---- Workers: at most one for each storage

namespace {
thread_local const AJsonDataStorage* workedFor = nullptr;  // by this thread
}

bool AJsonDataStorage::Start(Work work) {
    if (_disposed || _threadActive.exchange(true)) return false;
    _work = std::move(work);
    if (workedFor == this) return _hasMoreWork = true;  // from its callback
    if (_worker.joinable()) _worker.join();             // at most its callback still runs
    _worker = std::thread(&AJsonDataStorage::WorkOff, this);
    return true;
}

void AJsonDataStorage::WorkOff() {
    const auto guarded = [](const auto& call) {
        try {
            call();
        } catch (const std::exception& error) {
            WarnOfUnsavedData(error);
        }
    };
    workedFor = this;
    do {
        const Work work = std::exchange(_work, {});
        guarded([&] { work.Do(*this); });
        const std::shared_ptr<ASaveObject> object = _saveObject;
        _hasMoreWork = false;
        _threadActive = false;
        guarded([&] { work.WhenDone(*object); });
    } while (_hasMoreWork);
}

bool AJsonDataStorage::LoadAsync(SavedCallback callback) {
    return Start({[](AJsonDataStorage& storage) { return storage.Load(true); }, std::move(callback)});
}
bool AJsonDataStorage::SaveAsync(SavedCallback callback) {
    return Start({[](AJsonDataStorage& storage) { return storage.Save(); }, std::move(callback)});
}

// ---- Written when the flag says

namespace Dirty {

void AJsonDataStorageDirty::OnSaveObjectCreated(ASaveObject& object) {
    AJsonDataStorage::OnSaveObjectCreated(object);
    static_cast<ASaveObjectDirty&>(object).AddDirtyFlagChangeListener({this, &AJsonDataStorageDirty::OnDirtyFlagChange});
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
    FollowFlagOnMainThread();
}
void AJsonDataStorageDirty::OnWritten() {
    if (DirtyFlag() == _writtenFlag) ClearDirty();  // else a more urgent change came while a worker wrote
    FollowFlagOnMainThread();                       // a worker may have cleared it just before
}
void AJsonDataStorageDirty::OnWriteFailed() {
    Object().SetDirtyFlag(Dirty::DirtyFlag::WithinOneSecond);
    FollowFlagOnMainThread();
}

void AJsonDataStorageDirty::FollowFlagOnMainThread() {  // the manager's lists belong to it
    if (std::this_thread::get_id() == _home)
        FollowFlag();
    else
        Core::AGame::CallOnMainThread({this, &AJsonDataStorageDirty::FollowFlag});
}

void AJsonDataStorageDirty::FollowFlag() {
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
