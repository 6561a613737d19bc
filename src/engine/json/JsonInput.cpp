#include "engine/json/JsonInput.h"

#include <charconv>
#include <cmath>
#include <cstring>
#include <limits>

#include "engine/core/Math.h"

namespace Engine {
namespace {

// Splits "Kelmar.Pair<int,int>, Kelmar" into the names of the class and its module. Commas in angle brackets belong to the class.
std::pair<std::string_view, std::string_view> SplitLongName(std::string_view name) {
    int depth = 0;
    for (std::size_t i = name.size(); i-- > 0;) {
        if (name[i] == '>') ++depth;
        if (name[i] == '<') --depth;
        if (name[i] == ',' && depth == 0) {
            const std::size_t module = std::min(name.find_first_not_of(' ', i + 1), name.size());
            return {name.substr(0, i), name.substr(module)};
        }
    }
    return {name, {}};
}

template <class N> bool Store(std::int64_t value, void* destination) {
    if (!std::in_range<N>(value)) return false;
    const N stored = static_cast<N>(value);
    std::memcpy(destination, &stored, sizeof stored);
    return true;
}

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

}  // namespace

JsonInput::JsonInput(const JsonSerializer& settings, std::string_view text, JsonErrorSummary* errors)
    : _settings(settings), _converters(settings.CurrentConverters()), _reader(text), _errors(errors) {}

// Calls read(). If it throws and errors are collected, adds the error and continues after the value at `position`.
template <class Call> void JsonInput::TryRead(std::size_t position, const Call& read) {
    try {
        read();
    } catch (const std::exception& error) {
        if (!_errors || !_reader.ContinueAfter(position)) throw;
        _errors->Add(error.what());
        _reader.OmitPaths();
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
            *static_cast<bool*>(destination) = _reader.Consume(JsonKind::Bool).Flag;
            return;
        case ValueKind::Integer:
            return ReadInteger(type, destination);
        case ValueKind::Enumeration:
            return ReadEnumeration(type, destination);
        case ValueKind::Real:
            if (type.Size == sizeof(float))
                *static_cast<float*>(destination) = static_cast<float>(ReadDecimal(true));
            else
                *static_cast<double*>(destination) = ReadDecimal(false);
            return;
        case ValueKind::Text:
            if (TryConsumeNull())
                static_cast<std::string*>(destination)->clear();
            else
                *static_cast<std::string*>(destination) = _reader.ConsumeText();
            return;
        case ValueKind::Floats:
            return ReadFloats(static_cast<float*>(destination), type.Count);
        case ValueKind::Rotation: {
            float parts[4];
            ReadFloats(parts, 4);
            Quat& rotation = *static_cast<Quat*>(destination);
            rotation.x = parts[0], rotation.y = parts[1], rotation.z = parts[2], rotation.w = parts[3];
            return;
        }
        case ValueKind::Record:
            if (!TryConsumeNull()) ReadObject(type.DeclaredType, destination);
            return;
        case ValueKind::Reference:
            return ReadReference(type, destination);
        case ValueKind::List:
            return ReadList(type, destination);
        case ValueKind::Map:
            return ReadMap(type, destination);
        case ValueKind::Optional:
            return ReadOptional(type, destination);
        case ValueKind::Owned:
            return ReadOwned(type, destination, PeekType(*type.DeclaredType));
        case ValueKind::CustomJson:
            return type.Read(_reader, destination);
    }
}

void JsonInput::ReadObject(const Type* type, void* object) {
    if (!type) throw JsonError("A value of a class without description cannot be loaded.");
    const Layout& layout = type->LayoutOf(object);
    const auto finish = [&] {
        for (const auto& [work, offset] : layout.AfterFill) work(static_cast<char*>(object) + offset);
    };
    try {
        if (const std::optional<Field>& whole = type->Data().StoredAs)
            ReadValue(whole->Value(), whole->Address(object));
        else
            ReadMembers(*type, layout.Saved, object);
    } catch (...) {  // the members read so far are kept, so they need their AfterFill functions too
        finish();
        throw;
    }
    finish();
}

void JsonInput::ReadMembers(const Type& type, const std::vector<LayoutEntry<SavedField>>& fields, void* object) {
    std::size_t next = 0;  // keys mostly come in the order in which they are written, so each search continues after the last match
    _reader.Consume(JsonKind::ObjectBegin);
    for (bool isFirst = true; _reader.Peek().Kind != JsonKind::ObjectEnd; isFirst = false) {
        const std::string_view key = _reader.Consume(JsonKind::Key).Text;
        const LayoutEntry<SavedField>* field = nullptr;
        for (std::size_t i = 0; i < fields.size() && !field; ++i) {
            if (fields[next].Info->Key == key) field = &fields[next];
            ++next;
            if (next == fields.size()) next = 0;
        }
        if (!field && _settings.UnknownMembersAreErrors && !(isFirst && key == "$type"))
            _reader.Fail("Could not find member '" + std::string(key) + "' on object of type '" + std::string(type.Name()) + "'.");
        if (!field || !field->Info->Address) {
            _reader.Skip();
            continue;
        }
        TryRead(_reader.Position(), [&] {
            if (field->Info->ReplacesList)
                ReplaceList(field->Info->Value(), field->AddressIn(object));
            else
                ReadValue(field->Info->Value(), field->AddressIn(object));
        });
    }
    _reader.Consume(JsonKind::ObjectEnd);
}

void JsonInput::ReadInteger(const ValueType& type, void* destination) {
    if (!StoreInteger(type, _reader.Consume(JsonKind::Integer).Integer, destination)) _reader.Fail("the number is out of range");
}

void JsonInput::ReadEnumeration(const ValueType& type, void* destination) {
    if (_reader.Peek().Kind != JsonKind::Text) return ReadInteger(type, destination);
    const std::string_view name = _reader.Consume(JsonKind::Text).Text;
    for (const EnumName& candidate : type.Names())
        if (candidate.Name == name) {
            StoreInteger(type, candidate.Value, destination);
            return;
        }
    _reader.Fail("there is no value of this name");
}

// Floats are parsed as such: a conversion from double could round twice.
double JsonInput::ReadDecimal(bool isFloat) {
    const JsonToken& token = _reader.Peek();
    if (token.Kind == JsonKind::Text) {
        static constexpr std::pair<std::string_view, double> names[] = {{"NaN", std::numeric_limits<double>::quiet_NaN()},
                                                                        {"Infinity", std::numeric_limits<double>::infinity()},
                                                                        {"-Infinity", -std::numeric_limits<double>::infinity()}};
        for (const auto& [name, value] : names)
            if (token.Text == name) {
                _reader.Skip();
                return value;
            }
    }
    if (token.Kind == JsonKind::Integer) return static_cast<double>(_reader.Consume(JsonKind::Integer).Integer);

    const std::string_view text = _reader.Consume(JsonKind::Decimal).Text;
    const char* end = text.data() + text.size();
    double value = 0;
    if (std::from_chars(text.data(), end, value).ec != std::errc()) _reader.Fail("the number is out of range");
    if (!isFloat) return value;
    float floatValue = 0;
    if (std::from_chars(text.data(), end, floatValue).ec == std::errc()) return floatValue;
    if (std::abs(value) < 1) return 0;  // too close to zero for a float
    _reader.Fail("the number is out of range");
}

void JsonInput::ReadFloats(float* destination, int count) {
    float values[8] = {};
    _reader.Consume(JsonKind::ArrayBegin);
    for (int i = 0; i < count; ++i) values[i] = static_cast<float>(ReadDecimal(true));
    _reader.Consume(JsonKind::ArrayEnd);
    std::copy_n(values, count, destination);
}

void JsonInput::ReadReference(const ValueType& type, void* destination) {
    if (TryConsumeNull()) {
        type.SetTarget(destination, nullptr);
        return;
    }
    if (type.DeclaredType)
        for (const std::shared_ptr<JsonConverter>& converter : *_converters)
            if (converter->CanConvert(*type.DeclaredType)) {
                if (!type.SetTarget(destination, converter->ReadJson(_reader))) _reader.Fail("the asset is of another class");
                return;
            }
    _reader.Fail("no JsonConverter can read this kind of reference");
}

void JsonInput::ReadList(const ValueType& type, void* destination) {
    if (type.IsFixed) return ReplaceList(type, destination);
    if (TryConsumeNull()) return type.Resize(destination, 0);
    ReadItems(type, destination);
}

// Reads a new list, which replaces the old one once it is complete.
void JsonInput::ReplaceList(const ValueType& type, void* destination) {
    type.Replace(destination, [&](void* fresh) {
        if (!TryConsumeNull()) ReadItems(type, fresh);
    });
}

void JsonInput::ReadItems(const ValueType& type, void* list) {
    const ValueType& element = type.Element();
    std::size_t next = type.IsFixed ? 0 : type.Length(list);
    _reader.Consume(JsonKind::ArrayBegin);
    while (_reader.Peek().Kind != JsonKind::ArrayEnd) {
        if (type.IsFixed && next == type.Length(list)) {
            _reader.Skip();
            continue;
        }
        TryRead(_reader.Position(), [&] {
            const Type* ownedType = element.Kind == ValueKind::Owned ? PeekItemType(*element.DeclaredType) : nullptr;
            if (element.Kind == ValueKind::Owned && !ownedType) return _reader.Skip();
            if (!type.IsFixed) type.Resize(list, next + 1);
            try {
                ReadItem(element, type.At(list, next), ownedType);
            } catch (...) {
                if (type.IsFixed)
                    ++next;  // in an array, the following items keep their index
                else
                    type.Resize(list, next);  // removes the incomplete item
                throw;
            }
            ++next;
        });
    }
    _reader.Consume(JsonKind::ArrayEnd);
}

void JsonInput::ReadItem(const ValueType& element, void* destination, const Type* ownedType) {
    if (ownedType)
        ReadOwned(element, destination, *ownedType);
    else
        ReadValue(element, destination);
}

void JsonInput::ReadMap(const ValueType& type, void* destination) {
    if (type.Key().Kind != ValueKind::Text) _reader.Fail("only maps with texts as keys can be loaded");
    if (TryConsumeNull()) return type.Clear(destination);
    static constexpr int maxEntries = 10'000;  // the more entries an OrderedMap has, the longer each new one takes
    _reader.Consume(JsonKind::ObjectBegin);
    for (int count = 0; _reader.Peek().Kind != JsonKind::ObjectEnd; ++count) {
        if (count == maxEntries) _reader.Fail("there are too many entries");
        TryRead(_reader.Position() + 1, [&] {
            type.AddEntry(destination, [&](void* key, void* value) {
                *static_cast<std::string*>(key) = _reader.Consume(JsonKind::Key).Text;
                ReadValue(type.Element(), value);
            });
        });
    }
    _reader.Consume(JsonKind::ObjectEnd);
}

void JsonInput::ReadOptional(const ValueType& type, void* destination) {
    if (TryConsumeNull()) return type.Clear(destination);
    const bool isNew = !type.ContainedValue(destination);
    try {
        ReadValue(type.Element(), type.EnsureContainedValue(destination));
    } catch (...) {  // a new value is kept only if it is complete
        if (isNew) type.Clear(destination);
        throw;
    }
}

void JsonInput::ReadOwned(const ValueType& type, void* destination, const Type& objectType) {
    if (TryConsumeNull()) return type.Clear(destination);
    const Type* existingType = nullptr;
    void* existing = type.OwnedObject(destination, existingType);
    if (existing && existingType == &objectType) return ReadObject(&objectType, existing);

    type.Replace(destination, [&](void* fresh) {
        void* made = type.MakeOwnedObject(fresh, objectType);
        if (!made && &objectType == type.DeclaredType)
            _reader.Fail("its \"$type\" is missing: there are several kinds of '" + std::string(objectType.Name()) + "'");
        if (!made)
            _reader.Fail("a '" + std::string(objectType.Name()) + "' cannot stand where a '" + std::string(type.DeclaredType->Name()) +
                         "' is expected");
        ReadObject(&objectType, made);
    });
}

// The class that the next value names under "$type", else the declared one.
const Type& JsonInput::PeekType(const Type& declared) const {
    const std::string_view name = _reader.PeekFirstMember("$type");
    if (name.empty()) return declared;
    const auto [typeName, module] = SplitLongName(name);
    return _settings.CurrentBinder().BindToType(module, typeName);
}

// Like PeekType, but returns null if the class is unknown and the item has to be skipped.
const Type* JsonInput::PeekItemType(const Type& declared) const {
    if (!_settings.ShouldSkipListItem) return &PeekType(declared);
    try {
        return &PeekType(declared);
    } catch (const JsonError& error) {
        if (_settings.ShouldSkipListItem(error)) return nullptr;
        throw;
    }
}

}  // namespace Engine
