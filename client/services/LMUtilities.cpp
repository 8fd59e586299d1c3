/*
 * Fetches pictures over HTTP, keeps them on disk and hands them to callbacks; it also tells
 * whether a function is in the player's list. Both kinds of download go the same way: a usable
 * file answers at once, otherwise the callback joins a list, and only the first in the list sends
 * a request, whose reply serves them all. General pictures are found by the file name made from
 * their address. Players' pictures are found by uid and count as current only while the stored
 * stamp equals the one asked for.
 */
#include "client/services/LMUtilities.h"
#include "client/base/DiskManager.h"
#include "client/config/GlobalSetting.h"
#include "client/playerdata/DataCenterManager.h"
#include "engine/core/Describe.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"
#include "engine/net/Http.h"

namespace Client
{

using Engine::Files;
using Engine::Log;
using Engine::Texture2D;

namespace
{

/// What follows the path's last "/": "a.png?id=1" and "a.png?id=2" are two pictures. Nothing for an address
/// that names no file of its own.
std::string FileNameOf(std::string_view url)
{
    // The query is cut off for the search only, so a "/" inside it does not count:
    // "pics/a.png?u=x/y" gives "a.png?u=x/y", and the next line turns that into "a.png?u=x_y".
    std::string name(url.substr(url.substr(0, url.find('?')).rfind('/') + 1));
    std::ranges::replace(name, '/', '_');
    constexpr size_t longest = 200; // a signature can be longer than file systems take
    if (name.size() > longest)
    {
        // The first 100 characters and a digest of the whole name, so long names that differ only
        // near their end still get files of their own.
        name = name.substr(0, longest / 2) + Engine::Md5(name);
    }
    // "." and ".." would name folders, and a leading "?" means that the path ended in "/". The
    // caller takes the empty name as a refusal.
    return name == "." || name == ".." || name.starts_with('?') ? "" : name;
}

LMUtilities::Picture Read(const std::filesystem::path& file)
{
    const auto bytes = Files::Read(file);
    return bytes && !bytes->empty() ? Texture2D::FromImage(file.filename().string(), *bytes) : nullptr;
}

/// Who waits for a picture that is on its way, by its file.
std::map<std::filesystem::path, std::vector<LMUtilities::Callback>>& GetWaiting()
{
    static std::map<std::filesystem::path, std::vector<LMUtilities::Callback>> waiting;
    return waiting;
}

int Number(const Engine::Json& stored)
{
    // A counter that is missing or no whole number starts from 0.
    return stored.IsInt() ? stored.AsInt() : 0;
}

} // namespace

void LMUtilities::DownloadImage(const std::string& url, SaveType type, Callback callback,
                                const std::string& folderName)
{
    const auto base =
        type == SaveType::Permanent ? DiskManager::GetPermanentImagePath() : DiskManager::GetTempImagePath();
    const std::string name = FileNameOf(url);
    // folderName is joined to the last part of the base path as it is: for a base "data/Temp",
    // "/faces" gives "data/Temp/faces" and "Old" gives "data/TempOld". A result that does not
    // begin with the base path is refused below.
    const auto folder = Files::Inside(base.parent_path(), base.filename().string() + folderName);
    const bool isInCache = folder && folder->string().starts_with(base.string());
    const auto file = isInCache ? Files::Inside(*folder, name) : std::nullopt;
    if (name.empty() || !file)
    {
        Log::Error("no picture can be kept for " + url);
        callback(nullptr);
        return;
    }
    // The callback then runs before this method returns, so callers must be ready for that. A file
    // that gives no picture is fetched again.
    if (const Picture cached = Read(*file))
    {
        callback(cached);
        return;
    }
    auto& waiting = GetWaiting()[*file];
    waiting.push_back(std::move(callback));
    if (waiting.size() > 1)
    {
        return; // two downloads into one file would spoil each other
    }
    DiskManager::CheckAndCreateFolder(*folder);
    Engine::Http::Send({.url = url, .file = *file, .mostInFile = Engine::HttpRequest::MostInMemory},
                       [file = *file](const Engine::HttpReply& reply)
                       {
                           // The reply went into the file, so the picture is read from there.
                           Picture picture = reply.IsOk() ? Read(file) : nullptr;
                           if (!picture)
                           {
                               Files::Delete(file); // an error page must not pass for the picture for ever
                           }
                           // Taken out of the map before anyone is answered: a callback may ask
                           // for the same picture again, and must not add to the list being walked
                           // or wait for a download that is over.
                           const auto asked = GetWaiting().extract(file);
                           for (const Callback& answer : asked.mapped())
                           {
                               Engine::Guard("a downloaded picture", [&] { answer(picture); });
                               // Three who wait cause three reads: one before the loop and one
                               // after each answer but the last. After a failure all of them get
                               // null.
                               if (picture && &answer != &asked.mapped().back())
                               {
                                   picture = Read(file); // each has one of its own to give back
                               }
                           }
                       });
}

void LMUtilities::UnloadImage(Picture picture)
{
    if (picture)
    {
        picture->Unload();
    }
}

LMUtilities::WaitingByUser& LMUtilities::Downloads()
{
    static WaitingByUser downloads;
    return downloads;
}

void LMUtilities::DownloadUserIcon(int uid, int timeStamp, Engine::Object* requester, Callback callback)
{
    const std::string id = Engine::ToText(uid);
    const std::filesystem::path file = DiskManager::GetUserAvatarDataPath() / (id + ".png");
    // The counter must exist before CountUserIcon() adds to it.
    if (DiskManager::ReadAvatarDataFromDisk("bufferCount").IsNull())
    {
        DiskManager::WriteAvatarDataToDisk("bufferCount", 0);
    }
    const Engine::Json stamp = DiskManager::ReadAvatarDataFromDisk(id);
    // With stamp 5 stored, a request for 6 skips the file and downloads. So does a matching stamp
    // whose file cannot be read.
    if (stamp.IsInt() && stamp.AsInt() == timeStamp)
    {
        if (const Picture cached = Read(file))
        {
            callback(cached);
            return;
        }
    }
    auto& waiting = Downloads()[uid];
    waiting.push_back({requester, std::move(callback)});
    // Those who join later share the first request, and the stamp it stores is the first caller's.
    if (waiting.size() > 1)
    {
        return;
    }
    Engine::Http::Send({.url = AvatarAddress + id + ".png"},
                       [uid, timeStamp](const Engine::HttpReply& reply)
                       {
                           if (reply.IsOk())
                           {
                               CompleteUserIcon(uid, timeStamp, reply.body);
                           }
                           else
                           {
                               Log::Error(
                                   Engine::Concat("the picture of player ", uid, ": ", reply.Describe()));
                               // Without this, later requests would queue behind a download that
                               // has ended and never send one. Those waiting get no answer, unlike
                               // in DownloadImage(), which answers with null.
                               Downloads().erase(uid);
                           }
                       });
}

void LMUtilities::CompleteUserIcon(int uid, int timeStamp, std::string_view bytes)
{
    // The list is moved out and its entry removed first, so that a callback asking for the same
    // player again starts afresh.
    const auto waiting = std::exchange(Downloads()[uid], {});
    Downloads().erase(uid);
    const std::string id = Engine::ToText(uid);
    const Picture picture = Texture2D::FromImage(id, bytes);
    if (!picture)
    {
        return; // no stamp for what is no picture: the next request fetches it again
    }
    // Must be read before the stamp is written below, or no player would ever look new.
    const bool isNew = DiskManager::ReadAvatarDataFromDisk(id).IsNull();
    // The stamp follows only a successful write; otherwise it would vouch for an old or missing
    // file. Those waiting get the picture either way.
    if (Files::Write(DiskManager::GetUserAvatarDataPath() / (id + ".png"), bytes))
    {
        DiskManager::WriteAvatarDataToDisk(id, timeStamp);
    }
    for (const Waiting& one : waiting)
    {
        // Whoever asked may be gone by now. All the others share one picture here, while
        // DownloadImage() gives each its own.
        if (one.requester)
        {
            Engine::Guard("a player's picture", [&] { one.callback(picture); });
        }
    }
    // A newer picture of a known player takes the place of the old file, so the count stays.
    if (isNew)
    {
        CountUserIcon();
    }
}

void LMUtilities::CountUserIcon()
{
    const int held = Number(DiskManager::ReadAvatarDataFromDisk("bufferCount")) + 1;
    DiskManager::WriteAvatarDataToDisk("bufferCount", held);
    DiskManager::WriteAvatarDataToDisk("todayDownloadCount",
                                       Number(DiskManager::ReadAvatarDataFromDisk("todayDownloadCount")) + 1);
    // The limit itself is still allowed: with 100 set, the 101st picture clears the buffer.
    if (held > TavAux::GlobalSetting::GetIntByName("userAvatarBufferMaxCount"))
    {
        DiskManager::ClearAvatarBuffer();
    }
}

bool LMUtilities::CheckToggleState(int functionId)
{
    const auto& functions = DataCenterManager::GetInstance().FunctionList;
    // An empty list means that each function is off.
    return std::ranges::find(functions, functionId) != functions.end();
}

} // namespace Client

DESCRIBE(Client::LMUtilities)
{
    Enum<Self::SaveType>("SaveType",
                         {{"Permanent", Self::SaveType::Permanent}, {"Temp", Self::SaveType::Temp}});
    Static("DownloadImage", &Self::DownloadImage);
    Static("UnloadImage", &Self::UnloadImage);
    Static("DownloadUserIcon", &Self::DownloadUserIcon);
    Static("CheckToggleState", &Self::CheckToggleState);
}
