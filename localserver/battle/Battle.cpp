/*
 * Runs a battle in fixed frames. The owner calls `Step` with the time, which drops lost
 * connections, begins the battle when it can, and runs `Tick` for the frames that are due;
 * `frame_` is the clock for turns, delayed work, buffs and idle players. Messages enter by
 * `Receive`, which deals with refusals, and `Handle` passes them on to loading, the action relay
 * or the handlers added by `On`. Changes of props, buffs, traps and scores are stored first and
 * then sent to the clients. `End` collects the result from the seats, reports it and closes the
 * battle to further messages.
 */
#include "localserver/battle/Battle.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "localserver/battle/LateReports.h"
#include "localserver/battle/Score.h"
#include "net/codec/SerializeUtil.h"
#include "protocol/PROTO_ARENA_LOADING.h"
#include "protocol/PROTO_ARENA_MAIN.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_FRAME_SyncAction.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "rules/battle/BattleProps.h"
#include "rules/battle/FollowingProps.h"
#include "rules/battle/WholeAction.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <cmath>

namespace localserver {

using namespace PROTO_ARENA_LOGIC;
using namespace PROTO_CMD_TYPE;

namespace {

constexpr double kHeldUp = 1;   // s between two steps, after which the server itself was blocked
constexpr double kAsleep = 90;  // s between two steps, after which its computer has slept

}  // namespace

// Measured on the ground: the height `y` doesn't count.
float Distance(const Place& from, const Place& to) { return std::hypot(from.x - to.x, from.z - to.z); }

// Heading 0 points along z and 90 along x: 10 metres ahead at heading 90 adds 10 to x and nothing
// to z. Height and heading stay as they are.
Place Ahead(const Place& from, float metres) {
  const float heading = from.heading * kRadians;
  return {from.x + metres * std::sin(heading), from.y, from.z + metres * std::cos(heading), from.heading};
}

// Brings any heading into one positive turn. `fmod` keeps the sign, so -30 needs the added 360 and
// becomes 330, while 725 becomes 5.
float HeadingOf(const Place& place) {
  const float turn = std::fmod(place.heading, 360.f);
  return turn < 0 ? turn + 360 : turn;
}

Seat::Seat(Battle& ofBattle, std::uint32_t number, const SeatPlan& plan, const Place& born)
    : battle(ofBattle),
      id(number),
      role(plan.role),
      earns(plan.role),
      camp(plan.camp),
      team(plan.team),
      grade(plan.grade),
      explain(plan.explain),
      player(plan.player),
      bestTime(plan.bestTime),
      place(born),
      standby(plan.standby) {
  Take(plan.vehicle);
}

// Puts the seat into a vehicle and drops what belonged to the former one: items in `ready`,
// lasting actions and hit points. `driven` isn't cleared, since the result lists all vehicles
// used. The hit points come from the prop if there is one, otherwise from the vehicle's `HP`.
void Seat::Take(const VehicleInfo& taken) {
  vehicle = taken;
  if (battle.plan.IsRace()) vehicle.skills.clear();  // racers have only the items that they pick up
  driven.insert(std::uint32_t(vehicle.StdVehicleID));
  ready.clear();
  lasting.clear();
  controlType = 1;
  maxHp = hp = FindProp(vehicle.props, VehicleProp::HitPoints).value_or(int(vehicle.HP));
}

static std::uint32_t StatIn(const std::map<BATTLEPROP::EBattleStat, std::uint32_t>& stats,
                            BATTLEPROP::EBattleStat stat) {
  const auto found = stats.find(stat);
  return found == stats.end() ? 0 : found->second;
}
std::uint32_t Seat::Stat(BATTLEPROP::EBattleStat stat) const { return StatIn(stats, stat); }
std::uint32_t BattleResult::Of::Stat(BATTLEPROP::EBattleStat stat) const { return StatIn(stats, stat); }

// The seat whose client computes this vehicle: its own player's if present, otherwise that of
// `computer`. Null if `computer` is 0, as no seat has that id.
const Seat* Seat::Game() const { return Present() ? this : battle.Find(computer); }

// Returns the vehicle if this seat's client may report about it, and throws otherwise. After a
// handover, reports of the previous computer may still be on their way, so for a while they are
// `TooLate`, which `Receive` drops without counting it against the sender.
Seat& Seat::Computes(std::int64_t remoteId) {
  Seat& meant = battle.Need(remoteId);
  if (&meant == this || meant.computer == id) return meant;
  // Frames of a round trip on the worst connection.
  constexpr int kOnTheWay = 2 * int(PlayerConnection::kSilence) * Battle::kFramesPerSecond;
  if (meant.before == id && battle.Frame() - meant.handedAt < kOnTheWay) throw TooLate();
  Battle::Refuse("another player's vehicle");
}

// Handing to the same seat changes nothing, so `handedAt` keeps the time of the real handover. If
// nobody computed the vehicle, `before` and `handedAt` stay too, since no reports of a predecessor
// can be under way from this change.
void Seat::HandTo(std::uint32_t other) {
  if (computer == other) return;
  if (computer) {
    before = computer;
    handedAt = battle.Frame();
  }
  computer = other;
  led = false;
}

// Stricter than `Computes`: orders may be given just to a vehicle of a computer player, not to
// one's own seat by this way, nor to one whose player is present.
Seat& Seat::Drives(std::int64_t remoteId) {
  Seat& meant = Computes(remoteId);
  if (&meant == this || meant.Present()) Battle::Refuse("a driver in a player's vehicle");
  if (meant.vehicle.AIkismit.empty()) throw TooLate();  // it stands until its player is back
  return meant;
}

Battle::Battle(std::string name, BattlePlan planned, std::uint32_t seed)
    : id(std::move(name)), plan(std::move(planned)), trails(std::make_shared<Trails>()), seed_(seed), random_(seed) {
  rule.mode = std::uint32_t(plan.mode);
  std::map<const void*, std::size_t> born;
  for (const SeatPlan& seat : plan.seats) {
    // Seats without a fixed place take the places of their camp in turn: with 3 places, the fourth
    // such seat gets the first again. The count is kept by the list's address, so camps that share
    // a list also share the count and don't start on the same place.
    const auto& places = plan.BornOf(seat.camp);
    const Place place = seat.place ? *seat.place : places.empty() ? Place{} : places[born[&places]++ % places.size()];
    // Ids are the position plus 1. `Find` relies on this, and 0 remains free for "nobody".
    seats_.emplace_back(*this, std::uint32_t(seats_.size() + 1), seat, place);
  }
  // Rules come last, when the plan and all its seats are in place.
  for (BattleRule* add : AllBattleRules()) add(*this);
}

Battle::~Battle() = default;

// For handlers that don't need the message. Several may be added for one command; `Handle` runs
// them in the order in which they were added.
void Battle::On(CLT_CMD command, std::function<void(Seat&)> handler) {
  handlers_[{std::uint8_t(CMD_TYPE_ARENA_LOGIC), std::uint8_t(command)}].push_back(
      [handler = std::move(handler)](Seat& from, const MessageObject&) { handler(from); });
}

// ---- queries

Seat* Battle::Find(std::int64_t remoteId) {
  // The range is checked in 64 bits before the cast, so 0, negative and huge ids from a client
  // give null instead of a wrong seat.
  return remoteId >= 1 && remoteId <= std::int64_t(seats_.size()) ? &seats_[std::size_t(remoteId - 1)] : nullptr;
}
Seat& Battle::Need(std::int64_t remoteId) {
  if (Seat* seat = Find(remoteId)) return *seat;
  Refuse("no such vehicle");
}
Seat* Battle::SeatOf(const std::string& role) {
  const auto seat = std::ranges::find(seats_, role, &Seat::role);
  // An empty role finds nothing; otherwise it would match the first seat that has no player.
  return role.empty() || seat == seats_.end() ? nullptr : &*seat;
}
bool Battle::Fighting() const { return Running() && frame_ >= plan.countdown * kFramesPerSecond; }
// Out for good: destroyed, without a vehicle on standby, and unable to respawn. In an endless
// battle nobody is ever out.
bool Battle::IsOut(const Seat& seat) const {
  return seat.dead && seat.standby.empty() && (!relives || !seat.returns || seat.lives == 0u) && !plan.endless;
}
bool Battle::IsStuck(const Seat& seat) const { return !plan.map.Contains(seat.place) || seat.movement.IsStuck(); }
// `endsAt` can bring the end forward but not delay it; 0 means that it isn't set. If 6000 frames
// are planned and `endsAt` is 4500, then 500 are left at frame 4000, and 0 after the end.
int Battle::FramesLeft() const {
  const int planned = (plan.countdown + plan.seconds) * kFramesPerSecond;
  return std::max(0, (endsAt ? std::min(endsAt, planned) : planned) - frame_);
}
// A fraction of a frame is kept, and the result never lies ahead of the current frame.
float Battle::FrameAt(double time) const { return std::min(float(frame_), float((time - start_) * kFramesPerSecond)); }
// Scales a draw of 32 bits to 0 … `below` - 1: with `below` 6, a draw of 0x80000000 gives 3. The
// product needs the 64 bits. A seed makes the sequence repeatable; seed 0 asks the system each
// time.
std::uint32_t Battle::Random(std::uint32_t below) {
  const std::uint64_t drawn = seed_ ? random_() : std::random_device()();
  return std::uint32_t(drawn * below >> 32);
}
bool Battle::Within(std::string_view limit, double reported, double most) {
  const bool within = reported <= most;  // not if it is no number
  Reports& reports = limits_[limit];
  ++reports.all;
  reports.beyond += !within;
  // How close reports came to the limit: 12 with a limit of 10 gives 1.2. A limit of 0 can't be
  // divided by, so there 0 stands for kept and 2 for exceeded.
  reports.nearest = std::max(reports.nearest, most > 0 ? reported / most : within ? 0 : 2);
  if (!within && onBeyond) onBeyond(limit, reported, most);
  constexpr int kByChance = 10;  // in a battle: honest games on bad lines send some, too
  if (!within && sender_) Doubt(*sender_, "beyond the limit \"" + std::string(limit) + '"', kByChance);
  return within;
}
// Counted by player and reason. `byChance` is how many times are tolerated: with 10, `Doubts`
// first mentions the reason at the eleventh time.
void Battle::Doubt(const Seat& sender, const std::string& why, int byChance) {
  Doubted& doubted = doubts_[{Format("{0} ({1})", sender.vehicle.PlayerName, sender.role), why}];
  ++doubted.times;
  doubted.byChance = byChance;
}
std::string Battle::Doubts() const {
  std::string all;
  for (const auto& [what, doubted] : doubts_)
    if (doubted.times > doubted.byChance)
      all += Format("{0}{1}: {2}, {3} times", all.empty() ? "" : "; ", what.first, what.second, doubted.times);
  return all;
}
// Spectators don't keep a battle from being empty: just the seats are checked.
bool Battle::Empty() const {
  return std::ranges::none_of(seats_, [](const Seat& seat) { return seat.connection.client != nullptr; });
}

// ---- time

void Battle::After(int frames, std::function<void()> work) {
  // At least one frame ahead, so work that schedules itself again from `Tick` can't keep the loop
  // there running forever.
  due_.emplace(frame_ + std::max(1, frames), std::move(work));
}

void Battle::Step(double now) {
  // What the server does by itself from here on mustn't be blamed on the last sender, whom
  // `Within` would doubt.
  sender_ = nullptr;
  const double held = now - std::exchange(now_, now);
  if (Running() && held > kAsleep) {
    // The battle continues where it was. The clocks of games on the same computer went on, so all have to return.
    start_ += held;
  } else if (held > kHeldUp) {  // while the server was blocked it couldn't receive anything
    for (auto* list : {&seats_, &watchers_})
      for (Seat& seat : *list) seat.connection.HeldUp(held);
  }
  for (auto* list : {&seats_, &watchers_})
    for (Seat& seat : *list)
      if (seat.connection.IsLost()) {
        // Taken before `Gone`, so that `Close` reaches this client whatever happens to the seat's
        // connection.
        BattleClient& client = *seat.connection.client;
        Gone(seat);
        client.Close();
      }
  BeginIfReady();
  // A server that was blocked catches up, like its clients.
  while (Running() && now_ >= start_ + (frame_ + 1) * kFrameMs * 0.001) Tick();
}

// The order matters: the turn opens first, then delayed work runs, then vehicles move, and the
// rules in `eachFrame_` see the new places.
void Battle::Tick() {
  ++frame_;
  if (frame_ % kFramesPerTurn == 0) Gate();
  while (!due_.empty() && due_.begin()->first <= frame_) {
    // Moved out and erased before it runs, since the work may itself call `After` and change
    // `due_`.
    const auto work = std::move(due_.begin()->second);
    due_.erase(due_.begin());
    work();
  }
  FollowPaths();
  FollowVehicles();
  // Counts the frames for the player's share in the result. Who is out for good can't do more, and
  // so still counts as there.
  if (Fighting())
    for (Seat& seat : seats_) seat.there += seat.Present() || IsOut(seat);
  for (const auto& step : eachFrame_) step();
  // After all movement and rules, so that the trails hold the places with which the frame ends.
  trails->Note(*this);
  // The flag is tested and cleared just once a second, so any number of changes within it lead to
  // a single message.
  if (frame_ % kFramesPerSecond == 0 && std::exchange(statsChanged_, false)) SendStats();
  if (frame_ % kFramesPerSecond == 0 && Fighting()) DismissIdle();
}

// Turns are opened by the server's clock. Nothing waits for a slow client.
void Battle::Gate() {
  gate_ = frame_ / kFramesPerTurn;
  PROTO_FRAME_SyncAction::SCNoAction open;
  open.baseinfo.Make() = {.player_guid = 0, .lock_step_turnID = gate_};
  open.particulData.Make().runtimeAverage = 20;
  Spread(Pack(open), Playing);
}

// Players who do nothing for two minutes leave the battle, as if by the menu, and a computer player takes over their
// vehicle. Staying near a flag counts as playing, and for a while also looking around in an ambush or guiding others:
// not for longer, since a script could do it. Who has closed the game or lost the connection has as long to return, if
// others are waiting for their help.
void Battle::DismissIdle() {
  constexpr int kPatience = 120, kAmbush = 180;  // s
  constexpr float kAtFlag = 40;                  // m
  const bool helps = std::ranges::any_of(seats_, &Seat::Present);
  for (Seat& seat : seats_) {
    // Away seats are those of players who may return, still have a role and aren't out. They are
    // examined as long as anybody is present; present players while their vehicle is alive.
    const bool away = seat.connection.state == Away && !seat.role.empty() && !IsOut(seat);
    if (!quit || !(away ? helps : seat.Present() && !seat.dead)) continue;
    const int acted = std::max({seat.acted, seat.relivedAt, plan.countdown * kFramesPerSecond});
    // Looking around extends the time by at most `kAmbush` after the last action: who acted at
    // second 100 and then merely aims counts as attentive until 280, and is dismissed at 400.
    const int attentive = std::min(seat.attentive, acted + kAmbush * kFramesPerSecond);
    const int idle = (frame_ - std::max(acted, attentive)) / kFramesPerSecond;
    const auto near = [&seat](const TCircle& flag) { return Distance(PlaceOf(*flag.pos), seat.place) < kAtFlag; };
    // This runs once a second, so it acts at 120 s and, if the player is still there, at 240 s.
    // Who leaves a flag after 130 idle seconds without acting is therefore dismissed at 240. Flags
    // don't protect those who are away.
    if (idle < kPatience || idle % kPatience != 0 || (!away && std::ranges::any_of(rule.circles, near))) continue;
    To(seat, PROTO_ARENA_MAIN::TSM_ERROR{.error = eArena_Idle});
    // Within this second the player may have left, returned or been replaced. The role and the
    // state are compared, so that nobody else is dismissed.
    After(kFramesPerSecond, [this, &seat, away, role = seat.role] {  // after the message has arrived
      if (seat.role == role && away == (seat.connection.state == Away)) quit(seat);
    });
  }
}

// ---- messages

Battle::Package Battle::Pack(const proto::Record& type, const void* record, std::uint8_t cmdType,
                             std::uint8_t command) {
  const auto package = SerializeUtil::Serialize(cmdType, command, type, record);
  return {package.begin(), package.end()};
}
Battle::Package Battle::Pack(std::uint8_t cmdType, std::uint8_t command) {
  const auto package = SerializeUtil::Serialize(cmdType, command);
  return {package.begin(), package.end()};
}
// `state` is the least state of the connection that gets the package. While `End` reports,
// packages are also kept in `sent`, even for players whose client is gone.
void Battle::Send(Seat& seat, const Package& package, int state) {
  if (reports_ && !seat.earns.empty()) seat.sent.push_back(package);
  const PlayerConnection& to = seat.connection;
  if (to.client && to.state >= state && !package.empty()) to.client->Send(package);
}

void Battle::Receive(Seat& seat, const MessageObject& message, const BattleClient& from, std::size_t length) {
  BattleClient* client = seat.connection.client;
  // A seat may have got a new connection meanwhile; messages of its old client are ignored, as is
  // everything after the end.
  if (client != &from || over_) return;
  sender_ = &seat;
  try {
    seat.connection.Receive(length);
    Handle(seat, message);
  } catch (const TooLate&) {
  } catch (const Contradiction& refused) {
    // The message is dropped, and the battle goes on. Until `CountRefusal` says that it is enough,
    // the client stays; then it leaves its seat before its connection is closed.
    ++refusals_[refused.what()];
    Doubt(seat, refused.what());
    if (!seat.connection.CountRefusal()) return;
    Leave(seat, *client);
    client->Close();
  }
}

// The order of the checks decides who may send what: loading, preparing and quitting are open to
// spectators too, and so stand before the check that stops them.
void Battle::Handle(Seat& seat, const MessageObject& message) {
  using namespace PROTO_FRAME_SyncAction;
  constexpr int kFocusLost = 999;  // `source` of a stop
  const auto is = [&](int type, int command) { return message.Is(type, command); };
  if (is(CMD_TYPE_ARENA_LOADING, PROTO_ARENA_LOADING::CM_LOADING_PROCESS)) return Progress(seat, message);
  if (is(CMD_TYPE_ARENA_LOADING, PROTO_ARENA_LOADING::CM_SCENE_LOAD_OVER)) return SceneLoaded(seat);
  if (is(CMD_TYPE_ARENA_ACTION, CM_FRAME_PREPARE) ||
      is(CMD_TYPE_ARENA_LOGIC, PROTO_ARENA_LOGIC::CM_LOCKSTEP_RESTORE_READY))
    return Prepared(seat);
  if (is(CMD_TYPE_ARENA_LOGIC, PROTO_ARENA_LOGIC::CM_QUIT)) {
    if (quit) quit(seat);
    return;
  }
  // Spectators can't act.
  if (seat.Watches() && !is(CMD_TYPE_ARENA_ACTION, CM_NO_ACTION) &&
      !is(CMD_TYPE_ARENA_LOGIC, PROTO_ARENA_LOGIC::CM_PINGPONG))
    return;
  if (message.CmdType == CMD_TYPE_ARENA_ACTION) {
    // NoAction only shows that the client is alive.
    if (!seat.Present() || is(CMD_TYPE_ARENA_ACTION, CM_NO_ACTION)) return;
    if (const auto named = message.Rec<CSFrameAction>()) {  // NoAction by its name; all other actions have a record
      // A missing or unreadable action gives no name and is refused like an unknown one.
      const auto whole = named->action ? WholeAction::Read(named->action->detail_data) : std::nullopt;
      if (!whole || whole->name != "NoAction") Refuse("an action of an unknown name");
      return;
    }
    if (is(CMD_TYPE_ARENA_ACTION, CM_FOCUS_CHANGE_ACTION)) {
      const auto focus = message.Rec<CSFocusChangeAction>();
      // Losing the focus isn't relayed as such: the server stops the vehicle itself.
      if (focus && focus->particulData->focuseState == 0 && !seat.dead) StopAt(seat, kFocusLost);
      return;
    }
    return Forward(seat, message);
  }
  // Other commands need a loaded client, and unknown ones are ignored, whereas `Forward` refuses
  // unknown actions.
  if (seat.connection.state < Loaded) return;
  const auto handlers = handlers_.find({std::uint8_t(message.CmdType), std::uint8_t(message.Cmd)});
  if (handlers == handlers_.end()) return;
  for (const auto& handler : handlers->second) handler(seat, message);
}

// ---- state that all players see

void Battle::Flag(Seat& of, std::uint32_t flag, bool value) {
  // The seat's own list is updated as well, replacing a known flag instead of adding it twice,
  // while the message has just the change.
  const auto known = std::ranges::find(of.vehicle.flags, flag, &TFlag::flagID);
  if (known != of.vehicle.flags.end())
    known->value = value;
  else
    of.vehicle.flags.push_back({.flagID = flag, .value = value});
  TSM_UPDATE_PROP change{.RemoteID = of.id, .slotID = -1, .slotIndex = -1};
  change.flags.push_back({.flagID = flag, .value = value});
  ToAll(change);
}

void Battle::Change(Seat& of, std::vector<TProp> props) {
  // May add to the list, so it comes before the seat's copy and the message are made from it.
  AddFollowingProps(props);
  for (const TProp& prop : props) {
    const auto known = std::ranges::find(of.vehicle.props, prop.prop_id, &TProp::prop_id);
    if (known != of.vehicle.props.end())
      *known = prop;
    else
      of.vehicle.props.push_back(prop);
  }
  const TSM_UPDATE_PROP change{.RemoteID = of.id, .slotID = -1, .props = std::move(props), .slotIndex = -1};
  // Vehicles move by such values, so they must change in the same game frame on all clients. Two cases can't wait for
  // that frame: loading clients have no frames yet, and actions of a destroyed vehicle would be lost when it respawns.
  constexpr std::size_t kHead = 4;
  const Package atOnce = Pack(change);
  // Wraps the same message without its head, whose command goes into `cmd`. The stamp lies one
  // turn ahead, which gives the clients time to receive it before that frame.
  PROTO_FRAME_SyncAction::SCSyncExtendAction inStep{
      .cmd = SM_UPDATE_PROP,
      .data = std::vector<std::uint8_t>(atOnce.begin() + kHead, atOnce.end()),
      .predictGameTurn = frame_ + kFramesPerTurn};
  inStep.baseinfo.Make() = {.player_guid = std::int32_t(of.id), .lock_step_turnID = gate_};
  const Package later = Pack(inStep);
  for (auto* list : {&seats_, &watchers_})
    for (Seat& seat : *list) Send(seat, seat.Present() && !of.dead ? later : atOnce, Loaded);
}

// Each buff gets a new number, so the delayed `EndBuff` can't hit a later buff of the same kind;
// if this one was removed early, it finds nothing.
std::uint32_t Battle::Buff(Seat& on, std::uint32_t stdBuffer, int frames, std::uint32_t parameter) {
  const std::uint32_t buff = ++nextBuff_;
  TSM_ADD_BUFFER added{.RemoteID = on.id};
  added.buffers.push_back({.BufferID = buff,
                           .StdBufferID = stdBuffer,
                           .BufferTime = std::uint32_t(frames * kFrameMs),
                           .HitParameter = parameter});
  on.buffs[buff] = {stdBuffer, parameter, frame_ + frames};
  ToAll(added);
  After(frames, [this, &on, buff] { EndBuff(on, buff); });
  return buff;
}

// Never shortens a buff. The earlier `EndBuff` remains scheduled: a buff until frame 150 that is
// extended at 120 by 60 lasts until 180, so the call at 150 does nothing and the new one at 180
// ends it.
void Battle::Extend(Seat& on, std::uint32_t buff, int frames) {
  const auto found = on.buffs.find(buff);
  if (found == on.buffs.end() || found->second.until >= frame_ + frames) return;
  found->second.until = frame_ + frames;
  TSM_UPDATE_BUFFER longer{.RemoteID = on.id};
  longer.buffers.push_back({.BufferID = buff,
                            .StdBufferID = found->second.stdBuffer,
                            .BufferTime = std::uint32_t(frames * kFrameMs),
                            .HitParameter = found->second.parameter});
  ToAll(longer);
  After(frames, [this, &on, buff] { EndBuff(on, buff); });
}

// Ends the buff, unless it was prolonged.
void Battle::EndBuff(Seat& on, std::uint32_t buff) {
  const auto found = on.buffs.find(buff);
  if (found != on.buffs.end() && found->second.until <= frame_) Unbuff(on, buff);
}

void Battle::Unbuff(Seat& on, std::uint32_t buff) {
  // Removing it twice is harmless, and clients are told once.
  if (!on.buffs.erase(buff)) return;
  TSM_REMOVE_BUFFER removed{.RemoteID = on.id};
  removed.buffers.push_back(buff);
  ToAll(removed);
}

// Owner and number are set here, whatever the caller has filled in. The returned number is what
// `Untrap` and `FindTrap` take.
std::uint32_t Battle::Trap(Seat& owner, TTrap trap) {
  trap.RemoteID = owner.id;
  trap.trapID = ++nextTrap_;
  traps_[trap.trapID] = trap;
  TSM_NEW_TRAP laid;
  laid.traps.push_back(trap);
  ToAll(laid);
  return trap.trapID;
}

void Battle::Untrap(std::uint32_t trap) {
  if (!traps_.erase(trap)) return;
  TSM_DEL_TRAP gone;
  gone.trapID.push_back(trap);
  ToAll(gone);
}

// The pointer leads into `traps_`: don't keep it beyond the trap's removal.
const TTrap* Battle::FindTrap(std::uint32_t trap) const {
  const auto found = traps_.find(trap);
  return found == traps_.end() ? nullptr : &found->second;
}

// Stats only grow, and stop at the largest 32-bit value instead of wrapping to 0. The player sees
// the new value at once, the others get the main ones with the next `SendStats`.
void Battle::Count(Seat& of, BATTLEPROP::EBattleStat stat, std::int64_t more) {
  if (more <= 0) return;
  std::uint32_t& value = of.stats[stat];
  value = std::uint32_t(std::min<std::int64_t>(std::int64_t(value) + more, 0xffffffff));
  statsChanged_ = true;
  TSM_BATTLE_STAT_SELF own;
  own.stats.push_back({.statID = std::uint32_t(stat), .value = value});
  if (of.connection.state >= Loaded) To(of, own);
}

void Battle::SendStats() {
  TSM_BATTLE_STAT all;
  for (const Seat& seat : seats_) {
    all.stats.push_back({.roleIndex = seat.id,
                         .killCount = seat.Stat(BATTLEPROP::EBattleStatAtkKill),
                         .atkCount = seat.Stat(BATTLEPROP::EBattleStatAtkOut),
                         .assistAtk = seat.Stat(BATTLEPROP::EBattleStatAssistAtk),
                         .die = seat.Stat(BATTLEPROP::EBattleStatDie)});
  }
  ToAll(all);
}

void Battle::Score(std::uint32_t camp, std::uint32_t score) {
  // There are two scores, chosen by the camp's parity: camp 1 uses index 1, camp 2 index 0. The
  // result has them in this order.
  score_[camp % 2] = score;
  ToAll(TSM_BATTLE_SCORE{.camp = camp, .score = score});
}

// ---- the end

void Battle::Report(const BattleResult& result) {
  TSM_BATTLE_REPORT message{.battleID = id, .winnerCamp = result.winner, .matchMode = std::uint32_t(plan.matchMode)};
  for (const BattleResult::Of& of : result.seats) message.reports.push_back(of.report);
  message.battleScore.assign(result.score.begin(), result.score.end());
  message.winReason = std::uint32_t(result.reason);
  message.mapId = plan.map.id;
  message.battleEndServerTime = std::uint64_t(Clock::UnixTime());
  ToAll(message);
}

// `seconds`: duration of the fight.
static BattleResult::Of ResultOf(const Seat& seat, std::int64_t seconds) {
  const auto frames = float(seconds * Battle::kFramesPerSecond);
  // `share` is the part of the fight for which the player was there: 4500 of 9000 frames give 0.5.
  // `seconds` is rounded down, so `there` can be slightly larger, hence the limit of 1; a fight of
  // 0 seconds gives 1 without a division.
  BattleResult::Of of{.role = seat.earns,
                      .id = seat.id,
                      .camp = seat.camp,
                      .stats = seat.stats,
                      .driven = seat.driven,
                      .orders = seat.orders,
                      .deserted = seat.deserted,
                      .killedItself = seat.dead && seat.killedItself,
                      .share = seconds > 0 ? std::min(1.0f, float(seat.there) / frames) : 1,
                      .raceTime = seat.raceTime,
                      .raceRank = seat.raceRank};
  TRoleReport& report = of.report;
  report.roleName = seat.vehicle.PlayerName;
  // Seats for which nobody earns anything need an id too, and get one from their number, such as
  // "ai7".
  report.roleID = seat.earns.empty() ? "ai" + std::to_string(seat.id) : seat.earns;
  report.level = seat.player.Level;
  report.vipLevel = seat.player.vip_level;
  report.army_name = report.armyGroup = seat.player.army_name;
  report.camp = seat.camp;
  report.stdVehicleID = seat.vehicle.StdVehicleID;
  report.vehicleRank = seat.grade;
  for (const auto& [stat, value] : seat.stats) report.stats.push_back({.statID = std::uint32_t(stat), .value = value});
  // Just the kinds of currency are set here, not the amounts.
  report.exp.Make().currencyType = PROTO_ITEMPACK::CurrencyType_Exp;
  report.gold.Make().currencyType = PROTO_ITEMPACK::CurrencyType_Silver;
  report.countryId = seat.player.Country;
  report.rankScore = std::int32_t(seat.player.rankScore);
  report.noFule = seat.player.noFule;
  report.ai = seat.earns.empty();
  report.teamMatch = seat.team;
  report.scuffle_score = seat.points;
  report.titles.assign(seat.player.titles.begin(), seat.player.titles.end());
  return of;
}

// Works once: later calls return at the top. A battle that ends during the countdown has 0
// seconds, not a negative duration.
void Battle::End(std::uint32_t winner, BATTLEPROP::EBattleWinReason reason) {
  if (over_) return;
  BattleResult result{.battle = id,
                      .matchMode = plan.matchMode,
                      .map = plan.map.id,
                      .winner = winner,
                      .reason = reason,
                      .score = {score_[0], score_[1]},
                      .seconds = std::max(0, frame_ / kFramesPerSecond - plan.countdown)};
  for (const Seat& seat : seats_) {
    result.seats.push_back(ResultOf(seat, result.seconds));
    result.seats.back().present = seat.connection.client != nullptr;
  }
  // Needs the complete list of seats, and precedes `plan.ended` and the report, which both get the
  // finished result.
  PlaceBest(result);
  if (plan.ended) plan.ended(result);
  // From here until it is reset, `Send` also keeps what it sends for the players.
  reports_ = true;
  if (report)
    report(result);
  else
    Report(result);
  reports_ = false;
  // The stop follows the report, and `over_` is set after both.
  Spread(Pack(CMD_TYPE_ARENA_LOGIC, SM_BATTLE_STOP), Loaded);
  over_ = true;
  if (finished) finished();
}

}  // namespace localserver
