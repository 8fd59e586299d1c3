#pragma once

#include "engine/scene/Component.h"

namespace Engine
{
class Atlas;
class Label;
} // namespace Engine

namespace Client
{

/// A picture within a text.
struct EmotionData
{
    // Of its code, in the text as it was when the code was found: bytes.
    int start_index = 0;
    int end_index = 0;
    std::string sprite_name;
    float sprite_width = 0; // the scripts'
    int line_index = 0;
    Engine::Vector3 pos{0};
    Engine::Link<Engine::Node> go;
};

/// Beside a label whose pivot is its upper left: shows pictures of an atlas for codes in its text, as
/// "%psmile$". The text makes room for them: blanks within a line, empty lines above a high one.
class UIEmotionLabel : public Engine::Component
{
public:
    Engine::Held<Engine::Atlas> atlas;

    /// Gives back the text that the label now has.
    std::string ShowEmotionLabel(bool show);
    void ShowPictureAll();
    void ShowPictureAtIndex(int index);

    std::vector<std::shared_ptr<EmotionData>> m_spriteList;

private:
    class Layout;

    /// Puts the picture of the last code into the head, which ends with it, and gives back the new head.
    std::string Place(std::string head, EmotionData& data);
    /// Empty lines above the line of `place`, as many as the picture needs. Gives back their number.
    int AddLines(std::string& head, size_t place, int linesAbove, bool isWrapped);
    void LineUp();

    Engine::Label& GetLabel() const;

    int lastScale = 1;    // lines that the picture line has above it already, and itself
    size_t lastIndex = 0; // of the picture before
};

} // namespace Client
