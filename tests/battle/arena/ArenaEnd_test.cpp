/*
 * Checks which of three effects, light, stars or smoke, ends a battle for the player's vehicle,
 * given the battle mode and the server's report. A test places the vehicles, starts the battle and
 * passes a report to the handler that the message tables list for it. The battle then runs on
 * briefly and the effects are looked up by name. The mode is shared state in ArenaMatch and is set
 * before the report arrives, because the same winner is shown differently in different modes.
 */
#include "battle/arena/SpecialBattle.h"
#include "core/stage/IStageEventProcessor.h"
#include "core/state/ArenaMatch.h"
#include "net/codec/NetProtocolManager.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "tests/battle/weapons/Shooting.h"

#include <gtest/gtest.h>

std::span<const StageMessage> ScoreBattleMessages();
std::span<const StageMessage> SpecialBattleMessages();

using namespace PROTO_ARENA_LOGIC;

namespace {

struct ArenaEnd : Shooting {
  template <class Record> static void Receive(Record record) {
    // Both tables are searched for the record's command type and number, and the first match ends
    // the search.
    for (const auto& table : {ScoreBattleMessages(), SpecialBattleMessages()})
      for (const StageMessage& row : table)
        if (row.CmdType == Record::kRecord.cmdType && row.Cmd == Record::kRecord.cmd)
          return row.Func(NetProtocolManager::MessageOf(std::move(record)));
    ADD_FAILURE() << "no handler for " << Record::kRecord.name;
  }
  // What the player's vehicle shows after this report.
  template <class Record> std::string Shown(EBattleMode mode, Record report) {
    ArenaMatch::Ins().BattleMode = mode;
    Receive(std::move(report));
    Run(0.5);
    // The names are joined, so an expected single name also shows that the other two effects are
    // absent.
    std::string shown;
    for (const char* effect : {"end_light", "end_stars", "end_smoke"})
      if (engine::Find(effect)) shown += effect;
    Run(4);  // it is over
    return shown;
  }
};

}  // namespace

TEST_F(ArenaEnd, ShowsWhetherThePlayerHasWon) {
  using enum EBattleMode;
  const auto own = Vehicle(1, {0, kGround, 0});
  Begin();
  own->ArenaCamp = 1;
  EXPECT_EQ(Shown(EBattleModeNormal, TSM_BATTLE_REPORT{.winnerCamp = 1}), "end_stars");
  EXPECT_EQ(Shown(EBattleModeNormal, TSM_BATTLE_REPORT{.winnerCamp = 0}), "end_smoke");
  EXPECT_EQ(Shown(EBattleModeNormal, TSM_BATTLE_REPORT{.winnerCamp = 2}), "end_light") << "a draw";
  // Here the report lists a camp 2, so 2 is a side and no draw, and the vehicle in camp 1 has
  // lost.
  EXPECT_EQ(Shown(EBattleModeNormal, TSM_BATTLE_REPORT{.winnerCamp = 2, .reports = {{.camp = 2}}}), "end_smoke")
      << "a server that counts the sides from 1";
  EXPECT_EQ(Shown(EBattleModeNormalScuffle, TSM_BATTLE_REPORT{.winnerCamp = 1}), "end_light") << "a melee has no sides";
  own->ArenaCamp = 0;
  EXPECT_EQ(Shown(EBattleModeClimbingTower, TSM_CLIMB_TOWER_REPORT{.success = true}), "end_stars");
  EXPECT_EQ(Shown(EBattleModeClimbingTower, TSM_CLIMB_TOWER_REPORT{.success = false}), "end_smoke");
  EXPECT_EQ(Shown(EBattleModeInfinite, TSM_ENDLESS_FIGHT_REPORT{}), "end_light");
  EXPECT_EQ(Shown(EBattleModePVEEscort, TSM_PVE_REPORT{.success = false}), "end_light");

  own->IsFreeView = true;  // a spectator who flies over the battle
  EXPECT_EQ(Shown(EBattleModeNormal, TSM_BATTLE_REPORT{.winnerCamp = 0}), "end_light");
  // The report has also ended the free flight.
  EXPECT_FALSE(own->IsFreeView);
}

// Only after a success does the camera turn to the target first.
TEST_F(ArenaEnd, OfALostMissionIsShownAtOnce) {
  constexpr int kBlockhouse = 110044;
  Vehicle(1, {0, kGround, 0});
  const auto base = Vehicle(2, {40, kGround, 0}, 0, kBlockhouse);
  Driving::Begin();
  SpecialBattle::Ins().target = base->GetVehicleID();
  base->OnDie(0, false, 0);
  EXPECT_EQ(Shown(EBattleMode::EBattleModePVEDefendAthena, TSM_PVE_REPORT{.success = false}), "end_light");
}
