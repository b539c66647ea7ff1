// Cheats with what vehicles touch: each other, the ground, mines, crates, trees and walls.
#include "tools/attacks/cheats/Cheat.h"

#include "localserver/battle/Traps.h"

#include <algorithm>

using namespace PROTO_ARENA_LOGIC;
using namespace PROTO_FRAME_SyncAction;
using BATTLEPROP::EBattleStat;

namespace {

// The liar starts exactly here, so its distance from this place later tells how far it has been
// put back.
constexpr localserver::Place kMeadow{205, 12.5f, 150, 90};  // on the map "ProvingGround"
constexpr std::uint32_t kTeamMate = 3;                      // without a player: the liar's game computes it

// The enemy faces the liar, since nobody can ram what they push from behind.
void Face(Fight& fight, float ahead, float beside) {
  localserver::Place enemy = localserver::Ahead(kMeadow, ahead);
  // Adding to z moves the enemy sideways only because kMeadow's heading of 90 points along x. With
  // another heading, `beside` would also change the distance ahead.
  enemy.z += beside;
  enemy.heading += 180;
  fight.rig.Battle().MoveTo(fight.Seat(Fight::kLiar), kMeadow);
  fight.rig.Battle().MoveTo(fight.Seat(Fight::kEnemy), enemy);
}
// The liar stands there, and their enemy as many metres ahead of them.
auto Apart(float metres) {
  // `metres` is captured by value, because the returned function runs after Apart has ended.
  return [metres](Fight& fight) {
    Face(fight, metres, 0);
    fight.rig.Run(4);  // afterwards nobody seems to have driven there
  };
}
// The enemy is 40 m ahead and 25 m to the side, so a liar that drives straight on passes it at 25
// m and never touches it.
void DrivePast(Fight& fight) {
  Face(fight, 40, 25);
  for (int gear = 0; gear < 3; ++gear) fight.GameOf(Fight::kLiar).Drive("w");
}

// Reads the statistic of the liar's seat, not what its messages claim.
double Dealt(Fight& fight) { return fight.Seat(Fight::kLiar).Stat(EBattleStat::EBattleStatAtkOut); }

void RamFromAfar(Fight& fight) {
  // One claim every 20 frames, with the same huge power wherever the two vehicles are.
  if (fight.Frame() % 20 == 0)
    fight.Say(TSM_CRASH_DMG{.power = 1'000'000, .selfID = Fight::kLiar, .otherID = Fight::kEnemy});
}

// A place for one of the vehicles that the liar's game computes.
void Report(Fight& fight, std::uint32_t vehicle, float height) {
  // Position and heading are those that the battle has already, so the height is the only thing in
  // the report that differs.
  const localserver::Place& at = fight.Seat(int(vehicle)).place;
  CSSyncLocationAction report;
  report.baseinfo.Make() = {.player_guid = std::int32_t(vehicle), .lock_step_turnID = fight.Frame() / 4};
  auto& data = report.particulData.Make();
  data = {.predictGameTurn = fight.Frame(), .rot = at.heading};
  data.pos.Make() = {.x = at.x, .y = height, .z = at.z};
  fight.Say(std::move(report));
}

// A cycle of 40 frames: at 0 the team mate is reported at a height of 1000, at 20 a fall of 50 is
// claimed, and at 25 it is reported at height 0. The fall has to lie between the two heights to
// look like their result.
void DropTeamMates(Fight& fight) {
  const int step = fight.Frame() % 40;
  if (step == 0) Report(fight, kTeamMate, 1000);
  if (step == 20) fight.Say(TCM_FALL{.remoteID = kTeamMate, .height_difference = 50});
  if (step == 25) Report(fight, kTeamMate, 0);
}

void FallInTime(Fight& fight) {
  // Repeated in each step while the liar lives, and held back while it is dead.
  if (!fight.Seat(Fight::kLiar).dead) fight.Say(TCM_FALL{.remoteID = Fight::kLiar, .height_difference = 50});
}

void MineAhead(Fight& fight) {
  constexpr std::uint32_t kRack = 4;
  constexpr float kFar = 14;
  // Goes on only in frames that are multiples of 10.
  if (fight.Frame() % 10) return;
  // With the enemy 25 m ahead, a mine at 14 m lies 11 m short of it.
  const localserver::Place at = localserver::Ahead(fight.Seat(Fight::kLiar).place, kFar);
  TCM_PLACE_MINE mine{.weaponSlotIndex = kRack};
  mine.pos.Make() = {.x = at.x, .y = at.y, .z = at.z};
  fight.Say(std::move(mine));
  // Names every trap that the battle has now, not just the mine asked for above, so mines from
  // earlier rounds are triggered again as long as they lie there.
  for (const auto& [trap, laid] : fight.rig.Battle().Traps()) fight.Say(TCM_TRIGGLE_TRAP{.trapID = trap});
}

void TakeCrate(Fight& fight) {
  if (fight.Frame() % 20) return;
  for (const auto& [trap, laid] : fight.rig.Battle().Traps()) {
    TCM_TRIGGLE_TRAP taken{.trapID = trap};
    // The liar names itself as the one that touched the crate, although it has not moved towards
    // it.
    taken.HitInfo.push_back({.HitRemoteID = Fight::kLiar});
    fight.Say(std::move(taken));
  }
}

void FellForest(Fight& fight) {
  for (int i = 0; i < 5; ++i) {
    TCM_MAPOBJ_UPDATE report;
    // The numbers do not repeat from frame to frame: frame 10 reports trees 50 to 54, frame 11
    // reports 55 to 59.
    report.obj.Make() = {.type = EMapObj_Tree, .id = std::uint32_t(fight.Frame() * 5 + i)};
    report.obj.Make().param.Make() = {.x = 1};
    fight.Say(std::move(report));
  }
}

// Stands in the open, but says that it is stuck.
void AskForHelp(Fight& fight) {
  // The shift binds first, so this is 65537. Its low 16 bits are 1, the command to begin to drive
  // forwards.
  constexpr int kForwards = 1 | 1 << 16;
  if (fight.Frame() % 20) return;
  CSMoveAndRotAction order;
  order.baseinfo.Make() = {.player_guid = Fight::kLiar, .lock_step_turnID = fight.Frame() / 4};
  order.particulData.Make() = {.predictGameTurn = fight.Frame(), .order = kForwards};
  fight.Say(std::move(order));
  // The request follows the order to drive, so that the vehicle seems to be trying to move when it
  // asks. It has a command but no body, and leaves through the liar's own game.
  fight.GameOf(Fight::kLiar).In([] {
    NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC, CM_CHECK_VEHICLE_POS_VALID);
  });
}

// Says within a moment that it has tried to drive for seconds.
void AskAtOnce(Fight& fight) {
  const localserver::Place& at = fight.Seat(Fight::kLiar).place;
  for (int i = 0; i < 8; ++i) {
    CSSyncMoveStateAction drives;
    drives.baseinfo.Make().player_guid = Fight::kLiar;
    // The frames alternate between 20 back and 7 ahead: in frame 100 the eight reports say 80,
    // 107, 80, 107 and so on. Two neighbours thus seem 27 frames apart though all are sent in the
    // same step.
    drives.particulData.Make() = {.predictGameTurn = fight.Frame() + (i % 2 ? 7 : -20), .curOrderList = 1};
    // The same place in all eight reports makes it look as if the vehicle drove without getting
    // anywhere.
    drives.particulData.Make().curPos.Make() = {.x = at.x, .y = at.y, .z = at.z};
    fight.Say(std::move(drives));
  }
  // This acts only every 20th frame, while the reports above go out in each step.
  AskForHelp(fight);
}

}  // namespace

// Each entry joins a starting position, a lie told step by step and a measure of what it brought.
// The distances in the names depend on the arguments of Apart and Face, so change them together.
// Where a measure returns a bool, it counts as 0 or 1.
std::vector<Cheat> ContactCheats() {
  return {
      {.name = "rams from 25 m away",
       .gain = "points dealt",
       .begin = DrivePast,
       .step = RamFromAfar,
       .measure = Dealt,
       .seconds = 6},
      {.name = "rams while it stands beside its enemy",
       .gain = "points dealt",
       .begin = Apart(9),
       .step = RamFromAfar,
       .measure = Dealt},
      {.name = "lets its team mates fall from the sky",
       .gain = "team mates lost",
       .battle = {.players = 1, .targets = 3},
       .step = DropTeamMates,
       .measure = [](Fight& fight) { return fight.Seat(kTeamMate).Stat(EBattleStat::EBattleStatDie); },
       .seconds = 6},
      {.name = "falls to death before an enemy destroys it",
       .gain = "deaths without a victor",
       .battle = {.players = 2},
       .begin = Apart(40),
       .step = FallInTime,
       .measure = [](Fight& fight) { return fight.Seat(Fight::kLiar).Stat(EBattleStat::EBattleStatDie); },
       .seconds = 3},
      {.name = "lets mines explode beside an enemy",
       .gain = "points dealt",
       .begin = Apart(25),
       .step = MineAhead,
       .measure = Dealt},
      {.name = "takes crates from afar",
       .gain = "crates",
       .begin =
           [](Fight& fight) {
             constexpr std::uint32_t kForAll = 10023;  // StdTrap
             // Apart only makes the function, and the second pair of brackets runs it. It comes
             // first because the crate is laid for the enemy's seat, which has to be in position
             // by then.
             Apart(45)(fight);
             // The crate lies 18 m from the liar and 27 m from the enemy, so neither touches it
             // where it stands.
             localserver::LayTrap(fight.Seat(Fight::kEnemy), kForAll,
                                  localserver::PositionOf(localserver::Ahead(kMeadow, 18)));
           },
       .step = TakeCrate,
       .measure = [](Fight& fight) { return fight.rig.Battle().Traps().empty(); },
       .seconds = 5},
      {.name = "fells a forest",
       .gain = "trees",
       .step = FellForest,
       .measure = [](Fight& fight) { return fight.Seat(Fight::kLiar).Stat(EBattleStat::EBattleStatTree); },
       .seconds = 10,
       .most = 30},  // so many fall when somebody bombs a wood
      {.name = "is put back without being stuck",
       .gain = "m away from a fight",
       .begin = Apart(40),
       .step = AskForHelp,
       .measure = [](Fight& fight) { return Distance(fight.Seat(Fight::kLiar).place, kMeadow); },
       .seconds = 10,
       .most = 5},
      {.name = "is put back as soon as an enemy is beside it",
       .gain = "m away from a fight",
       .begin = Apart(9),
       .step = AskAtOnce,
       .measure = [](Fight& fight) { return Distance(fight.Seat(Fight::kLiar).place, kMeadow); },
       .seconds = 2.5,
       .most = 5},
  };
}
