#include "client/script/LuaFileUtils.h"
#include "client/base/Settings.h"
#include "client/script/LuaConst.h"
#include "engine/core/Text.h"
#include "engine/device/Application.h"
#include "engine/io/Cipher.h"
#include "engine/io/Files.h"

namespace Client
{

namespace
{

constexpr std::string_view Ending = ".lua";
constexpr size_t HeaderSize = 8;

std::string WithoutEnding(std::string name)
{
    if (name.ends_with(Ending))
    {
        name.resize(name.size() - Ending.size());
    }
    return name;
}

int32_t ReadNumber(std::string_view bytes, size_t place)
{
    uint32_t number = 0;
    for (size_t i = 0; i < 4; ++i)
    {
        number |= uint32_t(static_cast<unsigned char>(bytes[place + i])) << (8 * i);
    }
    return static_cast<int32_t>(number);
}

std::string WriteNumber(uint32_t number)
{
    std::string bytes;
    for (int i = 0; i < 4; ++i)
    {
        bytes += static_cast<char>(number >> (8 * i));
    }
    return bytes;
}

struct Secret
{
    std::string key;
    std::string vector;
};

/// Derived once for the same settings: a thousand rounds are slow on purpose.
const Secret& GetSecret()
{
    static Secret secret;
    static std::string source;
    const std::string passPhrase = Settings::GetText("scripts.passPhrase");
    const std::string salt = Settings::GetText("scripts.salt");
    if (passPhrase.empty() || salt.empty())
    {
        throw std::runtime_error("the settings name no pass phrase for scripts");
    }
    if (const std::string wanted = passPhrase + "\n" + salt; source != wanted)
    {
        secret.key = Engine::Cipher::DeriveKey(passPhrase, salt, 1000);
        source = wanted;
    }
    secret.vector = Settings::GetText("scripts.vector");
    return secret;
}

} // namespace

std::filesystem::path LuaConst::luaResDir()
{
    return std::filesystem::absolute(Engine::Application::persistentFolder) / "Lua/Lua";
}

std::filesystem::path LuaConst::LuaLogicRunning()
{
    return std::filesystem::absolute(Engine::Application::persistentFolder) / "Lua/LuaScripts";
}

LuaFileUtils& LuaFileUtils::Instance()
{
    static LuaFileUtils instance;
    return instance;
}

bool LuaFileUtils::AddSearchPath(const std::string& path, bool front)
{
    if (std::ranges::find(searchPaths, path) != searchPaths.end())
    {
        return false;
    }
    searchPaths.insert(front ? searchPaths.begin() : searchPaths.end(), path);
    return true;
}

bool LuaFileUtils::RemoveSearchPath(const std::string& path)
{
    return std::erase(searchPaths, path) > 0;
}

void LuaFileUtils::AddFolder(const std::filesystem::path& folder)
{
    if (!folder.is_absolute())
    {
        throw std::invalid_argument(folder.string() + " is not a full path");
    }
    std::string pattern = Engine::Replace(folder.string(), "\\", "/");
    pattern += pattern.ends_with('/') ? "?.lua" : "/?.lua";
    AddSearchPath(pattern);
}

std::optional<std::string> LuaFileUtils::FindFile(std::string name) const
{
    if (name.empty())
    {
        return name;
    }
    if (std::filesystem::path(name).is_absolute())
    {
        return WithoutEnding(name) + std::string(Ending);
    }
    name = WithoutEnding(std::move(name));
    for (const std::string& pattern : searchPaths)
    {
        const std::string path = Engine::Replace(pattern, "?", name);
        if (std::filesystem::is_regular_file(path))
        {
            return path;
        }
    }
    return std::nullopt;
}

std::string LuaFileUtils::FindFileError(std::string name) const
{
    if (std::filesystem::path(name).is_absolute())
    {
        return name;
    }
    std::string tried;
    for (const std::string& pattern : searchPaths)
    {
        tried += "\n\tno file '" + pattern + "'";
    }
    return Engine::Replace(tried, "?", WithoutEnding(std::move(name)));
}

std::optional<std::string> LuaFileUtils::ReadFile(const std::string& name) const
{
    const auto path = FindFile(name);
    const auto bytes = path && !path->empty() ? Engine::Files::Read(*path) : std::nullopt;
    if (!bytes || bytes->size() < 4 || ReadNumber(*bytes, 0) != Magic)
    {
        return bytes;
    }
    try
    {
        return Decipher(*bytes);
    }
    catch (const std::exception& error)
    {
        throw std::runtime_error(*path + ": " + error.what());
    }
}

std::string LuaFileUtils::Decipher(std::string_view file)
{
    const Secret& secret = GetSecret();
    auto script = file.size() > HeaderSize
                      ? Engine::Cipher::Decrypt(file.substr(HeaderSize), secret.key, secret.vector)
                      : std::nullopt;
    const int64_t length = file.size() >= HeaderSize ? ReadNumber(file, 4) : -1;
    if (!script || length < 0 || static_cast<size_t>(length) > script->size())
    {
        throw std::runtime_error("the script file is damaged, or enciphered for another client");
    }
    script->resize(static_cast<size_t>(length));
    return std::move(*script);
}

std::string LuaFileUtils::Encipher(std::string_view script)
{
    const Secret& secret = GetSecret();
    return WriteNumber(Magic) + WriteNumber(static_cast<uint32_t>(script.size())) +
           Engine::Cipher::Encrypt(script, secret.key, secret.vector);
}

} // namespace Client
