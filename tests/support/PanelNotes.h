#pragma once

#include "engine/core/Value.h"
#include "engine/scene/Node.h"

namespace Testing
{

/// The panel manager with notes in place of scripts: "show ShopPanel new [1]", "close ShopPanel", "hide
/// header". Make it when the world is there; the table "panel" is the test's.
class PanelNotes
{
public:
    PanelNotes();
    ~PanelNotes();
    PanelNotes(const PanelNotes&) = delete;

    /// As if it had been loaded before. One that is no script panel notes its parameters too.
    Engine::Node& AddScriptPanel(const std::string& name);
    Engine::Node& AddCodePanel(const std::string& name);
    std::vector<std::string> Take() { return std::exchange(notes, {}); }

    std::vector<std::string> notes;
    bool isHeaderSlow = false; // it reports back when the test does
    Engine::Node& screen;      // "kept" and "scene" are the containers
};

} // namespace Testing
