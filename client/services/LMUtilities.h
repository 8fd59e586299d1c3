#pragma once

#include "engine/core/Ref.h"
#include "engine/graphics/Texture2D.h"

namespace Client
{

/// Pictures that live on servers, kept in folders so that the next request needs no network; and the server's
/// switches for functions.
class LMUtilities
{
public:
    enum class SaveType
    {
        Permanent,
        Temp
    };
    using Picture = Engine::Held<Engine::Texture2D>;
    using Callback = std::function<void(Picture picture)>;

    /// At once when the picture is here, else on a later frame; without a picture when there is none to be
    /// had. `folderName` follows the cache's folder directly: one of its own starts with "/".
    static void DownloadImage(const std::string& url, SaveType type, Callback callback,
                              const std::string& folderName);
    static void UnloadImage(Picture picture);

    /// A player's picture, of the time that the stamp says. Whoever asks while it is on its way waits for the
    /// same download; who is gone by then hears nothing, and nobody does when it fails.
    static void DownloadUserIcon(int uid, int timeStamp, Engine::Object* requester, Callback callback);
    /// Where players' pictures are; a user's id and ".png" follow it. Set by the session.
    static inline std::string AvatarAddress;

    /// Whether the server has switched the function on for this player.
    static bool CheckToggleState(int functionId);

private:
    struct Waiting
    {
        Engine::Ref<Engine::Object> requester;
        Callback callback;
    };
    using WaitingByUser = std::unordered_map<int, std::vector<Waiting>>;
    static WaitingByUser& Downloads();
    static void CompleteUserIcon(int uid, int timeStamp, std::string_view bytes);
    static void CountUserIcon();
};

} // namespace Client
