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
#include "engine/scene/SceneBook.h"

namespace Engine {
namespace {

namespace fs = std::filesystem;

struct Readers {  // stays for the whole process
    std::vector<std::pair<std::string, Object& (*)(std::string_view, std::string_view)>> ByEnding;
    std::vector<const Type*> Unloadable;
};
Readers& TheReaders() {
    static auto* readers = new Readers;
    return *readers;
}

struct Known {
    Ref<Object> Loaded;    // none: it could not be read
    bool IsAsked = false;  // by code, which may hold it anywhere
};

struct Store {
    std::vector<fs::path> Folders{ProgramFolder() / "content"};
    std::map<std::string, Known, std::less<>> ByPath;
    std::map<std::string, std::string> TypeNames;  // of files whose first lines were read, for the whole run
    std::vector<Ref<Object>> Loaded;               // in order of loading
    std::vector<std::string_view> BeingRead;
    std::mutex MadeLock;
    std::vector<Ref<Object>> Made;  // in memory only
    std::vector<std::string> Faults;
    std::vector<std::pair<std::string, std::shared_ptr<Operation::State>>> Asked;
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

// The file of a resource name, in the first folder that has it.
fs::path Locate(std::string_view path) {
    if (path.empty() || path.front() == '/' || path.find("..") != path.npos) return {};
    for (const fs::path& folder : All().Folders) {
        std::error_code error;
        const auto with = [&](std::string_view ending) { return folder / (std::string(path) + std::string(ending)); };
        if (fs::path file = with(".json"); fs::is_regular_file(file, error)) return file;
        for (const auto& [ending, read] : TheReaders().ByEnding)
            if (fs::path file = with(ending); fs::is_regular_file(file, error)) return file;
    }
    return {};
}

template <class T> T& Keep(std::string_view path, T& object) {
    All().ByPath[std::string(path)].Loaded = &object;
    All().Loaded.push_back(&object);
    return object;
}

bool HasContents(JsonValue templateRoot) {
    return std::ranges::any_of(MembersOf(templateRoot), [](const JsonMember& member) {
        return member.Key == "components" || member.Key == "children" || member.Key == "from";
    });
}

Object* ReadJsonFile(std::string_view path, const fs::path& file) {
    struct Reading {
        explicit Reading(std::string_view path) { All().BeingRead.push_back(path); }
        ~Reading() { All().BeingRead.pop_back(); }
    } reading(path);
    ContentReader reader(std::string(path) + ".json", ReadFile(file));
    if (!reader.IsUsable()) {
        Assets::KeepFaults(reader);
        return nullptr;
    }
    const std::string_view typeName = reader.TypeName();
    Object* made = nullptr;
    if (typeName.empty()) {
        if (!HasContents(reader.Root())) reader.Fault(reader.Root(), "the file says nothing; an asset begins with its \"type\"");
        SceneObject& root = Keep(path, reader.MakeRoot(std::string(Text::LastPart(path))));
        reader.ReadTemplate(root);
        made = &root;
    } else if (typeName == "Scene") {
        reader.Fault(reader.Root(), "a scene is loaded by Scenes::Load and cannot be referred to");
    } else {
        const Type* type = Type::Find(typeName);
        if (!type || !type->Data().IsEngineObject || type->Is(TypeOf<Component>()) || type->Is(TypeOf<SceneObject>()) ||
            !type->Data().Create) {
            reader.Fault(reader.Root(), "unknown type " + ContentReader::QuotedType(typeName));
        } else {
            made = &Keep(path, Objects::Make(*type, Origin::Loaded));
            made->SetName(std::string(Text::LastPart(path)));
            reader.ReadAsset(*made);
            if (auto* asset = Cast<DataAsset>(made)) Assets::Begin(*asset);
        }
    }
    Assets::KeepFaults(reader);
    return made;
}

Object* ReadResource(std::string_view path, const fs::path& file) {
    for (const auto& [ending, read] : TheReaders().ByEnding) {
        if (file.extension() != ending) continue;
        try {
            Object& made = Keep(path, read(path, ReadFile(file)));
            if (made.Name().empty()) made.SetName(std::string(Text::LastPart(path)));
            return &made;
        } catch (const std::exception& error) {
            All().Faults.push_back(std::string(path) + ending + ": " + error.what());
            Log::Error(All().Faults.back());
        }
    }
    return nullptr;
}

std::string ReadTypeName(const fs::path& file) {
    for (std::size_t size = 400;; size *= 8) {  // a long comment may stand before it
        std::string start(size, '\0');
        std::ifstream stream(file, std::ios::binary);
        stream.read(start.data(), static_cast<std::streamsize>(size));
        start.resize(static_cast<std::size_t>(stream.gcount()));
        const ContentReader reader(file.string(), start);
        if (start.size() < size || !MembersOf(reader.Root()).empty()) return std::string(reader.TypeName());
    }
}

// The class that a file's first lines tell; none: a template.
const std::string& TypeNameIn(const fs::path& file) {
    const auto [known, isNew] = All().TypeNames.try_emplace(file.string());
    if (isNew) known->second = ReadTypeName(file);
    return known->second;
}

}  // namespace

// ---- Lives

std::string Assets::ReadText(std::string_view path) { return ReadFile(Locate(path)); }

std::map<std::string, std::string> Assets::ListFiles(std::string_view below) {
    std::map<std::string, std::string> files;
    for (const fs::path& folder : All().Folders) {
        std::error_code error;
        for (fs::recursive_directory_iterator at(folder / below, error), end; !error && at != end; at.increment(error)) {
            if (!at->is_regular_file()) continue;
            fs::path name = at->path().lexically_relative(folder);
            const std::string ending = name.extension().string();
            files.emplace(name.replace_extension().generic_string(), ending == ".json" ? TypeNameIn(at->path()) : ending);
        }
    }
    return files;
}

const std::vector<std::string>& Assets::Faults() { return All().Faults; }
void Assets::KeepFaults(const ContentReader& reader) {
    for (const auto& [_, fault] : reader.Faults()) {
        All().Faults.push_back(fault);
        Log::Error(fault);
    }
}

void Assets::Begin(DataAsset& asset) { DataAsset::Begin(asset); }

bool Assets::IsBeingRead(std::string_view path) { return std::ranges::find(All().BeingRead, path) != All().BeingRead.end(); }

void Assets::Step() {
    for (const auto& [path, state] : std::exchange(All().Asked, {})) {
        Content::LoadObject(path);
        state->Progress = 1;
    }
}

void Assets::EndAll() {
    Store& store = All();
    while (!store.Loaded.empty() || !store.Made.empty()) {  // a last hook may load further ones
        for (const Ref<Object>& object : std::exchange(store.Loaded, {})) DestroyNow(object);
        for (const Ref<Object>& object : std::exchange(store.Made, {})) DestroyNow(object);
    }
    store.ByPath.clear();
    store.Asked.clear();
}

Object* Assets::LoadReferred(std::string_view path) {
    Store& store = All();
    if (const auto known = store.ByPath.find(path); known != store.ByPath.end()) return known->second.Loaded.Get();
    const fs::path file = Locate(path);
    if (file.empty()) return nullptr;
    Object* made = file.extension() == ".json" ? ReadJsonFile(path, file) : ReadResource(path, file);
    if (!made) store.ByPath.try_emplace(std::string(path));  // its faults are told once
    return made;
}

// ---- What everybody uses

namespace Content {

Object* LoadObject(std::string_view path) {
    Object* loaded = Assets::LoadReferred(path);
    if (!loaded) return nullptr;
    All().ByPath.find(path)->second.IsAsked = true;
    return loaded;
}

static bool MayGo(const Object& loaded) {
    const Type& type = loaded.GetType();
    return type.Is(TypeOf<SceneObject>()) || std::ranges::any_of(TheReaders().Unloadable, [&](const Type* each) { return type.Is(*each); });
}

int UnloadUnused() {
    Store& store = All();
    const std::vector<SceneObject*> scenes = Scenes::Roots(), scenesToCome = SceneBook::RootsToCome();
    std::vector<Object*> roots(scenes.begin(), scenes.end());
    roots.insert(roots.end(), scenesToCome.begin(), scenesToCome.end());
    for (const Ref<Object>& made : store.Made) roots.push_back(made.Get());
    for (const auto& [_, known] : store.ByPath)
        if (known.Loaded && (known.IsAsked || !MayGo(*known.Loaded))) roots.push_back(known.Loaded.Get());
    const std::unordered_set<const Object*> used = FindReachable(roots);
    const auto unloads = [&](const auto& entry) {
        Object* loaded = entry.second.Loaded.Get();
        if (!loaded || used.contains(loaded)) return false;
        DestroyNow(loaded);
        return true;
    };
    const auto count = std::erase_if(store.ByPath, unloads);
    std::erase_if(store.Loaded, [](const Ref<Object>& each) { return !each; });
    return static_cast<int>(count);
}
void GiveBack(std::string_view path) {
    if (const auto known = All().ByPath.find(path); known != All().ByPath.end()) known->second.IsAsked = false;
}
void KeepLoaded(Ref<Object> object) {
    for (auto& [_, known] : All().ByPath)
        if (object && known.Loaded == object) known.IsAsked = true;
}
void AddUnloadable(const Type& type) { TheReaders().Unloadable.push_back(&type); }

Object* ObjectAs(Object* loaded, const Type* component) {
    auto* root = Cast<SceneObject>(loaded);
    return root ? root->Get(*component) : nullptr;
}

Operation LoadAsync(std::string_view path) {
    if (Locate(path).empty()) return {};
    auto state = std::make_shared<Operation::State>();
    All().Asked.emplace_back(path, state);
    return Operation(state);
}

std::vector<Object*> LoadAllObjects(std::string_view folder, const Type& type) {
    std::vector<Object*> all;
    for (const auto& [path, typeName] : Assets::ListFiles(folder)) {
        const Type* found = typeName.empty() ? &TypeOf<SceneObject>() : Type::Find(typeName);
        const bool mayFit = found ? found->Is(type) : typeName.starts_with('.');  // a resource tells its class when it is read
        Object* object = mayFit ? LoadObject(path) : nullptr;
        if (object && object->GetType().Is(type)) all.push_back(object);
    }
    return all;
}

static Object& BeginMade(Object& made) {
    {
        Store& store = All();
        const std::lock_guard lock(store.MadeLock);
        if (store.Made.size() == store.Made.capacity()) std::erase_if(store.Made, [](const Ref<Object>& each) { return !each; });
        store.Made.push_back(&made);
    }
    if (auto* asset = Cast<DataAsset>(&made)) Assets::Begin(*asset);
    return made;
}

Object& MakeAsset(const Type& type) { return BeginMade(Objects::Make(type, Origin::Runtime)); }

Object& CopyAsset(const Object& asset) {
    Object& copy = Objects::Make(asset.GetType(), Origin::Runtime);
    copy.SetName(asset.Name());
    CopyFields(copy, const_cast<Object&>(asset));
    return BeginMade(copy);
}

void AddReader(std::string_view ending, Object& (*read)(std::string_view, std::string_view)) {
    TheReaders().ByEnding.emplace_back(ending, read);
}
void AddFolder(std::string_view folder) { All().Folders.push_back(ProgramFolder() / folder); }
std::string FindFile(std::string_view path) { return Locate(path).string(); }

}  // namespace Content

}  // namespace Engine
