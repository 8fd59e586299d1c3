#include "client/records/MapRecords.h"

#include "client/config/RegionTextLoader.h"

namespace Client
{

void MapTaskItem::Complete(RecordSource& source)
{
    if (!source.IsCheck())
    {
        // The one key without an underscore before the id.
        Desc = RegionTextLoader::GetInstance().GetDescripton(Engine::Concat("map_task_desc", ItemID));
    }
    constexpr int interruptSkills = 1;
    if (Type == interruptSkills)
    {
        for (const int skill : Value)
        {
            AddKey(InterruptSkill, skill, 1);
        }
    }
}

} // namespace Client
