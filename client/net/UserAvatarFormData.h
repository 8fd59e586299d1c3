#pragma once

#include "engine/core/Value.h"

namespace Client
{

/// The fields that scripts send along with an upload.
struct UserAvatarFormData
{
    std::vector<std::pair<std::string, std::string>> data;

    /// A name that is there already, in whatever letters, gets one more value: "a,b".
    void SetItem(const std::string& name, const Engine::Value& value);
    void Clear() { data.clear(); }
};

} // namespace Client
