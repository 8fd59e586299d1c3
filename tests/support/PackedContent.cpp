#include "tests/support/PackedContent.h"
#include "client/assets/AssetLoader.h"
#include "client/assets/BuiltInContent.h"
#include "engine/core/Text.h"
#include "engine/device/Application.h"
#include "engine/io/Files.h"
#include "tests/support/Folders.h"
#include "tools/packer/Packer.h"

#include <fcntl.h>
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
        std::filesystem::remove_all(to);
        std::filesystem::copy(from, to, Options::recursive);
    }
}

} // namespace

SampleContent::SampleContent()
    : folder(BuildFolder() / "sample-content/content"), source(BuildFolder() / "sample-content/source")
{
    const std::filesystem::path content = SourceFolder() / "content";
    const std::filesystem::path accounts = SourceFolder() / "tests/data/server";
    const std::filesystem::path packed = folder.parent_path();
    std::string state;
    for (const auto& origin : {content, accounts})
    {
        for (const auto& entry : std::filesystem::recursive_directory_iterator(origin))
        {
            state += Concat(entry.path().string(), " ",
                            int64_t(entry.last_write_time().time_since_epoch().count()), "\n");
        }
    }
    std::filesystem::create_directories(packed);
    const int lock = open((packed / "lock").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0644);
    flock(lock, LOCK_EX); // tests run side by side
    if (Files::Read(packed / "state") != state)
    {
        CopyTree(content, source);
        CopyTree(accounts, source / "server");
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
        EXPECT_TRUE(Files::Write(packed / "warnings", warnings));
        EXPECT_TRUE(Files::Write(packed / "state", state));
    }
    warnings = Files::Read(packed / "warnings").value_or("");
    close(lock);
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
    Client::BuiltInContent::Close();
    Client::AssetLoader::BundleAssetMapper.clear();
    Application::builtInFolder = "content";
    Application::persistentFolder = "data";
}

void PackedContent::AddFile(const std::string& path, std::string_view data)
{
    ASSERT_TRUE(Files::Write(folder / "source" / path, data));
}

void PackedContent::OpenSample()
{
    Application::builtInFolder = SampleContent().folder;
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
