/*
 * Throws out particles, moves and ages them, and draws them as quads that face the camera. While
 * there is something to move and a display to show it, OnLateFrame advances the system frame by
 * frame. Otherwise it gives up its tick and notes the time in waitingSince, and UpToDate makes up
 * for what was missed once somebody asks. Both go through Advance, which cuts time into short
 * steps; each flies, ages and removes particles before new ones come out. Particles are kept in
 * the world's space or in the system's own, and gravity, emission and drawing must agree on which.
 */
#include "engine/graphics/ParticleSystem.h"
#include "engine/core/Describe.h"
#include "engine/core/Random.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Graphics.h"
#include "engine/scene/Node.h"
#include "engine/scene/Ticks.h"
#include "engine/scene/Time.h"

#include <glm/geometric.hpp>
#include <glm/matrix.hpp>

namespace Engine
{

namespace
{

constexpr float Gravity = -9.81f;
constexpr float LongestStep = 0.1f; // a long Simulate() must not throw everything out at one place

} // namespace

template <class Call> void ParticleSystem::ForEach(const ParticleSystem& top, bool withChildren, Call&& call)
{
    if (!withChildren)
    {
        call(const_cast<ParticleSystem&>(top));
        return;
    }
    for (ParticleSystem* system : top.GetNode().GetAllInChildren<ParticleSystem>(true))
    {
        call(*system);
    }
}

// Begins a round: the delay runs again and the burst is due again. Particles already out are left
// alone; who wants them gone clears them too.
void ParticleSystem::Restart()
{
    time = 0;
    delay = startDelay;
    owed = 0;
    isRoundNew = true;
}

// A paused system goes on where it was, a stopped one begins a new round.
void ParticleSystem::Play(bool withChildren)
{
    ForEach(*this, withChildren,
            [](ParticleSystem& system)
            {
                if (system.IsStopped())
                {
                    system.Restart();
                }
                system.state = State::Playing;
                system.WaitNoLonger();
            });
}

void ParticleSystem::Pause(bool withChildren)
{
    // A stopped system stays stopped: paused, its last particles would hang in the air, as
    // IsMoving says no for it.
    ForEach(*this, withChildren,
            [](ParticleSystem& system) { system.state = system.IsPlaying() ? State::Paused : system.state; });
}

void ParticleSystem::Stop(bool withChildren, bool clears)
{
    // Missed time is made up while the old state still holds, or what should have come out in it
    // would be lost. When clearing, that work would be thrown away.
    ForEach(*this, withChildren,
            [clears](ParticleSystem& system)
            {
                (clears ? system : system.UpToDate()).state = State::Stopped;
                if (clears)
                {
                    system.particles.clear();
                }
            });
}

void ParticleSystem::Clear(bool withChildren)
{
    // Brought up to date first, or the time missed before the clearing would put particles back
    // after it.
    ForEach(*this, withChildren, [](ParticleSystem& system) { system.UpToDate().particles.clear(); });
}

void ParticleSystem::Simulate(float seconds, bool withChildren, bool restarts)
{
    ForEach(*this, withChildren,
            [&](ParticleSystem& system)
            {
                if (restarts)
                {
                    system.particles.clear();
                    system.Restart();
                }
                else
                {
                    system.UpToDate();
                }
                // Only a playing system emits, so it plays for as long as Advance runs. It ends
                // paused even where its round ran out on the way, and keeps that picture until
                // somebody plays it.
                system.state = State::Playing;
                system.Advance(seconds);
                system.state = State::Paused;
            });
}

bool ParticleSystem::IsLive(bool withChildren) const
{
    bool isLive = false;
    ForEach(*this, withChildren,
            [&](const ParticleSystem& system) { isLive |= system.IsPlaying() || !system.particles.empty(); });
    return isLive;
}

void ParticleSystem::OnEnabled()
{
    particles.clear();
    random = Engine::Random::BeginLooks();
    Restart();
    state = playsOnAwake ? State::Playing : State::Stopped;
    WaitNoLonger();
}

// Time waited until now is dropped, not made up. If there is nothing to do after all, the next
// OnLateFrame gives the tick up again.
void ParticleSystem::WaitNoLonger()
{
    waitingSince.reset();
    Ticks::MarkUsed(*this, Ticks::Late);
}

void ParticleSystem::OnLateFrame()
{
    const float delta = usesUnscaledTime ? Time::UnscaledDelta() : Time::Delta();
    if (IsMoving() && Display::IsOpen())
    {
        Advance(delta);
        return;
    }
    Ticks::MarkUnused(*this, Ticks::Late);
    // This frame's time hasn't been advanced, so the wait begins before it: at 10 with a delta of
    // 0.02 it is 9.98, and asked at 12, UpToDate advances by 2.02.
    waitingSince = GetNow() - delta;
}

// Const, so that what only reads can call it too. The wait starts anew at the present before
// Advance runs, so no time is counted twice; for a system that isn't moving the missed time just
// passes.
ParticleSystem& ParticleSystem::UpToDate() const
{
    auto& self = const_cast<ParticleSystem&>(*this);
    if (waitingSince)
    {
        const double now = GetNow();
        const double missed = now - *std::exchange(self.waitingSince, now);
        if (IsMoving())
        {
            self.Advance(static_cast<float>(missed));
        }
    }
    return self;
}

// After a stop the particles that are out still live to their end, so such a system moves until
// the last is gone.
bool ParticleSystem::IsMoving() const
{
    return state == State::Playing || (state == State::Stopped && !particles.empty());
}

double ParticleSystem::GetNow() const
{
    return usesUnscaledTime ? Time::UnscaledNow() : Time::Now();
}

void ParticleSystem::Advance(float seconds)
{
    seconds = std::min(seconds, 60.0f); // a minute shows all that it can show
    // 0.25 seconds go as 0.1, 0.1 and 0.05. Emission comes last in a step: the dead have made room
    // by then, and new particles start at age 0 without having flown. If the round ends in one
    // step, the others only move and age what is left.
    while (seconds > 0)
    {
        const float step = std::min(seconds, LongestStep);
        seconds -= step;
        if (Display::IsOpen())
        {
            Fly(step);
        }
        for (Particle& particle : particles)
        {
            particle.age += step;
        }
        std::erase_if(particles, [](const Particle& particle) { return particle.age >= particle.lifetime; });
        if (state == State::Playing)
        {
            AdvanceRound(step);
        }
    }
}

/// Where they are makes no difference but to who sees them.
void ParticleSystem::Fly(float seconds)
{
    // Finding the pull can take the inverse of a matrix, so it is left out where nothing would
    // fall.
    const bool areFalling = gravityModifier != 0 && !particles.empty();
    const Vector3 fall = areFalling ? GetGravity() * seconds : Vector3(0);
    for (Particle& particle : particles)
    {
        particle.velocity += fall;
        particle.position += particle.velocity * seconds;
    }
}

// In the system's own space the pull is turned and scaled back, as drawing applies the place
// again: at scale 2 it is -4.905 here and -9.81 on the screen.
Vector3 ParticleSystem::GetGravity() const
{
    const Vector3 pull(0, Gravity * gravityModifier, 0);
    const glm::mat3 place(GetPlace());
    // Things that pop up start at no size at all, where nothing has a way back.
    return usesWorldSpace || glm::determinant(place) == 0 ? pull : glm::inverse(place) * pull;
}

void ParticleSystem::AdvanceRound(float seconds)
{
    // The step in which the delay runs out emits nothing; the round starts with the next.
    if (delay > 0)
    {
        delay -= seconds;
        return;
    }
    if (std::exchange(isRoundNew, false))
    {
        Emit(burst);
    }
    // Fractions are carried over: at a rate of 25 and steps of 0.1, 2.5 are owed, 2 come out, and
    // with the half left over the next step gives 3. The limit of a million keeps the conversion
    // to int in range. Whole ones that found no room under maxParticles are dropped, not owed.
    owed += std::max(rate, 0.0f) * seconds;
    Emit(static_cast<int>(std::min(owed, 1e6f)));
    owed -= std::floor(owed);
    time += seconds;
    if (time < duration)
    {
        return;
    }
    isRoundNew = loops;
    // What went beyond the end counts for the next round: with a duration of 1, 1.05 becomes 0.05.
    // The smallest divisor keeps a duration of 0 from giving a NaN.
    time = loops ? std::fmod(time, std::max(duration, 0.001f)) : duration;
    state = loops ? State::Playing : State::Stopped;
}

void ParticleSystem::Emit(int count)
{
    count = std::min(count, maxParticles - static_cast<int>(particles.size()));
    if (count <= 0)
    {
        return;
    }
    // In the world's space a particle gets its place at birth and doesn't follow the node later.
    // Otherwise it stays in the system's space, and DrawPart applies the place of the moment.
    const Matrix4 place = usesWorldSpace && Display::IsOpen() ? GetPlace() : Matrix4(1);
    for (int i = 0; i < count; ++i)
    {
        particles.push_back(MakeParticle(place));
    }
}

void ParticleSystem::FindStart(Vector3& position, Vector3& direction)
{
    // A direction of length 1, evenly spread over the ball: equal slices of height have equal
    // shares of its surface. A height of 0.6 leaves a width of 0.8.
    const auto drawInBall = [this]
    {
        const float height = Random() * 2 - 1;
        const float turn = Random() * 2 * Pi;
        const float width = std::sqrt(1 - height * height);
        return Vector3(std::cos(turn) * width, std::sin(turn) * width, height);
    };
    const float turn = Random() * 2 * Pi;
    const Vector3 around(std::cos(turn), std::sin(turn), 0);
    switch (shape)
    {
    case Shape::Point:
        direction = drawInBall();
        break;
    case Shape::Sphere:
        direction = drawInBall();
        // Volume grows with the cube of the radius, so the cube root spreads them evenly; without
        // it they would crowd in the middle. 0.125 gives half the radius.
        position = direction * shapeRadius * std::cbrt(Random());
        break;
    case Shape::Cone:
    {
        // The root does the same for the area of a disc. One share sets both place and lean: at
        // 0.5 and an angle of 30 degrees a particle starts halfway out and leans 15, while one in
        // the middle goes straight along z.
        const float share = std::sqrt(Random());
        const float angle = shapeAngle * Radians * share;
        position = around * shapeRadius * share;
        direction = around * std::sin(angle) + Vector3(0, 0, std::cos(angle));
        break;
    }
    case Shape::Box:
        // A cube of side 1 about the origin, which shapeScale stretches. The direction stays as
        // the caller set it, along z.
        position = Vector3(Random(), Random(), Random()) - 0.5f;
        break;
    case Shape::Circle:
        position = around * shapeRadius;
        direction = around;
        break;
    }
    position *= shapeScale;
    if (scalingMode == Scaling::Shape)
    {
        // Here the node's scale spreads the starting places alone; GetScaleOfSizes gives 1 in this
        // mode, so sizes and speeds don't grow.
        position *= GetNode().GetScale();
    }
}

ParticleSystem::Particle ParticleSystem::MakeParticle(const Matrix4& place)
{
    Vector3 position(0);
    Vector3 direction(0, 0, 1);
    if (Display::IsOpen())
    {
        FindStart(position, direction);
    }
    // The mat3 below drops the translation, so speed is turned and scaled but not moved. A
    // lifetime is at least 0.001, since DrawPart divides by it.
    const float speed = Draw(startSpeed);
    return {TransformPoint(place, position),
            glm::mat3(place) * direction * speed,
            0,
            std::max(Draw(startLifetime), 0.001f),
            Draw(startSize),
            Draw(startRotation) * Radians};
}

Vector3 ParticleSystem::GetScaleOfSizes() const
{
    return scalingMode == Scaling::Hierarchy ? GetNode().GetScale()
           : scalingMode == Scaling::Local   ? GetNode().GetLocalScale()
                                             : Vector3(1);
}

Matrix4 ParticleSystem::GetPlace() const
{
    return Compose(GetNode().GetPosition(), GetNode().GetRotation(), GetScaleOfSizes());
}

float ParticleSystem::Draw(const Range& range)
{
    return range.IsConstant() ? range.min : range.min + (range.max - range.min) * Random();
}

// A xorshift: a state of 0 would stay 0 for good, so the seed must be another number. Without the
// low 8 bits, 24 are left, which a float holds exactly, and the result runs from 0 to just below
// 1.
float ParticleSystem::Random()
{
    random ^= random << 13;
    random ^= random >> 17;
    random ^= random << 5;
    return static_cast<float>(random >> 8) / 16777216.0f;
}

void ParticleSystem::DrawPart(size_t)
{
    // The first columns of the camera's matrix are its right and up in the world, which span the
    // quads.
    const Matrix4 viewToWorld = glm::inverse(Graphics::GetView().worldToView);
    const Vector3 right(viewToWorld[0]);
    const Vector3 up(viewToWorld[1]);
    const Vector3 ahead(viewToWorld[2]);
    const Matrix4 place = usesWorldSpace ? Matrix4(1) : GetPlace();
    const Vector3 scales = GetScaleOfSizes();
    // The largest of the three, so that quads stay square under an uneven scale.
    const float scale = std::max({std::abs(scales.x), std::abs(scales.y), std::abs(scales.z)});
    const int pictures = std::max(sheetColumns, 1) * std::max(sheetRows, 1);
    const Vector2 pictureSize(1.0f / static_cast<float>(std::max(sheetColumns, 1)),
                              1.0f / static_cast<float>(std::max(sheetRows, 1)));
    quads.Clear();
    QuadBuffer::Corner* corner = quads.Add(particles.size());
    for (const Particle& particle : particles)
    {
        const float share = particle.age / particle.lifetime;
        // Halved, because x and y reach from the center to the edges.
        const float size = particle.size * scale *
                           (sizeOverLifetime.keys.empty() ? 1 : sizeOverLifetime.Evaluate(share)) / 2;
        const Color tint = Lerp(Color(), endColor, share);
        Color color{startColor.r * tint.r, startColor.g * tint.g, startColor.b * tint.b,
                    startColor.a * tint.a};
        color.a *= alphaOverLifetime.keys.empty() ? 1 : alphaOverLifetime.Evaluate(share);
        Vector3 x = (right * std::cos(particle.rotation) + up * std::sin(particle.rotation)) * size;
        Vector3 y = (up * std::cos(particle.rotation) - right * std::sin(particle.rotation)) * size;
        const Vector3 velocity = glm::mat3(place) * particle.velocity;
        // A stretched quad lies along its flight instead of its rotation, and the cross product
        // keeps its width square to the view. With half a size of 0.1, a speed of 4 and a stretch
        // of 0.5, it reaches 1.1 each way. Below the limit there is no direction worth
        // normalizing.
        if (stretch > 0 && glm::length(velocity) > 1e-4f)
        {
            y = Normalized(velocity) * (size + glm::length(velocity) * stretch / 2);
            x = Normalized(glm::cross(velocity, ahead)) * size;
        }
        // Pictures are spread evenly over the lifetime and counted from the top left, while v runs
        // upwards. In a sheet of 4 by 2, picture 5 is in column 1 of the lower row and starts at
        // (0.25, 0). The min guards against a share rounded up to 1.
        const int picture = std::min(static_cast<int>(share * static_cast<float>(pictures)), pictures - 1);
        const Vector2 start(static_cast<float>(picture % std::max(sheetColumns, 1)) * pictureSize.x,
                            1 - static_cast<float>(picture / std::max(sheetColumns, 1) + 1) * pictureSize.y);
        const Vector3 center = TransformPoint(place, particle.position);
        for (const Vector2& uv : Graphics::UnitSquareCorners)
        {
            corner->position = center + x * (uv.x * 2 - 1) + y * (uv.y * 2 - 1);
            corner->uv = start + uv * pictureSize;
            corner->color = QuadBuffer::Pack(color);
            ++corner;
        }
    }
    quads.Draw();
}

} // namespace Engine

DESCRIBE_ENUM(Engine::ParticleSystem::Scaling, Hierarchy, Local, Shape)
DESCRIBE_ENUM(Engine::ParticleSystem::Shape, Point, Sphere, Cone, Box, Circle)

namespace
{

using Range = Engine::ParticleSystem::Range;

// One number, and for content the two that it lies between: [1, 2].
template <Range Engine::ParticleSystem::*field> float GetOne(Engine::ParticleSystem& self)
{
    // Of a true range this is the lower end alone.
    return (self.*field).min;
}
template <Range Engine::ParticleSystem::*field> void SetOne(Engine::ParticleSystem& self, float value)
{
    // Takes the place of both ends, so a range set before is gone.
    self.*field = Range(value);
}
template <Range Engine::ParticleSystem::*field> std::array<float, 2> GetBoth(Engine::ParticleSystem& self)
{
    return {(self.*field).min, (self.*field).max};
}
template <Range Engine::ParticleSystem::*field>
void SetBoth(Engine::ParticleSystem& self, const std::array<float, 2>& values)
{
    self.*field = Range(values[0], values[1]);
}

} // namespace

DESCRIBE(Engine::ParticleSystem, Engine::Renderer)
{
    Field("duration", &Self::duration);
    Field("loop", &Self::loops);
    Field("playOnAwake", &Self::playsOnAwake);
    Field("useWorldSpace", &Self::usesWorldSpace);
    Field("useUnscaledTime", &Self::usesUnscaledTime);
    Field("startDelay", &Self::startDelay);
    // These four and the four pairs below them reach the same fields, so whichever is set last
    // holds.
    Property("startLifetime", &GetOne<&Self::startLifetime>, &SetOne<&Self::startLifetime>);
    Property("startSpeed", &GetOne<&Self::startSpeed>, &SetOne<&Self::startSpeed>);
    Property("startSize", &GetOne<&Self::startSize>, &SetOne<&Self::startSize>);
    Property("startRotation", &GetOne<&Self::startRotation>, &SetOne<&Self::startRotation>);
    Stored("lifetimes", &GetBoth<&Self::startLifetime>, &SetBoth<&Self::startLifetime>);
    Stored("speeds", &GetBoth<&Self::startSpeed>, &SetBoth<&Self::startSpeed>);
    Stored("sizes", &GetBoth<&Self::startSize>, &SetBoth<&Self::startSize>);
    Stored("rotations", &GetBoth<&Self::startRotation>, &SetBoth<&Self::startRotation>);
    Field("startColor", &Self::startColor);
    Field("endColor", &Self::endColor);
    Field("gravityModifier", &Self::gravityModifier);
    Field("maxParticles", &Self::maxParticles);
    Field("emissionRate", &Self::rate);
    Field("burst", &Self::burst);
    Field("scalingMode", &Self::scalingMode);
    Field("shape", &Self::shape);
    Field("shapeScale", &Self::shapeScale);
    Field("shapeRadius", &Self::shapeRadius);
    Field("shapeAngle", &Self::shapeAngle);
    Field("sizeOverLifetime", &Self::sizeOverLifetime);
    Field("alphaOverLifetime", &Self::alphaOverLifetime);
    Field("stretch", &Self::stretch);
    Field("sheetColumns", &Self::sheetColumns);
    Field("sheetRows", &Self::sheetRows);
    Property("time", &Self::GetTime, &Self::SetTime);
    Property("isPlaying", &Self::IsPlaying);
    Property("isPaused", &Self::IsPaused);
    Property("isStopped", &Self::IsStopped);
    Property("particleCount", &Self::GetParticleCount);
    Method("IsAlive", &Self::IsLive);
    Method("Play", &Self::Play);
    // A pointer to a method doesn't carry its default arguments, so the call without any needs an
    // entry of its own; the plus turns the lambda into a plain function pointer.
    Method(
        "Play", +[](Self& self) { self.Play(); });
    Method("Pause", &Self::Pause);
    Method(
        "Pause", +[](Self& self) { self.Pause(); });
    Method("Stop", &Self::Stop);
    Method(
        "Stop", +[](Self& self) { self.Stop(); });
    Method("Clear", &Self::Clear);
    Method(
        "Clear", +[](Self& self) { self.Clear(); });
    Method("Simulate", &Self::Simulate);
}
