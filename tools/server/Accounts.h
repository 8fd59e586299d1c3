#pragma once

#include "engine/core/Json.h"

namespace Tools
{

/// What the development server knows of its players, a file for each. It is all the truth there is: whoever
/// enters the game gets it from here. An account changes only once its file has.
class Accounts
{
public:
    /// New players start with what `content`/server/newPlayer.json says; whoever's name begins with the one
    /// in enterGame.json gets that account, which has come far. The tables there give the rewards.
    Accounts(std::filesystem::path folder, std::filesystem::path content);

    struct Account
    {
        int uid = 0;
        std::string token = {}; // for entering the game, another one at each log-in: only that knows it
        Engine::Json data;
        int order = 0; // the number of what he has ordered, while that is carried out
    };

    /// By the name that the player gives himself, in capitals or not; a new one gets an account, and no uid
    /// where there are too many already.
    Account LogIn(const std::string& name);
    /// Nothing without the token of the last log-in.
    std::optional<Account> Find(int uid, const std::string& token) const;
    /// To work on: what is changed counts from Save() on.
    Account Get(int uid) const;

    /// An item of any kind. Experience is one, too, and raises the player's level or his heroes'; what lights
    /// an artifact is used at once. The reply tells what he has now, but for heroes, who are in ListHeroes.
    /// False when it can't be used any more: then nothing comes, and no list of pay has it.
    bool Give(const Engine::Json& game, int item, int count, const Engine::Json& reply);
    /// How far each has come, as replies tell it.
    static Engine::Json ListHeroes(const Engine::Json& game);
    /// Energy comes back with time, up to what the player's level holds.
    void Regenerate(const Account& account);
    /// The reply to a battle's result, with all that it changed.
    Engine::Json EndMissionBattle(const Account& account, const Engine::Json& result);
    /// With tokens of return while there are enough, then with gems, as the client reckons. The reply tells
    /// what is left.
    void PayRevivals(const Engine::Json& game, const Engine::Json& level, const Engine::Json& count,
                     Engine::Json& reply);
    /// Whoever the player has not got comes first; of the others he gets pieces, while they lead to a star.
    /// The reply, with all that changed.
    Engine::Json Recruit(const Account& account);
    /// A ware of the shop, by its "id". The reply, with all that changed.
    Engine::Json Buy(const Account& account, const Engine::Json& order);
    /// Those that the player has won in a chapter of the map.
    static int CountStars(const Engine::Json& mission, const Engine::Json& chapter);
    /// A level's best result, a bit for each star. Levels with all three are left out: progress tells of
    /// them.
    static void KeepStars(const Engine::Json& stars, const std::string& level, int starLevel, bool isNew);
    /// As many stars as are kept, or more.
    static bool IsBest(int starLevel, const Engine::Json& kept);
    /// The player's team for a kind of fight, of heroes that he has. False for any other.
    bool SetFormation(const Account& account, const Engine::Json& formation);
    /// Throws when it can't be kept: then nothing has changed. The answer to an order is kept with what that
    /// has done, see RepeatedOrders.
    void Save(const Account& account, const Engine::Json& answer = {});
    /// One of the content's tables: its rows.
    const Engine::Json& GetTable(const std::string& name) const;
    /// Null when there is none.
    Engine::Json FindRow(const std::string& table, const Engine::Json& id, const char* column = "id") const;
    /// One of the files that the content has for this server.
    Engine::Json Read(const char* file) const;
    bool HasContent(const char* file) const;

private:
    void ReopenTrials(const Engine::Json& game, int days) const;
    void Learn(const Engine::Json& player, int experience);
    Engine::Json Teach(const Engine::Json& game, int experience);
    static void Brighten(const Engine::Json& game, const Engine::Json& artifact);
    Engine::Json GiveRewards(const Account& account, const Engine::Json& level, bool isFirst,
                             Engine::Json& reply);

    std::filesystem::path folder;
    std::filesystem::path content;
    struct Table
    {
        std::filesystem::file_time_type written;
        Engine::Json rows;
    };
    mutable std::map<std::string, Table> tables; // as they were read last
    std::map<int, Account> accounts;
    int lastUid; // the greatest that a file has, whether it can be read or not
};

} // namespace Tools
