#pragma once

namespace Client
{

/// What the program is delivered with (tools/pack writes it): scenes, shaders and assets are found in it from
/// Open() on, and the bundles that came with it once the workspace was installed.
class BuiltInContent
{
public:
    /// False, with the reason logged, when the built-in folder holds no packed content.
    [[nodiscard]] static bool Open();
    /// Lets go of all assets, before the display closes.
    static void Close();

    /// Makes the workspace, and enters the bundles of a program that is new here into its asset map.
    static void InstallWorkspace();
};

} // namespace Client
