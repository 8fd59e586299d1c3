/*
 * Checks which add-on packages a JSON list still counts as pending for a store location, and that
 * marking the server's packages lasts through writing and loading the list.
 */
#include "client/update/PackageManifest.h"
#include "engine/io/Files.h"
#include "tests/support/TemporaryFolder.h"

#include <gmock/gmock.h>

namespace
{

using AssetBundleManagement::StoreLocation;
using Client::PackageManifest;
using testing::ElementsAre;

TEST(PackageManifests, KnowWhatIsStillToCome)
{
    const Testing::TemporaryFolder folder;
    const auto file = folder / "addons";
    // Each entry but "first" fails one condition for the server: "late" has flag 1, "here" is
    // already downloaded and "own" has location 0, which is the built-in one.
    ASSERT_TRUE(
        Engine::Files::Write(file, R"([{"name_": "late", "flag_": 1, "hasDownloaded_": false, "location_": 1},
                  {"name_": "here", "flag_": 0, "hasDownloaded_": true, "location_": 1},
                  {"name_": "first", "flag_": 0, "hasDownloaded_": false, "location_": 1},
                  {"name_": "own", "flag_": 0, "hasDownloaded_": false, "location_": 0}])"));
    PackageManifest packages;
    // A missing list is no failure, it loads as an empty one.
    EXPECT_TRUE(packages.Load(folder / "none")) << "nothing is to come";
    ASSERT_TRUE(packages.Load(file));
    EXPECT_THAT(packages.GetPending(StoreLocation::Server), ElementsAre("first"));
    // Only entries of the server are marked, so "own" is still pending after the reload.
    packages.MarkServerAddons();
    ASSERT_TRUE(packages.Write(file));
    PackageManifest next; // of the next start
    ASSERT_TRUE(next.Load(file));
    EXPECT_THAT(next.GetPending(StoreLocation::Server), ElementsAre());
    EXPECT_THAT(next.GetPending(StoreLocation::App_Built_In), ElementsAre("own"));
}

} // namespace
