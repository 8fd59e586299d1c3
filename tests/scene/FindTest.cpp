/*
 * Checks how nodes and components are looked up by path, tag and type, and how a message sent by
 * name reaches them. The scene repeats the names camera_ui, Panel and Label with some of them off,
 * so a lookup that ignores activity lands on the wrong one, and the tags tell which was met. Part
 * records the calls it gets; SpecialPart adds nothing and shows that lookups by base and inherited
 * methods work.
 */
#include "engine/core/Describe.h"
#include "tests/support/SteppedWorld.h"

namespace FindTest
{

using namespace Engine;
using testing::ElementsAre;

class Part : public Component
{
public:
    void Hear(int number) { heard.push_back(number); }
    // Records 0, a value the test never sends, so a Wake call can be told from a Hear.
    void Wake() { heard.push_back(0); }

    std::vector<int> heard;
};
class SpecialPart : public Part
{
};

/// Finds nodes and components where several go by the same name and some are off.
class Find : public Testing::SteppedWorld
{
protected:
    Find()
    {
        LoadScene(R"({"nodes": [
            {"name": "camera_ui", "active": false, "tag": "Camera", "children": [{"name": "Panel"}]},
            {"name": "scene", "children": [
                {"name": "camera_ui", "tag": "Camera", "children": [
                    {"name": "Panel", "active": false, "children": [{"name": "Label", "tag": "hidden"}]},
                    {"name": "Panel", "tag": "second", "components": [{"type": "FindTest.Part"}], "children": [
                        {"name": "Label", "active": false, "components": [{"type": "FindTest.Part"}]},
                        {"name": "Label", "tag": "shown", "components": [{"type": "FindTest.SpecialPart"}]}]}]}]},
            {"name": "camera_ui", "tag": "Camera"}]})");
    }
};

} // namespace FindTest

// Send finds methods by the names given here, and the scene makes the components by type name.
DESCRIBE(FindTest::Part, Engine::Component)
{
    Method("Hear", &Self::Hear);
    Method("Wake", &Self::Wake);
}
DESCRIBE(FindTest::SpecialPart, FindTest::Part) {}

namespace FindTest
{

TEST_F(Find, ByPathMeetsActiveNodesOnly)
{
    // A leading slash ties the path to the roots. "/camera_ui/Panel" finds nothing because one
    // root of that name is off and the other has no Panel.
    const std::pair<const char*, const char*> tagsByPath[] = {{"Panel", "second"},
                                                              {"camera_ui", "Camera"},
                                                              {"camera_ui/Panel", "second"},
                                                              {"camera_ui/Panel/Label", "shown"},
                                                              {"scene/camera_ui/Panel", "second"},
                                                              {"/scene/camera_ui/Panel/Label", "shown"},
                                                              {"/camera_ui/Panel", nullptr},
                                                              {"/Panel", nullptr},
                                                              {"Panel/none", nullptr},
                                                              {"", nullptr},
                                                              {"/", nullptr}};
    for (const auto& [path, tag] : tagsByPath)
    {
        const Node* found = Node::Find(path);
        EXPECT_EQ(found != nullptr ? found->GetTag() : "nothing", tag != nullptr ? tag : "nothing") << path;
    }
    // This Label is itself on, but its Panel is off, and that is enough to hide it.
    EXPECT_EQ(Node::FindByTag("hidden"), nullptr);
    // Below a node, those that are off count too.
    EXPECT_EQ(Node::Find("scene")->FindChild("camera_ui/Panel/Label")->GetTag(), "hidden");
    // A name is looked for among direct children only; the Panels lie one level deeper.
    EXPECT_EQ(Node::Find("scene")->FindChild("Panel"), nullptr);
}

TEST_F(Find, ComponentsAreFoundByTheirBaseInHierarchyOrder)
{
    Node& panel = *Node::Find("Panel");
    Node& label = *Node::Find("Label");
    auto* special = label.Get<SpecialPart>();
    // The Part on the Label that is off is left out here, but counted two lines below, where true
    // asks for inactive nodes as well.
    EXPECT_THAT(Node::FindComponents<Part>(), ElementsAre(panel.Get<Part>(), special));
    EXPECT_EQ(Node::FindComponent<SpecialPart>(), special);
    EXPECT_EQ(panel.GetAllInChildren<Part>(true).size(), 3u);
    // The search upwards starts at the node itself, so the Label's own part comes before the
    // Panel's.
    EXPECT_EQ(label.GetInParents<Part>(), special);
    EXPECT_EQ(Node::Create("child", &label).GetInParents<Part>(), special);
    EXPECT_EQ(panel.GetInParents<SpecialPart>(), nullptr);
}

TEST_F(Find, AMessageReachesTheComponentsThatAreOn)
{
    Node& label = *Node::Find("Label");
    auto& special = *label.Get<SpecialPart>();
    auto& other = label.Add<Part>();
    label.Send("Hear", std::array{Value::OfInt(4)});
    // The surplus argument is dropped and the call still goes through.
    label.Send("Wake", std::array{Value::OfInt(5)}); // takes none
    // No component has such a method; the message simply passes.
    label.Send("Nobody");
    other.SetEnabled(false);
    label.Send("Hear", std::array{Value::OfInt(6)});
    EXPECT_THAT(special.heard, ElementsAre(4, 0, 6));
    EXPECT_THAT(other.heard, ElementsAre(4, 0));
}

} // namespace FindTest
