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
#include "engine/core/ProcessState.h"
#include "engine/core/Text.h"
#include "engine/platform/ProgramFolder.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneLoader.h"

namespace Engine {
namespace {

namespace fs = std::filesystem;

struct Readers {  // registered once for the whole process, so not in the Store, which can be reset
    std::vector<std::pair<std::string, Object& (*)(std::string_view, std::string_view)>> ByExtension;
    std::vector<const Type*> Unloadable;
};
Readers& TheReaders() {
    static auto* readers = new Readers;
    return *readers;
}

struct Entry {
    Ref<Object> Loaded;         // null if the file could not be read
    bool IsUsedByCode = false;  // code may hold references anywhere, so the object is not unloaded
};

struct Store {
    std::vector<fs::path> Folders{ProgramFolder() / "content"};
    std::map<std::string, Entry, std::less<>> ByPath;
    std::map<std::string, std::string> TypeNames;  // cache of TypeNameIn
    std::vector<Ref<Object>> Loaded;               // in order of loading
    std::vector<std::string_view> BeingRead;
    std::mutex MadeLock;
    std::vector<Ref<Object>> Made;  // by Make and CopyOf, without a file
    std::vector<std::string> Errors;
    std::vector<std::pair<std::string, std::shared_ptr<Operation::State>>> Requests;  // of LoadAsync
};
Store& All() {
    static constinit ProcessState<Store> store;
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

// The file for a path without extension, from the first folder that has it. Empty if there is none.
fs::path Locate(std::string_view path) {
    if (path.empty() || path.front() == '/' || path.find("..") != path.npos) return {};
    for (const fs::path& folder : All().Folders) {
        std::error_code error;
        const auto withExtension = [&](std::string_view extension) { return folder / (std::string(path) + std::string(extension)); };
        if (fs::path file = withExtension(".json"); fs::is_regular_file(file, error)) return file;
        for (const auto& [extension, read] : TheReaders().ByExtension)
            if (fs::path file = withExtension(extension); fs::is_regular_file(file, error)) return file;
    }
    return {};
}

template <class T> T& AddLoaded(std::string_view path, T& object) {
    All().ByPath[std::string(path)].Loaded = &object;
    All().Loaded.push_back(&object);
    return object;
}

bool HasContents(JsonValue templateRoot) {
    return std::ranges::any_of(MembersOf(templateRoot), [](const JsonMember& member) {
        return member.Key == "components" || member.Key == "children" || member.Key == "from";
    });
}

bool CanHaveFile(const Type& type) {
    const bool isCreatable = type.Data().IsEngineObject && type.Data().Create;
    return isCreatable && !type.Is(TypeOf<Component>()) && !type.Is(TypeOf<SceneObject>());
}

Object* ReadJsonFile(std::string_view path, const fs::path& file) {
    struct Reading {
        explicit Reading(std::string_view path) { All().BeingRead.push_back(path); }
        ~Reading() { All().BeingRead.pop_back(); }
    } reading(path);
    ContentReader reader(std::string(path) + ".json", ReadFile(file));
    if (!reader.IsUsable()) {
        Assets::ReportErrors(reader);
        return nullptr;
    }
    const std::string_view typeName = reader.TypeName();
    Object* made = nullptr;
    if (typeName.empty()) {
        if (!HasContents(reader.Root())) reader.ReportError(reader.Root(), "the file says nothing; an asset begins with its \"type\"");
        SceneObject& root = AddLoaded(path, reader.MakeRoot(std::string(Text::LastPart(path))));
        reader.ReadTemplate(root);
        made = &root;
    } else if (typeName == "Scene") {
        reader.ReportError(reader.Root(), "a scene is loaded by Scenes::Load and cannot be referred to");
    } else if (const Type* type = Type::Find(typeName); type && CanHaveFile(*type)) {
        made = &AddLoaded(path, Objects::Make(*type, Origin::Loaded));
        made->SetName(std::string(Text::LastPart(path)));
        reader.ReadAsset(*made);
        if (auto* asset = Cast<DataAsset>(made)) Assets::Activate(*asset);
    } else {
        reader.ReportError(reader.Root(), "unknown type " + ContentReader::QuotedType(typeName));
    }
    Assets::ReportErrors(reader);
    return made;
}

Object* ReadResource(std::string_view path, const fs::path& file) {
    for (const auto& [extension, read] : TheReaders().ByExtension) {
        if (file.extension() != extension) continue;
        try {
            Object& made = AddLoaded(path, read(path, ReadFile(file)));
            if (made.Name().empty()) made.SetName(std::string(Text::LastPart(path)));
            return &made;
        } catch (const std::exception& error) {
            All().Errors.push_back(std::string(path) + extension + ": " + error.what());
            Log::Error(All().Errors.back());
        }
    }
    return nullptr;
}

std::string ReadTypeName(const fs::path& file) {
    for (std::size_t size = 400;; size *= 8) {  // if a long comment precedes the type, tries again with more text
        std::string start(size, '\0');
        std::ifstream stream(file, std::ios::binary);
        stream.read(start.data(), static_cast<std::streamsize>(size));
        start.resize(static_cast<std::size_t>(stream.gcount()));
        const ContentReader reader(file.string(), start);
        if (start.size() < size || !MembersOf(reader.Root()).empty()) return std::string(reader.TypeName());
    }
}

// The class named at the beginning of a JSON file, empty for templates.
const std::string& TypeNameIn(const fs::path& file) {
    const auto [entry, isNew] = All().TypeNames.try_emplace(file.string());
    if (isNew) entry->second = ReadTypeName(file);
    return entry->second;
}

}  // namespace

// ---- Assets

std::string Assets::ReadText(std::string_view path) { return ReadFile(Locate(path)); }

std::map<std::string, std::string> Assets::ListFiles(std::string_view folder) {
    std::map<std::string, std::string> files;
    for (const fs::path& contentFolder : All().Folders) {
        std::error_code error;
        for (fs::recursive_directory_iterator file(contentFolder / folder, error), end; !error && file != end; file.increment(error)) {
            if (!file->is_regular_file()) continue;
            fs::path path = file->path().lexically_relative(contentFolder);
            const std::string extension = path.extension().string();
            files.emplace(path.replace_extension().generic_string(), extension == ".json" ? TypeNameIn(file->path()) : extension);
        }
    }
    return files;
}

const std::vector<std::string>& Assets::Errors() { return All().Errors; }
void Assets::ReportErrors(const ContentReader& reader) {
    for (const auto& [_, error] : reader.Errors()) {
        All().Errors.push_back(error);
        Log::Error(error);
    }
}

void Assets::Activate(DataAsset& asset) { DataAsset::ActivateAsset(asset); }

bool Assets::IsBeingRead(std::string_view path) { return std::ranges::find(All().BeingRead, path) != All().BeingRead.end(); }

void Assets::LoadRequestedAssets() {
    for (const auto& [path, state] : std::exchange(All().Requests, {})) {
        Content::LoadObject(path);
        state->Progress = 1;
    }
}

void Assets::DestroyAll() {
    Store& store = All();
    while (!store.Loaded.empty() || !store.Made.empty()) {  // OnDisable and OnDestroy may load or make further objects
        for (const Ref<Object>& object : std::exchange(store.Loaded, {})) DestroyNow(object);
        for (const Ref<Object>& object : std::exchange(store.Made, {})) DestroyNow(object);
    }
    store.ByPath.clear();
    store.Requests.clear();
}

Object* Assets::LoadReferenced(std::string_view path) {
    Store& store = All();
    if (const auto entry = store.ByPath.find(path); entry != store.ByPath.end()) return entry->second.Loaded.Get();
    const fs::path file = Locate(path);
    if (file.empty()) return nullptr;
    Object* made = file.extension() == ".json" ? ReadJsonFile(path, file) : ReadResource(path, file);
    if (!made) store.ByPath.try_emplace(std::string(path));  // remembers the failure, so that the errors are reported only once
    return made;
}

// ---- Content

namespace Content {

Object* LoadObject(std::string_view path) {
    Object* loaded = Assets::LoadReferenced(path);
    if (!loaded) return nullptr;
    All().ByPath.find(path)->second.IsUsedByCode = true;
    return loaded;
}

static bool IsUnloadable(const Object& loaded) {
    const Type& type = loaded.GetType();
    return type.Is(TypeOf<SceneObject>()) ||
           std::ranges::any_of(TheReaders().Unloadable, [&](const Type* unloadable) { return type.Is(*unloadable); });
}

int UnloadUnused() {
    Store& store = All();
    const std::vector<SceneObject*> scenes = Scenes::Roots(), scenesToCome = SceneLoader::RootsOfPendingScenes();
    std::vector<Object*> roots(scenes.begin(), scenes.end());
    roots.insert(roots.end(), scenesToCome.begin(), scenesToCome.end());
    for (const Ref<Object>& made : store.Made) roots.push_back(made.Get());
    for (const auto& [_, entry] : store.ByPath)
        if (entry.Loaded && (entry.IsUsedByCode || !IsUnloadable(*entry.Loaded))) roots.push_back(entry.Loaded.Get());
    const std::unordered_set<const Object*> used = FindReachable(roots);
    const auto unloadIfUnused = [&](const auto& pathAndEntry) {
        Object* loaded = pathAndEntry.second.Loaded.Get();
        if (!loaded || used.contains(loaded)) return false;
        DestroyNow(loaded);
        return true;
    };
    const auto count = std::erase_if(store.ByPath, unloadIfUnused);
    std::erase_if(store.Loaded, [](const Ref<Object>& object) { return !object; });
    return static_cast<int>(count);
}
void AllowUnloading(std::string_view path) {
    if (const auto entry = All().ByPath.find(path); entry != All().ByPath.end()) entry->second.IsUsedByCode = false;
}
void KeepLoaded(Ref<Object> object) {
    for (auto& [_, entry] : All().ByPath)
        if (object && entry.Loaded == object) entry.IsUsedByCode = true;
}
void AddUnloadable(const Type& type) { TheReaders().Unloadable.push_back(&type); }

Object* FindComponent(Object* loaded, const Type* type) {
    auto* root = Cast<SceneObject>(loaded);
    return root ? root->Get(*type) : nullptr;
}

Operation LoadAsync(std::string_view path) {
    if (Locate(path).empty()) return {};
    auto state = std::make_shared<Operation::State>();
    All().Requests.emplace_back(path, state);
    return Operation(state);
}

std::vector<Object*> LoadAllObjects(std::string_view folder, const Type& type) {
    std::vector<Object*> all;
    for (const auto& [path, typeName] : Assets::ListFiles(folder)) {
        const Type* found = typeName.empty() ? &TypeOf<SceneObject>() : Type::Find(typeName);
        const bool mayFit = found ? found->Is(type) : typeName.starts_with('.');  // a resource's class is only known once it is loaded
        Object* object = mayFit ? LoadObject(path) : nullptr;
        if (object && object->GetType().Is(type)) all.push_back(object);
    }
    return all;
}

static Object& AddMade(Object& made) {
    {
        Store& store = All();
        const std::lock_guard lock(store.MadeLock);
        if (store.Made.size() == store.Made.capacity()) std::erase_if(store.Made, [](const Ref<Object>& object) { return !object; });
        store.Made.push_back(&made);
    }
    if (auto* asset = Cast<DataAsset>(&made)) Assets::Activate(*asset);
    return made;
}

Object& MakeAsset(const Type& type) { return AddMade(Objects::Make(type, Origin::Runtime)); }

Object& CopyAsset(const Object& asset) {
    Object& copy = Objects::Make(asset.GetType(), Origin::Runtime);
    copy.SetName(asset.Name());
    CopyFields(copy, const_cast<Object&>(asset));
    return AddMade(copy);
}

void AddReader(std::string_view extension, Object& (*read)(std::string_view, std::string_view)) {
    TheReaders().ByExtension.emplace_back(extension, read);
}
void AddFolder(std::string_view folder) { All().Folders.push_back(ProgramFolder() / folder); }
std::string FindFile(std::string_view path) { return Locate(path).string(); }

}  // namespace Content

}  // namespace Engine
