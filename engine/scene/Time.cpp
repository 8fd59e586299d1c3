#include "engine/scene/Time.h"
#include "engine/core/Clock.h"
#include "engine/core/Describe.h"
#include "engine/core/Math.h"

namespace Engine
{

namespace
{

constexpr double Step = 0.02;
constexpr double StepSlack = 1e-6; // a step that is due but for the last digit is due

struct State
{
    double start = 0;
    double now = 0;
    double unscaledNow = 0;
    double stepped = 0; // game time that the fixed steps have reached
    double delta = 0;
    double unscaledDelta = 0;
    float scale = 1;
    float stepShare = 1;
    int frame = 0;
    bool isStepping = false;
};
State state;

} // namespace

float Time::Delta()
{
    return state.isStepping ? FixedDelta : static_cast<float>(state.delta);
}

float Time::UnscaledDelta()
{
    return state.isStepping ? FixedDelta : static_cast<float>(state.unscaledDelta);
}

double Time::Now()
{
    return state.isStepping ? state.stepped : state.now;
}

double Time::UnscaledNow()
{
    return state.unscaledNow;
}

double Time::Real()
{
    return Clock::Elapsed() - state.start;
}

float Time::GetScale()
{
    return state.scale;
}

void Time::SetScale(float scale)
{
    // NaN counts as 0: time would never get rid of it. Beyond 100 a frame's fixed steps take longer than the
    // frame.
    state.scale = scale > 0 ? std::min(scale, 100.0f) : 0;
}

int Time::GetFrame()
{
    return state.frame;
}

void Time::AlignSteps()
{
    state.stepped = state.now;
}

void Time::Reset()
{
    state = {};
    state.start = Clock::Elapsed();
}

void Time::Advance(float frameTime)
{
    // Whole microseconds: a frame time of 0.02 counts as just that, and sums do not drift from the fixed
    // steps.
    state.unscaledDelta = std::round(std::max(frameTime, 0.0f) * 1e6) / 1e6;
    state.delta = std::round(state.unscaledDelta * static_cast<double>(state.scale) * 1e6) / 1e6;
    state.unscaledNow += state.unscaledDelta;
    state.now += state.delta;
    ++state.frame;
}

bool Time::TakeFixedStep()
{
    if (state.delta == 0 || state.now - state.stepped < Step - StepSlack)
    {
        state.isStepping = false;
        return false;
    }
    state.stepped += Step;
    state.isStepping = true;
    return true;
}

float Time::GetStepShare()
{
    if (state.delta > 0) // what stands still is seen as it was
    {
        const double rest = state.now - state.stepped;
        const bool isInTime = rest < StepSlack && std::abs(std::remainder(state.delta, Step)) < StepSlack;
        state.stepShare = isInTime ? 1 : Clamp01(static_cast<float>(rest / Step));
    }
    return state.stepShare;
}

} // namespace Engine

DESCRIBE(Engine::Time)
{
    StaticProperty("deltaTime", &Self::Delta);
    StaticProperty("unscaledDeltaTime", &Self::UnscaledDelta);
    StaticProperty("time", &Self::Now);
    StaticProperty("realtimeSinceStartup", &Self::Real);
    StaticProperty("timeScale", &Self::GetScale, &Self::SetScale);
    StaticProperty("frameCount", &Self::GetFrame);
}
