#include "engine/content/ContentReader.h"

#include <charconv>
#include <cstring>
#include <limits>
#include <numeric>

#include "engine/content/Assets.h"
#include "engine/content/Content.h"
#include "engine/content/InvalidItemsError.h"
#include "engine/content/RectForm.h"
#include "engine/core/Error.h"
#include "engine/core/Math.h"
#include "engine/json/JsonReader.h"
#include "engine/physics/Layers.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneInternals.h"

namespace Engine {

bool ReadFloats(JsonValue value, float* destination, int count) {
    const std::vector<JsonValue> items = ItemsOf(value);
    if (items.size() != static_cast<std::size_t>(count)) return false;
    for (const JsonValue& item : items)
        if (!item.IsNumber()) return false;
    for (const JsonValue& item : items) *destination++ = static_cast<float>(item.Number());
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
    if (_tokens.back().Kind == JsonKind::SyntaxError) {
        ReportError({&_tokens, static_cast<std::uint32_t>(_tokens.size() - 1)}, std::string(_tokens.back().Text));
    } else if (!IsUsable()) {
        ReportError(Root(), "an object is expected");
    }
}

void ContentReader::ReportError(JsonValue at, std::string message) {
    _lastErrorIndex = at.Index;
    const std::uint32_t line = at.Token().Line;
    const bool isSyntaxError =
        at.Token().Kind == JsonKind::SyntaxError;  // listed first, because references to everything after it fail too
    _errors.emplace(isSyntaxError ? 0 : line, _file + ":" + std::to_string(line) + ": " + std::move(message));
}
void ContentReader::ReportExpected(JsonValue value, const std::string& fieldPath, std::string_view expected) {
    ReportError(value, fieldPath + ": " + std::string(expected) + " is expected");
}

std::string ContentReader::QuotedType(std::string_view name) {
    const std::string quoted = "'" + std::string(name) + "'";
    if (Type::Find(name)) return quoted;
    std::string fullNames;
    for (const Type* type : Type::All()) {
        if (type->ShortName() != name) continue;
        if (!fullNames.empty()) fullNames += ", ";
        fullNames += type->Name();
    }
    return fullNames.empty() ? quoted : quoted + " (write one of " + fullNames + ")";
}

std::vector<JsonMember> ContentReader::ReadMembers(JsonValue object) {
    if (object.Kind() != JsonKind::ObjectBegin) ReportError(object, "an object is expected");
    std::vector<JsonMember> members = MembersOf(object);
    for (const JsonMember& member : members)
        if (FindMember(members, member.Key) != &member) ReportError(member.Value, "'" + member.Key + "' stands here twice");
    return members;
}
std::vector<JsonValue> ContentReader::ReadItems(const JsonMember& list) {
    if (list.Value.Kind() != JsonKind::ArrayBegin) ReportExpected(list.Value, list.Key, "a list");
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
    SceneObject& root = MakeEmptyOrCopy(Root());
    root.SetName(std::move(name));
    return root;
}

void ContentReader::ReadTemplate(SceneObject& root) {
    _roots = {&root};
    if (IsUsable()) ReadObject(root, Root(), false);
    ReadPendingFields();
}

void ContentReader::ReadScene(std::vector<SceneObject*>& roots) {
    _isScene = true;
    if (TypeName() != "Scene") ReportError(Root(), "a scene begins with \"type\": \"Scene\"");
    const std::vector<JsonMember> members = MembersOf(Root());
    for (const JsonMember& member : members) {
        if (member.Key == "type") continue;
        if (member.Key != "objects") {
            ReportError(member.Value, "Scene: there is no field '" + member.Key + "'");
            continue;
        }
        for (const JsonValue& object : ReadItems(member)) _roots.push_back(&MakeObject(object, nullptr));
    }
    roots = _roots;
    ReadPendingFields();
}

void ContentReader::ReadPendingFields() {
    for (const auto& [target, fields] : _pendingFields) {
        const std::vector<JsonMember> members = MembersOf(fields);
        const JsonMember* enabled = FindMember(members, "enabled");
        if (enabled && enabled->Value.Kind() == JsonKind::Bool)
            SceneInternals::SetEnabledFlag(*target, enabled->Value.Token().Flag);
        else if (enabled)
            ReportExpected(enabled->Value, "enabled", "true or false");

        const Type& type = target->GetType();
        ReadFields(type, dynamic_cast<void*>(target), fields, std::string(type.ShortName()));
    }
}

// ---- Objects and components

SceneObject& ContentReader::MakeEmptyOrCopy(JsonValue object) {
    const std::vector<JsonMember> members = MembersOf(object);
    const JsonMember* from = FindMember(members, "from");
    if (from) {
        std::string_view path = TextOf(from);
        if (path.starts_with('@')) path.remove_prefix(1);
        if (Assets::IsBeingRead(path))  // a copy of a half-read template would be incomplete
            ReportError(from->Value, "'" + std::string(path) + "' needs this object and cannot be copied into it");
        else if (auto* original = Cast<SceneObject>(Assets::LoadReferenced(path)))
            return CopyWithoutHooks(*original, OriginOfObjects());
        else
            ReportError(from->Value, "there is no template '" + std::string(path) + "'");
    }
    SceneObject& bare = SceneInternals::MakeWithoutHooks("", OriginOfObjects(), FindMember(members, "rect") != nullptr);
    if (from) _incomplete.push_back(&bare);
    return bare;
}

SceneObject& ContentReader::MakeObject(JsonValue object, SceneObject* parent) {
    SceneObject& made = MakeEmptyOrCopy(object);
    if (parent) SceneInternals::AttachWithoutHooks(made.GetTransform(), &parent->GetTransform());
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
            ReportError(value, "an object's name is a text without '/', '#' and ':'");
    } else if (key == "active") {
        if (value.Kind() != JsonKind::Bool) return ReportExpected(value, "active", "true or false");
        SceneInternals::SetActiveFlag(object, value.Token().Flag);
    } else if (key == "layer") {
        const int layer = value.Kind() == JsonKind::Integer ? static_cast<int>(value.Token().Integer) : Layers::Find(TextOf(&member));
        if (layer < 0 || layer > 31) return ReportExpected(value, "layer", "the name or number of a layer");
        object.SetLayer(layer);
    } else if (key == "tag") {
        if (value.Kind() != JsonKind::Text) return ReportExpected(value, "tag", "a text");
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
        ReportError(value, "an object has no key '" + key + "'");
    }
}

void ContentReader::ReadPose(SceneObject& object, const JsonMember& member) {
    const auto& [key, value] = member;
    Transform& transform = object.GetTransform();
    if (key == "rect") {
        auto* rectangle = Cast<RectTransform>(&transform);
        if (!rectangle) return ReportError(value, "'" + object.Name() + "' is a copy of an object without \"rect\"");
        if (!ReadRect(*rectangle, value)) ReportExpected(value, "rect", "\"fill\" or anchors, pivot, position and size");
    } else if (key == "rotation") {
        Quat rotation{1, 0, 0, 0};
        ReadRotation(&rotation, value, "rotation");
        transform.SetLocalRotation(rotation);
    } else {
        Vec3 vector(1);
        if (key == "scale" && value.IsNumber())
            vector = Vec3(static_cast<float>(value.Number()));
        else if (!ReadFloats(value, &vector.x, 3))
            return ReportExpected(value, key, "a list of 3 numbers");
        if (key == "scale")
            transform.SetLocalScale(vector);
        else
            transform.SetLocalPosition(vector);
    }
}

void ContentReader::ReadComponent(SceneObject& object, JsonValue component) {
    const std::vector<JsonMember> members = MembersOf(component);
    const std::string_view name = TextOf(FindMember(members, "type"));
    if (name.empty()) return ReportError(component, "a component needs a \"type\"");
    const Type* type = Type::Find(name);
    if (!type) {
        const std::string quoted = QuotedType(name);
        const bool isAmbiguous = quoted.ends_with(')');  // several classes have this short name
        return ReportError(component, isAmbiguous
                                          ? "unclear component type " + quoted
                                          : "no class " + quoted + " is registered; each module's RegisterTypes.cpp lists its classes");
    }
    if (!type->Is(TypeOf<Component>()))
        return ReportError(component, QuotedType(name) + " is not a component: its Describe names no such Base");
    if (!type->Data().Create)
        return ReportError(component, QuotedType(name) + " cannot be created: it is abstract or has no default constructor");
    try {
        _pendingFields.push_back({&SceneInternals::AddWithoutHooks(object, *type, OriginOfObjects()), component});
    } catch (const std::exception& error) {
        ReportError(component, std::string(name) + ": " + error.what());
    }
}

// The key "path" changes an object of the copied tree, "path:Type" the fields of one of its components.
void ContentReader::ReadChanges(SceneObject& object, JsonValue changes) {
    for (const JsonMember& change : ReadMembers(changes)) {
        std::string_view path = change.Key, typeName;
        if (const std::size_t colon = path.find(':'); colon != path.npos) {
            typeName = path.substr(colon + 1);
            path = path.substr(0, colon);
        }
        SceneObject* target = FindByPath(&object, path, change.Value, "change");
        if (!target) continue;
        if (typeName.empty()) {
            ReadObject(*target, change.Value, true);
            continue;
        }
        const Type* type = Type::Find(typeName);
        Component* component = type ? target->Get(*type) : nullptr;
        if (!component) {
            if (!IsIncomplete(target))
                ReportError(change.Value, "change: '" + target->Name() + "' has no component " + QuotedType(typeName));
            continue;
        }
        _pendingFields.push_back({component, change.Value});
    }
}

SceneObject* ContentReader::FindByPath(SceneObject* base, std::string_view path, JsonValue at, const std::string& fieldPath) {
    SceneObject* object = base;
    while (!path.empty()) {
        const std::string_view name = path.substr(0, path.find('/'));
        path = name.size() == path.size() ? std::string_view() : path.substr(name.size() + 1);
        SceneObject* found = nullptr;
        int matchCount = 0;
        const auto compareName = [&](SceneObject& child) {
            if (child.Name() != name) return;
            if (!found) found = &child;
            ++matchCount;
        };
        if (object)
            for (Transform& child : object->GetTransform().Children()) compareName(child.GetSceneObject());
        else
            for (SceneObject* root : _roots) compareName(*root);
        if (!found) {
            if (!IsIncomplete(object))
                ReportError(at, fieldPath + ": no object '" + std::string(name) + "' below '" +
                                    (object ? object->Name() : std::string("the scene")) + "'");
            return nullptr;
        }
        if (matchCount > 1) {
            ReportError(at, fieldPath + ": " + std::to_string(matchCount) + " siblings have the name '" + std::string(name) + "'");
            _lastErrorIndex.reset();  // the value can be used: it refers to the first of them
        }
        object = found;
    }
    return object;
}

// ---- Fields

namespace {

std::size_t EditDistance(std::string_view from, std::string_view to) {
    std::vector<std::size_t> row(to.size() + 1);
    std::iota(row.begin(), row.end(), 0);
    for (std::size_t i = 0; i < from.size(); ++i) {
        std::size_t diagonal = row[0];
        row[0] = i + 1;
        for (std::size_t j = 0; j < to.size(); ++j) {
            const std::size_t replaced = diagonal + (from[i] != to[j]);
            diagonal = row[j + 1];
            row[j + 1] = std::min({row[j + 1] + 1, row[j] + 1, replaced});
        }
    }
    return row.back();
}

// Suggests the field with the most similar name, if it is similar enough to be meant.
std::string SuggestField(const Layout& layout, std::string_view misspelt) {
    std::string_view nearest;
    std::size_t minDistance = 1 + misspelt.size() / 4;
    for (const LayoutEntry<Field>& field : layout.Fields) {
        const std::size_t distance = EditDistance(misspelt, field.Info->Name);
        const bool isNearest = nearest.empty() ? distance <= minDistance : distance < minDistance;
        if (!isNearest) continue;
        nearest = field.Info->Name;
        minDistance = distance;
    }
    return nearest.empty() ? "" : "; meant is perhaps '" + std::string(nearest) + "'";
}

}  // namespace

void ContentReader::ReadFields(const Type& type, void* object, JsonValue members, const std::string& fieldPath) {
    const Layout& layout = type.LayoutOf(object);
    for (const JsonMember& member : ReadMembers(members)) {
        if (const LayoutEntry<Field>* field = layout.FindField(member.Key))
            ReadValue(field->Info->Value(), field->AddressIn(object), member.Value, fieldPath + "." + member.Key);
        else if (member.Key != "type" && !(member.Key == "enabled" && type.Is(TypeOf<Component>())))
            ReportError(member.Value, fieldPath + ": there is no field '" + member.Key + "'" + SuggestField(layout, member.Key));
    }
    RunAfterFill(layout, object, members, fieldPath);
}

void ContentReader::RunAfterFill(const Layout& layout, void* object, JsonValue at, const std::string& fieldPath) {
    for (const auto& [afterFill, offset] : layout.AfterFill) {
        try {
            afterFill(static_cast<char*>(object) + offset);
        } catch (const InvalidItemsError& errors) {
            ReportItemErrors(errors, at, fieldPath + "." + errors.Field());
        } catch (const std::exception& error) {
            ReportError(at, fieldPath + ": " + error.what());
        }
    }
}

void ContentReader::ReportItemErrors(const InvalidItemsError& errors, JsonValue at, const std::string& fieldPath) {
    const std::vector<JsonMember> members = MembersOf(at);
    const JsonMember* field = FindMember(members, errors.Field());
    std::vector<JsonMember> items;  // indexed like InvalidItemsError::Item, so without those that could not be read
    if (field) {
        items = MembersOf(field->Value);
        const std::vector<JsonValue> list = ItemsOf(field->Value);
        for (std::size_t i = 0; i < list.size(); ++i) items.push_back({std::to_string(i), list[i]});
        std::erase_if(items, [&](const JsonMember& item) { return _removedItems.contains(item.Value.Index); });
    }
    for (const InvalidItemsError::Item& item : errors.Items())
        if (item.Index < items.size())
            ReportError(items[item.Index].Value, fieldPath + "[" + items[item.Index].Key + "]: " + item.Text);
        else
            ReportError(field ? field->Value : at, fieldPath + ": " + item.Text);
}

// A record is written as an object, or as the list of its members in order.
void ContentReader::ReadRecord(const Type& type, void* object, JsonValue value, const std::string& fieldPath) {
    const Layout& layout = type.LayoutOf(object);
    if (const auto& whole = type.Data().StoredAs) {
        ReadValue(whole->Value(), whole->Address(object), value, fieldPath);
        return RunAfterFill(layout, object, value, fieldPath);
    }
    if (value.Kind() == JsonKind::ObjectBegin) return ReadFields(type, object, value, fieldPath);
    if (value.Kind() != JsonKind::ArrayBegin) return ReportExpected(value, fieldPath, "an object or the list of its members");
    const std::vector<JsonValue> items = ItemsOf(value);
    if (items.size() > layout.Fields.size())
        return ReportExpected(value, fieldPath, "a list of at most " + std::to_string(layout.Fields.size()) + " members");
    for (std::size_t i = 0; i < items.size(); ++i) {
        const LayoutEntry<Field>& field = layout.Fields[i];
        ReadValue(field.Info->Value(), field.AddressIn(object), items[i], fieldPath + "." + std::string(field.Info->Name));
    }
    RunAfterFill(layout, object, value, fieldPath);
}

void ContentReader::ReadValue(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath) {
    switch (type.Kind) {
        case ValueKind::Bool:
            if (value.Kind() != JsonKind::Bool) return ReportExpected(value, fieldPath, "true or false");
            *static_cast<bool*>(destination) = value.Token().Flag;
            return;
        case ValueKind::Integer:
            return ReadInteger(type, destination, value, fieldPath);
        case ValueKind::Real:
            if (!value.IsNumber()) return ReportExpected(value, fieldPath, "a number");
            if (type.Size == sizeof(float))
                *static_cast<float*>(destination) = static_cast<float>(value.Number());
            else
                *static_cast<double*>(destination) = value.Number();
            return;
        case ValueKind::Text:
            if (value.Kind() != JsonKind::Text) return ReportExpected(value, fieldPath, "a text");
            *static_cast<std::string*>(destination) = value.Token().Text;
            return;
        case ValueKind::Enumeration:
            return ReadEnumeration(type, destination, value, fieldPath);
        case ValueKind::Floats:
            if (type.IsColor && value.Kind() == JsonKind::Text) return ReadColor(destination, value, fieldPath);
            if (type.IsColor && ReadFloats(value, static_cast<float*>(destination), 3))
                static_cast<float*>(destination)[3] = 1;
            else if (!ReadFloats(value, static_cast<float*>(destination), type.Count))
                ReportExpected(value, fieldPath, "a list of " + std::to_string(type.Count) + " numbers");
            return;
        case ValueKind::Rotation:
            return ReadRotation(destination, value, fieldPath);
        case ValueKind::Record:
            return ReadRecord(*type.DeclaredType, destination, value, fieldPath);
        case ValueKind::Reference:
            return ReadReference(type, destination, value, fieldPath);
        case ValueKind::List:
            return ReadList(type, destination, value, fieldPath);
        case ValueKind::Map:
            return ReadMap(type, destination, value, fieldPath);
        case ValueKind::Optional:
            if (value.Kind() == JsonKind::Null) return type.Clear(destination);
            return ReadValue(type.Element(), type.EnsureContainedValue(destination), value, fieldPath);
        case ValueKind::Owned:
            return ReadOwned(type, destination, value, fieldPath);
        case ValueKind::CustomJson:
            return ReadCustomJson(type, destination, value, fieldPath);
    }
}

void ContentReader::ReadInteger(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath) {
    if (value.Kind() != JsonKind::Integer) return ReportExpected(value, fieldPath, "a whole number");
    const std::int64_t number = value.Token().Integer;
    const int valueBits = type.Size * 8 - (type.IsSigned ? 1 : 0);
    const std::int64_t max = valueBits < 63 ? (std::int64_t(1) << valueBits) - 1 : std::numeric_limits<std::int64_t>::max();
    const std::int64_t min = type.IsSigned ? -max - 1 : 0;
    if (number < min || number > max) return ReportExpected(value, fieldPath, "a whole number that fits");
    std::memcpy(destination, &number, type.Size);
}

void ContentReader::ReadEnumeration(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath) {
    for (const EnumName& name : type.Names()) {
        const bool isSameName = value.Kind() == JsonKind::Text && name.Name == value.Token().Text;
        const bool isSameNumber = value.Kind() == JsonKind::Integer && name.Value == value.Token().Integer;
        if (!isSameName && !isSameNumber) continue;
        std::memcpy(destination, &name.Value, type.Size);
        return;
    }
    std::string names;
    for (const EnumName& name : type.Names()) names += (names.empty() ? "" : ", ") + std::string(name.Name);
    ReportExpected(value, fieldPath, "one of " + names);
}

// "#RRGGBB" or "#RRGGBBAA", with or without the sign.
void ContentReader::ReadColor(void* destination, JsonValue value, const std::string& fieldPath) {
    std::string_view text = value.Token().Text;
    if (text.starts_with('#')) text.remove_prefix(1);
    std::uint32_t packed = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), packed, 16);
    if (error != std::errc() || end != text.data() + text.size() || (text.size() != 6 && text.size() != 8))
        return ReportExpected(value, fieldPath, "a colour such as \"#FFC933\"");
    if (text.size() == 6) packed = packed << 8 | 0xff;
    const auto channel = [&](int shift) { return static_cast<float>(packed >> shift & 0xff) / 255; };
    *static_cast<Color*>(destination) = {channel(24), channel(16), channel(8), channel(0)};
}

void ContentReader::ReadRotation(void* destination, JsonValue value, const std::string& fieldPath) {
    Vec3 degrees(0);
    Vec4 parts(0);
    if (ReadFloats(value, &degrees.x, 3))
        *static_cast<Quat*>(destination) = Math::FromEuler(degrees);
    else if (ReadFloats(value, &parts.x, 4))
        *static_cast<Quat*>(destination) = glm::normalize(Quat(parts.w, parts.x, parts.y, parts.z));
    else
        ReportExpected(value, fieldPath, "a list of 3 angles or 4 numbers");
}

// A reference is "[@file][#path][:Type]". Without ":Type", the first component that fits the field is used.
void ContentReader::ReadReference(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath) {
    if (value.Kind() == JsonKind::Null) {
        type.SetTarget(destination, nullptr);
        return;
    }
    std::string_view text = value.Kind() == JsonKind::Text ? std::string_view(value.Token().Text) : std::string_view();
    if (!text.starts_with('@') && !text.starts_with('#'))
        return ReportExpected(value, fieldPath, "a reference such as \"@Weapons/PistolBullet\" or \"#Body/Muzzle\"");
    std::string_view typeName;
    if (const std::size_t colon = text.rfind(':'); colon != text.npos) {
        typeName = text.substr(colon + 1);
        text = text.substr(0, colon);
    }
    Object* target = FindTarget(text, value, fieldPath);
    if (!target) return;

    const Type* componentType = typeName.empty() ? nullptr : Type::Find(typeName);
    if (!typeName.empty() && !componentType) return ReportError(value, fieldPath + ": unknown component type " + QuotedType(typeName));
    if (!componentType && type.SetTarget(destination, target)) return;
    auto* object = Cast<SceneObject>(target);
    if (!object)
        return ReportError(value,
                           fieldPath + ": '" + target->Name() + "' (" + std::string(target->GetType().ShortName()) + ") does not fit");
    for (Component* component : object->Components())
        if ((!componentType || component->GetType().Is(*componentType)) && type.SetTarget(destination, component)) return;
    if (!IsIncomplete(object)) ReportError(value, fieldPath + ": '" + object->Name() + "' has no fitting component");
}

// Finds what "[@file][#path]" refers to. If there is no such object, reports an error and returns null.
Object* ContentReader::FindTarget(std::string_view reference, JsonValue at, const std::string& fieldPath) {
    const std::size_t hash = reference.find('#');
    const bool hasPath = hash != reference.npos;
    const std::string_view path = hasPath ? reference.substr(hash + 1) : std::string_view();

    if (reference.starts_with('@')) {
        const std::string_view file = reference.substr(1, hasPath ? hash - 1 : reference.npos);
        Object* loaded = Assets::LoadReferenced(file);
        if (!loaded) ReportError(at, fieldPath + ": there is no content '" + std::string(file) + "'");
        if (!loaded || !hasPath) return loaded;
        auto* root = Cast<SceneObject>(loaded);
        if (root) return FindByPath(root, path, at, fieldPath);
        ReportError(at, fieldPath + ": '" + loaded->Name() + "' has no objects below it");
        return nullptr;
    }

    if (_isScene && !path.empty()) return FindByPath(nullptr, path, at, fieldPath);
    if (!_isScene && !_roots.empty()) return FindByPath(_roots.front(), path, at, fieldPath);
    ReportExpected(at, fieldPath, _isScene ? "the name of a root object" : "a reference into another file");
    return nullptr;
}

void ContentReader::ReadList(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath) {
    if (value.Kind() != JsonKind::ArrayBegin) return ReportExpected(value, fieldPath, "a list");
    const std::vector<JsonValue> items = ItemsOf(value);
    if (type.IsFixed && items.size() > type.Length(destination))
        return ReportExpected(value, fieldPath, "a list of at most " + std::to_string(type.Length(destination)) + " items");
    if (!type.IsFixed) type.Resize(destination, items.size());
    std::size_t count = 0;  // of the items that could be read
    for (std::size_t i = 0; i < items.size(); ++i) {
        if (count == type.Length(destination)) type.Resize(destination, count + 1);
        _lastErrorIndex.reset();
        ReadValue(type.Element(), type.At(destination, count), items[i], fieldPath + "[" + std::to_string(i) + "]");
        const bool isReadable = _lastErrorIndex != items[i].Index;
        if (type.IsFixed || isReadable) {
            ++count;
        } else {
            type.Resize(destination, count);
            _removedItems.insert(items[i].Index);
        }
    }
    _lastErrorIndex.reset();
}

void ContentReader::ReadMap(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath) {
    type.Clear(destination);
    if (value.Kind() != JsonKind::ObjectBegin || type.Key().Kind != ValueKind::Text)
        return ReportExpected(value, fieldPath, "an object whose keys are texts");
    for (const JsonMember& member : ReadMembers(value))
        type.AddEntry(destination, [&](void* key, void* item) {
            *static_cast<std::string*>(key) = member.Key;
            ReadValue(type.Element(), item, member.Value, fieldPath + "[" + member.Key + "]");
        });
}

void ContentReader::ReadOwned(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath) {
    if (value.Kind() == JsonKind::Null) return type.Clear(destination);
    if (value.Kind() != JsonKind::ObjectBegin) return ReportExpected(value, fieldPath, "an object");
    const std::vector<JsonMember> members = MembersOf(value);
    const JsonMember* typeName = FindMember(members, "type");
    const Type* actual = typeName ? Type::Find(TextOf(typeName)) : type.DeclaredType;
    void* made = actual ? type.MakeOwnedObject(destination, *actual) : nullptr;
    if (!made)
        return ReportError(value,
                           fieldPath + ": unknown or unfitting type " + QuotedType(typeName ? TextOf(typeName) : actual->ShortName()));
    ReadFields(*actual, made, value, fieldPath);
}

void ContentReader::ReadCustomJson(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath) {
    JsonTokens tokens{{_tokens.begin() + value.Index, _tokens.begin() + value.IndexAfter()}, _tokens.Buffer};
    for (JsonToken& token : tokens)
        if (token.EndIndex >= value.Index) token.EndIndex -= value.Index;
    try {
        JsonReader reader(std::move(tokens));
        type.Read(reader, destination);
    } catch (const std::exception& error) {
        ReportError(value, fieldPath + ": " + error.what());
    }
}

}  // namespace Engine
