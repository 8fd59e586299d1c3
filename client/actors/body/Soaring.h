#pragma once

namespace TavGamePlay
{

/// Up into the air, a while there, and down again: half a second each way, or less when there is no more
/// time.
class Soaring
{
public:
    bool IsOn() const { return isOn; }
    /// From this height. One that would end earlier than the one that runs changes nothing.
    void Begin(float seconds, float height);
    /// The height after one more physics step, or nothing once it is down.
    std::optional<float> Advance(float height);
    void End() { *this = {}; }

    float GetGround() const { return ground; }
    /// It flies on over higher or lower ground.
    void Lift(float difference);

private:
    bool isOn = false;
    float time = 0;
    float duration = 0;
    float rise = 0; // seconds up, and as many down
    float speed = 0;
    float ground = 0; // heights
    float start = 0;
    float peak = 0;
};

} // namespace TavGamePlay
