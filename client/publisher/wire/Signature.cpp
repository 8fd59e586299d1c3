#include "client/publisher/wire/Signature.h"
#include "client/publisher/sdk/SDKData.h"
#include "client/publisher/wire/Util.h"
#include "engine/core/Text.h"
#include "engine/io/Digest.h"

namespace GameOrvani
{

using Engine::Concat;
using Engine::Md5;

Signature::Fields Signature::SignCheckEnv(const std::string& gameCode, int version)
{
    const std::string time = Engine::ToText(Util::getTimeStampSeconds());
    return {{"gamecode", gameCode},
            {"platform", SDKData::userPlatform},
            {"time", time},
            {"version", Engine::ToText(version)},
            {"hash", Md5(Concat(gameCode, SDKData::userPlatform, time, version))}};
}

Signature::Fields Signature::SignEndpoint(const Fields& own)
{
    const SDKData& data = SDKData::Get();
    const std::string time = Engine::ToText(Util::getTimeStampSeconds());
    Fields fields{{"gamecode", data.GameCode},
                  {"ostype", SDKData::userOSType},
                  {"time", time},
                  {"version", SDKData::Version}};
    fields.insert(fields.end(), own.begin(), own.end());
    fields.emplace_back("hash", Md5(Concat(data.GameCode, SDKData::userOSType, time, data.Setting.MD5_KEY)));
    return fields;
}

Signature::Fields Signature::SignRecord()
{
    const SDKData& data = SDKData::Get();
    const std::string time = Engine::ToText(Util::getTimeStampSeconds());
    return {{"uid", data.UserId},
            {"gamecode", data.GameCode},
            {"ostype", SDKData::userOSType},
            {"time", time},
            {"version", SDKData::Version},
            {"hash", Md5(Concat(data.GameCode, data.UserId, SDKData::userOSType, time, SDKData::Version))}};
}

} // namespace GameOrvani
