#pragma once

#include "client/assets/AssetUnloadMode.h"
#include "client/ui/panels/PanelName.h"
#include "engine/core/Convert.h"
#include "engine/scene/Component.h"

namespace TavGameUI
{

/// Base of the panels that are written here and not in scripts: the component on the top of such a panel's
/// template, which fills it from what it is shown with.
class TemplatePanel : public Engine::Component
{
public:
    using Values = Engine::Value::List;

    Client::PanelName PanelName{};

    /// Hangs it under the container of its mode, and has it fill itself.
    void Show(Client::AssetUnloadMode unloadMode, const Values& parameters);
    virtual void Close(bool closeAll);
    /// The back key: for a dialog while it is open, for the battle's panel while nothing lies over it. Who
    /// says nothing here stays.
    virtual void OnClosePanelByDevice() {}
    /// Switches the panel on. Whoever needs the panel on to fill it calls this first.
    virtual void OnShowCompleted(const Values& parameters);

protected:
    /// It comes by itself: what is pressed just then was meant for what it covers.
    void Guard();
    void EndGuard() { deafUntil = 0; }
    bool IsMeant() const;
    /// One that the panel can't do without: read them all before anything is shown. What is missing or of
    /// another kind throws an error that names it.
    template <class T> static T Need(const Values& parameters, size_t index, const char* what)
    {
        try
        {
            return Engine::FromValue<T>(index < parameters.size() ? parameters[index] : Engine::Value());
        }
        catch (const Engine::ConversionError& error)
        {
            FailParameter(index, what, error);
        }
    }

private:
    [[noreturn]] static void FailParameter(size_t index, const char* what, const std::exception& reason);

    Engine::Ref<Engine::Node> shown;
    double deafUntil = 0;
};

} // namespace TavGameUI
