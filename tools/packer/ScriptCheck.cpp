#include "tools/packer/ScriptCheck.h"
#include "client/assets/IOUtility.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"

#include <cctype>
#include <lua.hpp>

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

void CheckModules(const std::string& file, std::string_view text, const std::filesystem::path& scripts)
{
    constexpr std::string_view call = "require";
    for (size_t place = text.find(call); place != std::string_view::npos; place = text.find(call, place + 1))
    {
        const auto isInName = [](char letter)
        { return std::isalnum(static_cast<unsigned char>(letter)) || letter == '_'; };
        const size_t start = text.find_first_not_of(" \t(", place + call.size());
        if ((place > 0 && isInName(text[place - 1])) || start == std::string_view::npos ||
            (text[start] != '"' && text[start] != '\''))
        {
            continue; // another name, or a module that is only known when the script runs
        }
        const std::string module(text.substr(start + 1, text.find(text[start], start + 1) - start - 1));
        if (!modules.contains(module) &&
            !std::filesystem::exists(scripts / (Replace(module, ".", "/") + ".lua")))
        {
            const auto line =
                std::count(text.begin(), text.begin() + static_cast<ptrdiff_t>(place), '\n') + 1;
            Log::Error(Concat(file, ":", int64_t(line), ": there is no module ", module));
        }
    }
}

void CheckHandlers(const std::string& file, std::string_view text)
{
    int number = 0;
    for (const std::string& line : Split(text, '\n'))
    {
        ++number;
        const size_t dot = line.starts_with("function ") ? line.find_first_of(".:(") : std::string::npos;
        if (dot == std::string::npos || line[dot] == '(')
        {
            continue;
        }
        const std::string name = line.substr(dot + 1, line.find('(', dot) - dot - 1);
        if (name.size() > 2 && name.starts_with("On") && name[2] >= 'A' && name[2] <= 'Z' &&
            !handlers.contains(name))
        {
            Log::Error(Concat(file, ":", number, ": nobody calls ", name, " of a panel"));
        }
    }
}

} // namespace

void CheckScripts(const std::filesystem::path& scripts)
{
    const std::unique_ptr<lua_State, void (*)(lua_State*)> lua(luaL_newstate(), &lua_close);
    for (const auto& file : std::filesystem::is_directory(scripts)
                                ? AssetBundleManagement::IOUtility::GetAllFilesInDirectory(scripts)
                                : std::vector<std::filesystem::path>())
    {
        const std::string name = "scripts/" + file.lexically_relative(scripts).generic_string();
        const std::string text = file.extension() == ".lua" ? Files::Read(file).value_or("") : "";
        if (luaL_loadbuffer(lua.get(), text.data(), text.size(), ("=" + name).c_str()) != 0)
        {
            Log::Error(lua_tostring(lua.get(), -1));
        }
        lua_settop(lua.get(), 0);
        CheckModules(name, text, scripts);
        if (name.starts_with("scripts/panels/"))
        {
            CheckHandlers(name, text);
        }
    }
}

} // namespace Tools
