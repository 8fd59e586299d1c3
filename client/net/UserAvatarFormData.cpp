/*
 * Gathers form fields in the order in which their names first appear, and describes the type to
 * the engine under the names given below.
 */
#include "client/net/UserAvatarFormData.h"
#include "engine/core/Describe.h"
#include "engine/core/Json.h"
#include "engine/core/Text.h"

namespace Client
{

void UserAvatarFormData::SetItem(const std::string& name, const Engine::Value& value)
{
    const std::string text = value.AsJson().ToText();
    const auto known = std::ranges::find_if(data, [key = Engine::ToLower(name)](const auto& field)
                                            { return Engine::ToLower(field.first) == key; });
    if (known != data.end())
    {
        // The first spelling stays: "Tag" with a, then "tag" with b, leaves one field "Tag"
        // holding "a,b".
        known->second += "," + text;
    }
    else
    {
        data.emplace_back(name, text);
    }
}

} // namespace Client

DESCRIBE(Client::UserAvatarFormData)
{
    Constructor<>();
    Field("data", &Self::data);
    Method("SetItem", &Self::SetItem);
    Method("Clear", &Self::Clear);
}
