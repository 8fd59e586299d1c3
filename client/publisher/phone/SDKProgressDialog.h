#pragma once

#include "engine/scene/Component.h"

namespace GameOrvani
{

/// The phone's own sign that something takes its time.
class SDKProgressDialog : public Engine::Component
{
public:
    /// `titleId` is the key of a text that the plug-in knows.
    void ShowProgressDialog(const std::string& titleId);
    void DismissProgressDialog();
};

} // namespace GameOrvani
