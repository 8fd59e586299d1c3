#pragma once

namespace Client
{

/// The atlases of the interface, by the names under which they are asked for.
struct GameAtlas
{
    static constexpr const char* BuffIconAtlas = "BuffIcon";
    static constexpr const char* BattleMainUIAtlas = "BattleUIAtlas";
    static constexpr const char* CountDownUIAtlas = "CountDownUI";
    static constexpr const char* BorderBoxAtlas = "BorderBox";
};

} // namespace Client
