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
QualifiedName SplitQualifiedName(std::string_view name) {
    // Find the last comma that is not part of the template arguments.
    int depth = 0;  // number of open angle brackets, counted from the end
    for (std::size_t i = name.size(); i-- > 0;) {
        if (name[i] == '>') ++depth;
        if (name[i] == '<') --depth;
        if (name[i] == ',' && depth == 0) {
            // The module follows after the comma and any spaces.
            const std::size_t moduleBegin = std::min(name.find_first_not_of(' ', i + 1), name.size());
            return {.ClassName = name.substr(0, i), .Module = name.substr(moduleBegin)};
        }
    }
    return {.ClassName = name, .Module = {}};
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
        if (!collectsErrors || !_reader.ContinueAfter(position)) throw;
        _errors->Add(error.what());
        _reader.OmitPaths();  // finding the path is slow, so only the first error contains it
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
            ReadOwned(type, destination, PeekType(*type.DeclaredType));
            break;
        case ValueKind::CustomJson:
            type.Read(_reader, destination);
            break;
    }
}

void JsonInput::ReadObject(const Type* type, void* object) {
    if (!type) throw JsonError("A value of a class without description cannot be loaded.");
    const Layout& layout = type->LayoutOf(object);

    // Some classes have functions that must run after their members were read, for example to update values that depend on them.
    const auto runPostLoadCallbacks = [&] {
        for (const auto& [callback, offset] : layout.PostLoadCallbacks) callback(static_cast<char*>(object) + offset);
    };

    try {
        // A class may be saved as the value of a single field, without keys.
        if (const std::optional<Field>& singleField = type->Data().StoredAs)
            ReadValue(singleField->GetValueType(), singleField->Address(object));
        else
            ReadMembers(*type, layout.SavedFields, object);
    } catch (...) {
        runPostLoadCallbacks();  // the object keeps the members that were read before the error
        throw;
    }
    runPostLoadCallbacks();
}

void JsonInput::ReadMembers(const Type& type, const std::vector<LayoutEntry<SavedField>>& fields, void* object) {
    std::size_t searchIndex = 0;  // FindField() begins here, because the keys usually have the same order as the fields
    bool isFirstKey = true;
    _reader.Consume(JsonKind::ObjectBegin);
    while (_reader.Peek().Kind != JsonKind::ObjectEnd) {
        const std::string_view key = _reader.Consume(JsonKind::Key).Text;
        const bool isTypeName = isFirstKey && key == "$type";
        isFirstKey = false;

        const LayoutEntry<SavedField>* field = FindField(fields, key, searchIndex);
        const bool isUnknown = !field && !isTypeName;
        if (isUnknown && _settings.UnknownMembersAreErrors)
            _reader.Fail("Could not find member '" + std::string(key) + "' on object of type '" + std::string(type.Name()) + "'.");

        // Skip the value if there is no variable to store it in.
        const bool isWritable = field && !field->Info->IsGetter();
        if (!isWritable) {
            _reader.Skip();
            continue;
        }

        // If the caller collects errors, TryRead() continues after an invalid value.
        TryRead(_reader.Position(), [&] { ReadField(*field, object); });
    }
    _reader.Consume(JsonKind::ObjectEnd);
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
    const ValueType& itemType = listType.ElementType();

    const bool isFixedSize = listType.IsFixedSize;
    std::size_t index = isFixedSize ? 0 : listType.Length(list);

    _reader.Consume(JsonKind::ArrayBegin);
    while (_reader.Peek().Kind != JsonKind::ArrayEnd) {
        const bool isFull = isFixedSize && index == listType.Length(list);
        if (isFull)
            _reader.Skip();
        else
            TryRead(_reader.Position(), [&] { ReadItem(listType, itemType, list, index); });  // advances the index
    }
    _reader.Consume(JsonKind::ArrayEnd);
}

// Reads the next item into list[index] and increases the index. The index stays the same if the item was skipped or removed.
void JsonInput::ReadItem(const ValueType& listType, const ValueType& itemType, void* list, std::size_t& index) {
    // PeekItemType() returns null if the class of an owned object is unknown and the object should be skipped.
    const bool isOwned = itemType.Kind == ValueKind::Owned;
    const Type* objectType = isOwned ? PeekItemType(*itemType.DeclaredType) : nullptr;
    const bool mustSkip = isOwned && !objectType;
    if (mustSkip) {
        _reader.Skip();
        return;
    }

    // Read the item into a new element, or into the existing element of a std::array.
    if (!listType.IsFixedSize) listType.Resize(list, index + 1);
    try {
        void* item = listType.At(list, index);
        if (isOwned)
            ReadOwned(itemType, item, *objectType);
        else
            ReadValue(itemType, item);
    } catch (...) {
        if (listType.IsFixedSize)
            ++index;  // the following items of a std::array keep their positions
        else
            listType.Resize(list, index);  // removes the incomplete item
        throw;
    }
    ++index;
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

        // AddEntry() calls this function to set the key and the value of the new entry.
        const auto readEntry = [&](void* key, void* value) {
            *static_cast<std::string*>(key) = _reader.Consume(JsonKind::Key).Text;
            ReadValue(type.ElementType(), value);
        };
        const std::size_t valuePosition = _reader.Position() + 1;  // after the key
        TryRead(valuePosition, [&] { type.AddEntry(map, readEntry); });
    }
}

void JsonInput::ReadOptional(const ValueType& type, void* destination) {
    if (TryConsumeNull()) {
        type.Clear(destination);
        return;
    }

    // Read into the existing value, or into a new one that is removed again after an error.
    const bool wasEmpty = !type.ContainedValue(destination);
    try {
        ReadValue(type.ElementType(), type.EnsureContainedValue(destination));
    } catch (...) {
        if (wasEmpty) type.Clear(destination);
        throw;
    }
}

// Fills the existing object if it has the class `objectType`, and otherwise replaces it with a new object. A null removes the object.
void JsonInput::ReadOwned(const ValueType& type, void* destination, const Type& objectType) {
    if (TryConsumeNull()) {
        type.Clear(destination);
        return;
    }

    // Fill the existing object if it has the right class.
    const Type* existingType = nullptr;
    void* existingObject = type.OwnedObject(destination, existingType);  // also sets existingType
    if (existingObject && existingType == &objectType) {
        ReadObject(&objectType, existingObject);
        return;
    }

    // Otherwise, create a new object. If reading throws an error, the existing object stays.
    type.Replace(destination, [&](void* newPointer) {
        void* newObject = type.MakeOwnedObject(newPointer, objectType);
        if (!newObject) FailToCreate(objectType, *type.DeclaredType);
        ReadObject(&objectType, newObject);
    });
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

// Like PeekType(), but returns null if the item has an unknown class and should be skipped.
const Type* JsonInput::PeekItemType(const Type& declaredType) const {
    if (!_settings.ShouldSkipListItem) return &PeekType(declaredType);
    try {
        return &PeekType(declaredType);
    } catch (const JsonError& error) {
        if (_settings.ShouldSkipListItem(error)) return nullptr;
        throw;
    }
}

}  // namespace Engine
