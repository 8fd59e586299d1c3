#pragma once

namespace Client
{

/// The address of a value in the player's data: names of members joined by "&&", at most 15 of them, the
/// whole at most 128 characters. It refers to the text that it was made from, and allocates nothing.
class KeyPath
{
public:
    /// std::out_of_range for a text that is too long or has too many names.
    explicit KeyPath(std::string_view text);
    KeyPath(const KeyPath&) = delete;

    size_t Count() const { return count; }
    std::string_view operator[](size_t index) const { return names[index]; }
    std::string_view Last() const { return names[count - 1]; }

private:
    static constexpr size_t MaxLength = 128;

    std::array<std::string_view, 15> names;
    size_t count = 1;
    std::array<char, MaxLength * 4> tail; // the last name, when spaces were taken out of it
};

} // namespace Client
