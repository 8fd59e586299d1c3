#pragma once

namespace Client
{

/// The scripts that were delivered with the program or by updates, and not made by the player: what a later
/// delivery lacks of them goes. By their paths in the folder of scripts.
struct DeliveredScripts
{
    using Names = std::set<std::string>;

    static std::filesystem::path GetNote();
    static Names Read();
    static std::string ToText(const Names& names);
    static Names FilesIn(const std::filesystem::path& folder);
    /// Before the folder of scripts is deleted: what the player has made himself goes to "OwnScripts",
    /// or to "OwnScripts2" where that is there already. False when it can't: then nothing may be deleted.
    [[nodiscard]] static bool PutOthersAside();
    /// The same for those that a folder of delivered ones would take the places of.
    [[nodiscard]] static bool MakeWayFor(const std::filesystem::path& coming);
    /// One that was cut off. Its scripts are told apart by the note, which stays as it is until then.
    [[nodiscard]] static bool EndPuttingAside();
};

} // namespace Client
