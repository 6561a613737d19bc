#include "engine/render/ParticleSystem.h"

#include "engine/core/Math.h"
#include "engine/core/TypeBuilder.h"
#include "engine/render/QuadShapes.h"
#include "engine/render/Sprite.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

constexpr float GrowthEndFraction = 0.15f, ShrinkStartFraction = 0.75f;  // of the lifetime

// Grows from 0 to slightly more than 1, and back to 1.
float EaseOutBack(float progress) {
    constexpr float Overshoot = 1.9f;
    const float t = progress - 1;
    return 1 + t * t * ((Overshoot + 1) * t + Overshoot);
}

float DefaultSizeFactor(float lifeFraction) {
    if (lifeFraction < GrowthEndFraction) return EaseOutBack(lifeFraction / GrowthEndFraction);
    if (lifeFraction < ShrinkStartFraction) return 1;
    const float shrinkProgress = (lifeFraction - ShrinkStartFraction) / (1 - ShrinkStartFraction);
    return 1 - shrinkProgress * shrinkProgress;
}

// Where a particle starts and in which direction it moves, in the space of the object.
struct ParticleStart {
    Vec3 Position{0}, Direction{0, 0, 1};
};

// Returns a point within a sphere, and the direction away from the center.
ParticleStart RandomStartInSphere(float radius, RandomGenerator& random) {
    ParticleStart start;
    const Vec3 point = RandomPointInSphere(random);
    if (point != Vec3(0)) start.Direction = glm::normalize(point);
    start.Position = point * radius;
    return start;
}

// Returns a point on a disc. Directions are forward in the center, and lean outwards towards the border.
ParticleStart RandomStartInCone(float radius, float coneAngle, RandomGenerator& random) {
    const float azimuth = random.Range(0.f, 2 * glm::pi<float>());
    const float radiusFraction = std::sqrt(random.Range(0.f, 1.f));  // the square root spreads the particles evenly over the disc
    const Vec3 outward(std::cos(azimuth), std::sin(azimuth), 0), forward(0, 0, 1);
    const float angleFromAxis = glm::radians(coneAngle) * radiusFraction;

    ParticleStart start;
    start.Direction = outward * std::sin(angleFromAxis) + forward * std::cos(angleFromAxis);
    start.Position = outward * radiusFraction * radius;
    return start;
}

// Returns a point on a circle, and the direction away from the center. Particles with consecutive indices are spread evenly.
ParticleStart RandomStartOnRing(float radius, int particleIndex, RandomGenerator& random) {
    constexpr float GoldenAngle = 2.39996f, Variation = 0.15f;  // radians
    const float azimuth = static_cast<float>(particleIndex) * GoldenAngle + random.Range(-Variation, Variation);
    const Vec3 outward(std::cos(azimuth), std::sin(azimuth), 0);
    return {.Position = outward * radius, .Direction = outward};
}

ParticleStart RandomStart(ParticleShape shape, float radius, float coneAngle, int particleIndex, RandomGenerator& random) {
    switch (shape) {
        case ParticleShape::Sphere:
            return RandomStartInSphere(radius, random);
        case ParticleShape::Cone:
            return RandomStartInCone(radius, coneAngle, random);
        case ParticleShape::Ring:
            return RandomStartOnRing(radius, particleIndex, random);
        case ParticleShape::Point:
            break;
    }
    return {};  // start at the object, and move forward
}

}  // namespace

void ParticleSystem::Describe(TypeBuilder<ParticleSystem>& type) {
    type.Base<Renderer>()
        .Field<&ParticleSystem::_Sprite>("_Sprite")
        .Field<&ParticleSystem::_BurstCount>("_Burst")
        .Field<&ParticleSystem::_EmissionRate>("_Rate")
        .Field<&ParticleSystem::_Duration>("_Duration")
        .Field<&ParticleSystem::_Looping>("_Looping")
        .Field<&ParticleSystem::_PlayOnEnable>("_PlayOnEnable")
        .Field<&ParticleSystem::_IgnoreTimeScale>("_IgnoreTimeScale")
        .Field<&ParticleSystem::_WorldSpace>("_WorldSpace")
        .Field<&ParticleSystem::_Lifetime>("_Lifetime")
        .Field<&ParticleSystem::_Speed>("_Speed")
        .Field<&ParticleSystem::_Size>("_Size")
        .Field<&ParticleSystem::_StartRotation>("_Turn")
        .Field<&ParticleSystem::_Colors>("_Colors")
        .Field<&ParticleSystem::_Gravity>("_Gravity")
        .Field<&ParticleSystem::_Drag>("_Drag")
        .Field<&ParticleSystem::_Shape>("_Shape")
        .Field<&ParticleSystem::_ConeAngle>("_Angle")
        .Field<&ParticleSystem::_Radius>("_Radius")
        .Field<&ParticleSystem::_Offset>("_Offset")
        .Field<&ParticleSystem::_SizeOverLife>("_SizeOverLife")
        .Field<&ParticleSystem::_Stretch>("_Stretch")
        .Field<&ParticleSystem::_DepthOffset>("_Pull")
        .Field<&ParticleSystem::_isBehindFigures>("_BehindFigures")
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

template <class Action> void ParticleSystem::ForEachSystem(bool withChildren, Action action) {
    if (!withChildren) {
        action(*this);
        return;
    }
    std::vector<ParticleSystem*> systems;
    GetSceneObject().GetAllInTree(systems);
    for (ParticleSystem* system : systems) action(*system);
}

void ParticleSystem::Play(bool withChildren) {
    ForEachSystem(withChildren, [](ParticleSystem& system) {
        if (system._isEmitting || !system.IsActiveAndEnabled()) return;
        system._isEmitting = true;
        system._elapsed = 0;
        system._particleFraction = 0;
        system.Emit(system._BurstCount);
    });
}

void ParticleSystem::Stop(bool withChildren) {
    ForEachSystem(withChildren, [](ParticleSystem& system) { system._isEmitting = false; });
}

void ParticleSystem::Emit(const EmitSettings& settings, int count) {
    const int freeCount = _MaximumCount - static_cast<int>(_particles.size());
    for (int i = 0; i < std::min(count, freeCount); ++i) _particles.push_back(MakeParticle(settings));
}

Particle ParticleSystem::MakeParticle(const EmitSettings& settings) {
    const ParticleStart start = RandomStart(_Shape, _Radius, _ConeAngle, static_cast<int>(_particles.size()), _random);
    const bool startsExactlyAtPosition = settings.Position && !settings.ApplyShape;
    const Vec3 localStart = startsExactlyAtPosition ? Vec3(0) : start.Position + _Offset;

    const auto randomInRange = [this](Vec2 range) { return _random.Range(range.x, range.y); };
    Particle particle{};
    particle.Position = ToParticleSpace(localStart, settings.Position);
    particle.Velocity = start.Direction * randomInRange(_Speed);
    particle.StartSize = randomInRange(_Size);
    particle.Rotation = randomInRange(_StartRotation);
    particle.Lifetime = randomInRange(_Lifetime);
    particle.StartColor = settings.StartColor.value_or(RandomColor());

    if (_WorldSpace) {
        particle.Velocity = GetTransform().VectorToWorld(particle.Velocity);
        particle.StartSize *= std::abs(GetTransform().WorldScale().y);
    }
    return particle;
}

Color ParticleSystem::RandomColor() {
    if (_Colors.empty()) return {1, 1, 1};
    return _Colors[static_cast<std::size_t>(_random.Range(0, static_cast<int>(_Colors.size())))];
}

Vec3 ParticleSystem::ToParticleSpace(Vec3 localStart, const std::optional<Vec3>& worldPosition) const {
    const Transform& transform = GetTransform();
    if (_WorldSpace) return worldPosition ? *worldPosition + transform.VectorToWorld(localStart) : transform.PointToWorld(localStart);
    return worldPosition ? transform.PointToLocal(*worldPosition) + localStart : localStart;
}

// In the first frame, the age grows by a limited amount. Otherwise, a particle with a short lifetime could vanish in a slow frame before it
// is ever drawn.
static void AdvanceAge(Particle& particle, float delta) {
    const bool isFirstFrame = particle.Age == 0;
    particle.Age += isFirstFrame ? std::min(delta, particle.Lifetime * GrowthEndFraction) : delta;
}

void ParticleSystem::Advance(float scaledDelta, float unscaledDelta) {
    const float delta = _IgnoreTimeScale ? unscaledDelta : scaledDelta;
    const float dragFactor = std::exp(-_Drag * delta);
    const Vec3 velocityChange(0, -_Gravity * delta, 0);

    for (Particle& particle : _particles) {
        AdvanceAge(particle, delta);
        particle.Velocity = particle.Velocity * dragFactor + velocityChange;
        particle.Position += particle.Velocity * delta;
    }

    // The number of particles is limited, so remove old particles before new ones are emitted.
    std::erase_if(_particles, [](const Particle& particle) { return particle.Age >= particle.Lifetime; });
    if (_isEmitting) EmitAtRate(delta);
}

void ParticleSystem::EmitAtRate(float delta) {
    const bool isEndless = _Looping && _Duration <= 0;
    const float remainingDuration = std::max(_Duration - _elapsed, 0.f);
    const float emissionSeconds = isEndless ? delta : std::min(delta, remainingDuration);

    // Emit whole particles, and keep the fraction for the next frame.
    const float particleCount = _particleFraction + _EmissionRate * emissionSeconds;
    const int wholeCount = static_cast<int>(particleCount);
    _particleFraction = particleCount - static_cast<float>(wholeCount);
    Emit(wholeCount);

    _elapsed += delta;
    if (isEndless || _elapsed < _Duration) return;
    if (!_Looping) {
        _isEmitting = false;
        return;
    }

    // Begin the next loop.
    _elapsed = std::fmod(_elapsed, _Duration);
    Emit(_BurstCount);
}

float ParticleSystem::CurrentSize(const Particle& particle) const {
    const float lifeFraction = particle.Lifetime > 0 ? particle.Age / particle.Lifetime : 1;
    const float factor = _SizeOverLife.Keys().empty() ? DefaultSizeFactor(lifeFraction) : _SizeOverLife.Evaluate(lifeFraction);
    return particle.StartSize * factor;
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

// Returns the angle in radians. If _Stretch is set, particles point along their velocity.
float ParticleSystem::AngleOnScreen(const Particle& particle, const ViewPoint& view) const {
    if (_Stretch <= 0) return glm::radians(particle.Rotation);
    const Mat4& toWorld = GetTransform().LocalToWorld();
    const Vec3 velocity = _WorldSpace ? particle.Velocity : Vec3(toWorld * Vec4(particle.Velocity, 0));
    return std::atan2(glm::dot(velocity, view.Up), glm::dot(velocity, view.Right));
}

void ParticleSystem::AddToDrawList(const Camera&, DrawList& list) {
    if (_particles.empty()) return;
    if (!_Sprite) _Sprite = Sprite::PlaceholderFor(*this);
    const Vec3 sortingPosition = _WorldSpace ? _particles.front().Position : Vec3(GetTransform().LocalToWorld()[3]);
    const QuadDraw draw{.Material = Material(),
                        .PropertyOverrides = &PropertyOverrides(),
                        .MainTexture = _Sprite->Texture(),
                        .SortingOrder = SortingOrder(),
                        .IsBehindFigures = _isBehindFigures,
                        .Depth = list.View().Depth(sortingPosition)};
    QuadVertex* quads = list.AddQuads(draw, static_cast<int>(_particles.size())).data();
    FillQuads(quads, list.View());
}

void ParticleSystem::FillQuads(QuadVertex* quad, const ViewPoint& view) const {
    const Rect uvRect = UVRectOf(*_Sprite);
    const Bounds spriteBounds = _Sprite->LocalBounds();
    const Vec2 min(spriteBounds.min), max(spriteBounds.max);
    const float unitScale = 1 / std::max({max.x - min.x, max.y - min.y, 0.001f});  // makes the longer side of the sprite 1 unit long
    const Mat4& toWorld = GetTransform().LocalToWorld();
    const float objectScale = _WorldSpace ? 1 : std::abs(GetTransform().WorldScale().y);

    for (const Particle& particle : _particles) {
        const Vec3 center = _WorldSpace ? particle.Position : Vec3(toWorld * Vec4(particle.Position, 1));
        const float stretchFactor = _Stretch > 0 ? 1 + _Stretch * glm::length(particle.Velocity) : 1;
        const float scaleY = CurrentSize(particle) * objectScale * unitScale;
        const float scaleX = scaleY * stretchFactor;

        // The sides of the quad, relative to the center of the particle.
        const float left = min.x * scaleX, right = max.x * scaleX;
        const float bottom = min.y * scaleY, top = max.y * scaleY;

        const QuadAxes axes = AxesOf(particle, view);
        const auto cornerAt = [&](float x, float y) {
            return MovedTowardsCamera(view, center + axes.Right * x + axes.Up * y, _DepthOffset);
        };
        const Vec3 corners[] = {cornerAt(left, bottom), cornerAt(left, top), cornerAt(right, top), cornerAt(right, bottom)};
        FillQuad(quad, corners, uvRect, particle.StartColor);
        quad += DrawList::VerticesPerQuad;
    }
}

ParticleSystem::QuadAxes ParticleSystem::AxesOf(const Particle& particle, const ViewPoint& view) const {
    const float angle = AngleOnScreen(particle, view);
    const float cosine = std::cos(angle), sine = std::sin(angle);
    return {.Right = view.Right * cosine + view.Up * sine, .Up = view.Up * cosine - view.Right * sine};
}

}  // namespace Engine
