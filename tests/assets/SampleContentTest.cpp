#include "client/assets/AssetLoader.h"
#include "tests/support/PackedContent.h"

namespace
{

using Client::AssetLoader;

class SampleContentTest : public Testing::PackedContent
{
};

/// A file that refers to what is not there, or that its class does not read, is found here and not by a
/// player.
TEST_F(SampleContentTest, PacksAndLoadsWithoutAComplaint)
{
    std::vector<std::string> errors;
    const int notice = Engine::Log::OnLine(
        [&errors](const Engine::Log::Line& line)
        {
            if (line.severity >= Engine::Log::Severity::Error)
            {
                errors.push_back(line.message);
            }
        });
    EXPECT_EQ(Testing::SampleContent().warnings, "");
    OpenSample();
    const auto assets = AssetLoader::BundleAssetMapper;
    EXPECT_GT(assets.size(), 20u);
    for (const auto& [name, bundle] : assets)
    {
        EXPECT_TRUE(AssetLoader::LoadGlobalAsset(name)) << name;
    }
    Engine::Log::RemoveNotice(notice);
    EXPECT_THAT(errors, testing::IsEmpty());
}

} // namespace
