#include "engine/content/ContentReader.h"

#include <charconv>
#include <cstring>
#include <numeric>

#include "engine/content/Assets.h"
#include "engine/content/Content.h"
#include "engine/content/ItemFaults.h"
#include "engine/content/RectForm.h"
#include "engine/core/Error.h"
#include "engine/core/Math.h"
#include "engine/json/JsonReader.h"
#include "engine/physics/Layers.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Stage.h"

namespace Engine {

bool ReadFloats(JsonValue value, float* into, int count) {
    const std::vector<JsonValue> items = ItemsOf(value);
    if (items.size() != static_cast<std::size_t>(count)) return false;
    for (const JsonValue& item : items)
        if (!item.IsNumber()) return false;
    for (const JsonValue& item : items) *into++ = static_cast<float>(item.Number());
    return true;
}

namespace {

const JsonMember* FindMember(const std::vector<JsonMember>& members, std::string_view key) {
    for (const JsonMember& member : members)
        if (member.Key == key) return &member;
    return nullptr;
}
std::string_view TextOf(const JsonMember* member) {
    return member && member->Value.Kind() == JsonKind::Text ? std::string_view(member->Value.Token().Text) : std::string_view();
}

}  // namespace

// ---- Files

ContentReader::ContentReader(std::string file, std::string_view text) : _file(std::move(file)), _tokens(ScanJson(text)) {
    if (_tokens.back().Kind == JsonKind::Broken) {
        Fault({&_tokens, static_cast<std::uint32_t>(_tokens.size() - 1)}, std::string(_tokens.back().Text));
    } else if (!IsUsable()) {
        Fault(Root(), "an object is expected");
    }
}

void ContentReader::Fault(JsonValue at, std::string text) {
    _lastFaultAt = at.At;
    const std::uint32_t line = at.Token().Line;
    const bool isCause = at.Token().Kind == JsonKind::Broken;  // told first: links to what stands behind the break lead nowhere
    _faults.emplace(isCause ? 0 : line, _file + ":" + std::to_string(line) + ": " + std::move(text));
}
void ContentReader::Expected(JsonValue value, const std::string& where, std::string_view what) {
    Fault(value, where + ": " + std::string(what) + " is expected");
}

std::string ContentReader::QuotedType(std::string_view name) {
    std::string text = "'" + std::string(name) + "'";
    if (Type::Find(name)) return text;
    std::string separator = " (write one of ";
    for (const Type* type : Type::All())
        if (type->ShortName() == name) text.append(std::exchange(separator, ", ")).append(type->Name());
    return separator == ", " ? text + ")" : text;
}

std::vector<JsonMember> ContentReader::ReadMembers(JsonValue object) {
    if (object.Kind() != JsonKind::ObjectBegin) Fault(object, "an object is expected");
    std::vector<JsonMember> members = MembersOf(object);
    for (const JsonMember& member : members)
        if (FindMember(members, member.Key) != &member) Fault(member.Value, "'" + member.Key + "' stands here twice");
    return members;
}
std::vector<JsonValue> ContentReader::ReadItems(const JsonMember& list) {
    if (list.Value.Kind() != JsonKind::ArrayBegin) Expected(list.Value, list.Key, "a list");
    return ItemsOf(list.Value);
}

std::string_view ContentReader::TypeName() const {
    if (!IsUsable()) return {};
    const std::vector<JsonMember> members = MembersOf(Root());
    return members.empty() || members.front().Key != "type" ? std::string_view() : TextOf(&members.front());
}

void ContentReader::ReadAsset(Object& asset) {
    ReadFields(asset.GetType(), dynamic_cast<void*>(&asset), Root(), std::string(asset.GetType().ShortName()));
}

SceneObject& ContentReader::MakeRoot(std::string name) {
    SceneObject& root = MakeBareOrCopy(Root());
    root.SetName(std::move(name));
    return root;
}

void ContentReader::ReadTemplate(SceneObject& root) {
    _roots = {&root};
    if (IsUsable()) ReadObject(root, Root(), false);
    FillAll();
}

void ContentReader::ReadScene(std::vector<SceneObject*>& roots) {
    _isScene = true;
    if (TypeName() != "Scene") Fault(Root(), "a scene begins with \"type\": \"Scene\"");
    const std::vector<JsonMember> members = MembersOf(Root());
    for (const JsonMember& member : members) {
        if (member.Key == "type") continue;
        if (member.Key != "objects") {
            Fault(member.Value, "Scene: there is no field '" + member.Key + "'");
            continue;
        }
        for (const JsonValue& object : ReadItems(member)) _roots.push_back(&MakeObject(object, nullptr));
    }
    roots = _roots;
    FillAll();
}

void ContentReader::FillAll() {
    for (const auto& [target, fields] : _fills) {
        const Type& type = target->GetType();
        if (const std::vector<JsonMember> members = MembersOf(fields); const JsonMember* enabled = FindMember(members, "enabled")) {
            if (enabled->Value.Kind() == JsonKind::Bool)
                Stage::SetEnabledFlag(*target, enabled->Value.Token().Flag);
            else
                Expected(enabled->Value, "enabled", "true or false");
        }
        ReadFields(type, dynamic_cast<void*>(target), fields, std::string(type.ShortName()));
    }
}

// ---- Objects and components

SceneObject& ContentReader::MakeBareOrCopy(JsonValue object) {
    const std::vector<JsonMember> members = MembersOf(object);
    if (const JsonMember* from = FindMember(members, "from")) {
        std::string_view path = TextOf(from);
        if (path.starts_with('@')) path.remove_prefix(1);
        const bool isRing = Assets::IsBeingRead(path);  // a copy of what is half read would lack the rest
        if (auto* original = isRing ? nullptr : Cast<SceneObject>(Assets::LoadReferred(path))) return CopyBare(*original, MadeFrom());
        Fault(from->Value, isRing ? "'" + std::string(path) + "' needs this object and cannot be copied into it"
                                  : "there is no template '" + std::string(path) + "'");
    }
    SceneObject& bare = Stage::MakeBare("", MadeFrom(), FindMember(members, "rect") != nullptr);
    if (FindMember(members, "from")) _incomplete.push_back(&bare);
    return bare;
}

SceneObject& ContentReader::MakeObject(JsonValue object, SceneObject* parent) {
    SceneObject& made = MakeBareOrCopy(object);
    if (parent) Stage::AttachBare(made.GetTransform(), &parent->GetTransform());
    ReadObject(made, object, false);
    return made;
}

void ContentReader::ReadObject(SceneObject& object, JsonValue members, bool isChange) {
    for (const JsonMember& member : ReadMembers(members)) ReadKey(object, member, isChange);
}

void ContentReader::ReadKey(SceneObject& object, const JsonMember& member, bool isChange) {
    const auto& [key, value] = member;
    if (key == "name") {
        object.SetName(std::string(TextOf(&member)));
        if (object.Name().empty() || object.Name().find_first_of("/#:") != std::string::npos)
            Fault(value, "an object's name is a text without '/', '#' and ':'");
    } else if (key == "active") {
        if (value.Kind() != JsonKind::Bool) return Expected(value, "active", "true or false");
        Stage::SetActiveFlag(object, value.Token().Flag);
    } else if (key == "layer") {
        const int layer = value.Kind() == JsonKind::Integer ? static_cast<int>(value.Token().Integer) : Layers::Find(TextOf(&member));
        if (layer < 0 || layer > 31) return Expected(value, "layer", "the name or number of a layer");
        object.SetLayer(layer);
    } else if (key == "tag") {
        if (value.Kind() != JsonKind::Text) return Expected(value, "tag", "a text");
        object.SetTag(std::string(value.Token().Text));
    } else if (key == "components") {
        for (const JsonValue& component : ReadItems(member)) ReadComponent(object, component);
    } else if (key == "children") {
        for (const JsonValue& child : ReadItems(member)) MakeObject(child, &object);
    } else if (key == "change") {
        ReadChanges(object, value);
    } else if (key == "position" || key == "rotation" || key == "scale" || key == "rect") {
        ReadPose(object, member);
    } else if (key != "from" || isChange) {
        Fault(value, "an object has no key '" + key + "'");
    }
}

void ContentReader::ReadPose(SceneObject& object, const JsonMember& member) {
    const auto& [key, value] = member;
    Transform& transform = object.GetTransform();
    if (key == "rect") {
        auto* rectangle = Cast<RectTransform>(&transform);
        if (!rectangle) return Fault(value, "'" + object.Name() + "' is copied from an object without rectangle");
        if (!ReadRect(*rectangle, value)) Expected(value, "rect", "\"fill\" or anchors, pivot, position and size");
    } else if (key == "rotation") {
        Quat rotation{1, 0, 0, 0};
        ReadRotation(&rotation, value, "rotation");
        transform.SetLocalRotation(rotation);
    } else {
        Vec3 vector(1);
        if (key == "scale" && value.IsNumber())
            vector = Vec3(static_cast<float>(value.Number()));
        else if (!ReadFloats(value, &vector.x, 3))
            return Expected(value, key, "a list of 3 numbers");
        if (key == "scale")
            transform.SetLocalScale(vector);
        else
            transform.SetLocalPosition(vector);
    }
}

void ContentReader::ReadComponent(SceneObject& object, JsonValue component) {
    const std::vector<JsonMember> members = MembersOf(component);
    const std::string_view name = TextOf(FindMember(members, "type"));
    if (name.empty()) return Fault(component, "a component needs a \"type\"");
    const Type* type = Type::Find(name);
    if (!type) {
        const std::string quoted = QuotedType(name);
        const bool isUnclear = quoted.ends_with(')');  // several have the short name
        return Fault(component, isUnclear ? "unclear component type " + quoted
                                          : "no class " + quoted + " is registered; each room's RegisterTypes.cpp lists its own");
    }
    if (!type->Is(TypeOf<Component>())) return Fault(component, QuotedType(name) + " is no component: its Describe names no such Base");
    if (!type->Data().Create) return Fault(component, QuotedType(name) + " cannot be made: something in it is abstract");
    try {
        _fills.push_back({&Stage::AddBare(object, *type, MadeFrom()), component});
    } catch (const std::exception& error) {
        Fault(component, std::string(name) + ": " + error.what());
    }
}

// "path" changes keys of an object of the copied tree, "path:Type" the fields of its component.
void ContentReader::ReadChanges(SceneObject& object, JsonValue changes) {
    for (const JsonMember& change : ReadMembers(changes)) {
        std::string_view path = change.Key, type;
        if (const std::size_t colon = path.find(':'); colon != path.npos) {
            type = path.substr(colon + 1);
            path = path.substr(0, colon);
        }
        SceneObject* target = FindByPath(&object, path, change.Value, "change");
        if (!target) continue;
        if (type.empty()) {
            ReadObject(*target, change.Value, true);
            continue;
        }
        const Type* wanted = Type::Find(type);
        Component* component = wanted ? target->Get(*wanted) : nullptr;
        if (!component) {
            if (!IsIncomplete(target)) Fault(change.Value, "change: '" + target->Name() + "' has no component " + QuotedType(type));
            continue;
        }
        _fills.push_back({component, change.Value});
    }
}

SceneObject* ContentReader::FindByPath(SceneObject* base, std::string_view path, JsonValue at, const std::string& where) {
    SceneObject* object = base;
    while (!path.empty()) {
        const std::string_view name = path.substr(0, path.find('/'));
        path = name.size() == path.size() ? std::string_view() : path.substr(name.size() + 1);
        SceneObject* found = nullptr;
        int count = 0;
        const auto look = [&](SceneObject& child) {
            if (child.Name() != name) return;
            if (!found) found = &child;
            ++count;
        };
        if (object)
            for (int i = 0; i < object->GetTransform().ChildCount(); ++i) look(object->GetTransform().Child(i).GetSceneObject());
        else
            for (SceneObject* root : _roots) look(*root);
        if (!found) {
            if (!IsIncomplete(object))
                Fault(at, where + ": no object '" + std::string(name) + "' below '" + (object ? object->Name() : std::string("the scene")) +
                              "'");
            return nullptr;
        }
        if (count > 1) {
            Fault(at, where + ": " + std::to_string(count) + " siblings have the name '" + std::string(name) + "'");
            _lastFaultAt.reset();  // the first one is taken
        }
        object = found;
    }
    return object;
}

// ---- Fields

namespace {

std::size_t Distance(std::string_view from, std::string_view to) {  // letters that were added, left out or changed
    std::vector<std::size_t> row(to.size() + 1);
    std::iota(row.begin(), row.end(), 0);
    for (std::size_t i = 0; i < from.size(); ++i) {
        std::size_t diagonal = std::exchange(row[0], i + 1);
        for (std::size_t j = 0; j < to.size(); ++j)
            diagonal = std::exchange(row[j + 1], std::min({row[j + 1] + 1, row[j] + 1, diagonal + (from[i] != to[j])}));
    }
    return row.back();
}

std::string Nearest(const Layout& layout, std::string_view misspelt) {  // only a likely one
    std::string_view nearest;
    std::size_t distance = 1 + misspelt.size() / 4;
    for (const Placed<Field>& field : layout.Fields)
        if (const std::size_t own = Distance(misspelt, field.Info->Name); own <= distance && (nearest.empty() || own < distance)) {
            nearest = field.Info->Name;
            distance = own;
        }
    return nearest.empty() ? "" : "; meant is perhaps '" + std::string(nearest) + "'";
}

}  // namespace

void ContentReader::ReadFields(const Type& type, void* object, JsonValue members, const std::string& where) {
    const Layout& layout = type.LayoutOf(object);
    for (const JsonMember& member : ReadMembers(members)) {
        if (const Placed<Field>* field = layout.FindField(member.Key))
            ReadValue(field->Info->Value(), field->AddressIn(object), member.Value, where + "." + member.Key);
        else if (member.Key != "type" && !(member.Key == "enabled" && type.Is(TypeOf<Component>())))
            Fault(member.Value, where + ": there is no field '" + member.Key + "'" + Nearest(layout, member.Key));
    }
    AfterFill(layout, object, members, where);
}

void ContentReader::AfterFill(const Layout& layout, void* object, JsonValue at, const std::string& where) {
    for (const auto& [work, offset] : layout.AfterFill) {
        try {
            work(static_cast<char*>(object) + offset);
        } catch (const ItemFaults& faults) {
            TellItems(faults, at, where + "." + faults.Field());
        } catch (const std::exception& error) {
            Fault(at, where + ": " + error.what());
        }
    }
}

void ContentReader::TellItems(const ItemFaults& faults, JsonValue at, const std::string& where) {
    const std::vector<JsonMember> members = MembersOf(at);
    const JsonMember* field = FindMember(members, faults.Field());
    std::vector<JsonMember> items;  // as they were filled, with their places in the text
    if (field) {
        items = MembersOf(field->Value);
        const std::vector<JsonValue> list = ItemsOf(field->Value);
        for (std::size_t i = 0; i < list.size(); ++i) items.push_back({std::to_string(i), list[i]});
        std::erase_if(items, [&](const JsonMember& item) { return _leftOut.contains(item.Value.At); });
    }
    for (const ItemFaults::Item& item : faults.Items())
        if (item.Index < items.size())
            Fault(items[item.Index].Value, where + "[" + items[item.Index].Key + "]: " + item.Text);
        else
            Fault(field ? field->Value : at, where + ": " + item.Text);
}

// By its members' names, or as the list of its members in order.
void ContentReader::ReadRecord(const Type& type, void* object, JsonValue value, const std::string& where) {
    const Layout& layout = type.LayoutOf(object);
    if (const auto& whole = type.Data().Whole) {
        ReadValue(whole->Value(), whole->Address(object), value, where);
        return AfterFill(layout, object, value, where);
    }
    if (value.Kind() == JsonKind::ObjectBegin) return ReadFields(type, object, value, where);
    if (value.Kind() != JsonKind::ArrayBegin) return Expected(value, where, "an object or the list of its members");
    const std::vector<JsonValue> items = ItemsOf(value);
    if (items.size() > layout.Fields.size())
        return Expected(value, where, "a list of at most " + std::to_string(layout.Fields.size()) + " members");
    for (std::size_t i = 0; i < items.size(); ++i) {
        const Placed<Field>& field = layout.Fields[i];
        ReadValue(field.Info->Value(), field.AddressIn(object), items[i], where + "." + std::string(field.Info->Name));
    }
    AfterFill(layout, object, value, where);
}

void ContentReader::ReadValue(const ValueType& type, void* into, JsonValue value, const std::string& where) {
    switch (type.Kind) {
        case ValueKind::Bool:
            if (value.Kind() != JsonKind::Bool) return Expected(value, where, "true or false");
            *static_cast<bool*>(into) = value.Token().Flag;
            return;
        case ValueKind::Integer:
            return ReadInteger(type, into, value, where);
        case ValueKind::Real:
            if (!value.IsNumber()) return Expected(value, where, "a number");
            if (type.Size == sizeof(float))
                *static_cast<float*>(into) = static_cast<float>(value.Number());
            else
                *static_cast<double*>(into) = value.Number();
            return;
        case ValueKind::Text:
            if (value.Kind() != JsonKind::Text) return Expected(value, where, "a text");
            *static_cast<std::string*>(into) = value.Token().Text;
            return;
        case ValueKind::Enumeration:
            return ReadEnumeration(type, into, value, where);
        case ValueKind::Floats:
            if (type.IsColor && value.Kind() == JsonKind::Text) return ReadColor(into, value, where);
            if (type.IsColor && ReadFloats(value, static_cast<float*>(into), 3))
                static_cast<float*>(into)[3] = 1;
            else if (!ReadFloats(value, static_cast<float*>(into), type.Count))
                Expected(value, where, "a list of " + std::to_string(type.Count) + " numbers");
            return;
        case ValueKind::Rotation:
            return ReadRotation(into, value, where);
        case ValueKind::Record:
            return ReadRecord(*type.Declared, into, value, where);
        case ValueKind::Reference:
            return ReadReference(type, into, value, where);
        case ValueKind::List:
            return ReadList(type, into, value, where);
        case ValueKind::Map:
            return ReadMap(type, into, value, where);
        case ValueKind::Optional:
            if (value.Kind() == JsonKind::Null) return type.Clear(into);
            return ReadValue(type.Element(), type.Engage(into), value, where);
        case ValueKind::Owned:
            return ReadOwned(type, into, value, where);
        case ValueKind::Own:
            return ReadOwn(type, into, value, where);
    }
}

void ContentReader::ReadInteger(const ValueType& type, void* into, JsonValue value, const std::string& where) {
    if (value.Kind() != JsonKind::Integer) return Expected(value, where, "a whole number");
    const std::int64_t number = value.Token().Integer;
    const int bits = type.Size * 8;
    const bool fits = type.IsSigned ? bits == 64 || (number >= -(std::int64_t(1) << (bits - 1)) && number < std::int64_t(1) << (bits - 1))
                                    : number >= 0 && (bits == 64 || number < std::int64_t(1) << bits);
    if (!fits) return Expected(value, where, "a whole number that fits");
    std::memcpy(into, &number, type.Size);
}

void ContentReader::ReadEnumeration(const ValueType& type, void* into, JsonValue value, const std::string& where) {
    for (const EnumName& name : type.Names())
        if (value.Kind() == JsonKind::Text ? name.Name == value.Token().Text
                                           : value.Kind() == JsonKind::Integer && name.Value == value.Token().Integer) {
            std::memcpy(into, &name.Value, type.Size);
            return;
        }
    std::string names;
    for (const EnumName& name : type.Names()) names += (names.empty() ? "" : ", ") + std::string(name.Name);
    Expected(value, where, "one of " + names);
}

// "#RRGGBB" or "#RRGGBBAA", with or without the sign.
void ContentReader::ReadColor(void* into, JsonValue value, const std::string& where) {
    std::string_view text = value.Token().Text;
    if (text.starts_with('#')) text.remove_prefix(1);
    std::uint32_t packed = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), packed, 16);
    if (error != std::errc() || end != text.data() + text.size() || (text.size() != 6 && text.size() != 8))
        return Expected(value, where, "a colour such as \"#FFC933\"");
    if (text.size() == 6) packed = packed << 8 | 0xff;
    const auto part = [&](int shift) { return static_cast<float>(packed >> shift & 0xff) / 255; };
    *static_cast<Color*>(into) = {part(24), part(16), part(8), part(0)};
}

void ContentReader::ReadRotation(void* into, JsonValue value, const std::string& where) {
    Vec3 degrees(0);
    Vec4 parts(0);
    if (ReadFloats(value, &degrees.x, 3))
        *static_cast<Quat*>(into) = Math::FromEuler(degrees);
    else if (ReadFloats(value, &parts.x, 4))
        *static_cast<Quat*>(into) = glm::normalize(Quat(parts.w, parts.x, parts.y, parts.z));
    else
        Expected(value, where, "a list of 3 angles or 4 numbers");
}

// "[@file][#path][:Type]"; the field's own type picks the component when no type is named.
void ContentReader::ReadReference(const ValueType& type, void* into, JsonValue value, const std::string& where) {
    if (value.Kind() == JsonKind::Null) {
        type.Aim(into, nullptr);
        return;
    }
    std::string_view text = value.Kind() == JsonKind::Text ? std::string_view(value.Token().Text) : std::string_view();
    if (!text.starts_with('@') && !text.starts_with('#'))
        return Expected(value, where, "a reference such as \"@Weapons/PistolBullet\" or \"#Body/Muzzle\"");
    std::string_view component;
    if (const std::size_t colon = text.rfind(':'); colon != text.npos) {
        component = text.substr(colon + 1);
        text = text.substr(0, colon);
    }
    const std::size_t hash = text.find('#');
    const bool hasPath = hash != text.npos;
    Object* target = nullptr;
    if (text.starts_with('@')) {
        const std::string_view file = text.substr(1, hasPath ? hash - 1 : text.npos);
        target = Assets::LoadReferred(file);
        if (!target) return Fault(value, where + ": there is no content '" + std::string(file) + "'");
    } else if (!_isScene) {
        target = _roots.empty() ? nullptr : _roots.front();
    }
    if (hasPath && (target || (_isScene && hash + 1 < text.size()))) {
        auto* base = Cast<SceneObject>(target);
        if (target && !base) return Fault(value, where + ": '" + target->Name() + "' has no objects below it");
        target = FindByPath(base, text.substr(hash + 1), value, where);
        if (!target) return;
    }
    if (!target) return Expected(value, where, _isScene ? "the name of a root object" : "a reference into another file");

    const Type* wanted = component.empty() ? nullptr : Type::Find(component);
    if (!component.empty() && !wanted) return Fault(value, where + ": unknown component type " + QuotedType(component));
    if (!wanted && type.Aim(into, target)) return;
    auto* object = Cast<SceneObject>(target);
    if (!object)
        return Fault(value, where + ": '" + target->Name() + "' (" + std::string(target->GetType().ShortName()) + ") does not fit");
    for (Component* each : object->Components())
        if ((!wanted || each->GetType().Is(*wanted)) && type.Aim(into, each)) return;
    if (!IsIncomplete(object)) Fault(value, where + ": '" + object->Name() + "' has no fitting component");
}

void ContentReader::ReadList(const ValueType& type, void* into, JsonValue value, const std::string& where) {
    if (value.Kind() != JsonKind::ArrayBegin) return Expected(value, where, "a list");
    const std::vector<JsonValue> items = ItemsOf(value);
    if (type.IsFixed && items.size() > type.Length(into))
        return Expected(value, where, "a list of at most " + std::to_string(type.Length(into)) + " items");
    if (!type.IsFixed) type.Resize(into, items.size());
    std::size_t place = 0;
    for (std::size_t i = 0; i < items.size(); ++i, ++place) {
        if (place == type.Length(into)) type.Resize(into, place + 1);
        _lastFaultAt.reset();
        ReadValue(type.Element(), type.At(into, place), items[i], where + "[" + std::to_string(i) + "]");
        if (type.IsFixed || _lastFaultAt != items[i].At) continue;
        type.Resize(into, place--);  // nobody has to expect a gap; the next one takes its place
        _leftOut.insert(items[i].At);
    }
    _lastFaultAt.reset();
}

void ContentReader::ReadMap(const ValueType& type, void* into, JsonValue value, const std::string& where) {
    type.Clear(into);
    if (value.Kind() != JsonKind::ObjectBegin || type.Key().Kind != ValueKind::Text)
        return Expected(value, where, "an object whose keys are texts");
    struct Entry {
        ContentReader& Reader;
        const ValueType& Element;
        const JsonMember& Member;
        std::string Where;
    };
    for (const JsonMember& member : ReadMembers(value)) {
        Entry entry{*this, type.Element(), member, where + "[" + member.Key + "]"};
        type.Put(into, &entry, [](void* context, void* key, void* item) {
            const Entry& entry = *static_cast<Entry*>(context);
            *static_cast<std::string*>(key) = entry.Member.Key;
            entry.Reader.ReadValue(entry.Element, item, entry.Member.Value, entry.Where);
        });
    }
}

void ContentReader::ReadOwned(const ValueType& type, void* into, JsonValue value, const std::string& where) {
    if (value.Kind() == JsonKind::Null) return type.Clear(into);
    if (value.Kind() != JsonKind::ObjectBegin) return Expected(value, where, "an object");
    const std::vector<JsonMember> members = MembersOf(value);
    const JsonMember* named = FindMember(members, "type");
    const Type* actual = named ? Type::Find(TextOf(named)) : type.Declared;
    void* made = actual ? type.Make(into, *actual) : nullptr;
    if (!made) return Fault(value, where + ": unknown or unfitting type " + QuotedType(named ? TextOf(named) : actual->ShortName()));
    ReadFields(*actual, made, value, where);
}

void ContentReader::ReadOwn(const ValueType& type, void* into, JsonValue value, const std::string& where) {
    JsonTokens tokens{{_tokens.begin() + value.At, _tokens.begin() + value.After()}, _tokens.Letters};
    for (JsonToken& token : tokens)
        if (token.End >= value.At) token.End -= value.At;
    try {
        JsonReader reader(std::move(tokens));
        type.Read(reader, into);
    } catch (const std::exception& error) {
        Fault(value, where + ": " + error.what());
    }
}

}  // namespace Engine
