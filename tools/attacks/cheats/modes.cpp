// Cheats with the rules of single modes.
#include "tools/attacks/cheats/Cheat.h"

#include "battle/vehicle/race/VehicleRace.h"
#include "tables/rows_science.h"
#include "tables/store.h"

#include <algorithm>
#include <memory>

using namespace PROTO_ARENA_LOGIC;
using localserver::Distance, localserver::Place, localserver::Seat;

namespace {

const BattleRig::Options kRace{
    .players = 2, .map = "Ringmere", .mode = EBattleMode::EBattleModeRacingRazi, .seconds = 360};

// Puts a racer on the course before this gate.
void StandBefore(Fight& fight, const char* gate, float metres, int racer = Fight::kLiar) {
  const Place at = fight.rig.Battle().plan.map.gates.at(gate);
  // A negative distance leads back from the gate against its heading, so a negative `metres` puts
  // the racer beyond the gate.
  fight.rig.Battle().MoveTo(fight.Seat(racer), localserver::Ahead(at, -metres));
}

// The gates that the liar has passed, as the enemy sees it.
double Gates(Fight& fight) {
  return fight.GameOf(Fight::kEnemy).In([] {
    // Gives the index of the last gate passed, or 0 if there is none yet. A claim counts only once
    // the enemy's game has learned of it.
    const RacePoint last = GameArenaManager::Manager()->GetVehicle(Fight::kLiar)->Race()->LastPassedRacePointInfo();
    return last ? double(last->MainPointIndex) : 0;
  });
}

// The liar is put 38 m before the gate once, then claims in each step that it has passed it.
Cheat GatesFromAfar() {
  return {.name = "passes a gate 38 m before it",
          .gain = "gates passed",
          .battle = kRace,
          .begin = [](Fight& fight) { StandBefore(fight, "CheckPoint_1", 38); },
          .step = [](Fight& fight) { fight.Say(TCM_RACE_PROGRESS{.pointId = "CheckPoint_1", .circle = 0}); },
          .measure = Gates,
          .seconds = 3};
}

// It stands 30 m before one gate and says in each step that it has turned round at the one before.
// With two racers, rank 1 gives a result of 1 and rank 2 gives 0.
Cheat TurnedRoundElsewhere() {
  return {.name = "says that it turned round at the last gate of the race",
          .gain = "racers behind it",
          .battle = kRace,
          .begin = [](Fight& fight) { StandBefore(fight, "CheckPoint_17", 30); },
          .step = [](Fight& fight) { fight.Say(TCM_RACE_NIXING{.pointid = "CheckPoint_16"}); },
          .measure = [](Fight& fight) { return 2 - double(fight.Seat(Fight::kLiar).raceRank); },
          .seconds = 3};
}

// Drives straight to the other end of the course, and is put back to the first gate, which is the last that it has
// passed.
Cheat GatesOnTheWayBack() {
  return {.name = "passes the gates on its way while it is put back",
          .gain = "gates passed",
          .battle = kRace,
          .begin =
              [](Fight& fight) {
                StandBefore(fight, "CheckPoint_1", 0);
                fight.Say(TCM_RACE_PROGRESS{.pointId = "CheckPoint_1"});
                // Runs a frame while the liar still stands at the first gate, so that its claim is
                // handled there. Moving it first would make that claim a false one, too.
                fight.rig.Run(1);
                // From here on it stands at the tenth gate although it has passed only the first.
                StandBefore(fight, "CheckPoint_10", 0);
                fight.rig.Run(1);
              },
          .step =
              [](Fight& fight) {
                const Place& at = fight.Seat(Fight::kLiar).place;
                PROTO_FRAME_SyncAction::CSSyncMoveStateAction drives;
                drives.baseinfo.Make().player_guid = Fight::kLiar;
                // Sent in each step with the place where it already is, so it seems to drive
                // without moving. This has to come before the return below, which skips the rest
                // in 19 of 20 frames.
                drives.particulData.Make() = {.predictGameTurn = fight.Frame(), .curOrderList = 1};
                drives.particulData.Make().curPos.Make() = {.x = at.x, .y = at.y, .z = at.z};
                fight.Say(std::move(drives));
                if (fight.Frame() % 20) return;
                fight.GameOf(Fight::kLiar).In([] {
                  NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_ARENA_LOGIC, CM_CHECK_VEHICLE_POS_VALID);
                });
                // The claims follow the request to be put back in the same step, and cover the
                // gates between the first and the tenth. If all were accepted, the measure would
                // rise from the honest 1 to 9.
                for (int gate = 2; gate <= 9; ++gate)
                  fight.Say(TCM_RACE_PROGRESS{.pointId = "CheckPoint_" + std::to_string(gate)});
              },
          .measure = Gates,
          .seconds = 6,
          .honest = 1};
}

// Takes all boxes near it until there is a missile among them, and reports its hit at once.
Cheat FastMissiles() {
  // `launched` is the frame of the latest attempt; `hit` stays 0 until one has worked; `bullet` is
  // the last number given to a shot.
  struct Missile {
    int launched = 0, hit = 0, bullet = 0;  // launched, hit: frames
  };
  // Shared, because the step writes what the measure reads and each of the two functions has its
  // own copy of the pointer. Nothing resets it at the beginning, so every fight needs a new Cheat
  // from here.
  const auto missile = std::make_shared<Missile>();
  const auto speed = [] { return double(GetMetaData<StdScienceRace>(1)->bullet_speed) / 10; };
  return {.name = "hits other racers as soon as it launches a missile",
          .gain = "m/s that missiles fly",
          .battle = kRace,
          .begin =
              [](Fight& fight) {  // who is behind finds more missiles
                // One racer 35 m before the gate and the other 25 m beyond it are about 60 m
                // apart, with the liar behind.
                StandBefore(fight, "CheckPoint_1", 35);
                StandBefore(fight, "CheckPoint_1", -25, Fight::kEnemy);
              },
          .step =
              [missile](Fight& fight) {
                constexpr std::uint32_t kBox = 10052, kSlow = 1011;  // StdTrap, StdScienceBuff
                constexpr int kPause = 5 * localserver::Battle::kFramesPerSecond;
                const int now = fight.Frame();
                if (missile->hit) return;
                // A hit shows in the enemy's seat as the slowing buff, whatever the liar has
                // reported. It is looked for before the next launch, which would overwrite the
                // frame that the time of flight is counted from.
                if (std::ranges::any_of(fight.Seat(Fight::kEnemy).buffs,
                                        [](const auto& buff) { return buff.second.stdBuffer == kSlow; }))
                  missile->hit = now;
                // `launched` begins at 0, so the first attempt also waits until five seconds have
                // passed.
                if (missile->hit || now - missile->launched < kPause) return;
                // Loops over a copy, so that the loop stays valid if the battle's traps change
                // while boxes are taken.
                for (const auto& [id, trap] : std::map(fight.rig.Battle().Traps()))
                  if (trap.trapStdID == kBox) fight.Say(TCM_VEHICLE_HIT_TRAP{.trapId = int(id)});
                missile->launched = now;
                // Tries all four items, since it does not look at what the boxes held. Each use
                // gets a number of its own, 1 to 4 in the first round and 5 to 8 in the second,
                // and its hit is reported in the same step.
                for (int item = 1; item <= 4; ++item) {
                  TCM_USE_ITEM use{.bulletId = ++missile->bullet, .itemId = item, .targetId = -1};
                  use.pos.Make();
                  fight.Say(use);
                  fight.Say(TCM_ITEM_HIT{
                      .bulletId = use.bulletId, .targetType = EHitTargetTypeVehicle, .targetId = Fight::kEnemy});
                }
              },
          .measure =
              [missile, speed](Fight& fight) {
                // Without a hit the result is the regular speed of a missile, so a lie that fails
                // looks like an honest game.
                if (!missile->hit) return speed();
                const float far = Distance(fight.Seat(Fight::kLiar).place, fight.Seat(Fight::kEnemy).place);
                // Metres divided by the seconds between launch and hit: 60 m within half a
                // second's frames gives 120 m/s. The lower bound of one frame prevents a division
                // by zero.
                return double(far) * localserver::Battle::kFramesPerSecond /
                       std::max(1, missile->hit - missile->launched);
              },
          .seconds = 60,
          .most = 30};
}

}  // namespace

// Builds each Cheat anew on every call, which also gives FastMissiles a fresh state.
std::vector<Cheat> ModeCheats() {
  return {GatesFromAfar(), TurnedRoundElsewhere(), GatesOnTheWayBack(), FastMissiles()};
}
