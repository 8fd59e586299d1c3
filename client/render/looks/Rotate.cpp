#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace Client
{

/// Turns its object about its own axes.
class Rotate : public Engine::Component
{
public:
    Engine::Vector3 axis;
    float rate = 0; // degrees a second

private:
    void OnFrame() override { GetNode().Rotate(axis * (Engine::Time::Delta() * rate)); }
};

} // namespace Client

DESCRIBE(Client::Rotate, Engine::Component)
{
    Field("axis", &Self::axis);
    Field("rate", &Self::rate);
}
