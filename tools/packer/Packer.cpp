/*
 * Builds the delivery folder out of a content folder, in a single pass that Run controls. The
 * packing steps turn files, tables, texts and scripts into bytes and hand nearly all of them to
 * Write, which notes the path in current and the digest in digests, and touches the disk only
 * where the bytes differ. The order matters: WriteDigests lists what the steps before it have
 * noted, and DeleteOld removes what current lacks, so it has to come last. A thrown fault ends the
 * run before old files are deleted.
 */
#include "tools/packer/Packer.h"
#include "client/assets/ABExtractItemBuilder.h"
#include "client/assets/ABUtility.h"
#include "client/assets/IOUtility.h"
#include "engine/core/Text.h"
#include "engine/device/Application.h"
#include "engine/io/ArchiveWriter.h"
#include "engine/io/Digest.h"
#include "engine/io/SideFile.h"
#include "tools/tables/ContentTables.h"

namespace Tools
{

using namespace Engine;
using AssetBundleManagement::ABUtility;
using AssetBundleManagement::IOUtility;
using Client::ABExtractItemBuilder;

namespace
{

using Dependencies = std::map<std::string, std::set<std::string>>;

/// What a bundle needs comes before it.
void Collect(const Dependencies& direct, const std::string& bundle, std::set<std::string>& seen, Json& all)
{
    // Goes depth first and appends a bundle after its own needs: if a needs b and b needs c, the
    // list of a is c, b. A bundle that is named must have an entry in direct, even an empty one,
    // or at() throws.
    for (const std::string& needed : direct.at(bundle))
    {
        // Noted before the descent, so that two bundles that need each other don't call this
        // without end.
        if (seen.insert(needed).second)
        {
            Collect(direct, needed, seen, all);
            all.Append(needed);
        }
    }
}

std::string Today()
{
    const time_t now = time(nullptr);
    std::array<char, 16> text{};
    strftime(text.data(), text.size(), "%Y-%m-%d", localtime(&now));
    return text.data();
}

} // namespace

Packer::Packer(std::filesystem::path content, std::filesystem::path output)
    : content(std::move(content)), output(std::move(output)), files(this->content)
{
}

void Packer::Run()
{
    // Old files are deleted: only where this program has written all there is.
    const auto mark = output / ".packed";
    if (std::filesystem::exists(output) && !std::filesystem::is_empty(output) &&
        !std::filesystem::exists(mark))
    {
        throw std::runtime_error(output.string() + " holds other files: name a new folder");
    }
    // Comes before the packing, so that a run that breaks off halfway can be repeated in the same
    // folder. Through Write it is also in current, which keeps it from DeleteOld.
    Write(mark, "");
    PackBuiltIn();
    PackBundles();
    PackConfigurations();
    PackScripts();
    // Takes the digests noted so far: the build date and the settings, written below, stay out of
    // files.json.
    WriteDigests();
    Write(output / "OrvaniSDK/BuildDate.txt", Today()); // another day is no news for a player
    Write(output / "settings.json", Files::Read(content / "settings.json").value_or("{}"));
    DeleteOld(output);
}

/// What the program has at hand without any bundle, with all that it refers to.
void Packer::PackBuiltIn()
{
    std::vector<const ContentFiles::File*> chosen;
    for (const auto& file : files.GetFiles())
    {
        if (file.isBuiltIn)
        {
            if (std::string fault; file.kind.ends_with(".json") && !Json::Parse(file.data, &fault))
            {
                throw std::runtime_error(Concat(file.path, ": ", fault)); // or nobody could log in
            }
            chosen.push_back(&file);
        }
    }
    // The list grows while it is walked, hence the index: push_back can invalidate iterators. If A
    // refers to B and B to C, it grows from A to A, B and then to A, B, C. The search before each
    // insertion ends circles.
    for (size_t i = 0; i < chosen.size(); ++i)
    {
        for (const std::string& name : std::vector<std::string>(chosen[i]->references))
        {
            const auto* file = files.Find(name);
            if (std::find(chosen.begin(), chosen.end(), file) == chosen.end())
            {
                chosen.push_back(file);
            }
        }
    }
    std::vector<BundleFile::Member> members;
    for (const auto* file : chosen)
    {
        members.push_back(file->ToMember());
    }
    // A list leaves its elements where they are when it grows, so references to the text of an
    // earlier shader stay valid.
    std::list<std::string> shaders;
    if (std::filesystem::is_directory(content / "shaders"))
    {
        for (const auto& path : IOUtility::GetAllFilesInDirectory(content / "shaders"))
        {
            const std::string name = path.lexically_relative(content).generic_string();
            members.push_back({name, name, {}, shaders.emplace_back(Files::Read(path).value_or(""))});
        }
    }
    Write(output / "resources", BundleFile::Build(members));

    // Updates can't bring these: the server tells when they have changed.
    Json list = Json::Object();
    // What came in by reference alone is left out: PackBundles skips just the files marked
    // isBuiltIn, so that one lies in a bundle as well.
    for (const auto* file : chosen)
    {
        if (file->isBuiltIn && !file->path.starts_with("server/"))
        {
            list.Set(file->path, Md5(file->data));
        }
    }
    for (const BundleFile::Member& member : members)
    {
        if (member.name.starts_with("shaders/"))
        {
            list.Set(member.name, Md5(member.data));
        }
    }
    list.Set("settings.json", Md5(Files::Read(content / "settings.json").value_or("")));
    list.Set("client_version", Application::version); // older ones may lack what the scripts name
    Write(output / "built-in.json", list.Write());
}

// A scene has a bundle of its own, other files share that of their folder. If "ui" holds files and
// also the folder "ui/icons", the formatted name of "ui" gets "/_" at its end. FindParents must
// have run before, or parents is empty and the ending is missing.
std::string Packer::BundleOf(const ContentFiles::File& file) const
{
    if (file.kind == ".scene")
    {
        return "scenes/" + ToLower(file.name);
    }
    const std::string folder = std::filesystem::path(file.path).parent_path().string();
    // One name cannot be a file and a folder, neither here nor on a player's disk.
    return ABUtility::FormatBundleName(folder) + (parents.contains(folder) ? "/_" : "");
}

// Notes every folder above the one that a file lies in: "a/b/c.png" adds "a" but not "a/b", which
// only a file further down would add. Built-in files don't count, as they get no bundle.
void Packer::FindParents()
{
    for (const auto& file : files.GetFiles())
    {
        auto folder = std::filesystem::path(file.path).parent_path();
        while (!file.isBuiltIn && folder.has_parent_path())
        {
            folder = folder.parent_path();
            parents.insert(folder.string());
        }
    }
}

void Packer::PackBundles()
{
    std::map<std::string, std::vector<BundleFile::Member>> bundles;
    ABExtractItemBuilder::AssetMapper assetMap;
    Dependencies needed;
    FindParents();
    for (const auto& file : files.GetFiles())
    {
        if (file.isBuiltIn)
        {
            continue;
        }
        const std::string bundle = BundleOf(file);
        bundles[bundle].push_back(file.ToMember());
        if (file.kind != ".scene") // whose bundle follows from its name
        {
            assetMap[file.name] = bundle;
        }
        // Makes an entry even for a bundle without needs, as Collect asks for it with at().
        needed[bundle];
        for (const std::string& name : file.references)
        {
            const auto* other = files.Find(name);
            if (!other->isBuiltIn && BundleOf(*other) != bundle)
            {
                needed[bundle].insert(BundleOf(*other));
            }
        }
    }
    const auto folder = output / "AssetBundles" / "Android";
    Json manifest = Json::Object();
    for (const auto& [bundle, members] : bundles)
    {
        Write(folder / "AssetBundles" / bundle, BundleFile::Build(members));
        // The bundle itself counts as seen, so a circle that leads back to it doesn't put it on
        // its own list.
        std::set<std::string> seen{bundle};
        Json all = Json::Array();
        Collect(needed, bundle, seen, all);
        manifest.Set(bundle, all);
    }
    const std::string text = manifest.Write();
    const BundleFile::Member member{"AssetBundleManifest", ".manifest", {}, text};
    Write(folder / "AssetBundles" / ABUtility::MANIFEST_BUNDLE_NAME, BundleFile::Build({&member, 1}));
    Write(folder / "main_map", ABExtractItemBuilder::Build(assetMap));
}

void Packer::PackConfigurations()
{
    const auto folder = output / "Configs";
    const auto scratch = output / ".scratch";
    // What a broken run has left here would be taken for tables and texts of this one.
    Files::Delete(scratch);
    PackTables(content / "tables", scratch / "tables");
    PackTexts(content / "texts", scratch / "texts");

    // The version of a table is its digest: it changes with the table alone.
    Json versions = Json::Object();
    for (const auto& file : Files::FilesIn(scratch / "tables"))
    {
        versions.Set(file.stem().string(), Json::Array({Md5OfFile(file), file.stem().string()}));
    }
    const std::string versionText = versions.Write();
    // The archive doesn't go through Write, so it is noted by hand, or DeleteOld would remove it.
    // It gets no digest either: in files.json a change of tables shows by version.json.
    current.insert(folder / "StaticConfigs.zip");
    if (Files::Read(folder / "version.json") != versionText ||
        !std::filesystem::exists(folder / "StaticConfigs.zip"))
    {
        std::filesystem::create_directories(folder);
        ArchiveWriter archive(folder / "StaticConfigs.zip");
        archive.Add("version.json", versionText);
        for (const auto& file : Files::FilesIn(scratch / "tables"))
        {
            archive.Add(file.filename().string(), Files::Read(file).value_or(""));
        }
        if (!archive.Finish())
        {
            throw std::runtime_error("cannot write the tables' archive");
        }
        ++written;
    }
    // After the archive: if that fails, the old version text stays, differs from the new one at
    // the next run and has the archive built again.
    Write(folder / "version.json", versionText);
    std::string texts;
    for (const auto& file : Files::FilesIn(scratch / "texts"))
    {
        Write(folder / file.filename(), Files::Read(file).value_or(""));
        texts += Md5OfFile(file);
    }
    Write(folder / "locale.json", Json::Object({{"locale_ver", Md5(texts)}}).Write());
    Files::Delete(scratch);
}

void Packer::PackScripts()
{
    const auto from = content / "scripts";
    const auto to = output / "scripts";
    for (const auto& file : std::filesystem::is_directory(from) ? IOUtility::GetAllFilesInDirectory(from)
                                                                : std::vector<std::filesystem::path>())
    {
        Write(to / file.lexically_relative(from), Files::Read(file).value_or(""));
    }
    for (const std::string_view name : ContentFiles::ScriptLists)
    {
        if (const auto* const list = files.Find(Concat("server/", name)))
        {
            // What would end the long text can only stand within one of the list's own.
            const std::string text = Replace(list->data, "]=]", "]\\u003d]");
            Write(to / "server" / Concat(name, ".lua"),
                  Concat("return require(\"cjson\").decode([=[\n", text, "]=])\n"));
        }
    }
}

/// Of all that an update can replace: a new delivery and the difference between two are found by it.
void Packer::WriteDigests()
{
    Json list = Json::Object();
    for (const auto& [name, digest] : digests)
    {
        if (name != "resources" && name != "built-in.json" && !name.starts_with('.'))
        {
            list.Set(name, digest);
        }
    }
    Write(output / "files.json", list.Write());
}

void Packer::Write(const std::filesystem::path& file, std::string_view data)
{
    // Noted even if nothing has changed, since DeleteOld and files.json need the whole content and
    // not just what is new.
    current.insert(file);
    digests[file.lexically_relative(output).generic_string()] = Md5(data);
    // A file that can't be read gives no value, which differs even from empty data, so an empty
    // file is still created.
    if (Files::Read(file) == data)
    {
        return;
    }
    // What was a file may be a folder now, and the other way round.
    if (std::filesystem::is_regular_file(file.parent_path()))
    {
        // Happens when a folder gets its first subfolder: the bundle "ui" was a file, and "ui/_"
        // needs a folder in its place.
        Files::Delete(file.parent_path());
    }
    if (std::filesystem::is_directory(file))
    {
        Files::Delete(file);
    }
    SideFile replacement(file);
    if (!replacement.Write(data) || !replacement.Commit(false)) // it can be packed again
    {
        throw std::runtime_error(Concat("cannot write ", file.string(), ": ", replacement.GetError()));
    }
    ++written;
}

void Packer::DeleteOld(const std::filesystem::path& folder)
{
    // Paths are compared as they are spelled, without being resolved, so folder must be written
    // just as output is, or files of this content would be deleted too.
    for (const auto& file : IOUtility::GetAllFilesInDirectory(folder))
    {
        if (!current.contains(file))
        {
            Files::Delete(file);
        }
    }
}

} // namespace Tools
