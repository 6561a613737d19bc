#include "engine/content/ContentReader.h"

#include <charconv>
#include <numeric>

#include "engine/content/Assets.h"
#include "engine/content/Content.h"
#include "engine/content/InvalidItemsError.h"
#include "engine/content/RectForm.h"
#include "engine/core/Error.h"
#include "engine/core/Math.h"
#include "engine/json/JsonInput.h"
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
    for (std::size_t i = 0; i < items.size(); ++i) destination[i] = static_cast<float>(items[i].Number());
    return true;
}

namespace {

const JsonMember* FindMember(const std::vector<JsonMember>& members, std::string_view key) {
    for (const JsonMember& member : members)
        if (member.Key == key) return &member;
    return nullptr;
}

std::string_view TextOf(const JsonMember* member) {
    if (!member || member->Value.Kind() != JsonKind::Text) return {};
    return member->Value.Token().Text;
}

// Splits a text at the separator at this position. If the position is npos, the second part is empty.
std::pair<std::string_view, std::string_view> SplitAt(std::string_view text, std::size_t position) {
    if (position == text.npos) return {text, {}};
    return {text.substr(0, position), text.substr(position + 1)};
}

}  // namespace

// ---- Files

ContentReader::ContentReader(std::string file, std::string_view text) : _file(std::move(file)), _tokens(ScanJson(text)) {
    const JsonValue lastValue{&_tokens, static_cast<std::uint32_t>(_tokens.size() - 1)};
    if (lastValue.Kind() == JsonKind::SyntaxError)
        ReportError(lastValue, std::string(lastValue.Token().Text));
    else if (!HasRootObject())
        ReportError(Root(), "an object is expected");
}

void ContentReader::ReportError(JsonValue location, std::string message) {
    _lastErrorTokenIndex = location.Index;
    const std::uint32_t line = location.Token().Line;
    const bool isSyntaxError = location.Token().Kind == JsonKind::SyntaxError;
    const std::uint32_t sortKey = isSyntaxError ? 0 : line;  // a syntax error comes first
    _errors.emplace(sortKey, _file + ":" + std::to_string(line) + ": " + std::move(message));
}
void ContentReader::ReportExpected(JsonValue value, const std::string& fieldPath, std::string_view expected) {
    ReportError(value, fieldPath + ": " + std::string(expected) + " is expected");
}

// Returns the full names of all classes with this short name, such as "Left.Twin, Right.Twin".
static std::string FullTypeNames(std::string_view shortName) {
    std::string fullNames;
    for (const Type* type : Type::All()) {
        if (type->ShortName() != shortName) continue;
        if (!fullNames.empty()) fullNames += ", ";
        fullNames += type->Name();
    }
    return fullNames;
}

std::string ContentReader::QuotedType(std::string_view name) {
    const std::string quoted = "'" + std::string(name) + "'";
    if (Type::Find(name)) return quoted;
    const std::string fullNames = FullTypeNames(name);
    return fullNames.empty() ? quoted : quoted + " (write one of " + fullNames + ")";
}

std::vector<JsonMember> ContentReader::ReadMembers(JsonValue object) {
    if (object.Kind() != JsonKind::ObjectBegin) ReportError(object, "an object is expected");
    std::vector<JsonMember> members = MembersOf(object);
    for (const JsonMember& member : members) {
        const bool isFirstWithKey = FindMember(members, member.Key) == &member;
        if (!isFirstWithKey) ReportError(member.Value, "'" + member.Key + "' appears twice");
    }
    return members;
}
std::vector<JsonValue> ContentReader::ReadItems(const JsonMember& list) {
    if (list.Value.Kind() != JsonKind::ArrayBegin) ReportExpected(list.Value, list.Key, "a list");
    return ItemsOf(list.Value);
}

std::string_view ContentReader::TypeName() const {
    if (!HasRootObject()) return {};
    const std::vector<JsonMember> members = MembersOf(Root());
    const bool hasType = !members.empty() && members.front().Key == "type";
    return hasType ? TextOf(&members.front()) : std::string_view();
}

void ContentReader::ReadAsset(Object& asset) {
    const Type& type = asset.GetType();
    ReadFields(type, dynamic_cast<void*>(&asset), Root(), std::string(type.ShortName()));
}

SceneObject& ContentReader::MakeRoot(std::string name) {
    SceneObject& root = MakeEmptyOrCopy(Root());
    root.SetName(std::move(name));
    return root;
}

void ContentReader::ReadTemplate(SceneObject& root) {
    _roots = {&root};
    if (HasRootObject()) ReadObject(root, Root(), ObjectState::New);
    ReadPendingFields();
}

const std::vector<SceneObject*>& ContentReader::ReadScene() {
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

    // Now all objects exist, and the fields of the components can refer to them.
    ReadPendingFields();
    return _roots;
}

void ContentReader::ReadPendingFields() {
    for (const auto& [component, fields] : _pendingFields) {
        const std::vector<JsonMember> members = MembersOf(fields);
        const JsonMember* enabled = FindMember(members, "enabled");
        if (enabled && enabled->Value.Kind() == JsonKind::Bool)
            SceneInternals::SetEnabledFlag(*component, enabled->Value.Token().Bool);
        else if (enabled)
            ReportExpected(enabled->Value, "enabled", "true or false");

        // ReadFields() needs the address of the whole object, not of its base class Component.
        const Type& type = component->GetType();
        void* wholeObject = dynamic_cast<void*>(component);
        ReadFields(type, wholeObject, fields, std::string(type.ShortName()));
    }
}

// ---- Objects and components

// Returns the root of the template that "from" names. Reports an error and returns null if the template cannot be copied.
SceneObject* ContentReader::FindTemplate(const JsonMember& templateReference) {
    // The reference is a path such as "@Windows/Parts/Frame".
    std::string_view path = TextOf(&templateReference);
    if (path.starts_with('@')) path.remove_prefix(1);

    // Refuse a template that is still being read, which would be copied incompletely.
    if (Assets::IsBeingRead(path)) {
        ReportError(templateReference.Value, "'" + std::string(path) + "' depends on this object and cannot be copied into it");
        return nullptr;
    }

    auto* root = Cast<SceneObject>(Assets::GetOrLoad(path));
    if (!root) ReportError(templateReference.Value, "there is no template '" + std::string(path) + "'");
    return root;
}

SceneObject& ContentReader::MakeEmptyOrCopy(JsonValue object) {
    // If the object has a "from", copy the template that it names.
    const std::vector<JsonMember> members = MembersOf(object);
    const JsonMember* templateReference = FindMember(members, "from");
    SceneObject* original = templateReference ? FindTemplate(*templateReference) : nullptr;
    if (original) return CopyWithoutHooks(*original, OriginOfNewObjects());

    // Otherwise, create an empty object. Objects of the user interface have a "rect" and need a RectTransform.
    const bool needsRectTransform = FindMember(members, "rect") != nullptr;
    SceneObject& emptyObject = SceneInternals::MakeWithoutHooks("", OriginOfNewObjects(), needsRectTransform);

    // FindTemplate() has reported the missing template. Do not report its children as missing, too.
    if (templateReference) _objectsWithMissingTemplate.push_back(&emptyObject);
    return emptyObject;
}

SceneObject& ContentReader::MakeObject(JsonValue value, SceneObject* parent) {
    SceneObject& object = MakeEmptyOrCopy(value);
    if (parent) SceneInternals::AttachWithoutHooks(object.GetTransform(), &parent->GetTransform());
    ReadObject(object, value, ObjectState::New);
    return object;
}

void ContentReader::ReadObject(SceneObject& object, JsonValue members, ObjectState state) {
    for (const JsonMember& member : ReadMembers(members)) ReadKey(object, member, state);
}

void ContentReader::ReadKey(SceneObject& object, const JsonMember& member, ObjectState state) {
    const auto& [key, value] = member;
    if (key == "name") {
        ReadName(object, member);
    } else if (key == "active") {
        ReadActive(object, value);
    } else if (key == "layer") {
        ReadLayer(object, member);
    } else if (key == "tag") {
        ReadTag(object, value);
    } else if (key == "components") {
        for (const JsonValue& component : ReadItems(member)) ReadComponent(object, component);
    } else if (key == "children") {
        for (const JsonValue& child : ReadItems(member)) MakeObject(child, &object);
    } else if (key == "change") {
        ReadChanges(object, value);
    } else if (key == "position" || key == "rotation" || key == "scale" || key == "rect") {
        ReadTransform(object, member);
    } else {
        const bool isAlreadyRead = key == "from" && state == ObjectState::New;  // by MakeEmptyOrCopy()
        if (!isAlreadyRead) ReportError(value, "an object has no key '" + key + "'");
    }
}

void ContentReader::ReadName(SceneObject& object, const JsonMember& member) {
    object.SetName(std::string(TextOf(&member)));
    if (object.Name().empty() || object.Name().find_first_of("/#:") != std::string::npos)
        ReportError(member.Value, "an object's name is a text without '/', '#' and ':'");
}

void ContentReader::ReadActive(SceneObject& object, JsonValue value) {
    if (value.Kind() == JsonKind::Bool)
        SceneInternals::SetActiveFlag(object, value.Token().Bool);
    else
        ReportExpected(value, "active", "true or false");
}

void ContentReader::ReadTag(SceneObject& object, JsonValue value) {
    if (value.Kind() == JsonKind::Text)
        object.SetTag(std::string(value.Token().Text));
    else
        ReportExpected(value, "tag", "a text");
}

void ContentReader::ReadLayer(SceneObject& object, const JsonMember& member) {
    const JsonValue& value = member.Value;
    const bool isNumber = value.Kind() == JsonKind::Integer;
    const int layer = isNumber ? static_cast<int>(value.Token().Integer) : Layers::Find(TextOf(&member));
    if (layer >= 0 && layer < Layers::Count)
        object.SetLayer(layer);
    else
        ReportExpected(value, "layer", "the name or number of a layer");
}

void ContentReader::ReadTransform(SceneObject& object, const JsonMember& member) {
    const auto& [key, value] = member;
    if (key == "rect") {
        ReadRectTransform(object, value);
    } else if (key == "rotation") {
        Quat rotation{1, 0, 0, 0};
        ReadRotation(&rotation, value, "rotation");
        object.GetTransform().SetLocalRotation(rotation);
    } else {
        ReadPositionOrScale(object.GetTransform(), member);
    }
}

void ContentReader::ReadRectTransform(SceneObject& object, JsonValue value) {
    auto* rectTransform = Cast<RectTransform>(&object.GetTransform());
    if (!rectTransform)
        ReportError(value, "'" + object.Name() + "' is a copy of an object without \"rect\"");
    else if (!ReadRect(*rectTransform, value))
        ReportExpected(value, "rect", "\"fill\" or anchors, pivot, position and size");
}

void ContentReader::ReadPositionOrScale(Transform& transform, const JsonMember& member) {
    const auto& [key, value] = member;

    // A single number scales all axes.
    if (key == "scale" && value.IsNumber()) {
        const Vec3 uniformScale(static_cast<float>(value.Number()));
        transform.SetLocalScale(uniformScale);
        return;
    }

    Vec3 vector(1);
    if (!ReadFloats(value, &vector.x, 3))
        ReportExpected(value, key, "a list of 3 numbers");
    else if (key == "scale")
        transform.SetLocalScale(vector);
    else
        transform.SetLocalPosition(vector);
}

// Returns an empty string if a component of this type can be created. `type` is null if no class has the name.
std::string ContentReader::FindComponentTypeError(std::string_view typeName, const Type* type) {
    if (typeName.empty()) return "a component needs a \"type\"";
    if (!type && !FullTypeNames(typeName).empty()) return "ambiguous component type " + QuotedType(typeName);
    if (!type) return "no class " + QuotedType(typeName) + " is registered; each module's RegisterTypes.cpp lists its classes";
    if (!type->Is(TypeOf<Component>())) return QuotedType(typeName) + " is not a component: its Describe names no such Base";
    if (!type->Data().Create) return QuotedType(typeName) + " cannot be created: it is abstract or has no default constructor";
    return {};
}

void ContentReader::ReadComponent(SceneObject& object, JsonValue value) {
    const std::vector<JsonMember> members = MembersOf(value);
    const std::string_view typeName = TextOf(FindMember(members, "type"));
    const Type* type = Type::Find(typeName);
    const std::string typeError = FindComponentTypeError(typeName, type);
    if (!typeError.empty()) {
        ReportError(value, typeError);
        return;
    }

    // Add the component now. Its fields are read after all objects have been created.
    try {
        Component& component = SceneInternals::AddWithoutHooks(object, *type, OriginOfNewObjects());
        _pendingFields.push_back({&component, value});
    } catch (const std::exception& exception) {
        ReportError(value, std::string(typeName) + ": " + exception.what());
    }
}

// Reads the value of "change", which changes parts of a copied tree. The key "Body/Lid" changes an object, "Body/Lid:Hitbox" a component.
void ContentReader::ReadChanges(SceneObject& object, JsonValue changes) {
    for (const JsonMember& change : ReadMembers(changes)) {
        const auto [path, typeName] = SplitAt(change.Key, change.Key.find(':'));
        SceneObject* target = FindByPath(&object, path, change.Value, "change");
        if (!target) continue;
        if (typeName.empty())
            ReadObject(*target, change.Value, ObjectState::Existing);
        else
            ChangeComponent(*target, typeName, change.Value);
    }
}

void ContentReader::ChangeComponent(SceneObject& object, std::string_view typeName, JsonValue fields) {
    const Type* type = Type::Find(typeName);
    Component* component = type ? object.Get(*type) : nullptr;
    if (component)
        _pendingFields.push_back({component, fields});
    else if (!IsTemplateMissing(&object))
        ReportError(fields, "change: '" + object.Name() + "' has no component " + QuotedType(typeName));
}

// Finds the object at a path such as "Body/Muzzle", which begins with a child of `base`, or with a root object if `base` is null. Returns
// null if there is no such object.
SceneObject* ContentReader::FindByPath(SceneObject* base, std::string_view path, JsonValue location, const std::string& fieldPath) {
    SceneObject* object = base;
    while (!path.empty()) {
        const auto [name, remainingPath] = SplitAt(path, path.find('/'));
        object = FindChild(object, name, location, fieldPath);
        if (!object) return nullptr;
        path = remainingPath;
    }
    return object;
}

SceneObject* ContentReader::FindChild(SceneObject* parent, std::string_view name, JsonValue location, const std::string& fieldPath) {
    const std::vector<SceneObject*> matches = FindChildren(parent, name);
    if (matches.empty()) {
        const std::string parentName = parent ? parent->Name() : "the scene";
        if (!IsTemplateMissing(parent))
            ReportError(location, fieldPath + ": no object '" + std::string(name) + "' below '" + parentName + "'");
        return nullptr;
    }
    if (matches.size() > 1) {
        ReportError(location, fieldPath + ": " + std::to_string(matches.size()) + " siblings have the name '" + std::string(name) + "'");
        _lastErrorTokenIndex.reset();  // the reference is still usable, so TryReadValue() returns true
    }
    return matches.front();
}

// Returns the children with this name. If `parent` is null, searches the root objects.
std::vector<SceneObject*> ContentReader::FindChildren(const SceneObject* parent, std::string_view name) const {
    std::vector<SceneObject*> matches;
    const auto addIfMatching = [&](SceneObject& candidate) {
        if (candidate.Name() == name) matches.push_back(&candidate);
    };
    if (parent) {
        for (Transform& child : parent->GetTransform().Children()) addIfMatching(child.GetSceneObject());
    } else {  // the path begins with a root object of the scene
        for (SceneObject* root : _roots) addIfMatching(*root);
    }
    return matches;
}

// ---- Fields

namespace {

// The Levenshtein distance: how many characters must be inserted, deleted or replaced to get from one text to the other.
std::size_t EditDistance(std::string_view from, std::string_view to) {
    // In each round, row[j] becomes the distance between the first i + 1 characters of `from` and the first j characters of `to`.
    std::vector<std::size_t> row(to.size() + 1);
    std::iota(row.begin(), row.end(), 0);
    for (std::size_t i = 0; i < from.size(); ++i) {
        std::size_t diagonal = row[0];
        row[0] = i + 1;
        for (std::size_t j = 0; j < to.size(); ++j) {
            const std::size_t afterReplacing = diagonal + (from[i] != to[j]);
            const std::size_t afterDeleting = row[j + 1] + 1;
            const std::size_t afterInserting = row[j] + 1;
            diagonal = row[j + 1];
            row[j + 1] = std::min({afterReplacing, afterDeleting, afterInserting});
        }
    }
    return row.back();
}

// Returns "; did you mean '_Speed'?" with the most similar field name, or "" if no name is similar enough.
std::string SuggestField(const Layout& layout, std::string_view misspelt) {
    std::string_view nearestName;
    std::size_t nearestDistance = 2 + misspelt.size() / 4;  // names with a smaller distance are suggested
    for (const LayoutEntry<Field>& field : layout.Fields) {
        const std::size_t distance = EditDistance(misspelt, field.Info->Name);
        if (distance >= nearestDistance) continue;
        nearestName = field.Info->Name;
        nearestDistance = distance;
    }

    return nearestName.empty() ? "" : "; did you mean '" + std::string(nearestName) + "'?";
}

// Parses "#RRGGBB" or "#RRGGBBAA", with or without the '#'. Returns nullopt if the text is not a colour.
std::optional<Color> ParseColor(std::string_view text) {
    if (text.starts_with('#')) text.remove_prefix(1);
    const bool hasAlpha = text.size() == 8;
    if (!hasAlpha && text.size() != 6) return {};

    std::uint32_t rgba = 0;
    const char* textEnd = text.data() + text.size();
    const auto [parsedEnd, error] = std::from_chars(text.data(), textEnd, rgba, 16);
    if (error != std::errc() || parsedEnd != textEnd) return {};
    if (!hasAlpha) rgba = rgba << 8 | 0xff;  // opaque

    const auto channel = [&](int shift) { return static_cast<float>(rgba >> shift & 0xff) / 255; };
    return Color{channel(24), channel(16), channel(8), channel(0)};
}

}  // namespace

void ContentReader::ReadFields(const Type& type, void* object, JsonValue members, const std::string& fieldPath) {
    const Layout& layout = type.LayoutOf(object);
    for (const JsonMember& member : ReadMembers(members)) {
        const LayoutEntry<Field>* field = layout.FindField(member.Key);

        // The key "type", and the key "enabled" of a component, do not belong to fields.
        const bool isReservedKey = member.Key == "type" || (member.Key == "enabled" && type.Is(TypeOf<Component>()));
        if (field)
            ReadValue(field->Info->GetValueType(), field->AddressIn(object), member.Value, fieldPath + "." + member.Key);
        else if (!isReservedKey)
            ReportError(member.Value, fieldPath + ": there is no field '" + member.Key + "'" + SuggestField(layout, member.Key));
    }
    RunPostLoadCallbacks(layout, object, members, fieldPath);
}

void ContentReader::RunPostLoadCallbacks(const Layout& layout, void* object, JsonValue value, const std::string& fieldPath) {
    // Pass each callback the part of the object that belongs to its class.
    for (const auto& [callback, offset] : layout.PostLoadCallbacks) {
        try {
            void* subobject = static_cast<char*>(object) + offset;
            callback(subobject);
        } catch (const InvalidItemsError& errors) {
            ReportItemErrors(errors, value, fieldPath + "." + errors.Field());
        } catch (const std::exception& error) {
            ReportError(value, fieldPath + ": " + error.what());
        }
    }
}

// Reports each invalid item, with its own line if the item is found in the JSON value `object`.
void ContentReader::ReportItemErrors(const InvalidItemsError& errors, JsonValue object, const std::string& fieldPath) {
    // Find the items in the file, to report the errors with their lines.
    const std::vector<JsonMember> members = MembersOf(object);
    const JsonMember* field = FindMember(members, errors.Field());
    const std::vector<JsonMember> items = field ? ReadableItems(field->Value) : std::vector<JsonMember>();

    for (const InvalidItemsError::Item& error : errors.Items()) {
        if (error.Index < items.size()) {
            const JsonMember& item = items[error.Index];
            ReportError(item.Value, fieldPath + "[" + item.Key + "]: " + error.Text);
        } else {  // the field is not a list or map, or it is missing in the file
            const JsonValue location = field ? field->Value : object;
            ReportError(location, fieldPath + ": " + error.Text);
        }
    }
}

// Returns the items of a list or map, without the list items that ReadList() has removed. The key of a list item is its index in the file.
std::vector<JsonMember> ContentReader::ReadableItems(JsonValue listOrMap) const {
    std::vector<JsonMember> items = MembersOf(listOrMap);         // empty for a list
    const std::vector<JsonValue> listItems = ItemsOf(listOrMap);  // empty for a map
    for (std::size_t i = 0; i < listItems.size(); ++i) items.push_back({std::to_string(i), listItems[i]});
    std::erase_if(items, [&](const JsonMember& item) { return _removedItems.contains(item.Value.Index); });
    return items;
}

// Reads a struct from a JSON object, from a list of its members in the order of Describe(), or from the value of its StoredAs() member.
void ContentReader::ReadStruct(const Type& type, void* object, JsonValue value, const std::string& fieldPath) {
    // Some classes are written as the value of a single field.
    const std::optional<Field>& singleField = type.Data().StoredAs;
    if (singleField) {
        const Layout& layout = type.LayoutOf(object);
        ReadValue(singleField->GetValueType(), singleField->Address(object), value, fieldPath);
        RunPostLoadCallbacks(layout, object, value, fieldPath);
    } else if (value.Kind() == JsonKind::ObjectBegin) {
        ReadFields(type, object, value, fieldPath);
    } else if (value.Kind() == JsonKind::ArrayBegin) {
        ReadFieldsInOrder(type, object, value, fieldPath);
    } else {
        ReportExpected(value, fieldPath, "an object or the list of its members");
    }
}

// Reads a list of the members, in the order in which the class describes them.
void ContentReader::ReadFieldsInOrder(const Type& type, void* object, JsonValue list, const std::string& fieldPath) {
    const Layout& layout = type.LayoutOf(object);
    const std::vector<JsonValue> items = ItemsOf(list);
    if (items.size() > layout.Fields.size()) {
        ReportExpected(list, fieldPath, "a list of at most " + std::to_string(layout.Fields.size()) + " members");
        return;
    }
    for (std::size_t i = 0; i < items.size(); ++i) {
        const LayoutEntry<Field>& field = layout.Fields[i];
        ReadValue(field.Info->GetValueType(), field.AddressIn(object), items[i], fieldPath + "." + std::string(field.Info->Name));
    }
    RunPostLoadCallbacks(layout, object, list, fieldPath);
}

void ContentReader::ReadValue(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath) {
    switch (type.Kind) {
        case ValueKind::Bool:
            if (value.Kind() == JsonKind::Bool)
                *static_cast<bool*>(destination) = value.Token().Bool;
            else
                ReportExpected(value, fieldPath, "true or false");
            break;
        case ValueKind::Integer:
            ReadInteger(type, destination, value, fieldPath);
            break;
        case ValueKind::Real:
            if (!value.IsNumber())
                ReportExpected(value, fieldPath, "a number");
            else if (type.Size == sizeof(float))
                *static_cast<float*>(destination) = static_cast<float>(value.Number());
            else
                *static_cast<double*>(destination) = value.Number();
            break;
        case ValueKind::Text:
            if (value.Kind() == JsonKind::Text)
                *static_cast<std::string*>(destination) = value.Token().Text;
            else
                ReportExpected(value, fieldPath, "a text");
            break;
        case ValueKind::Enumeration:
            ReadEnumeration(type, destination, value, fieldPath);
            break;
        case ValueKind::Floats:
            if (type.IsColor)
                ReadColor(destination, value, fieldPath);
            else if (!ReadFloats(value, static_cast<float*>(destination), type.Count))
                ReportExpected(value, fieldPath, "a list of " + std::to_string(type.Count) + " numbers");
            break;
        case ValueKind::Rotation:
            ReadRotation(destination, value, fieldPath);
            break;
        case ValueKind::Struct:
            ReadStruct(*type.DeclaredType, destination, value, fieldPath);
            break;
        case ValueKind::Reference:
            ReadReference(type, destination, value, fieldPath);
            break;
        case ValueKind::List:
            ReadList(type, destination, value, fieldPath);
            break;
        case ValueKind::Map:
            ReadMap(type, destination, value, fieldPath);
            break;
        case ValueKind::Optional:
            if (value.Kind() == JsonKind::Null)
                type.Clear(destination);
            else
                ReadValue(type.ElementType(), type.EnsureContainedValue(destination), value, fieldPath);
            break;
        case ValueKind::Owned:
            ReadOwned(type, destination, value, fieldPath);
            break;
        case ValueKind::CustomJson:
            ReadCustomJson(type, destination, value, fieldPath);
            break;
    }
}

void ContentReader::ReadInteger(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath) {
    if (value.Kind() != JsonKind::Integer) {
        ReportExpected(value, fieldPath, "a whole number");
        return;
    }
    const bool isInRange = StoreInteger(type, value.Token().Integer, destination);
    if (!isInRange) ReportExpected(value, fieldPath, "a whole number within the range of the field");
}

// An enumeration value is written as its name or its number.
void ContentReader::ReadEnumeration(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath) {
    for (const EnumName& name : type.Names()) {
        const bool isSameName = value.Kind() == JsonKind::Text && name.Name == value.Token().Text;
        const bool isSameNumber = value.Kind() == JsonKind::Integer && name.Value == value.Token().Integer;
        if (!isSameName && !isSameNumber) continue;
        StoreInteger(type, name.Value, destination);
        return;
    }

    // The value is invalid. List the valid names in the error.
    std::string names;
    for (const EnumName& name : type.Names()) names += (names.empty() ? "" : ", ") + std::string(name.Name);
    ReportExpected(value, fieldPath, "one of " + names);
}

// A colour is written as a text such as "#FFC933", or as a list of 3 or 4 numbers, usually from 0 to 1.
void ContentReader::ReadColor(void* destination, JsonValue value, const std::string& fieldPath) {
    auto& color = *static_cast<Color*>(destination);
    if (value.Kind() == JsonKind::Text) {
        const std::optional<Color> parsedColor = ParseColor(value.Token().Text);
        if (parsedColor)
            color = *parsedColor;
        else
            ReportExpected(value, fieldPath, "a colour such as \"#FFC933\"");
        return;
    }

    // A list has 3 numbers for an opaque colour, or 4 numbers. ReadFloats() returns false if the length is different.
    if (ReadFloats(value, &color.r, 3))
        color.a = 1;
    else if (!ReadFloats(value, &color.r, 4))
        ReportExpected(value, fieldPath, "a list of 4 numbers");
}

// A rotation is written as Euler angles in degrees, or as the x, y, z and w of a quaternion.
void ContentReader::ReadRotation(void* destination, JsonValue value, const std::string& fieldPath) {
    Vec3 eulerAngles(0);
    Vec4 quaternion(0);
    if (ReadFloats(value, &eulerAngles.x, 3))
        *static_cast<Quat*>(destination) = Math::FromEuler(eulerAngles);
    else if (ReadFloats(value, &quaternion.x, 4))
        *static_cast<Quat*>(destination) = glm::normalize(Quat(quaternion.w, quaternion.x, quaternion.y, quaternion.z));
    else
        ReportExpected(value, fieldPath, "a list of 3 angles or 4 numbers");
}

// `componentType` may be null. Returns false if the field accepts none of the object's components.
static bool ReferToFirstFittingComponent(const ValueType& type, void* destination, const SceneObject& object, const Type* componentType) {
    for (Component* component : object.Components()) {
        const bool hasRequestedType = !componentType || component->GetType().Is(*componentType);
        if (hasRequestedType && type.SetTarget(destination, component)) return true;
    }
    return false;
}

// Reads a reference "[@file][#path][:Type]", such as "@Weapons/PistolBullet", "#Body/Muzzle" or "#Door:Animator". If the reference
// names a type, or if the field does not accept the object itself, it refers to the first component of the object that fits.
void ContentReader::ReadReference(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath) {
    if (value.Kind() == JsonKind::Null) {
        type.SetTarget(destination, nullptr);
        return;
    }
    const std::string_view text = value.Kind() == JsonKind::Text ? std::string_view(value.Token().Text) : std::string_view();
    if (!text.starts_with('@') && !text.starts_with('#')) {
        ReportExpected(value, fieldPath, "a reference such as \"@Weapons/PistolBullet\" or \"#Body/Muzzle\"");
        return;
    }

    const auto [reference, typeName] = SplitAt(text, text.rfind(':'));
    Object* target = FindTarget(reference, value, fieldPath);
    if (!target) return;
    const Type* componentType = typeName.empty() ? nullptr : Type::Find(typeName);
    if (!typeName.empty() && !componentType) {
        ReportError(value, fieldPath + ": unknown component type " + QuotedType(typeName));
        return;
    }

    // Refer to the object itself if possible. SetTarget() returns false if the field does not accept the object's class.
    if (!componentType && type.SetTarget(destination, target)) return;

    // Otherwise, refer to the first component that fits.
    auto* sceneObject = Cast<SceneObject>(target);
    if (!sceneObject) {
        const std::string targetType(target->GetType().ShortName());
        ReportError(value, fieldPath + ": '" + target->Name() + "' (" + targetType + ") does not fit");
        return;
    }
    const bool isFound = ReferToFirstFittingComponent(type, destination, *sceneObject, componentType);
    if (!isFound && !IsTemplateMissing(sceneObject))
        ReportError(value, fieldPath + ": '" + sceneObject->Name() + "' has no fitting component");
}

// Finds the object that "[@file][#path]" refers to. Returns null if there is no such object.
Object* ContentReader::FindTarget(std::string_view reference, JsonValue location, const std::string& fieldPath) {
    // A reference such as "@Weapons/PistolBullet#Body/Muzzle" consists of a file and a path in this file. One of them may be missing.
    const std::size_t hashPosition = reference.find('#');
    const bool hasPath = hashPosition != reference.npos;
    const auto [filePart, path] = SplitAt(reference, hashPosition);
    const bool isInOtherFile = filePart.starts_with('@');
    if (!isInOtherFile) return FindInThisFile(path, location, fieldPath);

    const std::string_view file = filePart.substr(1);
    Object* loaded = Assets::GetOrLoad(file);
    if (!loaded) ReportError(location, fieldPath + ": there is no content '" + std::string(file) + "'");
    if (!loaded || !hasPath) return loaded;

    // Find the object in the loaded template.
    auto* root = Cast<SceneObject>(loaded);
    if (root) return FindByPath(root, path, location, fieldPath);
    ReportError(location, fieldPath + ": '" + loaded->Name() + "' has no objects below it");
    return nullptr;
}

SceneObject* ContentReader::FindInThisFile(std::string_view path, JsonValue location, const std::string& fieldPath) {
    // In a scene, the path begins with the name of a root object. In a template, the path begins below the root.
    if (_isScene && !path.empty()) return FindByPath(nullptr, path, location, fieldPath);
    if (!_isScene && !_roots.empty()) return FindByPath(_roots.front(), path, location, fieldPath);
    ReportExpected(location, fieldPath, _isScene ? "the name of a root object" : "a reference into another file");
    return nullptr;
}

// Returns false if the value cannot be used. A value with errors in some of its members is still usable.
bool ContentReader::TryReadValue(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath) {
    _lastErrorTokenIndex.reset();
    ReadValue(type, destination, value, fieldPath);
    return _lastErrorTokenIndex != value.Index;
}

void ContentReader::ReadList(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath) {
    if (value.Kind() != JsonKind::ArrayBegin) {
        ReportExpected(value, fieldPath, "a list");
        return;
    }
    const std::vector<JsonValue> items = ItemsOf(value);
    if (type.IsFixedSize && items.size() > type.Length(destination)) {
        ReportExpected(value, fieldPath, "a list of at most " + std::to_string(type.Length(destination)) + " items");
        return;
    }
    ReadListItems(type, destination, items, fieldPath);
}

// An invalid item is left out of the list, unless the list is a std::array (IsFixedSize).
void ContentReader::ReadListItems(const ValueType& type, void* list, const std::vector<JsonValue>& items, const std::string& fieldPath) {
    if (!type.IsFixedSize) type.Resize(list, items.size());
    std::size_t elementIndex = 0;
    for (std::size_t i = 0; i < items.size(); ++i) {
        const bool needsNewElement = elementIndex == type.Length(list);
        if (needsNewElement) type.Resize(list, elementIndex + 1);

        void* element = type.At(list, elementIndex);
        const std::string itemPath = fieldPath + "[" + std::to_string(i) + "]";
        const bool isReadable = TryReadValue(type.ElementType(), element, items[i], itemPath);
        if (isReadable || type.IsFixedSize) {
            ++elementIndex;
            continue;
        }

        // Resize() removes this element and all that follow. The next items add new elements.
        type.Resize(list, elementIndex);
        _removedItems.insert(items[i].Index);
    }
}

void ContentReader::ReadMap(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath) {
    type.Clear(destination);
    if (value.Kind() != JsonKind::ObjectBegin || type.KeyType().Kind != ValueKind::Text) {
        ReportExpected(value, fieldPath, "an object whose keys are texts");
        return;
    }
    for (const JsonMember& member : ReadMembers(value)) {
        // AddEntry() calls this function to set the key and the value of the new entry.
        const auto fillEntry = [&](void* key, void* item) {
            *static_cast<std::string*>(key) = member.Key;
            ReadValue(type.ElementType(), item, member.Value, fieldPath + "[" + member.Key + "]");
        };
        type.AddEntry(destination, fillEntry);
    }
}

// Reads an object that the field owns.
void ContentReader::ReadOwned(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath) {
    if (value.Kind() == JsonKind::Null) {
        type.Clear(destination);
        return;
    }
    if (value.Kind() != JsonKind::ObjectBegin) {
        ReportExpected(value, fieldPath, "an object");
        return;
    }

    // The "type" may name a class that derives from the declared class of the field. Without it, the object has the declared class.
    const std::vector<JsonMember> members = MembersOf(value);
    const JsonMember* typeMember = FindMember(members, "type");
    const std::string_view typeName = typeMember ? TextOf(typeMember) : type.DeclaredType->ShortName();
    const Type* objectType = typeMember ? Type::Find(typeName) : type.DeclaredType;

    // Create the object and read its fields. MakeOwnedObject() returns null if the class is unsuitable.
    void* object = objectType ? type.MakeOwnedObject(destination, *objectType) : nullptr;
    if (object)
        ReadFields(*objectType, object, value, fieldPath);
    else
        ReportError(value, fieldPath + ": unknown or unsuitable type " + QuotedType(typeName));
}

void ContentReader::ReadCustomJson(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath) {
    // The type has its own function, which reads from a JsonReader. Copy the tokens of the value for this reader.
    const auto firstToken = _tokens.begin() + value.Index, tokensEnd = _tokens.begin() + value.IndexAfter();
    JsonTokens tokens{{firstToken, tokensEnd}, _tokens.Buffer};

    // Adjust the indices of the closing brackets to the copied list. Tokens without a closing bracket have the index 0.
    for (JsonToken& token : tokens)
        if (token.EndIndex != 0) token.EndIndex -= value.Index;

    try {
        JsonReader reader(std::move(tokens));
        type.Read(reader, destination);
    } catch (const std::exception& error) {
        ReportError(value, fieldPath + ": " + error.what());
    }
}

}  // namespace Engine
