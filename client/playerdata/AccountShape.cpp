#include "client/playerdata/AccountShape.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/io/Resources.h"
#include "engine/io/TextAsset.h"

namespace Client
{

using Engine::Json;

namespace
{

bool IsContainer(const Json& value)
{
    return value.IsObject() || value.IsArray() || value.GetKind() == Json::Kind::Empty;
}

/// One whose members are found by their ids can be a list as well.
bool IsTable(const Json& model)
{
    return std::ranges::all_of(model.Members(), [](const auto& member)
                               { return !std::isnan(Json(member.first).AsNumber(std::nan(""))); });
}

/// A server may write a table as a list or as an object, and what is on or off as a number or a bool.
bool IsLike(const Json& value, const Json& model)
{
    if (model.IsNull() || value.IsNull())
    {
        return true;
    }
    if (IsContainer(model) || IsContainer(value))
    {
        return IsContainer(model) && IsContainer(value) &&
               (!model.IsObject() || value.Size() == 0 || value.IsObject() || IsTable(model));
    }
    return !model.IsNumber() || value.IsBool() || !std::isnan(value.AsNumber(std::nan("")));
}

Json Keep(const std::string& path, const Json& value, const Json& model)
{
    if (!IsLike(value, model))
    {
        constexpr size_t most = 100;
        Engine::Log::Warning(
            Engine::Concat("the server's ", path, " is left out: ", value.Write().substr(0, most)));
        return nullptr;
    }
    if (!value.IsObject() || !model.IsObject())
    {
        return value;
    }
    for (const auto& [name, part] : model.Members())
    {
        if (value.Has(name) && !value[name].IsNull() && Keep(path + "." + name, value[name], part).IsNull())
        {
            Json(value).Remove(name);
        }
    }
    return value;
}

} // namespace

void AccountShape::Load()
{
    const auto delivered = Engine::Resources::Load<Engine::TextAsset>("server/enterGame");
    model = delivered ? Json::Parse(delivered->GetText()).value_or(nullptr) : nullptr;
}

Json AccountShape::Fit(const std::string& name, const Json& sent) const
{
    return Keep(name, sent, model[name]);
}

} // namespace Client
