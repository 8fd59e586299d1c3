#pragma once

namespace Client
{

/// A fetched file that isn't what it should be may have been damaged on its way, and is fetched once more.
/// The same bytes again are what the server has.
class SecondLook
{
public:
    enum class Verdict
    {
        Good,
        Again,  // it is deleted
        Damaged // it is deleted, and each time it was another one: the way is bad
    };
    Verdict Judge(const std::filesystem::path& file, bool isRight);

private:
    struct Seen
    {
        std::string digest;
        int tries = 0;
    };
    std::map<std::filesystem::path, Seen> seen;
};

} // namespace Client
