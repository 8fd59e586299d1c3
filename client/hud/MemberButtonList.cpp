/*
 * Lays out the buttons of one player's fighters under his name. InitData chooses between the small
 * form for alliance teams and the normal one, sizes the background and hands each fighter to a
 * button; RefreshState passes the call on to the buttons.
 */
#include "client/hud/MemberButtonList.h"
#include "client/actors/Actor.h"
#include "client/hud/MemberButton.h"
#include "client/records/MapLevelItem.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Sprite.h"

namespace Client
{

using TavGamePlay::MapLevelTypes;

namespace
{

bool IsLong(MapLevelTypes type)
{
    return type == MapLevelTypes::Map_Team_Instance || type == MapLevelTypes::Map_Team3p_Instance ||
           type == MapLevelTypes::Map_EndlessChallenge || type == MapLevelTypes::Map_Profession;
}

} // namespace

void MemberButtonList::InitData(const TavGamePlay::ActorList& actors, const std::string& name,
                                MapLevelTypes level)
{
    const bool isSmall = level == MapLevelTypes::Map_AllianceTeam;
    Name->SetText(isSmall ? "" : name);
    NameFor15->SetText(name);
    NameFor15->GetNode().SetActive(isSmall);
    BgSprite->SetAlpha(isSmall ? 0.0f : 1.0f);
    // 48 for the frame and 76 for each fighter: two need 200 and get the minimum of 246, three get
    // 276. The long kinds of level have a fixed 428, which is room for five.
    const int needed = 48 + 76 * static_cast<int>(actors.size());
    BgSprite->SetHeight(IsLong(level) ? 428 : std::max(246, needed));

    // The buttons already exist in the template. Spare ones are switched off, and fighters beyond
    // their number are not shown.
    for (size_t i = 0; i < memberButtons.size(); ++i)
    {
        MemberButton& button = *memberButtons[i];
        button.GetNode().SetActive(i < actors.size());
        if (i < actors.size())
        {
            button.InitData(actors[i].Get());
            if (isSmall)
            {
                // Has to follow InitData, which writes the name.
                button.NameLabel->SetText("");
            }
        }
    }
}

void MemberButtonList::RefreshState() const
{
    for (const auto& button : memberButtons)
    {
        button->RefreshState();
    }
}

} // namespace Client

DESCRIBE(Client::MemberButtonList, Engine::Component)
{
    Field("memberButtons", &Self::memberButtons);
    Field("Name", &Self::Name);
    Field("NameFor15", &Self::NameFor15);
    Field("BgSprite", &Self::BgSprite);
}
