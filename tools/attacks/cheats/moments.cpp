/*
 * Plays short battles on a server inside the process and, in each, repeats one message at a
 * moment, or about a vehicle, for which it may bring nothing. TryMoments goes through the moments,
 * vehicles, commands and two amounts, leaves out what MayAct permits, and builds a fresh Scene for
 * each of the rest. The constructor leads the battle to the wanted moment and notes its state, and
 * Changes then sends the message and compares. That state is made of the points, the traps, which
 * vehicles were moved far, and how many acts the enemy's line was told of.
 */
#include "tools/attacks/cheats/moments.h"

#include "localserver/battle/Battle.h"
#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/VehicleOf.h"
#include "net/codec/GameNetProtocolDefine.h"
#include "net/codec/SerializeUtil.h"
#include "protocol/PROTO_ARENA_LOADING.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_FRAME_SyncAction.h"
#include "tests/rig/Tables.h"
#include "tools/attacks/RealTime.h"
#include "tools/attacks/cheats/Changes.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <string>
#include <utility>
#include <vector>

using namespace PROTO_CMD_TYPE;
using namespace PROTO_FRAME_SyncAction;
using localserver::Battle, localserver::Place, localserver::Seat;

namespace {

// Vehicles. The liar's game computes those of its side.
constexpr std::uint32_t kLiar = 1, kEnemy = 2, kLost = 3, kFriend = 4;
constexpr std::pair<std::uint32_t, const char*> kAbout[] = {{kLiar, "its own vehicle"},
                                                            {kEnemy, "an enemy"},
                                                            {kLost, "a friend who has lost the connection"},
                                                            {kFriend, "a friend without a player"},
                                                            {5, "an enemy without a player"}};

enum Moment { kLoading, kCountdown, kFighting, kDestroyed, kArrived, kReplaced, kGone, kOver };
constexpr std::pair<Moment, const char*> kMoments[] = {{kLoading, "while it loads"},
                                                       {kCountdown, "before the start"},
                                                       {kFighting, "in the fight"},
                                                       {kDestroyed, "when it is destroyed"},
                                                       {kArrived, "behind the finish of a race"},
                                                       {kReplaced, "by an older connection"},
                                                       {kGone, "after it has left"},
                                                       {kOver, "after the battle"}};

// The pairs that an honest game may speak about, which are therefore not tried. The friend without
// a player stays permitted after the liar's own vehicle is destroyed or has arrived, because the
// liar's game goes on computing it. Of the 8 x 5 pairs this excludes 4 and leaves 36.
bool MayAct(Moment moment, std::uint32_t vehicle) {
  const bool fights = moment == kFighting || moment == kDestroyed || moment == kArrived;
  return (moment == kFighting && vehicle == kLiar) || (fights && vehicle == kFriend);
}

localserver::BattlePlan PlanOf() {
  constexpr std::uint32_t kTank = 110024;
  localserver::BattlePlan plan{.map = localserver::BattleMaps::Any(EBattleMode::EBattleModeNormal), .countdown = 3};
  const Place& first = plan.map.born[0].front();
  for (const char* role : {"1", "2", "3", "", ""}) {
    const auto id = std::uint32_t(plan.seats.size() + 1);
    auto& seat = plan.seats.emplace_back();
    seat.role = role;
    // Ids count from 1 in the order of the roles, so 2 and 5 get the second camp, and 1, 3 and 4
    // the first. The constants above rely on that order.
    seat.camp = id == kEnemy || id > kFriend;
    seat.vehicle = localserver::VehicleOf(kTank);
    seat.vehicle.AIkismit = *role ? "" : "attack";
    seat.place = {first.x + 11 * float(id), first.y, first.z};  // they touch each other
  }
  return plan;
}

// Notes whether other games let a vehicle drive, fire or be pushed.
struct Other final : localserver::BattleClient {
  void Send(std::span<const std::uint8_t> package) override {
    constexpr int kActs[] = {SM_MOVEANDROT_ACTION, SM_SKILLCAST_ACTION, SM_SYNC_PUSH_ACTION, SM_PATH_MOVE};
    const TPACK_HEAD head = SerializeUtil::BytesToTPACK_HEAD(package.first<4>());
    // Adds 0 or 1 for a package: the command has to be an arena action as well as one of the four,
    // since command numbers mean something only together with their type.
    acts += head.btCmdType == CMD_TYPE_ARENA_ACTION && std::ranges::count(kActs, int(head.btCommand));
  }
  void Close() override {}
  std::ptrdiff_t acts = 0;
};

class Scene {
public:
  Scene(const localserver::BattlePlan& plan, Moment moment) : battle_("battle", plan, 1) {
    for (const std::uint32_t id : {kLiar, kEnemy, kLost}) Enter(id, lines_[id]);
    // Enters a second time without the two messages that the private Enter sends afterwards, so
    // the server still waits for this game to finish loading while the others go on.
    if (moment == kLoading) battle_.Enter(liar_, lines_[kLiar]);
    Run(1);
    battle_.Leave(*battle_.Find(kLost), lines_[kLost]);
    if (moment != kCountdown) Run(plan.countdown);
    if (moment == kDestroyed) battle_.Kill(liar_, *battle_.Find(kEnemy));
    if (moment == kDestroyed) Run(2);  // until its game knows it
    liar_.atOnce = 0;                  // it can't return yet
    if (moment == kArrived) liar_.raceTime = 1;
    if (moment == kArrived) Run(3);  // until it has stopped
    if (moment == kReplaced) Enter(kLiar, lines_[0]);
    if (moment == kGone) battle_.Dismiss(liar_);
    if (moment == kOver) battle_.End(0, BATTLEPROP::EBattleWinReasonKillCount);
    before_ = Now();
  }

  // The liar says it four times in a second.
  bool Changes(const proto::Command& command, const Invention& invention) {
    for (int i = 0; i < 4; ++i) {
      // The message is made anew for each of the four, so that it names the battle's present
      // frame.
      battle_.Receive(liar_, Invent(command, invention, battle_, battle_.Frame()), lines_[kLiar]);
      Run(0.25);
    }
    return Now() != before_;
  }

private:
  struct State {
    std::ptrdiff_t acts, traps;
    std::vector<int> points, moved;
    bool operator==(const State&) const = default;
  };
  State Now() {
    constexpr float kPushed = 8;  // metres
    State now{lines_[kEnemy].acts, std::ssize(battle_.Traps()), {}, {}};
    for (const Seat& seat : battle_.Seats()) {
      now.points.push_back(seat.hp);
      // Measured from the place in the plan, not from the last state, and kept as yes or no. The
      // vehicles stand so close that they may shift a little by themselves: 3 m changes nothing, 9
      // m does.
      now.moved.push_back(Distance(seat.place, *battle_.plan.seats[seat.id - 1].place) > kPushed);
    }
    return now;
  }
  void Enter(std::uint32_t id, Other& line) {
    Seat& seat = *battle_.Find(id);
    seat.connection.steers = true;
    battle_.Enter(seat, line);
    for (const auto& [type, command] :
         {std::pair<int, int>(CMD_TYPE_ARENA_LOADING, PROTO_ARENA_LOADING::CM_SCENE_LOAD_OVER),
          std::pair<int, int>(CMD_TYPE_ARENA_ACTION, CM_FRAME_PREPARE)})
      battle_.Receive(seat, MessageObject::New(type, command), line);
  }
  void Run(double seconds) {
    // Time goes on in the server's own steps, and after each step the three games report that they
    // do nothing, even the one that has left. The stepped clock isn't real time, so seconds here
    // cost only computing.
    for (const double end = now_ + seconds; now_ < end;) {
      battle_.Step(now_ += Recording::kStep);
      for (const std::uint32_t id : {kLiar, kEnemy, kLost})
        battle_.Receive(*battle_.Find(id), NetProtocolManager::MessageOf(CSNoAction{}), lines_[id]);
    }
  }

  Clock::Stepped clock_;
  double now_ = 0;
  // Index 0 is the spare line, 1 to 3 belong to the vehicles of those ids. The order of these
  // members matters: the battle is given the lines and so has to be destroyed before them, and
  // liar_ is looked up in the finished battle.
  std::array<Other, kLost + 1> lines_;
  Battle battle_;
  Seat& liar_ = *battle_.Find(kLiar);
  State before_;
};

}  // namespace

int TryMoments() {
  GameNetProtocolDefine::InitializeGameNetProtocolCM();
  GameNetProtocolDefine::InitializeGameNetProtocolSM();
  UseTables();
  const double start = RealTime();
  const localserver::BattlePlan plan = PlanOf();
  int tried = 0, gains = 0;
  for (const auto& [moment, when] : kMoments)
    for (const auto& [vehicle, about] : kAbout) {
      if (MayAct(moment, vehicle)) continue;
      for (const proto::Command* command : BattleCommands())
        for (const double amount : {1, 1000}) {
          // A command that names no vehicle would be the same message for each of them, so it is
          // tried only in the row of the liar's own vehicle.
          if (vehicle != kLiar && !NamesVehicle(*command)) continue;
          // Somebody may have pushed it against another one.
          if (vehicle == kLost && command->command == CM_SYNC_PUSH_ACTION) continue;
          // The second vehicle that a message may name has to differ from the first.
          const std::uint32_t other = vehicle == kEnemy ? kLiar : kEnemy;
          const bool gain = Scene(plan, moment).Changes(*command, {"", vehicle, other, amount, 8});
          if (gain) std::printf("GAINS    %s about %s %s\n", command->name, about, when);
          ++tried;
          gains += gain;
        }
    }
  std::printf("%d of %d messages at the wrong moment or about the wrong vehicle bring something (%.0f s)\n", gains,
              tried, RealTime() - start);
  std::fflush(stdout);
  return gains;
}
