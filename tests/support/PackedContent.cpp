/*
 * Packs the repository's content into the build folder, where the processes of the tests share it,
 * and opens bundles for a test. SampleContent compares the names and write times of its origins
 * with those noted at the last packing, and packs again when they differ; a file lock keeps others
 * out meanwhile. PackedContent points the application at a temporary folder instead: files are
 * added first, then packed and opened, unless the test opens the sample.
 */
#include "tests/support/PackedContent.h"
#include "client/assets/AssetLoader.h"
#include "client/assets/BuiltInContent.h"
#include "engine/core/Text.h"
#include "engine/device/Application.h"
#include "engine/io/Files.h"
#include "tests/support/Folders.h"
#include "tools/packer/Packer.h"
#include "tools/tables/ContentTables.h"

#include <fcntl.h>
#include <ftw.h>
#include <sys/file.h>
#include <unistd.h>

namespace Testing
{

using namespace Engine;

namespace
{

/// Hard links, where the disk has them: it is a copy that costs nothing.
void CopyTree(const std::filesystem::path& from, const std::filesystem::path& to)
{
    using Options = std::filesystem::copy_options;
    std::error_code error;
    std::filesystem::remove_all(to);
    std::filesystem::copy(from, to, Options::recursive | Options::create_hard_links, error);
    if (error)
    {
        // The first try may have stopped halfway, as links can't reach across disks. It starts
        // afresh with real copies, and an error now throws.
        std::filesystem::remove_all(to);
        std::filesystem::copy(from, to, Options::recursive);
    }
}

/// Rows take the place of those with their id, texts of those with their key.
Json Merge(const Json& old, const Json& added)
{
    Json merged = old.Clone();
    if (merged.IsObject())
    {
        for (const auto& [key, value] : added.Members())
        {
            merged.Set(key, value);
        }
        return merged;
    }
    // Where each id stands in the old table. With old rows 7 and 9, an added 9 replaces the row at
    // index 1 and an added 12 goes to the end: 7, 9, 12.
    std::map<std::string, size_t> places;
    for (const Json& row : old.Items())
    {
        places.emplace(row["id"].ToText(), places.size());
    }
    for (const Json& row : added.Items())
    {
        const auto place = places.find(row["id"].ToText());
        if (place != places.end())
        {
            merged.SetAt(place->second, row);
        }
        else
        {
            merged.Append(row);
        }
    }
    return merged;
}

void AddTree(const std::filesystem::path& from, const std::filesystem::path& to)
{
    for (const auto& entry : std::filesystem::recursive_directory_iterator(from))
    {
        const std::filesystem::path name = entry.path().lexically_relative(from);
        if (!entry.is_regular_file())
        {
            continue;
        }
        std::string data = Files::Read(entry.path()).value();
        const std::string kind = name.begin()->string();
        // The first folder of the relative path decides. A table or text that has no counterpart
        // yet is written as it is, like other files.
        if (const auto old = Files::Read(to / name); old && (kind == "tables" || kind == "texts"))
        {
            data = Merge(Json::Parse(*old).value(), Json::Parse(data).value()).Write();
        }
        EXPECT_TRUE(Files::Write(to / name, data));
    }
}

/// What is there, and when it was written. Each process of the tests asks, for well over a thousand files:
/// with a std::filesystem::path for each that took a tenth of a second.
std::string GetState(const std::filesystem::path& folder)
{
    // Static because nftw takes a plain function pointer: a lambda that captures something would
    // not convert to one.
    static std::string state;
    state.clear();
    const auto add = [](const char* path, const struct stat* file, int, FTW*)
    {
        state.append(path).append(" ");
        state.append(std::to_string(file->st_mtim.tv_sec * 1'000'000'000 + file->st_mtim.tv_nsec))
            .append("\n");
        return 0;
    };
    constexpr int openFolders = 16;
    // Symbolic links are listed themselves and not followed. Zero means that the walk reached its
    // end, as the callback never stops it.
    EXPECT_EQ(nftw(folder.c_str(), add, openFolders, FTW_PHYS), 0);
    return state;
}

/// Tests run side by side. One whose content is wrong lets go, too.
struct Lock
{
    explicit Lock(const std::filesystem::path& path)
        : file(open(path.c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0644))
    {
        // Waits while another process holds the lock. Closing the file releases it, also when an
        // exception leaves the constructor below.
        flock(file, LOCK_EX);
    }
    Lock(const Lock&) = delete;
    ~Lock() { close(file); }
    const int file;
};

} // namespace

SampleContent::SampleContent(const std::string& additions)
{
    static std::map<std::string, SampleContent> known; // nobody changes it while tests run
    // Asked again in the same process, it needs neither the walk through the files nor the lock.
    if (const auto found = known.find(additions); found != known.end())
    {
        *this = found->second;
        return;
    }
    // Each set of additions has a folder of its own, so that they don't overwrite each other:
    // "tests/data/more" is packed in "tests-data-more".
    const std::filesystem::path packed =
        BuildFolder() / (additions.empty() ? "sample-content" : Replace(additions, "/", "-"));
    folder = packed / "content";
    source = packed / "source";
    tables = packed / "tables";
    texts = packed / "texts";
    const std::filesystem::path content = SourceFolder() / "content";
    const std::filesystem::path accounts = SourceFolder() / "tests/data/server";
    std::vector<std::filesystem::path> origins{content, accounts};
    if (!additions.empty())
    {
        origins.push_back(SourceFolder() / additions);
    }
    std::string state;
    for (const auto& origin : origins)
    {
        state += GetState(origin);
    }
    std::filesystem::create_directories(packed);
    const Lock lock(packed / "lock");
    // Compared under the lock: a process that had to wait finds the state that the other has just
    // written, and doesn't pack again.
    if (Files::Read(packed / "state") != state || !std::filesystem::exists(texts))
    {
        CopyTree(content, source);
        // CopyTree empties its target first, so nothing of the content's own server folder is left
        // among the accounts.
        CopyTree(accounts, source / "server");
        if (!additions.empty())
        {
            AddTree(SourceFolder() / additions, source);
        }
        Tools::Packer packer(source, folder);
        packer.Run();
        for (const std::string& warning : packer.GetFiles().GetWarnings())
        {
            warnings += warning + "\n";
        }
        for (const auto& [file, missing] : packer.GetFiles().GetMissing())
        {
            warnings += Concat(file, " refers to ", missing, ", which is not there\n");
        }
        Tools::PackTables(source / "tables", tables);
        Tools::PackTexts(source / "texts", texts);
        EXPECT_TRUE(Files::Write(packed / "warnings", warnings));
        // Written last: an error thrown on the way leaves before the new state is noted.
        EXPECT_TRUE(Files::Write(packed / "state", state));
    }
    // Read from the file in either case, so that a process that packed nothing still has the
    // warnings of the one that did.
    warnings = Files::Read(packed / "warnings").value_or("");
    known.emplace(additions, *this);
}

PackedContent::PackedContent()
{
    Application::builtInFolder = folder / "content";
    Application::persistentFolder = folder / "data";
    std::filesystem::create_directory(folder / "source");
    Node::Create("daemon").Add<Client::AssetLoader>().GetNode().KeepAcrossScenes();
}

PackedContent::~PackedContent()
{
    // All of these are static and would outlast the test, while its temporary folder does not.
    Client::BuiltInContent::Close();
    Client::AssetLoader::BundleAssetMapper.clear();
    Application::builtInFolder = "content";
    Application::persistentFolder = "data";
}

void PackedContent::AddFile(const std::string& path, std::string_view data)
{
    ASSERT_TRUE(Files::Write(folder / "source" / path, data));
}

void PackedContent::OpenSample(const std::string& additions)
{
    // Only the built-in folder is the shared one. What the program saves still goes to this test's
    // temporary folder.
    Application::builtInFolder = SampleContent(additions).folder;
    Open();
}

void PackedContent::Pack()
{
    Tools::Packer(folder / "source", folder / "content").Run();
    Open();
}

void PackedContent::Open()
{
    EXPECT_TRUE(Client::BuiltInContent::Open());
    Client::BuiltInContent::InstallWorkspace();
    Client::AssetLoader::Initialize();
}

} // namespace Testing
