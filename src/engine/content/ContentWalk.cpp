#include "engine/content/ContentWalk.h"

#include "engine/core/Type.h"

namespace Engine {

namespace {

class Walk {
public:
    Walk(const std::type_info& wanted, void* context, void (*visit)(void*, const void*))
        : _wanted(wanted), _context(context), _visit(visit) {}

    void Record(const Type& type, void* record) {
        if (const auto& whole = type.Data().Whole) Value(whole->Value(), whole->Address(record));
        for (const Placed<Field>& field : type.LayoutOf(record).Fields) Value(field.Info->Value(), field.AddressIn(record));
    }

private:
    void Value(const ValueType& type, const void* value) {
        if (*type.Cpp == _wanted) return _visit(_context, value);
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
                return *actual->Data().Cpp == _wanted ? _visit(_context, owned) : Record(*actual, owned);
            }
            default:
                return;
        }
    }

    const std::type_info& _wanted;
    void* _context;
    void (*_visit)(void*, const void*);
};

}  // namespace

void WalkValues(const Object& object, const std::type_info& wanted, void* context, void (*visit)(void*, const void*)) {
    Walk(wanted, context, visit).Record(object.GetType(), const_cast<void*>(dynamic_cast<const void*>(&object)));
}

}  // namespace Engine
