#include "engine/content/ContentWalk.h"

#include "engine/core/Type.h"

namespace Engine {

namespace {

class Walk {
public:
    Walk(const std::type_info& wanted, void* context, void (*visit)(void*, const void*))
        : _wanted(&wanted), _context(context), _visit(visit) {}
    Walk(void* context, void (*refer)(void*, Object&)) : _context(context), _refer(refer) {}

    void Record(const Type& type, void* record) {
        if (const auto& whole = type.Data().Whole) Value(whole->Value(), whole->Address(record));
        for (const Placed<Field>& field : type.LayoutOf(record).Fields) Value(field.Info->Value(), field.AddressIn(record));
    }

private:
    void Value(const ValueType& type, const void* value) {
        if (IsWanted(*type.Cpp)) return _visit(_context, value);
        void* inner = const_cast<void*>(value);
        switch (type.Kind) {
            case ValueKind::Record:
                return Record(*type.Declared, inner);
            case ValueKind::List:
                for (std::size_t i = 0; i < type.Length(value); ++i) Value(type.Element(), type.At(inner, i));
                return;
            case ValueKind::Map: {
                std::pair<Walk&, const ValueType&> both{*this, type};
                return type.Walk(value, &both, [](void* context, const void* key, const void* item) {
                    auto& [walk, map] = *static_cast<std::pair<Walk&, const ValueType&>*>(context);
                    walk.Value(map.Key(), key);
                    walk.Value(map.Element(), item);
                });
            }
            case ValueKind::Optional:
                if (const void* content = type.Content(value)) Value(type.Element(), content);
                return;
            case ValueKind::Owned: {
                const Type* actual = nullptr;
                void* owned = type.Get(value, actual);
                if (!owned || !actual) return;
                return IsWanted(*actual->Data().Cpp) ? _visit(_context, owned) : Record(*actual, owned);
            }
            case ValueKind::Reference:
                if (Object* target = _refer ? type.Target(value) : nullptr) _refer(_context, *target);
                return;
            default:
                return;
        }
    }
    bool IsWanted(const std::type_info& type) const { return _wanted && type == *_wanted; }

    const std::type_info* _wanted = nullptr;  // none: references
    void* _context;
    void (*_visit)(void*, const void*) = nullptr;
    void (*_refer)(void*, Object&) = nullptr;
};

}  // namespace

void WalkValues(const Object& object, const std::type_info& wanted, void* context, void (*visit)(void*, const void*)) {
    Walk(wanted, context, visit).Record(object.GetType(), const_cast<void*>(dynamic_cast<const void*>(&object)));
}

void WalkReferences(const Object& object, void* context, void (*visit)(void*, Object&)) {
    Walk(context, visit).Record(object.GetType(), const_cast<void*>(dynamic_cast<const void*>(&object)));
}

}  // namespace Engine
