#pragma once

#include "engine/scene/Component.h"

namespace GameOrvani
{

class SDKPermission;

/// Puts a picture of a new account into the phone's gallery, if the player lets it.
class SDKCapture : public Engine::Component
{
public:
    void SetUp(SDKPermission& a_permission);
    void CaptureScreen(std::function<void(bool isCaptured)> a_onResult);

    /// Makes a picture of the player's name alone, to lie over another one.
    Engine::Routine CaptureText(std::string mFileName);

    /// The phone's answer: "true" or "false".
    void OnCaptureResult(const std::string& res);

private:
    void OnCreated() override;
    void Capture();
    void Finish(bool isCaptured);

    Engine::Ref<SDKPermission> permission;
    std::function<void(bool)> onResult;
};

} // namespace GameOrvani
