#pragma once

#include "client/playerdata/DataCenterManager.h"
#include "engine/core/GuardOutside.h"
#include "engine/core/Text.h"

namespace Client
{

/// From the player's data, by a path like "user_artifact&&12".
inline Engine::Json GetOwned(std::string_view path)
{
    return DataCenterManager::GetInstance().GetUserDataByKey(path);
}

/// The members of an object in the player's data. What this build doesn't know is left out, and named in the
/// log: the player keeps all the rest.
template <class Use> void ForEachOwned(std::string_view path, const Use& use)
{
    const Engine::Json owned = GetOwned(path);
    for (const auto& [key, entry] : owned.Members())
    {
        Engine::GuardOutside(Engine::Concat(path, "&&", key),
                             [&use, &key = key, &entry = entry] { use(key, entry); });
    }
}

} // namespace Client
