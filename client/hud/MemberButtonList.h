#pragma once

#include "client/battle/ActorList.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Label;
class Sprite;
} // namespace Engine

namespace TavGamePlay
{
enum class MapLevelTypes;
}

namespace Client
{

class MemberButton;

/// The fighters of one player, under his name.
class MemberButtonList : public Engine::Component
{
public:
    std::vector<Engine::Link<MemberButton>> memberButtons;
    Engine::Link<Engine::Label> Name;
    Engine::Link<Engine::Label> NameFor15; // where fifteen find room
    Engine::Link<Engine::Sprite> BgSprite;

    void InitData(const TavGamePlay::ActorList& actors, const std::string& name,
                  TavGamePlay::MapLevelTypes level);
    void RefreshState() const;
};

} // namespace Client
