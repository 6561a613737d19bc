#pragma once
#include <array>
#include <deque>
#include <functional>
#include <limits>
#include <map>
#include <unordered_map>

#include "engine/core/MathTypes.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Type.h"
#include "engine/core/TypeCalls.h"

// Classes describe their members with the TypeBuilder, in a function Describe(). Code that reads descriptions needs Type.h instead.
namespace Engine {

// ---- The builder

template <class T> class TypeBuilder {
public:
    explicit TypeBuilder(TypeData& data) : _data(data) {}

    template <class B> TypeBuilder& Base() {  // call this for each base class that has a function Describe()
        static_assert(std::is_base_of_v<B, T>);
        _data.Add(BaseType{&TypeRecord<B>, [](void* derived) -> void* { return static_cast<B*>(static_cast<T*>(derived)); }});
        return *this;
    }
    template <auto Member> TypeBuilder& Field(std::string_view name, std::initializer_list<std::string_view> formerNames = {}) {
        _data.Add(MakeField<Member>(name), formerNames);
        return *this;
    }
    template <auto Member> TypeBuilder& StoredAs() {  // JSON files contain the value of this member instead of an object with keys
        _data.StoredAs = MakeField<Member>("");
        return *this;
    }
    // Makes a member function callable by its name. The function may have one argument: a number, bool or std::string.
    template <auto Function> TypeBuilder& Callable(std::string_view name) {
        _data.Add(NamedOperation{
            name, [](void* object, const Value& argument) { MemberFunctionCall<Function>::Run(*static_cast<T*>(object), argument); }});
        return *this;
    }
    template <auto Function> TypeBuilder& AfterFieldsLoaded() {  // the function is called after the fields were read from a file or copied
        _data.AfterFieldsLoaded.push_back([](void* object) { (static_cast<T*>(object)->*Function)(); });
        return *this;
    }
    // For class templates: sets the name, such as "Engine.PagerView", and appends the names of the template arguments in angle brackets.
    template <class... Arguments> TypeBuilder& Name(std::string_view dottedName) {
        _data.Name = dottedName;
        if constexpr (sizeof...(Arguments) > 0) AppendTemplateArguments(_data.Name, {RawTypeName<Arguments>()...});
        return *this;
    }

    TypeBuilder& JsonName(std::string_view shortName) {  // the name of the class under the key "$type"
        _data.JsonName = shortName;
        return *this;
    }
    template <auto Member> TypeBuilder& Json(std::string_view key) {
        const Engine::Field field = MakeField<Member>(key);
        _data.Add(SavedField{key, field.GetValueType, field.Address});
        return *this;
    }
    template <auto Member> TypeBuilder& JsonReplacedList(std::string_view key) {  // reading replaces the items instead of adding to them
        Json<Member>(key);
        _data.SavedFields.back().ReplacesList = true;
        return *this;
    }
    template <auto Getter> TypeBuilder& JsonWriteOnly(std::string_view key) {  // reading ignores this key
        using Result = std::remove_cvref_t<decltype((std::declval<const T&>().*Getter)())>;
        SavedField field;
        field.Key = key;
        field.GetValueType = &ValueTypeOf<Result>;
        field.CallGetter = [](const void* object, FunctionRef<void(const void*)> receive) {
            const Result& result = (static_cast<const T*>(object)->*Getter)();
            receive(&result);
        };
        _data.Add(field);
        return *this;
    }

private:
    // The member may also be a member function that returns a reference.
    template <auto Member> static Engine::Field MakeField(std::string_view name) {
        using MemberType = std::remove_reference_t<decltype(std::invoke(Member, std::declval<T&>()))>;
        Engine::Field field;
        field.Name = name;
        field.GetValueType = &ValueTypeOf<MemberType>;
        field.Address = [](void* object) -> void* { return &std::invoke(Member, *static_cast<T*>(object)); };
        return field;
    }

    TypeData& _data;
};

class BoxCollider;
class Component;
struct Collision;
// Finds the hooks that T overrides, such as OnFrame(). Deriving from T gives access to protected functions.
template <class T> struct HookProbe : T {
    // &HookProbe::OnFrame has the type void (Component::*)(), unless a class derived from Component overrides OnFrame().
    template <class Inherited, class MemberFunction> static constexpr std::uint8_t IfOverridden(Hook hook, MemberFunction) {
        return std::is_same_v<MemberFunction, Inherited> ? 0 : hook;
    }
    static constexpr std::uint8_t Hooks =
        IfOverridden<void (Component::*)()>(HookFrame, &HookProbe::OnFrame) |
        IfOverridden<void (Component::*)()>(HookLateFrame, &HookProbe::OnLateFrame) |
        IfOverridden<void (Component::*)(BoxCollider&)>(HookTriggerEntered, &HookProbe::OnTriggerEntered) |
        IfOverridden<void (Component::*)(const Collision&)>(HookCollisionBegan, &HookProbe::OnCollisionBegan);
};
template <class T> constexpr std::uint8_t FindHooks() {
    constexpr std::uint8_t allHooks = HookFrame | HookLateFrame | HookTriggerEntered | HookCollisionBegan;
    if constexpr (std::is_final_v<T>)
        return allHooks;  // HookProbe cannot derive from a final class, so all hooks are called
    else
        return HookProbe<T>::Hooks;
}

template <class T> void DescribeType(TypeData& data) {
    constexpr bool canBeCreated = !std::is_abstract_v<T> && std::is_default_constructible_v<T>;
    SetTypeName(data, __PRETTY_FUNCTION__);
    data.TypeInfo = &typeid(T);
    data.IsPolymorphic = std::is_polymorphic_v<T>;

    if constexpr (std::is_base_of_v<Object, T>) {
        data.IsEngineObject = true;
        if constexpr (canBeCreated) data.Create = []() -> Object* { return new T; };
        if constexpr (std::is_base_of_v<Component, T> && !std::is_same_v<Component, T>) data.Hooks = FindHooks<T>();
    } else if constexpr (canBeCreated) {
        // Unless T has its own constructor, the parentheses set members without an initial value to 0.
        data.New = []() -> void* { return new T(); };
        data.Delete = [](void* object) { delete static_cast<T*>(object); };
        if constexpr (requires(T & object) { object.weak_from_this(); })
            data.Share = [](void* object) { return std::shared_ptr<void>(std::shared_ptr<T>(static_cast<T*>(object))); };
    }

    TypeBuilder<T> builder(data);
    T::Describe(builder);
}

// ---- The ValueType of each C++ type

template <class T>
concept HasJsonFunctions = requires(JsonWriter& writer, JsonReader& reader, const T& from, T& to) {
    WriteJson(writer, from);
    ReadJson(reader, to);
};

template <class T> struct ListTraits : std::false_type {};
template <class T> struct ListTraits<std::vector<T>> : std::true_type {
    static_assert(!std::is_same_v<T, bool>, "use a std::deque<bool>, because the items of a std::vector<bool> have no address");
    static constexpr bool IsFixedSize = false;
};
template <class T> struct ListTraits<std::deque<T>> : std::true_type { static constexpr bool IsFixedSize = false; };
template <class T, std::size_t N> struct ListTraits<std::array<T, N>> : std::true_type {
    static constexpr bool IsFixedSize = true;  // the list cannot be resized
};

template <class T> struct MapTraits : std::false_type {};
template <class K, class V> struct MapTraits<std::map<K, V>> : std::true_type {
    using Key = K;
    using Item = V;
};
template <class K, class V> struct MapTraits<std::unordered_map<K, V>> : std::true_type {
    using Key = K;
    using Item = V;
};
template <class K, class V> struct MapTraits<OrderedMap<K, V>> : std::true_type {
    using Key = K;
    using Item = V;
};
// Entries of an OrderedMap have the members Key and Value, those of standard maps first and second.
template <class E> const auto& KeyOf(const E& entry) {
    if constexpr (requires { entry.Key; })
        return entry.Key;
    else
        return entry.first;
}
template <class E> const auto& ItemOf(const E& entry) {
    if constexpr (requires { entry.Value; })
        return entry.Value;
    else
        return entry.second;
}

template <class T> struct RefTraits : std::false_type {};
template <class T> struct RefTraits<Ref<T>> : std::true_type { using Target = T; };
template <class T> struct RefTraits<StrongRef<T>> : std::true_type { using Target = T; };
template <class T> struct OwnedTraits : std::false_type {};
template <class T> struct OwnedTraits<std::unique_ptr<T>> : std::true_type {};
template <class T> struct OwnedTraits<std::shared_ptr<T>> : std::true_type {};
template <class T> struct OptionalTraits : std::false_type {};
template <class T> struct OptionalTraits<std::optional<T>> : std::true_type {};

template <class T> constexpr int FloatCount = 0;  // number of floats in types such as Vec3 and Color; 0 for all other types
template <> inline constexpr int FloatCount<Vec2> = 2;
template <> inline constexpr int FloatCount<Vec3> = 3;
template <> inline constexpr int FloatCount<Vec4> = 4;
template <> inline constexpr int FloatCount<Color> = 4;
template <> inline constexpr int FloatCount<Rect> = 4;
template <> inline constexpr int FloatCount<Bounds> = 6;

template <class T> void ReplaceValue(void* value, FunctionRef<void(void*)> fill) {
    T newValue{};
    fill(&newValue);
    *static_cast<T*>(value) = std::move(newValue);
}

// ---- Functions that fill the ValueType of a type T

template <class T> void DescribeReference(ValueType& result) {
    using Target = typename RefTraits<T>::Target;
    result.Kind = ValueKind::Reference;
    if constexpr (Described<Target>) result.DeclaredType = &TypeRecord<Target>;
    result.Target = [](const void* reference) { return ObjectOf(static_cast<const Ref<Target>&>(*static_cast<const T*>(reference))); };
    result.SetTarget = [](void* reference, Object* target) {
        Target* castTarget = Cast<Target>(target);
        if (target && !castTarget) return false;
        *static_cast<T*>(reference) = T(Ref<Target>(castTarget));
        return true;
    };
}
template <class T> void DescribeList(ValueType& result) {
    result.Kind = ValueKind::List;
    result.IsFixedSize = ListTraits<T>::IsFixedSize;
    result.Replace = &ReplaceValue<T>;
    result.ElementType = &ValueTypeOf<typename T::value_type>;
    result.Length = [](const void* list) { return static_cast<const T*>(list)->size(); };
    result.At = [](void* list, std::size_t index) -> void* { return &(*static_cast<T*>(list))[index]; };
    if constexpr (!ListTraits<T>::IsFixedSize)
        result.Resize = [](void* list, std::size_t length) { static_cast<T*>(list)->resize(length); };
}
template <class T> void DescribeMap(ValueType& result) {
    using Key = typename MapTraits<T>::Key;
    using Item = typename MapTraits<T>::Item;
    result.Kind = ValueKind::Map;
    result.KeyType = &ValueTypeOf<Key>;
    result.ElementType = &ValueTypeOf<Item>;
    result.Length = [](const void* map) {
        const T& entries = *static_cast<const T*>(map);
        return static_cast<std::size_t>(std::distance(entries.begin(), entries.end()));
    };
    result.Clear = [](void* map) { *static_cast<T*>(map) = T(); };
    result.ForEachEntry = [](const void* map, FunctionRef<void(const void*, const void*)> visit) {
        for (const auto& entry : *static_cast<const T*>(map)) visit(&KeyOf(entry), &ItemOf(entry));
    };
    result.AddEntry = [](void* map, FunctionRef<void(void*, void*)> fill) {
        Key key{};
        Item item{};
        fill(&key, &item);
        (*static_cast<T*>(map))[key] = std::move(item);
    };
}
template <class T> void DescribeOptional(ValueType& result) {
    result.Kind = ValueKind::Optional;
    result.ElementType = &ValueTypeOf<typename T::value_type>;
    result.Clear = [](void* optional) { static_cast<T*>(optional)->reset(); };
    result.GetOrCreateValue = [](void* optional) -> void* {
        T& value = *static_cast<T*>(optional);
        return value ? &*value : &value.emplace();
    };
    result.ContainedValue = [](const void* optional) -> void* {
        const T& value = *static_cast<const T*>(optional);
        return value ? const_cast<void*>(static_cast<const void*>(&*value)) : nullptr;
    };
}
template <class T> void DescribeOwned(ValueType& result) {  // T is a unique_ptr or shared_ptr
    using Declared = typename T::element_type;
    result.Kind = ValueKind::Owned;
    result.Replace = &ReplaceValue<T>;
    result.DeclaredType = &TypeRecord<Declared>;
    result.Clear = [](void* owned) { static_cast<T*>(owned)->reset(); };
    result.OwnedObject = [](const void* pointer) -> TypedObject {
        auto* object = static_cast<const T*>(pointer)->get();
        if (!object) return {};
        if constexpr (std::is_polymorphic_v<Declared>) {
            const void* mostDerived = dynamic_cast<const void*>(object);
            return {.Address = const_cast<void*>(mostDerived), .ObjectType = Type::Of(typeid(*object))};
        } else {
            const void* address = object;
            return {.Address = const_cast<void*>(address), .ObjectType = &TypeRecord<Declared>};
        }
    };
    result.MakeOwnedObject = [](void* owned, const Type& type) -> void* {
        static_assert(!std::is_polymorphic_v<Declared> || std::has_virtual_destructor_v<Declared>);
        if (!type.Data().New || !type.Is(TypeRecord<Declared>)) return nullptr;
        T& pointer = *static_cast<T*>(owned);
        if constexpr (std::is_same_v<T, std::shared_ptr<Declared>>) {
            const std::shared_ptr<void> object = type.Data().NewShared();
            pointer = std::shared_ptr<Declared>(object, static_cast<Declared*>(type.Upcast(object.get(), TypeRecord<Declared>)));
            return object.get();
        } else {
            void* object = type.Data().New();
            pointer.reset(static_cast<Declared*>(type.Upcast(object, TypeRecord<Declared>)));
            return object;
        }
    };
}

template <class T> ValueType MakeValueType() {
    constexpr std::size_t maxSize = std::numeric_limits<decltype(ValueType::Size)>::max();
    ValueType result;
    result.Size = sizeof(T) <= maxSize ? sizeof(T) : 0;
    result.TypeInfo = &typeid(T);
    if constexpr (std::is_copy_assignable_v<T>)
        result.Assign = [](void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); };

    if constexpr (std::is_same_v<T, bool>) {
        result.Kind = ValueKind::Bool;
    } else if constexpr (std::is_enum_v<T>) {
        static_assert(NamedEnum<T>, "the enumeration needs a function EnumNames() next to it (see EnumName.h)");
        result.Kind = ValueKind::Enumeration;
        result.IsSigned = std::is_signed_v<std::underlying_type_t<T>>;
        result.Names = &NamesOfEnum<T>;
    } else if constexpr (std::is_integral_v<T>) {
        result.Kind = ValueKind::Integer;
        result.IsSigned = std::is_signed_v<T>;
    } else if constexpr (std::is_floating_point_v<T>) {
        result.Kind = ValueKind::Real;
    } else if constexpr (std::is_same_v<T, std::string>) {
        result.Kind = ValueKind::Text;
    } else if constexpr (std::is_same_v<T, Quat>) {
        result.Kind = ValueKind::Rotation;
    } else if constexpr (FloatCount<T> != 0) {
        result.Kind = ValueKind::Floats;
        result.Count = FloatCount<T>;
        result.IsColor = std::is_same_v<T, Color>;
    } else if constexpr (RefTraits<T>::value) {
        DescribeReference<T>(result);
    } else if constexpr (ListTraits<T>::value) {
        DescribeList<T>(result);
    } else if constexpr (MapTraits<T>::value) {
        DescribeMap<T>(result);
    } else if constexpr (OptionalTraits<T>::value) {
        DescribeOptional<T>(result);
    } else if constexpr (OwnedTraits<T>::value) {
        DescribeOwned<T>(result);
    } else if constexpr (HasJsonFunctions<T>) {
        result.Kind = ValueKind::CustomJson;
        result.Write = [](JsonWriter& writer, const void* value) { WriteJson(writer, *static_cast<const T*>(value)); };
        result.Read = [](JsonReader& reader, void* value) { ReadJson(reader, *static_cast<T*>(value)); };
        if constexpr (Described<T>) result.DeclaredType = &TypeRecord<T>;
    } else {
        static_assert(Described<T>, "a stored record needs a function static void Describe(TypeBuilder<T>&)");
        result.Kind = ValueKind::Struct;
        result.DeclaredType = &TypeRecord<T>;
    }
    return result;
}
template <class T> const ValueType& ValueTypeOf() {
    static const ValueType valueType = MakeValueType<T>();
    return valueType;
}

}  // namespace Engine
