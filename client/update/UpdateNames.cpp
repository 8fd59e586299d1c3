/*
 * Tests and takes apart names that a server gives, and builds addresses from them. The functions
 * keep no state and can be called in any order.
 */
#include "client/update/UpdateNames.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace Client
{

bool UpdateNames::IsPlain(std::string_view name)
{
    // Without the cast, bytes above 127 would be negative where char is signed, and letters of
    // UTF-8 names would count as control characters.
    return !name.empty() && name != "." && name != ".." &&
           std::ranges::none_of(
               name, [](char letter)
               { return letter == '/' || letter == '\\' || static_cast<unsigned char>(letter) < ' '; });
}

int UpdateNames::GetPatchVersion(std::string_view name)
{
    const auto fields = Engine::Split(std::filesystem::path(name).stem().string(), '_');
    // The extension is gone by now: "patch_android_3111.jpg" gives three fields and 3111, while
    // "patch_3111.jpg" gives two and ends here.
    if (fields.size() < 3)
    {
        return -1;
    }
    const auto version = Engine::ParseInt(fields[2]);
    if (!version)
    {
        Engine::Log::Error(Engine::Concat("download patch error : maybe download file version string error , "
                                          "version string = ",
                                          fields[2]));
    }
    return version.value_or(-1);
}

std::string UpdateNames::Join(std::string_view address, std::string_view folder, std::string_view name)
{
    // An address that ends in "//" loses both, since exactly one is put back below.
    while (address.ends_with('/'))
    {
        address.remove_suffix(1);
    }
    return Engine::Concat(address, "/", folder, "/", name);
}

} // namespace Client
