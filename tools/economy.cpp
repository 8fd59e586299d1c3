/*
 * Simulates evenings of play for each habit against the server's own rules and reports whether
 * there is always something to gain. A Player logs in, fills his evening with fights, opens chests
 * and recruits after each, and on his spending days puts the winnings into his heroes. The game
 * itself lives in the account store and is read anew by the methods, since nearly every call
 * changes it. Time is a held clock that moves through Pass and Sleep alone. main compares the
 * Standing of one evening with that of the evening before, and turns the result into the exit
 * code.
 */
#include "client/base/Numbers.h"
#include "engine/core/Clock.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"
#include "engine/io/JsonFile.h"
#include "tools/server/Accounts.h"
#include "tools/server/BattleResults.h"
#include "tools/server/HeroGrowth.h"
#include "tools/server/Opening.h"
#include "tools/server/Purse.h"

#include <cstdio>
#include <numeric>

namespace
{

using Client::IntOf;
using Engine::Json;
using Tools::Purse;

constexpr const char* Usage =
    "usage: economy [CONTENT] [DAYS]\n"
    "Plays the game every evening as people of several habits do, by the rules and prices of the "
    "development\n"
    "server, and prints how far they are then: the player's level, the levels of his five best heroes and "
    "how\n"
    "strong they are together, how many levels of the road are won, the stars and the steps of gear of all\n"
    "heroes, coins, gems, what has grown since yesterday (Levels, Stars, Gear, Heroes, Trials won for the\n"
    "first time), the minutes that were played, the energy that is left, how often a level of the road was\n"
    "won again, how many trials are still ahead,\n"
    "and what has opened. Every fight is won: tools/balance tells who wins which.\n"
    "It fails when somebody finds nothing but levels on more than a tenth of the days, or nothing is left "
    "to\n"
    "reach.\n";

constexpr int Hour = 3600;
constexpr int Monday = 1'704'067'200; // of whichever week: what pays again is told by the day
constexpr int FirstFight = 200;       // seconds with its story, the way there and the look at what was won
constexpr int Fight = 110;
constexpr int AllStars = 7;
constexpr int Team = 5;
// Holds for the road alone: a level that wants 1000 is tried from 800 on, whereas carts and trials
// want their full strength.
constexpr double PlayedWell = 0.8; // of the strength that a level of the road wants is enough for that

/// How somebody spends what he wins.
struct Habit
{
    // Serves as the login too, so each habit needs a name of its own.
    const char* name;
    int time;        // an evening
    // He spends when the day divides by this: 7 means days 7, 14, 21 and 28.
    int days;        // between two visits to his heroes
    bool isThrifty;  // buys only what the next gear lacks
    bool isMistaken; // buys draughts and tokens, whatever his heroes lack
};
constexpr Habit Habits[] = {{"spends at once", Hour / 2, 1, false, false},
                            {"saves for a week", Hour / 2, 7, true, false},
                            {"buys the wrong thing", Hour / 2, 1, false, true},
                            {"plays for an hour", Hour, 1, false, false},
                            {"has ten minutes", Hour / 6, 1, false, false}};

// Ids of rows in shop_item, as Buy takes them, and not the item ids that CountItems takes.
constexpr int Draught = 3; // wares of the shop
constexpr int Token = 5;

class Player
{
public:
    struct Standing
    {
        int level = 0;
        std::vector<int> heroes; // their levels, the highest first
        int strength = 0;
        ptrdiff_t road = 0; // levels of it that are won
        int stars = 0;
        int gear = 0;
        size_t trials = 0; // won for the first time
        size_t ahead = 0;
        int repeats = 0; // that evening
        int minutes = 0;
        int energy = 0;
        int coins = 0;
        int gems = 0;
        bool hasAll = false; // neither a star nor better gear is left to reach
    };

    // Both references are kept, so the store and the habit have to outlive the player.
    Player(Tools::Accounts& accounts, const Habit& habit)
        : accounts(accounts), habit(habit), uid(accounts.LogIn(habit.name).uid)
    {
    }

    // The order of the four attempts is his order of preference, and each is true only if it
    // fought. The evening ends when time is up or when none of them finds a fight. A last fight
    // may run over: with 600 seconds and fights of 110, the sixth starts with 50 left and ends at
    // -60.
    void PlayDay(int day)
    {
        left = habit.time;
        repeats = 0;
        while (left > 0 && (Advance() || GuardCart() || TryTrial() || Repeat()))
        {
            // Comes after each fight because a new hero can make him strong enough for the next
            // one.
            OpenChests();
            Recruit();
        }
        // Overtime is included, 660 seconds in the case above, so that Sleep still ends at the
        // same time of day.
        played = habit.time - left;
        // Follows the fights, so what he buys helps him from the next evening on.
        if (day % habit.days == 0)
        {
            Spend();
        }
    }

    /// Until the same time of the next day.
    void Sleep() const { Engine::Clock::Advance(24 * Hour - played); }

    /// The levels beside the campaign that he may go to.
    std::set<std::string> GetOpen() const
    {
        // The ids stay text, because DescribeNew builds the keys of the names from them.
        const Json game = accounts.Get(uid).data["game"];
        std::set<std::string> open;
        for (const auto& [id, items] : accounts.Read("trials.json").Members())
        {
            if (Tools::IsTrialOpen(accounts, game, Engine::ParseInt(id).value_or(0)))
            {
                open.insert(id);
            }
        }
        return open;
    }

    Standing Look() const
    {
        const Json game = accounts.Get(uid).data["game"];
        const Json player = game["player_info"];
        const auto levels = Campaign();
        // The road counts the level ids up to the last one won: with levels 101, 102, 103 and
        // progress 102, upper_bound stops at 103 and gives 2. The trials include carts, which
        // GuardCart puts into the same set.
        Standing standing{.level = IntOf(player["level"]),
                          .strength = Reach(),
                          .road = std::ranges::upper_bound(levels, Progress()) - levels.begin(),
                          .trials = won.size(),
                          .ahead = CountAhead(),
                          .repeats = repeats,
                          .minutes = played / 60,
                          .energy = IntOf(player["energy"]),
                          .coins = IntOf(player["coin"]),
                          .gems = IntOf(player["diamond"]),
                          .hasAll = true};
        for (const Json& hero : game["user_hero"].Items())
        {
            const Json row = accounts.FindRow("hero_base", hero["heroId"]);
            standing.heroes.push_back(IntOf(hero["level"]));
            standing.stars += IntOf(row["starLevel"]);
            standing.gear += CountGear(hero["qualityId"]);
            // A hero is done when neither his star nor his gear has a next step. One hero who is
            // not done makes hasAll false for good.
            const bool isRaised = IntOf(row["nextStarId"]) == 0 &&
                                  IntOf(accounts.FindRow("hero_upgrade", hero["qualityId"])["nextId"]) == 0;
            standing.hasAll = standing.hasAll && isRaised;
        }
        // With a fixed order, Describe can compare the lists of two days and print the best five
        // from the front.
        std::ranges::sort(standing.heroes, std::greater());
        return standing;
    }

private:
    /// Carts with better guards are among them.
    size_t CountAhead() const
    {
        // Whether a trial is open yet does not matter here. Trials without items are left out, as
        // TryTrial never plays them.
        size_t ahead = 0;
        for (const auto& [id, items] : accounts.Read("trials.json").Members())
        {
            ahead += won.contains(Engine::ParseInt(id).value_or(0)) || items.Size() == 0 ? 0 : 1;
        }
        for (const Json& cart : Carts())
        {
            ahead += won.contains(IntOf(cart["id"])) ? 0 : 1;
        }
        return ahead;
    }

    std::vector<Json> Carts() const { return accounts.GetTable("map_resources").Items(); }

    /// The steps that led there.
    int CountGear(const Json& quality) const
    {
        // Follows nextId from row 1 until the quality is met: in a chain 1, 2, 3 quality 1 gives 0
        // and quality 3 gives 2. A quality that is not in the chain counts as its whole length.
        int steps = 0;
        for (Json step = accounts.FindRow("hero_upgrade", 1); step.IsObject() && step["id"] != quality;
             step = accounts.FindRow("hero_upgrade", step["nextId"]))
        {
            ++steps;
        }
        return steps;
    }

    // Budget and clock move together, so what the server reckons by the clock sees the time that a
    // fight took.
    void Pass(int seconds)
    {
        left -= seconds;
        Engine::Clock::Advance(seconds);
    }

    int CountItems(int item) const
    {
        return Purse(accounts.Get(uid).data["game"], Json::Object()).Count(item);
    }

    /// The level that was won last, and the strength that it wants.
    int Progress() const { return IntOf(accounts.Get(uid).data["game"]["user_mission"]["progress"]); }
    int Strength(int level) const
    {
        return IntOf(accounts.FindRow("map_base", level)["battlePointParameters"].At(0));
    }

    /// Of his five best heroes, within some hundredths of what the client makes of them.
    int Reach() const
    {
        std::vector<double> heroes;
        for (const Json& hero : accounts.Get(uid).data["game"]["user_hero"].Items())
        {
            const double level = IntOf(hero["level"]);
            const int star = IntOf(accounts.FindRow("hero_base", hero["heroId"])["starLevel"]);
            const int gear = CountGear(hero["qualityId"]);
            // At level 10 the first factor is 300 + 250 + 62 = 612. One star leaves it so and
            // three make it 918; any gear adds a tenth at once and 0.013 more for each step, so
            // five steps give a factor of 1.165.
            heroes.push_back((300 + 25 * level + 0.62 * level * level) * (0.75 + 0.25 * star) *
                             (gear > 0 ? 1.1 + 0.013 * gear : 1));
        }
        std::ranges::sort(heroes, std::greater());
        // Cuts off everybody after the fifth, and fills up with zeros when there are fewer heroes.
        heroes.resize(Team);
        return static_cast<int>(std::accumulate(heroes.begin(), heroes.end(), 0.0));
    }

    // Chapters have to be numbered from 1 without a gap, since the first missing one ends the
    // list. Look and Advance search the result by upper_bound, so the ids must also rise from
    // chapter to chapter.
    std::vector<int> Campaign() const
    {
        std::vector<int> levels;
        for (int chapter = 1; accounts.FindRow("map_chapter", chapter).IsObject(); ++chapter)
        {
            for (const Json& level : accounts.FindRow("map_chapter", chapter)["normalLevel"].Items())
            {
                levels.push_back(IntOf(level));
            }
        }
        return levels;
    }

    // Energy is brought up to date before it is compared. When it does not suffice, nothing is
    // booked and no time passes, so the caller can go on to something else.
    bool Win(int level, int seconds)
    {
        const auto account = accounts.Get(uid);
        accounts.Regenerate(account);
        if (IntOf(account.data["game"]["player_info"]["energy"]) <
            IntOf(accounts.FindRow("map_general", level)["energy"]))
        {
            return false;
        }
        accounts.EndMissionBattle(account, Json::Object({{"missionId", level}, {"starLevel", AllStars}}));
        Pass(seconds);
        return true;
    }

    bool Advance()
    {
        const auto levels = Campaign();
        const auto next = std::ranges::upper_bound(levels, Progress());
        // The conditions depend on their order: the end of the road is ruled out before next is
        // read, and Win comes last because it really plays the level.
        return next != levels.end() && Strength(*next) * PlayedWell <= Reach() && Win(*next, FirstFight);
    }

    Json Tell(std::string_view route, const Json& order) const
    {
        // The account that Take worked on is the one that is saved; a refusal is not told apart
        // from a success here.
        const auto account = accounts.Get(uid);
        const Json reply =
            Tools::BattleResults(accounts).Take(route, account.data["game"], order).value_or(Json());
        accounts.Save(account);
        return reply["data"];
    }

    bool IsOpen(int trial) const
    {
        return Tools::IsTrialOpen(accounts, accounts.Get(uid).data["game"], trial);
    }

    /// One that pays today, with the strongest guards whom he can beat.
    bool GuardCart()
    {
        // Payment is noted by the type of the cart, so one win closes all carts of that type for
        // the day, whatever their guards.
        const Json today = accounts.Get(uid).data["game"]["today"]["paid"];
        int best = 0;
        for (const Json& row : Carts())
        {
            const int cart = IntOf(row["id"]);
            const bool isPaying = IsOpen(cart) && !today.Has(row["type"].ToText());
            // With carts that want 500, 900 and 1400 and a strength of 1000, this ends at 900.
            // Between equals the later row wins. 0 stands for none.
            best = isPaying && Strength(cart) <= Reach() && Strength(cart) >= Strength(best) ? cart : best;
        }
        if (best != 0)
        {
            const Json order = Json::Object({{"missionId", best}, {"starLevel", AllStars}});
            Tell("connector.resourcesMissionHandler.endResourceBattle", order);
            // Shares its set with TryTrial, so ids of carts and trials must not overlap.
            won.insert(best);
            Pass(Fight);
        }
        return best != 0;
    }

    /// One that he has never won, if there is one.
    bool TryTrial()
    {
        const Json done = accounts.Get(uid).data["game"]["trials"];
        int found = 0;
        for (const auto& [id, items] : accounts.Read("trials.json").Members())
        {
            const int level = Engine::ParseInt(id).value_or(0);
            // The first level that he can play is taken, and only one that he never won replaces
            // it. If 11 is won before and 12 and 13 are new, found goes from 11 to 12 and stays
            // there.
            const bool isBetter = found == 0 || (won.contains(found) && !won.contains(level));
            if (isBetter && items.Size() > 0 && !done.Has(id) && IsOpen(level) && Strength(level) <= Reach())
            {
                found = level;
            }
        }
        if (found != 0)
        {
            Tell("connector.missionHandler.endTrial", Json::Object({{"missionId", found}}));
            // insert tells whether the level is new to him: a first win takes 200 seconds, a later
            // one 110.
            Pass(won.insert(found).second ? FirstFight : Fight);
        }
        return found != 0;
    }

    /// One of the last two, in turn: they pay different things.
    bool Repeat()
    {
        const auto levels = Campaign();
        const auto last = std::ranges::find(levels, Progress());
        // Turns before the fight, so the very first repeat is of the level before the last. With
        // three levels won the order is second, third, second; with one there is nothing to
        // alternate with.
        isOther = !isOther;
        const bool isWon = Win(isOther && last != levels.begin() ? *(last - 1) : *last, Fight);
        repeats += isWon ? 1 : 0;
        return isWon;
    }

    // Asks for all three chests of every chapter without looking at the stars or the answers; it
    // relies on the server to refuse what is not earned.
    void OpenChests() const
    {
        for (int chapter = 1; accounts.FindRow("map_chapter", chapter).IsObject(); ++chapter)
        {
            for (int chest = 1; chest <= 3; ++chest)
            {
                Tell("connector.missionHandler.openStarChest",
                     Json::Object({{"chapter", chapter}, {"chest", chest}}));
            }
        }
    }

    // As with Buy and Raise, any code but 200 is a refusal, and that is what ends the loops around
    // it.
    bool Call() const { return IntOf(accounts.Recruit(accounts.Get(uid))["code"]) == 200; }

    /// As soon as he can; whoever buys the wrong thing does that first, once he has a team.
    void Recruit() const
    {
        // Looks at the account again before every call, since each call may have brought a hero.
        // The team is set below even when he makes no call.
        const auto isWaiting = [&]
        { return habit.isMistaken && accounts.Get(uid).data["game"]["user_hero"].Size() >= Team; };
        while (!isWaiting() && Call())
        {
        }
        const auto account = accounts.Get(uid);
        auto heroes = account.data["game"]["user_hero"].Items();
        // A stable sort keeps heroes of the same level in their order, so the team does not change
        // for no reason.
        std::ranges::stable_sort(heroes, std::greater(),
                                 [](const Json& hero) { return IntOf(hero["level"]); });
        Json team = Json::Array();
        for (size_t i = 0; i < std::min<size_t>(heroes.size(), Team); ++i)
        {
            team.Append(heroes[i]["cid"]);
        }
        accounts.SetFormation(account, Json::Object({{"name", "d1"}, {"heros", team}}));
    }

    bool Buy(int ware) const
    {
        return IntOf(accounts.Buy(accounts.Get(uid), Json::Object({{"id", ware}}))["code"]) == 200;
    }

    // The game is saved only after a success; without a reply it counts as refused.
    bool Raise(const char* what, const Json& order) const
    {
        const auto account = accounts.Get(uid);
        const auto reply = Tools::HeroGrowth(accounts).Take(Engine::Concat("connector.heroHandler.", what),
                                                            account.data["game"], order);
        const bool isDone = reply && IntOf((*reply)["code"]) == 200;
        if (isDone)
        {
            accounts.Save(account);
        }
        return isDone;
    }

    /// On the heroes, the strongest first.
    void Spend() const
    {
        // Each round starts again with draughts, then tokens, then a call, until all three are
        // refused. The steps below get what is left.
        while (habit.isMistaken && (Buy(Draught) || Buy(Token) || Call()))
        {
        }
        // Read after the calls above, so that heroes who have just come are served too.
        auto heroes = accounts.Get(uid).data["game"]["user_hero"].Items();
        std::ranges::stable_sort(heroes, std::greater(),
                                 [](const Json& hero) { return IntOf(hero["level"]); });
        for (const Json& hero : heroes)
        {
            const Json order = Json::Object({{"cid", hero["cid"]}});
            while (Raise("raiseStar", order))
            {
            }
            // BuyGear gets one missing ware at a time and the raise is tried again after each. The
            // loop ends when neither works.
            while (Raise("raiseQuality", order) || BuyGear(hero["cid"]))
            {
            }
        }
        // A round of its own, so that the gear of all heroes goes before the shards of any.
        for (const Json& hero : heroes)
        {
            BuyStar(hero);
        }
        while (!habit.isThrifty && Buy(Draught))
        {
        }
        // Draughts help those most who stay at home.
        for (const Json& hero : std::vector<Json>(heroes.rbegin(), heroes.rend()))
        {
            // Each item is used until it is refused before the next is tried. The lowest hero
            // comes first and may use up what the others would have got.
            for (const int item : {203, 202, 201})
            {
                while (Raise("drink", Json::Object({{"cid", hero["cid"]}, {"item", item}})))
                {
                }
            }
        }
    }

    /// As many of his shards as the shop has today.
    void BuyStar(const Json& hero) const
    {
        // The way to the ware leads from the hero's row to his character, from there to the shard,
        // and then to the rows of the shop that sell it. These are numbered from 1 without a gap.
        // A hero without a next star buys nothing.
        const Json row = accounts.FindRow("hero_base", hero["heroId"]);
        const Json shard = accounts.FindRow("hero_character", row["cid"])["pieceId"];
        for (int ware = 1; accounts.FindRow("shop_item", ware).IsObject(); ++ware)
        {
            while (accounts.FindRow("shop_item", ware)["itemId"] == shard && IntOf(row["nextStarId"]) != 0 &&
                   Buy(ware))
            {
            }
        }
        while (Raise("raiseStar", Json::Object({{"cid", hero["cid"]}})))
        {
        }
    }

    /// What the next gear of a hero lacks, where he is high enough for it. False when nothing helps.
    bool BuyGear(const Json& cid) const
    {
        // True means that a ware was bought and the raise is worth another try. Level and coins
        // are checked first, so nothing is bought for a step that he could not take anyway. The
        // cid must belong to a hero of this account, as the result of find is used unchecked.
        const Json game = accounts.Get(uid).data["game"];
        const auto heroes = game["user_hero"].Items();
        const Json hero = *std::ranges::find(heroes, cid, [](const Json& each) { return each["cid"]; });
        const Json step = accounts.FindRow("hero_upgrade", hero["qualityId"]);
        if (IntOf(step["nextId"]) == 0 || IntOf(hero["level"]) < IntOf(step["upgradeLevel"]) ||
            CountItems(Purse::Coins) < IntOf(step["upgradeCoin"]))
        {
            return false;
        }
        for (const auto& [name, count] : step["upgradeItem"].Members())
        {
            const int item = Engine::ParseInt(name).value_or(0);
            if (CountItems(item) < IntOf(count))
            {
                // Only the first item that is short is bought. If a step wants 3 and he has 1, the
                // loop in Spend comes back here for the next.
                return Buy(IntOf(accounts.FindRow("shop_item", item, "itemId")["id"]));
            }
        }
        // Nothing is short, so the raise was refused for another reason; true would keep Spend
        // going round forever.
        return false;
    }

    Tools::Accounts& accounts;
    const Habit& habit;
    int uid;
    int left = 0; // of today's time
    int played = 0;
    // Kept over all days, unlike repeats, which PlayDay resets.
    std::set<int> won; // trials, whether or not they pay again
    int repeats = 0;
    bool isOther = false;
};

/// Anything but levels, which rise by themselves.
bool HasGrown(const Player::Standing& now, const Player::Standing& before)
{
    return now.stars != before.stars || now.gear != before.gear || now.trials != before.trials ||
           now.heroes.size() != before.heroes.size();
}

// The columns must stay in the order of the heading that main prints. Growth is five places, a
// letter or a dash: "L-G--" means levels and gear. A new hero shows as L and H, because the list
// of levels gets longer.
std::string Describe(const Player::Standing& now, const Player::Standing& before)
{
    std::string levels;
    for (size_t i = 0; i < std::min<size_t>(now.heroes.size(), Team); ++i)
    {
        levels += Engine::Concat(i > 0 ? " " : "", now.heroes[i]);
    }
    std::string grown;
    grown += now.heroes != before.heroes ? "L" : "-";
    grown += now.stars != before.stars ? "S" : "-";
    grown += now.gear != before.gear ? "G" : "-";
    grown += now.heroes.size() != before.heroes.size() ? "H" : "-";
    grown += now.trials != before.trials ? "T" : "-";
    return Engine::Concat(now.level, "\t", levels, "\t", now.strength, "\t", now.road, "\t", now.stars, "\t",
                          now.gear, "\t", now.coins, "\t", now.gems, "\t", grown, "\t", now.minutes, "\t",
                          now.energy, "\t", now.repeats, "\t", now.ahead);
}

/// " day 4 The Long Stair", by the names that players read.
std::string DescribeNew(const Json& texts, int day, const std::set<std::string>& open,
                        const std::set<std::string>& known)
{
    std::set<std::string> names; // all steps of the stair have the same
    for (const std::string& id : open)
    {
        if (!known.contains(id))
        {
            names.insert(texts["map_base_name_" + id].AsText());
        }
    }
    std::string line = names.empty() ? "" : Engine::Concat("\n\tday ", day);
    for (const std::string& name : names)
    {
        line += Engine::Concat(line.ends_with(Engine::ToText(day)) ? ": " : ", ", name);
    }
    return line;
}

} // namespace

int main(int count, char** arguments)
{
    const std::filesystem::path content = count > 1 ? arguments[1] : "content";
    // Without an argument it is 30 days. What is no number becomes 0 and leads to the usage text
    // and exit code 2.
    const int days = count > 2 ? Engine::ParseInt(arguments[2]).value_or(0) : 30;
    if (days < 1 || !std::filesystem::is_directory(content / "tables"))
    {
        std::fputs(Usage, stderr);
        return 2;
    }
    const std::filesystem::path memory = "/dev/shm"; // every step is synced, which takes a disk a minute
    const auto place = std::filesystem::exists(memory) ? memory : std::filesystem::temp_directory_path();
    // The process id keeps runs at the same time out of each other's accounts.
    const auto folder = place / Engine::Concat("economy-", getpid());
    Tools::Accounts accounts(folder, content);
    const Json texts = Engine::ReadJson(content / "texts/en_us/levels.json");
    // The clock is not set back between habits: with 30 days each, the second starts two weekdays
    // later than the first.
    Engine::Clock::Hold(Monday + 20 * Hour);
    bool isWell = true;
    for (const Habit& habit : Habits)
    {
        std::printf("\nWho "
                    "%s\nday\tlevel\theroes\t\tstrength\troad\tstars\tgear\tcoins\tgems\tgrown\tminutes\tener"
                    "gy\trepeats\tahead\n",
                    habit.name);
        Player player(accounts, habit);
        // Taken before the first day, so that day 1 is measured against the new account.
        auto before = player.Look();
        std::set<std::string> known;
        std::string opened;
        int daysOfGrowth = 0;
        for (int day = 1; day <= days; ++day)
        {
            player.PlayDay(day);
            // Both looks come before Sleep, since they are to tell of this evening and not of the
            // next.
            const auto now = player.Look();
            const auto open = player.GetOpen();
            opened += DescribeNew(texts, day, open, known);
            // Only the last evening is remembered, so a level that closes and opens again is
            // listed again.
            known = open;
            player.Sleep();
            std::printf("%d\t%s\n", day, Describe(now, before).c_str());
            const bool hasGrown = HasGrown(now, before);
            daysOfGrowth += hasGrown ? 1 : 0;
            // One such day for one habit makes the whole run fail, but the days are still played
            // to the end.
            if (now.hasAll)
            {
                std::printf("\tnothing is left to reach\n");
                isWell = false;
            }
            before = now;
        }
        // Whole numbers avoid rounding: of 30 days 27 pass with 270 against 270, and 26 fail.
        isWell = isWell && daysOfGrowth * 10 >= days * 9;
        std::printf(
            "More than levels has grown on %d of %d days, and %zu trials are still ahead.\nOpened:%s\n",
            daysOfGrowth, days, before.ahead, opened.c_str());
    }
    std::filesystem::remove_all(folder);
    return isWell ? 0 : 1;
}
