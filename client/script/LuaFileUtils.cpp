/*
 * Turns a module name into a path by trying the search patterns in order, reads the file, and
 * deciphers it if it begins with the magic number. An enciphered file is a Header followed by the
 * cipher text: Encipher writes that layout, and Decipher undoes it with the same secret from the
 * settings. ReadFile leads through FindFile, ReadHeader and Decipher, while FindFileError lists
 * the same patterns as text for a search that failed.
 */
#include "client/script/LuaFileUtils.h"
#include "client/base/Settings.h"
#include "engine/core/ByteReader.h"
#include "engine/core/ByteWriter.h"
#include "engine/core/Text.h"
#include "engine/io/Cipher.h"
#include "engine/io/Files.h"

namespace Client
{

namespace
{

constexpr std::string_view Ending = ".lua";

/// Before the enciphered text.
struct Header
{
    // ReadFile tells enciphered files from plain ones by this alone. The order of the two fields
    // is the file's layout.
    int32_t magic = LuaFileUtils::Magic;
    int32_t length = 0; // of the plain text
};

std::optional<Header> ReadHeader(std::string_view file)
{
    Engine::ByteReader reader({reinterpret_cast<const uint8_t*>(file.data()), file.size()});
    // A plain script may be shorter than the eight bytes of a header, so the size decides before
    // anything is read.
    return file.size() >= sizeof(Header) ? std::optional(reader.Read<Header>()) : std::nullopt;
}

std::string WithoutEnding(std::string name)
{
    // Cuts one ending at most: "ui/login.lua" becomes "ui/login", and "a.lua.lua" becomes "a.lua".
    if (name.ends_with(Ending))
    {
        name.resize(name.size() - Ending.size());
    }
    return name;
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
    // The source starts empty while the wanted text holds at least the line break, so the first
    // call derives the key. Later calls do so only when the pass phrase or the salt has changed.
    if (const std::string wanted = passPhrase + "\n" + salt; source != wanted)
    {
        secret.key = Engine::Cipher::DeriveKey(passPhrase, salt, 1000);
        source = wanted;
    }
    // Read anew on each call, so a changed vector counts without deriving the key again.
    secret.vector = Settings::GetText("scripts.vector");
    return secret;
}

} // namespace

LuaFileUtils& LuaFileUtils::GetInstance()
{
    static LuaFileUtils instance;
    return instance;
}

bool LuaFileUtils::AddSearchPath(const std::string& path, bool front)
{
    // A pattern that is there already keeps its place, even when the front is asked for.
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
    // With one kind of slash, "C:\Lua" and "C:\Lua\" both become "C:/Lua/?.lua", and AddSearchPath
    // sees the second as a duplicate.
    std::string pattern = Engine::Replace(folder.string(), "\\", "/");
    pattern += pattern.ends_with('/') ? "?.lua" : "/?.lua";
    AddSearchPath(pattern);
}

std::optional<std::string> LuaFileUtils::FindFile(std::string name) const
{
    // An empty name gives an empty path rather than nothing, which is why ReadFile tests for both.
    if (name.empty())
    {
        return name;
    }
    // A full path passes by the patterns and is not checked for existence; a missing file shows
    // only when it is read.
    if (std::filesystem::path(name).is_absolute())
    {
        return WithoutEnding(name) + std::string(Ending);
    }
    name = WithoutEnding(std::move(name));
    for (const std::string& pattern : searchPaths)
    {
        // The first pattern that leads to a file wins: "/a/?.lua" with "ui/login" gives
        // "/a/ui/login.lua".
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
    const auto header = bytes ? ReadHeader(*bytes) : std::nullopt;
    // This return serves two cases: a plain script goes back unchanged, and a file that was not
    // found or read goes back as nothing.
    if (!header || header->magic != Magic)
    {
        return bytes;
    }
    try
    {
        return Decipher(*bytes);
    }
    catch (const std::exception& error)
    {
        // Decipher sees only bytes, so the path is added here. It is set, since a header was read
        // from its file.
        throw std::runtime_error(*path + ": " + error.what());
    }
}

std::string LuaFileUtils::Decipher(std::string_view file)
{
    const Secret& secret = GetSecret();
    const auto header = ReadHeader(file);
    auto script = header ? Engine::Cipher::Decrypt(file.substr(sizeof(Header)), secret.key, secret.vector)
                         : std::nullopt;
    // The sign is tested before the cast, which would turn a negative length into a huge one.
    if (!script || header->length < 0 || static_cast<size_t>(header->length) > script->size())
    {
        throw std::runtime_error("the script file is damaged, or enciphered for another client");
    }
    // Drops whatever follows the script: of 16 deciphered bytes with a length of 11, the last 5
    // go.
    script->resize(static_cast<size_t>(header->length));
    return std::move(*script);
}

std::string LuaFileUtils::Encipher(std::string_view script)
{
    const Secret& secret = GetSecret();
    Engine::ByteWriter file;
    file.Write(Header{.length = static_cast<int32_t>(script.size())});
    file.WriteBytes(Engine::Cipher::Encrypt(script, secret.key, secret.vector));
    return file.GetData();
}

} // namespace Client
