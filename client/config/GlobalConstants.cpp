/*
 * Describes the fixed constants and the changeable values under their own names.
 */
#include "client/config/GlobalConstants.h"

#include "engine/core/Describe.h"

DESCRIBE(TavAux::GlobalConstants)
{
// Expands the list that also declares the constants, so a new one is registered without a change
// here.
#define CONSTANT(TYPE, NAME, VALUE) Constant(#NAME, Self::NAME);
#include "client/config/GlobalConstants.inc"
#undef CONSTANT

    Static("PlayerTeamMemberNum", &Self::PlayerTeamMemberNum);
    Static("Vector3_OutSideWorld", &Self::Vector3_OutSideWorld);
    Static("BattleTimeScale", &Self::BattleTimeScale);
    Static("JobColorHexCode", &Self::JobColorHexCode);
    Static("JobColor", &Self::JobColor);
}
