#pragma once
#include <array>
#include <deque>
#include <functional>
#include <map>
#include <unordered_map>

#include "engine/core/MathTypes.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Type.h"
#include "engine/core/TypeCalls.h"

// TypeBuilder, which a Describe() function is written with, and the ValueTypes of all C++ types that fields can have. Code that only uses
// descriptions includes Type.h.
namespace Engine {

// ---- The builder

template <class T> class TypeBuilder {
public:
    explicit TypeBuilder(TypeData& data) : _data(data) {}

    template <class B> TypeBuilder& Base() {  // to be called for each described base class
        static_assert(std::is_base_of_v<B, T>);
        _data.Add(BaseType{&TypeRecord<B>, [](void* derived) -> void* { return static_cast<B*>(static_cast<T*>(derived)); }});
        return *this;
    }
    template <auto Member> TypeBuilder& Field(std::string_view name, std::initializer_list<std::string_view> formerNames = {}) {
        _data.Add(MakeField<Member>(name), formerNames);
        return *this;
    }
    template <auto Member> TypeBuilder& StoredAs() {  // content and saves contain only the value of this member instead of an object
        _data.StoredAs = MakeField<Member>("");
        return *this;
    }
    template <auto Operation>
    TypeBuilder& Callable(std::string_view name) {  // a function with one argument (int, float, bool or text) or none
        _data.Add(
            NamedOperation{name, [](void* object, const Value& argument) { CallOf<Operation>::Run(*static_cast<T*>(object), argument); }});
        return *this;
    }
    template <auto Operation> TypeBuilder& AfterFill() {  // called after content, a save or a copy has filled the fields
        _data.AfterFill.push_back([](void* object) { (static_cast<T*>(object)->*Operation)(); });
        return *this;
    }
    template <class... Arguments> TypeBuilder& Name(std::string_view dotted) {  // only for class templates, with their arguments
        _data.Name = dotted;
        if constexpr (sizeof...(Arguments) > 0) AddArguments(_data.Name, {RawTypeName<Arguments>()...});
        return *this;
    }

    TypeBuilder& JsonName(std::string_view shortName) {  // the name of the class in saves
        _data.JsonName = shortName;
        return *this;
    }
    template <auto Member> TypeBuilder& Json(std::string_view key) {
        const Engine::Field field = MakeField<Member>(key);
        _data.Add(SavedField{key, field.Value, field.Address, nullptr, false});
        return *this;
    }
    template <auto Member> TypeBuilder& JsonReplacedList(std::string_view key) {  // reading replaces the items instead of adding to them
        Json<Member>(key);
        _data.Saved.back().ReplacesList = true;
        return *this;
    }
    template <auto Getter> TypeBuilder& JsonWriteOnly(std::string_view key) {  // written, ignored when read
        using Result = std::remove_cvref_t<decltype((std::declval<const T&>().*Getter)())>;
        _data.Add(SavedField{key, &ValueTypeOf<Result>, nullptr,
                             [](const void* object, FunctionRef<void(const void*)> take) {
                                 const Result& result = (static_cast<const T*>(object)->*Getter)();
                                 take(&result);
                             },
                             false});
        return *this;
    }

private:
    template <auto Member> static Engine::Field MakeField(std::string_view name) {  // also for a function that returns a reference
        using M = std::remove_reference_t<decltype(std::invoke(Member, std::declval<T&>()))>;
        return {name, {}, &ValueTypeOf<M>, [](void* object) -> void* { return &std::invoke(Member, *static_cast<T*>(object)); }};
    }

    TypeData& _data;
};

class BoxCollider;
class Component;
struct Collision;
// Finds the hooks that T overrides. It derives from T only to access protected functions; no object of it is ever created.
template <class T> struct HookProbe : T {
    template <class Inherited, class Found> static constexpr std::uint8_t IfOverridden(Hook hook, Found) {
        return std::is_same_v<Found, Inherited> ? 0 : hook;
    }
    static constexpr std::uint8_t Hooks =
        IfOverridden<void (Component::*)()>(HookFrame, &HookProbe::OnFrame) |
        IfOverridden<void (Component::*)()>(HookLateFrame, &HookProbe::OnLateFrame) |
        IfOverridden<void (Component::*)(BoxCollider&)>(HookTriggerEntered, &HookProbe::OnTriggerEntered) |
        IfOverridden<void (Component::*)(const Collision&)>(HookCollisionBegan, &HookProbe::OnCollisionBegan);
};

template <class T> void FillType(TypeData& data) {
    NameType(data, __PRETTY_FUNCTION__);
    data.TypeInfo = &typeid(T);
    data.IsPolymorphic = std::is_polymorphic_v<T>;
    if constexpr (std::is_base_of_v<Object, T>) {
        data.IsEngineObject = true;
        if constexpr (!std::is_abstract_v<T> && std::is_default_constructible_v<T>) data.Create = []() -> Object* { return new T; };
        if constexpr (std::is_base_of_v<Component, T> && !std::is_same_v<Component, T>) {
            if constexpr (std::is_final_v<T>)
                data.Hooks = HookFrame | HookLateFrame | HookTriggerEntered | HookCollisionBegan;
            else
                data.Hooks = HookProbe<T>::Hooks;
        }
    } else if constexpr (!std::is_abstract_v<T> && std::is_default_constructible_v<T>) {
        data.New = []() -> void* { return new T(); };  // with the parentheses, members without an initial value become 0
        data.Delete = [](void* made) { delete static_cast<T*>(made); };
        if constexpr (requires(T & object) { object.weak_from_this(); })
            data.Share = [](void* made) { return std::shared_ptr<void>(std::shared_ptr<T>(static_cast<T*>(made))); };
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
    static_assert(!std::is_same_v<T, bool>, "a list of flags is a std::deque<bool>: the items of a vector<bool> have no address");
    static constexpr bool IsFixed = false;
};
template <class T> struct ListTraits<std::deque<T>> : std::true_type { static constexpr bool IsFixed = false; };
template <class T, std::size_t N> struct ListTraits<std::array<T, N>> : std::true_type { static constexpr bool IsFixed = true; };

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
template <class T> struct RefTraits<Held<T>> : std::true_type { using Target = T; };
template <class T> struct OwnedTraits : std::false_type {};
template <class T> struct OwnedTraits<std::unique_ptr<T>> : std::true_type {};
template <class T> struct OwnedTraits<std::shared_ptr<T>> : std::true_type {};
template <class T> struct OptionalTraits : std::false_type {};
template <class T> struct OptionalTraits<std::optional<T>> : std::true_type {};

template <class T> constexpr int FloatCount = std::is_same_v<T, Vec2>                                                          ? 2
                                              : std::is_same_v<T, Vec3>                                                        ? 3
                                              : std::is_same_v<T, Vec4> || std::is_same_v<T, Color> || std::is_same_v<T, Rect> ? 4
                                              : std::is_same_v<T, Bounds>                                                      ? 6
                                                                                                                               : 0;

template <class M> void ReplaceValue(void* value, FunctionRef<void(void*)> fill) {
    M fresh{};
    fill(&fresh);
    *static_cast<M*>(value) = std::move(fresh);
}
template <class M> void DescribeList(ValueType& v) {
    using E = typename M::value_type;
    v.Kind = ValueKind::List;
    v.IsFixed = ListTraits<M>::IsFixed;
    v.Replace = &ReplaceValue<M>;
    v.Element = &ValueTypeOf<E>;
    v.Length = [](const void* list) { return static_cast<const M*>(list)->size(); };
    v.At = [](void* list, std::size_t index) -> void* { return &(*static_cast<M*>(list))[index]; };
    if constexpr (!ListTraits<M>::IsFixed) v.Resize = [](void* list, std::size_t length) { static_cast<M*>(list)->resize(length); };
}
template <class M> void DescribeMap(ValueType& v) {
    using K = typename MapTraits<M>::Key;
    using I = typename MapTraits<M>::Item;
    v.Kind = ValueKind::Map;
    v.Key = &ValueTypeOf<K>;
    v.Element = &ValueTypeOf<I>;
    v.Length = [](const void* map) {
        const M& entries = *static_cast<const M*>(map);
        return static_cast<std::size_t>(std::distance(entries.begin(), entries.end()));
    };
    v.Clear = [](void* map) { *static_cast<M*>(map) = M(); };
    v.ForEachEntry = [](const void* map, FunctionRef<void(const void*, const void*)> visit) {
        for (const auto& entry : *static_cast<const M*>(map)) visit(&KeyOf(entry), &ItemOf(entry));
    };
    v.AddEntry = [](void* map, FunctionRef<void(void*, void*)> fill) {
        K key{};
        I item{};
        fill(&key, &item);
        (*static_cast<M*>(map))[key] = std::move(item);
    };
}
template <class M> void DescribeOwned(ValueType& v) {
    using T = typename M::element_type;
    v.Kind = ValueKind::Owned;
    v.Replace = &ReplaceValue<M>;
    v.DeclaredType = &TypeRecord<T>;
    v.Clear = [](void* owned) { static_cast<M*>(owned)->reset(); };
    v.OwnedObject = [](const void* owned, const Type*& type) -> void* {
        auto* object = static_cast<const M*>(owned)->get();
        if (!object) return nullptr;
        if constexpr (std::is_polymorphic_v<T>) {
            type = Type::Of(typeid(*object));
            return const_cast<void*>(dynamic_cast<const void*>(object));
        } else {
            type = &TypeRecord<T>;
            return const_cast<void*>(static_cast<const void*>(object));
        }
    };
    v.MakeOwnedObject = [](void* owned, const Type& type) -> void* {
        if (!type.Data().New || !type.Is(TypeRecord<T>)) return nullptr;
        static_assert(!std::is_polymorphic_v<T> || std::has_virtual_destructor_v<T>);
        if constexpr (std::is_same_v<M, std::shared_ptr<T>>) {
            const std::shared_ptr<void> made = type.Data().NewShared();
            *static_cast<M*>(owned) = std::shared_ptr<T>(made, static_cast<T*>(type.Upcast(made.get(), TypeRecord<T>)));
            return made.get();
        } else {
            void* made = type.Data().New();
            static_cast<M*>(owned)->reset(static_cast<T*>(type.Upcast(made, TypeRecord<T>)));
            return made;
        }
    };
}

template <class M> ValueType MakeValueType() {
    ValueType v;
    v.Size = sizeof(M) < 65536 ? sizeof(M) : 0;
    v.TypeInfo = &typeid(M);
    if constexpr (std::is_copy_assignable_v<M>)
        v.Assign = [](void* to, const void* from) { *static_cast<M*>(to) = *static_cast<const M*>(from); };
    if constexpr (std::is_same_v<M, bool>) {
        v.Kind = ValueKind::Bool;
    } else if constexpr (std::is_enum_v<M>) {
        static_assert(NamedEnum<M>, "give the enumeration an EnumNames(E) beside it");
        v.Kind = ValueKind::Enumeration;
        v.IsSigned = std::is_signed_v<std::underlying_type_t<M>>;
        v.Names = &NamesOfEnum<M>;
    } else if constexpr (std::is_integral_v<M>) {
        v.Kind = ValueKind::Integer;
        v.IsSigned = std::is_signed_v<M>;
    } else if constexpr (std::is_floating_point_v<M>) {
        v.Kind = ValueKind::Real;
    } else if constexpr (std::is_same_v<M, std::string>) {
        v.Kind = ValueKind::Text;
    } else if constexpr (std::is_same_v<M, Quat>) {
        v.Kind = ValueKind::Rotation;
    } else if constexpr (FloatCount<M> != 0) {
        v.Kind = ValueKind::Floats;
        v.Count = FloatCount<M>;
        v.IsColor = std::is_same_v<M, Color>;
    } else if constexpr (RefTraits<M>::value) {
        using T = typename RefTraits<M>::Target;
        v.Kind = ValueKind::Reference;
        if constexpr (Described<T>) v.DeclaredType = &TypeRecord<T>;
        v.Target = [](const void* reference) { return ObjectOf(static_cast<const Ref<T>&>(*static_cast<const M*>(reference))); };
        v.SetTarget = [](void* reference, Object* target) {
            T* fitting = Cast<T>(target);
            if (target && !fitting) return false;
            *static_cast<M*>(reference) = M(Ref<T>(fitting));
            return true;
        };
    } else if constexpr (ListTraits<M>::value) {
        DescribeList<M>(v);
    } else if constexpr (MapTraits<M>::value) {
        DescribeMap<M>(v);
    } else if constexpr (OptionalTraits<M>::value) {
        v.Kind = ValueKind::Optional;
        v.Element = &ValueTypeOf<typename M::value_type>;
        v.Clear = [](void* optional) { static_cast<M*>(optional)->reset(); };
        v.EnsureContainedValue = [](void* optional) -> void* {
            M& value = *static_cast<M*>(optional);
            return value ? &*value : &value.emplace();
        };
        v.ContainedValue = [](const void* optional) -> void* {
            const M& value = *static_cast<const M*>(optional);
            return value ? const_cast<void*>(static_cast<const void*>(&*value)) : nullptr;
        };
    } else if constexpr (OwnedTraits<M>::value) {
        DescribeOwned<M>(v);
    } else if constexpr (HasJsonFunctions<M>) {
        v.Kind = ValueKind::CustomJson;
        v.Write = [](JsonWriter& writer, const void* value) { WriteJson(writer, *static_cast<const M*>(value)); };
        v.Read = [](JsonReader& reader, void* value) { ReadJson(reader, *static_cast<M*>(value)); };
        if constexpr (Described<M>) v.DeclaredType = &TypeRecord<M>;
    } else {
        static_assert(Described<M>, "a stored record needs static void Describe(TypeBuilder<X>&)");
        v.Kind = ValueKind::Record;
        v.DeclaredType = &TypeRecord<M>;
    }
    return v;
}
template <class M> const ValueType& ValueTypeOf() {
    static const ValueType value = MakeValueType<M>();
    return value;
}

}  // namespace Engine
