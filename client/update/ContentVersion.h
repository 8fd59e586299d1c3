#pragma once

namespace Client
{

/// Which program this is, with which content.
struct ContentVersion
{
    /// "1.2.3.20": the program's version and the build's.
    static std::string OfProgram();
    /// The same with the version of the downloaded content.
    static std::string Full();
    static inline int Resources = 0;
};

} // namespace Client
