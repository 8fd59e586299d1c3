#pragma once

#include "engine/core/Json.h"

namespace GameOrvani
{

/// What the publisher's layer says to the player, in the language that the publisher has sent, and the keys
/// under which it keeps things.
struct GameOrvaniString
{
    static constexpr const char* LANG_Ok = "MobileSDK.Client.Ok";
    static constexpr const char* LANG_Cancel = "MobileSDK.Client.Cancel";
    static constexpr const char* LANG_GoComment = "MobileSDK.Client.GoComment";
    static constexpr const char* LANG_GoRating = "MobileSDK.Client.GoRating";
    static constexpr const char* LANG_NoThanks = "MobileSDK.Client.NoThanks";
    static constexpr const char* LANG_RatingGuide = "MobileSDK.Client.RatingGuide";
    static constexpr const char* LANG_CommentGuide = "MobileSDK.Client.CommentGuide";
    static constexpr const char* LANG_FindNewVer = "MobileSDK.Client.FindNewVer";
    static constexpr const char* Permisssion_Title = "MobileSDK.Client.Android.permission_request_title";
    static constexpr const char* Permission_Storage = "android.permission.WRITE_EXTERNAL_STORAGE";
    static constexpr const char* Capture_Access = "MobileSDK.Client.Android.permission_capture_access";
    static constexpr const char* Capture_Access_Cancel =
        "MobileSDK.Client.Android.permission_capture_access_cancel";
    static constexpr const char* Connect_Fail = "MobileSDK.Client.ConnectFail";

    static constexpr const char* MR_LANGUAGE = "MR_LANGUAGE";
    static constexpr const char* MR_GAME_LANGUAGE = "MR_GAME_LANGUAGE";
    static constexpr const char* MR_LANGUAGE_VER = "MR_LANGUAGE_VER";
    static constexpr const char* MR_LANGUAGE_MAP = "MR_LANGUAGE_MAP";
    static constexpr const char* MR_HAS_LAUNCH = "OrvaniHasLaunch";
    static constexpr const char* MR_ADWORD_FIRST = "OrvaniAdwordFirst";
    static constexpr const char* MR_SHARE_IMG_RND = "MR_SHARE_IMG_RND";
    static constexpr const char* MR_PERMISSION_PRE = "MR_PERMISSION_PRE";

    /// The text of a key, empty when there is none.
    static std::string GetLang(std::string_view key);
    /// An object of texts, in place of all that are there.
    static void SetLang(const Engine::Json& a_map);

private:
    static inline Engine::Json LangMap;
};

} // namespace GameOrvani
