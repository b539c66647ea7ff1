// How players enter a battle and leave it: together at the start, later one by one, and again after a lost connection.
#include "base/Clock.h"
#include "localserver/battle/Battle.h"
#include "localserver/battle/Opponents.h"
#include "localserver/battle/WeaponStats.h"
#include "localserver/battle/modes/Missions.h"
#include "protocol/PROTO_ARENA_MAIN.h"
#include "protocol/PROTO_FRAME_SyncAction.h"

#include <algorithm>
#include <utility>

namespace localserver {

using namespace PROTO_ARENA_LOGIC;
using PROTO_ARENA_LOADING::TArenaPlayer, PROTO_ARENA_LOADING::TCM_LOADING_PROCESS, PROTO_ARENA_LOADING::TSM_LOADING_SYN,
    PROTO_ARENA_LOADING::TSM_PLAYER, PROTO_ARENA_LOADING::TSM_RACING_SCENE, PROTO_ARENA_LOADING::TSM_SCENE_INFO;
using namespace PROTO_FRAME_SyncAction;

static constexpr double kComing = 8, kLoading = 25;  // s since the first client has loaded

VehicleInfo Battle::InfoOf(const Seat& seat) const {
  VehicleInfo info = seat.vehicle;
  info.RemoteID = info.roleIndex = seat.id;
  info.x = seat.place.x;
  info.y = seat.place.y;
  info.z = seat.place.z;
  info.Angle = std::uint32_t(HeadingOf(seat.place));
  info.HP = std::uint32_t(seat.hp);
  info.camp = seat.camp;
  info.teamID = seat.team;
  info.isDead = seat.dead;
  info.status = seat.dead ? seat.death.status : 0u;
  info.reliveCountdown = seat.dead ? std::uint32_t(std::max(0, seat.relivesAt - frame_) * kFrameMs) : 0;
  info.isAI = seat.role.empty();
  info.addToLockStep = !info.isAI;
  info.stats.clear();
  for (const auto& [stat, value] : seat.stats) info.stats.push_back({.statID = std::uint32_t(stat), .value = value});
  info.titles.Make();
  info.AIkismit.clear();  // see Assign
  for (TSkill& skill : info.skills)
    if (const auto ready = seat.ready.find(skill.instID); ready != seat.ready.end() && ready->second > frame_)
      skill.escapeTime = int(skill.coolDownTime) - (ready->second - frame_) * kFrameMs;
  return info;
}

void Battle::Enter(Seat& seat, BattleClient& client) {
  if (BattleClient* before = seat.connection.client; before && before != &client) {
    Gone(seat);
    before->Close();
  }
  seat.connection.Begin(client);
  To(seat, PROTO_ARENA_MAIN::TSM_LOGIN{.error = 0});
  SendScene(seat);
}

static TArenaPlayer PlayerOf(const Seat& seat, const VehicleInfo& vehicle) {
  TArenaPlayer player = seat.player;
  player.roleIndex = player.index = seat.id;
  player.rolename = vehicle.PlayerName;
  player.camp = seat.camp;
  player.stdVehidleID = vehicle.StdVehicleID;
  player.match_team = seat.team;
  player.roleId = seat.role;
  return player;
}

// Percent of the loading screen. Computer players need none.
static std::uint32_t ProgressOf(const Seat& seat) {
  return seat.role.empty() ? 100 : std::uint32_t(seat.connection.progress);
}

void Battle::SendScene(Seat& seat) {
  TSM_SCENE_INFO scene{.mapFile = plan.map.scene,
                       .music = plan.map.music,
                       .selfIndex = seat.Watches() ? 0 : seat.id,
                       .mapName = plan.map.name,
                       .battleMode = std::uint32_t(plan.mode),
                       .battleId = id,
                       .mapId = plan.map.id,
                       .serverID = 1,
                       .serverTime = std::uint64_t(Clock::UnixTime())};
  seat.connection.awaited.clear();
  for (const Seat& other : seats_) {
    if (!other.role.empty()) seat.connection.awaited.insert(other.id);
    scene.players.push_back(PlayerOf(other, other.successor ? *other.successor : other.vehicle));
    scene.players.back().loadProgress = ProgressOf(other);
  }
  scene.player_count = std::uint32_t(seat.connection.awaited.size());
  const auto mark = [](auto& list, const std::vector<Place>& places) {
    for (const Place& place : places) list.push_back({.x = place.x, .y = place.y, .z = place.z});
  };
  if (plan.HasSides()) {
    mark(scene.smallMapPosA, plan.map.born[0]);
    mark(scene.smallMapPosB, plan.map.born[1]);
  }
  scene.perLockstepTurn = kFramesPerTurn;
  scene.frameLength = kFrameMs;
  scene.matchMode = std::uint32_t(plan.matchMode);
  if (mission) scene.rule.push_back(*mission);
  scene.climbTowerLevel = plan.floor;
  scene.demoSwitch = seat.explain;
  scene.running = start_ >= 0;
  scene.watchWar = seat.Watches();
  if (seat.Watches()) {
    const Seat& friendly = *Find(seat.computer);
    const auto plays = [&](const Seat& other) { return other.camp == friendly.camp && !other.role.empty(); };
    const auto mate = friendly.role.empty() ? std::ranges::find_if(seats_, plays) : seats_.end();
    if (mate != seats_.end()) seat.computer = mate->id;  // their friend has left
    scene.watchWarRoleId = Find(seat.computer)->role;
    scene.watchWarIndex = seat.computer;
    // Games show a spectator the first player's side as their own.
    std::ranges::stable_partition(scene.players, [&](const auto& player) { return player.camp == friendly.camp; });
  }
  if (!plan.IsRace() || seat.Watches()) return To(seat, scene);
  To(seat, TSM_RACING_SCENE{.player_count = scene.player_count,
                            .selfIndex = scene.selfIndex,
                            .players = std::move(scene.players),
                            .battleId = id,
                            .mapId = scene.mapId,
                            .serverID = scene.serverID,
                            .serverTime = scene.serverTime,
                            .perLockstepTurn = scene.perLockstepTurn,
                            .frameLength = scene.frameLength,
                            .running = scene.running});
}

void Battle::Progress(Seat& seat, const MessageObject& message) {
  const auto progress = message.Rec<TCM_LOADING_PROCESS>();
  if (!progress) return;
  int& loaded = seat.connection.progress;
  const int before = std::exchange(loaded, std::max(loaded, int(std::min(progress->procees, 100u))));
  const TSM_LOADING_SYN own{.index = seat.id, .procees = std::uint32_t(loaded)};
  if (loaded > before)  // or it could be sent to everybody any number of times
    Spread(Pack(own), Loading);
  else
    To(seat, own);
  for (const Seat& other : seats_)
    if (other.role.empty() || (other.connection.client && &other != &seat))
      To(seat, TSM_LOADING_SYN{.index = other.id, .procees = ProgressOf(other)});
}

static void SendBuffsAndTraps(Battle& battle, Seat& newcomer) {
  for (const Seat& other : battle.Seats()) {
    // Other games don't read the flags in a vehicle's record, and one may have changed while the player was away.
    if (const auto& flags = other.vehicle.flags; !flags.empty())
      battle.To(newcomer, TSM_UPDATE_PROP{.RemoteID = other.id, .slotID = -1, .flags = flags, .slotIndex = -1});
    if (other.buffs.empty()) continue;
    TSM_ADD_BUFFER on{.RemoteID = other.id};
    for (const auto& [buff, what] : other.buffs)
      on.buffers.push_back({.BufferID = buff,
                            .StdBufferID = what.stdBuffer,
                            .BufferTime = std::uint32_t(std::max(0, what.until - battle.Frame()) * Battle::kFrameMs),
                            .HitParameter = what.parameter});
    battle.To(newcomer, on);
  }
  if (battle.Traps().empty()) return;
  TSM_NEW_TRAP laid;
  for (const auto& [number, trap] : battle.Traps()) laid.traps.push_back(trap);
  battle.To(newcomer, laid);
}

// Each client still waits for the players that its own loading screen counted. Those that are loading get the vehicle
// later, and only their list of players now.
void Battle::SendNewDriver(const Seat& of) {
  for (auto* list : {&seats_, &watchers_})
    for (Seat& seat : *list) {
      if (&seat == &of || seat.connection.state < Loading) continue;
      TSM_PLAYER player;
      player.player.Make() = PlayerOf(of, of.vehicle);
      To(seat, player);
      if (seat.connection.state == Loading) continue;
      TSM_REMOTE_PLAYER_CHANGED changed;
      changed.vehicle.Make() = InfoOf(of);
      // Other games always count the old vehicle out, and would wait forever unless the new one is counted in.
      changed.vehicle.Make().addToLockStep = !seat.connection.steers || seat.connection.awaited.contains(of.id);
      To(seat, changed);
    }
}

void Battle::SceneLoaded(Seat& seat) {
  if (seat.connection.state != Loading) return;
  seat.connection.state = Loaded;
  if (seat.successor) {  // until now a computer player drove its own vehicle here
    const bool dead = seat.dead;
    for (const auto& [id, buff] : std::map(seat.buffs)) Unbuff(seat, id);
    seat.driven.clear();
    seat.Take(*std::exchange(seat.successor, {}));
    if (dead) seat.hp = 0;
    seat.stats.clear();  // the results of the computer player don't count for them
    statsChanged_ = true;
    seat.orders = seat.there = 0;
    seat.points = 0;
    SendNewDriver(seat);
    if (!dead)  // its weapons are loaded, as after a respawn
      for (const auto& listener : onRelive_) listener(seat);
  }
  if (firstLoaded_ < 0) firstLoaded_ = now_;
  To(seat, rule);
  To(seat, TSM_TERRAIN_PHYSICS_CHECK_RESULT{.useterrainphysics = true, .error = 0});
  To(seat,
     TSM_USE_PUSH{.usepush = true, .initpowerpushdesc = 16000, .canpushmingate = 1500, .maxpushspeedpercent = 600});
  if (!seat.Watches()) {
    TSM_NEW_LOCAL_PLAYER own;
    own.vehicle.Make() = InfoOf(seat);
    To(seat, own);
  }
  if (seat.dead && seat.death.RemoteID == seat.id) {  // the vehicle's data doesn't say how often it can respawn
    seat.death.reliveCountDown = std::uint32_t(std::max(0, seat.relivesAt - frame_) / kFramesPerSecond);
    To(seat, seat.death);
  }
  if (!seat.connection.steers && !seat.Watches() && start_ < 0) ShareOut(seat);
  for (const Seat& other : seats_) {
    if (&other == &seat) continue;
    TSM_NEW_REMOTE_PLAYER remote;
    remote.vehicle.Make() = InfoOf(other);
    remote.vehicle.Make().addToLockStep = seat.connection.awaited.contains(other.id);
    if (!seat.connection.steers && !seat.Watches() && other.computer == seat.id)
      remote.vehicle.Make().AIkismit = GraphFile(other.vehicle.AIkismit, other.camp, seat.camp);
    To(seat, remote);
  }
  for (std::uint32_t camp : {0, 1}) To(seat, TSM_BATTLE_SCORE{.camp = camp, .score = score_[camp]});
  SendBuffsAndTraps(*this, seat);
  for (const auto& send : onJoin_) send(seat);
  if (seat.Watches()) return;
  TSM_BATTLE_STAT_SELF own;  // what they did before a reconnection
  for (const auto& [stat, value] : seat.stats) own.stats.push_back({.statID = std::uint32_t(stat), .value = value});
  To(seat, own);
}

void Battle::Prepared(Seat& seat) {
  if (seat.connection.state != Loaded) return;
  if (start_ >= 0 && !seat.Watches() && now_ - firstLoaded_ <= kLoading)
    punctuality->Note(seat.role, seat.connection.Network(), true);
  if (start_ >= 0) return Return(seat);
  seat.connection.prepared = true;  // spectators enter when the battle begins
  BeginIfReady();
}

static bool IsPrepared(const Seat& seat) { return seat.connection.prepared; }

// The battle waits briefly for absent players, and longer for those who are loading. Both can still join later.
void Battle::BeginIfReady() {
  const bool anyIsReady = std::ranges::any_of(seats_, IsPrepared);
  const auto waits = [&](const Seat& seat) {
    const PlayerConnection& from = seat.connection;
    if (seat.role.empty() || from.prepared || (anyIsReady && !punctuality->Expects(seat.role, from.Network())))
      return false;
    return now_ - firstLoaded_ <= (from.client ? kLoading : kComing);
  };
  if (start_ < 0 && firstLoaded_ >= 0 && std::ranges::none_of(seats_, waits)) Begin();
}

void Battle::Begin() {
  start_ = now_;
  const int players = int(std::ranges::count_if(seats_, IsPrepared));
  for (Seat& seat : seats_) {
    if (!seat.role.empty()) punctuality->Note(seat.role, seat.connection.Network(), seat.connection.prepared);
    if (!seat.connection.prepared || !seat.connection.client) continue;
    seat.connection.Play();
    seat.acted = frame_;
    To(seat, TSM_FRAME_ALL_PREPARED{.playerNum = players});
    To(seat, TSM_BATTLE_START{.countDown = std::uint32_t(plan.countdown),
                              .leftTime = std::uint32_t(plan.seconds),
                              .durationTime = std::uint32_t(plan.seconds)});
  }
  Assign();
  for (Seat& watcher : watchers_)
    if (watcher.connection.prepared) Return(watcher);
  for (const auto& begin : onStart_) begin();
}

void Battle::SendLasting(Seat& newcomer) {
  for (const Seat& other : seats_)
    if (&other != &newcomer)
      for (const auto& [action, send] : other.lasting) send(newcomer);
}

// Lets a player join the running battle. Missed actions aren't repeated: the client gets the last position of each
// vehicle, and its movement with the next report.
void Battle::Return(Seat& seat) {
  if (!seat.Watches()) ToOthers(seat, TSM_PLAYER_ONLINE{.playerGuid = seat.id});
  To(seat, TSM_LOCKSTEP_RESTORE_BEGIN{.gameTurn = std::uint32_t(frame_ + 1),
                                      .lockStepTurn = std::uint32_t(gate_),
                                      .frameLength = kFrameMs,
                                      .runtimeAverage = 20,
                                      .gameFrame = 0});
  seat.connection.Play();
  seat.acted = frame_;
  seat.movement.Join();
  if (!seat.Watches()) Assign();
  const int fought = frame_ / kFramesPerSecond - plan.countdown;
  To(seat, TSM_BATTLE_START{.countDown = std::uint32_t(std::max(0, -fought)),
                            .leftTime = std::uint32_t(FramesLeft() / kFramesPerSecond - std::max(0, -fought)),
                            .durationTime = std::uint32_t(plan.seconds)});
  To(seat, TSM_LOCKSTEP_RESTORE_END{.lockStepTurn = std::uint32_t(gate_ + 1)});
  SendLasting(seat);
  for (const auto& send : onClock_) send(seat);
  // Vehicles that stopped while this client was loading report nothing until they drive again.
  for (const Seat& other : seats_) {
    // A helicopter's last place may be in the air, but its wreck has fallen.
    const bool falls = other.dead && VehicleTypeOf(other) == ::EVehicleType::Vehicle_Helicopter;
    if (&other == &seat || falls) continue;
    if (!other.paths.empty())
      SendPaths(seat, other);
    else if (!other.movement.Now().drives && other.movement.Now().frame > other.relivedAt)
      Send(seat, StopOf(other, kForcedStop, frame_));
  }
}

// The player continues in their next vehicle, which all clients create.
void Battle::TakeNext(Seat& seat) {
  const StandbyVehicle next = std::move(seat.standby.front());
  seat.standby.erase(seat.standby.begin());
  for (const auto& [id, buff] : std::map(seat.buffs)) Unbuff(seat, id);
  const std::string graph = seat.vehicle.AIkismit;  // set if the computer has replaced the player
  seat.grade = next.grade;
  seat.Take(next.vehicle);
  seat.vehicle.AIkismit = graph;
  if (seat.connection.state >= Loaded) {
    TSM_SELECT_NET_VEHICLE own;
    own.vehicle.Make() = InfoOf(seat);
    To(seat, own);
  }
  SendNewDriver(seat);
  if (seat.Present()) return;
  seat.HandTo(0);  // so that a client gets the new vehicle to compute
  Assign();
}

namespace {

// Which games compute the vehicles without a player. A modified game could let its enemies stand still, or never hit:
// each side computes its own vehicles, if both have games.
class Sharing {
public:
  Sharing(const std::deque<Seat>& seats, bool (*hasGame)(const Seat&)) : seats_(seats), hasGame_(hasGame) {
    const auto plays = [&](std::uint32_t camp) {
      return std::ranges::any_of(seats, [&](const Seat& seat) { return seat.camp == camp && hasGame(seat); });
    };
    apart_ = plays(0) && plays(1);
  }
  bool MayCompute(const Seat& game, const Seat& of) const { return !apart_ || game.camp == of.camp; }
  // Balanced, since each vehicle costs computing time.
  std::ptrdiff_t MostFor(const Seat& game) const {
    std::ptrdiff_t all = 0, games = 0;
    for (const Seat& seat : seats_)
      if (MayCompute(game, seat)) {
        ++all;
        games += hasGame_(seat);
      }
    return (all - 1) / games;
  }

private:
  const std::deque<Seat>& seats_;
  bool (*hasGame_)(const Seat&);
  bool apart_;
};

}  // namespace

// Hands the client its share of the computer's vehicles before the battle begins. Other games only run an AI graph that
// comes with a new vehicle.
void Battle::ShareOut(const Seat& to) {
  const Sharing sharing(seats_, [](const Seat& seat) { return !seat.role.empty(); });
  auto left = sharing.MostFor(to);
  for (Seat& seat : seats_)
    if (left > 0 && !seat.vehicle.AIkismit.empty() && !seat.computer && sharing.MayCompute(to, seat)) {
      seat.HandTo(to.id);
      --left;
    }
}

// An empty graph ends the vehicle's AI on this client.
void Battle::SendGraph(Seat& to, const Seat& of, std::string graph) {
  TSM_NEW_REMOTE_PLAYER known;
  known.vehicle.Make() = InfoOf(of);
  known.vehicle.Make().AIkismit = std::move(graph);
  if (!to.connection.steers) {  // it would keep the vehicle that it has, with or without AI
    known.vehicle.Make().addToLockStep = false;
    To(to, TSM_REMOVE_PLAYER{.RemoteID = of.id});
  }
  To(to, known);
}

// Tells the clients which of them computes each vehicle without a player, even those that don't move: otherwise each
// client would push them to a different place. The number per client is balanced, and vehicles change their client as
// rarely as possible. Only that client gets the vehicle's AI graph, or the others would drive it as well.
void Battle::Assign() {
  std::vector<Seat*> present;
  std::map<std::uint32_t, SCRegistAICollide> lists;
  for (Seat& seat : seats_)
    if (seat.Present()) {
      present.push_back(&seat);
      lists[seat.id].predectGameTurn = frame_;
    }
  const Sharing sharing(seats_, [](const Seat& seat) { return seat.Present(); });
  const auto count = [&](const Seat& game) { return std::ssize(lists[game.id].aiGUIDList); };
  std::vector<Seat*> orphans;
  const auto give = [&](Seat& seat, const Seat& to) { lists[to.id].aiGUIDList.push_back(std::int32_t(seat.id)); };
  for (Seat& seat : seats_) {
    const auto computer = std::ranges::find(present, seat.computer, &Seat::id);
    if (seat.Present() || present.empty())
      seat.HandTo(0);
    else if (computer != present.end() && sharing.MayCompute(**computer, seat) &&
             count(**computer) < sharing.MostFor(**computer))
      give(seat, **computer);
    else
      orphans.push_back(&seat);
  }
  for (Seat* seat : orphans) {
    const auto before = std::ranges::find(present, seat->computer, &Seat::id);
    Seat& computer = **std::ranges::min_element(
        present, {}, [&](const Seat* game) { return std::pair(!sharing.MayCompute(*game, *seat), count(*game)); });
    seat->HandTo(computer.id);
    give(*seat, computer);
    if (seat->vehicle.AIkismit.empty()) continue;
    if (seat->movement.Now().drives) StopAt(*seat, kForcedStop);  // so that all clients agree where it continues
    if (before != present.end()) SendGraph(**before, *seat, "");
    SendGraph(computer, *seat, GraphFile(seat->vehicle.AIkismit, seat->camp, computer.camp));
  }
  for (Seat* seat : present) {
    SCRegistAICollide& list = lists[seat->id];
    seat->connection.computes = list.aiCount = std::int32_t(list.aiGUIDList.size());
    To(*seat, list);
  }
}

void Battle::Leave(Seat& seat, const BattleClient& client) {
  if (seat.connection.client == &client) Gone(seat);
}

void Battle::Gone(Seat& seat) {
  const bool played = seat.Present();
  seat.connection.End();
  seat.acted = frame_;
  if (over_ || start_ < 0 || !played || seat.Watches()) return;
  ToAll(TSM_PLAYER_OFFLINE{.playerGuid = seat.id});
  if (!seat.dead) StopAt(seat, kForcedStop);  // a helicopter's last place may be in the air, but its wreck has fallen
  Assign();
}

void Battle::Dismiss(Seat& seat) {
  if (seat.connection.client) Gone(seat);
  // Players who can't respawn, and racers at the finish, have finished their battle. Those who leave a ranked battle
  // earlier have lost it.
  if (!over_ && !IsOut(seat) && !seat.raceTime) {
    seat.deserted = plan.matchMode == EMatchMode::EMatchModeLadder;
    if (!seat.deserted) seat.earns.clear();
  }
  seat.role.clear();
  if (over_) return;
  if (!plan.endless) {  // a computer player takes over
    seat.vehicle.AIkismit = plan.IsRace() ? "stand" : "attack";
    seat.HandTo(0);
  }
  BeginIfReady();  // the others needn't wait for them
  if (Running()) Assign();
}

Seat& Battle::Watch(const std::string& role, const Seat& target, BattleClient& client) {
  const auto known = std::ranges::find(watchers_, role, &Seat::role);
  const SeatPlan plan{.role = role, .camp = target.camp, .team = target.team};
  Seat& seat =
      known != watchers_.end()
          ? *known
          : watchers_.emplace_back(*this, Seat::kWatcher + std::uint32_t(watchers_.size()), plan, target.place);
  seat.computer = target.id;
  seat.camp = target.camp;  // they may have watched somebody on the other side before
  seat.team = target.team;
  Enter(seat, client);
  return seat;
}

const Seat* Battle::Watched(const std::string& role) {
  const auto known = std::ranges::find(watchers_, role, &Seat::role);
  return known == watchers_.end() ? nullptr : Find(known->computer);
}

Seat* Battle::Replace(const SeatPlan& unit) {
  if (over_) return nullptr;
  // Prefers a vehicle on the same side, then one that attacks: other tasks may have only one vehicle.
  const auto fit = [&](const Seat& seat) {
    return 2 * int(seat.camp == unit.camp) + int(seat.vehicle.AIkismit == "attack");
  };
  // No base, no convoy's truck, no enemy of a mission, and no racer who has finished.
  const auto mayTake = [&](const Seat& seat) {
    const bool target = seat.id == plan.target || (plan.level.target && seat.vehicle.StdVehicleID == plan.level.target);
    return !target && !seat.raceTime && (seat.camp == unit.camp || !IsMission(plan.matchMode));
  };
  Seat* free = nullptr;
  for (Seat& seat : seats_)
    if (seat.role.empty() && seat.earns.empty() && !(seat.dead && (!relives || seat.lives == 0u)) && mayTake(seat) &&
        (!free || fit(seat) > fit(*free)))
      free = &seat;
  if (!free) return nullptr;
  free->role = free->earns = unit.role;
  free->team = unit.team;
  free->player = unit.player;
  free->grade = unit.grade;
  free->explain = unit.explain;
  free->bestTime = unit.bestTime;
  free->atOnce = 1;  // whoever drove it may have used that
  free->successor = unit.vehicle;
  // In missions they respawn as often as the players who have begun it.
  if (mission) free->lives = free->death.remainPVEReliveCount = free->death.remainImmReliveCount = plan.level.lives;
  return free;
}

}  // namespace localserver
