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
class ItemFaults;
class SceneObject;

bool ReadFloats(JsonValue value, float* into, int count);  // a list of exactly that many numbers

// Builds what one file describes. Objects and components are made first, fields are filled when every path exists. Each fault is
// kept with its line, and reading goes on with the rest: a list's element that cannot be read at all is left out.
class ContentReader {
public:
    ContentReader(std::string file, std::string_view text);

    JsonValue Root() const { return {&_tokens, 0}; }
    std::string_view TypeName() const;  // of the whole file; empty: a template
    bool IsUsable() const { return _tokens.front().Kind == JsonKind::ObjectBegin; }

    void ReadAsset(Object& asset);
    SceneObject& MakeRoot(std::string name);  // findable before it is filled
    void ReadTemplate(SceneObject& root);
    void ReadScene(std::vector<SceneObject*>& roots);

    const std::multimap<std::uint32_t, std::string>& Faults() const { return _faults; }  // by line, but a break in the text first
    void Fault(JsonValue at, std::string text);
    static std::string QuotedType(std::string_view name);  // for faults: with the long names when several classes have the short one

private:
    struct Fill {  // fields that wait until the whole tree stands
        Component* Target;
        JsonValue Fields;
    };
    std::vector<JsonMember> ReadMembers(JsonValue object);  // these two tell when it is none
    std::vector<JsonValue> ReadItems(const JsonMember& list);
    Origin MadeFrom() const { return _isScene ? Origin::Loaded : Origin::Template; }
    SceneObject& MakeBareOrCopy(JsonValue object);
    SceneObject& MakeObject(JsonValue object, SceneObject* parent);
    void ReadObject(SceneObject& object, JsonValue members, bool isChange);
    void ReadKey(SceneObject& object, const JsonMember& member, bool isChange);
    void ReadPose(SceneObject& object, const JsonMember& member);
    void ReadComponent(SceneObject& object, JsonValue component);
    void ReadChanges(SceneObject& object, JsonValue changes);
    void FillAll();

    void ReadFields(const Type& type, void* object, JsonValue members, const std::string& where);
    void AfterFill(const Layout& layout, void* object, JsonValue at, const std::string& where);
    void TellItems(const ItemFaults& faults, JsonValue at, const std::string& where);
    void ReadRecord(const Type& type, void* object, JsonValue value, const std::string& where);
    void ReadValue(const ValueType& type, void* into, JsonValue value, const std::string& where);
    void ReadInteger(const ValueType& type, void* into, JsonValue value, const std::string& where);
    void ReadEnumeration(const ValueType& type, void* into, JsonValue value, const std::string& where);
    void ReadColor(void* into, JsonValue value, const std::string& where);
    void ReadRotation(void* into, JsonValue value, const std::string& where);
    void ReadReference(const ValueType& type, void* into, JsonValue value, const std::string& where);
    void ReadList(const ValueType& type, void* into, JsonValue value, const std::string& where);
    void ReadMap(const ValueType& type, void* into, JsonValue value, const std::string& where);
    void ReadOwned(const ValueType& type, void* into, JsonValue value, const std::string& where);
    void ReadOwn(const ValueType& type, void* into, JsonValue value, const std::string& where);
    void Expected(JsonValue value, const std::string& where, std::string_view what);

    bool IsIncomplete(const SceneObject* object) const { return std::ranges::find(_incomplete, object) != _incomplete.end(); }
    SceneObject* FindByPath(SceneObject* base, std::string_view path, JsonValue at, const std::string& where);

    std::string _file;
    JsonTokens _tokens;
    std::multimap<std::uint32_t, std::string> _faults;
    std::vector<SceneObject*> _roots;  // of the tree or scene that "#" means
    std::vector<Fill> _fills;
    std::optional<std::uint32_t> _lastFaultAt;  // the value that could not be used
    std::set<std::uint32_t> _leftOut;           // items of lists
    bool _isScene = false;
    std::vector<const SceneObject*> _incomplete;  // their templates are missing; what those would have brought is not missed once more
};

}  // namespace Engine
