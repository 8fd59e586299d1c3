#pragma once

namespace GameOrvani
{

/// What the stand-ins of outside services were asked, a line each: "Firebase login {"server_id":0}".
struct ServiceNotes
{
    /// From any thread.
    static void Add(const std::string& line);
    static std::vector<std::string> Take();
};

} // namespace GameOrvani
