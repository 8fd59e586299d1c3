#pragma once

#include "tools/tables/ContentTables.h"

namespace Engine
{
class Component;
}

namespace Tools
{

/// The lines of plots, and whether their moment ever comes.
class PlotCheck
{
public:
    explicit PlotCheck(const Engine::Json& texts) : texts(texts) {}

    /// What templates and scenes are made of, one after the other.
    void Look(const Engine::Component& component, const std::string& place);
    /// Once all was looked at.
    void CheckOccasions(const TableRows& tables) const;

private:
    struct Plot
    {
        std::string id;
        std::string place;
        bool isListed = false; // by the manager that it is a child of
        bool beginsByItself = false;
    };

    const Engine::Json& texts;
    std::vector<Plot> plots;
};

} // namespace Tools
