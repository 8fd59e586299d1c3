#pragma once

#include "engine/core/AsyncOperation.h"
#include "engine/core/Event.h"

namespace Engine
{

class Json;

/// Scene changes. A scene is a text from content (see Template.h for its form).
class Scenes
{
public:
    /// Takes effect after the caller has returned, before the next frame's updates.
    static void Load(std::string_view name);
    /// Reads the scene off the main thread; it takes over once it is read and `allowActivation` is set. Until
    /// then its progress stops at 0.9; it never comes once nobody holds the operation who could do that. Null
    /// scenes (not found, broken) are logged and end the operation without a change.
    static std::shared_ptr<AsyncOperation> LoadAsync(std::string_view name);

    static const std::string& GetActiveName();

    /// After the new scene's objects were created and enabled, before any of them has started.
    static Event<const std::string&>& Loaded();

    /// Where scene texts come from: what reads the one of that name, null when there is none. It runs off the
    /// main thread, and by then the scene's bundle may be gone.
    using Reader = std::function<std::string()>;
    using Source = std::function<Reader(const std::string& name)>;
    static void SetSource(Source source);

private:
    friend class World;
    static void Reset();
    static void Apply(); // a load that is due takes over
};

} // namespace Engine
