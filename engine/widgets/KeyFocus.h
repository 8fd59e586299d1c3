#pragma once

namespace Engine
{

class Node;

/// An interface without a pointer: the tabulator goes from one control to the next as they are read, and
/// Return presses the selected one.
class KeyFocus
{
public:
    /// Something to press that can be reached: switched on, and with nothing over it.
    static bool IsButton(const Node& node);
    /// A control that something else lies over.
    static bool IsCovered(const Node& node);
    /// What Return presses where nothing is selected, null where there is none.
    static Node* FindDefault();
    /// The first one after the last, null where there is none. `from` may be null.
    static Node* FindNext(const Node* from, bool isBackwards);

    /// Shows which control it is; null: none. A text field has its cursor.
    static void Mark(Node* node);
};

} // namespace Engine
