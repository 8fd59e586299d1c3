/*
 * Gives content and scripts the platform, version and persistent folder by name.
 */
#include "engine/device/Application.h"
#include "engine/core/Describe.h"

DESCRIBE(Engine::Application)
{
    Enum<Self::Platform>("Platform", {{"MacEditor", Self::Platform::MacEditor},
                                      {"Mac", Self::Platform::Mac},
                                      {"Windows", Self::Platform::Windows},
                                      {"WindowsEditor", Self::Platform::WindowsEditor},
                                      {"IPhone", Self::Platform::IPhone},
                                      {"Android", Self::Platform::Android},
                                      {"Browser", Self::Platform::Browser}});
    // The plus turns the lambda into a plain function pointer. The variable is read at each
    // request, so a value set after this registration is seen.
    StaticProperty(
        "platform", +[] { return Self::platform; });
    StaticProperty(
        "version", +[] { return Self::version; });
    // Handed out as text, not as a path object.
    StaticProperty(
        "persistentFolder", +[] { return Self::persistentFolder.string(); });
}
