#include "client/records/BonusRecords.h"

namespace Client
{

namespace
{

/// The column may hold a number or a text; a text has no place in the field, the id does.
int ReadType(const RecordSource& source)
{
    return source.GetStoredType("type") == BaseType::Int ? source.Read<int>("type") : source.GetId();
}

} // namespace

void ReviveBuffItem::Complete(RecordSource& source)
{
    Type = ReadType(source);
}

void CrusadeBuffItem::Complete(RecordSource& source)
{
    Type = ReadType(source);
}

} // namespace Client
