#include "client/publisher/sdk/InfoRequest.h"
#include "client/publisher/phone/OrvaniSDKPlugin.h"
#include "client/publisher/sdk/OrvaniSDK.h"
#include "client/publisher/sdk/SDKData.h"
#include "client/publisher/wire/GameOrvaniString.h"
#include "client/publisher/wire/Signature.h"
#include "engine/core/Text.h"
#include "engine/net/Http.h"

namespace GameOrvani
{

using Engine::Concat;
using Engine::Json;

InfoRequest::InfoRequest(const char* name, MRP endpoint, const Signature::Fields& own) : name(name)
{
    OrvaniSDK::log(Concat(name, " begin"));
    operation = Engine::Http::Send({.url = SDKData::Get().GetURL(endpoint),
                                    .method = "POST",
                                    .body = Engine::Url::WriteForm(Signature::SignEndpoint(own))});
}

std::optional<std::string> InfoRequest::Take() const
{
    const Engine::HttpReply& reply = operation->GetReply();
    if (reply.IsOk())
    {
        return reply.body;
    }
    OrvaniSDK::log(Concat(name, "failed,because networking met error,detail is", reply.Describe()));
    TellFailure();
    return std::nullopt;
}

Json InfoRequest::Decode(const std::string& text, bool hasObject) const
{
    std::string error = "it is no such record";
    const Json reply = Json::Parse(text, &error).value_or(nullptr);
    if (reply.IsObject() && (!hasObject || reply["message"].IsObject()))
    {
        return reply;
    }
    OrvaniSDK::log(Concat(name, " failed,exception=", error));
    OrvaniSDK::log(Concat(name, " failed,res.message=", reply["message"].ToText()));
    TellFailure();
    return nullptr;
}

void InfoRequest::NoteSuccess() const
{
    OrvaniSDK::log(Concat(name, " return json data success,return "));
}

void InfoRequest::TellFailure()
{
    OrvaniSDKPlugin::toast(GameOrvaniString::GetLang(GameOrvaniString::Connect_Fail));
}

} // namespace GameOrvani
