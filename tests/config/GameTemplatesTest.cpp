/*
 * Instantiates two scenes that list a boss under the same name and checks which template a lookup
 * then gives. The stubbed asset source makes a template named after the path asked for, so the
 * name of the result tells which path was taken.
 */
#include "client/config/GameTemplates.h"
#include "engine/scene/AssetSource.h"
#include "engine/scene/Node.h"
#include "tests/support/SteppedWorld.h"

using Engine::Template;

class GameTemplates : public Testing::SteppedWorld
{
};

TEST_F(GameTemplates, OffersWhatScenesListByNameTheLastOneFirst)
{
    Engine::AssetSource::Set([](const std::string& path, const Engine::Class&)
                             { return Template::Parse(path, R"({"name": ")" + path + R"("})").Share(); });
    const auto show = [](const std::string& boss)
    {
        Template::Parse("Scene", R"({"name": "Templates", "components": [{"type": "TavAux.GameTemplates",
            "Heroes": [{"Name": "", "Template": "Nobody"}, {"Name": "Ghost"}],
            "Bosses": [{"Name": "Boss01", "Template": ")" +
                                     boss + R"("}]}]})")
            ->Instantiate();
    };
    show("Wolf");
    show("Giant");
    EXPECT_EQ(TavAux::GameTemplates::Get("Boss01")->GetName(), "Giant");
    // Ghost is listed without a template, so it isn't offered; the empty name isn't either,
    // although its entry has a template.
    EXPECT_THROW(TavAux::GameTemplates::Get("Ghost"), std::out_of_range);
    EXPECT_THROW(TavAux::GameTemplates::Get(""), std::out_of_range);
    Engine::AssetSource::Set(nullptr);
}
