#pragma once

#include "client/records/BuffEnums.h"

namespace TavGamePlay
{

/// What the numbers behind a kind of effect row are, in words for authors (RowNumbers.inc); empty for an
/// unknown kind.
std::string_view FindRowNumbers(Client::BuffEffectType type);

} // namespace TavGamePlay
