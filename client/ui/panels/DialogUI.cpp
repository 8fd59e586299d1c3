/*
 * Gives a dialogue's four sprites names under which they can be reached from outside; the class
 * adds no behaviour to the template panel, so what is shown when is decided elsewhere.
 */
#include "client/ui/panels/TemplatePanel.h"
#include "engine/core/Describe.h"
#include "engine/widgets/Sprite.h"

namespace Client
{

/// The frames of a dialogue; scripts fill and switch them.
class DialogUI : public TavGameUI::TemplatePanel
{
public:
    Engine::Link<Engine::Sprite> NarrationAndIcon;
    Engine::Link<Engine::Sprite> Narration;
    Engine::Link<Engine::Sprite> TalkPanel_Normal;
    Engine::Link<Engine::Sprite> TalkPanel_Thorn;
};

} // namespace Client

DESCRIBE(Client::DialogUI, TavGameUI::TemplatePanel)
{
    Field("NarrationAndIcon", &Self::NarrationAndIcon);
    Field("Narration", &Self::Narration);
    Field("TalkPanel_Normal", &Self::TalkPanel_Normal);
    Field("TalkPanel_Thorn", &Self::TalkPanel_Thorn);
}
