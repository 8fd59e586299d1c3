/*
 * Checks the content tables against each other, the English texts and the content files, and logs
 * what doesn't fit. CheckTables builds one RowCheck, which first gathers the ids of all tables and
 * the names of all files, then runs it over each row. Column notes decide how a cell is read: as
 * files, as ids of another table, or as one of a few numbers; rules that span several columns are
 * written out by table. Checks that need several tables at once, such as whether sides agree,
 * follow after the rows. Errors don't stop anything, so one run tells of everything it finds.
 */
#include "tools/tables/TableCheck.h"
#include "client/assets/ContentPath.h"
#include "client/base/Numbers.h"
#include "client/config/ColumnNotes.h"
#include "client/config/GlobalSetting.h"
#include "client/records/HeroEnums.h"
#include "client/records/ItemRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/SkillEnums.h"
#include "client/skills/buffs/BuffEffect.h"
#include "client/skills/buffs/RowNumbers.h"
#include "client/skills/effects/EffectRange.h"
#include "engine/core/Convert.h"
#include "engine/core/Log.h"
#include "engine/core/Numbers.h"
#include "engine/core/Text.h"
#include "engine/scene/AssetReader.h"
#include "tools/packer/ContentFiles.h"
#include "tools/tables/HeroCheck.h"
#include "tools/tables/RewardCheck.h"
#include "tools/tables/UnitCheck.h"

namespace Tools
{

using Client::ColumnNotes;
using Engine::Concat;
using Engine::Json;
using Engine::Log;

namespace
{

// Holds what a row may refer to, and checks one row at a time against it. The constructor fills
// ids and endings from all tables and files, so a row can name one that comes later. The checks
// share place, the beginning of their error lines, which has to be set before one that logs with
// it is called.
class RowCheck
{
public:
    // Texts and files are kept as references, so both have to outlive this object.
    RowCheck(const TableRows& tables, const Json& texts, const ContentFiles& files)
        : texts(texts), files(files)
    {
        for (const auto& [name, rows] : tables)
        {
            for (const Json& row : rows.Items())
            {
                // Ids are compared as text, since a reference can also be the key of an object.
                ids[name].insert(row["id"].ToText());
            }
        }
        for (const auto& file : files.GetFiles())
        {
            if (file.kind == ".scene")
            {
                // Scenes are no table, but entered as one they let CheckId handle columns that
                // name a scene.
                ids["scenes"].insert(file.name);
            }
            // Tables name some files without the folders that are always the same.
            for (size_t at = 0; at != std::string::npos; at = file.name.find('/', at))
            {
                // Goes past the slash just found; otherwise the next search would find the same
                // one forever. "a/b/c.png" gives "a/b/c.png", "b/c.png" and "c.png".
                at += file.name[at] == '/' ? 1 : 0;
                // A view into the file's name, not a copy: the names must stay where they are as
                // long as endings is used.
                endings.insert(std::string_view(file.name).substr(at));
            }
        }
    }

    // First each cell by itself, by its column's note or by a rule for that one column, then the
    // row as a whole by its table, and at last what the notes demand of columns that may not be in
    // the row at all. That last part goes through the notes rather than the cells, as a column
    // left out has no cell to visit.
    void Run(const std::string& table, const Json& row)
    {
        const auto notes = ColumnNotes::All().find(table);
        for (const auto& [column, cell] : row.Members())
        {
            // Set anew for each cell, before any of the checks below, which begin their errors
            // with it.
            place = Concat("tables/", table, ".json: row ", row["id"].ToText(), ", ", column, ": ");
            const auto* note =
                notes != ColumnNotes::All().end() ? ColumnNotes::Find(table, column, false) : nullptr;
            const auto holds = note != nullptr ? note->holds : ColumnNotes::Holds::Nothing;
            if (holds == ColumnNotes::Holds::Files || holds == ColumnNotes::Holds::FirstFiles)
            {
                CheckFile(*note, cell);
            }
            else if (holds != ColumnNotes::Holds::Nothing)
            {
                CheckIds(*note, cell);
            }
            else if (table == "item_base" && column == "icon")
            {
                // The icon alone doesn't say where it lies: the folder depends on the type of the
                // item, so this needs the whole row and can't be told by a note.
                CheckFile(Client::ItemItem::FindFolder(Client::IntOf(row["type"])) + cell.ToText());
            }
            else if (note != nullptr && (note->kind == "i" || note->kind == "i[]") && column != "id")
            {
                // The row's own id is a number too, but never one of a list of choices.
                CheckNumber(*note, cell);
            }
            else if (table == "map_monster" && column == "plots")
            {
                for (const Json& plot : cell.Items())
                {
                    // The first entry of a plot is no condition, so it is skipped: of [3, 11, 12]
                    // only 11 and 12 are looked up in skill_condition.
                    for (size_t i = 1; i < plot.Size(); ++i)
                    {
                        CheckId({.target = "skill_condition"}, plot.At(i).ToText());
                    }
                }
            }
            else if ((table == "skill_base" && column == "condition") || column == "effectConditions")
            {
                CheckConditions(cell);
            }
            else
            {
                // Columns that nothing is known about are still searched for texts that look like
                // files.
                CheckFiles(cell);
            }
        }
        // At most one branch of this chain runs for a row. A further rule for a table that is
        // already in it belongs below the chain, as with map_base, or it could be hidden by the
        // earlier one.
        if (table == "buff_base")
        {
            CheckEffects(row);
        }
        else if (table == "skill_effect")
        {
            CheckShape(row);
        }
        else if (table == "skill_base")
        {
            CheckSkill(row);
        }
        else if (const std::string key = "map_task_desc" + row["id"].ToText();
                 table == "map_task" && !texts.Has(key))
        {
            Log::Error(Concat("tables/map_task.json: row ", row["id"].ToText(), " has no text ", key,
                              " in texts/en_us"));
        }
        else if (const int currency = Client::IntOf(row["currencyType"]);
                 table == "shop_item" && (row["price"].IsNull() || row["price"].AsNumber() < 0 ||
                                          row["count"].AsNumber() < 1 || currency < 1 || currency > 2))
        {
            Log::Error(
                Concat("tables/shop_item.json: row ", row["id"].ToText(),
                       ": it wants a count from 1 on, a price from 0 on, and 1 or 2 for its currencyType"));
        }
        else if (table == "map_base" && row["type"].AsNumber() == 1 &&
                 !ids["map_general"].contains(row["id"].ToText()))
        {
            Log::Error(Concat("tables/map_base.json: row ", row["id"].ToText(),
                              ": map_general has no row of this id"));
        }
        else if (const std::string path = table == "panel" ? row["path"].ToText() : "";
                 !path.empty() && !endings.contains(path) && !endings.contains(path + ".prefab"))
        {
            Log::Error(
                Concat("tables/panel.json: row ", row["id"].ToText(), ", path: there is no template ", path));
        }
        if (table == "map_base")
        {
            CheckLoading(row);
        }
        for (const char* column : {"highModelURL", "roundIcon"})
        {
            // Only a hero with a pieceId can be gathered by players, so only he needs these two
            // pictures; others may do without.
            if (table == "hero_character" && row.Has("pieceId") && row[column].ToText().empty())
            {
                Log::Error(Concat("tables/hero_character.json: row ", row["id"].ToText(), " needs ", column,
                                  ", as players can have him"));
            }
        }
        // Type 0 is exempt from this and from the duration below; any other type needs both. They
        // are separate checks, so a row that lacks both is told of twice.
        if (table == "map_base" && row["type"].AsNumber() != 0 && row["battleEditorId"].ToText().empty())
        {
            Log::Error(Concat("tables/map_base.json: row ", row["id"].ToText(),
                              ", battleEditorId: without a layout nobody fights"));
        }
        if (table == "map_base" && row["type"].AsNumber() != 0 && row["battleDuration"].AsNumber() <= 0)
        {
            Log::Error(Concat("tables/map_base.json: row ", row["id"].ToText(),
                              ", battleDuration: without seconds it is lost at once"));
        }
        for (const auto& note :
             notes != ColumnNotes::All().end() ? notes->second : std::vector<ColumnNotes::Column>())
        {
            const Json cell = row[note.name];
            // What counts as not filled in: no value, a number of 0 or less, or an empty list. An
            // empty text is let through here.
            if (note.isNeeded && (cell.IsNull() || (cell.IsNumber() && cell.AsNumber() <= 0) ||
                                  (cell.IsArray() && cell.Size() == 0)))
            {
                Log::Error(Concat("tables/", table, ".json: row ", row["id"].ToText(), " needs ", note.name,
                                  ": ", note.meaning));
            }
            // The key is table, column and id: desc of row 7 in skill_base is skill_base_desc_7.
            // An optional text is only demanded if the row has the column that neededWith names.
            const std::string key = Concat(table, "_", note.name, "_", row["id"].ToText());
            if (note.isText && (!note.isOptional || row.Has(note.neededWith)) && !texts.Has(key))
            {
                Log::Error(Concat("tables/", table, ".json: row ", row["id"].ToText(), " has no text ", key,
                                  " in texts/en_us"));
            }
        }
    }

    // Goes the other way round from the row checks: the keys come from the client's settings, and
    // each has to have a row. If the table itself isn't among those given, nothing is said.
    void CheckSettings() const
    {
        const auto table = ids.find("global_setting");
        for (const auto& [key, value] : TavAux::GlobalSetting::GetInstance().GetBattleMods())
        {
            if (table != ids.end() && !table->second.contains(key))
            {
                Log::Error(Concat("tables/global_setting.json: no game starts without a row ", key));
            }
        }
    }

private:
    // Goes down through nested lists to each text. Since nothing says that the cell holds files, a
    // text has to pass for one first: it needs a dot, and AssetReader has to find something for
    // it. Then either a file's ending or the full name after ToName will do.
    void CheckFiles(const Json& cell) const
    {
        for (size_t i = 0; i < cell.Size(); ++i)
        {
            CheckFiles(cell.At(i));
        }
        if (cell.IsText() && cell.AsText().find('.') != std::string::npos &&
            Engine::AssetReader::Find(cell.AsText()) != nullptr && !endings.contains(cell.AsText()) &&
            files.Find(Client::ContentPath::ToName(cell.AsText())) == nullptr)
        {
            Log::Error(Concat(place, "there is no ", cell.AsText()));
        }
    }

    // For columns known to hold files: here the whole name has to fit, and an ending isn't enough.
    void CheckFile(const std::string& path) const
    {
        if (files.Find(Client::ContentPath::ToName(path)) == nullptr)
        {
            Log::Error(Concat(place, "there is no ", path));
        }
    }

    // Walks lists down to the texts and puts the note's target before each, as the folder that the
    // cell leaves out. Empty texts name no file and pass.
    void CheckFile(const ColumnNotes::Column& note, const Json& cell) const
    {
        // With FirstFiles a list is either one row or a list of rows, told apart by whether its
        // first entry is a list. In a row only the first entry is a file; the second, if there is
        // one, is a part of the body. So ["hit", 7] looks for the file and also complains about
        // the 7.
        const bool isRow = note.holds == ColumnNotes::Holds::FirstFiles && !cell.At(0).IsArray();
        for (size_t i = 0; i < (isRow ? std::min<size_t>(cell.Size(), 1) : cell.Size()); ++i)
        {
            CheckFile(note, cell.At(i));
        }
        if (cell.IsText() && !cell.AsText().empty())
        {
            CheckFile(note.target + cell.AsText());
        }
        constexpr int parts = 6; // of a body
        // Something that is no number becomes 0 and so fails the range below; a row without a
        // second entry counts as part 1 and passes.
        const int part = isRow && cell.Size() > 1 ? Engine::ParseInt(cell.At(1).ToText()).value_or(0) : 1;
        if (part < 1 || part > parts)
        {
            Log::Error(
                Concat(place, cell.At(1).ToText(), " is no part of the body, which go from 1 to ", parts));
        }
    }

    /// The ids among a row's numbers, which its words name: "monster>map_monster, seconds, [buffs>buff_base
    /// …]".
    void CheckNumbers(std::string_view words, const Json& row) const
    {
        // Without any ">" the words name no table, and the row needs no look.
        const auto parts = words.find('>') != std::string_view::npos ? Engine::Split(words, ',')
                                                                     : std::vector<std::string>();
        for (size_t i = 1; i < row.Size() && !parts.empty(); ++i)
        {
            // Entry 0 is the kind of the effect, so entry 1 goes with the first part. By the words
            // above, [7, 15, 3, 21, 22] has 15 looked up in map_monster, 3 is seconds, and 21 and
            // 22 are both looked up in buff_base: entries past the last part are matched to it,
            // but count only if it has a "…".
            const std::string& part = parts[std::min(i, parts.size()) - 1];
            const size_t arrow = part.find('>');
            const bool isOfThis = i <= parts.size() || part.find("…") != std::string::npos;
            if (arrow != std::string::npos && isOfThis)
            {
                // The table's name runs from behind the arrow to a space or "]", or to the end of
                // the part if neither comes.
                CheckId({.target = part.substr(arrow + 1, part.find_first_of(" ]", arrow) - arrow - 1)},
                        row.At(i).ToText());
            }
        }
    }

    /// Several ticks want some time, and a rule for when in it they come.
    static void CheckTicks(const std::string& place, const Json& row, const std::string& duration)
    {
        // The column of the time is given by name, as buffs call it buffDuration and skill effects
        // effectDuration. The timer is only asked about once there is time: a count of 3 with 0
        // seconds gives one error, not two.
        const Json count = row["effectCount"];
        if (count.AsNumber() > 1 && row[duration].AsNumber() == 0)
        {
            Log::Error(
                Concat(place, duration, ": without seconds it ticks once, not ", count.ToText(), " times"));
        }
        else if (count.AsNumber() > 1 && row["effectTimer"].AsNumber() == 0)
        {
            Log::Error(Concat(place, "effectTimer: without a 1 or 2 all its ticks come at once"));
        }
    }

    // Checks the buff's columns against each other first, then each of its effects against what
    // the game knows of that kind. For the effects it sets place anew, with their number counted
    // from 1.
    void CheckEffects(const Json& buff)
    {
        const Json effects = buff["effects"];
        const std::string row = Concat("tables/buff_base.json: row ", buff["id"].ToText(), ", ");
        // Anything but 0 counts as lasting, negative numbers included.
        const bool lasts = buff["buffDuration"].AsNumber() != 0;
        const bool waits = buff["triggerCondition"].AsNumber() != 0 || buff["effectConditions"].Size() > 0;
        if (!effects.IsArray())
        {
            Log::Error(row + "effects: there are none; [] would only mark somebody");
        }
        // All of this together makes a buff idle: it has effects and lasts, but no trigger, no
        // condition and no ticks. One of them is enough to make it work.
        if (effects.Size() > 0 && lasts && !waits && buff["effectCount"].AsNumber() == 0)
        {
            Log::Error(row + "effectCount: without ticks, a trigger or a condition it never does anything");
        }
        CheckTicks(row, buff, "buffDuration");
        // No chance at all is fine; only a list of one to three numbers is an error.
        if (constexpr size_t wanted = 4; buff["chance"].Size() > 0 && buff["chance"].Size() < wanted)
        {
            Log::Error(row + "chance: with less than four numbers nobody gets it: [1, 0, 0, 0] is always");
        }
        for (size_t i = 0; i < effects.Size(); ++i)
        {
            // The first number of an effect is its kind, and the rest are what that kind takes.
            // The kind has to be known and the row long enough before its numbers are looked up as
            // ids.
            const int kind = Client::IntOf(effects.At(i).At(0));
            const auto* known = TavGamePlay::BuffEffect::Find(static_cast<Client::BuffEffectType>(kind));
            place = Concat("tables/buff_base.json: row ", buff["id"].ToText(), ", effects ", uint64_t(i + 1),
                           ": ");
            if (known == nullptr)
            {
                Log::Error(Concat(place, "there is no kind ", kind));
            }
            else if (effects.At(i).Size() < known->columns)
            {
                // Columns include the kind itself, so a kind with 4 columns takes 3 numbers behind
                // it.
                Log::Error(Concat(place, kind, " (", known->name, ") takes ", uint64_t(known->columns - 1),
                                  " numbers: ", std::string(TavGamePlay::FindRowNumbers(known->type))));
            }
            else
            {
                CheckNumbers(TavGamePlay::FindRowNumbers(known->type), effects.At(i));
                // An aura's attributes need no time.
                if (!lasts && known->IsLasting() && known->type != Client::BuffEffectType::Change_Atrributes)
                {
                    Log::Error(Concat(row, "buffDuration: what ", kind, " does ends at once"));
                }
            }
        }
    }

    static void CheckShape(const Json& effect)
    {
        // Ticks only matter to effectBuffs, so an effect that has just start or end buffs may have
        // any count and time.
        if (effect["effectBuffs"].Size() > 0)
        {
            CheckTicks(Concat("tables/skill_effect.json: row ", effect["id"].ToText(), ", "), effect,
                       "effectDuration");
        }
        // An effect without buffs is still of use if it shows particles.
        if (effect["startBuffs"].Size() + effect["effectBuffs"].Size() + effect["endBuffs"].Size() == 0 &&
            effect["particleURL"].ToText().empty())
        {
            Log::Error(Concat("tables/skill_effect.json: row ", effect["id"].ToText(),
                              ", startBuffs: without any buff it does nothing"));
        }
        const auto type = static_cast<Client::BuffEffectRangeType>(Client::IntOf(effect["rangeType"]));
        if (type != Client::BuffEffectRangeType::None && !TavGamePlay::EffectRange::IsShape(type))
        {
            Log::Error(Concat("tables/skill_effect.json: row ", effect["id"].ToText(),
                              ", rangeType: the game has no such shape"));
        }
        const size_t wanted = TavGamePlay::EffectRange::CountNumbers(type);
        // More numbers than the shape takes are accepted; only too few are an error.
        if (effect["rangeValue"].Size() < wanted)
        {
            Log::Error(Concat("tables/skill_effect.json: row ", effect["id"].ToText(),
                              ", rangeValue: its shape takes ", uint64_t(wanted), " numbers"));
        }
        for (const Json& number : effect["rangeValue"].Items())
        {
            // Only numbers below 0 are told of; a 0 passes.
            if (number.AsNumber() < 0)
            {
                Log::Error(Concat("tables/skill_effect.json: row ", effect["id"].ToText(),
                                  ", rangeValue: ", number.ToText(), " reaches nobody"));
            }
        }
    }

    /// What is seen before a level and after a defeat goes by its number.
    void CheckLoading(const Json& level) const
    {
        const std::string row = Concat("tables/map_base.json: row ", level["id"].ToText(), ", ");
        for (const char* column : {"loadingTips", "defeatTips"})
        {
            for (const Json& number : level[column].Items())
            {
                // Number 3 in loadingTips wants the text ui_battle_loadingTips_3.
                if (const std::string key = Concat("ui_battle_", column, "_", number.ToText());
                    !texts.Has(key))
                {
                    Log::Error(Concat(row, column, ": there is no text ", key));
                }
            }
        }
        for (const Json& number : level["loadingBGs"].Items())
        {
            // Number 3 in loadingBGs stands for loading_scene_bg_3.png, which the cell doesn't
            // spell out, so the general search for files would never notice it.
            const std::string path =
                Concat("Atlas/LoadingScenePanel/loading_scene_bg_", number.ToText(), ".png");
            if (files.Find(Client::ContentPath::ToName(path)) == nullptr)
            {
                Log::Error(Concat(row, "loadingBGs: there is no ", path));
            }
        }
    }

    /// Each number of its description has to come from somewhere, and somebody has to perform it.
    void CheckSkill(const Json& skill)
    {
        const std::string id = skill["id"].ToText();
        std::set<std::string> given;
        for (const Json& entry : skill["descComCalParams"].Items())
        {
            // An entry is [number in the description, table, id]: ["1", "buff_base", 20] fills {1}
            // from row 20 of buff_base. The table comes from the cell itself, so a wrong name is
            // also caught by CheckId.
            given.insert(entry.At(0).ToText());
            place = Concat("tables/skill_base.json: row ", id, ", descComCalParams: ");
            CheckId({.target = entry.At(1).ToText()}, entry.At(2).ToText());
        }
        const std::string text = texts["skill_base_desc_" + id].ToText();
        // Each "{" of the English description is visited. In "{1} damage to {name}" the 1 has to
        // be among the given numbers, while {name} is no number and is left alone.
        for (size_t at = text.find('{'); at != std::string::npos; at = text.find('{', at + 1))
        {
            const std::string number = text.substr(at + 1, text.find('}', at) - at - 1);
            if (Engine::ParseInt(number) && !given.contains(number))
            {
                Log::Error(Concat("tables/skill_base.json: row ", id, ", descComCalParams: nothing for {",
                                  number, "} of its description"));
            }
        }
        const int kind = Client::IntOf(skill["releaseType"]);
        constexpr int castOnTheWay = 8;
        // Release types 1 to 4 and 8 need a template. Type 1 needs an actionList as well, but that
        // is only told once it has a skillAction, since the list points into it.
        if (((kind >= 1 && kind <= 4) || kind == castOnTheWay) && skill["skillAction"].Size() == 0)
        {
            Log::Error(Concat("tables/skill_base.json: row ", id, ", skillAction: no template performs it"));
        }
        else if (kind == 1 && skill["actionList"].Size() == 0)
        {
            Log::Error(Concat("tables/skill_base.json: row ", id,
                              ", actionList: an attack without one never begins"));
        }
        for (const Json& action : skill["actionList"].Items())
        {
            // Actions count from 1: with two entries in skillAction, 1 and 2 are fine, and 0 and 3
            // are errors.
            if (action.AsNumber() < 1 || action.AsNumber() > static_cast<double>(skill["skillAction"].Size()))
            {
                Log::Error(Concat("tables/skill_base.json: row ", id,
                                  ", actionList: skillAction has no number ", action.ToText()));
            }
        }
        constexpr int himself = 2;
        const auto targets = skill["targetTypes"].Items();
        // A skill that targets only himself needs no range; one other target type is enough to
        // need it. With no target types at all none is asked for.
        const bool needsRange =
            std::ranges::any_of(targets, [](const Json& one) { return one != Json(himself); });
        if (((kind >= 1 && kind <= 4) || kind == castOnTheWay) && needsRange &&
            skill["attackRange"].AsNumber() == 0)
        {
            Log::Error(Concat("tables/skill_base.json: row ", id, ", attackRange: it reaches nobody"));
        }
        constexpr int byItself = 5;
        if ((kind == 2 || kind == 3 || kind == byItself) && skill["cdTime"].AsNumber() <= 0)
        {
            Log::Error(
                Concat("tables/skill_base.json: row ", id, ", cdTime: without seconds it is always ready"));
        }
    }

    /// "part of the target: 1 head, 2 body, 3 foot" are all that there are, unless a "…" says that there are
    /// more.
    static std::set<int> ListNumbers(const std::string& meaning)
    {
        // Reads the choices out of a column's description. An empty result means that the
        // description is no complete list, and CheckNumber then accepts any number.
        std::set<int> numbers;
        const auto isDigit = [&meaning](size_t at)
        { return std::isdigit(static_cast<unsigned char>(meaning[at])) != 0; };
        for (size_t at = 0; at < meaning.size(); ++at)
        {
            // A number counts only at the very beginning or behind ", ", ": " or "; ". That passes
            // over numbers within a sentence, like the 2 of "1 one or 2 all", and the second digit
            // of 12.
            const bool begins =
                at == 0 || (at > 1 && meaning[at - 1] == ' ' &&
                            std::string_view(",:;").find(meaning[at - 2]) != std::string_view::npos);
            size_t end = at;
            while (end < meaning.size() && isDigit(end))
            {
                ++end;
            }
            const std::string_view behind = std::string_view(meaning).substr(end);
            // Where the word after the number would begin: behind ": " or a space. Anything else
            // gives the full length, which the check below takes as no word.
            const size_t word = behind.starts_with(": ") ? 2 : behind.starts_with(' ') ? 1 : behind.size();
            if (begins && end > at && word < behind.size() &&
                std::islower(static_cast<unsigned char>(behind[word])) != 0)
            {
                numbers.insert(Engine::ParseInt(meaning.substr(at, end - at)).value_or(0));
            }
        }
        // One number alone is more likely a remark than a list, so there have to be two.
        return numbers.size() > 1 && meaning.find("…") == std::string::npos ? numbers : std::set<int>();
    }

    void CheckNumber(const ColumnNotes::Column& note, const Json& cell)
    {
        // The description is read once per column and kept under the note's address, so the notes
        // must not move while this object is in use.
        const auto [known, isNew] = numbers.try_emplace(&note);
        if (isNew)
        {
            known->second = ListNumbers(note.meaning);
        }
        for (const Json& number : cell.IsArray() ? cell.Items() : std::vector<Json>{cell})
        {
            // 0 always passes, whether the description lists it or not. With 1, 2 and 3 listed, a
            // 4 is an error.
            if (!known->second.empty() && number != Json(0) && !known->second.contains(Client::IntOf(number)))
            {
                Log::Error(Concat(place, "there is no ", number.ToText(), " (", note.meaning, ")"));
            }
        }
    }

    /// [[1 or 2], [conditions …]]
    void CheckConditions(const Json& cell) const
    {
        const int how = Client::IntOf(cell.At(0).At(0));
        // An empty cell means no conditions. [[2], [11, 12]] has the right form; [[3], [11]] has
        // not, as 3 is neither of the two ways. The ids are looked up even if the form is wrong.
        if (cell.Size() != 0 && (cell.Size() != 2 || how < 1 || how > 2))
        {
            Log::Error(
                Concat(place, cell.Write(), " wants the form [[1 one or 2 all of them], [conditions …]]"));
        }
        for (const Json& id : cell.At(1).Items())
        {
            CheckId({.target = "skill_condition"}, id.ToText());
        }
    }

    // Takes the ids out of whatever form the cell has and gives each to CheckId. An object has
    // them as its keys, or as its values if the note says Values; lists are walked down to single
    // cells.
    void CheckIds(const ColumnNotes::Column& note, const Json& cell) const
    {
        if (cell.IsObject())
        {
            for (const auto& [key, value] : cell.Members())
            {
                CheckId(note, note.holds == ColumnNotes::Holds::Values ? value.ToText() : key);
            }
        }
        else if (cell.IsArray())
        {
            // With FirstOfRows a list whose first entry is no list is one row, of which only the
            // first entry is an id: in [12, 3] the 12 is looked up and the 3 isn't.
            const bool isRow = note.holds == ColumnNotes::Holds::FirstOfRows && !cell.At(0).IsArray();
            // A row has to be as long as its description says: with "[skill, level] for each",
            // [12] lacks one. An empty row is let through.
            if (const size_t wanted = isRow ? CountNumbers(note.meaning) : 0;
                cell.Size() > 0 && cell.Size() < wanted)
            {
                Log::Error(Concat(place, cell.Write(), " lacks a number of ", note.meaning));
            }
            for (size_t i = 0; i < (isRow ? std::min<size_t>(cell.Size(), 1) : cell.Size()); ++i)
            {
                CheckIds(note, cell.At(i));
            }
        }
        else
        {
            CheckId(note, cell.ToText());
        }
    }

    /// "[skill, level] for each" names two.
    static size_t CountNumbers(const std::string& meaning)
    {
        // One more than the commas between the brackets. A description that doesn't begin with "["
        // gives 0, which demands nothing.
        const std::string names = meaning.starts_with('[') ? meaning.substr(0, meaning.find(']')) : "";
        return names.empty() ? 0 : 1 + static_cast<size_t>(std::ranges::count(names, ','));
    }

    void CheckId(const ColumnNotes::Column& note, const std::string& id) const
    {
        const auto table = ids.find(note.target);
        // 0, -1 and an empty text mean that nothing is referred to. A target that is no table at
        // all fails like an id that isn't in it.
        if (id != "0" && id != "-1" && !id.empty() && (table == ids.end() || !table->second.contains(id)))
        {
            Log::Error(note.target == "scenes" ? Concat(place, "there is no scenes/", id, ".json")
                                               : Concat(place, note.target, " has no row ", id));
        }
    }

    const Json& texts;
    const ContentFiles& files;
    // Table name to the ids of its rows, plus "scenes" with the names of the scene files.
    std::unordered_map<std::string, std::unordered_set<std::string>> ids;
    std::unordered_set<std::string_view> endings;
    std::unordered_map<const ColumnNotes::Column*, std::set<int>> numbers; // that a column may hold
    // Where the cell being checked is, ending in ": ". Run sets it, and CheckEffects and
    // CheckSkill put their own in.
    std::string place;
};

/// A skill, its effects and their buffs each say for which side they are: where two differ, nobody gets
/// anything.
void CheckSides(const TableRows& tables)
{
    const auto effects = RowsById(tables, "skill_effect");
    const auto buffs = RowsById(tables, "buff_base");
    constexpr int onHimself = 2;
    constexpr int ownSide = 2;
    // A side of 0 says nothing about whom it is for, so it agrees with anything. Callers use it to
    // leave out a comparison.
    const auto compare = [](const std::string& where, int given, const std::string& what, int wanted)
    {
        const auto name = [](int side) { return side == ownSide ? "his own side" : "enemies"; };
        if (given != 0 && wanted != 0 && given != wanted)
        {
            Log::Error(
                Concat("tables/", where, " reaches ", name(given), ", and ", what, " is for ", name(wanted)));
        }
    };
    for (const auto& [id, effect] : effects)
    {
        // Without a range and aimed at himself, an effect reaches his own side, whatever its
        // targetSide says.
        const bool isOnHimself =
            Client::IntOf(effect["rangeType"]) == 0 && Client::IntOf(effect["targetType"]) == onHimself;
        for (const char* column : {"startBuffs", "effectBuffs", "endBuffs"})
        {
            for (const Json& one : effect[column].Items())
            {
                const auto buff = buffs.find(one.ToText());
                // A buff that isn't there gives 0 and no error, since looking up ids is the job of
                // the row checks.
                compare(Concat("skill_effect.json: row ", id),
                        isOnHimself ? ownSide : Client::IntOf(effect["targetSide"]), "buff " + one.ToText(),
                        buff != buffs.end() ? Client::IntOf(buff->second["effectSide"]) : 0);
            }
        }
    }
    for (const Json& skill : RowsOf(tables, "skill_base"))
    {
        // commonEffect is a list of hits, each a list of effect ids, hence two loops.
        for (const Json& hit : skill["commonEffect"].Items())
        {
            for (const Json& one : hit.Items())
            {
                const auto effect = effects.find(one.ToText());
                // Only an effect that goes straight to the skill's target has to share its side.
                // One with a range, or one on himself, picks its own and may differ. A skill of
                // side 1 with a direct effect of side 2 is told as reaching enemies with something
                // for his own side.
                const bool isOnTarget = effect != effects.end() &&
                                        Client::IntOf(effect->second["rangeType"]) == 0 &&
                                        Client::IntOf(effect->second["targetType"]) != onHimself;
                compare(Concat("skill_base.json: row ", skill["id"].ToText()),
                        Client::IntOf(skill["targetSide"]), "its effect " + one.ToText(),
                        isOnTarget ? Client::IntOf(effect->second["targetSide"]) : 0);
            }
        }
    }
}

/// Numbers that say of which kind a row is.
void CheckKind(const std::string& table, const Json& row)
{
    // Which column holds a value of which enum. A further line here is all that another such
    // column needs.
    const struct
    {
        std::string_view table;
        const char* column;
        const Engine::Class* kinds;
    } columns[] = {{"skill_base", "releaseType", Engine::FindClass<Client::SkillReleaseTypes>()},
                   {"hero_character", "damageType", Engine::FindClass<Client::HeroDamageTypes>()},
                   {"hero_character", "quality", Engine::FindClass<Client::HeroQualityType>()},
                   {"map_base", "type", Engine::FindClass<TavGamePlay::MapLevelTypes>()}};
    for (const auto& column : columns)
    {
        const int value = Engine::ToInt(row[column.column].AsNumber());
        const auto isIt = [value](const auto& kind) { return kind.second == value; };
        // The enum itself is the list of valid numbers, so a new enumerator is accepted without a
        // change here. 0 passes even if the enum has no such value.
        if (column.table == table && value != 0 && std::ranges::none_of(column.kinds->GetEnumerators(), isIt))
        {
            Log::Error(Concat("tables/", table, ".json: row ", row["id"].ToText(), ", ", column.column,
                              ": there is no ", value));
        }
    }
}

} // namespace

void CheckTables(const TableRows& tables, const Json& texts, const ContentFiles& files)
{
    // Has to see all tables before the first row is run, or references to tables further on would
    // fail.
    RowCheck check(tables, texts, files);
    for (const auto& [name, rows] : tables)
    {
        for (const Json& row : rows.Items())
        {
            check.Run(name, row);
            CheckKind(name, row);
        }
    }
    CheckSides(tables);
    CheckHeroes(tables);
    CheckUnits(tables);
    CheckRewards(tables);
    check.CheckSettings();
}

} // namespace Tools
