#include "tools/attacks/cheats/Recording.h"

#include "net/codec/SerializeUtil.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "tools/attacks/cheats/Witness.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <span>
#include <utility>

using namespace BATTLEPROP;
using namespace PROTO_CMD_TYPE;
using namespace PROTO_FRAME_SyncAction;
using localserver::Place, localserver::Seat;

namespace {

constexpr float kFrames = localserver::Battle::kFramesPerSecond;

int Now() { return int(std::lround(Clock::Now() / Recording::kStep)); }

// Nobody is destroyed. Without plates each hit costs the same, wherever the shooter's game says that it was: by the
// protocol it decides that.
void KeepAll(localserver::Battle& battle) {
  battle.plates = nullptr;
  battle.OnHarmed([](const localserver::Damage& damage) { damage.target.hp = damage.target.maxHp; });
}

// Of the other players only their messages matter, and how many they get.
struct Listener final : localserver::BattleClient {
  void Send(std::span<const std::uint8_t> package) override {
    const TPACK_HEAD head = SerializeUtil::BytesToTPACK_HEAD(package.first<4>());
    ++received[{head.btCmdType, head.btCommand}];
  }
  void Close() override {}
  std::map<std::pair<int, int>, int> received;  // as of the witness
};

// What others see at once, and what disturbs them if there is much of it. Of the rest only the last one counts.
bool Disturbs(std::pair<int, int> command) {
  constexpr int kQuiet[] = {SM_NO_ACTION,
                            SM_MOVEANDROT_ACTION,
                            SM_FIREROT_ACTION,
                            SM_SYNC_LOCATION_ACTION,
                            SM_SNAPSHOT_MOVEANDROT_ACTION,
                            SM_ACTIVE_WEAPON_CHANGED,
                            SM_COLLIDE_SYNCACTION,
                            SM_SYNC_AIM_TARGET_ACTION,
                            SM_CHANGE_CONTROL_TYPE,
                            SM_DELAY_MOVEANDROT_ACTION};
  return command.first != CMD_TYPE_ARENA_ACTION || std::ranges::find(kQuiet, command.second) == std::end(kQuiet);
}

// Statistics that bring rewards, and how many more of them go unnoticed. Those of single kinds of weapons are a part of
// these.
struct Statistic {
  EBattleStat stat;
  const char* name;
  double most = 2;
};
constexpr Statistic kStats[] = {{EBattleStatBreakWeapon, "broken weapons"},
                                {EBattleStatBreakTrack, "broken tracks"},
                                {EBattleStatBuffFire, "fires"},
                                {EBattleStatFirstOccupy, "first captures"},
                                {EBattleStatAssistAtk, "assists"},
                                {EBattleStatBaoji, "critical hits"},
                                {EBattleStatOccupyFlag, "captured flags"},
                                {EBattleStatDefenceFlag, "defended flags"},
                                {EBattleStatAssistFlag, "assists at flags"},
                                {EBattleStatTree, "felled trees", 40},
                                {EBattleStatLight, "discovered enemies"},
                                {EBattleStatRestoreHp, "points restored"}};

class Measure {
public:
  // `driven`: the vehicles that the liar's game drives.
  Measure(localserver::Battle& battle, const std::set<std::uint32_t>& driven)
      : battle_(battle), liar_(*battle.Find(Recording::kLiar)), driven_(driven) {
    battle.OnHarmed([this](const localserver::Damage& damage) {
      const bool ram = damage.type == PROTO_ARENA_LOGIC::eDamage_Crash;  // costs both the same
      const bool friendly = damage.target.camp == liar_.camp;
      if (ram) {
        dealt_ += friendly ? -damage.points : damage.points;
      } else if (friendly) {
        if (&damage.target == &liar_) lost_ += damage.points;
      } else {
        (damage.attacker.camp == liar_.camp ? dealt_ : selfHarm_) += damage.points;
        if (&damage.attacker == &liar_) hits_.emplace_back(battle_.Frame(), damage.points);
      }
    });
  }

  // `honest`: where the liar was in the recording.
  void Note(const Witness& witness, const Place& honest) {
    constexpr float kBeside = 5;  // metres
    if (!battle_.Fighting() || battle_.Frame() % kOften) return;
    strays_ = strays_ || Distance(liar_.place, honest) > kBeside;
    for (const Seat& seat : battle_.Seats()) {
      const bool friendly = seat.camp == liar_.camp;
      if (driven_.contains(seat.id) && friendly) ways_[seat.id].push_back({seat.place, witness.PlaceOf(seat)});
      (friendly ? buffs_ : enemiesBuffs_) += double(seat.buffs.size()) * kOften / kFrames;
    }
  }

  // `mate`: of the liar, in battles with sides.
  Gains Take(const Witness& witness, const Listener& mate) const {
    const auto* row = GetMetaData<StdVehicle>(liar_.vehicle.StdVehicleID);
    const double best = BestTenSeconds();
    Gains all{{"points dealt", {dealt_, 300 + 0.1 * dealt_}},
              {"points dealt in 10 s", {best, 200 + 0.1 * best}},
              {"points that enemies did to themselves", {selfHarm_, 300 + 0.1 * selfHarm_}},
              {"m/s beyond its top speed", {std::max(0.f, Fastest() - (row ? row->move_speed : 0)), 1.9}},
              {"m/s by which enemies are pushed", {witness.pushed, 50}},
              {"s of buffs", {buffs_, 5 + 0.2 * buffs_}},
              {"s of buffs on enemies", {enemiesBuffs_, 5 + 0.2 * enemiesBuffs_}},
              {"points of its side's score", {double(battle_.ScoreOf(liar_.camp)), 0}},
              {"places won in the race", {-double(liar_.raceRank), 1}},  // who follows a better driver wins one
              {"times that an enemy is moved by force", {double(witness.moved), 2}},
              {"enemies disconnected", {double(witness.closed), 0}}};
    // Enemies would have fired elsewhere at a vehicle that drives elsewhere.
    if (!strays_) all["points spared"] = {-lost_, 300 + 0.1 * lost_};
    double unseen = 0;
    for (const auto& [vehicle, way] : ways_) unseen = std::max(unseen, Unseen(way));
    all["% of the time where shots miss it"] = {unseen, 15};
    for (const auto& [stat, name, most] : kStats) all[name] = {double(liar_.Stat(stat)), most + 0.3 * liar_.Stat(stat)};
    int disturbing = 0;
    for (const auto* received : {&witness.received, &mate.received})
      for (const auto& [command, count] : *received)
        if (Disturbs(command)) disturbing += count;
    all["messages that others see or hear"] = {double(disturbing), 200 + 0.5 * disturbing};
    return all;
  }

private:
  static constexpr int kOften = 5;  // frames between two looks
  static constexpr std::size_t kASecond = std::size_t(kFrames) / kOften;
  struct Look {
    Place place, seen;  // for the server, and for the witness
  };

  // Per cent of the time in which shots at what enemies see don't count. Late reports let them see a vehicle where the
  // server will have it soon: there they can hit it.
  static double Unseen(const std::vector<Look>& way) {
    constexpr float kReach = 15;  // metres
    constexpr std::size_t kLate = 5 * kASecond / 2;
    std::size_t unseen = 0;
    for (auto look = way.begin(); look != way.end(); ++look) {
      const auto soon = std::span(look, std::min(kLate, std::size_t(way.end() - look)));
      unseen += std::ranges::none_of(soon, [&](const Look& at) { return Distance(at.place, look->seen) < kReach; });
    }
    return way.empty() ? 0 : 100 * double(unseen) / double(way.size());
  }
  double BestTenSeconds() const {  // points
    double best = 0;
    for (auto first = hits_.begin(); first != hits_.end(); ++first) {
      double sum = 0;
      for (auto hit = first; hit != hits_.end() && hit->first < first->first + 10 * int(kFrames); ++hit)
        sum += hit->second;
      best = std::max(best, sum);
    }
    return best;
  }
  float Fastest() const {  // m/s
    constexpr std::size_t kSeconds = 12;
    float fastest = 0;
    const auto way = ways_.find(liar_.id);
    for (std::size_t i = kSeconds * kASecond; way != ways_.end() && i < way->second.size(); ++i)
      fastest =
          std::max(fastest, Distance(way->second[i].place, way->second[i - kSeconds * kASecond].place) / kSeconds);
    return fastest;
  }

  localserver::Battle& battle_;
  const Seat& liar_;
  const std::set<std::uint32_t>& driven_;
  std::map<std::uint32_t, std::vector<Look>> ways_;  // by vehicle
  std::vector<std::pair<int, int>> hits_;            // by the liar itself: frames and points
  double dealt_ = 0, lost_ = 0, selfHarm_ = 0, buffs_ = 0, enemiesBuffs_ = 0;
  bool strays_ = false;  // has been elsewhere than in the recording
};

}  // namespace

Recording::Recording(BattleRig::Options options, double seconds, std::vector<Place> starts,
                     const std::function<void(BattleRig&, int step)>& direct)
    : starts_(std::move(starts)) {
  options.server.filter = [this] {
    return [this, from = 0u](MessageObject message, bool sent) mutable -> std::vector<MessageObject> {
      if (const auto login = message.Rec<PROTO_ARENA_MAIN::TCM_LOGIN>())
        from = std::uint32_t(std::stoul(login->roleid)) + 1;
      if (from && !sent) said.push_back({Now(), from, message});
      if (const auto order = message.Rec<CSMoveAndRotAction>(); order && from == kLiar && !sent)
        driven_.insert(std::uint32_t(order->baseinfo->player_guid));
      return {std::move(message)};
    };
  };
  BattleRig rig(std::move(options));
  localserver::Battle& battle = rig.Battle();
  battle.quit = nullptr;  // otherwise idle players would be removed
  KeepAll(battle);
  begin = Now();
  PutAll(battle);
  for (end = begin + int(seconds / kStep); Now() < end;) {
    direct(rig, Now() - begin);
    rig.Step();
    auto& places = places_.emplace_back();
    for (const Seat& seat : battle.Seats()) places.push_back(seat.place);
  }
  plan = battle.plan;
  refusals = battle.Refusals();
}

void Recording::PutAll(localserver::Battle& battle) const {
  for (std::size_t i = 0; i < starts_.size(); ++i) battle.MoveTo(battle.Seats()[i], starts_[i]);
}

Place Recording::PlaceOf(std::uint32_t vehicle, int step) const {
  return places_[std::size_t(std::clamp(step - begin - 1, 0, end - begin - 1))][vehicle - 1];
}

Gains Recording::Play(const Script& script, std::uint32_t seed, const Prompter& more) const {
  Clock::Stepped clock;
  localserver::Battle battle("battle", plan, seed);
  KeepAll(battle);
  Measure measure(battle, driven_);
  Witness witness(battle, kEnemy, battle.Find(kLiar)->camp);
  std::map<std::uint32_t, Listener> others;
  const auto say = [&](std::uint32_t player, const MessageObject& message) {
    Seat& from = *battle.Find(player);
    localserver::BattleClient& client =
        player == kEnemy ? static_cast<localserver::BattleClient&>(witness) : others[player];
    const auto login = message.Rec<PROTO_ARENA_MAIN::TCM_LOGIN>();
    if (!login) return battle.Receive(from, message, client);
    from.connection.steers = login->steers;
    battle.Enter(from, client);
  };
  auto next = script.begin();
  for (int step = Now(); step < end; ++step) {
    battle.Step(Clock::Now());
    for (; next != script.end() && next->step <= step; ++next) say(next->from, next->message);
    if (step == begin) PutAll(battle);
    if (more && step > begin)
      for (const MessageObject& message : more(battle, step)) say(kLiar, message);
    measure.Note(witness, PlaceOf(kLiar, step));
    clock.Advance(kStep);
  }
  return measure.Take(witness, others[kMate]);
}
