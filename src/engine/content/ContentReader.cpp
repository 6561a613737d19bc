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

// Returns the text before and after the separator at this position. If the position is npos, the second part is empty.
std::pair<std::string_view, std::string_view> SplitAt(std::string_view text, std::size_t separatorPosition) {
    if (separatorPosition == text.npos) return {text, {}};
    return {text.substr(0, separatorPosition), text.substr(separatorPosition + 1)};
}
std::pair<std::string_view, std::string_view> SplitAtFirst(std::string_view text, char separator) {
    return SplitAt(text, text.find(separator));
}
std::pair<std::string_view, std::string_view> SplitAtLast(std::string_view text, char separator) {
    return SplitAt(text, text.rfind(separator));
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

// Reports an error in a value that can still be used. If the value is a list item, the item stays in the list.
void ContentReader::ReportRecoverableError(JsonValue location, std::string message) {
    ReportError(location, std::move(message));
    _lastErrorTokenIndex.reset();  // TryReadValue() returns true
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
    for (const JsonMember& member : MembersOf(Root())) {
        if (member.Key == "objects")
            ReadRootObjects(member);
        else if (member.Key != "type")
            ReportError(member.Value, "Scene: there is no field '" + member.Key + "'");
    }

    // Now all objects exist, and the fields of the components can refer to them.
    ReadPendingFields();
    return _roots;
}

void ContentReader::ReadRootObjects(const JsonMember& list) {
    for (const JsonValue& object : ReadItems(list)) _roots.push_back(&MakeObject(object, nullptr));
}

void ContentReader::ReadPendingFields() {
    for (const auto& [component, fields] : _pendingFields) {
        ReadEnabled(*component, fields);

        // ReadFields() needs the address of the whole object, not of its base class Component.
        const Type& type = component->GetType();
        void* wholeObject = dynamic_cast<void*>(component);
        ReadFields(type, wholeObject, fields, std::string(type.ShortName()));
    }
}

void ContentReader::ReadEnabled(Component& component, JsonValue fields) {
    const std::vector<JsonMember> members = MembersOf(fields);
    const JsonMember* enabled = FindMember(members, "enabled");
    if (!enabled) return;
    if (enabled->Value.Kind() == JsonKind::Bool)
        SceneInternals::SetEnabledFlag(component, enabled->Value.Token().Bool);
    else
        ReportExpected(enabled->Value, "enabled", "true or false");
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
    // The key "from" names the template to copy.
    const std::vector<JsonMember> members = MembersOf(object);
    const JsonMember* templateReference = FindMember(members, "from");
    if (!templateReference) return MakeEmpty(members);

    SceneObject* templateRoot = FindTemplate(*templateReference);
    if (templateRoot) return CopyWithoutHooks(*templateRoot, OriginOfNewObjects());

    // FindTemplate() has reported the missing template. Use an empty object instead, and do not report its children as missing, too.
    SceneObject& placeholder = MakeEmpty(members);
    _objectsWithMissingTemplate.push_back(&placeholder);
    return placeholder;
}

SceneObject& ContentReader::MakeEmpty(const std::vector<JsonMember>& members) {
    const bool needsRectTransform = FindMember(members, "rect") != nullptr;  // true for objects of the user interface
    return SceneInternals::MakeWithoutHooks("", OriginOfNewObjects(), needsRectTransform);
}

SceneObject& ContentReader::MakeObject(JsonValue value, SceneObject* parent) {
    SceneObject& object = MakeEmptyOrCopy(value);
    if (parent) SceneInternals::SetParentWithoutHooks(object.GetTransform(), &parent->GetTransform());
    ReadObject(object, value, ObjectState::New);
    return object;
}

void ContentReader::ReadObject(SceneObject& object, JsonValue members, ObjectState state) {
    for (const JsonMember& member : ReadMembers(members)) ReadObjectMember(object, member, state);
}

void ContentReader::ReadObjectMember(SceneObject& object, const JsonMember& member, ObjectState state) {
    const auto& [key, value] = member;

    // MakeEmptyOrCopy() has already copied the template that the key "from" of a new object names.
    if (key == "from" && state == ObjectState::New) return;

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
        ReadTransformKey(object, member);
    } else {
        ReportError(value, "an object has no key '" + key + "'");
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

void ContentReader::ReadTransformKey(SceneObject& object, const JsonMember& member) {
    const auto& [key, value] = member;
    Transform& transform = object.GetTransform();
    if (key == "position")
        ReadPosition(transform, value);
    else if (key == "rotation")
        ReadLocalRotation(transform, value);
    else if (key == "scale")
        ReadScale(transform, value);
    else
        ReadRectTransform(object, value);
}

void ContentReader::ReadPosition(Transform& transform, JsonValue value) {
    Vec3 position(0);
    if (ReadFloats(value, &position.x, 3))
        transform.SetLocalPosition(position);
    else
        ReportExpected(value, "position", "a list of 3 numbers");
}

void ContentReader::ReadLocalRotation(Transform& transform, JsonValue value) {
    Quat rotation{1, 0, 0, 0};
    ReadRotation(&rotation, value, "rotation");
    transform.SetLocalRotation(rotation);
}

void ContentReader::ReadScale(Transform& transform, JsonValue value) {
    Vec3 scale(1);
    if (value.IsNumber())
        transform.SetLocalScale(Vec3(static_cast<float>(value.Number())));  // a single number scales all axes
    else if (ReadFloats(value, &scale.x, 3))
        transform.SetLocalScale(scale);
    else
        ReportExpected(value, "scale", "a list of 3 numbers");
}

void ContentReader::ReadRectTransform(SceneObject& object, JsonValue value) {
    auto* rectTransform = Cast<RectTransform>(&object.GetTransform());
    if (!rectTransform)
        ReportError(value, "'" + object.Name() + "' is a copy of an object without \"rect\"");
    else if (!ReadRect(*rectTransform, value))
        ReportExpected(value, "rect", "\"fill\" or anchors, pivot, position and size");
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
        const auto [path, typeName] = SplitAtFirst(change.Key, ':');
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
    else if (!HasMissingTemplate(&object))
        ReportError(fields, "change: '" + object.Name() + "' has no component " + QuotedType(typeName));
}

// Finds the object at a path such as "Body/Muzzle", which begins with a child of `base`, or with a root object if `base` is null. Returns
// null if there is no such object.
SceneObject* ContentReader::FindByPath(SceneObject* base, std::string_view path, JsonValue location, const std::string& fieldPath) {
    SceneObject* object = base;
    while (!path.empty()) {
        const auto [name, remainingPath] = SplitAtFirst(path, '/');
        object = FindChild(object, name, location, fieldPath);
        if (!object) return nullptr;
        path = remainingPath;
    }
    return object;
}

// Returns the child of `parent` with this name, or the root object if `parent` is null. Reports an error if there is no such object, or if
// there are several.
SceneObject* ContentReader::FindChild(SceneObject* parent, std::string_view name, JsonValue location, const std::string& fieldPath) {
    const std::vector<SceneObject*> matches = FindChildren(parent, name);
    const std::string quotedName = "'" + std::string(name) + "'";
    if (matches.size() > 1)
        ReportRecoverableError(location, fieldPath + ": " + std::to_string(matches.size()) + " siblings have the name " + quotedName);
    if (!matches.empty()) return matches.front();

    // If a template is missing, this has been reported already. The template may contain the object.
    if (!HasMissingTemplate(parent)) {
        const std::string parentName = parent ? parent->Name() : "the scene";
        ReportError(location, fieldPath + ": no object " + quotedName + " below '" + parentName + "'");
    }
    return nullptr;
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
        std::size_t previousDiagonal = row[0];
        row[0] = i + 1;
        for (std::size_t j = 0; j < to.size(); ++j) {
            const std::size_t afterReplacing = previousDiagonal + (from[i] != to[j]);
            const std::size_t afterDeleting = row[j + 1] + 1;
            const std::size_t afterInserting = row[j] + 1;
            previousDiagonal = row[j + 1];
            row[j + 1] = std::min({afterReplacing, afterDeleting, afterInserting});
        }
    }
    return row.back();
}

// Returns the most similar field name, or "" if no name is similar enough.
std::string_view FindSimilarName(const Layout& layout, std::string_view misspelt) {
    const std::size_t maxDistance = 1 + misspelt.size() / 4;
    std::size_t nearestDistance = maxDistance + 1;
    std::string_view nearestName;
    for (const LayoutEntry<Field>& field : layout.Fields) {
        const std::size_t distance = EditDistance(misspelt, field.Info->Name);
        if (distance >= nearestDistance) continue;
        nearestDistance = distance;
        nearestName = field.Info->Name;
    }
    return nearestName;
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
    if (!hasAlpha) rgba = (rgba << 8) | 0xff;  // opaque

    const auto channel = [&](int shift) { return static_cast<float>((rgba >> shift) & 0xff) / 255; };
    return Color{channel(24), channel(16), channel(8), channel(0)};
}

}  // namespace

// Returns true for keys that do not belong to a field: "type", and the key "enabled" of a component.
static bool IsReservedKey(std::string_view key, const Type& type) {
    if (key == "type") return true;
    return key == "enabled" && type.Is(TypeOf<Component>());
}

void ContentReader::ReadFields(const Type& type, void* object, JsonValue members, const std::string& fieldPath) {
    const Layout& layout = type.LayoutOf(object);
    for (const JsonMember& member : ReadMembers(members)) {
        const LayoutEntry<Field>* field = layout.FindField(member.Key);
        if (field)
            ReadValue(field->Info->GetValueType(), field->AddressIn(object), member.Value, fieldPath + "." + member.Key);
        else if (!IsReservedKey(member.Key, type))
            ReportUnknownField(layout, member, fieldPath);
    }
    RunPostLoadCallbacks(layout, object, members, fieldPath);
}

void ContentReader::ReportUnknownField(const Layout& layout, const JsonMember& member, const std::string& fieldPath) {
    const std::string_view similarName = FindSimilarName(layout, member.Key);
    const std::string suggestion = similarName.empty() ? "" : "; did you mean '" + std::string(similarName) + "'?";
    ReportError(member.Value, fieldPath + ": there is no field '" + member.Key + "'" + suggestion);
}

void ContentReader::RunPostLoadCallbacks(const Layout& layout, void* object, JsonValue value, const std::string& fieldPath) {
    for (const auto& [callback, offset] : layout.PostLoadCallbacks) {
        try {
            void* subobject = static_cast<char*>(object) + offset;  // the part of the object that belongs to the callback's class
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
    // Find the items in the file. The list stays empty if the field is not a list or map, or if it is missing in the file.
    const std::vector<JsonMember> members = MembersOf(object);
    const JsonMember* field = FindMember(members, errors.Field());
    const JsonValue fieldLocation = field ? field->Value : object;
    const std::vector<JsonMember> items = field ? FindRemainingItems(field->Value) : std::vector<JsonMember>();

    for (const InvalidItemsError::Item& error : errors.Items()) {
        if (error.Index < items.size()) {
            const JsonMember& item = items[error.Index];
            ReportError(item.Value, fieldPath + "[" + item.Key + "]: " + error.Text);
        } else {
            ReportError(fieldLocation, fieldPath + ": " + error.Text);
        }
    }
}

// Returns the items of a list or map, without the list items that ReadList() has removed. The key of a list item is its index in the file.
std::vector<JsonMember> ContentReader::FindRemainingItems(JsonValue listOrMap) const {
    std::vector<JsonMember> items = MembersOf(listOrMap);         // empty for a list
    const std::vector<JsonValue> listItems = ItemsOf(listOrMap);  // empty for a map
    for (std::size_t i = 0; i < listItems.size(); ++i) items.push_back({std::to_string(i), listItems[i]});
    std::erase_if(items, [&](const JsonMember& item) { return _removedItems.contains(item.Value.Index); });
    return items;
}

// Reads a struct from a JSON object, from a list of its members in the order of Describe(), or from the value of its StoredAs() member.
void ContentReader::ReadStruct(const Type& type, void* object, JsonValue value, const std::string& fieldPath) {
    const std::optional<Field>& singleField = type.Data().StoredAs;
    if (singleField) {
        ReadValue(singleField->GetValueType(), singleField->Address(object), value, fieldPath);
        RunPostLoadCallbacks(type.LayoutOf(object), object, value, fieldPath);
        return;
    }

    if (value.Kind() == JsonKind::ObjectBegin)
        ReadFields(type, object, value, fieldPath);
    else if (value.Kind() == JsonKind::ArrayBegin)
        ReadFieldsInOrder(type, object, value, fieldPath);
    else
        ReportExpected(value, fieldPath, "an object or the list of its members");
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
        const std::string itemPath = fieldPath + "." + std::string(field.Info->Name);
        ReadValue(field.Info->GetValueType(), field.AddressIn(object), items[i], itemPath);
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
                ReadValue(type.ElementType(), type.GetOrCreateValue(destination), value, fieldPath);
            break;
        case ValueKind::Owned:
            ReadOwnedObject(type, destination, value, fieldPath);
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

// An enumeration value is written as its name or its number. Returns null if there is no such name or number.
static const EnumName* FindEnumerator(const ValueType& enumeration, JsonValue value) {
    for (const EnumName& enumerator : enumeration.Names()) {
        const bool isSameName = value.Kind() == JsonKind::Text && enumerator.Name == value.Token().Text;
        const bool isSameNumber = value.Kind() == JsonKind::Integer && enumerator.Value == value.Token().Integer;
        if (isSameName || isSameNumber) return &enumerator;
    }
    return nullptr;
}

void ContentReader::ReadEnumeration(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath) {
    const EnumName* enumerator = FindEnumerator(type, value);
    if (enumerator) {
        StoreInteger(type, enumerator->Value, destination);
        return;
    }

    // The value is invalid. List the valid names in the error.
    std::string names;
    for (const EnumName& validName : type.Names()) names += (names.empty() ? "" : ", ") + std::string(validName.Name);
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

    // The fourth number, the alpha, may be missing. ReadFloats() returns false if the list has another length.
    float channels[4] = {0, 0, 0, 1};
    if (ReadFloats(value, channels, 3) || ReadFloats(value, channels, 4))
        color = {channels[0], channels[1], channels[2], channels[3]};
    else
        ReportExpected(value, fieldPath, "a list of 4 numbers");
}

// A rotation is written as Euler angles in degrees, or as the x, y, z and w of a quaternion.
void ContentReader::ReadRotation(void* destination, JsonValue value, const std::string& fieldPath) {
    auto& rotation = *static_cast<Quat*>(destination);
    Vec3 eulerAngles(0);
    Vec4 quaternion(0);
    if (ReadFloats(value, &eulerAngles.x, 3))
        rotation = Math::FromEuler(eulerAngles);
    else if (ReadFloats(value, &quaternion.x, 4))
        rotation = glm::normalize(Quat(quaternion.w, quaternion.x, quaternion.y, quaternion.z));
    else
        ReportExpected(value, fieldPath, "a list of 3 angles or 4 numbers");
}

// Sets the reference to the first component that has the type `componentType` and that the field accepts. If `componentType` is null,
// components of all types are tried. Returns false if no component fits.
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
    const bool isReference = text.starts_with('@') || text.starts_with('#');
    if (!isReference) {
        ReportExpected(value, fieldPath, "a reference such as \"@Weapons/PistolBullet\" or \"#Body/Muzzle\"");
        return;
    }

    const auto [objectReference, typeName] = SplitAtLast(text, ':');
    Object* target = FindTarget(objectReference, value, fieldPath);
    if (!target) return;
    const std::optional<std::string> error = SetReference(type, destination, *target, typeName);
    if (error) ReportError(value, fieldPath + ": " + *error);
}

// Sets the reference to the target or, if necessary, to one of its components. If `componentTypeName` is empty, any component may be used.
// Returns the error to report, or nullopt.
std::optional<std::string> ContentReader::SetReference(const ValueType& fieldType, void* referenceField, Object& target,
                                                       std::string_view componentTypeName) const {
    const Type* componentType = componentTypeName.empty() ? nullptr : Type::Find(componentTypeName);
    if (!componentTypeName.empty() && !componentType) return "unknown component type " + QuotedType(componentTypeName);

    // Refer to the object itself if possible. SetTarget() returns false if the field does not accept the object's class.
    if (!componentType && fieldType.SetTarget(referenceField, &target)) return {};

    const auto* sceneObject = Cast<SceneObject>(&target);
    if (!sceneObject) return "'" + target.Name() + "' (" + std::string(target.GetType().ShortName()) + ") does not fit";

    const bool isSet = ReferToFirstFittingComponent(fieldType, referenceField, *sceneObject, componentType);
    if (isSet) return {};
    if (HasMissingTemplate(sceneObject)) return {};  // the missing template has been reported, and may have the component
    return "'" + sceneObject->Name() + "' has no fitting component";
}

// Finds the object that "[@file][#path]" refers to. Returns null if there is no such object.
Object* ContentReader::FindTarget(std::string_view reference, JsonValue location, const std::string& fieldPath) {
    // A reference such as "@Weapons/PistolBullet#Body/Muzzle" consists of a file and a path in this file. One of them may be missing.
    const auto [filePart, path] = SplitAtFirst(reference, '#');
    const bool isInOtherFile = filePart.starts_with('@');
    if (!isInOtherFile) return FindInThisFile(path, location, fieldPath);

    const std::string file(filePart.substr(1));
    Object* loaded = Assets::GetOrLoad(file);
    if (!loaded) {
        ReportError(location, fieldPath + ": there is no content '" + file + "'");
        return nullptr;
    }
    const bool hasPath = reference.find('#') != reference.npos;
    if (!hasPath) return loaded;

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

    if (type.IsFixedSize)
        ReadArrayItems(type, destination, items, fieldPath);
    else
        ReadListItems(type, destination, items, fieldPath);
}

// Reads the first elements of a std::array. The other elements keep their values.
void ContentReader::ReadArrayItems(const ValueType& type, void* array, const std::vector<JsonValue>& items, const std::string& fieldPath) {
    for (std::size_t i = 0; i < items.size(); ++i) {
        const std::string itemPath = fieldPath + "[" + std::to_string(i) + "]";
        ReadValue(type.ElementType(), type.At(array, i), items[i], itemPath);
    }
}

// Replaces the elements from this index to the end of the list by new ones.
static void ReplaceLastElements(const ValueType& type, void* list, std::size_t firstIndex, std::size_t newElementCount) {
    type.Resize(list, firstIndex);
    type.Resize(list, firstIndex + newElementCount);
}

// Reads each item into the next element of the list. Invalid items are left out of the list.
void ContentReader::ReadListItems(const ValueType& type, void* list, const std::vector<JsonValue>& items, const std::string& fieldPath) {
    type.Resize(list, items.size());
    std::size_t validCount = 0;
    for (std::size_t i = 0; i < items.size(); ++i) {
        void* nextElement = type.At(list, validCount);
        const std::string itemPath = fieldPath + "[" + std::to_string(i) + "]";
        const bool isValid = TryReadValue(type.ElementType(), nextElement, items[i], itemPath);
        if (isValid) {
            ++validCount;
        } else {
            // The invalid item may have changed a part of its element, so the remaining items get new elements.
            _removedItems.insert(items[i].Index);
            const std::size_t remainingItemCount = items.size() - i - 1;
            ReplaceLastElements(type, list, validCount, remainingItemCount);
        }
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
        const auto fillEntry = [&](void* newKey, void* newValue) {
            *static_cast<std::string*>(newKey) = member.Key;
            ReadValue(type.ElementType(), newValue, member.Value, fieldPath + "[" + member.Key + "]");
        };
        type.AddEntry(destination, fillEntry);
    }
}

// Reads an object that the field owns.
void ContentReader::ReadOwnedObject(const ValueType& fieldType, void* destination, JsonValue value, const std::string& fieldPath) {
    if (value.Kind() == JsonKind::Null) {
        fieldType.Clear(destination);
        return;
    }
    if (value.Kind() != JsonKind::ObjectBegin) {
        ReportExpected(value, fieldPath, "an object");
        return;
    }

    // The key "type" may name a class that derives from the declared class of the field. Without it, the object has the declared class.
    const std::vector<JsonMember> members = MembersOf(value);
    const JsonMember* typeMember = FindMember(members, "type");
    const std::string_view className = typeMember ? TextOf(typeMember) : fieldType.DeclaredType->ShortName();
    const Type* objectClass = typeMember ? Type::Find(className) : fieldType.DeclaredType;

    // MakeOwnedObject() returns null if the field cannot own an object of this class.
    void* object = objectClass ? fieldType.MakeOwnedObject(destination, *objectClass) : nullptr;
    if (object)
        ReadFields(*objectClass, object, value, fieldPath);
    else
        ReportError(value, fieldPath + ": unknown or unsuitable type " + QuotedType(className));
}

// Copies the tokens of one value, so that a JsonReader can read them.
static JsonTokens CopyTokens(const JsonTokens& tokens, JsonValue value) {
    const auto begin = tokens.begin() + value.Index;
    const auto end = tokens.begin() + value.IndexAfter();
    JsonTokens copy{{begin, end}, tokens.Buffer};

    // Adjust the indices of the closing brackets to the copied list. Tokens without a closing bracket have the index 0.
    for (JsonToken& token : copy)
        if (token.EndIndex != 0) token.EndIndex -= value.Index;
    return copy;
}

// Reads a value whose C++ type has its own function ReadJson().
void ContentReader::ReadCustomJson(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath) {
    try {
        JsonReader reader(CopyTokens(_tokens, value));
        type.Read(reader, destination);
    } catch (const std::exception& error) {
        ReportError(value, fieldPath + ": " + error.what());
    }
}

}  // namespace Engine
