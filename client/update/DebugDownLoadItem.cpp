/*
 * Describes the row's links by name; DebugUpdatePanel fills the row and reads its toggle.
 */
#include "client/update/DebugDownLoadItem.h"
#include "engine/core/Describe.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Toggle.h"

DESCRIBE(Client::DebugDownLoadItem, Engine::Component)
{
    Field("Select", &Self::Select);
    Field("FoldName", &Self::FoldName);
    Field("Tips", &Self::Tips);
}
