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
    if (!transform) return;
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
    if (!target || Read() == value) return;
    switch (_kind) {
        case Kind::Position:
            return static_cast<Transform*>(target)->SetLocalPosition(Vec3(value));
        case Kind::Rotation:
            return static_cast<Transform*>(target)->SetLocalRotation(Quat(value.w, value.x, value.y, value.z));
        case Kind::Scale:
            return static_cast<Transform*>(target)->SetLocalScale(Vec3(value));
        case Kind::GroupAlpha:
            return static_cast<CanvasGroup*>(target)->SetAlpha(value.x);
        case Kind::GraphicAlpha:
            return static_cast<Graphic*>(target)->SetColor(static_cast<Graphic*>(target)->Color().WithAlpha(value.x));
    }
}

}  // namespace Engine
