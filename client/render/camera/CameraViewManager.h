#pragma once

#include "engine/scene/Component.h"

namespace Client
{

/// The game is made for screens of 16 to 9. Wider ones show more of it; on others it keeps to a band of that
/// shape, with black above and below.
class CameraViewManager : public Engine::Component
{
public:
    /// In pixels.
    static Engine::Rect GetSafeArea();
    /// Shares of the screen. Nothing where all of it is used.
    static std::optional<Engine::Rect> FindBattleViewRect(float width, float height);

private:
    void OnStarted() override;
    void FitScreen();

    bool isBand = false;
};

/// The same for one camera alone, and on wider screens too.
class SetCameraViewPortRect : public Engine::Component
{
public:
    static Engine::Rect FindView(float width, float height);

private:
    void OnCreated() override;
    void FitScreen();
};

} // namespace Client
