#pragma once

#include "tools/tables/ContentTables.h"

namespace Engine
{
class Component;
}

namespace Tools
{

/// The lines of plots, and the plots that enemies begin.
class PlotCheck
{
public:
    explicit PlotCheck(const Engine::Json& texts) : texts(texts) {}

    /// What templates and scenes are made of, one after the other.
    void Look(const Engine::Component& component, const std::string& place);
    /// Once all was looked at.
    void CheckEnemies(const TableRows& tables) const;

private:
    const Engine::Json& texts;
    std::set<std::string> plots;
};

} // namespace Tools
