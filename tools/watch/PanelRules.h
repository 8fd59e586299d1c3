#pragma once

namespace Tools
{

/// What must hold of the panel in every frame of a fight: each living hero has his buttons, they show how his
/// skills are, and one that looks ready casts when it is tapped.
struct PanelRules
{
    static void Check();
    /// A fight begins.
    static void Forget();
    /// The player has asked for that skill.
    static void OnTap(int skillId);
};

} // namespace Tools
