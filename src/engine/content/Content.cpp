#include "engine/content/Content.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>
#include <unordered_set>

#include "engine/content/Assets.h"
#include "engine/content/ContentReader.h"
#include "engine/content/ContentUse.h"
#include "engine/content/DataAsset.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/Resettable.h"
#include "engine/core/ScopeExit.h"
#include "engine/core/Text.h"
#include "engine/platform/ProgramFolder.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneLoader.h"

namespace Engine {
namespace {

namespace fs = std::filesystem;

struct ResourceReader {
    std::string Extension;  // such as ".wav"
    Object& (*Read)(std::string_view path, std::string_view bytes);
};
struct Registrations {  // ResetStaticState() deletes the Store, but keeps these registrations
    std::vector<ResourceReader> ResourceReaders;
    std::vector<const Type*> UnloadableTypes;
};
Registrations& GetRegistrations() {
    static auto* registrations = new Registrations;
    return *registrations;
}

struct Entry {
    Ref<Object> Loaded;         // null if the file could not be loaded, or if the object was destroyed
    bool IsUsedByCode = false;  // set by LoadObject() and KeepLoaded(); UnloadUnused() then keeps the object
};

struct Store {
    std::vector<fs::path> Folders{ProgramFolder() / "content"};
    std::map<std::string, Entry, std::less<>> EntriesByPath;
    std::map<std::string, std::string> TypeNamesByFile;  // cached results of ReadTypeName()
    std::vector<Ref<Object>> LoadedObjects;
    std::vector<std::string_view> PathsBeingRead;
    std::mutex RuntimeObjectsMutex;
    std::vector<Ref<Object>> RuntimeObjects;  // created by Make() and MakeCopy()
    std::vector<std::string> Errors;
    std::vector<std::pair<std::string, std::shared_ptr<Operation::State>>> AsyncRequests;  // path and progress of each pending LoadAsync()
};
Store& GetStore() {
    static constinit Resettable<Store> store;
    return *store;
}

// Returns the first bytes of a file, or the whole file if it is shorter than `maxSize`.
std::string ReadBeginning(const fs::path& file, std::size_t maxSize) {
    std::string bytes(maxSize, '\0');
    std::ifstream stream(file, std::ios::binary);
    stream.read(bytes.data(), static_cast<std::streamsize>(maxSize));
    bytes.resize(static_cast<std::size_t>(stream.gcount()));
    return bytes;
}

std::string ReadFile(const fs::path& file) {
    std::error_code error;
    const std::uintmax_t size = fs::file_size(file, error);
    return error ? std::string() : ReadBeginning(file, size);
}

fs::path FindInFolder(const fs::path& folder, std::string_view path) {
    const auto findWithExtension = [&](std::string_view extension) {
        fs::path file = folder / (std::string(path) + std::string(extension));
        std::error_code error;
        if (!fs::is_regular_file(file, error)) file.clear();
        return file;
    };

    fs::path file = findWithExtension(".json");
    if (!file.empty()) return file;
    for (const ResourceReader& reader : GetRegistrations().ResourceReaders) {
        file = findWithExtension(reader.Extension);
        if (!file.empty()) return file;
    }
    return {};
}

// Returns the file for a path without extension, from the first folder that has such a file. Returns an empty path if no folder has it.
fs::path LocateFile(std::string_view path) {
    const bool isOutsideContent = path.starts_with('/') || path.find("..") != path.npos;
    if (path.empty() || isOutsideContent) return {};

    // Search one content folder after the other, first for a JSON file and then for resources such as ".wav".
    for (const fs::path& folder : GetStore().Folders) {
        fs::path file = FindInFolder(folder, path);
        if (!file.empty()) return file;
    }
    return {};
}

void RegisterLoaded(std::string_view path, Object& object) {
    Store& store = GetStore();
    store.EntriesByPath[std::string(path)].Loaded = &object;
    store.LoadedObjects.push_back(&object);
}

void AddError(const std::string& error) {
    GetStore().Errors.push_back(error);
    Log::Error(error);
}

// Reports an error if the file is probably an asset whose type was forgotten.
void CheckTemplateKeys(ContentReader& reader) {
    const auto isTemplateKey = [](const JsonMember& member) {
        return member.Key == "components" || member.Key == "children" || member.Key == "from";
    };
    const bool hasTemplateKey = std::ranges::any_of(MembersOf(reader.Root()), isTemplateKey);
    if (!hasTemplateKey)
        reader.ReportError(reader.Root(), "a template needs \"components\", \"children\" or \"from\"; an asset begins with its \"type\"");
}

SceneObject& LoadTemplate(std::string_view path, ContentReader& reader) {
    CheckTemplateKeys(reader);

    // Register the root first. Other files that are loaded now may refer to the root.
    SceneObject& root = reader.MakeRoot(std::string(Text::FileName(path)));
    RegisterLoaded(path, root);
    reader.ReadTemplate(root);
    return root;
}

Object& LoadAsset(std::string_view path, const Type& type, ContentReader& reader) {
    Object& asset = Objects::Make(type, Origin::Loaded);
    RegisterLoaded(path, asset);  // registered first; other files that are loaded now may refer to the asset
    asset.SetName(std::string(Text::FileName(path)));
    reader.ReadAsset(asset);
    if (auto* dataAsset = Cast<DataAsset>(&asset)) Assets::Activate(*dataAsset);
    return asset;
}

// Returns true if the class derives from Object and can be created, except for scene objects and components.
bool CanBeAsset(const Type& type) {
    const bool isCreatable = type.Data().IsEngineObject && type.Data().Create;
    return isCreatable && !type.Is(TypeOf<Component>()) && !type.Is(TypeOf<SceneObject>());
}

Object* LoadTemplateOrAsset(std::string_view path, ContentReader& reader) {
    // An asset begins with the name of its class. A template has no type.
    const std::string_view typeName = reader.TypeName();
    const bool isTemplate = typeName.empty();
    if (isTemplate) return &LoadTemplate(path, reader);

    if (typeName == "Scene") {
        reader.ReportError(reader.Root(), "a scene is loaded by Scenes::Load and cannot be referred to");
        return nullptr;
    }
    const Type* type = Type::Find(typeName);
    if (!type || !CanBeAsset(*type)) {
        reader.ReportError(reader.Root(), "unknown type " + ContentReader::QuotedType(typeName));
        return nullptr;
    }
    return &LoadAsset(path, *type, reader);
}

// Reports the errors in the file. Returns null if the file contains neither a template nor an asset of a known class.
Object* LoadJsonFile(std::string_view path, const fs::path& file) {
    GetStore().PathsBeingRead.push_back(path);  // Assets::IsBeingRead() returns true until this function returns
    const ScopeExit removePath([] { GetStore().PathsBeingRead.pop_back(); });

    ContentReader reader(std::string(path) + ".json", ReadFile(file));
    Object* loaded = reader.HasRootObject() ? LoadTemplateOrAsset(path, reader) : nullptr;
    Assets::ReportErrors(reader);
    return loaded;
}

// Loads a file that is not JSON, such as a sound or a font. `path` is the path in the content folder, without extension. Returns null after
// an error.
Object* LoadResource(std::string_view path, const fs::path& file) {
    const std::vector<ResourceReader>& readers = GetRegistrations().ResourceReaders;
    const auto reader = std::ranges::find(readers, file.extension().string(), &ResourceReader::Extension);
    if (reader == readers.end()) return nullptr;

    try {
        Object& resource = reader->Read(path, ReadFile(file));
        RegisterLoaded(path, resource);
        if (resource.Name().empty()) resource.SetName(std::string(Text::FileName(path)));
        return &resource;
    } catch (const std::exception& error) {
        AddError(std::string(path) + reader->Extension + ": " + error.what());
        return nullptr;
    }
}

// Returns the "type" at the beginning of a JSON file, or "" for a template.
std::string ReadTypeName(const fs::path& file) {
    // Usually, the beginning of the file is enough. Read a longer part if it does not contain the whole first member.
    constexpr std::size_t initialSize = 400, growthFactor = 8;
    for (std::size_t size = initialSize;; size *= growthFactor) {
        const std::string beginning = ReadBeginning(file, size);
        const ContentReader reader(file.string(), beginning);
        const bool isWholeFile = beginning.size() < size;
        const bool hasFirstMember = !MembersOf(reader.Root()).empty();
        if (isWholeFile || hasFirstMember) return std::string(reader.TypeName());
    }
}

const std::string& CachedTypeName(const fs::path& file) {
    const auto [entry, isNew] = GetStore().TypeNamesByFile.try_emplace(file.string());
    if (isNew) entry->second = ReadTypeName(file);
    return entry->second;
}

// Returns the files in a folder and its subfolders.
std::vector<fs::path> FindFilesInTree(const fs::path& folder) {
    std::vector<fs::path> files;
    std::error_code error;
    const fs::recursive_directory_iterator end;
    for (fs::recursive_directory_iterator entry(folder, error); !error && entry != end; entry.increment(error))
        if (entry->is_regular_file()) files.push_back(entry->path());
    return files;
}

}  // namespace

// ---- Assets

std::string Assets::ReadText(std::string_view path) { return ReadFile(LocateFile(path)); }

std::map<std::string, ContentFile> Assets::ListFiles(std::string_view folder) {
    std::map<std::string, ContentFile> filesByPath;
    for (const fs::path& contentFolder : GetStore().Folders) {
        for (const fs::path& file : FindFilesInTree(contentFolder / folder)) {
            const std::string extension = file.extension().string();
            const std::string typeName = extension == ".json" ? CachedTypeName(file) : "";

            // The key is the path in the content folder, without extension.
            fs::path path = file.lexically_relative(contentFolder);
            path.replace_extension();

            // If several folders contain the same path, try_emplace() keeps the file of the first folder.
            filesByPath.try_emplace(path.generic_string(), ContentFile{extension, typeName});
        }
    }
    return filesByPath;
}

const std::vector<std::string>& Assets::Errors() { return GetStore().Errors; }
void Assets::ReportErrors(const ContentReader& reader) {
    for (const auto& [line, error] : reader.Errors()) AddError(error);
}

void Assets::Activate(DataAsset& asset) { DataAsset::ActivateAsset(asset); }

bool Assets::IsBeingRead(std::string_view path) {
    const std::vector<std::string_view>& paths = GetStore().PathsBeingRead;
    return std::ranges::find(paths, path) != paths.end();
}

void Assets::LoadRequestedAssets() {
    const auto requests = std::exchange(GetStore().AsyncRequests, {});  // requests that are added during the loop wait for the next frame
    for (const auto& [path, state] : requests) {
        Content::LoadObject(path);
        state->Progress = 1;
    }
}

void Assets::DestroyAll() {
    Store& store = GetStore();
    while (!store.LoadedObjects.empty() || !store.RuntimeObjects.empty()) {  // OnDisable() and OnDestroy() may load or create more objects
        for (const Ref<Object>& object : std::exchange(store.LoadedObjects, {})) DestroyNow(object);
        for (const Ref<Object>& object : std::exchange(store.RuntimeObjects, {})) DestroyNow(object);
    }
    store.EntriesByPath.clear();
    store.AsyncRequests.clear();
}

Object* Assets::GetOrLoad(std::string_view path) {
    Store& store = GetStore();
    const auto entry = store.EntriesByPath.find(path);
    if (entry != store.EntriesByPath.end()) return entry->second.Loaded.Get();

    const fs::path file = LocateFile(path);
    if (file.empty()) return nullptr;
    Object* loaded = file.extension() == ".json" ? LoadJsonFile(path, file) : LoadResource(path, file);

    // RegisterLoaded() has added an entry for the loaded object. After an error, add an empty entry, so that the file is not read again.
    if (!loaded) store.EntriesByPath.try_emplace(std::string(path));
    return loaded;
}

// ---- Content

namespace Content {

Object* LoadObject(std::string_view path) {
    Object* loaded = Assets::GetOrLoad(path);
    if (!loaded) return nullptr;
    GetStore().EntriesByPath.find(path)->second.IsUsedByCode = true;
    return loaded;
}

static bool CanUnload(const Object& loaded) {
    const Type& type = loaded.GetType();
    if (type.Is(TypeOf<SceneObject>())) return true;  // the root of a template
    return std::ranges::any_of(GetRegistrations().UnloadableTypes, [&](const Type* unloadable) { return type.Is(*unloadable); });
}

// Returns the objects that must stay loaded. UnloadUnused() also keeps everything that they refer to.
static std::vector<Object*> FindRequiredObjects() {
    std::vector<Object*> required;
    for (SceneObject* root : Scenes::Roots()) required.push_back(root);
    for (SceneObject* root : SceneLoader::RootsOfPendingScenes()) required.push_back(root);
    for (const Ref<Object>& object : GetStore().RuntimeObjects) required.push_back(object.Get());
    for (const auto& [path, entry] : GetStore().EntriesByPath) {
        if (!entry.Loaded) continue;
        const bool isRequired = entry.IsUsedByCode || !CanUnload(*entry.Loaded);
        if (isRequired) required.push_back(entry.Loaded.Get());
    }
    return required;
}

int UnloadUnused() {
    const std::unordered_set<const Object*> reachable = FindReachable(FindRequiredObjects());

    // Destroy all other loaded objects, and remove their entries, so that they can be loaded again.
    std::map<std::string, Entry, std::less<>>& entries = GetStore().EntriesByPath;
    int unloadedCount = 0;
    for (auto entry = entries.begin(); entry != entries.end();) {
        Object* loaded = entry->second.Loaded.Get();
        const bool isUnused = loaded && !reachable.contains(loaded);
        if (!isUnused) {
            ++entry;
            continue;
        }
        DestroyNow(loaded);
        entry = entries.erase(entry);
        ++unloadedCount;
    }

    std::erase_if(GetStore().LoadedObjects, [](const Ref<Object>& object) { return !object; });
    return unloadedCount;
}
void AllowUnloading(std::string_view path) {
    const auto entry = GetStore().EntriesByPath.find(path);
    if (entry != GetStore().EntriesByPath.end()) entry->second.IsUsedByCode = false;
}
void KeepLoaded(Ref<Object> object) {
    if (!object) return;
    for (auto& [path, entry] : GetStore().EntriesByPath)
        if (entry.Loaded == object) entry.IsUsedByCode = true;
}
void AllowUnloadingOfType(const Type& type) { GetRegistrations().UnloadableTypes.push_back(&type); }

Object* FindComponent(Object* loaded, const Type* type) {
    auto* root = Cast<SceneObject>(loaded);
    return root ? root->Get(*type) : nullptr;
}

Operation LoadAsync(std::string_view path) {
    if (LocateFile(path).empty()) return {};
    auto state = std::make_shared<Operation::State>();
    GetStore().AsyncRequests.emplace_back(path, state);
    return Operation(state);
}

// Returns false if the file describes an object of another class. A resource such as a sound has to be loaded to find out its class.
static bool MayContain(const ContentFile& file, const Type& type) {
    const bool isResource = file.Extension != ".json";
    if (isResource) return true;
    const bool isTemplate = file.TypeName.empty();
    const Type* fileType = isTemplate ? &TypeOf<SceneObject>() : Type::Find(file.TypeName);
    return fileType && fileType->Is(type);
}

std::vector<Object*> LoadAllObjects(std::string_view folder, const Type& type) {
    std::vector<Object*> objects;
    for (const auto& [path, file] : Assets::ListFiles(folder)) {
        if (!MayContain(file, type)) continue;
        Object* object = LoadObject(path);
        if (object && object->GetType().Is(type)) objects.push_back(object);
    }
    return objects;
}

// Adds an object of Make() or MakeCopy() to the Store, which other threads may use at the same time.
static void AddRuntimeObject(Object& object) {
    Store& store = GetStore();
    const std::lock_guard lock(store.RuntimeObjectsMutex);
    std::vector<Ref<Object>>& objects = store.RuntimeObjects;

    // When the vector is full, remove destroyed objects before adding the new one.
    const bool isFull = objects.size() == objects.capacity();
    if (isFull) std::erase_if(objects, [](const Ref<Object>& ref) { return !ref; });
    objects.push_back(&object);
}

static Object& RegisterRuntimeObject(Object& object) {
    AddRuntimeObject(object);
    if (auto* asset = Cast<DataAsset>(&object)) Assets::Activate(*asset);
    return object;
}

Object& MakeAsset(const Type& type) { return RegisterRuntimeObject(Objects::Make(type, Origin::Runtime)); }

Object& CopyAsset(const Object& asset) {
    Object& copy = Objects::Make(asset.GetType(), Origin::Runtime);
    copy.SetName(asset.Name());
    CopyFields(copy, const_cast<Object&>(asset));
    return RegisterRuntimeObject(copy);
}

void AddReader(std::string_view extension, Object& (*read)(std::string_view, std::string_view)) {
    GetRegistrations().ResourceReaders.push_back({std::string(extension), read});
}
void AddFolder(std::string_view folder) { GetStore().Folders.push_back(ProgramFolder() / folder); }
std::string FindFile(std::string_view path) { return LocateFile(path).string(); }

}  // namespace Content

}  // namespace Engine
