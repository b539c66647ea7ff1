#pragma once

#include "core/event/MessageObject.h"
#include "localserver/battle/BattlePlan.h"
#include "localserver/battle/Movement.h"
#include "localserver/battle/PlayerConnection.h"
#include "localserver/battle/Punctuality.h"
#include "localserver/battle/VehiclePath.h"
#include "protocol/access.h"
#include "protocol/tables.h"

#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <random>
#include <set>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace PROTO_FRAME_SyncAction {
struct SSkillCastData;
}

namespace localserver {

class Battle;
class Trails;

// Throw it for a message that no honest client sends on any connection. The message is dropped and counted; after 50 of
// them the connection is closed, but the count decreases every few seconds.
struct Contradiction : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// Throw it instead for messages that are late, or whose sender couldn't know the current state: they are dropped and
// not counted. Use it in rules that read a clock, or a list that may just have changed.
struct TooLate {};

// A vehicle of the battle, with or without a player, or a spectator.
class Seat {
public:
  Seat(Battle& battle, std::uint32_t id, const SeatPlan& plan, const Place& born);

  Battle& battle;
  const std::uint32_t id;  // RemoteID of the vehicle, guid of the player

  // ---- the player

  std::string role;   // empty: none
  std::string earns;  // who gets the result: kept when they desert, or leave after they have finished
  std::uint32_t camp, team, grade;
  bool explain;  // whether the client explains the mode's rules
  PROTO_ARENA_LOADING::TArenaPlayer player;
  PlayerConnection connection{battle};
  bool Present() const { return connection.state == PlayerConnection::Playing; }  // their game takes part in the battle
  // A spectator without a vehicle, with the camp and team of the player they watch.
  bool Watches() const { return id >= kWatcher; }
  static constexpr std::uint32_t kWatcher = 1000;

  int orders = 0;                            // number of driving orders from the player's client
  int there = 0;                             // frames in which the player was present, or destroyed for good
  bool deserted = false;                     // has left a ranked battle that they could have continued
  int attentive = 0;                         // frame in which the player last looked around or talked
  std::uint32_t points = 0;                  // in a melee
  std::uint32_t raceTime = 0, raceRank = 0;  // as in BattleResult
  std::uint32_t bestTime;                    // as in SeatPlan
  std::map<BATTLEPROP::EBattleStat, std::uint32_t> stats;
  std::uint32_t Stat(BATTLEPROP::EBattleStat stat) const;  // 0 if it was never counted
  std::vector<std::vector<std::uint8_t>> sent;  // packages of their result, also if they have left before the end

  // ---- the vehicle

  // Its data for players who join: keep lasting state here. The battle itself updates position, hit points and death.
  VehicleInfo vehicle;
  std::set<std::uint32_t> driven;                 // StdVehicle: the current vehicle and all previous ones
  PROTO_ARENA_LOGIC::TCM_VEHICLE_SIZE_INFO size;  // measured by the player's client; 0 until then
  Place place;                                    // where the server has it, maybe behind its last report
  Movement movement{*this};                       // and how it drives on
  struct BuffOn {
    std::uint32_t stdBuffer, parameter;
    int until;                                       // frame
    std::uint32_t attacker = 0;                      // the attacker's seat; 0: none
    std::vector<std::pair<float, int>> strengths{};  // of those who gave it, each until its frame
  };
  std::map<std::uint32_t, BuffOn> buffs;  // by their ids
  std::map<std::uint32_t, int> ready;     // by instID of the ability: the frame from which it can be used again

  // ---- its hit points and respawns

  int hp = 0, maxHp = 0;
  bool dead = false;
  int diedAt = 0, relivesAt = 0, relivedAt = 0;  // frames
  PROTO_ARENA_LOGIC::TSM_DIE death;              // the last one, for a player who reconnects before the respawn
  bool killedItself = false;                     // the last time: by water, a fall or a collision with a wall
  bool returns = true;                           // respawns after its destruction, if the mode has respawns at all
  std::optional<std::uint32_t> lives;            // remaining respawns; empty: unlimited
  std::uint32_t atOnce = 1;                      // how often the player can skip the waiting time
  std::vector<StandbyVehicle> standby;           // replacements, which appear where the vehicle was destroyed

  // ---- who computes it: the player's game, or without a player that of somebody else

  const Seat* Game() const;  // whose client computes this vehicle; null: nobody's
  // The vehicle of this id, if this player's client computes it: their own, or one without a player that was assigned
  // to them. Otherwise refuses the message.
  Seat& Computes(std::int64_t remoteId);
  Seat& Drives(std::int64_t remoteId);  // the same without the player's own vehicle
  bool led = false;                     // the server has to lead it, since that game lets it stand
  bool FollowsPath() const { return !paths.empty(); }

private:
  friend class Battle;
  void Take(const VehicleInfo& vehicle);  // with all its hit points
  void HandTo(std::uint32_t other);
  // The seat whose client computes this vehicle without its player; of a spectator: the watched seat.
  std::uint32_t computer = 0;
  std::uint32_t before = 0;  // the previous `computer`, until the frame `handedAt`
  int handedAt = 0;
  std::deque<VehiclePath> paths;  // along which the server leads it: the current one, and the next

  // The last action of each lasting kind, such as the turret's target: players who join late get them again.
  std::map<int, std::function<void(Seat& newcomer)>> lasting;
  int controlType = 1;  // of the last CSChangeControlTypeAction; 1: automatic
  Place shown;          // the last place that the others have heard
  int toldAt = 0;       // frame in which they have last heard how it drives on
  int acted = 0;        // frame in which the player last came, left, or did something that games don't do by themselves
  struct Gun {
    float heading = 0;      // degrees
    bool assisted = false;  // the aim assist follows an enemy: it turns the gun without the player
  } gun;
  // The vehicle of a player who joins late: it replaces this one once they have loaded.
  std::optional<VehicleInfo> successor;
  struct Harm {
    std::uint32_t attacker;
    int points, frame;
  };
  std::vector<Harm> harms;  // recent damage by enemies
};

// The cause of a hit, for the display.
struct HitBy {
  std::uint32_t equipType = 0, weaponId = 0, shake = 0;
  // The side of the hull, for hits that can strike an armour plate.
  PROTO_ARENA_LOGIC::EHitArmor side = PROTO_ARENA_LOGIC::eHItArmor_Count;
};

// Damage of one vehicle to another or itself. Rules can change the points before they are subtracted.
struct Damage {
  Seat& target;
  Seat& attacker;
  int points;
  PROTO_ARENA_LOGIC::EDamageType type;
  HitBy with;
};

// Bonus of an ability for a vehicle's weapons of one type (EVehicleEquipmentType).
struct Supply {
  Seat& seat;
  std::uint32_t equipType;
  int rounds = 0;    // returned to the magazine
  float reload = 0;  // share of a whole reload that is skipped
  int power = 0;     // per cent that the next shot has more
};

// One battle: seats, clock, relay of the clients' actions, hit points, end. It uses no sockets, no database and no
// system clock: its caller passes in messages and the time, and gets packages.
//
// Each subject or mode has a file localserver/battle/…Rules.cpp with one function of the same name, which the build
// finds:
//
//   void FallRules(Battle& battle) {
//     battle.On([&battle](Seat& from, const TCM_FALL& fall) {
//       Seat& fallen = from.Computes(fall.remoteID);  // refuses other players' vehicles
//       battle.Hurt(fallen, fallen, FallDamage(fallen, fall.height_difference), eDamage_Fall);
//     });
//   }
//
// Time is counted in game frames of 50 ms since the start; seconds are 20 of them.
class Battle {
public:
  static constexpr int kFrameMs = 50, kFramesPerSecond = 1000 / kFrameMs, kFramesPerTurn = 4;

  Battle(std::string id, BattlePlan plan, std::uint32_t seed);
  ~Battle();
  Battle(const Battle&) = delete;
  Battle& operator=(const Battle&) = delete;

  const std::string id;
  const BattlePlan plan;
  const std::shared_ptr<Trails> trails;  // where the vehicles were lately (LateReports.h)

  // ---- registration, for rules

  // The handler of a client's message, which is chosen by its record. A message can have several handlers. They are
  // also called for destroyed players and before the countdown's end: check `CanAct`.
  template <class F> void On(F handler) { OnRecord(std::function(std::move(handler))); }
  // The same for a command of the battle logic without record: battle.On(CM_RELIVE, [&](Seat& from) { … }).
  void On(PROTO_ARENA_LOGIC::CLT_CMD command, std::function<void(Seat&)> handler);

  // The mode's rules for every screen; set it before the first player comes.
  PROTO_ARENA_LOGIC::TSM_BATTLE_RULE rule;
  bool relives = true;  // false: destroyed players become spectators
  int endsAt = 0;       // frame in which it ends, if that is before the plan's time is over; 0: it isn't
  int reliveSeconds = plan.reliveSeconds;
  // For battles against the computer: text of the loading screen. Set it before the first player enters, too.
  std::optional<PROTO_ARENA_LOADING::TRule> mission;
  // Where a vehicle respawns, or is moved when it is stuck. Default: its side's spawn points.
  std::function<Place(const Seat&)> home;
  // Returns the damage that armour plates absorb, after the rules have changed the points.
  std::function<int(const Damage&)> plates;
  // Whether a vehicle can fire this shot. If not, the others don't see it. `client`: the one that computes the vehicle.
  std::function<bool(const Seat& client, Seat& shooter, const PROTO_FRAME_SyncAction::SSkillCastData& shot)> fires;
  // Called when a verified shell has hit an object of the map.
  std::function<void(Seat& shooter, std::uint32_t trap)> shotTrap;
  // Sends the result to the players. Default: the usual report.
  std::function<void(const BattleResult&)> report;

  void EachFrame(std::function<void()> step) { eachFrame_.push_back(std::move(step)); }  // once the battle has begun
  void After(int frames, std::function<void()> work);
  void OnStart(std::function<void()> begin) { onStart_.push_back(std::move(begin)); }  // once all players have loaded
  // Sends additional state to players who join or return, after the vehicles.
  void OnJoin(std::function<void(Seat&)> send) { onJoin_.push_back(std::move(send)); }
  // The same for state with times: once the battle's clock runs for those who join or return later.
  void OnClock(std::function<void(Seat&)> send) { onClock_.push_back(std::move(send)); }
  // Before the hit points are subtracted.
  void OnHurt(std::function<void(Damage&)> change) { onHurt_.push_back(std::move(change)); }
  // With the points that were subtracted.
  void OnHarmed(std::function<void(const Damage&)> listener) { onHarmed_.push_back(std::move(listener)); }
  void OnDeath(std::function<void(Seat& dead, Seat& killer)> listener) { onDeath_.push_back(std::move(listener)); }
  void OnRelive(std::function<void(Seat&)> listener) { onRelive_.push_back(std::move(listener)); }
  void OnSupply(std::function<void(const Supply&)> load) { onSupply_.push_back(std::move(load)); }

  // ---- queries

  std::deque<Seat>& Seats() { return seats_; }
  Seat* Find(std::int64_t remoteId);    // null when there is none
  Seat& Need(std::int64_t remoteId);    // refuses the message if there is none
  int Frame() const { return frame_; }  // of the server; 0 before the start
  double Now() const { return now_; }   // seconds, of `Step`
  float FrameAt(double time) const;     // of this moment; none after the current one
  bool Running() const { return start_ >= 0 && !over_; }
  bool Fighting() const;  // running, and the countdown is over
  // Not before the start, after its destruction, or behind the finish of a race.
  bool CanAct(const Seat& seat) const { return Fighting() && !seat.dead && !seat.raceTime; }
  bool IsOut(const Seat& seat) const;    // destroyed for good
  bool IsStuck(const Seat& seat) const;  // off the map, or the player has tried to move for 3 s in vain
  int FramesLeft() const;
  std::uint32_t Random(std::uint32_t below);  // equal seeds give equal numbers; with 0, nobody can compute them
  [[noreturn]] static void Refuse(const std::string& why) { throw Contradiction(why); }
  // Whether a number that a game has reported can be true. The battle notes how near it came to the limit: honest games
  // get there seldom, and only on bad lines, as `bench_limits` shows.
  bool Within(std::string_view limit, double reported, double most);

  // ---- actions

  // Subtracts hit points, notifies all players, and destroys the vehicle at 0. Returns the points lost: 0 if it is
  // already destroyed.
  int Hurt(Seat& target, Seat& attacker, int points, PROTO_ARENA_LOGIC::EDamageType type, const HitBy& with = {});
  int Heal(Seat& target, Seat& attacker, int points);
  void Kill(Seat& target, Seat& by);
  // Shows all players the hit points of a vehicle's part. `slot`: a StdEquipSlot, or kWholeVehicle.
  static constexpr std::uint32_t kWholeVehicle = 4294967295;
  void SendHp(const Seat& target, std::uint32_t slot, int hp, const Seat& attacker, PROTO_ARENA_LOGIC::EDamageType type,
              const HitBy& with = {});
  // Respawns the vehicle now. Default place: `home`, or its side's spawn point that is furthest from enemies.
  void Relive(Seat& target, std::optional<Place> at = {});

  void Flag(Seat& of, std::uint32_t flag, bool value);  // a state that all players see: an EFlagType
  // New values of properties (VehicleProp), and of those that follow them.
  void Change(Seat& of, std::vector<PROTO_ARENA_LOGIC::TProp> props);
  // Returns the buff's id. The buff ends by itself.
  std::uint32_t Buff(Seat& on, std::uint32_t stdBuffer, int frames, std::uint32_t parameter = 0);
  void Extend(Seat& on, std::uint32_t buff, int frames);  // counts from now on
  void Unbuff(Seat& on, std::uint32_t buff);
  void Bring(const Supply& supply) {
    for (const auto& load : onSupply_) load(supply);
  }
  std::uint32_t Trap(Seat& owner, PROTO_ARENA_LOGIC::TTrap trap);  // its id, which the battle chooses
  void Untrap(std::uint32_t trap);
  const PROTO_ARENA_LOGIC::TTrap* FindTrap(std::uint32_t trap) const;
  const std::map<std::uint32_t, PROTO_ARENA_LOGIC::TTrap>& Traps() const { return traps_; }  // by their ids

  void Count(Seat& of, BATTLEPROP::EBattleStat stat, std::int64_t more = 1);
  void Score(std::uint32_t camp, std::uint32_t score);  // the new score
  std::uint32_t ScoreOf(std::uint32_t camp) const { return score_[camp % 2]; }

  // Sends a record to all players who are present. Set every required field, zeros too.
  template <class T> void ToAll(const T& record) { Spread(Pack(record), Loaded); }
  template <class T> void ToOthers(const Seat& than, const T& record) {
    Spread(Pack(record), Loaded, [&](const Seat& seat) { return &seat != &than; });
  }
  template <class T> void ToCamp(std::uint32_t camp, const T& record) {
    Spread(Pack(record), Loaded, [&](const Seat& seat) { return seat.camp == camp; });
  }
  // Sends a record to players who currently watch others: destroyed ones and spectators.
  template <class T> void ToWatchers(const T& record) {
    Spread(Pack(record), Loaded, [](const Seat& seat) { return seat.dead || seat.Watches(); });
  }
  template <class T> void To(Seat& seat, const T& record) { Send(seat, Pack(record)); }
  template <class Command> void To(Seat& seat, std::uint8_t type, Command command) {
    Send(seat, Pack(type, std::uint8_t(command)));
  }

  // Sends all clients an action (153/…) that they execute like another client's.
  template <class T> void Act(const T& action) { Act(T::kRecord.cmd, Pack(action)); }

  // Lets the vehicle of an absent player drive to a place, or stops it.
  void Drive(Seat& driven, const Place& goal);
  void Halt(Seat& driven);
  // Moves the vehicle on all clients, including its own player's.
  void MoveTo(Seat& target, const Place& place);
  void PutBack(Seat& stuck);  // to where it respawns, or to its side's nearest spawn point

  void End(std::uint32_t winner, BATTLEPROP::EBattleWinReason reason);  // BattleResult::kNobody: a draw

  // ---- for Battles.cpp

  void Step(double now);                               // seconds; does everything that is due
  void Enter(Seat& seat, BattleClient& client);        // the player has logged in; replaces an older connection
  void Leave(Seat& seat, const BattleClient& client);  // the player's connection has ended
  void Dismiss(Seat& seat);                            // the player won't return: a computer player continues
  // Adds a spectator without a vehicle.
  Seat& Watch(const std::string& role, const Seat& target, BattleClient& client);
  const Seat* Watched(const std::string& role);  // the player that this spectator has watched; null: no such spectator
  Seat* Replace(const SeatPlan& unit);  // gives a late player a vehicle that has no player; null: there is none
  // Call Step first. `length`: of the whole message, in bytes.
  void Receive(Seat& seat, const MessageObject& message, const BattleClient& from, std::size_t length = 0);
  double NextStep() const { return start_ < 0 ? now_ + 0.1 : start_ + (frame_ + 1) * kFrameMs * 0.001; }
  Seat* SeatOf(const std::string& role);
  bool Over() const { return over_; }
  bool Empty() const;  // no player is present
  // All battles share it.
  std::shared_ptr<Punctuality> punctuality = std::make_shared<Punctuality>();
  std::function<void(Seat&)> quit;  // a player asks to leave for good
  std::function<void()> finished;   // all players have received the final result
  // The reasons for which messages were refused, and how often.
  const std::map<std::string, int>& Refusals() const { return refusals_; }
  // By the names of the limits: how many reports were compared, how many were beyond it, and the highest share of it.
  struct Reports {
    long all = 0, beyond = 0;
    double nearest = 0;
  };
  const std::map<std::string_view, Reports>& Limits() const { return limits_; }
  // Hears of each report beyond a limit.
  std::function<void(std::string_view limit, double reported, double most)> onBeyond;
  // What each player's game has sent that no honest one does, and how often. Empty if that is nothing.
  std::string Doubts() const;
  std::uint64_t stream = 0;  // checksum of the relayed actions

private:
  using enum PlayerConnection::State;
  using Package = std::vector<std::uint8_t>;
  using Handler = std::function<void(Seat&, const MessageObject&)>;
  using Command = std::pair<std::uint8_t, std::uint8_t>;
  void EndBuff(Seat& on, std::uint32_t buff);

  template <class T> void OnRecord(std::function<void(Seat&, const T&)> handler) {
    handlers_[{T::kRecord.cmdType, T::kRecord.cmd}].push_back(
        [handler = std::move(handler)](Seat& from, const MessageObject& message) {
          const auto record = message.Rec<T>();
          if (record && !proto::AllOf(*record, proto::IsFinite)) Refuse("a number that is none");
          if (record) handler(from, *record);
        });
  }
  template <class T> static Package Pack(const T& record) {
    return Pack(T::kRecord, &record, T::kRecord.cmdType, T::kRecord.cmd);
  }
  static Package Pack(const proto::Record& type, const void* record, std::uint8_t cmdType, std::uint8_t command);
  static Package Pack(std::uint8_t cmdType, std::uint8_t command);
  template <class Who> void Spread(const Package& package, int state, const Who& who) {
    for (auto* list : {&seats_, &watchers_})
      for (Seat& seat : *list)
        if (who(seat)) Send(seat, package, state);
  }
  void Spread(const Package& package, int state) {
    Spread(package, state, [](const Seat&) { return true; });
  }
  void Send(Seat& seat, const Package& package, int state = 0);
  void Act(int command, const Package& package);

  // Entering and leaving (BattleEntry.cpp).
  VehicleInfo InfoOf(const Seat& seat) const;
  void SendScene(Seat& seat);
  void Progress(Seat& seat, const MessageObject& message);
  void SceneLoaded(Seat& seat);
  void SendNewDriver(const Seat& of);
  void Prepared(Seat& seat);
  void BeginIfReady();
  void Begin();
  void Return(Seat& seat);
  void TakeNext(Seat& seat);
  void Assign();
  void ShareOut(const Seat& to);
  void SendGraph(Seat& to, const Seat& of, std::string graph);
  void Gone(Seat& seat);
  void SendLasting(Seat& newcomer);

  // Forwards the clients' actions to each other (ActionRelay.cpp).
  struct Relay;
  friend struct Relay;
  friend class Movement;
  friend int RelayedAs(int command);
  friend bool Summed(int relayedAs);
  void Forward(Seat& from, const MessageObject& action);

  // What all are told about where vehicles are (ShownPlaces.cpp).
  void FollowVehicles();
  void ShowStop(Seat& target);
  void ShowMotion(Seat& of, const Seat& sender);
  static constexpr int kForcedStop = 2000;  // `source` of a stop that the server forces
  void StopAt(Seat& target, int source);
  Package StopOf(const Seat& target, int source, int frame) const;

  // Leads vehicles along paths (DriverRules.cpp).
  VehiclePath::State StateAt(const Seat& driven, int frame) const;
  void Lead(Seat& driven, VehiclePath path);
  void EndPath(Seat& driven);
  void FollowPaths();
  void SendPaths(Seat& newcomer, const Seat& of);

  void Handle(Seat& from, const MessageObject& message);
  void Gate();
  void DismissIdle();
  void Tick();
  void SendStats();
  Place SafestFor(const Seat& target) const;
  void Report(const BattleResult& result);

  std::deque<Seat> seats_, watchers_;  // a deque, so that addresses stay valid
  std::map<Command, std::vector<Handler>> handlers_;
  std::vector<std::function<void()>> eachFrame_, onStart_;
  std::vector<std::function<void(Seat&)>> onJoin_, onClock_, onRelive_;
  std::vector<std::function<void(const Supply&)>> onSupply_;
  std::vector<std::function<void(Damage&)>> onHurt_;
  std::vector<std::function<void(const Damage&)>> onHarmed_;
  std::vector<std::function<void(Seat&, Seat&)>> onDeath_;
  std::multimap<int, std::function<void()>> due_;  // by frame
  std::map<std::uint32_t, PROTO_ARENA_LOGIC::TTrap> traps_;
  std::map<std::string, int> refusals_;
  std::map<std::string_view, Reports> limits_;
  const Seat* sender_ = nullptr;  // of the message that is being handled
  void Doubt(const Seat& sender, const std::string& why, int byChance = 0);
  struct Doubted {
    int times = 0, byChance = 0;  // how often, and how often honest games may have sent it, too
  };
  std::map<std::pair<std::string, std::string>, Doubted> doubts_;  // by player and reason
  const std::uint32_t seed_;
  std::mt19937 random_;
  double now_ = 0, start_ = -1, firstLoaded_ = -1;
  int gate_ = 0, frame_ = 0;
  bool statsChanged_ = false, reports_ = false;  // reports_: the final report is being sent
  std::uint32_t nextBuff_ = 0, nextTrap_ = 0;
  std::uint32_t score_[2] = {};
  bool over_ = false;
};

using BattleRule = void(Battle&);

}  // namespace localserver

std::span<localserver::BattleRule* const> AllBattleRules();  // all …Rules.cpp files, gathered by the build
