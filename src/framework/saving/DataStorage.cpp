#include "framework/saving/DataStorage.h"

#include <algorithm>
#include <latch>
#include <vector>

#include "engine/core/Error.h"
#include "engine/core/Guarded.h"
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
    AJsonDataStorage::EndSaving();
    Files::Delete(GetFilePath(uniqueSaveID, extension));
}

std::optional<std::string> ADataStorage::ReadFile() {
    _saveFileExists = true;
    _isKnown = _isKept = false;
    try {
        std::optional<std::string> text = Files::ReadLatest(GetFilePath(_uniqueSaveID, _fileExtension));
        _isKnown = true;
        _saveFileExists = _isKept = text.has_value();
        if (!text || text->empty() || !_crypt) return text;
        text = _crypt->Decrypt(*text);
        _fileDecrypted = text.has_value();
        if (text) return text;
        KeepDeviceIdentifier();  // throws when the file is not to blame
        BackUp("cannot be deciphered");
        if (PutCopyBack()) return ReadFile();
    } catch (const Files::NoTextError& error) {
        SayWhatIsWrong("cannot be read (" + std::string(error.what()) + ")", "it stays until the next save");
    } catch (const IoError& error) {
        StopSaving(error);
    }
    return {};
}

// The latest that can be deciphered, for the device's identifier may have been another for a while. False: there is none.
bool ADataStorage::PutCopyBack() const {
    const Files::Path file = GetFilePath(_uniqueSaveID, _fileExtension);
    for (int number = 9; number > 0; --number) {  // a stranger's folder may hold thousands
        const Files::Path copy = Files::CopyOf(file, number);
        std::string text;
        try {
            text = Files::ReadText(copy).value_or("");
        } catch (const Files::NoTextError&) {}  // some other thing
        if (!_crypt->Decrypt(text)) continue;
        Files::SetAside(file);
        Files::WriteText(file, text);
        Files::Delete(copy);  // or it might come back one day, beside newer files
        Log::Info("'" + copy.filename().string() + "' can be deciphered and takes its place.");
        return true;
    }
    return false;
}

std::filesystem::path ADataStorage::PrepareWriting() {
    if (const std::string reason = WhySavingStopped(); !reason.empty()) throw IoError(reason);
    const std::filesystem::path file = GetFilePath(_uniqueSaveID, _fileExtension);
    if (_crypt) KeepDeviceIdentifier();
    if (!_isKnown) Files::SetAside(file);
    return file;
}

bool ADataStorage::HasLostItsFile() const {
    try {
        return _isKept && Files::IsMissing(GetFilePath(_uniqueSaveID, _fileExtension));
    } catch (const IoError&) {
        return false;
    }
}

void ADataStorage::BackUp(std::string_view reason) {
    Files::Path copy;
    try {
        copy = Files::SetAside(GetFilePath(_uniqueSaveID, _fileExtension));
    } catch (const IoError&) {}  // tried again before the next save
    _isKnown = !copy.empty();
    SayWhatIsWrong(reason, _isKnown ? "it is kept as '" + copy.filename().string() + "'" : "it stays until the next save");
}
void ADataStorage::SayWhatIsWrong(std::string_view reason, const std::string& fate) const {
    Log::Error("The save file '" + _uniqueSaveID + "." + _fileExtension + "' " + std::string(reason) + "; " + fate + ".");
}

// ---- The object in it

// The serializer that a storage uses, held by this thread, with the storage's own dictionary in it.
class AJsonDataStorage::Format {
public:
    explicit Format(const AJsonDataStorage& storage)
        : _serializer(storage._ownSerializer ? *storage._ownSerializer : GlobalSaveSerializer()),
          _lock(_serializer.Serializer.Lock),
          _assets(_serializer, storage.CustomDictionary.get()) {}
    SaveSerializer* operator->() { return &_serializer; }

private:
    SaveSerializer& _serializer;
    std::lock_guard<std::recursive_mutex> _lock;
    DictionaryInUse _assets;
};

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
    if (_saveFileExists) {
        const std::string damage = Parse(text.value_or(""), overrideExisting);
        if (!damage.empty()) BackUp("is damaged; all that can be read was read (" + damage + ")");
    }
    if (!text) WriteDefaults();
    _saveObject->OnLoaded();
    return true;
}

std::string AJsonDataStorage::Parse(std::string_view data, bool overrideExisting) {
    if (!overrideExisting && _saveObject) {
        OnSaveObjectDisposed(*_saveObject);
        _saveObject = nullptr;
    }
    if (!_saveObject) WriteDefaults();
    if (data.empty()) return {};
    Format format(*this);
    const std::lock_guard objectLock(_saveObject->Lock);
    if (format->WarnAboutMissingMember)
        format->ReadStrictly("'" + _uniqueSaveID + "'", [&] {  // into an object that is thrown away, so that the real one is read whole
            const std::shared_ptr<void> trial = _objectType.Data().NewShared();
            format->Serializer.Fill(*static_cast<ASaveObject*>(_objectType.Up(trial.get(), TypeOf<ASaveObject>())), data);
        });
    return format->Serializer.FillReadable(*_saveObject, data).ToText();
}

struct AJsonDataStorage::Unit {
    std::vector<AJsonDataStorage*> Storages;
    std::vector<Files::NewText> Texts;
    std::string Fault;  // of one that could not be prepared: the others wait with it

    void Add(AJsonDataStorage& storage, Files::NewText text) {
        const auto known = std::find(Storages.begin(), Storages.end(), &storage);
        if (known != Storages.end()) {
            Texts[static_cast<std::size_t>(known - Storages.begin())] = std::move(text);
            return;
        }
        Storages.push_back(&storage);
        Texts.push_back(std::move(text));
    }
    void End() const {
        bool isAllWritten = Fault.empty();
        for (std::size_t i = 0; i < Storages.size(); ++i)
            isAllWritten &= Storages[i]->EndWriting(Fault.empty() ? Written.get()[i].Fault : Fault);
        if (isAllWritten) NoteWriting("");
    }
    std::shared_future<std::vector<Files::NewText>> Written;
    static inline thread_local Unit* Open = nullptr;
    static inline std::unique_ptr<Unit> Last;  // until it has ended, which is before its storages do
};

void AJsonDataStorage::SaveTogether(const std::function<void()>& saves) {
    EndSaving();  // what it could not write belongs to this one
    auto unit = std::make_unique<Unit>();
    Unit::Open = unit.get();
    Guarded(saves);  // what was saved before an error is written all the same
    Unit::Open = nullptr;
    if (unit->Fault.empty()) unit->Written = Files::StartWritingTogether(std::move(unit->Texts));
    Unit::Last = std::move(unit);
}

bool AJsonDataStorage::EndSaving(bool waits) {
    if (!Unit::Last) return true;
    const auto& written = Unit::Last->Written;
    if (!waits && written.valid() && written.wait_for(std::chrono::seconds(0)) == std::future_status::timeout) return false;
    std::exchange(Unit::Last, nullptr)->End();
    return true;
}

bool AJsonDataStorage::Save() {
    if (_disposed) return false;
    const Format format(*this);
    OnWriting();
    try {
        Files::NewText text{PrepareWriting(), Encrypted(ExternalSaveData(true, false))};
        if (Unit::Open) {
            Unit::Open->Add(*this, std::move(text));
            return true;
        }
        Files::WriteTogether({&text, 1});
        return EndWriting(text.Fault);
    } catch (const IoError& error) {
        if (Unit::Open) Unit::Open->Fault = error.what();
        return EndWriting(error.what());
    } catch (const std::exception& error) {
        WarnOfUnsavedData(error);
        OnWriteFailed();
        return false;
    }
}

bool AJsonDataStorage::EndWriting(const std::string& fault) {
    if (!fault.empty()) {
        NoteWriting(fault);
        WarnOfUnsavedData(IoError(fault));
        OnWriteFailed();
        return false;
    }
    MarkAsWritten();
    return true;
}

std::string AJsonDataStorage::ExternalSaveData(bool disableEncryption, bool indented) const {
    Format format(*this);
    const std::lock_guard objectLock(_saveObject->Lock);
    const std::string text = format->Serializer.Write(*_saveObject, indented);
    return disableEncryption ? text : Encrypted(text);
}

bool AJsonDataStorage::ExternalLoadData(std::string_view data, bool overrideExisting, bool disableEncryption) {
    if (disableEncryption || !_crypt) return Parse(data, overrideExisting).empty();
    const std::optional<std::string> plain = _crypt->Decrypt(data);
    return plain && Parse(*plain, overrideExisting).empty();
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
    auto fresh = std::make_unique<SaveSerializer>();
    fresh->Serializer.RemoveConverter(*fresh->AssetConverter);
    return fresh;
}

void AJsonDataStorage::DeleteData() {
    DeleteSaveFile(_uniqueSaveID, _fileExtension);
    _saveFileExists = _isKept = false;
    WriteDefaults();
}

void AJsonDataStorage::Dispose() {
    if (_disposed) return;
    EndSaving();  // it tells this storage, too
    AwaitWorker();
    OnDisposing();
    OnSaveObjectDisposed(*_saveObject);
    _disposed = true;
}

// ---- Workers: at most one for each storage

namespace {
thread_local const AJsonDataStorage* workedFor = nullptr;  // by this thread
}

bool AJsonDataStorage::Start(Work work) {
    if (_disposed) {  // nothing is read or written, but whoever waits goes on
        work.WhenDone(*_saveObject);
        return true;
    }
    if (_threadActive.exchange(true)) return false;
    _work = std::move(work);
    if (workedFor == this) {  // from its callback
        _hasMoreWork = true;
        return true;
    }
    if (_worker.joinable()) _worker.join();  // at most its callback still runs
    const auto hasThread = std::make_shared<std::latch>(1);
    _worker = std::thread([this, hasThread] {
        hasThread->wait();  // whoever hears that the work is done may destroy this storage
        WorkOff();
    });
    hasThread->count_down();
    return true;
}

void AJsonDataStorage::WorkOff() {
    workedFor = this;
    do {
        const Work work = std::exchange(_work, {});
        Guarded([&] { work.Do(*this); });
        const std::shared_ptr<ASaveObject> object = _saveObject;
        _hasMoreWork = false;
        _threadActive = false;
        Guarded([&] { work.WhenDone(*object); });
    } while (_hasMoreWork);
}

void AJsonDataStorage::AwaitWorker() {
    if (_worker.joinable()) _worker.join();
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
    if (_isInitialized) FollowFlagOnMainThread();  // what the object before it waited for is over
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
void AJsonDataStorageDirty::OnWriteFailed() { SetDirty(Dirty::DirtyFlag::WithinOneSecond); }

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
