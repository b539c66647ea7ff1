#include "localserver/battle/VehicleOf.h"
#include "tables/store.h"
#include "tests/localserver/battle/TestBattle.h"

using namespace PROTO_ARENA_LOGIC;

namespace {

struct SkillBattle : TestBattle {
  SkillBattle() {
    if (!TableSet::Game()) TableSet::Publish(std::make_unique<TableSet>("build/data/tables"));
    Seat(1).vehicle = localserver::VehicleOf(110034);  // throws decoys
    Begin();
  }
  void Cast(float far = 0) {
    TCM_SKILL_CAST cast{.instID = Seat(1).vehicle.skills.front().instID};
    cast.pos.Make() = {.x = Seat(1).place.x, .y = Seat(1).place.y, .z = Seat(1).place.z};
    cast.targetPos.Make() = {.x = Seat(1).place.x + far, .y = Seat(1).place.y, .z = Seat(1).place.z};
    Say(1, cast);
  }
  bool SafeFromMissiles() {
    const auto& flags = Seat(1).vehicle.flags;
    const auto flag = std::ranges::find(flags, std::uint32_t(BATTLEPROP::eFlag_AntiDaoDan), &TFlag::flagID);
    return flag != flags.end() && flag->value;
  }
};

}  // namespace

TEST(SkillRules, AnAbilityCoolsDownAndIsCastNearby) {
  SkillBattle fight;
  fight.Cast(200);
  EXPECT_TRUE(fight.battle->Traps().empty());
  fight.Cast();
  fight.Cast();
  EXPECT_EQ(fight[2].Count(152, SM_SKILL_CAST), 1);
  EXPECT_EQ(fight[1].Last<TSM_SKILL_UPDATE>().remoteID, 1u);
  EXPECT_EQ(fight.battle->Traps().size(), 1u);
  EXPECT_TRUE(fight.SafeFromMissiles());
  fight.Live(11);
  EXPECT_TRUE(fight.battle->Traps().empty());
  EXPECT_FALSE(fight.SafeFromMissiles());
}
