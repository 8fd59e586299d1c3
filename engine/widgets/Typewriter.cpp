/*
 * Reveals a label's text by raising its shown length a little each frame, and tells its listeners
 * when the end is reached. The character places are read once, when it is enabled or reset;
 * OnFrame then turns the time passed into an index into them, so a text that is set later needs
 * another ResetToBeginning.
 */
#include "engine/widgets/Typewriter.h"
#include "engine/core/Describe.h"
#include "engine/scene/Time.h"
#include "engine/widgets/Label.h"

namespace Engine
{

void Typewriter::OnEnabled()
{
    ResetToBeginning();
}

void Typewriter::ResetToBeginning()
{
    auto* label = Get<Label>();
    if (label == nullptr)
    {
        return;
    }
    places = label->GetCharacterPlaces().indices;
    shown = 0;
    isRevealing = !places.empty();
    label->SetShownLength(isRevealing ? std::optional<size_t>(0) : std::nullopt);
}

void Typewriter::Finish()
{
    if (auto* label = Get<Label>())
    {
        label->SetShownLength(std::nullopt);
    }
    // The flag falls before the listeners run: one that resets to a new text from there keeps it
    // running, and a second Finish tells nobody.
    if (std::exchange(isRevealing, false))
    {
        onFinished.Run("typewriter finished");
    }
}

void Typewriter::OnFrame()
{
    auto* label = Get<Label>();
    if (!isRevealing || label == nullptr)
    {
        return;
    }
    shown += charactersPerSecond * Time::UnscaledDelta();
    const auto next = static_cast<size_t>(std::max(shown, 0.0f));
    // Three letters have four places: at 2.9 the index is 2 and two letters show, at 3.0 it is 3
    // and the text is finished.
    if (next + 1 >= places.size()) // the last place is the text's end
    {
        Finish();
        return;
    }
    label->SetShownLength(static_cast<size_t>(places[next]));
}

} // namespace Engine

DESCRIBE(Engine::Typewriter, Engine::Component)
{
    Field("charactersPerSecond", &Self::charactersPerSecond);
    Property("isRevealing", &Self::IsRevealing);
    Field("onFinished", &Self::onFinished);
    Method(
        "SetOnFinished", +[](Self& self, Engine::Delegate<void()> call) { self.onFinished.Set(call); });
    Method("ResetToBeginning", &Self::ResetToBeginning);
    Method("Finish", &Self::Finish);
}
