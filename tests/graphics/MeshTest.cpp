/*
 * Parses mesh texts and checks both ways out: a sound one gives a mesh with its corners and
 * normals, a broken one gives nothing and leaves its reason in the log.
 */
#include "engine/graphics/Mesh.h"
#include "tests/support/SteppedWorld.h"

namespace
{

using namespace Engine;

class MeshTest : public Testing::SteppedWorld
{
};

TEST_F(MeshTest, ABrokenOneIsRefusedWithItsReason)
{
    // Ends with a comma, since what is put behind it is the next member of the same object.
    const std::string corners = R"("vertices": [0,0,0, 1,0,0, 0,1,0], )";
    const std::string sound = "{" + corners + R"("triangles": [[0,1,2]]})";
    const auto mesh = Mesh::Parse("sound", sound);
    ASSERT_TRUE(mesh);
    EXPECT_EQ(mesh->GetVertices().at(1), Vector3(1, 0, 0));
    EXPECT_EQ(mesh->GetNormals().size(), 3u);
    // The count is written out: with a row fewer, the last pair would hold a null reason. 1e300
    // fits no integer and must be refused just like vertex 3, which is one past the three corners
    // 0 to 2.
    const std::array<std::pair<std::string, const char*>, 12> broken{{
        {"{}", "no vertices"},
        {"{\"vertices\": [0,0,0,]}", "A comma with nothing behind it. (line 1,"},
        {sound + "}", "line 1,"},
        {R"({"vertices": [0,0]})", "2 numbers of vertices"},
        {"{" + corners + R"("uvs": [0,0]})", "2 numbers of uvs"},
        {"{" + corners + R"("tangents": []})", "a mesh has no tangents"},
        {"{" + corners + R"("triangles": [[0,1,3]]})", "has no vertex 3"},
        {"{" + corners + R"("triangles": [[0,1,1e300]]})", "has no vertex"},
        {"{" + corners + R"("triangles": [["0"]]})", "a mesh has lists of numbers"},
        {"{" + corners + R"("bones": [{"name": "low"}], "weights": [[0,1],[1,1],[0,1]]})",
         "there is no bone 1"},
        {"{" + corners + R"("bones": [{"name": "low"}], "weights": [[0,1]]})", "each vertex needs"},
        {"{\"vertices\": " + std::string(100000, '['), "Mesh broken"},
    }};
    for (const auto& [text, reason] : broken)
    {
        // The last text is 100000 brackets long, so a failure shows its beginning alone.
        EXPECT_FALSE(Mesh::Parse("broken", text)) << text.substr(0, 100);
        EXPECT_TRUE(HasLogged(reason)) << reason;
    }
}

} // namespace
