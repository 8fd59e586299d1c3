/*
 * Compares the wanted tables with the installed ones and prepares the exchange of those that
 * differ. The constructor fills the file list, each file is then fetched to GetPath and checked by
 * IsAsAnnounced, and AddTo lists the moves. Installed tables aren't touched here.
 */
#include "client/update/TableUpdate.h"
#include "client/base/DiskManager.h"
#include "client/update/UpdateNames.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"
#include "engine/io/JsonFile.h"

namespace Client
{

using Engine::Files;
using Engine::Json;

namespace
{

std::filesystem::path NextFolder()
{
    return DiskManager::GetBinaryPath() / "next";
}

std::string NameOf(const Json& table)
{
    return table.At(1).ToText();
}

// The digest turns whatever text the version is into a folder name, and keeps files of different
// versions apart.
std::filesystem::path Gathering(const std::string& file, const std::string& version)
{
    return NextFolder() / Engine::Md5(version) / (file + DiskManager::BinaryEnding);
}

} // namespace

TableUpdate::TableUpdate(Json wanted, const Json& sizes) : configures(std::move(wanted))
{
    const Json known = Engine::ReadJson(DiskManager::GetConfigVersionPath());
    for (const auto& [name, table] : configures.Members())
    {
        const std::string file = NameOf(table);
        if (!UpdateNames::IsPlain(file))
        {
            badName = file.empty() ? name : file;
            continue;
        }
        // The kind is compared besides the value, so a number and a text are never the same
        // version. A missing file is fetched even if its version is known.
        const bool isHere =
            known.Has(name) && known[name].At(0) == table.At(0) &&
            known[name].At(0).GetKind() == table.At(0).GetKind() &&
            DiskManager::IsFileExists(DiskManager::GetBinaryPath() / (file + DiskManager::BinaryEnding));
        // Tables may share a file: emplace fails for the second, so the file is listed and its
        // size added once.
        if (!isHere && versions.emplace(file, table.At(0).Write()).second)
        {
            files.push_back(file);
            size += static_cast<int64_t>(sizes[name].AsNumber());
        }
    }
}

TableUpdate::Path TableUpdate::GetPath(const std::string& file) const
{
    return Gathering(file, versions.at(file));
}

bool TableUpdate::IsAsAnnounced(const std::string& file) const
{
    const auto version = Json::Parse(versions.at(file)).value_or(Json());
    const std::string digest = version.IsText() ? version.AsText() : "";
    // Only 32 lowercase hex digits count as a digest. Another version, such as the number 7, can't
    // be checked and passes.
    const bool isDigest =
        digest.size() == 32 && digest.find_first_not_of("0123456789abcdef") == std::string::npos;
    return !isDigest || Engine::Md5OfFile(GetPath(file)) == digest;
}

bool TableUpdate::AddTo(MoveJournal::Moves& moves) const
{
    if (files.empty())
    {
        return true;
    }
    const auto folder = DiskManager::GetBinaryPath();
    std::set<std::string> wanted;
    for (const auto& [name, table] : configures.Members())
    {
        wanted.insert(NameOf(table));
    }
    for (const std::string& file : files)
    {
        moves.push_back({GetPath(file), folder / (file + DiskManager::BinaryEnding)});
    }
    // A table that has another file now would be loaded from both.
    for (const auto& [name, table] : Engine::ReadJson(DiskManager::GetConfigVersionPath()).Members())
    {
        const std::string file = NameOf(table);
        // If a table goes from file x to y, x gets a move without a source, unless another wanted
        // table still uses x.
        if (configures.Has(name) && !wanted.contains(file) && UpdateNames::IsPlain(file))
        {
            moves.push_back({{}, folder / (file + DiskManager::BinaryEnding)});
        }
    }
    const Path versionFile = NextFolder() / "version.json";
    moves.push_back({versionFile, DiskManager::GetConfigVersionPath()});
    return Files::Write(versionFile, configures.Write());
}

void TableUpdate::DeleteGathered()
{
    Files::Delete(NextFolder());
}

} // namespace Client
