#include "protocol/PROTO_CMD_TYPE.h"
#include "tests/localserver/battle/TestBattle.h"

using namespace PROTO_ARENA_LOGIC;
using namespace PROTO_CMD_TYPE;

// Felled trees count for a title and for tasks, so they need a rate limit.
TEST(MapRules, FelledTreesAreRateLimited) {
  TestBattle battle(2);
  battle.Begin();
  for (std::uint32_t tree = 1; tree <= 150; ++tree) {
    TCM_MAPOBJ_UPDATE fell;
    TMapObj& object = fell.obj.Make();
    object = {.type = EMapObj_Tree, .id = tree};
    object.param.Make();
    battle.Say(1, fell);
  }
  EXPECT_EQ(battle[2].Count(CMD_TYPE_ARENA_LOGIC, SM_MAPOBJ_UPDATE), 150);
  EXPECT_EQ(battle.Seat(1).stats[BATTLEPROP::EBattleStatTree], 12u);
}
