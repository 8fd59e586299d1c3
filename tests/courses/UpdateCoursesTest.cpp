/*
 * Plays updates of the client against a server of its own and records what the player reads, what
 * the server is asked for and what changes in the data folder. Offer() sets the answer that says
 * what there is, the Put methods lay the files on the PackageServer, and Spoil() queues faults for
 * single answers. Go() plays one stage: it acts, steps until a condition holds, and tells what was
 * asked, read and left as a question. TellFolder() compares digests with those of its last call.
 * Each test ends by comparing its course with the record.
 */
#include "client/assets/ABUtility.h"
#include "client/base/DiskManager.h"
#include "client/config/GlobalSetting.h"
#include "client/net/NetWorkConnection.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "client/update/ClientRepair.h"
#include "client/update/ContentVersion.h"
#include "client/update/MoveJournal.h"
#include "client/update/UpdatePanel.h"
#include "engine/core/Text.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"
#include "engine/scene/Hooks.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ProgressBar.h"
#include "tests/courses/Course.h"
#include "tests/courses/ScreenWatch.h"
#include "tests/net/GameSession.h"
#include "tests/support/Archives.h"
#include "tests/support/StepUntil.h"
#include "tools/tables/ContentTables.h"

namespace
{

using namespace Client;
using AssetBundleManagement::ABUtility;
using Engine::Concat;
using Engine::Files;
using Engine::Json;
using Testing::Course;
using Tools::HttpServer;

/// What an update's files come from. It notes what it is asked for, and does badly what it is told to.
class PackageServer
{
public:
    using Fault = std::function<void(HttpServer::Reply&)>;

    /// A file is asked for twice, for its size first: so one fetch of it goes wrong.
    void Spoil(const std::string& name, const Fault& fault, size_t answers = 2)
    {
        // Requests may be answered on a thread of the server, so each method that touches the maps
        // or the list of requests takes this lock.
        const std::lock_guard lock(mutex);
        // Goes behind the faults that still wait, so calls for one name take effect in the order
        // they were made.
        faults[name].insert(faults[name].end(), answers, fault);
    }
    void Put(const std::string& name, std::string data)
    {
        const std::lock_guard lock(mutex);
        files[name] = std::move(data);
    }
    size_t GetSize(const std::string& name)
    {
        const std::lock_guard lock(mutex);
        return files[name].size();
    }
    std::string TakeRequests()
    {
        const std::lock_guard lock(mutex);
        return std::exchange(requests, "");
    }
    std::string GetUrl() const { return server.GetUrl(""); }

private:
    HttpServer::Reply Answer(const HttpServer::Request& request)
    {
        const std::lock_guard lock(mutex);
        // Without the leading slash, which makes it the name that Put() was given.
        const std::string name = request.path.substr(1);
        // An unknown name gets an empty entry here, and empty data is answered with 404 below.
        const std::string& data = files[name];
        requests += (requests.empty() ? "" : ", ") + name;
        if (const auto range = request.headers.find("range"); range != request.headers.end())
        {
            // Takes away the six letters of "bytes=" and the dash at the end: "bytes=500-" has
            // ten, and the three after the first six give 500. Of 1000 bytes that is told as "
            // from 50 % on". A range that also names its end would not be read as a number.
            const auto from =
                Engine::ParseInt(range->second.substr(6, range->second.size() - 7)); // "bytes=N-"
            requests +=
                Concat(" from ", Course::Round(100.0 * from.value() / double(data.size()), 0), " % on");
        }
        HttpServer::Reply reply{.status = data.empty() ? 404 : 200, .body = data};
        // One answer uses up one fault, which changes the finished reply.
        if (auto& waiting = faults[name]; !waiting.empty())
        {
            waiting.front()(reply);
            waiting.pop_front();
        }
        return reply;
    }

    std::mutex mutex;
    std::map<std::string, std::string> files;
    std::map<std::string, std::deque<Fault>> faults;
    std::string requests;
    // Declared last: it starts when the members it answers from are there, and goes before them.
    HttpServer server{[this](const HttpServer::Request& request) { return Answer(request); }};
};

/// What the player reads of updates, what their server is asked for, and what lies in the data folder
/// afterwards.
class CoursesOfUpdates : public Testing::GameSession
{
protected:
    CoursesOfUpdates() : GameSession({}, Course::Content)
    {
        // The original addresses are already kept in addresses, which is filled before this body
        // runs.
        NetWorkConnection::NETWORK_URL[1] = packages.GetUrl() + "/tables/";
        NetWorkConnection::NETWORK_URL[2] = packages.GetUrl() + "/texts/";
        const auto content = Testing::SampleContent(Course::Content);
        tables = Json::Parse(Files::Read(content.folder / "Configs/version.json").value()).value();
        Offer("", {});
    }
    ~CoursesOfUpdates() override
    {
        // It belongs to a base class and would otherwise go after the members of this one.
        world.reset(); // before the packages' server
        NetWorkConnection::NETWORK_URL = addresses;
    }

    // A table should be put before it is offered, as its new digest travels with tables in this
    // answer.
    void Offer(const std::string& texts, const std::vector<int>& patches)
    {
        Json names = Json::Array();
        for (const int version : patches)
        {
            // PutPatch() names its files by the same function, so an offered version finds its
            // package.
            names.Append(ABUtility::GetZipFileName(Engine::ToText(version)));
        }
        server.SetReply(
            "api/init_game",
            Json::Object(
                {{"code", 200},
                 {"data", Json::Object({{"assets_list", names},
                                        {"patch_url", packages.GetUrl()},
                                        {"client_version", "1.0.0"},
                                        {"announcement", Json::Array()},
                                        {"locale_ver", texts},
                                        {"configure_version", "2"},
                                        {"configures", tables},
                                        {"configure_sizes", Json::Object({{"global_setting", 4096}})},
                                        {"zones", Json::Array()}})}}));
    }
    void PutTexts()
    {
        Json texts = Tools::ReadTexts(Testing::SampleContent(Course::Content).source / "texts/en_us");
        texts.Set("ui_update_writting", "Writing files, says the new text");
        constexpr size_t size = 200'000; // however much the game says
        // The empty entry is set first so that its name is measured too. If that packs to 150'000
        // bytes, 50'000 dots follow. The difference has no sign, so the texts must stay below
        // 200'000 bytes.
        texts.Set("padding", "");
        texts.Set("padding", std::string(size - Tools::PackLocale(texts).size(), '.'));
        packages.Put("texts/en_us.bbb", Tools::PackLocale(texts));
    }
    /// Another number in it.
    void PutTable(const std::string& name, const std::string& before, const std::string& after)
    {
        const auto source = Testing::SampleContent(Course::Content).source / "tables" / (name + ".json");
        const std::string text = Files::Read(source).value();
        // Without this a changed source would leave the table as it was, and the test would offer
        // nothing new.
        ASSERT_NE(text.find(before), std::string::npos);
        // Goes into the work folder, and the sample content stays as it is.
        ASSERT_TRUE(Files::Write(work / "tables" / (name + ".json"), Engine::Replace(text, before, after)));
        Tools::PackTables(work / "tables", work / "made");
        const std::string data = Files::Read(work / "made" / (name + ".bbb")).value();
        packages.Put("tables/" + name + ".bbb", data);
        // The first entry holds the digest, which has to fit the bytes that the server hands out.
        tables[name].SetAt(0, Engine::Md5(data));
    }
    void PutArchive(const std::string& name, const std::map<std::string, std::string>& files)
    {
        Testing::WriteArchive(work / "archive", files, 0);
        packages.Put(name, Files::Read(work / "archive").value());
    }
    /// With a bundle of so many bytes.
    void PutPatch(int version, size_t size, std::map<std::string, std::string> files)
    {
        const std::string workspace = Concat("AssetBundles/", ABUtility::GetPlatformName(), "/");
        files[workspace + "bundle_version"] =
            Concat(R"([{"BundleName": "news", "Version": ")", version, "\"}]");
        // The number at the end makes the bundle differ from patch to patch; for version 3111 and
        // a size of 100 it has 104 bytes.
        files[workspace + "AssetBundles/news"] = std::string(size, 'n') + Engine::ToText(version);
        PutArchive("patch/" + ABUtility::GetZipFileName(Engine::ToText(version)), files);
    }

    void Open()
    {
        OpenSample(Course::Content);
        Engine::Scenes::Load("Startup");
    }

    static UpdatePanel* FindPanel()
    {
        // Null when there is no panel, as once the game is played; Look() can do without it,
        // TellPanel() cannot.
        const auto panels = Engine::Node::FindComponents<UpdatePanel>();
        return panels.empty() ? nullptr : panels[0];
    }
    void Look()
    {
        const UpdatePanel* const panel = FindPanel();
        const std::string text = panel != nullptr ? panel->descriptionText->GetText() : "";
        // Each text is told as it replaces another, not once per frame. An empty one is remembered
        // but not written, so the same words after it are told again. lastRead outlives the stage,
        // and what still stands from the one before is not repeated.
        if (std::exchange(lastRead, text) != text && !text.empty())
        {
            read += (read.empty() ? "" : " / ") + text;
        }
    }
    /// Until something is so; then all that came of it.
    void Go(const std::string& newStage, const std::function<void()>& act,
            const std::function<bool()>& isOver)
    {
        if (HasFatalFailure())
        {
            return; // each further stage would wait in vain
        }
        stage = newStage;
        act();
        ASSERT_TRUE(StepUntil(
            [&]
            {
                Look();
                return isOver();
            }))
            << stage << ": " << read << "; " << packages.TakeRequests();
        // Go() does not empty the list first: what was asked since the last stage, during
        // TellPanel() for example, is told here too.
        Tell("asks for", packages.TakeRequests());
        Tell("reads", std::exchange(read, ""));
        if (IsShown("ConfirmCancelPanel"))
        {
            Tell("is asked", Testing::GetWords(*UIManager::state.InstantiatedPanelDic["ConfirmCancelPanel"]));
        }
    }
    void Tell(const std::string& what, const std::string& words)
    {
        if (!words.empty())
        {
            course.Tell(stage, what, words, "");
        }
    }
    /// After some seconds, when nothing moves any more. Of a package that was over at once the numbers depend
    /// on when they were taken.
    void TellPanel()
    {
        Step(110);
        const UpdatePanel* const panel = FindPanel();
        ASSERT_NE(panel, nullptr);
        Tell("sees", Concat(Testing::GetWords(panel->GetNode()), ", bar at ",
                            Course::Round(panel->uiProgressBar->GetValue(), 2)));
    }
    /// What has become of the data folder since the last time. Errors leave reports there or none, as an
    /// earlier test has set it.
    void TellFolder()
    {
        std::map<std::string, std::string> now;
        const auto data = folder / "data";
        for (const auto& entry : std::filesystem::recursive_directory_iterator(data))
        {
            const std::string name = entry.path().lexically_relative(data).string();
            if (entry.is_regular_file() && !name.starts_with("TemporaryData") &&
                !name.starts_with("CrashReports"))
            {
                now[name] = Engine::Md5OfFile(entry.path());
            }
        }
        std::string news;
        std::string changes;
        std::string losses;
        const auto add = [](std::string& list, const std::string& name)
        { list += (list.empty() ? "" : ", ") + name; };
        for (const auto& [name, digest] : now)
        {
            const auto old = files.find(name);
            if (old == files.end())
            {
                add(news, name);
            }
            else if (old->second != digest)
            {
                add(changes, name);
            }
        }
        for (const auto& [name, digest] : files)
        {
            if (!now.contains(name))
            {
                add(losses, name);
            }
        }
        // The first call has nothing to compare with and just sets the start, so each test makes
        // one after its first stage.
        if (!files.empty())
        {
            Tell("new in the folder:", news);
            Tell("changed:", changes);
            Tell("gone:", losses);
            Tell("version", Engine::ToText(ContentVersion::Resources));
        }
        files = std::move(now);
    }
    static bool IsAsked() { return IsShown("ConfirmCancelPanel"); }
    static bool IsPlayed() { return CoreBindLua::GetInstance().IsLuaStartupSuccess; }

    const std::vector<std::string> addresses = NetWorkConnection::NETWORK_URL;
    PackageServer packages;
    Json tables; // their versions
    Testing::TemporaryFolder work;
    Course course;
    std::string stage;
    std::string lastRead;
    std::string read;
    std::map<std::string, std::string> files; // of the data folder: digests by name
};

void Cut(HttpServer::Reply& reply)
{
    reply.isCut = true;
}
void Damage(HttpServer::Reply& reply)
{
    reply.isDamaged = true;
}

TEST_F(CoursesOfUpdates, Update)
{
    ExpectErrors({"Transferred a partial file", "patch_android_3112.jpg", "it is no archive",
                  "the server answered 503"});
    Go(
        "The first start has nothing to fetch", [this] { Open(); }, &IsPlayed);
    EXPECT_EQ(FindPanel(), nullptr) << "the log-in lies below it";
    TellFolder();
    End();

    PutTexts();
    // Puts a 1 before the number that stands there: 50 would become 150.
    PutTable("global_setting", R"("userAvatarBufferMaxCount","value":)",
             R"("userAvatarBufferMaxCount","value":1)");
    PutArchive("addon/voices.zip", {{"sounds/voices", "voices"}});
    PutPatch(3111, 3'000'000, {});
    PutPatch(3112, 1, {{"Lua/Lua/Extra.lua", "-- more"}});
    // Of the two add-ons just voices.zip lies on the server; a request for later.zip would be told
    // and answered with 404.
    ASSERT_TRUE(Files::Write(ABUtility::GetWorkspacePlatformDirectory() / ABUtility::PACKAGE_MANIFEST,
                             R"([{"name_": "voices.zip", "flag_": 0, "hasDownloaded_": false, "location_": 1},
            {"name_": "later.zip", "flag_": 1, "hasDownloaded_": false, "location_": 1}])"));
    // 3110 has no package on the server, so a request for it would show in the course.
    Offer("2", {3110, 3111, 3112});
    packages.Spoil("texts/en_us.bbb", &Cut);
    Go(
        "Everything is new, and the texts break off", [this] { Open(); }, &IsAsked);
    TellPanel();
    // Faults are used up by the answers they spoil, so a second failure needs its own.
    packages.Spoil("texts/en_us.bbb", &Cut);
    Go("Once more", &Confirm, &IsAsked);
    TellPanel();
    packages.Spoil("tables/global_setting.bbb", &Damage);
    // Waits behind the two damaged answers: the third request for this table from here on gets
    // 503.
    packages.Spoil(
        "tables/global_setting.bbb", [](HttpServer::Reply& reply) { reply.status = 503; }, 1);
    Go("They come; a table is damaged, and then not to be had", &Confirm, &IsAsked);
    TellPanel();
    const std::string patch = ABUtility::GetZipFileName("3111");
    const size_t half = packages.GetSize("patch/" + patch) / 2;
    packages.Spoil("patch/" + patch, [](HttpServer::Reply& reply) { reply.isCut = reply.isSilent = true; });
    const auto coming = ABUtility::GetWorkspaceDiretory() / "_temp" / patch;
    // No question ends this stage but the file itself, once half the patch lies there. exists()
    // comes first, because file_size() throws for a file that is missing.
    Go("The table comes, an add-on too, and half a patch", &Confirm,
       [&] { return std::filesystem::exists(coming) && std::filesystem::file_size(coming) >= half; });
    TellPanel();
    packages.Spoil("patch/" + patch, [](HttpServer::Reply& reply) { reply.knowsRanges = false; });
    // Both answers carry the same ten bytes, so size and data agree, and it shows on opening that
    // this is no archive.
    packages.Spoil("patch/" + ABUtility::GetZipFileName("3112"),
                   [](HttpServer::Reply& reply) { reply.body = "no archive"; });
    Go(
        "The player is away for a moment; the server knows no ranges, and damages the next patch",
        [this]
        {
            Engine::Hooks::RaisePause(true);
            Step(3);
            Engine::Hooks::RaisePause(false);
        },
        &IsAsked);
    Go("That one comes again", &Confirm, &IsPlayed);
    TellFolder();
    // Read through the running client, which shows whether the new table is in use.
    Tell("number", Engine::ToText(TavAux::GlobalSetting::GetIntByName("userAvatarBufferMaxCount")));
    End();
    // Whatever this start fetched a second time would be told under "asks for".
    Go(
        "The next start", [this] { Open(); }, &IsPlayed);
    TellFolder();
    course.Compare("Update");
}

TEST_F(CoursesOfUpdates, CutOffUpdate)
{
    ExpectErrors({"No space left on device", "cannot rename", "en_us.bbb"});
    Go(
        "The first start", [this] { Open(); }, &IsPlayed);
    TellFolder();
    End();

    PutPatch(3111, 100, {{"Lua/Lua/more/Extra.lua", "-- more"}});
    Offer("", {3111});
    const auto coming = ABUtility::GetWorkspaceDiretory() / "_temp" / ABUtility::GetZipFileName("3111");
    std::filesystem::create_directories(coming.parent_path());
    // Each write to /dev/full fails as on a full disk, and the link leads the download there.
    std::filesystem::create_symlink("/dev/full", coming);
    Go(
        "There is no room for a patch", [this] { Open(); }, &IsAsked);
    std::filesystem::remove(coming);
    // A folder that takes no files: the installation gets half-way.
    const auto closed = folder / "data/Lua/Lua/more";
    // The patch's Lua/Lua/more/Extra.lua belongs into this folder, and nobody can make files in
    // /proc.
    std::filesystem::create_directory_symlink("/proc", closed);
    Go("The player makes some; then a file cannot take its place", &Confirm, &IsAsked);
    // The iterator does not follow links to folders, so nothing of /proc gets into the list.
    TellFolder();
    End();
    // Removes the link, not what it leads to.
    std::filesystem::remove(closed);
    EXPECT_TRUE(MoveJournal::Resume()); // first of all, as the program does
    Go(
        "The next start goes on", [this] { Open(); }, &IsPlayed);
    TellFolder();

    End();
    const auto tables = DiskManager::GetBinaryPath();
    // Three kinds of loss: a file that is missing, one that is empty, and one with wrong contents.
    ASSERT_TRUE(Files::Delete(tables / "hero_base.bbb"));
    ASSERT_TRUE(Files::Write(tables / "skill_base.bbb", ""));
    ASSERT_TRUE(Files::Write(DiskManager::GetLocalePath() / "en_us.bbb", "no texts"));
    // Makes the damaged folder the new start, so that the next call tells what was put back.
    TellFolder();
    Go(
        "Two tables and the texts are lost, and put back", [this] { Open(); }, &IsPlayed);
    TellFolder();

    Go("The player has the client repaired", &ClientRepair::Ask, &IsAsked);
    // IsPlayed() held before the repair as well, so the end of the repair has to be asked for too.
    Go("Everything comes again", &Confirm, [] { return IsPlayed() && !ClientRepair::IsRunning; });
    TellFolder();
    course.Compare("CutOffUpdate");
}

/// Large packages may come with the program; they are unpacked once.
TEST_F(CoursesOfUpdates, PackagesInTheProgram)
{
    ExpectErrors({"songs.zip", "it is no archive"});
    Go(
        "The first start", [this] { Open(); }, &IsPlayed);
    TellFolder();
    End();

    // Opened for builtInFolder, from which the copy is made; what the test adds goes into the copy
    // and not into the sample.
    OpenSample(Course::Content);
    std::filesystem::copy(Engine::Application::builtInFolder, work / "program",
                          std::filesystem::copy_options::recursive);
    const auto start = [this]
    {
        OpenSample(Course::Content);
        // Stands between the two calls, so that the scene already finds the copy when it starts.
        Engine::Application::builtInFolder = work / "program";
        Engine::Scenes::Load("Startup");
    };
    // start() sets this too, but the path asked for next is needed before it runs.
    Engine::Application::builtInFolder = work / "program";
    const auto packed = ABUtility::GetStreamingAssetBundlePlatFormPath();
    Testing::WriteArchive(packed / "voices.zip", {{"sounds/voices", "voices"}}, 0);
    ASSERT_TRUE(Files::Write(packed / "songs.zip", "no archive"));
    // location_ is 0 here, where the packages lie in the program; in the Update test, where the
    // add-on comes from the server, it is 1.
    ASSERT_TRUE(Files::Write(ABUtility::GetWorkspacePlatformDirectory() / ABUtility::PACKAGE_MANIFEST,
                             R"([{"name_": "voices.zip", "flag_": 0, "hasDownloaded_": false, "location_": 0},
            {"name_": "songs.zip", "flag_": 0, "hasDownloaded_": false, "location_": 0}])"));
    Go("There are two, and one is damaged", start, &IsAsked);
    TellFolder();
    // Replaces the damaged one before the player confirms, so the second try finds an archive.
    Testing::WriteArchive(packed / "songs.zip", {{"sounds/songs", "songs"}}, 0);
    Go("The player tries again", &Confirm, &IsPlayed);
    TellFolder();
    End();
    Go("The next start", start, &IsPlayed);
    TellFolder();
    course.Compare("PackagesInTheProgram");
}

} // namespace
