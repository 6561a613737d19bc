#include "engine/json/JsonInput.h"

#include <charconv>
#include <cmath>
#include <cstring>
#include <limits>

#include "engine/core/Math.h"

namespace Engine {
namespace {

// The parts of a class name in a save file, such as "Kelmar.Pair<int,int>, Kelmar".
struct QualifiedName {
    std::string_view ClassName, Module;
};

// Returns the index of the last comma that is not between angle brackets, or npos.
std::size_t FindCommaBeforeModule(std::string_view name) {
    int depth = 0;  // number of open angle brackets, counted from the end
    for (std::size_t i = name.size(); i-- > 0;) {
        if (name[i] == '>') ++depth;
        if (name[i] == '<') --depth;
        if (name[i] == ',' && depth == 0) return i;
    }
    return name.npos;
}

QualifiedName SplitQualifiedName(std::string_view name) {
    const std::size_t comma = FindCommaBeforeModule(name);
    if (comma == name.npos) return {.ClassName = name, .Module = {}};

    // Skip the spaces after the comma.
    const std::size_t moduleStart = std::min(name.find_first_not_of(' ', comma + 1), name.size());
    return {.ClassName = name.substr(0, comma), .Module = name.substr(moduleStart)};
}

// Keys are usually in the same order as the fields. Therefore, the search begins at `searchIndex`, which is then set to the field after the
// match. Returns null if no field has this key.
const LayoutEntry<SavedField>* FindField(const std::vector<LayoutEntry<SavedField>>& fields, std::string_view key,
                                         std::size_t& searchIndex) {
    for (std::size_t i = 0; i < fields.size(); ++i) {
        const LayoutEntry<SavedField>& field = fields[searchIndex];
        ++searchIndex;
        if (searchIndex == fields.size()) searchIndex = 0;
        if (field.Info->Key == key) return &field;
    }
    return nullptr;
}

// Calls the functions that the class has registered with AfterFieldsLoaded(), for example to update values that depend on the fields.
void RunPostLoadCallbacks(const Layout& layout, void* object) {
    for (const auto& [callback, offset] : layout.PostLoadCallbacks) callback(static_cast<char*>(object) + offset);
}

template <class N> bool Store(std::int64_t value, void* destination) {
    if (!std::in_range<N>(value)) return false;
    const N stored = static_cast<N>(value);
    std::memcpy(destination, &stored, sizeof stored);
    return true;
}

}  // namespace

bool StoreInteger(const ValueType& type, std::int64_t value, void* destination) {
    switch (type.Size) {
        case 1:
            return type.IsSigned ? Store<std::int8_t>(value, destination) : Store<std::uint8_t>(value, destination);
        case 2:
            return type.IsSigned ? Store<std::int16_t>(value, destination) : Store<std::uint16_t>(value, destination);
        case 4:
            return type.IsSigned ? Store<std::int32_t>(value, destination) : Store<std::uint32_t>(value, destination);
        default:
            return type.IsSigned ? Store<std::int64_t>(value, destination) : Store<std::uint64_t>(value, destination);
    }
}

JsonInput::JsonInput(const JsonSerializer& settings, std::string_view text, JsonErrorSummary* errors)
    : _settings(settings), _converters(settings.CurrentConverters()), _reader(text), _errors(errors) {}

// Calls read() for the value at `position`. If read() throws and errors are collected, stores the error and continues after the value if
// possible.
template <class Call> void JsonInput::TryRead(std::size_t position, const Call& read) {
    try {
        read();
    } catch (const std::exception& error) {
        // Continue after the invalid value, unless the value contains a syntax error.
        const bool collectsErrors = _errors != nullptr;
        if (!collectsErrors || !_reader.TrySkipValueAt(position)) throw;
        _errors->Add(error.what());
        _reader.StopReportingPaths();  // finding the path is slow, so only the first error contains it
    }
}

void JsonInput::ExpectEnd() const {
    if (!_reader.IsAtEnd()) _reader.Fail(_reader.Peek().Text);
}

bool JsonInput::TryConsumeNull() {
    if (_reader.Peek().Kind != JsonKind::Null) return false;
    _reader.Skip();
    return true;
}

void JsonInput::ReadValue(const ValueType& type, void* destination) {
    switch (type.Kind) {
        case ValueKind::Bool:
            *static_cast<bool*>(destination) = _reader.Consume(JsonKind::Bool).Bool;
            break;
        case ValueKind::Integer:
            ReadInteger(type, destination);
            break;
        case ValueKind::Enumeration:
            ReadEnumeration(type, destination);
            break;
        case ValueKind::Real:
            if (type.Size == sizeof(float))
                *static_cast<float*>(destination) = ReadReal<float>();
            else
                *static_cast<double*>(destination) = ReadReal<double>();
            break;
        case ValueKind::Text:
            ReadText(*static_cast<std::string*>(destination));
            break;
        case ValueKind::Floats:
            ReadFloats(static_cast<float*>(destination), type.Count);
            break;
        case ValueKind::Rotation: {
            float parts[4];
            ReadFloats(parts, 4);
            *static_cast<Quat*>(destination) = Quat(parts[3], parts[0], parts[1], parts[2]);  // the constructor expects w first
            break;
        }
        case ValueKind::Struct:
            if (!TryConsumeNull()) ReadObject(type.DeclaredType, destination);
            break;
        case ValueKind::Reference:
            ReadReference(type, destination);
            break;
        case ValueKind::List:
            ReadList(type, destination);
            break;
        case ValueKind::Map:
            ReadMap(type, destination);
            break;
        case ValueKind::Optional:
            ReadOptional(type, destination);
            break;
        case ValueKind::Owned:
            ReadOwnedObject(type, destination, PeekType(*type.DeclaredType));
            break;
        case ValueKind::CustomJson:
            type.Read(_reader, destination);
            break;
    }
}

void JsonInput::ReadObject(const Type* type, void* object) {
    if (!type) throw JsonError("A value of a class without description cannot be loaded.");
    const Layout& layout = type->LayoutOf(object);
    try {
        // A class may be saved as the value of a single field, without keys.
        if (const std::optional<Field>& singleField = type->Data().StoredAs)
            ReadValue(singleField->GetValueType(), singleField->Address(object));
        else
            ReadMembers(*type, layout.SavedFields, object);
    } catch (...) {
        RunPostLoadCallbacks(layout, object);  // the object keeps the members that were read before the error
        throw;
    }
    RunPostLoadCallbacks(layout, object);
}

void JsonInput::ReadMembers(const Type& type, const std::vector<LayoutEntry<SavedField>>& fields, void* object) {
    std::size_t searchIndex = 0;  // FindField() begins here, because the keys usually have the same order as the fields
    _reader.Consume(JsonKind::ObjectBegin);
    SkipTypeName();
    while (_reader.Peek().Kind != JsonKind::ObjectEnd) {
        const std::string_view key = _reader.Consume(JsonKind::Key).Text;
        const LayoutEntry<SavedField>* field = FindField(fields, key, searchIndex);
        if (!field && _settings.UnknownMembersAreErrors)
            _reader.Fail("Could not find member '" + std::string(key) + "' on object of type '" + std::string(type.Name()) + "'.");

        // Skip the value if there is no variable to store it in.
        const bool isWritable = field && !field->Info->IsGetter();
        if (isWritable)
            TryRead(_reader.Position(), [&] { ReadField(*field, object); });
        else
            _reader.Skip();
    }
    _reader.Consume(JsonKind::ObjectEnd);
}

// Skips the member "$type" if it is the first one. The object has been created already, so its class is no longer needed.
void JsonInput::SkipTypeName() {
    const JsonToken& firstToken = _reader.Peek();
    const bool isTypeName = firstToken.Kind == JsonKind::Key && firstToken.Text == "$type";
    if (!isTypeName) return;
    _reader.Consume(JsonKind::Key);
    _reader.Skip();
}

void JsonInput::ReadField(const LayoutEntry<SavedField>& field, void* object) {
    const ValueType& fieldType = field.Info->GetValueType();
    void* destination = field.AddressIn(object);
    if (field.Info->ReplacesList)
        ReplaceList(fieldType, destination);
    else
        ReadValue(fieldType, destination);
}

void JsonInput::ReadInteger(const ValueType& type, void* destination) {
    const std::int64_t value = _reader.Consume(JsonKind::Integer).Integer;
    if (!StoreInteger(type, value, destination)) _reader.Fail("the number is out of range");
}

void JsonInput::ReadEnumeration(const ValueType& type, void* destination) {
    // An enumeration value may be saved as its name or its number.
    const bool hasName = _reader.Peek().Kind == JsonKind::Text;
    if (!hasName) {
        ReadInteger(type, destination);
        return;
    }

    const std::string_view name = _reader.Consume(JsonKind::Text).Text;
    for (const EnumName& entry : type.Names()) {
        if (entry.Name != name) continue;
        StoreInteger(type, entry.Value, destination);
        return;
    }
    _reader.Fail("there is no value of this name");
}

// Numbers that are not finite are stored as texts. Returns nullopt if the next value is not one of these texts.
std::optional<double> JsonInput::TryConsumeNonFinite() {
    static constexpr std::pair<std::string_view, double> names[] = {{"NaN", std::numeric_limits<double>::quiet_NaN()},
                                                                    {"Infinity", std::numeric_limits<double>::infinity()},
                                                                    {"-Infinity", -std::numeric_limits<double>::infinity()}};

    // Consume the next token only if it is one of these names.
    const JsonToken& token = _reader.Peek();
    if (token.Kind != JsonKind::Text) return {};
    for (const auto& [name, value] : names) {
        if (token.Text != name) continue;
        _reader.Skip();
        return value;
    }
    return {};
}

template <class Real> Real JsonInput::ReadReal() {
    if (const std::optional<double> nonFinite = TryConsumeNonFinite()) return static_cast<Real>(*nonFinite);
    if (_reader.Peek().Kind == JsonKind::Integer) {
        const auto value = static_cast<double>(_reader.Consume(JsonKind::Integer).Integer);
        return static_cast<Real>(value);
    }

    const std::string_view text = _reader.Consume(JsonKind::Decimal).Text;
    const char* end = text.data() + text.size();
    double value = 0;
    if (std::from_chars(text.data(), end, value).ec != std::errc()) _reader.Fail("the number is out of range");
    if constexpr (std::is_same_v<Real, double>) {
        return value;
    } else {  // parses the text again, because a conversion from double to float would round a second time
        float floatValue = 0;
        if (std::from_chars(text.data(), end, floatValue).ec == std::errc()) return floatValue;
        const bool isTooSmall = std::abs(value) < 1;  // too close to zero for a float
        if (!isTooSmall) _reader.Fail("the number is out of range");
        return 0;
    }
}

void JsonInput::ReadText(std::string& destination) {
    if (TryConsumeNull())
        destination.clear();
    else
        destination = _reader.ConsumeText();
}

void JsonInput::ReadFloats(float* destination, int count) {
    constexpr int maxCount = 8;
    float values[maxCount] = {};  // the destination changes only if all numbers are valid
    _reader.Consume(JsonKind::ArrayBegin);
    for (int i = 0; i < count; ++i) values[i] = ReadReal<float>();
    _reader.Consume(JsonKind::ArrayEnd);
    std::copy_n(values, count, destination);
}

void JsonInput::ReadReference(const ValueType& type, void* destination) {
    if (TryConsumeNull()) {
        type.SetTarget(destination, nullptr);
        return;
    }
    const JsonConverter* converter = type.DeclaredType ? JsonSerializer::FindConverter(*_converters, *type.DeclaredType) : nullptr;
    if (!converter) _reader.Fail("no JsonConverter can read this kind of reference");
    Object* asset = converter->ReadJson(_reader);
    if (!type.SetTarget(destination, asset)) _reader.Fail("the asset is of another class");
}

void JsonInput::ReadList(const ValueType& type, void* destination) {
    if (type.IsFixedSize)
        ReplaceList(type, destination);
    else if (TryConsumeNull())
        type.Resize(destination, 0);
    else
        ReadItems(type, destination);
}

// Reads a new list, which replaces the old list only if no error is thrown.
void JsonInput::ReplaceList(const ValueType& type, void* destination) {
    type.Replace(destination, [&](void* newList) {
        if (!TryConsumeNull()) ReadItems(type, newList);
    });
}

// Appends the items to the list, or sets the items of a std::array.
void JsonInput::ReadItems(const ValueType& listType, void* list) {
    _reader.Consume(JsonKind::ArrayBegin);
    if (listType.IsFixedSize) {
        ReadArrayItems(listType, list);
    } else {
        while (_reader.Peek().Kind != JsonKind::ArrayEnd) TryRead(_reader.Position(), [&] { AppendItem(listType, list); });
    }
    _reader.Consume(JsonKind::ArrayEnd);
}

// Sets the items of a std::array. Skips further values if the array is full.
void JsonInput::ReadArrayItems(const ValueType& arrayType, void* array) {
    const std::size_t length = arrayType.Length(array);
    std::size_t arrayIndex = 0;
    while (_reader.Peek().Kind != JsonKind::ArrayEnd) {
        if (arrayIndex < length)
            TryRead(_reader.Position(), [&] { ReadArrayItem(arrayType, array, arrayIndex); });
        else
            _reader.Skip();
    }
}

// Sets the item at `arrayIndex` and increases the index, or skips the next value without changing the index.
void JsonInput::ReadArrayItem(const ValueType& arrayType, void* array, std::size_t& arrayIndex) {
    const ValueType& itemType = arrayType.ElementType();
    const NextItem nextItem = PeekItem(itemType);
    if (nextItem.ShouldSkip) {
        _reader.Skip();
        return;
    }

    void* destination = arrayType.At(array, arrayIndex);
    ++arrayIndex;  // before reading, so that the following items keep their positions after an error
    ReadItem(itemType, nextItem.ObjectType, destination);
}

void JsonInput::AppendItem(const ValueType& listType, void* list) {
    const ValueType& itemType = listType.ElementType();
    const NextItem nextItem = PeekItem(itemType);
    if (nextItem.ShouldSkip) {
        _reader.Skip();
        return;
    }

    const std::size_t index = listType.Length(list);
    listType.Resize(list, index + 1);
    try {
        ReadItem(itemType, nextItem.ObjectType, listType.At(list, index));
    } catch (...) {
        listType.Resize(list, index);  // removes the incomplete item
        throw;
    }
}

// `objectType` is the class of an owned object, and null for all other items.
void JsonInput::ReadItem(const ValueType& itemType, const Type* objectType, void* destination) {
    if (itemType.Kind == ValueKind::Owned)
        ReadOwnedObject(itemType, destination, *objectType);
    else
        ReadValue(itemType, destination);
}

void JsonInput::ReadMap(const ValueType& type, void* destination) {
    if (type.KeyType().Kind != ValueKind::Text) _reader.Fail("only maps with texts as keys can be loaded");
    if (TryConsumeNull()) {
        type.Clear(destination);
        return;
    }

    _reader.Consume(JsonKind::ObjectBegin);
    ReadMapEntries(type, destination);
    _reader.Consume(JsonKind::ObjectEnd);
}

void JsonInput::ReadMapEntries(const ValueType& type, void* map) {
    // An OrderedMap compares each new key with all existing keys. Without a limit, a long text could take very long.
    static constexpr int maxEntries = 10'000;

    for (int count = 0; _reader.Peek().Kind != JsonKind::ObjectEnd; ++count) {
        if (count == maxEntries) _reader.Fail("there are too many entries");
        const std::string_view key = _reader.Consume(JsonKind::Key).Text;
        TryRead(_reader.Position(), [&] { ReadMapEntry(type, map, key); });
    }
}

// Reads the value that belongs to the key, and adds both to the map.
void JsonInput::ReadMapEntry(const ValueType& type, void* map, std::string_view key) {
    // AddEntry() calls this function to set the key and the value of the new entry.
    const auto fillEntry = [&](void* newKey, void* newValue) {
        *static_cast<std::string*>(newKey) = key;
        ReadValue(type.ElementType(), newValue);
    };
    type.AddEntry(map, fillEntry);
}

void JsonInput::ReadOptional(const ValueType& type, void* destination) {
    if (TryConsumeNull()) {
        type.Clear(destination);
        return;
    }

    // Read into the existing value, or into a new one that is removed again after an error.
    const bool wasEmpty = !type.ContainedValue(destination);
    void* value = type.GetOrCreateValue(destination);
    try {
        ReadValue(type.ElementType(), value);
    } catch (...) {
        if (wasEmpty) type.Clear(destination);
        throw;
    }
}

// Fills the existing object if it has the class `objectType`, and otherwise replaces it with a new object. A null removes the object.
void JsonInput::ReadOwnedObject(const ValueType& type, void* destination, const Type& objectType) {
    if (TryConsumeNull()) {
        type.Clear(destination);
        return;
    }

    const auto [existingObject, existingType] = type.OwnedObject(destination);
    const bool canFillExisting = existingObject && existingType == &objectType;
    if (canFillExisting) {
        ReadObject(&objectType, existingObject);
        return;
    }

    // If reading the new object throws an error, Replace() keeps the existing object.
    type.Replace(destination, [&](void* newPointer) { ReadNewObject(type, newPointer, objectType); });
}

// Creates an object of the class `objectType`, stores it in the pointer and reads its members.
void JsonInput::ReadNewObject(const ValueType& type, void* pointer, const Type& objectType) {
    void* object = type.MakeOwnedObject(pointer, objectType);
    if (!object) FailToCreate(objectType, *type.DeclaredType);
    ReadObject(&objectType, object);
}

void JsonInput::FailToCreate(const Type& objectType, const Type& declaredType) const {
    const std::string className(objectType.Name());
    const bool hasNoTypeName = &objectType == &declaredType;
    if (hasNoTypeName) _reader.Fail("its \"$type\" is missing: there are several kinds of '" + className + "'");
    _reader.Fail("a '" + className + "' cannot stand where a '" + std::string(declaredType.Name()) + "' is expected");
}

// Returns the class that the next value names under "$type", or the declared class if the value does not name a class.
const Type& JsonInput::PeekType(const Type& declaredType) const {
    const std::string_view name = _reader.PeekFirstMember("$type");
    if (name.empty()) return declaredType;
    const auto [className, module] = SplitQualifiedName(name);
    return _settings.CurrentBinder().BindToType(module, className);
}

// Finds the class of the next item if the items are owned objects.
JsonInput::NextItem JsonInput::PeekItem(const ValueType& itemType) const {
    if (itemType.Kind != ValueKind::Owned) return {};
    try {
        return {.ObjectType = &PeekType(*itemType.DeclaredType)};
    } catch (const JsonError& error) {
        const bool shouldSkip = _settings.ShouldSkipListItem && _settings.ShouldSkipListItem(error);
        if (!shouldSkip) throw;
        return {.ShouldSkip = true};
    }
}

}  // namespace Engine
