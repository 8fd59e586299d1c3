/*
 * Searches the Lua scripts for names that lead nowhere: modules, texts, panels, events, settings
 * and the nodes of a panel. Nothing is run, it is all a search in the text. CheckScripts reads the
 * scripts with their comments blanked, gathers the known names from tables, templates and the
 * program, and then takes the scripts one by one. Most checks get their names from FindNames,
 * which sees only what is written out in quotes, so a name that is made at run time passes
 * unnoticed. Faults go to the log with file and, where there is one, the line.
 */
#include "tools/packer/ScriptCheck.h"
#include "client/assets/IOUtility.h"
#include "client/base/NotificationCenter.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"
#include "engine/scene/Node.h"
#include "tools/packer/ContentFiles.h"
#include "tools/packer/ScriptNameCheck.h"

#include <cctype>

namespace Tools
{

using namespace Engine;

namespace
{

/// What LuaEntrance.lua calls in the script of a panel.
const std::set<std::string_view> handlers{"OnNew", "OnShow", "OnRefresh", "OnClose", "OnBackKey", "OnUnload"};

/// What scripts get from the program.
const std::set<std::string_view> modules{"cjson", "cjson.safe", "pb",  "struct",       "lpeg",
                                         "bit",   "jit",        "ffi", "string.buffer"};

/// A script, or a list that the packer puts beside them.
bool IsThere(const std::string& module, const std::filesystem::path& scripts)
{
    // "ui.View" is looked for as ui/View.lua among the scripts. A module "server." with the name
    // of a list may also be a .json beside the scripts folder, as its .lua exists only in the
    // packed output.
    const auto isNamed = [&module](std::string_view list) { return module == Concat("server.", list); };
    const auto file = Replace(module, ".", "/");
    return std::filesystem::exists(scripts / (file + ".lua")) ||
           (std::ranges::any_of(ContentFiles::ScriptLists, isNamed) &&
            std::filesystem::exists(scripts.parent_path() / (file + ".json")));
}

bool IsInName(char letter)
{
    // The cast is needed: isalnum is undefined for negative values, which the bytes of UTF-8 text
    // have where char is signed.
    return std::isalnum(static_cast<unsigned char>(letter)) || letter == '_';
}

void CheckModules(const std::string& file, std::string_view text, const std::filesystem::path& scripts)
{
    constexpr std::string_view call = "require";
    for (size_t place = text.find(call); place != std::string_view::npos; place = text.find(call, place + 1))
    {
        // Skipping blanks and the bracket covers both forms that Lua allows, require("ui.View")
        // and require "ui.View".
        const size_t start = text.find_first_not_of(" \t(", place + call.size());
        if ((place > 0 && IsInName(text[place - 1])) || start == std::string_view::npos ||
            (text[start] != '"' && text[start] != '\''))
        {
            continue; // another name, or a module that is only known when the script runs
        }
        // Reads up to the same kind of quote that opened the name, so the other kind may stand
        // within it.
        const std::string module(text.substr(start + 1, text.find(text[start], start + 1) - start - 1));
        if (!modules.contains(module) && !IsThere(module, scripts))
        {
            const auto line =
                std::count(text.begin(), text.begin() + static_cast<ptrdiff_t>(place), '\n') + 1;
            Log::Error(Concat(file, ":", int64_t(line), ": there is no module ", module));
        }
    }
}

/// With blanks in their place: what an author has put aside is no mistake.
std::string WithoutComments(std::string text)
{
    // The end of "[[" or "[==[" as it is written there; nothing: none begins here.
    const auto findLongEnd = [&text](size_t at)
    {
        // For "[==[" the second bracket is 3 places on, which makes 3 - 1 = 2 equals signs and the
        // end "]==]"; "[[" gives "]]". A bracket followed by something else, as in t[1], gives
        // nothing.
        const size_t second = text[at] == '[' ? text.find_first_not_of('=', at + 1) : std::string::npos;
        const bool isLong = second != std::string::npos && text[second] == '[';
        return isLong ? "]" + std::string(second - at - 1, '=') + "]" : std::string();
    };
    // Each round takes one comment, one string or one single letter. Strings are passed over as a
    // whole, so that "--" within one doesn't count as a comment.
    for (size_t at = 0; at < text.size();)
    {
        const bool isComment = text.compare(at, 2, "--") == 0;
        // A long comment has its bracket right after the dashes. The limit keeps the index in the
        // text when "--" are its last two letters.
        const size_t start = isComment ? std::min(at + 2, text.size() - 1) : at;
        const std::string longEnd = findLongEnd(start);
        size_t end = at + 1;
        if (!longEnd.empty())
        {
            // The end has to have as many equals signs as the beginning. Without one, the rest of
            // the text belongs to it.
            end = text.find(longEnd, start);
            end = end != std::string::npos ? end + longEnd.size() : text.size();
        }
        else if (isComment)
        {
            end = std::min(text.find('\n', at), text.size());
        }
        else if (text[at] == '"' || text[at] == '\'')
        {
            // A backslash takes the next letter with it, so \" doesn't end the string. A line
            // break does, so a forgotten quote spoils no more than its line. The end may land
            // behind the text, which the outer loop bears.
            while (end < text.size() && text[end] != text[at] && text[end] != '\n')
            {
                end += text[end] == '\\' ? 2 : 1;
            }
            ++end;
        }
        for (size_t i = at; isComment && i < end; ++i)
        {
            // Line breaks stay and the length doesn't change, so the line numbers counted later
            // are those of the file.
            text[i] = text[i] == '\n' ? '\n' : ' ';
        }
        at = end;
    }
    return text;
}

// The view in before points into the script's text, so a Named must not outlive that text.
struct Named
{
    int64_t line;
    std::string name;
    std::string_view before; // what the function around it says up to there
    bool isAlone;            // no argument follows
};

/// What stands in full as the first argument of these functions. Of a name that is put together only the path
/// before its end is known.
std::vector<Named> FindNames(std::string_view text, std::initializer_list<std::string_view> functions,
                             bool isPath = false)
{
    std::vector<Named> found;
    // Goes function by function, so the names come in that order and not in the order of their
    // lines.
    for (const std::string_view function : functions)
    {
        // Bracket and double quote belong to the search: a call with single quotes, or with a
        // blank before the quote, isn't found. Nothing is asked of what stands before the name, so
        // ":Text" also finds "view:Text".
        const std::string call = std::string(function) + "(\"";
        for (size_t place = text.find(call); place != std::string_view::npos;
             place = text.find(call, place + 1))
        {
            const size_t start = place + call.size();
            const size_t end = text.find('"', start);
            const size_t next = text.find_first_not_of(' ', end + 1);
            if (end == std::string_view::npos || next == std::string_view::npos)
            {
                continue;
            }
            const size_t slash = text.substr(start, end - start).rfind('/');
            const bool isWhole = text[next] == ',' || text[next] == ')';
            // With isPath, "Top/Item" .. i gives "Top", the part before the last slash. Without a
            // slash nothing certain is left and the call is passed over, as it also is for names
            // that aren't paths.
            if (isWhole || (isPath && text.substr(next).starts_with("..") && slash != std::string_view::npos))
            {
                const std::string_view before = text.substr(0, place);
                // An "end" at the very start of a line is taken for the close of the function
                // before. What follows it belongs to the present one, and CheckControls looks
                // there for a local view.
                const size_t last = before.rfind("\nend");
                found.push_back({1 + std::ranges::count(before, '\n'),
                                 std::string(text.substr(start, isWhole ? end - start : slash)),
                                 before.substr(last != std::string_view::npos ? last : 0),
                                 text[next] == ')'});
            }
        }
    }
    return found;
}

/// At any depth.
bool HasPath(const Node& node, const std::string& path)
{
    // First from this node, then from each one beneath it, so a path may begin anywhere in the
    // tree.
    return node.FindChild(path) != nullptr ||
           std::ranges::any_of(node.GetChildren(),
                               [&path](const Node* child) { return HasPath(*child, path); });
}

/// What stands in a list is filled through a view of its own, which begins anywhere. Others may have a
/// "Show(text)" of their own, and what is made of another template isn't known here.
void CheckEntries(const std::string& file, std::string_view text,
                  const std::map<std::string, const Node*>& panels)
{
    if (text.find(":Instantiate(") != std::string_view::npos)
    {
        return;
    }
    std::vector<Named> controls = FindNames(text, {":Text", ":Show", ":Stars", ":Picture"}, true);
    // With a single argument, Show and the others may be an entry's own functions that take a
    // text. Node is added after this, because a path alone is all that it is given.
    std::erase_if(controls, [](const Named& control) { return control.isAlone; });
    std::ranges::copy(FindNames(text, {":Node"}, true), std::back_inserter(controls));
    for (const Named& control : controls)
    {
        // It is enough that one panel has the path, as the script doesn't say which template the
        // entry comes from. Panels whose template is missing can't be searched.
        if (!control.name.empty() && !control.before.ends_with("view") && // the panel's own: see below
            std::ranges::none_of(panels, [&control](const auto& panel)
                                 { return panel.second != nullptr && HasPath(*panel.second, control.name); }))
        {
            Log::Error(Concat(file, ":", control.line, ": no panel has ", control.name));
        }
    }
}

/// "HeroInfoPanel" is one wherever it stands by itself, also for whoever opens it later. An argument may be
/// the name of a node, as what a node is called is, and of one that is put together only the end stands here.
void CheckPanelNames(const std::string& file, std::string_view text,
                     const std::map<std::string, const Node*>& panels)
{
    constexpr std::string_view ending = "Panel\"";
    for (size_t end = text.find(ending); end != std::string_view::npos; end = text.find(ending, end + 1))
    {
        // The search hits the end of the name, so its beginning is sought backwards from there. In
        // "HeroInfoPanel" at the start of a text, Panel stands at 9 and the name begins at 1: 9 +
        // 6 - 1 - 1 = 13 letters, without the closing quote.
        const size_t start = text.rfind('"', end) + 1;
        const std::string name(text.substr(start, end + ending.size() - 1 - start));
        const std::string_view before = Trim(text.substr(0, start - 1));
        if (std::ranges::all_of(name, IsInName) && !before.ends_with('(') && !before.ends_with("..") &&
            !before.ends_with(".name =") && !panels.contains(name) &&
            std::ranges::none_of(panels, [&name](const auto& panel)
                                 { return panel.second != nullptr && HasPath(*panel.second, name); }))
        {
            Log::Error(Concat(file, ":", 1 + int64_t(std::ranges::count(text.substr(0, end), '\n')),
                              ": tables/panel.json has no panel ", name));
        }
    }
}

/// A panel's script names its controls by their paths.
void CheckControls(const std::string& file, std::string_view text, const Node* panel)
{
    // Without a panel there is nothing to compare with, so the list is empty.
    for (const Named& control :
         panel == nullptr ? std::vector<Named>()
                          : FindNames(text,
                                      {"view:Node", "view:At", "view:Get", "view:Text", "view:Show",
                                       "view:Stars", "view:Picture", "view:Row", "view:List", "view:OnClick"},
                                      true))
    {
        // A function that makes a view of its own before the call has paths that begin at another
        // node than the panel's root.
        const bool isOther = control.before.find("local view =") != std::string_view::npos;
        // Asked from the panel's root and not at any depth as in HasPath, since the path is
        // written from there.
        if (!isOther && !control.name.empty() && panel->FindChild(control.name) == nullptr)
        {
            Log::Error(Concat(file, ":", control.line, ": ", panel->GetName(), " has no ", control.name));
        }
    }
}

/// view:Text("Title", …) takes the colon, and what ui/View.lua has.
void CheckViewCalls(const std::string& file, std::string_view text, std::string_view view)
{
    constexpr std::string_view name = "view";
    for (size_t place = text.find(name); place != std::string_view::npos; place = text.find(name, place + 1))
    {
        const size_t mark = place + name.size();
        const auto rest = text.substr(std::min(mark + 1, text.size()));
        const auto end = static_cast<size_t>(std::ranges::find_if_not(rest, IsInName) - rest.begin());
        const std::string method(rest.substr(0, end));
        // Only a call counts: "view", a dot or colon, a name and at once a bracket.
        // "preview.Show(" is another name, and view.title without a bracket is a field.
        if ((place > 0 && IsInName(text[place - 1])) || (text[mark] != '.' && text[mark] != ':') ||
            !rest.substr(end).starts_with('('))
        {
            continue;
        }
        const bool isMethod = view.find("function View:" + method + "(") != std::string_view::npos;
        const bool isKnown = isMethod || view.find("function View." + method + "(") != std::string_view::npos;
        // With a dot Lua doesn't pass the view itself, so the first argument would end up as self
        // in a function declared with a colon. If View.lua has "function View:Text(", then
        // view:Text( passes and view.Text( is reported.
        if (!isKnown || (isMethod && text[mark] == '.'))
        {
            Log::Error(Concat(file, ":", 1 + int64_t(std::ranges::count(text.substr(0, place), '\n')), ": ",
                              isKnown ? "view." + method + " wants a colon: view:" + method
                                      : "scripts/ui/View.lua has no " + method));
        }
    }
}

/// Without what it gives back, a panel hears nothing.
void CheckHandlers(const std::string& file, std::string_view text)
{
    int number = 0;
    bool givesBack = false;
    for (const std::string& line : Split(text, '\n'))
    {
        ++number;
        // Only a return at the very start of a line gives back the table; an indented one belongs
        // to a function.
        givesBack = givesBack || line.starts_with("return ");
        // Whichever comes first decides: "function HeroPanel:OnShow()" stops at the colon, while
        // "function Count(a)" stops at the bracket and is no function of a panel's table.
        const size_t dot = line.starts_with("function ") ? line.find_first_of(".:(") : std::string::npos;
        if (dot == std::string::npos || line[dot] == '(')
        {
            continue;
        }
        const std::string name = line.substr(dot + 1, line.find('(', dot) - dot - 1);
        // A capital must follow "On", so a function called Once isn't taken for a handler. The
        // length is asked first, so that name[2] exists.
        if (name.size() > 2 && name.starts_with("On") && name[2] >= 'A' && name[2] <= 'Z' &&
            !handlers.contains(name))
        {
            Log::Error(Concat(file, ":", number, ": nobody calls ", name, " of a panel"));
        }
    }
    if (!givesBack)
    {
        Log::Error(Concat(file, ": it ends without \"return\" and its table, so nobody hears of it"));
    }
}

} // namespace

void CheckScripts(const std::filesystem::path& scripts, const TableRows& tables, const Json& texts,
                  const FindModel& find)
{
    // All scripts are read before the first is checked, since the checks also look into others,
    // such as ui/View.lua.
    std::map<std::string, std::string> files;
    for (const auto& file : std::filesystem::is_directory(scripts)
                                ? AssetBundleManagement::IOUtility::GetAllFilesInDirectory(scripts)
                                : std::vector<std::filesystem::path>())
    {
        if (file.extension() == ".lua")
        {
            files.emplace(file.lexically_relative(scripts).generic_string(),
                          WithoutComments(Files::Read(file).value_or("")));
        }
    }
    ScriptNameCheck(files).Run();
    std::map<std::string, const Node*> panels;
    // A panel whose template isn't there stays in the map with null: its name is known, but the
    // checks of nodes pass it by.
    for (const Json& row : RowsOf(tables, "panel"))
    {
        panels.emplace(row["id"].ToText(), find("TavPrefabs/UI/" + row["path"].ToText()));
    }
    std::set<std::string> settings;
    for (const Json& row : RowsOf(tables, "global_setting"))
    {
        settings.insert(row["id"].ToText());
    }
    (void)TavNotification::NotificationCenter::GetInstance(); // names the events
    const auto& events = TavNotification::Events::EventTable();
    for (const auto& [path, text] : files)
    {
        const std::string name = "scripts/" + path;
        CheckModules(name, text, scripts);
        for (const Named& key : FindNames(text, {"View.Say", "view.Say"}))
        {
            if (!texts.Has(key.name))
            {
                Log::Error(Concat(name, ":", key.line, ": there is no text ", key.name));
            }
        }
        for (const Named& panel : FindNames(text, {"UIManager.ShowUIPanel", "UIManager.ShowTipPanel"}))
        {
            if (!panels.contains(panel.name))
            {
                Log::Error(Concat(name, ":", panel.line, ": tables/panel.json has no panel ", panel.name));
            }
        }
        for (const Named& event :
             FindNames(text, {":AddEventHandler", ":RemoveEventHandler", ":PostNotification"}))
        {
            if (!events.contains(event.name))
            {
                Log::Error(Concat(name, ":", event.line, ": there is no event ", event.name));
            }
        }
        for (const Named& setting :
             FindNames(text, {"GlobalSetting.GetValueByName", "GlobalSetting.GetIntByName"}))
        {
            if (!settings.contains(setting.name))
            {
                Log::Error(Concat(name, ":", setting.line, ": tables/global_setting.json has no row ",
                                  setting.name));
            }
        }
        CheckPanelNames(name, text, panels);
        // Cuts off ".lua", so ui/HeroInfoPanel.lua is held against the panel HeroInfoPanel. It is
        // reported only if there is no panels/HeroInfoPanel.lua, as otherwise the panel has its
        // script and the other file merely shares the name.
        if (const std::string file = std::filesystem::path(path).filename().string();
            !path.starts_with("panels/") && panels.contains(file.substr(0, file.size() - 4)) &&
            !files.contains("panels/" + file))
        {
            Log::Error(Concat(name, ": the panel of this name only hears scripts/panels/", file));
        }
        if (path.starts_with("panels/"))
        {
            CheckEntries(name, text, panels);
            CheckHandlers(name, text);
            const std::string own = std::filesystem::path(path).stem().string();
            const auto panel = panels.find(own);
            if (panel == panels.end() && own != "Plain") // for those without a script
            {
                Log::Error(Concat(name, ": tables/panel.json has no panel ", own));
            }
            // A script without a row in the table hands over null, so it gets the one error above
            // and not another for each control.
            CheckControls(name, text, panel != panels.end() ? panel->second : nullptr);
            // Without View.lua there is no list of functions to compare with, and the calls go
            // unchecked.
            if (const auto view = files.find("ui/View.lua"); view != files.end())
            {
                CheckViewCalls(name, text, view->second);
            }
        }
    }
}

} // namespace Tools
