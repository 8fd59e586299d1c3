#pragma once

#include "engine/core/Json.h"

namespace Client
{

/// Which kind of value belongs where in a player's data, as the account shows that the program is delivered
/// with. A text in place of an object would otherwise fail whoever reads it, each time anew.
class AccountShape
{
public:
    /// Anew, as content may have changed.
    void Load();
    /// What the server has sent for a part of the account, fit to be kept: members of another kind are taken
    /// out of it. Null when nothing is left.
    Engine::Json Fit(const std::string& name, const Engine::Json& sent) const;

private:
    Engine::Json model;
};

} // namespace Client
