/*
 * Measures how long packed tables take to load and what single reads cost afterwards. Folder packs
 * one .bbb file for each table ConfigTable knows into a temporary folder when it is first called,
 * and later calls return the same path. The benchmarks of reads go through Load, which fills the
 * shared BinLoader once, whereas LoadEveryTable fills that same store again on each pass.
 */
#include "client/config/BinLoader.h"
#include "client/config/Row.h"
#include "engine/core/Json.h"
#include "engine/io/Files.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/tables/TablePacker.h"

#include <benchmark/benchmark.h>

using namespace Client;

namespace
{

constexpr int rowCount = 300;

/// All tables with their columns, as large as a game's that has been online for a while.
const std::filesystem::path& Folder()
{
    // Static, so that the object lives as long as the path taken from it, which later calls return
    // again.
    static const Testing::TemporaryFolder made;
    static const std::filesystem::path folder = []
    {
        for (const ConfigTable& table : ConfigTable::All())
        {
            // The id is written in the kind its column declares: row 7 gets "7" in one table and 7
            // in another.
            const bool hasTextIds = table.GetColumn("id").kind == CellKind::Text;
            Engine::Json rows = Engine::Json::Array();
            for (int id = 1; id <= rowCount; ++id)
            {
                Engine::Json row = Engine::Json::Object();
                for (const ConfigColumn& column : table.GetColumns())
                {
                    // Apart from the id, only these two kinds get a cell. In row 5 a column of
                    // rows holds [[5, 1], [2]] and the text column "icon" holds "icon5".
                    if (column.kind == CellKind::IntRows)
                    {
                        row.Set(column.name, Engine::Json::Array(
                                                 {Engine::Json::Array({id, 1}), Engine::Json::Array({2})}));
                    }
                    else if (column.kind == CellKind::Text)
                    {
                        row.Set(column.name, column.name + std::to_string(id));
                    }
                }
                // Comes after the loop, which gives a text id column a value such as "id7" where
                // "7" is wanted.
                row.Set("id", hasTextIds ? Engine::Json(std::to_string(id)) : Engine::Json(id));
                rows.Append(row);
            }
            Tools::TablePacker packer;
            packer.Add(table.GetName(), rows);
            if (!Engine::Files::Write(made / (table.GetName() + ".bbb"), packer.GetFile()))
            {
                std::abort();
            }
        }
        return made.GetPath();
    }();
    return folder;
}

// The static runs the load once for the whole process, whichever benchmark comes first or is
// chosen alone.
void Load()
{
    static const bool isLoaded = BinLoader::GetInstance().LoadBinaryFile(Folder());
    benchmark::DoNotOptimize(isLoaded);
}

void LoadEveryTable(benchmark::State& state)
{
    // Packs the files before the loop, so that making them is not timed.
    Folder();
    for (auto _ : state)
    {
        benchmark::DoNotOptimize(BinLoader::GetInstance().LoadBinaryFile(Folder()));
    }
}

/// What the least would be.
void ReadTheirFiles(benchmark::State& state)
{
    for (auto _ : state)
    {
        for (const auto& file : Engine::Files::FilesIn(Folder()))
        {
            benchmark::DoNotOptimize(Engine::Files::Read(file));
        }
    }
}

void FindRowAndReadCell(benchmark::State& state)
{
    Load();
    // Table and column are looked up before the loop, which leaves the id's lookup and the cell's
    // read to be timed.
    const ConfigTable& skills = ConfigTable::Get("skill_base");
    const ConfigColumn& cdTime = skills.GetColumn("cdTime");
    const BinLoader& store = BinLoader::GetInstance();
    int id = 0;
    for (auto _ : state)
    {
        // Goes from 1 to 300 and round again, so the id always exists: 0 gives 1, 299 gives 300,
        // 300 gives 1.
        id = id % rowCount + 1;
        benchmark::DoNotOptimize(
            store.GetFloatField(skills.index, store.GetIdIndex(skills.index, id), cdTime.position));
    }
}

void ReadSettingByName(benchmark::State& state)
{
    Load();
    for (auto _ : state)
    {
        benchmark::DoNotOptimize(BinLoader::GetInstance().GetGlobalSettingValueById("150"));
    }
}

/// What a record costs once: a column's name is looked up for each field.
void ReadRowByNames(benchmark::State& state)
{
    Load();
    int id = 0;
    for (auto _ : state)
    {
        id = id % rowCount + 1;
        const Row row("skill_base", id);
        benchmark::DoNotOptimize(row.Get<float>("cdTime"));
        benchmark::DoNotOptimize(row.Get<int>("targetCount"));
        benchmark::DoNotOptimize(row.Get<std::string>("icon"));
        benchmark::DoNotOptimize(row.Get<std::vector<std::vector<int>>>("commonEffect"));
    }
}

BENCHMARK(LoadEveryTable)->Unit(benchmark::kMillisecond);
BENCHMARK(ReadTheirFiles)->Unit(benchmark::kMillisecond);
BENCHMARK(FindRowAndReadCell);
BENCHMARK(ReadSettingByName);
BENCHMARK(ReadRowByNames);

} // namespace
