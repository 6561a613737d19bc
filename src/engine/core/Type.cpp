#include "engine/core/Type.h"

#include <algorithm>
#include <mutex>
#include <set>
#include <typeindex>

#include "engine/core/Error.h"

namespace Engine {
namespace {

struct TypeRegistry {
    std::recursive_mutex Lock;
    std::unordered_map<std::type_index, const Type*> ByClass;
    std::unordered_map<std::string_view, const Type*> ByName, ByShortName, ByJsonName;  // ByShortName: null if two classes share the name
    std::vector<const Type*> All;
    std::uint32_t CastTargets = 0;
};
TypeRegistry& Registry() {
    static auto* registry = new TypeRegistry;  // never deleted, because descriptions are used until the process has ended
    return *registry;
}

std::string_view ShortOf(std::string_view name) {
    const std::size_t end = std::min(name.find('<'), name.size());
    const std::size_t dot = name.substr(0, end).rfind('.');
    return dot == name.npos ? name : name.substr(dot + 1);
}

}  // namespace

std::string TypeNameIn(std::string_view function) {
    const std::size_t start = function.find("T = ") + 4;
    return std::string(function.substr(start, function.find_first_of(";]", start) - start));
}
std::string DottedName(std::string raw) {
    static constexpr std::string_view unnamed[] = {"{anonymous}::", "(anonymous namespace)::", "<unnamed>::"};
    for (std::string_view prefix : unnamed)
        for (std::size_t at; (at = raw.find(prefix)) != raw.npos;) raw.erase(at, prefix.size());
    for (std::size_t at; (at = raw.find("::")) != raw.npos;) raw.replace(at, 2, ".");
    return raw;
}
void NameType(TypeData& data, std::string_view function) { data.Name = DottedName(TypeNameIn(function)); }
void AddArguments(std::string& name, std::initializer_list<std::string> rawNames) {
    char separator = '<';
    for (const std::string& raw : rawNames) name += std::exchange(separator, ',') + DottedName(raw);
    name += '>';
}

void TypeData::Add(BaseType base) { Bases.push_back(base); }
void TypeData::Add(Field field, std::initializer_list<std::string_view> formerNames) {
    field.FormerNames = formerNames;
    Fields.push_back(std::move(field));
}
void TypeData::Add(SavedField field) { Saved.push_back(field); }
void TypeData::Add(NamedOperation operation) { Operations.push_back(operation); }

std::shared_ptr<void> TypeData::NewShared() const { return Share ? Share(New()) : std::shared_ptr<void>(New(), Delete); }

std::string_view Type::ShortName() const { return ShortOf(Name()); }

std::string_view Type::Module() const {
    const std::string_view name = Name();
    for (std::string_view module : {"Orvik", "Brindle"})
        if (name.starts_with(module) && name.size() > module.size() && name[module.size()] == '.') return module;
    return "Kelmar";
}

const TypeData& Type::Fill() const {
    TypeRegistry& registry = Registry();
    const std::lock_guard lock(registry.Lock);
    if (const TypeData* data = _data.load(std::memory_order_acquire)) return *data;
    auto* data = new TypeData;
    _fill(*data);
    registry.ByClass.emplace(*data->TypeInfo, this);
    _data.store(data, std::memory_order_release);
    return *data;
}

bool Type::Is(const Type& base) const {
    if (this == &base) return true;
    for (const BaseType& direct : Data().Bases)
        if (direct.Base->Is(base)) return true;
    return false;
}

void* Type::Upcast(void* object, const Type& base) const {
    if (this == &base) return object;
    for (const BaseType& direct : Data().Bases)
        if (void* found = direct.Base->Upcast(direct.Upcast(object), base)) return found;
    return nullptr;
}

// Calls the operation of the type or of the first base that has it. `part` is the object as a pointer to the type.
static bool CallOperation(const Type& type, void* part, std::string_view name, const Value& argument) {
    for (const NamedOperation& operation : type.Data().Operations)
        if (operation.Name == name) {
            operation.Call(part, argument);
            return true;
        }
    for (const BaseType& base : type.Data().Bases)
        if (CallOperation(*base.Base, base.Upcast(part), name, argument)) return true;
    return false;
}

bool Type::Call(Object& object, std::string_view operation, const Value& argument) const {
    return CallOperation(*this, dynamic_cast<void*>(&object), operation, argument);
}

namespace {
struct LayoutBuilder {
    Layout& Target;
    char* MostDerived;
    std::vector<const Type*> Added;  // a base that is inherited more than once is only added once

    void Add(const Type& type, void* part) {
        if (std::find(Added.begin(), Added.end(), &type) != Added.end()) return;
        Added.push_back(&type);
        const TypeData& data = type.Data();
        for (const BaseType& base : data.Bases) Add(*base.Base, base.Upcast(part));
        const std::ptrdiff_t offset = static_cast<char*>(part) - MostDerived;
        for (const Field& field : data.Fields) Target.Fields.push_back({&field, offset});
        for (const SavedField& field : data.Saved) Target.Saved.push_back({&field, offset});
        for (auto* after : data.AfterFill) Target.AfterFill.emplace_back(after, offset);
    }
};
}  // namespace

const Layout& Type::MakeLayout(void* mostDerived) const {
    TypeRegistry& registry = Registry();
    const std::lock_guard lock(registry.Lock);
    if (const Layout* layout = _layout.load(std::memory_order_acquire)) return *layout;
    auto* layout = new Layout;
    LayoutBuilder{*layout, static_cast<char*>(mostDerived), {}}.Add(*this, mostDerived);
    _layout.store(layout, std::memory_order_release);
    return *layout;
}

const LayoutEntry<Field>* Layout::FindField(std::string_view name) const {
    for (const LayoutEntry<Field>& field : Fields)
        if (field.Info->Name == name) return &field;
    for (const LayoutEntry<Field>& field : Fields)
        for (std::string_view former : field.Info->FormerNames)
            if (former == name) return &field;
    return nullptr;
}

static void CheckSavedKeys(const TypeData& data, const std::string& name, std::set<std::string_view>& keys) {
    for (const BaseType& base : data.Bases) CheckSavedKeys(base.Base->Data(), name, keys);
    for (const SavedField& field : data.Saved)
        if (!keys.insert(field.Key).second)
            throw DuplicateKeyError(name + " saves two members as '" + std::string(field.Key) + "', and only one would be read.");
}

void AddType(const Type& type) {
    TypeRegistry& registry = Registry();
    const std::lock_guard lock(registry.Lock);
    const TypeData& data = type.Data();
    if (std::find(registry.All.begin(), registry.All.end(), &type) != registry.All.end()) return;
    std::set<std::string_view> keys;
    CheckSavedKeys(data, data.Name, keys);
    if (!registry.ByName.emplace(data.Name, &type).second)
        throw DuplicateKeyError("Two classes are called '" + data.Name + "', and files could not tell them apart.");
    if (!data.JsonName.empty())
        if (const auto [existing, isNew] = registry.ByJsonName.emplace(data.JsonName, &type); !isNew)
            throw DuplicateKeyError("Two classes have the saved name '" + data.JsonName + "', '" + std::string(existing->second->Name()) +
                                    "' and '" + data.Name + "', and the files of players could not tell them apart.");
    registry.All.push_back(&type);
    if (const auto [existing, isNew] = registry.ByShortName.emplace(type.ShortName(), &type); !isNew) existing->second = nullptr;
}

namespace {
const Type* FindIn(const std::unordered_map<std::string_view, const Type*>& types, std::string_view name) {
    const auto found = types.find(name);
    return found == types.end() ? nullptr : found->second;
}
}  // namespace

const Type* Type::Find(std::string_view name) {
    TypeRegistry& registry = Registry();
    const std::lock_guard lock(registry.Lock);
    const Type* type = FindIn(registry.ByName, name);
    return type ? type : FindIn(registry.ByShortName, name);
}

const Type* Type::FindByJsonName(std::string_view jsonName) {
    TypeRegistry& registry = Registry();
    const std::lock_guard lock(registry.Lock);
    return FindIn(registry.ByJsonName, jsonName);
}

const Type* Type::Of(const std::type_info& info) {
    TypeRegistry& registry = Registry();
    const std::lock_guard lock(registry.Lock);
    const auto found = registry.ByClass.find(info);
    return found == registry.ByClass.end() ? nullptr : found->second;
}

std::span<const Type* const> Type::All() { return Registry().All; }

std::uint32_t NextCastIndex(std::atomic<std::uint32_t>& record) {
    TypeRegistry& registry = Registry();
    const std::lock_guard lock(registry.Lock);
    if (record.load(std::memory_order_relaxed) == 0) record.store(++registry.CastTargets, std::memory_order_relaxed);
    return record.load(std::memory_order_relaxed);
}

// Returns a table with the entries of the old one (which may be null) and room for the index.
static const CastTable* MakeLargerTable(const CastTable* old, std::uint32_t index) {
    const std::size_t oldSize = old ? old->Size : 0;
    const std::size_t size = std::max<std::size_t>(index + 1, old ? oldSize * 2 : 16);
    auto* table = new CastTable{size, std::make_unique<std::atomic<std::int32_t>[]>(size)};
    for (std::size_t i = 0; i < size; ++i) {
        const std::int32_t offset = i < oldSize ? old->Offsets[i].load(std::memory_order_relaxed) : CastUnknown;
        table->Offsets[i].store(offset, std::memory_order_relaxed);
    }
    static auto* oldTables = new std::vector<const CastTable*>;  // never deleted, because other threads may still read them
    if (old) oldTables->push_back(old);
    return table;
}

void StoreCastOffset(const Type& type, std::uint32_t index, std::int32_t offset) {
    TypeRegistry& registry = Registry();
    const std::lock_guard lock(registry.Lock);
    const CastTable* casts = type.Casts().load(std::memory_order_acquire);
    if (!casts || index >= casts->Size) {
        casts = MakeLargerTable(casts, index);
        type.Casts().store(casts, std::memory_order_release);
    }
    casts->Offsets[index].store(offset, std::memory_order_relaxed);
}

}  // namespace Engine
