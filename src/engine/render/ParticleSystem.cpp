#include "engine/render/ParticleSystem.h"

#include "engine/core/Math.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/FlatShapes.h"
#include "engine/render/Sprite.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

constexpr float GrownAt = 0.15f;  // of the life
constexpr float ShrinksFrom = 0.75f;

float Pop(float life) {
    if (life < GrownAt) {
        constexpr float Overshoot = 1.9f;
        const float t = life / GrownAt - 1;
        return 1 + t * t * ((Overshoot + 1) * t + Overshoot);
    }
    if (life < ShrinksFrom) return 1;
    const float t = (life - ShrinksFrom) / (1 - ShrinksFrom);
    return 1 - t * t;
}

}  // namespace

void ParticleSystem::Describe(TypeBuilder<ParticleSystem>& type) {
    type.Base<Renderer>()
        .Field<&ParticleSystem::_Sprite>("_Sprite")
        .Field<&ParticleSystem::_Burst>("_Burst")
        .Field<&ParticleSystem::_Rate>("_Rate")
        .Field<&ParticleSystem::_Duration>("_Duration")
        .Field<&ParticleSystem::_Looping>("_Looping")
        .Field<&ParticleSystem::_PlayOnEnable>("_PlayOnEnable")
        .Field<&ParticleSystem::_IgnoreTimeScale>("_IgnoreTimeScale")
        .Field<&ParticleSystem::_WorldSpace>("_WorldSpace")
        .Field<&ParticleSystem::_Lifetime>("_Lifetime")
        .Field<&ParticleSystem::_Speed>("_Speed")
        .Field<&ParticleSystem::_Size>("_Size")
        .Field<&ParticleSystem::_Turn>("_Turn")
        .Field<&ParticleSystem::_Colors>("_Colors")
        .Field<&ParticleSystem::_Gravity>("_Gravity")
        .Field<&ParticleSystem::_Drag>("_Drag")
        .Field<&ParticleSystem::_Shape>("_Shape")
        .Field<&ParticleSystem::_Angle>("_Angle")
        .Field<&ParticleSystem::_Radius>("_Radius")
        .Field<&ParticleSystem::_SizeOverLife>("_SizeOverLife")
        .Field<&ParticleSystem::_Stretch>("_Stretch")
        .Field<&ParticleSystem::_Pull>("_Pull")
        .Field<&ParticleSystem::_MaximumCount>("_MaximumCount");
}

void ParticleSystem::OnWake() { _random.Seed(InstanceNumber()); }

void ParticleSystem::OnEnable() {
    Renderer::OnEnable();
    AddFrameEffect(*this);
    if (_PlayOnEnable) Play();
}

void ParticleSystem::OnDisable() {
    RemoveFrameEffect(*this);
    _particles.clear();
    _isEmitting = false;
    Renderer::OnDisable();
}

template <class Work> void ParticleSystem::ForEach(bool withChildren, Work work) {
    if (!withChildren) return work(*this);
    std::vector<ParticleSystem*> systems;
    GetSceneObject().GetBelow(systems);
    for (ParticleSystem* system : systems) work(*system);
}

void ParticleSystem::Play(bool withChildren) {
    ForEach(withChildren, [](ParticleSystem& system) {
        if (system._isEmitting || !system.IsActiveAndEnabled()) return;
        system._isEmitting = true;
        system._time = system._owed = 0;
        system.Emit(system._Burst);
    });
}

void ParticleSystem::Stop(bool withChildren) {
    ForEach(withChildren, [](ParticleSystem& system) { system._isEmitting = false; });
}

void ParticleSystem::Emit(const EmitSettings& settings, int count) {
    const int room = _MaximumCount - static_cast<int>(_particles.size());
    for (int i = 0; i < std::min(count, room); ++i) _particles.push_back(MakeOne(settings));
}

Particle ParticleSystem::MakeOne(const EmitSettings& settings) {
    Particle particle{};
    Vec3 place(0), direction(0, 0, 1);
    if (_Shape == ParticleShape::Ball) {
        const Vec3 inside = PointInSphere(_random);
        direction = inside == Vec3(0) ? direction : glm::normalize(inside);
        place = inside * _Radius;
    } else if (_Shape == ParticleShape::Cone) {
        const float around = _random.Range(0.f, 2 * glm::pi<float>()), away = std::sqrt(_random.Range(0.f, 1.f));
        const Vec3 side(std::cos(around), std::sin(around), 0);
        const float angle = glm::radians(_Angle) * away;
        direction = side * std::sin(angle) + direction * std::cos(angle);
        place = side * away * _Radius;
    }
    if (settings.Position && !settings.ApplyShape) place = Vec3(0);

    auto draw = [this](Vec2 range) { return _random.Range(range.x, range.y); };
    particle.Velocity = direction * draw(_Speed);
    particle.StartSize = draw(_Size);
    particle.Turn = draw(_Turn);
    particle.Lifetime = draw(_Lifetime);
    const Color authored =
        _Colors.empty() ? Color(1, 1, 1) : _Colors[static_cast<std::size_t>(_random.Range(0, static_cast<int>(_Colors.size())))];
    particle.StartColor = settings.StartColor.value_or(authored);

    const Transform& transform = GetTransform();
    if (_WorldSpace) {
        particle.Position = settings.Position ? *settings.Position + transform.VectorToWorld(place) : transform.PointToWorld(place);
        particle.Velocity = transform.VectorToWorld(particle.Velocity);
        particle.StartSize *= std::abs(transform.WorldScale().y);
    } else {
        particle.Position = settings.Position ? transform.PointToLocal(*settings.Position) + place : place;
    }
    return particle;
}

void ParticleSystem::Advance(float delta, float realDelta) {
    if (_IgnoreTimeScale) delta = realDelta;
    const float kept = std::exp(-_Drag * delta);
    const Vec3 fall(0, -_Gravity * delta, 0);
    for (Particle& particle : _particles) {
        // A flash may be shorter than a slow frame: the first step goes no further than its full size.
        particle.Age += particle.Age == 0 ? std::min(delta, particle.Lifetime * GrownAt) : delta;
        particle.Velocity = particle.Velocity * kept + fall;
        particle.Position += particle.Velocity * delta;
    }
    std::erase_if(_particles, [](const Particle& particle) { return particle.Age >= particle.Lifetime; });
    if (_isEmitting) EmitFor(delta);
}

void ParticleSystem::EmitFor(float delta) {
    const float left = _Duration > 0 ? std::max(_Duration - _time, 0.f) : _Looping ? delta : 0;
    _owed += _Rate * std::min(delta, left);
    const int due = static_cast<int>(_owed);
    _owed -= static_cast<float>(due);
    Emit(due);
    _time += delta;
    if (_time < _Duration || (_Looping && _Duration <= 0)) return;
    if (!_Looping) {
        _isEmitting = false;
        return;
    }
    _time = std::fmod(_time, _Duration);
    Emit(_Burst);
}

float ParticleSystem::SizeAt(const Particle& particle) const {
    const float life = particle.Lifetime > 0 ? particle.Age / particle.Lifetime : 1;
    return particle.StartSize * (_SizeOverLife.Keys().empty() ? Pop(life) : _SizeOverLife.Evaluate(life));
}

Bounds ParticleSystem::WorldBounds() const {
    const Vec3 middle = GetTransform().Position();
    if (_particles.empty()) return {middle, middle};
    Bounds bounds{_particles.front().Position, _particles.front().Position};
    for (const Particle& particle : _particles) {
        const Vec3 border(particle.StartSize / 2);
        bounds.Enclose({particle.Position - border, particle.Position + border});
    }
    return _WorldSpace ? bounds : BoundsAt(bounds, GetTransform().LocalToWorld());
}

void ParticleSystem::Collect(const Camera&, DrawList& into) {
    if (_particles.empty()) return;
    if (!_Sprite) _Sprite = Sprite::StandInFor(*this);
    const ViewPoint& view = into.View();
    const Ref<Engine::Material> material = Material();
    FlatDraw how{.Look = material, .Block = &Block(), .Picture = _Sprite->Texture(), .SortingOrder = SortingOrder()};
    const Transform& transform = GetTransform();
    const Mat4& place = transform.LocalToWorld();
    const float scale = _WorldSpace ? 1 : std::abs(transform.WorldScale().y);
    how.Depth = view.Depth(_WorldSpace ? _particles.front().Position : Vec3(place[3]));

    const Rect coordinates = CoordinatesOf(*_Sprite);
    const Bounds shape = _Sprite->LocalBounds();  // a particle's size is its picture's larger side
    const Vec2 min(shape.min), max(shape.max), unit = Vec2(1) / std::max({max.x - min.x, max.y - min.y, 0.001f});
    FlatVertex* quad = into.AddQuads(how, static_cast<int>(_particles.size())).data();
    for (const Particle& particle : _particles) {
        const Vec3 middle = _WorldSpace ? particle.Position : Vec3(place * Vec4(particle.Position, 1));
        float turn = glm::radians(particle.Turn), length = 1;
        if (_Stretch > 0) {
            const Vec3 way = _WorldSpace ? particle.Velocity : Vec3(place * Vec4(particle.Velocity, 0));
            turn = std::atan2(glm::dot(way, view.Up), glm::dot(way, view.Right));
            length += _Stretch * glm::length(particle.Velocity);
        }
        const Vec3 x = view.Right * std::cos(turn) + view.Up * std::sin(turn), y = view.Up * std::cos(turn) - view.Right * std::sin(turn);
        const Vec2 size = SizeAt(particle) * scale * unit;
        auto corner = [&](float u, float v) { return Pulled(view, middle + x * (u * size.x * length) + y * (v * size.y), _Pull); };
        FillQuad(quad, {corner(min.x, min.y), corner(min.x, max.y), corner(max.x, max.y), corner(max.x, min.y)}, coordinates,
                 particle.StartColor);
        quad += 4;
    }
}

}  // namespace Engine
