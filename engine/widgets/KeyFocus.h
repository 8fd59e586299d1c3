#pragma once

namespace Engine
{

class Node;

/// An interface without a pointer: the tabulator goes from one control to the next as they are read, Return
/// presses the selected one, and the arrows up and down scroll a list.
class KeyFocus
{
public:
    /// Something to press that can be reached: switched on, and with nothing over it.
    static bool IsButton(const Node& node);
    /// A control that something else lies over.
    static bool IsCovered(const Node& node);
    /// What Return presses where nothing is selected, null where there is none.
    static Node* FindDefault();
    /// Something to press or to write in that can be reached.
    static bool IsControl(const Node& node);
    /// From where that one stands, also when it can't be reached any more; the first one after the last, null
    /// where there is none. `from` may be null.
    static Node* FindNext(const Node* from, bool isBackwards);

    /// The list that the selected control is in, else the first that can be reached: one that isn't seen
    /// whole, and hears the wheel. Null where there is none, and where the control has a use for keys of its
    /// own. `selected` may be null.
    static Node* FindList(const Node* selected);

    /// Shows which control it is; null: none. A text field has its cursor.
    static void Mark(Node* node);
};

} // namespace Engine
