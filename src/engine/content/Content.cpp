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

std::string ReadFile(const fs::path& file) {
    std::error_code error;
    const std::uintmax_t size = fs::file_size(file, error);
    std::string text(error ? 0 : size, '\0');
    std::ifstream stream(file, std::ios::binary);
    stream.read(text.data(), static_cast<std::streamsize>(text.size()));
    text.resize(static_cast<std::size_t>(stream.gcount()));
    return text;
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

SceneObject& LoadTemplate(std::string_view path, ContentReader& reader) {
    // A file without these keys is probably an asset whose type was forgotten.
    const auto isTemplateKey = [](const JsonMember& member) {
        return member.Key == "components" || member.Key == "children" || member.Key == "from";
    };
    const bool isTemplate = std::ranges::any_of(MembersOf(reader.Root()), isTemplateKey);
    if (!isTemplate)
        reader.ReportError(reader.Root(), "a template needs \"components\", \"children\" or \"from\"; an asset begins with its \"type\"");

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
    const Type* type = Type::Find(typeName);
    const bool isTemplate = typeName.empty();
    if (isTemplate) return &LoadTemplate(path, reader);

    if (typeName == "Scene")
        reader.ReportError(reader.Root(), "a scene is loaded by Scenes::Load and cannot be referred to");
    else if (type && CanBeAsset(*type))
        return &LoadAsset(path, *type, reader);
    else
        reader.ReportError(reader.Root(), "unknown type " + ContentReader::QuotedType(typeName));
    return nullptr;
}

// Reports the errors in the file. Returns null if the file contains neither a template nor an asset of a known class.
Object* LoadJsonFile(std::string_view path, const fs::path& file) {
    // While this object exists, Assets::IsBeingRead() returns true for the path.
    struct ReadingScope {
        explicit ReadingScope(std::string_view path) { GetStore().PathsBeingRead.push_back(path); }
        ~ReadingScope() { GetStore().PathsBeingRead.pop_back(); }
    } readingScope(path);

    ContentReader reader(std::string(path) + ".json", ReadFile(file));
    Object* loaded = reader.HasRootObject() ? LoadTemplateOrAsset(path, reader) : nullptr;
    Assets::ReportErrors(reader);
    return loaded;
}

Object* LoadResource(std::string_view path, const fs::path& file) {
    // Use the reader that is registered for the extension, such as ".wav".
    for (const ResourceReader& reader : GetRegistrations().ResourceReaders) {
        if (file.extension() != reader.Extension) continue;
        try {
            Object& resource = reader.Read(path, ReadFile(file));
            RegisterLoaded(path, resource);
            if (resource.Name().empty()) resource.SetName(std::string(Text::FileName(path)));
            return &resource;
        } catch (const std::exception& error) {
            AddError(std::string(path) + reader.Extension + ": " + error.what());
        }
    }
    return nullptr;
}

// Returns the "type" at the beginning of a JSON file, or "" for a template.
std::string ReadTypeName(const fs::path& file) {
    // Read the beginning of the file, and a longer part if the first member cannot be read from the beginning.
    constexpr std::size_t firstSize = 400, growth = 8;
    for (std::size_t size = firstSize;; size *= growth) {
        std::string start(size, '\0');
        std::ifstream stream(file, std::ios::binary);
        stream.read(start.data(), static_cast<std::streamsize>(size));
        start.resize(static_cast<std::size_t>(stream.gcount()));

        const ContentReader reader(file.string(), start);
        const bool isWholeFile = start.size() < size;
        const bool hasFirstMember = !MembersOf(reader.Root()).empty();
        if (isWholeFile || hasFirstMember) return std::string(reader.TypeName());
    }
}

const std::string& CachedTypeName(const fs::path& file) {
    const auto [entry, isNew] = GetStore().TypeNamesByFile.try_emplace(file.string());
    if (isNew) entry->second = ReadTypeName(file);
    return entry->second;
}

}  // namespace

// ---- Assets

std::string Assets::ReadText(std::string_view path) { return ReadFile(LocateFile(path)); }

std::map<std::string, std::string> Assets::ListFiles(std::string_view folder) {
    std::map<std::string, std::string> files;
    for (const fs::path& contentFolder : GetStore().Folders) {
        std::error_code error;
        const fs::recursive_directory_iterator end;
        for (fs::recursive_directory_iterator file(contentFolder / folder, error); !error && file != end; file.increment(error)) {
            if (!file->is_regular_file()) continue;

            // The key is the path in the content folder, without extension.
            fs::path path = file->path().lexically_relative(contentFolder);
            const std::string extension = path.extension().string();
            path.replace_extension();

            // If several folders contain the same path, emplace() keeps the file of the first folder.
            const std::string typeOrExtension = extension == ".json" ? CachedTypeName(file->path()) : extension;
            files.emplace(path.generic_string(), typeOrExtension);
        }
    }
    return files;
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

    // After an error, add an empty entry, so that the file is not read again.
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

static std::vector<Object*> FindNeededObjects() {
    const std::vector<SceneObject*> sceneRoots = Scenes::Roots();
    const std::vector<SceneObject*> pendingSceneRoots = SceneLoader::RootsOfPendingScenes();
    std::vector<Object*> neededObjects(sceneRoots.begin(), sceneRoots.end());
    neededObjects.insert(neededObjects.end(), pendingSceneRoots.begin(), pendingSceneRoots.end());
    for (const Ref<Object>& object : GetStore().RuntimeObjects) neededObjects.push_back(object.Get());
    for (const auto& [path, entry] : GetStore().EntriesByPath) {
        if (!entry.Loaded) continue;
        if (entry.IsUsedByCode || !CanUnload(*entry.Loaded)) neededObjects.push_back(entry.Loaded.Get());
    }
    return neededObjects;
}

int UnloadUnused() {
    // Everything that the needed objects refer to stays loaded, too.
    const std::unordered_set<const Object*> reachable = FindReachable(FindNeededObjects());

    // Destroy all other loaded objects.
    const auto unloadIfUnused = [&](const auto& pathAndEntry) {
        Object* loaded = pathAndEntry.second.Loaded.Get();
        if (!loaded || reachable.contains(loaded)) return false;
        DestroyNow(loaded);
        return true;
    };
    Store& store = GetStore();
    const std::size_t unloadedCount = std::erase_if(store.EntriesByPath, unloadIfUnused);
    std::erase_if(store.LoadedObjects, [](const Ref<Object>& object) { return !object; });
    return static_cast<int>(unloadedCount);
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

std::vector<Object*> LoadAllObjects(std::string_view folder, const Type& type) {
    std::vector<Object*> objects;
    for (const auto& [path, typeOrExtension] : Assets::ListFiles(folder)) {
        // Skip files of other classes. Resources such as ".wav" are loaded first, to find out their class.
        const bool isTemplate = typeOrExtension.empty();
        const bool isResource = typeOrExtension.starts_with('.');
        const Type* fileType = isTemplate ? &TypeOf<SceneObject>() : Type::Find(typeOrExtension);
        const bool mayMatch = fileType ? fileType->Is(type) : isResource;
        if (!mayMatch) continue;

        Object* object = LoadObject(path);
        if (object && object->GetType().Is(type)) objects.push_back(object);
    }
    return objects;
}

// Adds an asset of Make() or MakeCopy() to the Store, and activates it if it is a data asset.
static Object& RegisterRuntimeObject(Object& object) {
    {
        Store& store = GetStore();
        const std::lock_guard lock(store.RuntimeObjectsMutex);
        std::vector<Ref<Object>>& objects = store.RuntimeObjects;

        // When the vector is full, remove destroyed objects before adding the new one.
        const bool isFull = objects.size() == objects.capacity();
        if (isFull) std::erase_if(objects, [](const Ref<Object>& ref) { return !ref; });
        objects.push_back(&object);
    }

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
