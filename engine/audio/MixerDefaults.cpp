#include "engine/audio/MixerDefaults.h"
#include "engine/core/Text.h"

#include <fstream>

namespace Engine
{

namespace
{

constexpr const char* Folders = "XDG_CONFIG_DIRS";

} // namespace

/// As the last folder that programs look for settings in, so that whatever stands in a player's own files
/// holds. Of the machine's own file that isn't so: it comes along.
MixerDefaults::MixerDefaults(std::string_view drivers)
{
    std::error_code error;
    folder = (std::filesystem::temp_directory_path(error) / "sound-XXXXXX").string();
    if (error || mkdtemp(folder.data()) == nullptr)
    {
        folder.clear();
        return;
    }
    std::ofstream file(folder + "/alsoft.conf");
    file << "drivers = " << drivers << "\n[pulse]\nallow-moves = true\n[general]\n"
         << std::ifstream("/etc/openal/alsoft.conf").rdbuf();
    if (const char* const own = std::getenv(Folders))
    {
        folders = own;
    }
    const std::string before = folders && !folders->empty() ? *folders : "/etc/xdg";
    setenv(Folders, Concat(before, ":", folder).c_str(), 1);
}

MixerDefaults::~MixerDefaults()
{
    if (folder.empty())
    {
        return;
    }
    if (folders)
    {
        setenv(Folders, folders->c_str(), 1);
    }
    else
    {
        unsetenv(Folders);
    }
    std::error_code ignored;
    std::filesystem::remove_all(folder, ignored);
}

} // namespace Engine
