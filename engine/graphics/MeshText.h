#pragma once

namespace Engine
{

/// What a mesh file says. Its tens of thousands of numbers go straight into lists: to make a value of each
/// took four times as long.
struct MeshText
{
    struct List
    {
        std::vector<double> numbers;
        std::vector<size_t> ends; // where it is one of lists: where each of them ends
        /// The list of that number.
        std::span<const double> At(size_t index) const;
    };

    /// From any thread. Nothing, and why, when it is no mesh.
    static std::optional<MeshText> Read(std::string_view text, std::string& error);

    std::map<std::string, List, std::less<>> lists; // "vertices", "triangles"
    const List& Get(std::string_view name) const;

    std::vector<std::string> bones;
    std::vector<double> positions; // three for each bone
    std::vector<double> rotations;
};

} // namespace Engine
