#pragma once

#include "engine/scene/Component.h"

namespace Client
{

/// Brings the tables, texts and scripts that the program was delivered with into the data folder, where they
/// are missing, and starts with what is there: the part of the hot update that needs no server.
class LocalStart : public Engine::Component
{
public:
    static void InstallContent();
    static void LoadContent();

protected:
    void OnStarted() override;
};

} // namespace Client
