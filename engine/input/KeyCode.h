#pragma once

namespace Engine
{

/// Keys by number: letters and signs have their ASCII code in lower case. Scripts and tables name them so.
enum class KeyCode : int
{
    None = 0,
    Backspace = 8,
    Tab = 9,
    Return = 13,
    Escape = 27, // also a phone's back key
    Space = 32,
    Alpha0 = 48,
    Alpha9 = 57,
    A = 97,
    C = 99,
    V = 118,
    X = 120,
    Z = 122,
    Delete = 127,
    Keypad0 = 256,
    Keypad9 = 265,
    KeypadPeriod = 266,
    KeypadDivide = 267,
    KeypadMultiply = 268,
    KeypadMinus = 269,
    KeypadPlus = 270,
    KeypadEnter = 271,
    UpArrow = 273,
    DownArrow = 274,
    RightArrow = 275,
    LeftArrow = 276,
    Insert = 277,
    Home = 278,
    End = 279,
    PageUp = 280,
    PageDown = 281,
    F1 = 282,
    F12 = 293,
    RightShift = 303,
    LeftShift = 304,
    RightControl = 305,
    LeftControl = 306,
    RightAlt = 307,
    LeftAlt = 308
};

} // namespace Engine
