/*
 * Looks over the content before it is packed and counts what is wrong with it. Faults aren't
 * returned by the single checks but logged as errors; Run listens to the log meanwhile, so
 * complaints of the engine's readers count just like those made here. Assets go through Load,
 * which also answers the engine's own requests, so that references between files are followed as
 * well. Templates and scenes are built into nodes and walked by CheckNode, and what this gathers
 * serves the later checks of tables, stories and scripts, which is why the order in Run matters.
 */
#include "tools/packer/ContentCheck.h"
#include "client/assets/ContentPath.h"
#include "client/assets/IOUtility.h"
#include "client/base/Settings.h"
#include "client/story/StoryContainer.h"
#include "engine/animation/Animator.h"
#include "engine/core/Class.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/TextureCube.h"
#include "engine/io/Files.h"
#include "engine/scene/AssetReader.h"
#include "engine/scene/AssetSource.h"
#include "engine/scene/Call.h"
#include "engine/scene/Node.h"
#include "engine/scene/TemplateBuilder.h"
#include "engine/scene/World.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Font.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Panel.h"
#include "engine/widgets/Sprite.h"
#include "engine/widgets/TouchBox.h"
#include "tools/packer/LevelCheck.h"
#include "tools/packer/ScriptCheck.h"
#include "tools/packer/TextCheck.h"
#include "tools/tables/AccountCheck.h"
#include "tools/tables/ContentTables.h"
#include "tools/tables/RecordCheck.h"
#include "tools/tables/TableCheck.h"

namespace Tools
{

using namespace Engine;

namespace
{

/// Pixels would take most of the time, and nothing here looks at them.
std::shared_ptr<Asset> MakePicture(const Class& type, const ContentFiles::File& file)
{
    // A file that was cut short is noticed by its end: a PNG then lacks its IEND chunk, a JPEG its
    // last two bytes.
    const bool isPng = file.data.starts_with("\x89PNG") && file.data.find("IEND") != std::string::npos;
    if (!isPng && !(file.data.starts_with("\xff\xd8") && file.data.ends_with("\xff\xd9")))
    {
        // No return here: a texture is made all the same, so whoever refers to the picture still
        // gets an asset.
        Log::Error(file.path + ": broken picture");
    }
    std::shared_ptr<Asset> texture;
    if (&type == FindClass<TextureCube>())
    {
        texture = std::make_shared<TextureCube>();
    }
    else
    {
        texture = std::make_shared<Texture2D>(1, 1);
    }
    texture->SetName(file.name);
    return texture;
}

/// The last one would count, and the others be forgotten.
void CheckTwins(const std::string& file, std::string_view text)
{
    // A name is compared with those in the innermost open object alone. In {"a": {"b": 1}, "b": 2}
    // the set with the first b is dropped at the inner brace, so the second is no twin. The views
    // point into text, which has to outlive them.
    std::vector<std::set<std::string_view>> names; // of the objects that are open
    for (size_t at = 0; at < text.size(); ++at)
    {
        if (text[at] == '{')
        {
            names.emplace_back();
        }
        else if (text[at] == '}' && !names.empty())
        {
            names.pop_back();
        }
        else if (text[at] == '"')
        {
            const size_t start = at + 1;
            // Moves the outer loop's own index, which ends on the closing quote. Braces and colons
            // inside a string are thereby never taken for structure.
            for (at = start; at < text.size() && text[at] != '"'; ++at)
            {
                // Jumps over the character behind a backslash, so that an escaped quote doesn't
                // end the string.
                at += text[at] == '\\' ? 1 : 0;
            }
            const std::string_view name = text.substr(start, at - start);
            // If the string never ends, nothing is found behind it, and the outer loop stops too.
            const size_t next = text.find_first_not_of(" \t\r\n", std::min(at + 1, text.size()));
            // A colon tells a name from a value. The insertion comes last in the condition, so
            // that values never get into the set.
            if (next != std::string_view::npos && text[next] == ':' && !names.empty() &&
                !names.back().insert(name).second)
            {
                // The line is one more than the number of line breaks before the name.
                Log::Error(Concat(file, ":", 1 + int64_t(std::ranges::count(text.substr(0, start), '\n')),
                                  ": \"", name, "\" stands there twice"));
            }
        }
    }
}

/// What the readers of these files ask for; below `maps` stand names of the author's own.
struct Form
{
    // Both lists are searched as text for a name with a space on either side, so that "key" isn't
    // found within "keywords". A new name needs both spaces, also where two pieces of a long list
    // meet. The kind is compared with the end of a file's kind.
    std::string_view kind, members, maps;
};
constexpr Form forms[] = {
    {".mat", " shader queue keywords values ", " values "},
    {".atlas", " texture sprites rect border ", " sprites "},
    {".font", " faces bold atlas size spacing symbols ", " symbols "},
    {".animator",
     " parameters clips layers name weight start nodes states any transitions clip speed speedBy to blend "
     "after when "
     "events time call value tracks position rotation scale fields node type field keys loop length ",
     " parameters tracks when "},
    {".anim",
     " name length loop events time call value tracks position rotation scale fields node type field keys ",
     " tracks "},
    {"Setting.json",
     " USE_MR_LANGUAGE productName icon bundleIdentifier bundleVersion packageVersion gameCurreny itemType ",
     " "}};

// Goes through the whole tree. In a material, "values" is looked for among the members, but as it
// is in maps too, the names right below it, such as a colour's, are passed over.
void CheckMembers(const std::string& file, const Form& form, const Json& json, bool isMap = false)
{
    for (size_t i = 0; i < json.Size(); ++i)
    {
        // Entries of arrays and names of the author's own get an empty name, which is found in any
        // string and so passes the test below.
        const std::string name = json.IsObject() && !isMap ? Concat(" ", json.KeyAt(i), " ") : "";
        if (form.members.find(name) == std::string_view::npos)
        {
            Log::Error(
                Concat(file, ": nobody reads \"", json.KeyAt(i), "\": there are ", Trim(form.members)));
        }
        // The exemption reaches one level down: whatever lies below an own name is checked again.
        CheckMembers(file, form, json.At(i), !name.empty() && form.maps.find(name) != std::string_view::npos);
    }
}

/// Whose templates fights take from pools, which know them by their file names alone.
constexpr std::string_view pooled[] = {"templates/Effects/",
                                       "templates/Models/",
                                       "templates/TavPrefabs/Auxiliary/",
                                       "templates/TavPrefabs/Avatar/",
                                       "templates/TavPrefabs/Effects/",
                                       "templates/TavPrefabs/Skills/"};

void CheckPools(const std::vector<ContentFiles::File>& files)
{
    std::map<std::string, std::string_view> paths; // by file name
    for (const ContentFiles::File& file : files)
    {
        // Has to be a reference: the map keeps a view of this path beyond the iteration, and a
        // local copy would be gone by then.
        const std::string& path = file.path;
        if (std::ranges::any_of(pooled,
                                [&path](std::string_view folder) { return path.starts_with(folder); }))
        {
            // Effects/Hit.prefab and Models/Hit.prefab both become "Hit". The first to come keeps
            // the entry, so a third would be compared with it as well.
            const auto [other, isNew] = paths.emplace(std::filesystem::path(path).stem().string(), path);
            if (!isNew)
            {
                Log::Error(Concat(path, ": fights would mix it up with ", other->second,
                                  ", which has the same file name"));
            }
        }
    }
}

// Whether a component on this very node, not on a child, has the method, either without parameters
// or with as many as are passed. One that takes a single parameter doesn't count for a call with
// two.
bool Hears(const Node& node, const std::string& method, size_t arguments)
{
    return std::ranges::any_of(node.GetComponents(),
                               [&](const Component* component)
                               {
                                   const Class* type = FindClass(typeid(*component));
                                   return type != nullptr &&
                                          (!type->FindFunctions(method, 0).empty() ||
                                           !type->FindFunctions(method, arguments).empty());
                               });
}

} // namespace

ContentCheck::ContentCheck(const ContentFiles& files, std::filesystem::path content)
    : files(files), content(std::move(content))
{
    // The class asked for is ignored, since Load goes by the kind of the file.
    AssetSource::Set([this](const std::string& path, const Class&)
                     { return Load(Client::ContentPath::ToName(path)); });
    // Needs this->, as the plain name would mean the parameter, which has been moved from.
    Shader::SetSource([this](const std::string& path)
                      { return Files::Read(this->content / "shaders" / path); });
}

ContentCheck::~ContentCheck()
{
    // Names that gave no asset stand in the map too, with null.
    for (const auto& [name, asset] : loaded)
    {
        if (asset)
        {
            asset->Unload(); // templates may hold each other
        }
    }
    Font::SetDefault(nullptr);
    AssetSource::Set(nullptr);
    Shader::SetSource(nullptr);
}

// Gives the asset of that name and makes it on the first request. An unknown name, or a kind for
// which there is no reader with a class, gives null without a message, and the empty entry keeps
// it from being looked up again.
std::shared_ptr<Asset> ContentCheck::Load(const std::string& name)
{
    // The entry exists before the asset does, so a second request for the name, even one from
    // within the making, returns what is there and doesn't start over.
    const auto [place, isNew] = loaded.try_emplace(name);
    const ContentFiles::File* file = isNew ? files.Find(name) : nullptr;
    const AssetReader* reader = file != nullptr ? AssetReader::Find(file->kind) : nullptr;
    const Class* type = reader != nullptr ? reader->GetClass() : nullptr;
    if (type == nullptr)
    {
        return place->second;
    }
    if (type->IsA(FindClass<Texture>()))
    {
        place->second = MakePicture(*type, *file);
    }
    else if (const auto make = reader->Decode(file->path, std::string_view(file->data)))
    {
        place->second = make();
    }
    const auto asset = place->second; // one that it refers to may refer back to it
    if (asset)
    {
        // If A refers to B and B to A, resolving A loads B, which asks for A and finds it stored
        // above. Resolving before storing would give B nothing.
        asset->Resolve();
    }
    return asset;
}

int ContentCheck::Run()
{
    const World world; // for the nodes that are made here
    std::map<std::string, const Node*> models;
    std::vector<std::string> lines;
    // From here on, whatever logs an error adds to the result, whichever part of the program it
    // comes from.
    const int notice = Log::OnLine(
        [&lines](const Log::Line& line)
        {
            if (line.severity >= Log::Severity::Error)
            {
                lines.push_back(line.message);
            }
        });
    // Has to come first: it compiles nothing once lines has an entry, so a fault in some table
    // would otherwise keep the shaders from being looked at.
    CheckShaders(lines);
    for (const auto& file : AssetBundleManagement::IOUtility::GetAllFilesInDirectory(content))
    {
        const std::string text = Files::Read(file).value_or("");
        // Goes by the first character and not by the extension, so JSON in files of other kinds is
        // covered too.
        if (text.starts_with('{') || text.starts_with('['))
        {
            CheckTwins(file.lexically_relative(content).generic_string(), text);
        }
    }
    // CheckNode looks up keys in these, so they have to be read before the loop below.
    texts = ReadTexts(content / "texts" / "en_us");
    CheckTexts(content / "texts", texts,
               dynamic_cast<Font*>(Load(Client::ContentPath::ToName("fonts/Main.font")).get()));
    CheckSettings();
    CheckPools(files.GetFiles());
    for (const ContentFiles::File& file : files.GetFiles())
    {
        for (const Form& form : forms)
        {
            if (file.kind.ends_with(form.kind))
            {
                // A file that doesn't parse has no members to complain of here; for kinds ending
                // in .json the branch below reports it.
                CheckMembers(file.path, form, Json::Parse(file.data).value_or(Json()));
            }
        }
        if (file.kind == ".scene")
        {
            CheckScene(file);
        }
        else if (std::string fault; file.kind.ends_with(".json") && !Json::Parse(file.data, &fault))
        {
            Log::Error(Concat(file.path, ": ", fault)); // whoever reads it would only find nothing
        }
        else if (file.kind.ends_with(".mat"))
        {
            // Loaded as well, though the result is dropped, for the errors that reading it may
            // log.
            CheckMaterial(file);
            (void)Load(file.name);
        }
        else if (const auto made = std::dynamic_pointer_cast<Template>(Load(file.name)))
        {
            const Node& node = made->InstantiateInactive(); // no hook of it ever runs
            // Plain pointers, for the checks after the loop that ask for a template by its path.
            // Nodes of scenes aren't entered.
            models[file.name] = &node;
            CheckNode(node, file.path + ": /" + node.GetName());
        }
    }
    const TableRows tables = ReadTables(content / "tables");
    CheckTables(tables, texts, files);
    CheckAccounts(tables, files);
    // Knows just the templates built in the loop above, so the checks that take it have to follow
    // that loop. For any other path it gives null.
    const auto find = [&models](const std::string& path)
    {
        const auto found = models.find(Client::ContentPath::ToName(path));
        return found != models.end() ? found->second : nullptr;
    };
    CheckLevels(tables, find);
    CheckFighters(tables, find);
    CheckStories(tables, find);
    // CheckNode has shown plots the components of scenes and templates by now; asked earlier, it
    // would know only some of them.
    plots.CheckOccasions(tables);
    CheckScripts(content / "scripts", tables, texts, find);
    CheckReferences(lines);
    if (lines.empty()) // else most would be told twice
    {
        CheckRecords(content / "tables");
    }
    // The listener refers to lines, which ends with this method, so it has to be removed before
    // the return.
    Log::RemoveNotice(notice);
    return static_cast<int>(lines.size());
}

void ContentCheck::CheckSettings() const
{
    std::string fault;
    const auto text = Files::Read(content / "settings.json");
    // A missing file counts as an empty object and is no fault, while an empty file goes to the
    // parser as it is.
    const auto settings = Json::Parse(text.value_or("{}"), &fault);
    if (!settings || !settings->IsObject())
    {
        // The parser's message is there only if parsing failed; a list, say, parses well but is no
        // object.
        Log::Error("settings.json: " + (settings ? "it is no object" : fault));
        return;
    }
    for (const std::string& found : Client::Settings::FindFaults(*settings))
    {
        Log::Error("settings.json: " + found);
    }
    const std::string language = (*settings)["language"].ToText();
    // Settings that name no language pass.
    if (!language.empty() && !std::filesystem::is_directory(content / "texts" / language))
    {
        Log::Error(Concat("settings.json: there is no texts/", language, " for the language"));
    }
}

/// Compiles each pass as it is without keywords, up to the first fault: others may include the same. That
/// takes a display, which not every machine has.
void ContentCheck::CheckShaders(const std::vector<std::string>& lines) const
{
    const auto folder = content / "shaders";
    for (const auto& file : std::filesystem::is_directory(folder)
                                ? AssetBundleManagement::IOUtility::GetAllFilesInDirectory(folder)
                                : std::vector<std::filesystem::path>())
    {
        // lines is the list that Run's listener adds to, so it grows during this loop: a fault in
        // one shader makes the loop skip the remaining files.
        if (file.extension() != ".shader" || !lines.empty())
        {
            continue;
        }
        // Shaders go by their path below the folder without the extension: UI/Plain.shader is
        // found as UI/Plain.
        const auto shader =
            Shader::Find(file.lexically_relative(folder).replace_extension().generic_string());
        const Material plain(shader);
        for (Shader::SubShader& sub : shader->GetSubShaders())
        {
            for (Shader::Pass& pass : sub.passes)
            {
                // Without a display the shader has still been looked up above, but its passes
                // aren't compiled.
                if (Display::IsOpen())
                {
                    shader->GetProgram(pass, plain);
                }
            }
        }
    }
}

/// With the file's name, which its reader doesn't know.
void ContentCheck::CheckMaterial(const ContentFiles::File& file) const
{
    const Json material = Json::Parse(file.data).value_or(Json());
    const std::string shader = material["shader"].ToText();
    if (!std::filesystem::exists(content / "shaders" / (shader + ".shader")))
    {
        Log::Error(Concat(file.path, ": there is no shaders/", shader, ".shader"));
        // Without the shader there is nothing to compare the values with.
        return;
    }
    const auto known = Shader::Find(shader);
    for (const auto& [key, value] : material["values"].Members())
    {
        // A name ending in _ST, such as _MainTex_ST, passes even if the shader has no default for
        // it.
        if (!known->IsStandIn() && known->FindDefault(PropertyId(key)) == nullptr && !key.ends_with("_ST"))
        {
            Log::Error(Concat(file.path, ": ", shader, " has no value ", key));
        }
    }
}

void ContentCheck::CheckScene(const ContentFiles::File& file)
{
    // Stands for text that parses but has no list of nodes; if parsing fails, the parser's own
    // message takes its place.
    std::string fault = "it has no nodes";
    const auto tree = Json::Parse(file.data, &fault);
    if (!tree || !(*tree)["nodes"].IsArray())
    {
        Log::Error(Concat(file.path, ": ", fault));
        return;
    }
    for (const auto& node : TemplateBuilder(file.path).BuildAll((*tree)["nodes"]))
    {
        CheckNode(*node, file.path + ": /" + node->GetName());
    }
}

// Checks the components of a node and then its children in the same way. The place grows on the
// way down, as in "file: /Root/Child", and starts with the file's path throughout, which the test
// for interfaces below relies on.
void ContentCheck::CheckNode(const Node& node, const std::string& place)
{
    for (Component* component : node.GetComponents())
    {
        const auto* sprite = dynamic_cast<const Sprite*>(component);
        // A sprite without an atlas or without a name is left alone; a name has to be in the
        // atlas.
        if (sprite != nullptr && sprite->GetAtlas() && !sprite->GetSpriteName().empty() &&
            sprite->GetAtlas()->Find(sprite->GetSpriteName()) == nullptr)
        {
            Log::Error(Concat(place, " Engine.Sprite.spriteName: ", sprite->GetAtlas()->GetName(), " has no ",
                              sprite->GetSpriteName()));
        }
        if (dynamic_cast<const Button*>(component) != nullptr && node.Get<TouchBox>() == nullptr)
        {
            Log::Error(
                Concat(place, " Engine.Button: without an Engine.TouchBox beside it nobody presses it"));
        }
        if (dynamic_cast<const Panel*>(component) != nullptr && node.GetLayer() == 0 &&
            place.starts_with("templates/TavPrefabs/UI/"))
        {
            Log::Error(
                Concat(place, " Engine.Panel: on layer 0 it hangs small in the scene, interfaces lie on 8"));
        }
        const auto* label = dynamic_cast<const Label*>(component);
        // "#title" is looked up as "title", while a lone # is ordinary text. The three tests of a
        // label exclude each other, so it gets at most one of these messages.
        if (label != nullptr && label->GetText().starts_with('#') && label->GetText().size() > 1 &&
            !texts.Has(label->GetText().substr(1)))
        {
            Log::Error(Concat(place, " Engine.Label.text: there is no text ", label->GetText().substr(1)));
        }
        else if (label != nullptr && IsBareKey(label->GetText(), texts))
        {
            Log::Error(Concat(place, " Engine.Label.text: ", label->GetText(), " is a text's key: #",
                              label->GetText(), " shows that text"));
        }
        else if (const std::string fault = label != nullptr ? FindMarkFault(label->GetText()) : "";
                 !fault.empty() && label->HasMarkup())
        {
            Log::Error(Concat(place, " Engine.Label.text: ", fault));
        }
        const auto* story = dynamic_cast<const Client::StoryContainer*>(component);
        for (const auto& step :
             story != nullptr ? story->StoryCommandList : std::vector<Client::StoryCommand>())
        {
            // Content with a space in it is taken for the words themselves; without one it has to
            // be a key.
            if (!step.Content.empty() && step.Content.find(' ') == std::string::npos &&
                !texts.Has(step.Content))
            {
                Log::Error(Concat(place, ": there is no text ", step.Content));
            }
        }
        const auto* animator = dynamic_cast<const Animator*>(component);
        for (const auto& clip : animator != nullptr && animator->HasController()
                                    ? animator->GetController()->GetClips()
                                    : std::vector<Held<AnimationClip>>())
        {
            for (const auto& event : clip->GetEvents())
            {
                // Events are looked for on the animator's own node, and a method may take one
                // argument or none.
                if (!Hears(node, event.call, 1))
                {
                    Log::Error(
                        Concat(place, ": nothing here hears ", event.call, " of the clip ", clip->GetName()));
                }
            }
            for (const auto& track : clip->GetTracks())
            {
                // Paths are followed from the animator's node. An empty one needs no search.
                if (!track.path.empty() && node.FindChild(track.path) == nullptr)
                {
                    Log::Error(Concat(place, ": there is no ", track.path, ", which the clip ",
                                      clip->GetName(), " moves"));
                }
            }
        }
        plots.Look(*component, place);
        CheckCalls(*component, place);
    }
    for (const Node* child : node.GetChildren())
    {
        CheckNode(*child, place + "/" + child->GetName());
    }
}

// Finds the members that are lists of Call, in the component's class and its bases, and checks
// that each call set there reaches a method.
void ContentCheck::CheckCalls(Component& component, const std::string& place) const
{
    for (const Class* type = FindClass(typeid(component)); type != nullptr; type = type->GetBase())
    {
        for (const Class::Member& member : type->GetMembers())
        {
            const Type* element =
                member.isStored && member.type->kind == Type::Kind::List ? member.type->element : nullptr;
            // Other members are passed over. The element's getClass may be missing, so it is
            // tested before it is called.
            if (element == nullptr || element->getClass == nullptr ||
                element->getClass() != FindClass<Call>())
            {
                continue;
            }
            for (const Call& call : FromValue<std::vector<Call>>(member.get(&component)))
            {
                // A call without a target or a method is taken as not set. The target is often
                // another node, so its components are asked, with the number of arguments the call
                // passes.
                if (call.target && !call.method.empty() &&
                    !Hears(*call.target, call.method, call.arguments.size()))
                {
                    Log::Error(Concat(place, " ", type->GetName(), ".", member.name, ": nothing on ",
                                      call.target->GetName(), " has a method ", call.method));
                }
            }
        }
    }
}

/// Those that no builder has named with their place already.
void ContentCheck::CheckReferences(std::vector<std::string> lines) const
{
    // lines has to be a copy. The errors logged here go into Run's own list, and if that were
    // searched, the first report of a missing file would silence the one for a second file that
    // refers to it.
    for (const auto& [path, missing] : files.GetMissing())
    {
        if (std::ranges::none_of(lines, [&missing = missing](const std::string& line)
                                 { return line.find(missing) != std::string::npos; }))
        {
            Log::Error(Concat(path, " refers to ", missing, ", which is not there"));
        }
    }
}

} // namespace Tools
