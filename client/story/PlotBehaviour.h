#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Client
{

class PlotPartBehaviour;

/// A short scene that an author has put into a battle: parts that follow each other. Its object is a child of
/// the manager's, and the parts' objects are its own.
class PlotBehaviour : public Engine::Component
{
public:
    // For authors.
    bool EditFlag = false;
    bool ShowInInspector = true;
    std::string Name;
    std::string Description;

    /// The scene's own, whose moment comes once, however often somebody fights there.
    static constexpr const char* Root = "root";

    /// "root", a battle's number with "_start" or "_end", or a number that monsters name.
    std::string ID;
    std::vector<Engine::Ref<PlotPartBehaviour>> PlotPartList;
    bool Played = false;

    /// False when it has nothing to play.
    bool Begin();
    bool IsBegun() const { return isBegun; }
    void Stop();
    void OnPlotPartEnd();

private:
    bool IsAny(bool (PlotPartBehaviour::*isSo)() const) const;

    size_t endedParts = 0;
    bool isBegun = false;
};

} // namespace Client
