#include "tests/support/PackedContent.h"
#include "client/assets/AssetLoader.h"
#include "client/assets/BuiltInContent.h"
#include "engine/device/Application.h"
#include "engine/io/Files.h"
#include "tools/packer/Packer.h"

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

std::vector<std::string> PackedContent::Pack(const std::filesystem::path& source)
{
    Tools::Packer packer(source, folder / "content");
    packer.Run();
    EXPECT_TRUE(Client::BuiltInContent::Open());
    Client::BuiltInContent::InstallWorkspace();
    Client::AssetLoader::Initialize();
    return packer.GetWarnings();
}

} // namespace Testing
