#pragma once

#include "engine/scene/Component.h"

namespace Client
{

/// A band of decoration along one side of a very wide screen, where a camera or a round corner may be.
class SetUIPanelFill : public Engine::Component
{
public:
    enum class FillType
    {
        Left,
        Right
    };

    /// The band's width: 0 on other screens, which have none.
    static int GetOffset();

    static inline int Offset = 0; // of the latest one
    Engine::Link<Engine::Node> FillTexture;
    FillType Type = FillType::Left;

private:
    void OnCreated() override;
    void FitScreen();
};

/// Moves an anchored area away from such a band, whatever the screen.
class AnchorOffsetController : public Engine::Component
{
public:
    enum class OffsetType
    {
        Left,
        Right
    };

    OffsetType Type = OffsetType::Left;
    int Offset = 88;

private:
    void OnCreated() override;
};

} // namespace Client
