#pragma once

#include "engine/net/Url.h"

namespace GameOrvani
{

/// The forms that the publisher's servers take, each signed its own way: a digest of values in a fixed order,
/// without anything between them.
struct Signature
{
    using Fields = Engine::Url::Fields;

    /// Whether this version of a game runs against the test servers.
    static Fields SignCheckEnv(const std::string& gameCode, int version);
    /// What the layer asks for itself: promotion, menu, banner, languages.
    static Fields SignEndpoint(const Fields& own);
    /// Who the player is, for records of what he does.
    static Fields SignRecord();
};

} // namespace GameOrvani
