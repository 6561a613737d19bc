#include "engine/core/Type.h"

#include <algorithm>
#include <map>
#include <mutex>
#include <typeindex>

#include "engine/core/Error.h"

namespace Engine {
namespace {

struct TypeRegistry {
    std::recursive_mutex Lock;
    std::unordered_map<std::type_index, const Type*> ByTypeInfo;
    std::unordered_map<std::string_view, const Type*> ByName, ByJsonName;
    std::unordered_map<std::string_view, const Type*> ByShortName;  // contains null if two classes have the same short name
    std::vector<const Type*> All;
    std::uint32_t LastCastIndex = 0;
};
TypeRegistry& Registry() {
    static auto* registry = new TypeRegistry;  // never deleted; descriptions are used until the process has ended
    return *registry;
}

void ReplaceAll(std::string& text, std::string_view pattern, std::string_view replacement) {
    std::size_t position = text.find(pattern);
    while (position != text.npos) {
        text.replace(position, pattern.size(), replacement);
        position = text.find(pattern);
    }
}

}  // namespace

std::string ParseTypeName(std::string_view prettyFunction) {
    constexpr std::string_view prefix = "T = ";
    const std::size_t begin = prettyFunction.find(prefix) + prefix.size();
    const std::size_t end = prettyFunction.find_first_of(";]", begin);
    return std::string(prettyFunction.substr(begin, end - begin));
}
std::string DottedName(std::string rawName) {
    for (std::string_view anonymousNamespace : {"{anonymous}::", "(anonymous namespace)::", "<unnamed>::"})
        ReplaceAll(rawName, anonymousNamespace, "");
    ReplaceAll(rawName, "::", ".");
    return rawName;
}
void SetTypeName(TypeData& data, std::string_view prettyFunction) { data.Name = DottedName(ParseTypeName(prettyFunction)); }
void AppendTemplateArguments(std::string& name, std::initializer_list<std::string> rawNames) {
    char separator = '<';
    for (const std::string& rawName : rawNames) {
        name += separator + DottedName(rawName);
        separator = ',';
    }
    name += '>';
}

void TypeData::Add(BaseType base) { Bases.push_back(base); }
void TypeData::Add(Field field, std::initializer_list<std::string_view> formerNames) {
    field.FormerNames = formerNames;
    Fields.push_back(std::move(field));
}
void TypeData::Add(SavedField field) { SavedFields.push_back(field); }
void TypeData::Add(NamedOperation operation) { Operations.push_back(operation); }

std::shared_ptr<void> TypeData::NewShared() const { return Share ? Share(New()) : std::shared_ptr<void>(New(), Delete); }

std::string_view Type::ShortName() const {
    const std::string_view name = Name();
    const std::string_view nameWithoutArguments = name.substr(0, name.find('<'));
    const std::size_t lastDot = nameWithoutArguments.rfind('.');
    return lastDot == name.npos ? name : name.substr(lastDot + 1);
}

std::string_view Type::Module() const {
    const std::string_view outerNamespace = Name().substr(0, Name().find('.'));
    const bool isOwnModule = outerNamespace == "Orvik" || outerNamespace == "Brindle";
    return isOwnModule ? outerNamespace : "Kelmar";
}

const TypeData& Type::CreateData() const {
    TypeRegistry& registry = Registry();
    const std::lock_guard lock(registry.Lock);
    if (const TypeData* existing = _data.load(std::memory_order_acquire)) return *existing;  // another thread was faster
    auto* data = new TypeData;
    _describe(*data);
    registry.ByTypeInfo.emplace(*data->TypeInfo, this);
    _data.store(data, std::memory_order_release);
    return *data;
}

bool Type::Is(const Type& base) const {
    if (this == &base) return true;
    for (const BaseType& directBase : Data().Bases)
        if (directBase.Base->Is(base)) return true;
    return false;
}

void* Type::Upcast(void* object, const Type& base) const {
    if (this == &base) return object;
    for (const BaseType& directBase : Data().Bases) {
        void* subobject = directBase.Upcast(object);
        if (void* result = directBase.Base->Upcast(subobject, base)) return result;
    }
    return nullptr;
}

// Searches the class first, then its base classes. `subobject` is the part of the object that has the class `type`.
static bool CallOperation(const Type& type, void* subobject, std::string_view name, const Value& argument) {
    for (const NamedOperation& operation : type.Data().Operations)
        if (operation.Name == name) {
            operation.Call(subobject, argument);
            return true;
        }
    for (const BaseType& base : type.Data().Bases)
        if (CallOperation(*base.Base, base.Upcast(subobject), name, argument)) return true;
    return false;
}

bool Type::Call(Object& object, std::string_view operation, const Value& argument) const {
    return CallOperation(*this, dynamic_cast<void*>(&object), operation, argument);
}

namespace {
struct LayoutBuilder {
    Layout& Target;
    char* MostDerived;
    std::vector<const Type*> AddedTypes;

    void Add(const Type& type, void* subobject) {
        // A class may inherit a base class in several ways. Add the members of this base class once.
        const bool isAdded = std::find(AddedTypes.begin(), AddedTypes.end(), &type) != AddedTypes.end();
        if (isAdded) return;
        AddedTypes.push_back(&type);

        const TypeData& data = type.Data();
        for (const BaseType& base : data.Bases) Add(*base.Base, base.Upcast(subobject));
        const std::ptrdiff_t offset = static_cast<char*>(subobject) - MostDerived;
        for (const Field& field : data.Fields) Target.Fields.push_back({&field, offset});
        for (const SavedField& field : data.SavedFields) Target.SavedFields.push_back({&field, offset});
        for (auto* callback : data.AfterFieldsLoaded) Target.PostLoadCallbacks.emplace_back(callback, offset);
    }
};
}  // namespace

const Layout& Type::CreateLayout(void* mostDerived) const {
    TypeRegistry& registry = Registry();
    const std::lock_guard lock(registry.Lock);
    if (const Layout* existing = _layout.load(std::memory_order_acquire)) return *existing;  // another thread was faster
    auto* layout = new Layout;
    LayoutBuilder builder{*layout, static_cast<char*>(mostDerived), {}};
    builder.Add(*this, mostDerived);
    _layout.store(layout, std::memory_order_release);
    return *layout;
}

const LayoutEntry<Field>* Layout::FindField(std::string_view name) const {
    for (const LayoutEntry<Field>& field : Fields)
        if (field.Info->Name == name) return &field;
    for (const LayoutEntry<Field>& field : Fields)
        for (std::string_view formerName : field.Info->FormerNames)
            if (formerName == name) return &field;
    return nullptr;
}

using SavedFieldsByKey = std::map<std::string_view, const SavedField*>;

// Adds all saved members, including inherited ones. Throws if another member already has the key of one of them.
static void AddSavedFields(const TypeData& data, const std::string& className, SavedFieldsByKey& fields) {
    for (const BaseType& base : data.Bases) AddSavedFields(base.Base->Data(), className, fields);
    for (const SavedField& field : data.SavedFields) {
        // The existing entry may be the same member, because a class can inherit a base class in several ways. This is no error.
        const SavedField* fieldWithKey = fields.emplace(field.Key, &field).first->second;
        if (fieldWithKey != &field)
            throw DuplicateKeyError(className + " saves two members as '" + std::string(field.Key) + "', and only one would be read.");
    }
}

// Throws if the class saves two members under the same key.
static void CheckSavedKeys(const TypeData& data) {
    SavedFieldsByKey fields;
    AddSavedFields(data, data.Name, fields);
}

static void RegisterJsonName(TypeRegistry& registry, const Type& type) {
    const TypeData& data = type.Data();
    const auto [entry, isNewName] = registry.ByJsonName.emplace(data.JsonName, &type);
    if (isNewName) return;
    const std::string otherClass(entry->second->Name());
    throw DuplicateKeyError("Two classes have the saved name '" + data.JsonName + "', '" + otherClass + "' and '" + data.Name +
                            "', and the files of players could not tell them apart.");
}

// Throws if another class already has the full name or the JSON name of the class.
static void RegisterNames(TypeRegistry& registry, const Type& type) {
    const TypeData& data = type.Data();
    const bool isNewName = registry.ByName.emplace(data.Name, &type).second;
    if (!isNewName) throw DuplicateKeyError("Two classes are called '" + data.Name + "', and files could not tell them apart.");
    if (!data.JsonName.empty()) RegisterJsonName(registry, type);

    // Several classes may have the same short name. Type::Find() returns null for this name.
    const auto [entry, isNewShortName] = registry.ByShortName.emplace(type.ShortName(), &type);
    if (!isNewShortName) entry->second = nullptr;
}

void AddType(const Type& type) {
    TypeRegistry& registry = Registry();
    const std::lock_guard lock(registry.Lock);
    const bool isRegistered = std::find(registry.All.begin(), registry.All.end(), &type) != registry.All.end();
    if (isRegistered) return;

    CheckSavedKeys(type.Data());
    RegisterNames(registry, type);
    registry.All.push_back(&type);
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
    const auto found = registry.ByTypeInfo.find(info);
    return found == registry.ByTypeInfo.end() ? nullptr : found->second;
}

std::span<const Type* const> Type::All() { return Registry().All; }

std::uint32_t AssignCastIndex(std::atomic<std::uint32_t>& castIndex) {
    TypeRegistry& registry = Registry();
    const std::lock_guard lock(registry.Lock);
    const bool isAssigned = castIndex.load(std::memory_order_relaxed) != 0;  // another thread may have been faster
    if (!isAssigned) castIndex.store(++registry.LastCastIndex, std::memory_order_relaxed);
    return castIndex.load(std::memory_order_relaxed);
}

// Returns a table that has an entry for the index and contains the offsets of the old table, which may be null.
static const CastTable* CreateLargerTable(const CastTable* oldTable, std::uint32_t index) {
    constexpr std::size_t initialSize = 16;
    const std::size_t oldSize = oldTable ? oldTable->Size : 0;
    const std::size_t doubledSize = oldTable ? oldSize * 2 : initialSize;
    const std::size_t size = std::max<std::size_t>(index + 1, doubledSize);
    auto* table = new CastTable{size, std::make_unique<std::atomic<std::int32_t>[]>(size)};

    // Copy the known offsets. All others are looked up when they are needed.
    for (std::size_t i = 0; i < oldSize; ++i) {
        const std::int32_t offset = oldTable->Offsets[i].load(std::memory_order_relaxed);
        table->Offsets[i].store(offset, std::memory_order_relaxed);
    }
    for (std::size_t i = oldSize; i < size; ++i) table->Offsets[i].store(UnknownCastOffset, std::memory_order_relaxed);
    return table;
}

// Replaces the table of the class with a larger one. The old table is never deleted, because other threads may still read it.
static const CastTable* GrowCastTable(const Type& type, std::uint32_t index) {
    const CastTable* oldTable = type.Casts().load(std::memory_order_acquire);
    static auto* oldTables = new std::vector<const CastTable*>;  // so that leak checkers do not report the old tables
    if (oldTable) oldTables->push_back(oldTable);

    const CastTable* table = CreateLargerTable(oldTable, index);
    type.Casts().store(table, std::memory_order_release);
    return table;
}

void StoreCastOffset(const Type& type, std::uint32_t index, std::int32_t offset) {
    TypeRegistry& registry = Registry();
    const std::lock_guard lock(registry.Lock);
    const CastTable* casts = type.Casts().load(std::memory_order_acquire);
    const bool isTooSmall = !casts || index >= casts->Size;
    if (isTooSmall) casts = GrowCastTable(type, index);
    casts->Offsets[index].store(offset, std::memory_order_relaxed);
}

}  // namespace Engine
