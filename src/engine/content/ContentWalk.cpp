#include "engine/content/ContentWalk.h"

#include "engine/core/Type.h"

namespace Engine {

namespace {

class Walk {
public:
    Walk(const std::type_info& type, void* context, void (*visit)(void*, const void*)) : _type(&type), _context(context), _visit(visit) {}
    Walk(void* context, void (*visitReference)(void*, Object&)) : _context(context), _visitReference(visitReference) {}

    void Record(const Type& type, void* record) {
        if (const auto& whole = type.Data().Whole) Value(whole->Value(), whole->Address(record));
        for (const Placed<Field>& field : type.LayoutOf(record).Fields) Value(field.Info->Value(), field.AddressIn(record));
    }

private:
    void Value(const ValueType& type, const void* value) {
        if (IsVisited(*type.Cpp)) return _visit(_context, value);
        void* inner = const_cast<void*>(value);
        switch (type.Kind) {
            case ValueKind::Record:
                return Record(*type.Declared, inner);
            case ValueKind::List:
                for (std::size_t i = 0; i < type.Length(value); ++i) Value(type.Element(), type.At(inner, i));
                return;
            case ValueKind::Map: {
                std::pair<Walk&, const ValueType&> walkAndMap{*this, type};
                return type.Walk(value, &walkAndMap, [](void* context, const void* key, const void* item) {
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
                return IsVisited(*actual->Data().Cpp) ? _visit(_context, owned) : Record(*actual, owned);
            }
            case ValueKind::Reference:
                if (Object* target = _visitReference ? type.Target(value) : nullptr) _visitReference(_context, *target);
                return;
            default:
                return;
        }
    }
    bool IsVisited(const std::type_info& type) const { return _type && type == *_type; }

    const std::type_info* _type = nullptr;  // null if references are visited
    void* _context;
    void (*_visit)(void*, const void*) = nullptr;
    void (*_visitReference)(void*, Object&) = nullptr;
};

}  // namespace

void WalkValues(const Object& object, const std::type_info& type, void* context, void (*visit)(void*, const void*)) {
    Walk(type, context, visit).Record(object.GetType(), const_cast<void*>(dynamic_cast<const void*>(&object)));
}

void WalkReferences(const Object& object, void* context, void (*visit)(void*, Object&)) {
    Walk(context, visit).Record(object.GetType(), const_cast<void*>(dynamic_cast<const void*>(&object)));
}

}  // namespace Engine
