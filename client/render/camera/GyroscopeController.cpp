/*
 * Shifts the main camera by the device's tilt. EnableGyroscope starts after a delay and takes the
 * first reading as zero; from then on each frame's difference from it becomes the main camera
 * controller's LensPosition, which that controller adds in its Static view. Disabling the
 * component clears the shift.
 */
#include "client/base/Services.h"
#include "client/render/camera/MainCameraController.h"
#include "engine/core/Describe.h"
#include "engine/input/Input.h"
#include "engine/scene/Node.h"

namespace TavAux
{

using Client::Services;
using Engine::Quaternion;
using Engine::Vector3;

/// The main camera moves a little as the player tilts the phone, so that the picture gets depth.
class GyroscopeController : public Engine::Component
{
public:
    void EnableGyroscope()
    {
        CallLater(
            1,
            [this]
            {
                zero.reset();
                isOn = true;
                Tilt();
            },
            0, "EnableGyroscope");
    }

    Engine::Ref<Engine::Node> Front;
    Engine::Ref<Engine::Node> Middle;
    Engine::Ref<Engine::Node> Behind;

private:
    void OnFrame() override
    {
        if (isOn)
        {
            Tilt();
        }
    }
    void OnDisabled() override
    {
        // The shift is cleared only if this component was on, so one that never started doesn't
        // touch LensPosition.
        if (std::exchange(isOn, false) && Services::mainCameraController)
        {
            Services::mainCameraController->LensPosition = Vector3(0);
        }
    }

    /// From where the camera stands, along its own axes; the first reading is the middle.
    void Tilt()
    {
        const auto attitude = Engine::Input::GetAttitude();
        if (!attitude || !Services::mainCameraController)
        {
            return;
        }
        // Negating w alone gives the same rotation as negating x, y and z, which is the inverse of
        // the attitude.
        const Quaternion turned(-attitude->w, attitude->x, attitude->y, attitude->z);
        const Vector3 reading = turned * Vector3(0, 0, 1) * ExchangeRate;
        if (!zero)
        {
            zero = reading;
        }
        // Leaving z at 0 keeps the shift in the picture's plane, with no move along the view.
        const Vector3 way(reading.x - zero->x, reading.y - zero->y, 0);
        Services::mainCameraController->LensPosition = Services::mainCameraController->StaticRotation * way;
    }

    static constexpr float ExchangeRate = 1.5f;

    // Empty until the first reading; enabling again empties it, which makes the current pose the
    // new middle.
    std::optional<Vector3> zero;
    bool isOn = false;
};

} // namespace TavAux

DESCRIBE(TavAux::GyroscopeController, Engine::Component)
{
    Field("Front", &Self::Front);
    Field("Middle", &Self::Middle);
    Field("Behind", &Self::Behind);
    Method("EnableGyroscope", &Self::EnableGyroscope);
}
