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

bool ReadFloats(JsonValue value, float* destination, int count);  // false unless the value is a list of exactly `count` numbers

// Reads the asset, template or scene that one file describes. All objects and components are created first and their fields are read last,
// because these may refer to any object of the file. After an error, reading continues with the next value; a list item that cannot be read
// is removed.
class ContentReader {
public:
    ContentReader(std::string file, std::string_view text);

    JsonValue Root() const { return {&_tokens, 0}; }
    std::string_view TypeName() const;  // the "type" at the beginning of the file; empty for templates
    bool IsUsable() const { return _tokens.front().Kind == JsonKind::ObjectBegin; }

    void ReadAsset(Object& asset);
    SceneObject& MakeRoot(std::string name);  // separate from ReadTemplate, so that other files can refer to the root while it is read
    void ReadTemplate(SceneObject& root);
    void ReadScene(std::vector<SceneObject*>& roots);

    const std::multimap<std::uint32_t, std::string>& Errors() const { return _errors; }  // by line, but a syntax error first
    void ReportError(JsonValue at, std::string message);
    static std::string QuotedType(std::string_view name);  // for errors; adds the full names if several classes have this short one

private:
    struct PendingFields {  // read when all objects exist
        Component* Target;
        JsonValue Fields;
    };
    std::vector<JsonMember> ReadMembers(JsonValue object);     // reports an error if this is not an object
    std::vector<JsonValue> ReadItems(const JsonMember& list);  // reports an error if this is not a list
    Origin OriginOfObjects() const { return _isScene ? Origin::Loaded : Origin::Template; }
    SceneObject& MakeEmptyOrCopy(JsonValue object);
    SceneObject& MakeObject(JsonValue object, SceneObject* parent);
    void ReadObject(SceneObject& object, JsonValue members, bool isChange);
    void ReadKey(SceneObject& object, const JsonMember& member, bool isChange);
    void ReadPose(SceneObject& object, const JsonMember& member);
    void ReadComponent(SceneObject& object, JsonValue component);
    void ReadChanges(SceneObject& object, JsonValue changes);
    void ReadPendingFields();

    void ReadFields(const Type& type, void* object, JsonValue members, const std::string& fieldPath);
    void RunAfterFill(const Layout& layout, void* object, JsonValue at, const std::string& fieldPath);
    void ReportItemErrors(const InvalidItemsError& errors, JsonValue at, const std::string& fieldPath);
    void ReadRecord(const Type& type, void* object, JsonValue value, const std::string& fieldPath);
    void ReadValue(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath);
    void ReadInteger(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath);
    void ReadEnumeration(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath);
    void ReadColor(void* destination, JsonValue value, const std::string& fieldPath);
    void ReadRotation(void* destination, JsonValue value, const std::string& fieldPath);
    void ReadReference(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath);
    void ReadList(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath);
    void ReadMap(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath);
    void ReadOwned(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath);
    void ReadCustomJson(const ValueType& type, void* destination, JsonValue value, const std::string& fieldPath);
    void ReportExpected(JsonValue value, const std::string& fieldPath, std::string_view expected);

    bool IsIncomplete(const SceneObject* object) const { return std::ranges::find(_incomplete, object) != _incomplete.end(); }
    Object* FindTarget(std::string_view reference, JsonValue at, const std::string& fieldPath);
    SceneObject* FindByPath(SceneObject* base, std::string_view path, JsonValue at, const std::string& fieldPath);

    std::string _file;
    JsonTokens _tokens;
    std::multimap<std::uint32_t, std::string> _errors;
    std::vector<SceneObject*> _roots;  // a template's root or all roots of a scene; paths after "#" start here
    std::vector<PendingFields> _pendingFields;
    std::optional<std::uint32_t> _lastErrorIndex;  // token index of the value that the last error is about
    std::set<std::uint32_t> _removedItems;         // token indices of list items that could not be read
    bool _isScene = false;
    std::vector<const SceneObject*> _incomplete;  // copies of missing templates; their missing children and components are not reported
};

}  // namespace Engine
