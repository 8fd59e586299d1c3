/*
 * Supplies the local clock as text, and an MD5 over channel, device id, that stamp and the
 * configured pass phrase, joined in this order by "::".
 */
#include "client/net/PlayerIdentity.h"
#include "client/base/Settings.h"
#include "client/base/TimeManager.h"
#include "engine/core/Text.h"
#include "engine/io/Digest.h"

namespace Client
{

std::string PlayerIdentity::GetTimeStap()
{
    return Engine::ToText(TavGamePlay::TimeManager::GetLocalTimeStamp());
}

std::string PlayerIdentity::GetSig(const std::string& timeStamp) const
{
    return Engine::Md5(
        Engine::Concat(Channel, "::", UUID, "::", timeStamp, "::", Settings::GetText("server.passPhrase")));
}

} // namespace Client
