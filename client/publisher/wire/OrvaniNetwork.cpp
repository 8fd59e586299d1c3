#include "client/publisher/wire/OrvaniNetwork.h"
#include "client/publisher/wire/Signature.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/net/Http.h"

namespace GameOrvani
{

using Engine::Concat;
using Engine::Log;

void OrvaniNetwork::OnCreated()
{
    instance = instance ? instance : Engine::Ref(this);
}

OrvaniNetwork* OrvaniNetwork::Instance()
{
    if (!instance)
    {
        Log::Error("OrvaniNetwork is null !");
    }
    return instance.Get();
}

void OrvaniNetwork::Get(const std::string& url, const Fields& a_params, bool a_bAddOrvaniHash,
                        OrvaniNetworkHandler a_callback)
{
    std::string address = url + (a_params.empty() ? "" : "?");
    for (const auto& [key, value] : a_params)
    {
        address += Concat("&", key, "=", Engine::Url::EscapeData(value));
    }
    if (a_bAddOrvaniHash && !a_params.empty())
    {
        for (const auto& [key, value] : Signature::SignRecord())
        {
            address += Concat("&", key, "=", value);
        }
    }
    Engine::Http::Send({.url = address},
                       [url, a_callback = std::move(a_callback)](const Engine::HttpReply& reply)
                       { Finish("Get", url, reply, a_callback); });
}

void OrvaniNetwork::Post(const std::string& url, Fields body, bool a_bAddOrvaniHash,
                         OrvaniNetworkHandler a_callback)
{
    if (a_bAddOrvaniHash)
    {
        const Fields identity = Signature::SignRecord();
        body.insert(body.end(), identity.begin(), identity.end());
    }
    Engine::Http::Send({.url = url, .method = "POST", .body = Engine::Url::WriteForm(body)},
                       [url, a_callback = std::move(a_callback)](const Engine::HttpReply& reply)
                       { Finish("Post", url, reply, a_callback); });
}

void OrvaniNetwork::Finish(const char* method, const std::string& url, const Engine::HttpReply& reply,
                           const OrvaniNetworkHandler& callback)
{
    if (reply.IsOk())
    {
        Log::Info(Concat(method, " success: ", reply.body));
        const std::string_view status = reply.GetHeader("status");
        if (method == std::string_view("Get") && !status.empty())
        {
            Log::Info(Concat("STATUS: ", status));
        }
    }
    else
    {
        Log::Info(Concat(method, " failed url: ", url));
        Log::Info("because networking met error,detail is" + reply.Describe());
    }
    if (callback)
    {
        callback(reply.IsOk(), reply.IsOk() ? reply.body : reply.Describe());
    }
}

} // namespace GameOrvani

DESCRIBE(GameOrvani::OrvaniNetwork, Engine::Component) {}
