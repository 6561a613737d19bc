#include "engine/json/JsonInput.h"

#include <charconv>
#include <cmath>
#include <cstring>
#include <limits>

#include "engine/core/Math.h"

namespace Engine {
namespace {

// The class's name without its module, which may be any: the last ", " outside angle brackets parts them.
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

template <class N> bool Store(std::int64_t value, void* into) {
    if (!std::in_range<N>(value)) return false;
    const N narrow = static_cast<N>(value);
    std::memcpy(into, &narrow, sizeof narrow);
    return true;
}

bool StoreInteger(const ValueType& type, std::int64_t value, void* into) {
    switch (type.Size) {
        case 1:
            return type.IsSigned ? Store<std::int8_t>(value, into) : Store<std::uint8_t>(value, into);
        case 2:
            return type.IsSigned ? Store<std::int16_t>(value, into) : Store<std::uint16_t>(value, into);
        case 4:
            return type.IsSigned ? Store<std::int32_t>(value, into) : Store<std::uint32_t>(value, into);
        default:
            return type.IsSigned ? Store<std::int64_t>(value, into) : Store<std::uint64_t>(value, into);
    }
}

}  // namespace

JsonInput::JsonInput(const JsonSerializer& settings, std::string_view text, JsonFaults* faults)
    : _settings(settings), _converters(settings.CurrentConverters()), _reader(text), _faults(faults) {}

template <class Call> bool JsonInput::ReadOrLeave(std::size_t position, const Call& read) {
    try {
        read();
        return true;
    } catch (const std::exception& error) {
        if (!_faults || !_reader.GoBehind(position)) throw;
        _faults->Add(error.what());
        _reader.OmitPlaces();
        return false;
    }
}

void JsonInput::End() const {
    if (!_reader.IsAtEnd()) _reader.Fail(_reader.Peek().Text);
}

bool JsonInput::TakeNull() {
    if (_reader.Peek().Kind != JsonKind::Null) return false;
    _reader.Skip();
    return true;
}

void JsonInput::ReadValue(const ValueType& type, void* into) {
    switch (type.Kind) {
        case ValueKind::Bool:
            *static_cast<bool*>(into) = _reader.Take(JsonKind::Bool).Flag;
            return;
        case ValueKind::Integer:
            return ReadInteger(type, into);
        case ValueKind::Enumeration:
            return ReadEnumeration(type, into);
        case ValueKind::Real:
            if (type.Size == sizeof(float))
                *static_cast<float*>(into) = static_cast<float>(ReadDecimal(true));
            else
                *static_cast<double*>(into) = ReadDecimal(false);
            return;
        case ValueKind::Text:
            if (TakeNull())
                static_cast<std::string*>(into)->clear();
            else
                *static_cast<std::string*>(into) = _reader.TakeText();
            return;
        case ValueKind::Floats:
            return ReadFloats(static_cast<float*>(into), type.Count);
        case ValueKind::Rotation: {
            float parts[4];
            ReadFloats(parts, 4);
            Quat& rotation = *static_cast<Quat*>(into);
            rotation.x = parts[0], rotation.y = parts[1], rotation.z = parts[2], rotation.w = parts[3];
            return;
        }
        case ValueKind::Record:
            if (!TakeNull()) ReadObject(type.Declared, into);
            return;
        case ValueKind::Reference:
            return ReadReference(type, into);
        case ValueKind::List:
            return ReadList(type, into);
        case ValueKind::Map:
            return ReadMap(type, into);
        case ValueKind::Optional:
            return ReadOptional(type, into);
        case ValueKind::Owned:
            return ReadOwned(type, into, ClassOfNext(*type.Declared));
        case ValueKind::Own:
            return type.Read(_reader, into);
    }
}

void JsonInput::ReadObject(const Type* type, void* object) {
    if (!type) throw JsonError("A value of a class without description cannot be loaded.");
    const Layout& layout = type->LayoutOf(object);
    const auto finish = [&] {
        for (const auto& [work, offset] : layout.AfterFill) work(static_cast<char*>(object) + offset);
    };
    try {
        if (const std::optional<Field>& whole = type->Data().Whole)
            ReadValue(whole->Value(), whole->Address(object));
        else
            ReadMembers(*type, layout.Saved, object);
    } catch (...) {  // what was read stays
        finish();
        throw;
    }
    finish();
}

void JsonInput::ReadMembers(const Type& type, const std::vector<Placed<SavedField>>& fields, void* object) {
    std::size_t expected = 0;  // a text has its keys mostly in the order in which they are written
    _reader.Take(JsonKind::ObjectBegin);
    for (bool isFirst = true; _reader.Peek().Kind != JsonKind::ObjectEnd; isFirst = false) {
        const std::string_view key = _reader.Take(JsonKind::Key).Text;
        const Placed<SavedField>* field = nullptr;
        for (std::size_t i = 0; i < fields.size() && !field; ++i, ++expected) {
            if (expected == fields.size()) expected = 0;
            if (fields[expected].Info->Key == key) field = &fields[expected];
        }
        if (!field && _settings.UnknownMembersAreErrors && !(isFirst && key == "$type"))
            _reader.Fail("Could not find member '" + std::string(key) + "' on object of type '" + std::string(type.Name()) + "'.");
        if (!field || !field->Info->Address) {
            _reader.Skip();
            continue;
        }
        ReadOrLeave(_reader.Position(), [&] {
            if (field->Info->IsReplaced)
                ReadArray(field->Info->Value(), field->AddressIn(object));
            else
                ReadValue(field->Info->Value(), field->AddressIn(object));
        });
    }
    _reader.Take(JsonKind::ObjectEnd);
}

void JsonInput::ReadInteger(const ValueType& type, void* into) {
    if (!StoreInteger(type, _reader.Take(JsonKind::Integer).Integer, into)) _reader.Fail("the number is out of range");
}

void JsonInput::ReadEnumeration(const ValueType& type, void* into) {
    if (_reader.Peek().Kind != JsonKind::Text) return ReadInteger(type, into);
    const std::string_view name = _reader.Take(JsonKind::Text).Text;
    for (const EnumName& known : type.Names())
        if (known.Name == name) {
            StoreInteger(type, known.Value, into);
            return;
        }
    _reader.Fail("there is no value of this name");
}

// A float is read as one: by way of a double it could be rounded twice.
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
    if (token.Kind == JsonKind::Integer) return static_cast<double>(_reader.Take(JsonKind::Integer).Integer);

    const std::string_view text = _reader.Take(JsonKind::Decimal).Text;
    double value = 0;
    float narrow = 0;
    const auto result = std::from_chars(text.data(), text.data() + text.size(), value);
    if (result.ec == std::errc() && !isFloat) return value;
    if (result.ec == std::errc() && std::from_chars(text.data(), text.data() + text.size(), narrow).ec == std::errc()) return narrow;
    if (result.ec == std::errc() && std::abs(value) < 1) return 0;  // nearer to zero than a float can say
    _reader.Fail("the number is out of range");
}

void JsonInput::ReadFloats(float* into, int count) {
    float values[8] = {};
    _reader.Take(JsonKind::ArrayBegin);
    for (int i = 0; i < count; ++i) values[i] = static_cast<float>(ReadDecimal(true));
    _reader.Take(JsonKind::ArrayEnd);
    std::copy_n(values, count, into);
}

void JsonInput::ReadReference(const ValueType& type, void* into) {
    if (TakeNull()) {
        type.Aim(into, nullptr);
        return;
    }
    if (type.Declared)
        for (const std::shared_ptr<JsonConverter>& converter : *_converters)
            if (converter->CanConvert(*type.Declared)) {
                if (!type.Aim(into, converter->ReadJson(_reader))) _reader.Fail("the asset is of another class");
                return;
            }
    _reader.Fail("nothing can read this kind of reference");
}

void JsonInput::ReadList(const ValueType& type, void* into) {
    if (type.IsFixed) return ReadArray(type, into);
    if (TakeNull()) return type.Resize(into, 0);
    ReadItems(type, into);
}

// Takes the place of the old one when it is complete.
void JsonInput::ReadArray(const ValueType& type, void* into) {
    struct Filler {
        JsonInput& Input;
        const ValueType& Value;
    } filler{*this, type};
    type.Renew(into, &filler, [](void* context, void* fresh) {
        const Filler& self = *static_cast<Filler*>(context);
        if (!self.Input.TakeNull()) self.Input.ReadItems(self.Value, fresh);
    });
}

void JsonInput::ReadItems(const ValueType& type, void* list) {
    const ValueType& element = type.Element();
    std::size_t next = type.IsFixed ? 0 : type.Length(list);
    _reader.Take(JsonKind::ArrayBegin);
    while (_reader.Peek().Kind != JsonKind::ArrayEnd) {
        if (type.IsFixed && next == type.Length(list)) {
            _reader.Skip();
            continue;
        }
        ReadOrLeave(_reader.Position(), [&] {
            const Type* named = element.Kind == ValueKind::Owned ? ClassOfNextItem(*element.Declared) : nullptr;
            if (element.Kind == ValueKind::Owned && !named) return _reader.Skip();
            if (!type.IsFixed) type.Resize(list, next + 1);
            try {
                ReadItem(element, type.At(list, next), named);
            } catch (...) {
                if (type.IsFixed)
                    ++next;  // the others keep their places
                else
                    type.Resize(list, next);  // no half-read item stays
                throw;
            }
            ++next;
        });
    }
    _reader.Take(JsonKind::ArrayEnd);
}

void JsonInput::ReadItem(const ValueType& element, void* into, const Type* named) {
    if (named)
        ReadOwned(element, into, *named);
    else
        ReadValue(element, into);
}

void JsonInput::ReadMap(const ValueType& type, void* into) {
    if (type.Key().Kind != ValueKind::Text) _reader.Fail("only maps with texts as keys can be loaded");
    if (TakeNull()) return type.Clear(into);
    struct Filler {
        JsonInput& Input;
        const ValueType& Element;
    } filler{*this, type.Element()};
    static constexpr int mostEntries = 10'000;  // each is compared with those before it
    _reader.Take(JsonKind::ObjectBegin);
    for (int count = 0; _reader.Peek().Kind != JsonKind::ObjectEnd; ++count) {
        if (count == mostEntries) _reader.Fail("there are too many entries");
        ReadOrLeave(_reader.Position() + 1, [&] {
            type.Put(into, &filler, [](void* context, void* key, void* value) {
                const Filler& self = *static_cast<Filler*>(context);
                *static_cast<std::string*>(key) = self.Input._reader.Take(JsonKind::Key).Text;
                self.Input.ReadValue(self.Element, value);
            });
        });
    }
    _reader.Take(JsonKind::ObjectEnd);
}

void JsonInput::ReadOptional(const ValueType& type, void* into) {
    if (TakeNull()) return type.Clear(into);
    const bool isNew = !type.Content(into);
    try {
        ReadValue(type.Element(), type.Engage(into));
    } catch (...) {  // a new value stays only when it is complete
        if (isNew) type.Clear(into);
        throw;
    }
}

void JsonInput::ReadOwned(const ValueType& type, void* into, const Type& wanted) {
    if (TakeNull()) return type.Clear(into);
    const Type* present = nullptr;
    void* object = type.Get(into, present);
    if (object && present == &wanted) return ReadObject(&wanted, object);

    struct Filler {
        JsonInput& Input;
        const ValueType& Value;
        const Type& Wanted;
    } filler{*this, type, wanted};
    type.Renew(into, &filler, [](void* context, void* fresh) {
        const Filler& self = *static_cast<Filler*>(context);
        void* made = self.Value.Make(fresh, self.Wanted);
        if (!made && &self.Wanted == self.Value.Declared)
            self.Input._reader.Fail("its \"$type\" is missing: there are several kinds of '" + std::string(self.Wanted.Name()) + "'");
        if (!made)
            self.Input._reader.Fail("a '" + std::string(self.Wanted.Name()) + "' cannot stand where a '" +
                                    std::string(self.Value.Declared->Name()) + "' is expected");
        self.Input.ReadObject(&self.Wanted, made);
    });
}

// The class that the next value names for itself, else the declared one.
const Type& JsonInput::ClassOfNext(const Type& declared) const {
    const std::string_view name = _reader.PeekFirst("$type");
    if (name.empty()) return declared;
    const auto [typeName, module] = SplitLongName(name);
    return _settings.CurrentBinder().BindToType(module, typeName);
}

// None: the class is unknown and the item is to be left out.
const Type* JsonInput::ClassOfNextItem(const Type& declared) const {
    if (!_settings.SkipListItem) return &ClassOfNext(declared);
    try {
        return &ClassOfNext(declared);
    } catch (const JsonError& error) {
        if (_settings.SkipListItem(error)) return nullptr;
        throw;
    }
}

}  // namespace Engine
