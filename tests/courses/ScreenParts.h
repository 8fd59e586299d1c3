#pragma once

namespace Engine
{
class Node;
}

namespace Testing
{

/// What stands on a screen at rest, part by part: words, pictures, what is pale, and where each part lies.
class ScreenParts
{
public:
    /// With the numbers, but without places, for whoever looks for differences. Else whoever tunes the game
    /// leaves the record alone.
    bool hasNumbers = false;

    using Lines = std::vector<std::pair<std::string, std::string>>; // by the part's name
    /// A line for each part; one that holds much has a line for each of its own. After them come words that
    /// lie over others or beyond their frame.
    Lines Describe(const Engine::Node& screen);

private:
    struct Seen
    {
        const Engine::Node& part;
        std::string faces = {};
        int count = 0;
        std::vector<const Engine::Node*> nodes = {}; // that have a place
    };
    void Add(const Engine::Node& node, Seen& seen) const;
    void AddAll(const Engine::Node& node, Seen& seen) const;
    void Describe(const Engine::Node& node, const std::string& path, Lines& lines);

    std::map<std::string, bool> isSplit; // by the part's name: how it was when it was first seen
};

} // namespace Testing
