#pragma once

#include "engine/net/Url.h"
#include "engine/scene/Component.h"

namespace Engine
{
struct HttpReply;
}

namespace GameOrvani
{

/// Records of what players do, on their way to the servers that count them.
class OrvaniNetwork : public Engine::Component
{
public:
    using Fields = Engine::Url::Fields;
    using OrvaniNetworkHandler = std::function<void(bool bSuccess, const std::string& result)>;

    /// Null, with an error logged, while there is none.
    static OrvaniNetwork* Instance();

    /// With `a_bAddOrvaniHash` they also tell, signed, who the player is; a GET without parameters never
    /// does.
    void Get(const std::string& url, const Fields& a_params, bool a_bAddOrvaniHash,
             OrvaniNetworkHandler a_callback = {});
    void Post(const std::string& url, Fields body, bool a_bAddOrvaniHash,
              OrvaniNetworkHandler a_callback = {});

private:
    void OnCreated() override;
    static void Finish(const char* method, const std::string& url, const Engine::HttpReply& reply,
                       const OrvaniNetworkHandler& callback);

    static inline Engine::Ref<OrvaniNetwork> instance;
};

} // namespace GameOrvani
