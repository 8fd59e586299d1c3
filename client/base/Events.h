/*
 * Holds the vocabulary of the event bus as three lists, each a macro that applies another macro to
 * its lines. The class below expands them into string constants and two enums of numbers, and the
 * source file expands them again to fill the table, check the numbers and describe everything to
 * scripts. Named events live in the table, which is empty until InitEventTable() has filled it;
 * numbered events have no entry there and are known by their number alone. An event is added as
 * one line in the right list, and the expansions follow.
 */
#pragma once

#include "engine/core/Event.h"

namespace TavNotification
{

// Declaring the class is enough here, because handlers and the table pass it by pointer only. Code
// that looks into the arguments or makes them needs TavEventArgs.h as well.
class TavEventArgs;

/// `sender` is whoever posted, mostly nobody; the arguments belong to the poster: read them, keep no
/// reference.
using EventHandler = Engine::Delegate<void(Engine::Object* sender, TavEventArgs* arguments)>;

// clang-format off
/// Every event that the client knows, with the keys of its arguments (see EventKeys.h). Some names are misspelt;
/// scripts and peers know them so.
#define TAV_EVENTS(EVENT)                                                                                     \
    EVENT(SKILL_RELEASED, "skill_released")                               /* skillId, actorId */              \
    EVENT(SKILL_IS_CD, "skill_is_cd")                                     /* skillId, actorId, leftCDTime, isInitCD */ \
    EVENT(SKILL_IS_READY, "skill_is_ready")                               /* skillId, actorId */              \
    EVENT(SKILL_IS_INTERRUPTING, "skill_is_interrupting")                 /* actorId */                       \
    EVENT(SKILL_IS_SILENCE, "skill_is_silence")                           /* actorId */                       \
    EVENT(SKILL_SILENCE_END, "skill_silence_end")                         /* actorId */                       \
    EVENT(SKILL_IS_DISABLE, "skill_is_disable")                           /* skillId, actorId */              \
    EVENT(ACTOR_IS_DEAD, "actor_is_dead")                                 /* actorId, objectName, tag, actorType */ \
    EVENT(ACTOR_IS_BIRTH, "actor_is_brith")                               /* actorId */                       \
    EVENT(PLOT_MOVE_RELEASED, "plot_move_released")                                                           \
    EVENT(BATTLE_IS_WIN, "battle_is_win")                                                                     \
    EVENT(WEATHER_PLOT_IS_END, "weather_plot_is_end")                     /* plotIsEnd */                     \
    EVENT(BATTLE_SCENE_LOADED, "battle_scene_loaded")                                                         \
    EVENT(BATTLE_IS_START, "battle_is_start")                             /* battleId */                      \
    EVENT(BATTLE_IS_END, "battle_is_end")                                 /* battleId */                      \
    EVENT(PLOT_IS_END, "plot_is_end")                                     /* flag */                          \
    EVENT(CLOSE_LOADING_PANEL, "close_loading_panel")                                                         \
    EVENT(ROOM_INFO_CHANGE, "room_info_change")                           /* players */                       \
    EVENT(APPLICATION_QUIT, "application_quit")                                                               \
    EVENT(BATTLE_MODE_QUIT, "battle_mode_quit")                                                               \
    EVENT(HIDE_SKILL_BUTTON, "hide_skill_button")                                                             \
    EVENT(START_DETONATE_WARHEAD, "start_detonate_warhead")               /* skillId, actorId */              \
    EVENT(WARHEAD_WAS_DETONATED, "warhead_was_detonated")                 /* skillId, actorId */              \
    EVENT(SCENE_WAS_LOADED_SUCCESS, "scene_was_laoded_success")                                               \
    EVENT(CHECK_HERO_ENHANCE_STAR, "check_hero_enhance_star")                                                 \
    EVENT(CHECK_EQUIP_UPGRADE_QUALITY, "check_equip_upgrade_quality")                                         \
    EVENT(CHECK_HERO_LEVEL_UP, "check_hero_level_up")                                                         \
    EVENT(STOP_SKILL_ATTACK, "stop_skill_attack")                         /* actorId, skillId */              \
    EVENT(REFRESH_HEADER_ASSETS, "refresh_header_assets")                                                     \
    EVENT(REFRESH_PLAYER_ENERGY, "refresh_player_energy")                                                     \
    EVENT(SKILLBUTTON_OPERATE_HINT, "skillbutton_operate_hint")           /* strategy, isHintStart */         \
    EVENT(BUFF_TRIGGERED_BY_CONDITION, "buff_triggered_by_condition")     /* actorId, triggerCondition */     \
    EVENT(Skill_TRIGGERED_BY_CONDITION, "skill_triggered_by_condition")   /* actorId, triggerCondition */     \
    EVENT(BUFF_INTERRUPT_BY_TYPE, "buff_interrupt_by_type")               /* actorId, effects, casterId, interruptType, buffKey */ \
    EVENT(LOG_OUT_GAME, "log_out_game")                                                                       \
    EVENT(GAME_ENTER_FOREGROUND, "game_enter_foreground")                                                     \
    EVENT(GAME_ENTER_BACKGROUND, "game_enter_background")                                                     \
    EVENT(CLEAR_ACTOR_DEBUFF, "clear_actor_debuff")                                                           \
    EVENT(ON_LINK_BUFF_EFFECT, "on_link_buff_effect")                     /* actorId, buffKey, damage */      \
    EVENT(RETARGET_ACTOR_DEFAULT_TARGET, "retarget_actor_default_target")                                     \
    EVENT(REFRESH_HERO_ATTRIBUTES, "refresh_hero_attributes")                                                 \
    EVENT(REFRESH_TEAM_MOVE_SPEED, "refresh_team_move_speed")                                                 \
    EVENT(REMOVE_SKILL_EFFECT, "remove_skill_effect")                     /* actorId, effectId, isNeedEffect */ \
    EVENT(BOSS_INTRODUCE_END, "boss_introduce_end")                                                           \
    EVENT(HIDE_BATTLE_UI, "hide_battle_ui")                                                                   \
    EVENT(SHOW_BATTLE_UI, "show_battle_ui")                                                                   \
    EVENT(PLAY_AGAIN, "play_again")                                                                           \
    EVENT(CLEAR_ALL_BATTLE_EFFECT, "clear_all_battle_effect")                                                 \
    EVENT(CHANGE_ALLIANCE_RENDERER_STATE, "change_alliance_renderer_state") /* isRenderer */                  \
    EVENT(RESOURCE_VERSION_CHANGED, "resource_version_changed")                                               \
    EVENT(SKILL_ADD_INTERRUPT_COUNT, "skill_add_interrupt_count")         /* skillId, actorId */              \
    EVENT(EXTEND_BUFF_TIME, "extend_buff_time")                           /* actorId, time, extendType */     \
    EVENT(FIX_CLIENT, "fix_client")                                                                           \
    EVENT(DEVOUR_EFFET, "devour_effect")                                  /* actorId, buffType */             \
    EVENT(CHECK_IS_IN_EFFECT_RANGE, "check_is_in_effect_range")           /* actorId */                       \
    EVENT(DELETE_BUFF, "delete_buff")                                     /* buffKey, skillId */

/// Events for the scripts, by number: NotificationCenter::PostNotificationToLUA(). They hear them as
/// ClientEvents:On(TavNotification.Events.LUA_EVENT_ONCHAT, …).
#define TAV_SCRIPT_EVENTS(EVENT)                                                                             \
    EVENT(LUA_EVENT_ONCHAT, 1)                                                                               \
    EVENT(LUA_EVENT_SECRETMISSIONBATTLE, 2)                                                                  \
    EVENT(LUA_EVENT_ALLIANCE_ITEM_DONATE, 3)                                                                 \
    EVENT(LUA_EVENT_FRIEND_INFO, 4)                                                                          \
    EVENT(LUA_EVENT_PLAYER_INFO_CHANGE, 5)                                                                   \
    EVENT(LUA_EVENT_ENTER_GAME, 6)                                                                           \
    EVENT(LUA_EVENT_REENTER_GAME, 7)                                                                         \
    EVENT(LUA_EVENT_REFRESH_TASK, 8)                                                                         \
    EVENT(LUA_EVENT_TEAMINFO_CHANGE, 11)                                                                     \
    EVENT(LUA_EVENT_APPLICANINFO_CHANGE, 12)                                                                 \
    EVENT(LUA_EVENT_TEAM_ENTER_INSTANCE, 13)                                                                 \
    EVENT(LUA_EVENT_SELF_LEAVE_TEAM, 14)                                                                     \
    EVENT(LUA_EVENT_TEAM_INVITE, 15)                                                                         \
    EVENT(LUA_EVENT_CANCEL_INVITE, 16)                                                                       \
    EVENT(LUA_EVENT_CONFIRM_READY, 17)                                                                       \
    EVENT(LUA_EVENT_PREPARE_COMPLETE, 18)                                                                    \
    EVENT(LUA_EVENT_MEMBER_READY, 19)                                                                        \
    EVENT(LUA_EVENT_MEMBER_OFFLINE, 20)                                                                      \
    EVENT(LUA_EVENT_ROOMINFO_CHANGE, 21)                                                                     \
    EVENT(LUA_EVENT_MEMBER_SETFORMATION, 22)                                                                 \
    EVENT(LUA_EVENT_MEMBER_SWITCH_READYSTATE, 23)                                                            \
    EVENT(LUA_EVENT_ENTER_BATTLEFIELD, 24)                                                                   \
    EVENT(LUA_EVENT_INSTANCE_END, 25)                                                                        \
    EVENT(LUA_EVENT_BATTLE_SETTLE, 26)                                                                       \
    EVENT(LUA_EVENT_MPVE_BATTLE_WIN, 27)                                                                     \
    EVENT(LUA_EVENT_INSTANCE_GET_REWARD, 28)                                                                 \
    EVENT(LUA_EVENT_HERO_DRUNBY_ANIMATION, 29)                                                               \
    EVENT(LUA_EVENT_FRIEND_GIVE_ENERGY, 30)                                                                  \
    EVENT(LUA_EVENT_START_MATCH, 31)                                                                         \
    EVENT(LUA_EVENT_FINISH_MATCH, 32)                                                                        \
    EVENT(LUA_EVENT_BREAK_RANKS, 33)                                                                         \
    EVENT(LUA_EVENT_CLOSE_LOADINGPANEL, 41)                                                                  \
    EVENT(LUA_EVENT_REFRESH_LOADING_PROGRESS, 42)                                                            \
    EVENT(LUA_EVENT_ANNOUNCEMENT_INGAME, 51)                                                                 \
    EVENT(LUA_EVENT_ANNOUNCEMENT_OUTGAME, 52)                                                                \
    EVENT(LUA_EVENT_DOWN_NPUSH_MSG, 53)                                                                      \
    EVENT(LUA_EVENT_PAY_EVENT, 61)                                                                           \
    EVENT(LUA_EVENT_DIRECT_PURCHASE, 62)                                                                     \
    EVENT(LUA_EVENT_MANAGING_FINANCE, 63)                                                                    \
    EVENT(LUA_EVENT_MONTH_CARD, 64)                                                                          \
    EVENT(LUA_EVENT_LEVEL_UP, 71)                                                                            \
    EVENT(LUA_EVENT_MISSION_COMPLETE, 72)                                                                    \
    EVENT(LUA_EVENT_NEW_FRIEND, 73)                                                                          \
    EVENT(LUA_EVENT_NEW_FRIEND_APPLY, 74)                                                                    \
    EVENT(LUA_EVENT_HOURLY_AlARM, 81)                                                                        \
    EVENT(LUA_EVENT_REFRESH_BOSS_INFO, 82)                                                                   \
    EVENT(LUA_EVENT_REFRESH_BOSS_VIOLENT, 83)                                                                \
    EVENT(LUA_EVENT_ALLIANCE_BOSS_MSG, 84)                                                                   \
    EVENT(LUA_EVENT_RANK_BATTLE_END, 101)                                                                    \
    EVENT(LUA_EVENT_REFRESH_MAIL, 111)                                                                       \
    EVENT(LUA_EVENT_REFRESH_FRIEND_WISH, 112)                                                                \
    EVENT(LUA_EVENT_SET_MAINSCENE_HEROINFO, 113)                                                             \
    EVENT(LUA_EVENT_RACE_CHALLENG_PREPARE, 121)                                                              \
    EVENT(LUA_EVENT_RACE_CHALLENG_START_MATCH, 122)                                                          \
    EVENT(LUA_EVENT_RACE_CHALLENG_PLAYERINFO, 123)                                                           \
    EVENT(LUA_EVENT_RACE_CHALLENG_PREPARE_CHANGED, 124)                                                      \
    EVENT(LUA_EVENT_RACE_CHALLENG_FINISH_BATTLE, 125)                                                        \
    EVENT(LUA_EVENT_ONCLICK_HERDER_MAIN, 200)                                                                \
    EVENT(LUA_EVENT_AFTER_BATTLE_TO_MAINSCENE, 995)                                                          \
    EVENT(LUA_EVENT_IGB_INIT, 996)                                                                           \
    EVENT(LUA_EVENT_IGB_UNLOAD, 997)                                                                         \
    EVENT(LUA_EVENT_GAME_ENTER_FOREGROUND, 998)                                                              \
    EVENT(LUA_EVENT_LOGOUT_GAME, 999)

/// Changes of the player's data, for the scripts' DataEvents: NotificationCenter::PostIGBEvents().
#define TAV_DATA_EVENTS(EVENT)                                                                               \
    EVENT(IGB_EVENT_HERO_LEVEL_UP, 6000)                                                                     \
    EVENT(IGB_EVENT_GET_INVENTORY_ITEM, 6002)                                                                \
    EVENT(IGB_EVENT_EQUIPMENT_CULTURE, 6013)                                                                 \
    EVENT(IGB_EVENT_HERO_QUALITY_UP, 6014)                                                                   \
    EVENT(IGB_EVENT_PLAYER_COIN, 6015)
// clang-format on

/// The vocabulary of the event bus: names for handlers in the client, numbers for the scripts.
class Events
{
public:
// Makes a constant whose value is the quoted name. The two can differ: ACTOR_IS_BIRTH holds
// "actor_is_brith" and DEVOUR_EFFET holds "devour_effect". So code should use the constant, since
// a name typed by hand from the constant's spelling may not be in the table. The view points into
// a string literal, which lives as long as the program; that is why the table can use it as a key
// without a copy. Being constexpr, the members need no definition in the source file.
#define TAV_EVENT_NAME(CONSTANT, NAME) static constexpr std::string_view CONSTANT = NAME;
    TAV_EVENTS(TAV_EVENT_NAME)
#undef TAV_EVENT_NAME

    using Table = std::unordered_map<std::string_view, Engine::Event<Engine::Object*, TavEventArgs*>>;
    // The one table of the program, made at the first call and handed out by reference, so what
    // one caller changes is seen by the others. Look names up with find() or at(). With operator[]
    // an unknown name would become a new event that is in no list, and its key would be a view of
    // the caller's string, left dangling once that string is gone. Adding entries doesn't move
    // those already there, so a reference to an event stays good while its entry exists. The map
    // has no lock of its own: it must not be filled while another thread searches it.
    static Table& EventTable();
    /// Runs once, when the bus is made; a second time it fails and changes nothing.
    static void InitEventTable();

// Writes each number out instead of letting the enum count, so that adding or removing a line
// never shifts the others: LUA_EVENT_REFRESH_TASK is 8 and the next line,
// LUA_EVENT_TEAMINFO_CHANGE, is 11, where counting would give 9. The source file defines macros of
// the same name with other bodies. That works only because each one is undefined right after its
// use, so the #undef lines have to stay.
#define TAV_EVENT_NUMBER(CONSTANT, NUMBER) CONSTANT = NUMBER,
    // Unscoped, so the names are members of Events itself, as in Events::LUA_EVENT_ONCHAT, and
    // turn into int without a cast. For the same reason a name can occur only once among the
    // string constants and both enums together. With int as the fixed type a variable of this enum
    // can hold any int, also one that no line lists, so code that switches over a number from
    // elsewhere has to expect values without a name.
    enum Lua : int
    {
        // A new event takes a free number and the place in the list that fits it. Between
        // LUA_EVENT_BREAK_RANKS with 33 and LUA_EVENT_CLOSE_LOADINGPANEL with 41, for instance, 34
        // to 40 are free. A number that nobody uses still stops the build when its line stands out
        // of order, because the check in the source file compares neighbours. At the end of this
        // list the next number has to stay below 6000, where the data events begin.
        TAV_SCRIPT_EVENTS(TAV_EVENT_NUMBER)
    };
    // A type apart from Lua, so that a function which takes one of the two refuses the other at
    // compile time: one enum doesn't turn into another by itself. Both do turn into int, though,
    // and a function that takes an int accepts either. There only the value tells them apart,
    // which works because the lists share no number: the script events run from 1 to 999, the data
    // events start at 6000.
    enum Igb : int
    {
        // Scripts receive these numbers as constants under the same names, next to those of the
        // other list. Renaming a line therefore leaves the client building while scripts that use
        // the old name no longer find it. Changing a number reaches scripts that go through the
        // name, but not those that have the number written out. Free places inside the list are
        // 6001 and 6003 to 6012; anything above 6015 goes to the end.
        TAV_DATA_EVENTS(TAV_EVENT_NUMBER)
    };
#undef TAV_EVENT_NUMBER
};

} // namespace TavNotification
