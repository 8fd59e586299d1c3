#include "client/records/StaticConfigManager.h"

#include "client/records/HeroRecords.h"
#include "client/records/RecordType.h"
#include "engine/core/Json.h"
#include "tests/support/Tables.h"

#include <gmock/gmock.h>

namespace
{

using namespace Client;

struct WrongItem : Record
{
    static constexpr auto Table = "suit_base";
    FIELD(int, ItemID, "id");
    FIELD(FloatRows, FourPieceAttr, "fourPieceAttr");
    FIELD(int, SixPieceAttr, "pieceAttr5");
};

} // namespace

TEST(StaticConfigManager, EveryRecordNamesColumnsThatItsTableHas)
{
    StaticConfigManager::GetInstance();
}

TEST(StaticConfigManager, AWrongColumnIsNamedWithItsRecord)
{
    EXPECT_THAT(RecordType::Of<WrongItem>("WrongItem").Check().errors,
                testing::ElementsAre("WrongItem: suit_base has no column fourPieceAttr",
                                     "WrongItem: suit_base.pieceAttr5 holds another kind of value"));
}
