#pragma once

#include "engine/core/Value.h"

namespace Engine
{
class Node;
}

namespace Client
{

/// What scripts hear of their panels. Their errors are logged and end here: a broken panel must not take the
/// others along.
struct PanelScripts
{
    static void Show(const std::string& name, Engine::Node& panel, bool isNew,
                     const Engine::Value::List& parameters);
    static void ShowHeader(Engine::Node& header, bool isNew);
    static void Refresh(const std::string& name);
    static void Close(const std::string& name);
    static void CloseByDevice(const std::string& name);
    /// Of an open tip. False: the key is meant for what lies below. Nothing: the scripts have no answer.
    static std::optional<bool> AnswerBackKey(const std::string& name);
    static void Unload(const std::string& name);
    /// False: the scripts cannot move it away, and will not report back.
    static bool HideHeader();
    /// The hint that a player may ignore. Where the tutorial insists, or a battle runs, it stays.
    static void CloseWeakGuideHint();
};

} // namespace Client
