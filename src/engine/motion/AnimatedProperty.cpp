#include "engine/motion/AnimatedProperty.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"

namespace Engine {

Transform* FindDescendant(Transform& root, std::string_view name) {
    if (name.empty()) return &root;
    for (Transform& child : root.Children()) {
        if (child.Name() == name) return &child;
        if (Transform* found = FindDescendant(child, name)) return found;
    }
    return nullptr;
}

AnimatedProperty::AnimatedProperty(Transform& root, std::string_view objectName, ClipChannel channel) {
    Transform* transform = FindDescendant(root, objectName);
    if (!transform) return;  // the property then has no target and does nothing

    _target = transform;
    switch (channel) {
        case ClipChannel::Position:
            _kind = Kind::Position;
            break;
        case ClipChannel::Rotation:
            _kind = Kind::Rotation;
            break;
        case ClipChannel::Scale:
            _kind = Kind::Scale;
            break;
        case ClipChannel::Alpha:
            // Prefer the CanvasGroup, which changes the alpha of all graphics on and below the object.
            if (auto* group = transform->Get<CanvasGroup>()) {
                _target = group;
                _kind = Kind::GroupAlpha;
            } else {
                _target = transform->Get<Graphic>();
                _kind = Kind::GraphicAlpha;
            }
            break;
    }
}

Vec4 AnimatedProperty::Read() const {
    Component* target = _target.Get();
    if (!target) return Vec4(0);

    // The casts are safe: the constructor has set _kind to match the class of the target.
    switch (_kind) {
        case Kind::Position:
            return Vec4(static_cast<Transform*>(target)->LocalPosition(), 0);
        case Kind::Rotation: {
            const Quat rotation = static_cast<Transform*>(target)->LocalRotation();
            return {rotation.x, rotation.y, rotation.z, rotation.w};
        }
        case Kind::Scale:
            return Vec4(static_cast<Transform*>(target)->LocalScale(), 0);
        case Kind::GroupAlpha:
            return Vec4(static_cast<CanvasGroup*>(target)->Alpha());
        case Kind::GraphicAlpha:
            return Vec4(static_cast<Graphic*>(target)->Color().a);
    }
    return Vec4(0);
}

void AnimatedProperty::Write(Vec4 value) const {
    Component* target = _target.Get();
    if (!target || Read() == value) return;  // do not mark the target as changed if the value is the same

    // The casts are safe: the constructor has set _kind to match the class of the target.
    switch (_kind) {
        case Kind::Position:
            static_cast<Transform*>(target)->SetLocalPosition(Vec3(value));
            break;
        case Kind::Rotation:
            static_cast<Transform*>(target)->SetLocalRotation(Quat(value.w, value.x, value.y, value.z));
            break;
        case Kind::Scale:
            static_cast<Transform*>(target)->SetLocalScale(Vec3(value));
            break;
        case Kind::GroupAlpha:
            static_cast<CanvasGroup*>(target)->SetAlpha(value.x);
            break;
        case Kind::GraphicAlpha: {
            auto* graphic = static_cast<Graphic*>(target);
            graphic->SetColor(graphic->Color().WithAlpha(value.x));
            break;
        }
    }
}

}  // namespace Engine
