#pragma once

namespace GameOrvani
{

/// What pages of the publisher answer with.
enum class GameOrvani_RESULT
{
    SUCCESS,
    PARAM_NOT_ENOUGH,
    TOKEN_ERROR,
    LOGIN_CHECK_ERROR,
    ACCOUNT_NOT_EXIST,
    SERVER_NUMBER_ERROR,
    PLATFORM_NOT_EXIST,
    NOT_PUBLISH = 13,
    FB_LOGIN,
    REGISTER_FAIL,
    LOGIN_FAIL,
    CANCEL, // the player has closed the page
    MAX
};

struct GameOrvaniResultCode
{
    /// By the value of the result.
    static constexpr std::array GameOrvani_RESULT_NAME{"0",    "E001", "E002", "E003", "E004", "E005",
                                                       "E006", "E007", "E008", "E009", "E010", "E011",
                                                       "E012", "E013", "E014", "E015", "E016", "E017"};
    static_assert(GameOrvani_RESULT_NAME.size() == static_cast<size_t>(GameOrvani_RESULT::MAX));

    static bool Is(std::string_view text, GameOrvani_RESULT result)
    {
        return text == GameOrvani_RESULT_NAME.at(static_cast<size_t>(result));
    }
};

} // namespace GameOrvani
