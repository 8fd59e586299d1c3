/*
 * Replaces the marked texts in place, so a label no longer holds its key once a text was found.
 */
#include "client/ui/panels/PanelTexts.h"
#include "client/config/DescriptionFormatter.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Label.h"

namespace Client
{

void Localize(const Engine::Node& panel)
{
    for (Engine::Label* label : panel.GetAllInChildren<Engine::Label>(true))
    {
        if (label->GetText().starts_with('#'))
        {
            // "#ui_button_ok" looks up "ui_button_ok", which also stands in if the text is empty.
            const std::string key = label->GetText().substr(1);
            const std::string text = DescriptionFormatter::GetInstance().DescFormat(key);
            label->SetText(text.empty() ? key : text);
        }
    }
}

} // namespace Client
