#pragma once

#include "engine/scene/Call.h"
#include "engine/scene/Component.h"
#include "engine/widgets/PointerTarget.h"

namespace Engine
{

class Label;

/// A line of text that the player writes.
class TextInput : public Component, public PointerTarget
{
public:
    enum class InputType
    {
        Standard,
        Password
    };

    Link<Label> label; // none: that of its own node
    std::string hint;  // shown while it is empty
    Color hintColor{0.55f, 0.6f, 0.7f, 1};
    InputType inputType = InputType::Standard;
    int characterLimit = 0; // 0: none
    /// The value is kept under this name when the player is done with it, and is there again at the next
    /// start. Whoever keeps such values sets the two functions.
    std::string savedAs;
    static inline std::function<std::string(const std::string& name)> load;
    static inline std::function<void(const std::string& name, const std::string& value)> save;

    const std::string& GetValue() const { return value; }
    void SetValue(std::string newValue);
    void SaveValue() const;
    bool IsSelected() const { return isSelected; }
    void SetSelected(bool selected);
    Label* GetLabel() const;

    Calls onChange;
    Calls onSubmit;
    /// May change what is about to be added, or refuse it with an empty text.
    Delegate<std::string(std::string)> validate;

    void OnSelect(bool selected) override;
    void OnText(const std::string& text) override;
    void OnComposition(const std::string& text) override;
    void OnKey(KeyCode key) override;
    void OnDoubleClick() override;
    void OnPress(bool isPressed) override;
    void OnDrag(Vector2 delta) override;

private:
    void OnCreated() override;
    void OnStarted() override;
    void OnFrame() override;
    void OnDisabled() override;
    void OnApplicationFocus(bool isFocused) override;

    void Change(std::string newValue, size_t newCursor);
    void EndComposition();
    std::string GetWritten() const;
    void PointCursor();
    bool EditByKey(KeyCode key);
    void MoveCursor(KeyCode key);
    bool HasSelection() const { return mark != cursor; }
    void EraseSelection();
    std::string GetSelection() const;
    void Show();
    void ShowText(Label& shown);
    void ShowCaret(Label& shown);
    void ShowSelection(const Label& shown, float from, float to);
    size_t StepBack(size_t place) const;

    std::string value;
    std::string composition; // shown at the cursor, not yet part of the value
    size_t cursor = 0;       // in bytes
    size_t mark = 0;         // what is between the two is selected
    size_t firstShown = 0;   // of what is written, composition and all
    Color textColor;
    int room = 0; // the label's width at the start
    Link<Node> caret;
    Link<Node> light; // behind what is selected
    float blink = 0;
    bool isSelected = false;
    bool isReady = false;
};

} // namespace Engine
