#include "client/base/KeyStore.h"
#include "engine/device/Application.h"
#include "engine/widgets/TextInput.h"

namespace Client
{

namespace
{

KeyStore GetStore()
{
    return KeyStore(Engine::Application::persistentFolder / "inputs.json");
}

/// What text fields remember from one start to the next.
const bool isKept = []
{
    Engine::TextInput::load = [](const std::string& name) { return GetStore().Read(name).ToText(); };
    Engine::TextInput::save = [](const std::string& name, const std::string& value)
    { (void)GetStore().Write(name, value); };
    return true;
}();

} // namespace

} // namespace Client
