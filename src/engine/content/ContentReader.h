#pragma once
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Type.h"
#include "engine/json/Json.h"

namespace Engine {
class Component;
class SceneObject;

// One value inside a content file.
struct ContentValue {
    const std::vector<JsonToken>* Tokens;
    std::uint32_t At;

    const JsonToken& Token() const { return (*Tokens)[At]; }
    JsonKind Kind() const { return Token().Kind; }
    bool IsNumber() const { return Kind() == JsonKind::Integer || Kind() == JsonKind::Decimal; }
    double Number() const;
    std::uint32_t After() const;  // the token behind the whole value
};
struct ContentMember {
    std::string Key;
    ContentValue Value;
};
std::vector<ContentMember> MembersOf(ContentValue object);  // none when it is no object
std::vector<ContentValue> ItemsOf(ContentValue array);
bool ReadFloats(ContentValue value, float* into, int count);  // a list of exactly that many numbers

// Builds what one file describes. Objects and components are made first, fields are filled when every path exists. Each fault is
// kept with its line, and reading goes on with the rest: a list's element that cannot be read at all is left out.
class ContentReader {
public:
    ContentReader(std::string file, std::string_view text);

    ContentValue Root() const { return {&_tokens, 0}; }
    std::string_view TypeName() const;  // of the whole file; empty: a template
    bool IsUsable() const { return _tokens.front().Kind == JsonKind::ObjectBegin; }

    void ReadAsset(Object& asset);
    SceneObject& MakeRoot(std::string name);  // findable before it is filled
    void ReadTemplate(SceneObject& root);
    void ReadScene(std::vector<SceneObject*>& roots);

    const std::multimap<std::uint32_t, std::string>& Faults() const { return _faults; }  // by their lines
    void Fault(ContentValue at, std::string text);
    static std::string QuotedType(std::string_view name);  // for faults: with the long names when several classes have the short one

private:
    struct Fill {  // fields that wait until the whole tree stands
        Component* Target;
        ContentValue Fields;
    };
    std::vector<ContentMember> ReadMembers(ContentValue object);  // these two tell when it is none
    std::vector<ContentValue> ReadItems(const ContentMember& list);
    Origin MadeFrom() const { return _isScene ? Origin::Loaded : Origin::Template; }
    SceneObject& MakeBareOrCopy(ContentValue object);
    SceneObject& MakeObject(ContentValue object, SceneObject* parent);
    void ReadObject(SceneObject& object, ContentValue members, bool isChange);
    void ReadKey(SceneObject& object, const ContentMember& member, bool isChange);
    void ReadPose(SceneObject& object, const ContentMember& member);
    void ReadComponent(SceneObject& object, ContentValue component);
    void ReadChanges(SceneObject& object, ContentValue changes);
    void FillAll();

    void ReadFields(const Type& type, void* object, ContentValue members, const std::string& where);
    void AfterFill(const Layout& layout, void* object, ContentValue at, const std::string& where);
    void ReadRecord(const Type& type, void* object, ContentValue value, const std::string& where);
    void ReadValue(const ValueType& type, void* into, ContentValue value, const std::string& where);
    void ReadInteger(const ValueType& type, void* into, ContentValue value, const std::string& where);
    void ReadEnumeration(const ValueType& type, void* into, ContentValue value, const std::string& where);
    void ReadColor(void* into, ContentValue value, const std::string& where);
    void ReadRotation(void* into, ContentValue value, const std::string& where);
    void ReadReference(const ValueType& type, void* into, ContentValue value, const std::string& where);
    void ReadList(const ValueType& type, void* into, ContentValue value, const std::string& where);
    void ReadMap(const ValueType& type, void* into, ContentValue value, const std::string& where);
    void ReadOwned(const ValueType& type, void* into, ContentValue value, const std::string& where);
    void ReadOwn(const ValueType& type, void* into, ContentValue value, const std::string& where);
    void Expected(ContentValue value, const std::string& where, std::string_view what);

    SceneObject* FindByPath(SceneObject* base, std::string_view path, ContentValue at, const std::string& where);

    std::string _file;
    JsonTokens _tokens;
    std::multimap<std::uint32_t, std::string> _faults;
    std::vector<SceneObject*> _roots;  // of the tree or scene that "#" means
    std::vector<Fill> _fills;
    std::optional<std::uint32_t> _lastFaultAt;  // the value that could not be used
    bool _isScene = false;
};

}  // namespace Engine
