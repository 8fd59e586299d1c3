#pragma once

#include "engine/core/Curve.h"
#include "engine/graphics/QuadBuffer.h"
#include "engine/graphics/Renderer.h"

namespace Engine
{

/// Many small pictures that are born in a shape, fly, change and fade. It draws them itself, with its
/// material. Where there is no display, it only catches up when somebody asks.
class ParticleSystem : public Renderer
{
public:
    enum class Scaling
    {
        Hierarchy, // sizes and ways follow the node and its parents
        Local,     // the node alone
        Shape      // only where they are born
    };
    enum class Shape
    {
        Point,
        Sphere,
        Cone, // along the node's z axis
        Box,
        Circle // in the node's x-y plane
    };
    /// Between the two, a new draw for each particle.
    struct Range
    {
        float min = 0;
        float max = 0;
        Range() = default;
        Range(float value) : min(value), max(value) {}
        Range(float min, float max) : min(min), max(max) {}
        bool IsConstant() const { return min == max; }
    };

    float duration = 5;
    bool loops = true;
    bool playsOnAwake = true;
    bool usesWorldSpace = false;
    bool usesUnscaledTime = false;
    float startDelay = 0;
    Range startLifetime{5};
    Range startSpeed{5};
    Range startSize{1};
    Range startRotation{0}; // degrees
    Color startColor;
    float gravityModifier = 0;
    int maxParticles = 1000;
    float rate = 10; // a second
    int burst = 0;   // at the start of each round
    Scaling scalingMode = Scaling::Local;
    Shape shape = Shape::Cone;
    Vector3 shapeScale{1};
    float shapeRadius = 1;
    float shapeAngle = 25;
    Curve sizeOverLifetime;  // over 0 … 1 of its life; none: it keeps its size
    Curve alphaOverLifetime; // the same
    Color endColor;          // multiplied in by the end of its life
    float stretch = 0;       // seconds of its way that it is drawn along; 0: round
    int sheetColumns = 1;    // pictures in its texture, shown one after the other over its life
    int sheetRows = 1;

    // With the systems below its node, unless told otherwise.
    void Play(bool withChildren = true);
    void Pause(bool withChildren = true);
    /// No new particles; those that live end their life, or go at once.
    void Stop(bool withChildren = true, bool clears = false);
    void Clear(bool withChildren = true);
    /// Advances it by so many seconds and leaves it paused; a restart begins anew.
    void Simulate(float seconds, bool withChildren = true, bool restarts = true);

    bool IsPlaying() const { return UpToDate().state == State::Playing; }
    bool IsPaused() const { return UpToDate().state == State::Paused; }
    bool IsStopped() const { return UpToDate().state == State::Stopped; }
    /// Something is to be seen, or will be.
    bool IsLive(bool withChildren = true) const;
    int GetParticleCount() const { return static_cast<int>(UpToDate().particles.size()); }
    /// Seconds within the current round.
    float GetTime() const { return UpToDate().time; }
    void SetTime(float value) { UpToDate().time = value; }

    size_t GetPartCount() const override { return UpToDate().particles.empty() ? 0 : 1; }
    void DrawPart(size_t part) override;
    Matrix4 GetMatrix() const override { return Matrix4(1); }

private:
    void OnEnabled() override;
    void OnLateFrame() override;

    enum class State
    {
        Stopped,
        Playing,
        Paused
    };
    struct Particle
    {
        Vector3 position;
        Vector3 velocity;
        float age;
        float lifetime;
        float size;
        float rotation;
    };

    ParticleSystem& UpToDate() const;
    void WaitNoLonger();
    bool IsMoving() const;
    double GetNow() const;
    template <class Call> static void ForEach(const ParticleSystem& top, bool withChildren, Call&& call);
    void Restart();
    void Advance(float seconds);
    void Fly(float seconds);
    void AdvanceRound(float seconds);
    void Emit(int count);
    void FindStart(Vector3& position, Vector3& direction);
    Particle MakeParticle(const Matrix4& place);
    Vector3 GetScaleOfSizes() const;
    /// From where particles are kept to the world.
    Matrix4 GetPlace() const;
    Vector3 GetGravity() const; // where particles are kept
    float Draw(const Range& range);
    float Random(); // of its own: how much is drawn must not change a battle

    std::vector<Particle> particles;
    QuadBuffer quads;
    State state = State::Stopped;
    float time = 0;
    float delay = 0;
    float owed = 0; // parts of a particle not yet born
    bool isRoundNew = true;
    std::optional<double> waitingSince; // while it has no late frames
    uint32_t random = 1;
};

} // namespace Engine
