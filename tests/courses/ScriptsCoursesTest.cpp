/*
 * Runs small pieces of Lua in a started game and writes each piece with its answer into a course,
 * which is compared at the end. The fixture cuts a block into lines, compiles and calls each line
 * by itself, and takes an error's text as an answer too. Lines share their globals and the state
 * of the game, so many depend on what earlier ones have assigned or changed, and their order has
 * to be kept.
 */
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "tests/courses/Course.h"
#include "tests/support/Folders.h"
#include "tests/support/StartedGame.h"

namespace
{

/// What the game answers at home to functions that it offers to scripts and doesn't call itself.
class CoursesOfScripts : public Testing::StartedGame
{
protected:
    /// Each line is a value, or a piece that returns one.
    void Ask(const char* subject, std::string_view lines)
    {
        // A piece has to fit on one line, as each is compiled alone; a `local` in it is gone by
        // the next.
        for (const std::string& line : Engine::Split(std::string(lines), '\n'))
        {
            // Blocks begin and end with a line break, which leaves empty lines at both ends.
            if (!line.empty())
            {
                // The source line is itself the key in the course, so rewording a line changes the
                // course even if the answer stays.
                course.Tell(subject, line, Answer(line), "");
            }
        }
    }

    Testing::Course course;

private:
    static std::string Answer(const std::string& line)
    {
        const auto compile = Client::CoreBindLua::GetInstance().Find("loadstring").GetFunction();
        // Tried as a value first: `notice.activeSelf` compiles with "return " before it. `x = 1
        // return x` doesn't, and loadstring then gives nil instead of raising an error, so the
        // line is compiled again as it stands.
        auto chunk = compile->Call(std::array{Engine::ToValue("return " + line)});
        if (chunk.IsNothing()) // it is more than a value
        {
            chunk = compile->Call(std::array{Engine::ToValue(line)});
        }
        // An error while a line runs becomes its answer, so the lines after it are still asked.
        try
        {
            return chunk.AsFunction()->Call({}).AsJson().Write();
        }
        catch (const std::exception& error)
        {
            return error.what();
        }
    }
};

TEST_F(CoursesOfScripts, AtHome)
{
    Start(Testing::Course::Content);
    Run("require('ui.Login').Enter('Ann')");
    ASSERT_TRUE(StepUntil([] { return Engine::Scenes::GetActiveName() == "MainScene"; }));
    Step(100);
    // All of these are globals, because the pieces below are separate chunks. `tail` keeps the
    // last two parts of a path, "a/b/c.txt" giving "b/c.txt", so that answers don't depend on
    // where the game's folders lie. `round` keeps two decimals: 0.126 becomes 0.13.
    Run(R"(
        function tail(path) return path:match('[^/]*/[^/]*$') end
        function round(x) return math.floor(x * 100 + 0.5) / 100 end
        function place(p) return { round(p.x), round(p.y), round(p.z) } end
        function colour(c) return { round(c.r), round(c.g), round(c.b), round(c.a) } end
        data, heroes = DataCenterManager.GetInstance(), InstanceDataManager.GetInstance()
        player, store = TavDaemon.Daemon.Player, BinLoader.Instance
    )");
    const auto logo = Testing::SourceFolder() / "content/pictures/ui/Logo.png";
    // Long brackets take the path as it is; in quotes, a backslash would begin an escape.
    Run("logo = [[" + logo.string() + "]]");
    // The raw string leaves \r and \n as two characters each, so Split doesn't cut there and Lua
    // makes the line breaks. `file` is set once and then written, read, deleted and written again,
    // this time with a table.
    Ask("Files", R"(
tail(DiskManager.GetAnnouncementPicturePath())
tail(DiskManager.StaticConfigZipPathInPersistent())
tail(DiskManager.LocalFilePathInStreaming())
file = DiskManager.GetTempImagePath() .. '/note.txt' return DiskManager.WriteFile(file, 'first\r\nsecond\n')
DiskManager.ReadFile(file)
#DiskManager.GetFiles(DiskManager.GetTempImagePath())
DiskManager.DeleteFile(file) return DiskManager.IsFileExists(file)
DiskManager.ReadFile(file)
DiskManager.WriteFile(file, {hp = 5}) return DiskManager.ReadFile(file)
)");
    Ask("Names of data", R"(
{DataCenterManager.CRUSADEDATA_KEY, DataCenterManager.IZ_MEMBER_INFO, DataCenterManager.IZ_ROOM_INFO}
{DataCenterManager.SECRET_MISSION_KEY, DataCenterManager.RACE_CHALLENGE_SELFDATA_KEY, DataCenterManager.WORLD_BOSS_SELFDATA_KEY}
{DiskManager.TemporaryDataFile_Name, DiskManager.UserAvatarDataFile_Name}
{AssetLoader.PATH_URL_PREFIX, NetWorkConnection.AppId}
)");
    // Numbers are asked on both sides of 1000 and of 1000000. The random function is called 50
    // times and only what turned up is told, since single draws would differ from run to run.
    Ask("Words and colours", R"(
CtrlUtilities.FormatDurationToMinuteWithLanguage(3729.9)
CtrlUtilities.FormatNumber(999)
CtrlUtilities.FormatNumber(1000)
CtrlUtilities.FormatNumber(999999)
CtrlUtilities.FormatNumber(1000000)
colour(CtrlUtilities.GetNameColor(2))
colour(CtrlUtilities.GetHeroNameColor(3))
colour(CtrlUtilities.GetHeroNameColor(12))
colour(CtrlUtilities.GetHeroNameColor(15))
colour(CtrlUtilities.GetEquipMaterialColor(1))
colour(CtrlUtilities.GetEquipMaterialColor(4))
colour(CtrlUtilities.GetEquipMaterialColor(5))
local seen = {} for _ = 1, 50 do seen[CtrlUtilities.RandomPOM1()] = true end return {seen[-1], seen[1], seen[0]}
)");
    // Start positions are told as a difference or a comparison, so the answers don't depend on
    // where the table itself begins.
    Ask("Tables", R"(
store:IsIdExist(Configs.HeroBase, 101)
store:IsIdExist(Configs.HeroBase, 1)
store:GetStructureSize(Configs.HeroLevel)
store:GetStartBytePos(Configs.HeroLevel, 2, 0) - store:GetStartBytePos(Configs.HeroLevel, 0, 0)
store:GetStartBytePos(Configs.HeroLevel, 0, 1) > store:GetStartBytePos(Configs.HeroLevel, 0, 0)
BinLoader.GetGroupIndex(Configs.HeroLevel) == BinLoader.GetGroupIndex(Configs.HeroBase)
store:GetStaticItemForLuaById(101, Configs.HeroBase, {0, 0})
store:GetStaticItemForLuaById(101, Configs.HeroBase, {0})
)");
    // Each duration is set to 9 before it is calculated, so a calculation that left it alone would
    // show, unless the table itself says 9.
    Ask("Heroes", R"(
hero = heroes:GetHeroByItemId(102) return {hero.ItemID, hero.Item.ItemID, hero.Level, hero.IsMyHero}
heroes:GetHeroByItemId(102) == hero
heroes:GetCrusadeHeroById(7)
Hero.CheckSkillUnlock(3, 3)
Hero.CheckSkillUnlock(2, 3)
hero:ConfigUsingSkillsForPveRace() return hero:GetSkillByID(1002) ~= nil
skill = hero:InstantiateSkill(1002, 1) return skill.ItemID
skill:SetToCDState(true) return skill.LeftCD
skill.GuideDuration = 9 skill:CalculateGuideTime() return skill.GuideDuration == skill.Item.GuideDuration
skill.SingDuration = 9 skill:CalculateSingTime() return skill.SingDuration == skill.Item.SingDuration
skill.ActionDuration = 9 skill:CalculateActionDuartion() return skill.ActionDuration == skill.Item.ActionDuration
)");
    // `other` lays changes over a level: keys in `changes` win, and the rest are looked up in the
    // real one. With a limit of 2, the obstacle is asked after one attack and after two. The lines
    // then cut the heroes down to three, put these into the formation and change the diamonds, and
    // all of that stays for the blocks below.
    Ask("What screens say", R"(
levels, account = StaticConfigManager.GetInstance(), require('ui.Account') return account.Obstacle(levels:GetMapLevelItemByItemID(10001))
function other(id, changes) return setmetatable(changes, {__index = function(_, key) return levels:GetMapLevelItemByItemID(id)[key] end}) end
limited = other(10001, {AttackCountLimit = 2}) data:UpdateUserDataByKey('user_mission&&attackCount', {['10001'] = 1}) return account.Obstacle(limited)
data:UpdateUserDataByKey('user_mission&&attackCount', {['10001'] = 2}) return account.Obstacle(limited)
require('ui.Ahead').Way()
advise = require('ui.Advice') return advise(levels:GetMapLevelItemByItemID(10001))
fight = TavDaemon.Daemon.BattleManagerClient fight.CurrentOperationMode = 2 return advise(levels:GetMapLevelItemByItemID(10001))
fight.CurrentOperationMode = 1
for i, hero in ipairs(account.Heroes()) do if i > 3 then heroes:RemoveHero({cid = hero.InstanceID}) end end return {#account.Heroes(), #account.Team()}
team = {} for i, hero in ipairs(account.Heroes()) do team[i] = hero.InstanceID end data:UpdateUserDataByKey('user_formation&&d1', {heros = team}) return #account.Team()
data:UpdateUserDataByKey('player_info&&diamond', 100000) return advise(levels:GetMapLevelItemByItemID(10001))
data:UpdateUserDataByKey('player_info&&diamond', 0) return advise(levels:GetMapLevelItemByItemID(10001))
)");
    // `false` does hide the level's own BattleModule, since __index is asked only for keys that
    // are nil.
    Run("require('ui.Battle').Start(other(10001, {BattleModule = false, MapType = 999}))");
    ASSERT_TRUE(StepUntil([] { return IsShown("TextTipsPanel"); }));
    // `notice` stays a global, so the block after the chat has opened can ask the same node
    // whether it is still active.
    Ask("What screens say", R"(
notice = Engine.Node.FindActive('TextTipsPanel'):Find('Tip') return notice:Find('Label'):GetComponent(Label).text
)");
    Run("UIManager.ShowTipPanel('ChatPanel', {1, 2})");
    Step(10);
    Ask("What screens say", R"(
notice.activeSelf
)");
    // The twenty values are all different, so an accessor that reads another one's field gives
    // itself away. They also overwrite the vipLevel of 1 set just before, which is why VipItem is
    // asked first.
    Ask("The account", R"(
player:SetSkillPoint(17) return player.SkillPoint
data:UpdateTeamInformation({leader = 'Ann'}) return data:GetTeamInfo()
data:UpdateUserDataByKey('player_info&&vipLevel', 1) return player.VipItem.ItemID
owned = {coin = 1, diamond = 2, energy = 3, energyCTS = 4, trainingMoney = 5, honorMoney = 6, crusadeMoney = 7, allianceMoney = 8, allianceDkp = 9, heroSoul = 10, level = 11}
for name, value in pairs({xp = 12, vipPoint = 13, vipLevel = 14, battlePoint = 15, knowledgeLevel = 16, avatar = 17, knowledgeXp = 18, talentEnergy = 19, suitMoney = 20}) do owned[name] = value end
data:UpdateUserDataByKey('player_info', owned) return {player.Coin, player.Diamonds, player.Energy, player.EnergyCTS, player.Training, player.Honor, player.Crusade, player.Alliance}
{player.AllianceDKP, player.HeroSoul, player.Level, player.XP, player.VipPoint, player.VipLevel, player.BattlePower, player.KnowledgeLevel, player.Avatar, player.KnowledgeXp}
{player.TalentEnergy, player.SuitMoney}
)");
    // Builds Pane, Top and Title, each inside the one before, and finds controls both by a list of
    // paths and by a parent with names. Only `title` is destroyed at the end: `root` and `top` are
    // needed again for the layers.
    Ask("An interface", R"(
root = Engine.Node.Create('Pane') root:AddComponent(Panel) top = Engine.Node.Create('Top') top.parent = root return root.childCount
title = Engine.Node.Create('Title') title.parent = top title:AddComponent(Label).text = 'Wood' return title.name
dynamic, static = 0, 1 util = root:AddComponent(UILuaToCoreUtility.UILua2CoreUtil) return util:FindControlsByControlState({'Top/Title', 'Top'}, dynamic)
util:FindControlsByControlState({'Top/Title', 'Top'}, static)
util:FindControlsByControlState(top, {'Title'}, dynamic)
util:PushControlByControlState(title, dynamic)
util:PushControlByControlState(title, static)
util:PushControl(title, function(item) return item.object == title and #item.components or -1 end)
util:GetItem(2, dynamic).object.name
util:GetItem(2, static).object.name
{util:IsContainStaticControl(1), util:IsContainDynamicControl(1)}
util:SetLabelOverflow(0, 0, 4)
util:JsonContainsKey({wood = 1}, 'wood')
util:JsonContainsKey({wood = 1}, 'stone')
util:ClearStaticPool() return util:GetItem(0, static)
title:Destroy() return util:PushControl(top)
)");
    Ask("A stage for heroes, and what they wear", R"(
stage = Engine.Node.Create('Stage') show = stage:AddComponent(HeroDrunbySceneUI) return {#show.heroDic, show.skill == nil, show.heroAnimator == nil}
show.ermca == TavDaemon.Daemon.RenderMasterControlAgent
show.heroDic[7] = stage return show.heroDic[7].name
console = stage:AddComponent(TavRender.LumoMaterialConsole) return console.rendererToAnimate == nil
stage.tag = 'Boss' return TavDaemon.Daemon.BattleManager:IsAvatar(stage)
)");
    Ask("The cave's mist", R"(
FogOfWar.InitializeFogOfWar(9, 5) return {FogOfWar.LevelWidth, FogOfWar.LevelHeight}
FogOfWar.Remap(2, 1, 5, 10, 50)
FogOfWar.CalculateVisionRange(3, -4)
)");
    // The callbacks leave their results in globals, as the answer of the line that starts them may
    // come too early. `tostring` turns a missing result into the text "nil", which tells a
    // callback that got nothing from one that never ran.
    Ask("Updates", R"(
updates = UpdateManager.Instance return tail(updates:GetLocalAssetBundleDirectory())
#updates:GetLog() > 0
updates:ClearLog() return updates:GetLog()
note, copy = DiskManager.GetTempImagePath() .. '/a.json', DiskManager.GetTempImagePath() .. '/b.json' return DiskManager.WriteFile(note, {hp = 7})
updates:CopyFileByWWW(note, copy, function(isCopied) copied = isCopied end)
updates:ReadFileByWWW(note, function(json) read = json.hp end)
updates:ReadFileByWWW(note .. '.none', function(json) nothing = tostring(json) end)
)");
    // Lets frames pass for the callbacks before their globals are read.
    Step(2);
    Ask("Updates", R"(
{copied, read, nothing, DiskManager.ReadFile(copy)}
)");
    // A filled list is stored before one is asked for, so the length tells whether old items come
    // back with it. Asking for both layers shows whether a child follows its parent.
    Ask("Lists that serve again", R"(
PoolManager.StoreStringList({'a'}) return #PoolManager.GetStringList()
PoolManager.StoreIntList({1}) return #PoolManager.GetIntList()
PoolManager.Instance:ChangeLayers(root, 9) return {root.layer, top.layer}
)");
    Ask("Pictures", R"(
CtrlUtilities.ReadTexture('nowhere.png')
picture = CtrlUtilities.GetTextureByByteStream(CtrlUtilities.ReadTexture(logo)) return {picture.width, picture.height}
)");
    // The entry is cleared first; otherwise an earlier load of the module would answer for the
    // reload.
    Ask("The program", R"(
package.loaded['ui.Today'] = nil CoreBindLua.GetInstance():ReloadLuaFile('ui.Today') return package.loaded['ui.Today'] ~= nil
CoreBindLua.GetInstance():IsLuaFileExist('ui/Today')
)");
    ExpectErrors({"Crusade Hero is not exist!"});
    course.Compare("ScriptsAtHome");
}

} // namespace
