#pragma once

#include "engine/scene/Component.h"

namespace Client
{

/// Four hidden buttons: whoever enters the code of the settings ("accessCode", digits from 1 to 3) sees the
/// device's identifier. Without a code in the settings nobody does.
class UUIDShowing : public Engine::Component
{
public:
    void OnClickButton1();
    void OnClickButton2() { entered += "2"; }
    void OnClickButton3() { entered += "3"; }
    void OnClickButton4() { entered.clear(); }
    void ShowUUID();

private:
    std::string entered;
};

} // namespace Client
