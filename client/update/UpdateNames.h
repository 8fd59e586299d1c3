#pragma once

namespace Client
{

/// Names of packages and files as the server gives them.
struct UpdateNames
{
    /// One file in a folder, and nothing that leads elsewhere.
    static bool IsPlain(std::string_view name);
    /// The third field of "patch_android_3111.jpg"; -1 where there is no such number.
    static int GetPatchVersion(std::string_view name);
    /// An address with no "/" doubled or missing.
    static std::string Join(std::string_view address, std::string_view folder, std::string_view name);
};

} // namespace Client
