#pragma once

#include "client/config/DescriptionFormatter.h"
#include "client/update/UpdatePanel.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ProgressBar.h"

namespace Client
{

/// What is happening, in the player's language.
template <class... Parts> void UpdatePanel::Describe(std::string_view key, const Parts&... parts)
{
    descriptionText->SetText(DescriptionFormatter::GetInstance().DescFormat(key, parts...));
}

} // namespace Client
