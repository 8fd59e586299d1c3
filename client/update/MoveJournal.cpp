/*
 * Notes a list of moves in a journal file before any is made, so that an interrupted series can be
 * taken up again. Begin writes the list, Do makes one move, and End deletes the journal once the
 * disk is synced; a caller may go through these itself or leave it all to Run. Resume repeats the
 * whole list from its start, which works because a finished move is passed over.
 */
#include "client/update/MoveJournal.h"
#include "client/assets/ABUtility.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/io/DiskSync.h"
#include "engine/io/Files.h"

namespace Client
{

using AssetBundleManagement::ABUtility;
using Engine::Application;
using Engine::Files;
using Engine::Json;

namespace
{

/// It goes with the workspace: whoever empties that wants none of this any more.
std::filesystem::path JournalFile()
{
    return ABUtility::GetWorkspaceDiretory() / "install.json";
}

/// What was a file may be a folder now, and the other way round.
void MakeWay(const std::filesystem::path& target)
{
    std::filesystem::path parent = Application::persistentFolder;
    // For a target a/b/c this looks at a and then a/b, and deletes either if it is a file, as no
    // folder could be created there.
    for (const auto& part : target.lexically_relative(parent).parent_path())
    {
        parent /= part;
        if (std::filesystem::is_regular_file(parent))
        {
            Files::Delete(parent);
        }
    }
    std::filesystem::create_directories(parent);
    if (std::filesystem::is_directory(target))
    {
        Files::Delete(target);
    }
}

} // namespace

bool MoveJournal::Begin(const Moves& moves)
{
    // Names are kept relative to the data folder, which Resume puts in front again. An empty one
    // stays empty, for it marks a deletion.
    const auto nameOf = [](const Path& path)
    { return path.empty() ? "" : path.lexically_relative(Application::persistentFolder).generic_string(); };
    Json list = Json::Array();
    for (const Move& move : moves)
    {
        list.Append(Json::Array({nameOf(move.from), nameOf(move.to)}));
    }
    return Files::Write(JournalFile(), list.Write());
}

void MoveJournal::Do(const Move& move)
{
    if (move.from.empty())
    {
        std::filesystem::remove(move.to);
    }
    else if (std::filesystem::exists(move.from)) // else it was moved by an earlier try
    {
        MakeWay(move.to);
        std::filesystem::rename(move.from, move.to);
    }
}

/// The moves outlast a power cut, or the journal does.
bool MoveJournal::End()
{
    return Engine::SyncDisk(ABUtility::GetWorkspaceDiretory()) && Files::Delete(JournalFile());
}

bool MoveJournal::Run(const Moves& moves)
{
    // Begin overwrites the journal, so moves left over from an earlier series must be finished
    // first.
    return Resume() && (moves.empty() || (Begin(moves) && Resume()));
}

bool MoveJournal::Resume()
{
    const auto text = Files::Read(JournalFile());
    if (!text)
    {
        return true;
    }
    try
    {
        const Path& folder = Application::persistentFolder;
        const auto list = Json::Parse(*text);
        for (const Json& move : list ? list->Items() : std::vector<Json>())
        {
            const std::string from = move.At(0).AsText();
            Do({from.empty() ? Path() : folder / from, folder / move.At(1).AsText()});
        }
        return End();
    }
    catch (const std::exception& failure)
    {
        Engine::Log::Error(std::string("new content cannot take its place: ") + failure.what());
        // The journal stays, and the next call tries again from the first move.
        return false;
    }
}

} // namespace Client
