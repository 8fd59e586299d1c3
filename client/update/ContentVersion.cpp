#include "client/update/ContentVersion.h"
#include "client/config/ClientBuildingConfigs.h"
#include "engine/core/Text.h"
#include "engine/device/Application.h"

namespace Client
{

std::string ContentVersion::OfProgram()
{
    return Engine::Concat(Engine::Application::version, ".", ClientBuildingConfigs::BuildVersion);
}

std::string ContentVersion::Full()
{
    return Engine::Concat(OfProgram(), ".", Resources);
}

} // namespace Client
