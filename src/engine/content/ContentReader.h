#pragma once
#include <algorithm>
#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Type.h"
#include "engine/json/JsonValue.h"

namespace Engine {
class Component;
class InvalidItemsError;
class SceneObject;
class Transform;

// Returns false if the value is not a list of exactly `count` numbers.
bool ReadFloats(JsonValue value, float* destination, int count);

// Reads the asset, template or scene that one file describes. For templates and scenes, first creates all objects and components, then
// reads the fields of the components, which may refer to any of these objects. After an invalid value, reading continues with the next
// value.
class ContentReader {
public:
    ContentReader(std::string file, std::string_view text);

    JsonValue Root() const { return {&_tokens, 0}; }
    std::string_view TypeName() const;  // the "type" at the beginning of the file; empty for templates
    bool HasRootObject() const {
        return _tokens.front().Kind == JsonKind::ObjectBegin;
    }  // false if the file does not begin with a JSON object

    void ReadAsset(Object& asset);

    // Call MakeRoot() first, then ReadTemplate(). In between, register the root, because files that ReadTemplate() loads may refer to the
    // root.
    SceneObject& MakeRoot(std::string name);
    void ReadTemplate(SceneObject& root);
    const std::vector<SceneObject*>& ReadScene();  // returns the root objects

    // Returns the errors sorted by line, except that a syntax error comes first.
    const std::multimap<std::uint32_t, std::string>& Errors() const { return _errors; }
    void ReportError(JsonValue location, std::string message);

    // Puts a class name into quotation marks. If several classes have this short name, adds their full names.
    static std::string QuotedType(std::string_view name);

private:
    enum class ObjectState { New, Existing };  // Existing: modified by a "change"
    struct PendingFields {                     // fields of a component, which are read after all objects have been created
        Component* Target;
        JsonValue Fields;
    };
    std::vector<JsonMember> ReadMembers(JsonValue object);     // reports values that are not objects, and duplicate keys
    std::vector<JsonValue> ReadItems(const JsonMember& list);  // reports an error if the value is not a list
    Origin OriginOfNewObjects() const { return _isScene ? Origin::Loaded : Origin::Template; }
    SceneObject* FindTemplate(const JsonMember& templateReference);
    SceneObject& MakeEmptyOrCopy(JsonValue object);
    SceneObject& MakeEmpty(const std::vector<JsonMember>& members);
    SceneObject& MakeObject(JsonValue value, SceneObject* parent);
    void ReadObject(SceneObject& object, JsonValue members, ObjectState state);
    void ReadObjectMember(SceneObject& object, const JsonMember& member, ObjectState state);
    void ReadName(SceneObject& object, const JsonMember& member);
    void ReadActive(SceneObject& object, JsonValue value);
    void ReadTag(SceneObject& object, JsonValue value);
    void ReadLayer(SceneObject& object, const JsonMember& member);
    void ReadTransformKey(SceneObject& object, const JsonMember& member);
    void ReadPosition(Transform& transform, JsonValue value);
    void ReadLocalRotation(Transform& transform, JsonValue value);
    void ReadScale(Transform& transform, JsonValue value);
    void ReadRectTransform(SceneObject& object, JsonValue value);
    static std::string FindComponentTypeError(std::string_view typeName, const Type* type);
    void ReadComponent(SceneObject& object, JsonValue value);
    void ReadChanges(SceneObject& object, JsonValue changes);
    void ChangeComponent(SceneObject& object, std::string_view typeName, JsonValue fields);
    void ReadRootObjects(const JsonMember& list);
    void ReadPendingFields();
    void ReadEnabled(Component& component, JsonValue fields);

    // `fieldPath` names the value in error messages, for example "Marker._Targets[1]".
    void ReadFields(const Type& type, void* object, JsonValue members, const std::string& fieldPath);
    void ReadFieldsInOrder(const Type& type, void* object, JsonValue list, const std::string& fieldPath);
    void ReportUnknownField(const Layout& layout, const JsonMember& member, const std::string& fieldPath);
    void RunPostLoadCallbacks(const Layout& layout, void* object, JsonValue value, const std::string& fieldPath);
    void ReportItemErrors(const InvalidItemsError& errors, JsonValue object, const std::string& fieldPath);
    std::vector<JsonMember> FindRemainingItems(JsonValue listOrMap) const;
    void ReadStruct(const Type& type, void* object, JsonValue value, const std::string& fieldPath);
    void ReadValue(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath);
    void ReadInteger(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath);
    void ReadEnumeration(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath);
    void ReadColor(void* destination, JsonValue value, const std::string& fieldPath);
    void ReadRotation(void* destination, JsonValue value, const std::string& fieldPath);
    void ReadReference(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath);
    std::optional<std::string> SetReference(const ValueType& fieldType, void* referenceField, Object& target,
                                            std::string_view componentTypeName) const;
    bool TryReadValue(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath);
    void ReadList(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath);
    void ReadArrayItems(const ValueType& type, void* array, const std::vector<JsonValue>& items, const std::string& fieldPath);
    void ReadListItems(const ValueType& type, void* list, const std::vector<JsonValue>& items, const std::string& fieldPath);
    void ReadMap(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath);
    void ReadOwnedObject(const ValueType& fieldType, void* destination, JsonValue value, const std::string& fieldPath);
    void ReadCustomJson(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath);
    void ReportExpected(JsonValue value, const std::string& fieldPath, std::string_view expected);
    void ReportRecoverableError(JsonValue location, std::string message);

    // `location` is the value that error messages refer to.
    Object* FindTarget(std::string_view reference, JsonValue location, const std::string& fieldPath);
    SceneObject* FindInThisFile(std::string_view path, JsonValue location, const std::string& fieldPath);
    SceneObject* FindByPath(SceneObject* base, std::string_view path, JsonValue location, const std::string& fieldPath);
    SceneObject* FindChild(SceneObject* parent, std::string_view name, JsonValue location, const std::string& fieldPath);
    std::vector<SceneObject*> FindChildren(const SceneObject* parent, std::string_view name) const;
    bool HasMissingTemplate(const SceneObject* object) const {
        return std::ranges::find(_objectsWithMissingTemplate, object) != _objectsWithMissingTemplate.end();
    }

    std::string _file;
    JsonTokens _tokens;
    std::multimap<std::uint32_t, std::string> _errors;
    std::vector<SceneObject*> _roots;  // the root of the template, or all root objects of the scene
    std::vector<PendingFields> _pendingFields;
    std::optional<std::uint32_t> _lastErrorTokenIndex;  // token index of the value with the last error
    std::set<std::uint32_t> _removedItems;              // token indices of list items that could not be read
    bool _isScene = false;

    // Objects whose template could not be copied. Missing children and components of these objects are not reported.
    std::vector<const SceneObject*> _objectsWithMissingTemplate;
};

}  // namespace Engine
