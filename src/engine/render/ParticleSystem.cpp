#include "engine/render/ParticleSystem.h"

#include "engine/core/Math.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/QuadShapes.h"
#include "engine/render/Sprite.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

constexpr float GrowthEnd = 0.15f, ShrinkStart = 0.75f;  // as fractions of the lifetime

float DefaultSizeFactor(float life) {
    if (life < GrowthEnd) {
        constexpr float Overshoot = 1.9f;
        const float t = life / GrowthEnd - 1;
        return 1 + t * t * ((Overshoot + 1) * t + Overshoot);
    }
    if (life < ShrinkStart) return 1;
    const float t = (life - ShrinkStart) / (1 - ShrinkStart);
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

void ParticleSystem::OnWake() { _random.Seed(InstanceId()); }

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
    GetSceneObject().GetAllInTree(systems);
    for (ParticleSystem* system : systems) work(*system);
}

void ParticleSystem::Play(bool withChildren) {
    ForEach(withChildren, [](ParticleSystem& system) {
        if (system._isEmitting || !system.IsActiveAndEnabled()) return;
        system._isEmitting = true;
        system._elapsed = system._dueParticles = 0;
        system.Emit(system._Burst);
    });
}

void ParticleSystem::Stop(bool withChildren) {
    ForEach(withChildren, [](ParticleSystem& system) { system._isEmitting = false; });
}

void ParticleSystem::Emit(const EmitSettings& settings, int count) {
    const int freeCount = _MaximumCount - static_cast<int>(_particles.size());
    for (int i = 0; i < std::min(count, freeCount); ++i) _particles.push_back(MakeParticle(settings));
}

Particle ParticleSystem::MakeParticle(const EmitSettings& settings) {
    Particle particle{};
    Vec3 offset(0), direction(0, 0, 1);
    if (_Shape == ParticleShape::Ball) {
        const Vec3 point = RandomPointInSphere(_random);
        direction = point == Vec3(0) ? direction : glm::normalize(point);
        offset = point * _Radius;
    } else if (_Shape == ParticleShape::Cone) {
        const float azimuth = _random.Range(0.f, 2 * glm::pi<float>()), distance = std::sqrt(_random.Range(0.f, 1.f));
        const Vec3 radial(std::cos(azimuth), std::sin(azimuth), 0);
        const float angle = glm::radians(_Angle) * distance;
        direction = radial * std::sin(angle) + direction * std::cos(angle);
        offset = radial * distance * _Radius;
    }
    if (settings.Position && !settings.ApplyShape) offset = Vec3(0);

    auto randomIn = [this](Vec2 range) { return _random.Range(range.x, range.y); };
    particle.Velocity = direction * randomIn(_Speed);
    particle.StartSize = randomIn(_Size);
    particle.Rotation = randomIn(_Turn);
    particle.Lifetime = randomIn(_Lifetime);
    const Color defaultColor =
        _Colors.empty() ? Color(1, 1, 1) : _Colors[static_cast<std::size_t>(_random.Range(0, static_cast<int>(_Colors.size())))];
    particle.StartColor = settings.StartColor.value_or(defaultColor);

    const Transform& transform = GetTransform();
    if (_WorldSpace) {
        particle.Position = settings.Position ? *settings.Position + transform.VectorToWorld(offset) : transform.PointToWorld(offset);
        particle.Velocity = transform.VectorToWorld(particle.Velocity);
        particle.StartSize *= std::abs(transform.WorldScale().y);
    } else {
        particle.Position = settings.Position ? transform.PointToLocal(*settings.Position) + offset : offset;
    }
    return particle;
}

void ParticleSystem::Advance(float delta, float realDelta) {
    if (_IgnoreTimeScale) delta = realDelta;
    const float speedFactor = std::exp(-_Drag * delta);
    const Vec3 velocityChange(0, -_Gravity * delta, 0);
    for (Particle& particle : _particles) {
        // A slow frame can last longer than a particle lives. The first step ends at its full size at the latest, so that it is seen.
        particle.Age += particle.Age == 0 ? std::min(delta, particle.Lifetime * GrowthEnd) : delta;
        particle.Velocity = particle.Velocity * speedFactor + velocityChange;
        particle.Position += particle.Velocity * delta;
    }
    std::erase_if(_particles, [](const Particle& particle) { return particle.Age >= particle.Lifetime; });
    if (_isEmitting) UpdateEmission(delta);
}

void ParticleSystem::UpdateEmission(float delta) {
    const bool isEndless = _Looping && _Duration <= 0;
    const float remaining = isEndless ? delta : std::max(_Duration - _elapsed, 0.f);
    _dueParticles += _Rate * std::min(delta, remaining);
    const int count = static_cast<int>(_dueParticles);
    _dueParticles -= static_cast<float>(count);
    Emit(count);

    _elapsed += delta;
    if (isEndless || _elapsed < _Duration) return;
    if (!_Looping) {
        _isEmitting = false;
        return;
    }
    _elapsed = std::fmod(_elapsed, _Duration);
    Emit(_Burst);
}

float ParticleSystem::SizeAt(const Particle& particle) const {
    const float life = particle.Lifetime > 0 ? particle.Age / particle.Lifetime : 1;
    return particle.StartSize * (_SizeOverLife.Keys().empty() ? DefaultSizeFactor(life) : _SizeOverLife.Evaluate(life));
}

Bounds ParticleSystem::WorldBounds() const {
    const Vec3 position = GetTransform().Position();
    if (_particles.empty()) return {position, position};
    Bounds bounds{_particles.front().Position, _particles.front().Position};
    for (const Particle& particle : _particles) {
        const Vec3 halfSize(particle.StartSize / 2);
        bounds.Enclose({particle.Position - halfSize, particle.Position + halfSize});
    }
    return _WorldSpace ? bounds : TransformedBounds(bounds, GetTransform().LocalToWorld());
}

void ParticleSystem::Collect(const Camera&, DrawList& list) {
    if (_particles.empty()) return;
    if (!_Sprite) _Sprite = Sprite::PlaceholderFor(*this);
    const ViewPoint& view = list.View();
    const Ref<Engine::Material> material = Material();
    QuadDraw draw{
        .Material = material, .PropertyOverrides = &PropertyOverrides(), .MainTexture = _Sprite->Texture(), .SortingOrder = SortingOrder()};
    const Transform& transform = GetTransform();
    const Mat4& toWorld = transform.LocalToWorld();
    const float scale = _WorldSpace ? 1 : std::abs(transform.WorldScale().y);
    draw.Depth = view.Depth(_WorldSpace ? _particles.front().Position : Vec3(toWorld[3]));

    const Rect coordinates = UVRectOf(*_Sprite);
    const Bounds spriteBounds = _Sprite->LocalBounds();
    const Vec2 min(spriteBounds.min), max(spriteBounds.max);
    const Vec2 unitScale = Vec2(1) / std::max({max.x - min.x, max.y - min.y, 0.001f});  // makes the longer side of the sprite 1 unit long
    QuadVertex* quad = list.AddQuads(draw, static_cast<int>(_particles.size())).data();
    for (const Particle& particle : _particles) {
        const Vec3 center = _WorldSpace ? particle.Position : Vec3(toWorld * Vec4(particle.Position, 1));
        float angle = glm::radians(particle.Rotation), length = 1;
        if (_Stretch > 0) {
            const Vec3 velocity = _WorldSpace ? particle.Velocity : Vec3(toWorld * Vec4(particle.Velocity, 0));
            angle = std::atan2(glm::dot(velocity, view.Up), glm::dot(velocity, view.Right));
            length += _Stretch * glm::length(particle.Velocity);
        }
        const Vec3 right = view.Right * std::cos(angle) + view.Up * std::sin(angle);
        const Vec3 up = view.Up * std::cos(angle) - view.Right * std::sin(angle);
        const Vec2 size = SizeAt(particle) * scale * unitScale;
        auto corner = [&](float u, float v) {
            return MovedTowardsCamera(view, center + right * (u * size.x * length) + up * (v * size.y), _Pull);
        };
        FillQuad(quad, {corner(min.x, min.y), corner(min.x, max.y), corner(max.x, max.y), corner(max.x, min.y)}, coordinates,
                 particle.StartColor);
        quad += 4;
    }
}

}  // namespace Engine
