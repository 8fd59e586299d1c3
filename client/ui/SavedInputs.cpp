#include "client/base/KeyStore.h"
#include "engine/device/Application.h"
#include "engine/io/Files.h"
#include "engine/widgets/TextInput.h"

namespace Client
{

namespace
{

std::filesystem::path GetFile()
{
    return Engine::Application::persistentFolder / "inputs.json";
}

/// What was typed is its owner's business.
void Protect()
{
    std::error_code ignored; // it may not be there yet
    using std::filesystem::perms;
    std::filesystem::permissions(GetFile(), perms::owner_read | perms::owner_write, ignored);
}

/// Earlier versions kept what was written on web pages, passwords too, for any site.
void DropPages()
{
    const std::string text = Engine::Files::Read(GetFile()).value_or("");
    const auto values = text.find("\"page_") != std::string::npos ? Engine::Json::Parse(text) : std::nullopt;
    if (!values || !values->IsObject())
    {
        return;
    }
    Engine::Json kept = Engine::Json::Object();
    for (const auto& [name, value] : values->Members())
    {
        if (!name.starts_with("page_"))
        {
            kept.Set(name, value);
        }
    }
    (void)Engine::Files::Write(GetFile(), kept.Write());
}

KeyStore GetStore()
{
    Protect();
    DropPages();
    return KeyStore(GetFile());
}

void Save(const std::string& name, const std::string& value)
{
    (void)GetStore().Write(name, value);
    Protect();
}

/// What text fields remember from one start to the next.
const bool isKept = []
{
    Engine::TextInput::load = [](const std::string& name) { return GetStore().Read(name).ToText(); };
    Engine::TextInput::save = &Save;
    return true;
}();

} // namespace

} // namespace Client
