#pragma once

namespace Client
{

/// Files that take their places together or not at all. Once their moves are noted, they happen: whoever
/// comes next ends them, be it the next start of the program.
class MoveJournal
{
public:
    using Path = std::filesystem::path;
    struct Move
    {
        Path from; // none: what lies at `to` is deleted
        Path to;
    };
    using Moves = std::vector<Move>;

    [[nodiscard]] static bool Begin(const Moves& moves);
    /// Throws what the file system has against it. Done again, it changes nothing.
    static void Do(const Move& move);
    [[nodiscard]] static bool End();

    /// Ends what was cut off, before the game reads any of it.
    [[nodiscard]] static bool Resume();
    /// The same, and then all of these moves.
    [[nodiscard]] static bool Run(const Moves& moves);
};

} // namespace Client
