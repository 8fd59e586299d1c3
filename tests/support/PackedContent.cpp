#include "tests/support/Folders.h"
#include "tests/support/PackedContent.h"
#include "client/assets/AssetLoader.h"
#include "client/assets/BuiltInContent.h"
#include "engine/core/Text.h"
#include "engine/device/Application.h"
#include "engine/io/Files.h"
#include "tools/packer/Packer.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace Testing
{

using namespace Engine;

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
    Client::AssetLoader::SetNotify(nullptr);
    Application::builtInFolder = "content";
    Application::persistentFolder = "data";
}

void PackedContent::AddFile(const std::string& path, std::string_view data)
{
    ASSERT_TRUE(Files::Write(folder / "source" / path, data));
}

void PackedContent::OpenSample()
{
    const std::filesystem::path source = SourceFolder() / "content";
    const std::filesystem::path packed = BuildFolder() / "sample-content";
    std::string state;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(source))
    {
        state += Concat(entry.path().string(), " ",
                        int64_t(entry.last_write_time().time_since_epoch().count()), "\n");
    }
    std::filesystem::create_directories(packed);
    const int lock = open((packed / "lock").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0644);
    flock(lock, LOCK_EX); // tests run side by side
    if (Files::Read(packed / "state") != state)
    {
        Tools::Packer(source, packed / "content").Run();
        EXPECT_TRUE(Files::Write(packed / "state", state));
    }
    close(lock);
    Application::builtInFolder = packed / "content";
    Open();
}

std::vector<std::string> PackedContent::Pack(const std::filesystem::path& source)
{
    Tools::Packer packer(source, folder / "content");
    packer.Run();
    Open();
    return packer.GetWarnings();
}

void PackedContent::Open()
{
    EXPECT_TRUE(Client::BuiltInContent::Open());
    Client::BuiltInContent::InstallWorkspace();
    Client::AssetLoader::Initialize();
}

} // namespace Testing
