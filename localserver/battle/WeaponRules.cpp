// Shots and hits. The shooter's client reports what it fired and what it hit; the server checks whether that is
// possible, and computes the damage.
#include "localserver/battle/Battle.h"
#include "localserver/battle/Buffs.h"
#include "localserver/battle/LateReports.h"
#include "localserver/battle/Magazine.h"
#include "localserver/battle/Plates.h"
#include "localserver/battle/Traps.h"
#include "localserver/battle/WeaponStats.h"
#include "protocol/PROTO_FRAME_SyncAction.h"
#include "rules/battle/BattleProps.h"
#include "rules/battle/Firepower.h"
#include "rules/battle/WayGrid.h"
#include "rules/battle/WeaponValues.h"
#include "rules/garage/EquipRules.h"
#include "tables/ids.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <memory>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;
using PROTO_FRAME_SyncAction::SCSkillCastAction;
using PROTO_FRAME_SyncAction::SSkillCastData;

namespace {

constexpr int kKept = 15 * Battle::kFramesPerSecond;  // frames for which a shell may fly
constexpr int kJitter = Battle::kFramesPerSecond;     // frames by which the connection may delay a shot
constexpr int kLaunched = 8;                          // frames by which a shell may be ahead of its shot
constexpr float kReach = 15, kSplash = 3;             // metres: by which a vehicle may have moved; around an explosion

struct Gun {
  int power = 0;
  float reload = 0;            // frames between two shots
  int shells = 1;              // per shot
  float range = 0, speed = 0;  // metres, and metres a frame
  bool bursts = false;         // damages all vehicles in an area, not only the one that it hits; flies over hills
  bool follows = false;        // its missiles can follow a target
  float reach = 0;             // metres by which a hit may be away from the vehicle's last position
  HitBy with;
};
// A shot that all players see, or one of its shells.
struct Shot {
  int frame = 0;  // in which it arrived here
  int stamp = 0;  // the game frame in which it is fired on all clients
  Place from;
  TPosition aim;
  Gun gun;
  int shells = 0;  // that have to be reported yet
  int target = 0;  // the vehicle that its missiles follow
};

// A weapon on its vehicle.
struct Mount {
  Gun gun;
  Magazine magazine;
  bool fits = false;                      // `gun` has the values of the vehicle's record
  float next = 0;                         // frame from which the next shot is accepted
  std::map<std::uint32_t, Shot> shown{};  // the last shots, by their timestamps
};

// More powerful shells that an ability has loaded for the next shot.
struct Special {
  int percent = 0;
  std::uint32_t vehicle = 0;  // StdVehicle: not the player's next one
};

struct Weapons {
  using Key = std::pair<std::uint32_t, std::uint32_t>;
  std::map<Key, Mount> mounts;          // by vehicle and slot
  std::map<Key, Special> specials;      // by vehicle and type of weapon
  std::map<Key, Shot> shells;           // by vehicle and shell
  std::map<std::uint32_t, int> covers;  // hit points of walls that were hit, by their numbers
  std::map<std::uint32_t, int> tracks;  // frame from which the vehicle's tracks can be torn again
};

// Null when the vehicle has no such weapon. Armour plates are listed with them.
Mount* MountOf(Weapons& weapons, const Seat& seat, std::uint32_t slot) {
  const auto weapon = std::ranges::find(seat.vehicle.weapons, slot, &TWEAPON_INFO::index);
  const auto* equip = weapon == seat.vehicle.weapons.end() ? nullptr : GetMetaData<StdEquip>(weapon->stdid);
  if (!equip || IsPlate(int(equip->Type))) return nullptr;
  Mount& mount = weapons.mounts[{seat.id, slot}];
  const bool other = mount.gun.with.weaponId != weapon->stdid;
  if (mount.fits && !other) return &mount;
  const WeaponValues values = ValuesOf(seat.vehicle.StdVehicleID, *weapon);
  const auto* place = GetMetaData<StdEquipSlot>(VehicleSlot(seat.vehicle.StdVehicleID, int(slot)));
  const bool bursts = equip->Type == std::int64_t(EVehicleEquipmentType::Equipment_Artillery) ||
                      equip->Type == std::int64_t(EVehicleEquipmentType::Equipment_CassetteArtillery);
  mount.gun = {.power = values.Damage,
               .reload = (values.BulletCount > 1 ? values.CachedPreFireCD : values.CachedTotolReloadCD) * kReloaded *
                         Battle::kFramesPerSecond,
               .shells = ShellsOf(*equip, place),
               .range = values.FireDistanceMax,
               .speed = std::max(values.BulletSpeed, values.BulletMaxSpeed) / Battle::kFramesPerSecond,
               .bursts = bursts,
               .follows = equip->Type == std::int64_t(EVehicleEquipmentType::Equipment_Missile),
               .reach = bursts ? values.WeaponDamageRadius + kSplash : kReach,
               .with = {.equipType = std::uint32_t(equip->Type), .weaponId = weapon->stdid}};
  if (other)
    mount.magazine = Magazine(values);
  else
    mount.magazine.Fit(values);
  mount.fits = true;
  return &mount;
}

// Racers only have their first kind of weapon, and none behind the finish.
bool MayUse(const Seat& player, const Gun& gun) {
  const auto* first = GetMetaData<StdEquip>(player.vehicle.weapons.front().stdid);
  const bool isFirst = first && std::uint32_t(first->Type) == gun.with.equipType;
  return !player.raceTime && (isFirst || !player.battle.plan.IsRace());
}

// Corrects the number of rounds in the driver's client. `since`: frames for which an empty weapon has been reloading.
void SendRounds(Battle& battle, Seat& driver, std::uint32_t slot, int rounds, float since = 0) {
  battle.To(driver, TSM_WEAPON_STATUS{.RemoteID = driver.id,
                                      .slotID = std::uint32_t(VehicleSlot(driver.vehicle.StdVehicleID, int(slot))),
                                      .bulletCount = std::uint32_t(rounds),
                                      .reloading = rounds == 0,
                                      .enable = true,
                                      .elapsingCDTime = std::uint32_t(since * float(Battle::kFrameMs))});
}

// The gun with the shells of its next shot.
Gun WithShells(Weapons& weapons, const Seat& shooter, Gun gun) {
  const auto special = weapons.specials.extract({shooter.id, gun.with.equipType});
  if (special && special.mapped().vehicle == shooter.vehicle.StdVehicleID)
    gun.power += gun.power * special.mapped().percent / 100;
  return gun;
}

// Metres between a place and the way of a shell, as all players see it.
float BesideWay(const Place& from, const TPosition& aim, const TPosition& at) {
  const float x = aim.x - from.x, z = aim.z - from.z, length = std::hypot(x, z);
  const float toX = at.x - from.x, toZ = at.z - from.z;
  const bool ahead = x * toX + z * toZ > 0;
  return ahead && length > 0 ? std::abs(x * toZ - z * toX) / length : std::hypot(toX, toZ);
}

// Tells those whom the shell may hit: until then, they can't jump out of its way.
void Announce(Seat& shooter, const Gun& gun, const TPosition& aim) {
  constexpr float kNear = 6;  // metres: half a vehicle, and what the gun is off
  constexpr int kShown = 3;   // frames after which the last games show the shot
  const float far = Distance(shooter.place, PlaceOf(aim)) + kNear;
  for (Seat& seat : shooter.battle.Seats()) {
    const float away = Distance(shooter.place, seat.place);
    if (seat.camp != shooter.camp && away < far && BesideWay(shooter.place, aim, PositionOf(seat.place)) < kNear)
      seat.movement.ShotAt(shooter.battle.Frame() + kShown + int(away / std::max(1.f, gun.speed)));
  }
}

// A weapon fires: the others are about to see it. Nothing happens if it has no rounds; then its hits don't count
// either. `since`: the earliest frame in which the order can have been given.
bool Fire(Battle& battle, Weapons& weapons, Seat& shooter, Mount& mount, const SSkillCastData& shot, float since) {
  const auto now = float(battle.Frame()), died = float(shooter.diedAt);
  const float loaded = std::max(mount.next, since);
  const bool isMine = mount.gun.with.equipType == std::uint32_t(EVehicleEquipmentType::Equipment_Mine);
  const auto fired =
      isMine ? loaded : mount.magazine.Take(loaded, now, shooter.Present());  // TrapRules.cpp counts mines
  if (!fired) SendRounds(battle, shooter, std::uint32_t(shot.skillid), mount.magazine.Left());
  if (!fired || (shooter.dead && *fired > died)) return false;
  mount.next = *fired + mount.gun.reload;
  std::erase_if(mount.shown, [&](const auto& one) { return battle.Frame() - one.second.frame > kKept; });
  const TPosition aim{.x = shot.targetpos->x, .y = shot.targetpos->y, .z = shot.targetpos->z};
  mount.shown[std::uint32_t(std::max(0.f, shot.timestamp))] = {.frame = battle.Frame(),
                                                               .stamp = shot.predictGameTurn,
                                                               .from = shooter.place,
                                                               .aim = aim,
                                                               .gun = WithShells(weapons, shooter, mount.gun),
                                                               .shells = mount.gun.shells,
                                                               .target = mount.gun.follows ? shot.targetid : 0};
  Announce(shooter, mount.gun, aim);
  return true;
}

// A shell has left the barrel. Those of a volley have the same timestamp.
void Launch(Battle& battle, Weapons& weapons, Seat& shooter, std::uint32_t slot, std::uint32_t tick,
            std::uint32_t shell) {
  Mount* mount = MountOf(weapons, shooter, slot);
  if (!mount) return;
  const auto shot = mount->shown.find(tick);
  if (shot == mount->shown.end() || shot->second.shells == 0) return;  // nobody has seen it
  --shot->second.shells;
  weapons.shells[{shooter.id, shell}] = shot->second;
  battle.Count(shooter, BATTLEPROP::EBattleStatAtkCount);
  if (const auto* stats = StatsOf(mount->gun.with)) battle.Count(shooter, stats->shots);
}

// Spectators see the reload of the vehicle that they watch.
template <class Message, class Report> void PassOn(Battle& battle, const Seat& from, const Report& report) {
  battle.ToWatchers(Message{.weaponSlotIndex = report.weaponSlotIndex,
                            .clientTick = report.clientTick,
                            .remoteID = from.id,
                            .enableSkill = report.enableSkill,
                            .skillIndex = report.skillIndex});
}

// A computer player wants to fire. The server tells all clients, including the one that computes the vehicle. On a bad
// connection that client keeps asking until it knows that the last round was fired.
void Cast(Battle& battle, Weapons& weapons, Seat& shooter, const TCM_AI_SKILLCAST_ACTION& request, float since) {
  Mount* mount = MountOf(weapons, shooter, std::uint32_t(request.skillid));
  if (!mount) Battle::Refuse("a gun that it doesn't have");
  if (!battle.CanAct(shooter) || float(battle.Frame() + kJitter) < mount->next) return;
  SCSkillCastAction cast;
  cast.baseinfo.Make() = {.player_guid = std::int32_t(shooter.id),
                          .lock_step_turnID = battle.Frame() / Battle::kFramesPerTurn};
  auto& data = cast.particulData.Make();
  data.predictGameTurn = battle.Frame() + 1;
  data.skillid = request.skillid;
  data.targetpos.Make() = {.x = request.targetpos->x, .y = request.targetpos->y, .z = request.targetpos->z};
  data.targetid = request.targetid;
  data.bHit = request.bHit;
  data.timestamp = request.timestamp;
  if (Fire(battle, weapons, shooter, *mount, data, since)) battle.Act(cast);
}

std::int64_t ArmourOf(const Seat& target, EHitPoint side) {  // hundredths of millimetres
  const std::uint32_t prop = side == eHitPoint_side                              ? VehicleProp::SideArmour
                             : side == eHitPoint_back || side == eHitPoint_below ? VehicleProp::RearArmour
                                                                                 : VehicleProp::FrontArmour;
  return std::max(0, FindProp(target.vehicle.props, prop).value_or(0));
}

// The direction of a hit relative to the vehicle. `ahead` is 1 straight ahead of it, `right` is 1 straight to its
// right.
struct Bearing {
  float ahead = 0, right = 0;
  Bearing(const Place& target, const Place& from) {
    const float x = from.x - target.x, z = from.z - target.z, far = std::hypot(x, z);
    if (far < kNear) return;  // too close to tell
    const float sine = std::sin(target.heading * kRadians), cosine = std::cos(target.heading * kRadians);
    ahead = (x * sine + z * cosine) / far;
    right = (x * cosine - z * sine) / far;
  }
  static constexpr float kNear = 10;  // metres
};

// The shooter's client reports which side was hit. If that side faces away from the shooter, the one that faces them is
// used instead.
TCM_BULLET_HIT_INFO Credible(TCM_BULLET_HIT_INFO hit, const Seat& target, const Place& stood, const Place& from) {
  constexpr float kHidden = -0.6f;  // the target may have turned by 37 degrees since its last report
  const Bearing to(stood, from);
  const bool flies = VehicleTypeOf(target) == ::EVehicleType::Vehicle_Helicopter;
  const auto hidden = [&](EHitArmor side) {
    return side == eHitArmor_front  ? to.ahead < kHidden
           : side == eHitArmor_back ? -to.ahead < kHidden
           : side == eHitArmor_left ? -to.right < kHidden
                                    : side == eHitArmor_right && to.right < kHidden;
  };
  const TCM_BULLET_HIT_INFO facing = HitFrom(from, target, stood);
  if (hidden(hit.HitArmor)) hit.HitArmor = facing.HitArmor;
  if (hit.HitPoint == eHitPoint_back ? hidden(eHitArmor_back) : hit.HitPoint == eHitPoint_below && !flies)
    hit.HitPoint = facing.HitPoint;
  return hit;
}

// A heavy shell into the unprotected side of a hull can tear its track or throw a wheel: the more powerful, the more
// often. After a repair the vehicle is protected for a short time.
void TearTrack(Weapons& weapons, Seat& target, Seat& shooter, const Gun& gun, EHitArmor armour) {
  constexpr std::uint32_t kSure = 5000;                  // points that always tear it
  constexpr int kPause = 13 * Battle::kFramesPerSecond;  // it can't move for 5 s of these
  constexpr std::uint32_t kLeft = 2, kRight = 3;         // the sides, as buffs name them
  using enum ::EVehicleType;
  const auto type = VehicleTypeOf(target);
  const bool rolls =
      type == Vehicle_Razi || type == Vehicle_Vavova || type == Vehicle_Artillery || type == Vehicle_EscortCar;
  const bool heavy = gun.with.equipType == std::uint32_t(EVehicleEquipmentType::Equipment_MainCannon);
  if (!rolls || !heavy || (armour != eHitArmor_left && armour != eHitArmor_right)) return;
  Battle& battle = target.battle;
  int& whole = weapons.tracks[target.id];
  if (battle.Frame() < whole || battle.Random(kSure) >= std::uint32_t(gun.power)) return;
  whole = battle.Frame() + kPause;
  GiveBuff(target, shooter, kTornTrack, armour == eHitArmor_left ? kLeft : kRight);
}

// Walls break after a certain damage, on all clients.
void HitCover(Battle& battle, Weapons& weapons, const Seat& shooter, std::uint32_t cover, int power) {
  constexpr int kWhole = 3000;
  int& left = weapons.covers.try_emplace(cover, kWhole).first->second;
  if (left <= 0) return;
  left = std::max(0, left - power);
  TSM_BULLET_HIT_BREAKABLE hit;
  hit.breakable.push_back({.BreakableID = cover, .NewHP = std::uint32_t(left), .SourceRemoteID = shooter.id});
  battle.ToAll(hit);
  if (left == 0) battle.ToAll(TSM_BREAKABLE_BROKEN{.SourceRemoteID = shooter.id, .BreakableID = {cover}});
}

// Whether the shell can have hit this. `since`: the earliest frame in which that can have been reported.
bool CanReach(const Seat& shooter, const Shot& shot, const TCM_BULLET_HIT& hit, int stamp, float since) {
  constexpr float kBeyond = 1.05f;  // factor of the range: shells fly a little further
  constexpr float kAside = 50;      // metres by which the shooter may have moved before all have heard of the shot
  constexpr float kLate = 75;       // frames; games on a line that pauses fall behind, and so do their shells
  Battle& battle = shooter.battle;
  const TPosition& at = *hit.hitPos;
  const float far = Distance(shot.from, PlaceOf(at)) - kReach;
  return battle.Within("range", far, shot.gun.range * kBeyond) &&
         battle.Within("shell's speed", far, shot.gun.speed * float(stamp - shot.stamp + kLaunched)) &&
         battle.Within("late hit", since - float(shot.frame) - far / std::max(1.f, shot.gun.speed), kLate) &&
         (shot.target == int(hit.HitInfo.front().HitRemoteID) ||
          battle.Within("hit beside the shot",
                        std::min(BesideWay(shot.from, shot.aim, at), BesideWay(shooter.place, shot.aim, at)), kAside));
}

// Metres that a straight line between two vehicles leads through the ground. The grid knows houses and bridges only as
// heights, so what is near its surface doesn't count.
float Buried(const Seat& shooter, const Place& from, const Seat& target, const Place& at) {
  constexpr float kDeep = 4, kTurret = 2.5f, kFlies = 35;  // metres
  const auto& ways = shooter.battle.plan.map.ways;
  if (!ways) return 0;
  const auto height = [&ways](const Seat& seat, const Place& place) {
    return ways->Height({place.x, place.z}) +
           (VehicleTypeOf(seat) == ::EVehicleType::Vehicle_Helicopter ? kFlies : kTurret);
  };
  const float first = height(shooter, from), last = height(target, at), far = Distance(from, at);
  float buried = 0, longest = 0;
  for (float way = 0; way < far; way += WayGrid::kCell) {
    const float part = way / far;
    const float ground = ways->Height({from.x + (at.x - from.x) * part, from.z + (at.z - from.z) * part});
    buried = ground > first + (last - first) * part + kDeep ? buried + WayGrid::kCell : 0;
    longest = std::max(longest, buried);
  }
  return longest;
}

// Missiles that follow a vehicle fly to its decoys, once all games know of these. Players can still aim at it without
// locking on.
bool IsProtected(const Seat& target, float since) {
  constexpr float kKnown = 2 * Battle::kFramesPerSecond;
  return std::ranges::any_of(target.battle.Traps(), [&](const auto& one) {
    const TTrap& trap = one.second;
    return trap.trapStdID == kDecoys && trap.RemoteID == target.id && since - float(trap.gameTurn) > kKnown;
  });
}

// `met`: an EHitTargetType. Boxes and walls have numbers, too. `since`: as for `CanReach`.
void Hit(Battle& battle, Weapons& weapons, Seat& shooter, const TCM_BULLET_HIT& report, std::uint32_t met,
         float since) {
  const auto found = weapons.shells.extract({shooter.id, report.bulletID});
  if (!found) return;
  const Shot& shot = found.mapped();
  const Gun& gun = shot.gun;
  const TPosition& at = *report.hitPos;
  const int stamp = StampOf(battle, report.gameturnID);
  std::span<const TCM_BULLET_HIT_INFO> hits = report.HitInfo;
  constexpr auto kNobody = std::uint32_t(-1);  // it has met the ground
  if (hits.empty() || hits.front().HitRemoteID == kNobody || !CanReach(shooter, shot, report, stamp, since)) return;
  if (met == EHitTargetTypeBreakable) return HitCover(battle, weapons, shooter, hits.front().HitRemoteID, gun.power);
  if (met == EHitTargetTypeTrap) {
    const TTrap* trap = battle.FindTrap(hits.front().HitRemoteID);
    if (trap && battle.shotTrap && Distance(PlaceOf(*trap->pos), PlaceOf(at)) <= kReach)
      battle.shotTrap(shooter, trap->trapID);
    return;
  }
  bool counted = false;
  constexpr std::size_t kMost = 8;  // vehicles that one explosion damages
  constexpr float kHill = 25;       // metres
  constexpr int kMoved = 10;        // frames after which all games know that the server has moved a vehicle
  for (const TCM_BULLET_HIT_INFO& hit : hits.first(std::min(hits.size(), gun.bursts ? kMost : 1))) {
    Seat* target = battle.Find(hit.HitRemoteID);
    if (!target || target->dead || target->camp == shooter.camp) continue;
    if (std::ranges::find(hits.data(), &hit, hit.HitRemoteID, &TCM_BULLET_HIT_INFO::HitRemoteID) != &hit)
      continue;                                                              // each target only once
    if (std::max(float(stamp), since) < float(target->relivedAt)) continue;  // it hit the wreck
    const Place stood = battle.trails->Nearest(*target, PlaceOf(at), stamp - kMoved);
    const float seenOn = std::max(battle.trails->GoneOn(*target), target->movement.SeenAhead());
    if (!battle.Within("hit beside the vehicle", Distance(PlaceOf(at), stood), gun.reach + seenOn)) continue;
    if (shot.target == int(target->id) && IsProtected(*target, since)) continue;
    const bool straight = !gun.bursts && !gun.follows;
    if (straight && !battle.Within("hit through a hill", Buried(shooter, shot.from, *target, stood), kHill)) continue;
    if (!std::exchange(counted, true)) {  // before `Hurt`, which may end the battle
      battle.Count(shooter, BATTLEPROP::EBattleStatAtkHit);
      if (const auto* stats = StatsOf(gun.with)) battle.Count(shooter, stats->hits);
    }
    const TCM_BULLET_HIT_INFO credible = Credible(hit, *target, stood, gun.bursts ? PlaceOf(at) : shot.from);
    const int points = HurtByHit(*target, shooter, gun.power, credible, gun.with);
    if (points > 0) TearTrack(weapons, *target, shooter, gun, credible.HitArmor);
  }
}

// Weapons with a magazine report their shells and hits together.
void Burst(Battle& battle, Weapons& weapons, Seat& shooter, const TCM_SUSTAINED_FIRE& burst, float since) {
  Mount* mount = MountOf(weapons, shooter, burst.weaponSlotIndex);
  if (mount && burst.reload) mount->magazine.Returned(float(battle.Frame()), int(burst.reload->bulletIncrease));
  for (const TBulletFire& fire : burst.fires)
    Launch(battle, weapons, shooter, burst.weaponSlotIndex, fire.clientTick, fire.bulletID);
  // One shell may hit several vehicles.
  for (std::size_t i = 0; i < burst.hits.size();) {
    const TBulletHit& first = burst.hits[i];
    TCM_BULLET_HIT hit{.bulletID = first.bulletID, .gameturnID = burst.gameTurnID};
    hit.hitPos = first.hitPos;
    for (; i < burst.hits.size() && burst.hits[i].bulletID == first.bulletID; ++i)
      hit.HitInfo.push_back(*burst.hits[i].HitInfo);
    Hit(battle, weapons, shooter, hit, first.HitInfo->targetType, since);
  }
}

// An ability shortens the reload of the vehicle's weapons of one kind, returns rounds, or loads better shells. Mines
// are handled in TrapRules.cpp.
void Load(Battle& battle, Weapons& weapons, const Supply& supply) {
  if (supply.power > 0)
    weapons.specials[{supply.seat.id, supply.equipType}] = {.percent = supply.power,
                                                            .vehicle = supply.seat.vehicle.StdVehicleID};
  if (supply.equipType == std::uint32_t(EVehicleEquipmentType::Equipment_Mine)) return;
  for (const TWEAPON_INFO& weapon : supply.seat.vehicle.weapons) {
    Mount* mount = MountOf(weapons, supply.seat, weapon.index);
    if (!mount || mount->gun.with.equipType != supply.equipType) continue;
    const std::uint32_t id = supply.seat.id,
                        slot = std::uint32_t(VehicleSlot(supply.seat.vehicle.StdVehicleID, int(weapon.index)));
    if (supply.rounds > 0) {
      mount->magazine.Add(supply.rounds);
      battle.ToAll(TSW_WEAPON_INC_BULLET{.RemoteID = id, .slotID = slot, .incCount = std::uint32_t(supply.rounds)});
    }
    if (supply.reload > 0) {
      const float frames = supply.reload * mount->gun.reload / kReloaded;
      mount->next -= frames;
      mount->magazine.Shorten(frames);
      battle.ToAll(TSM_WEAPON_DEC_RELOADCD{
          .RemoteID = id, .slotID = slot, .decTick = std::uint32_t(frames * float(Battle::kFrameMs))});
    }
  }
}

}  // namespace

::EVehicleType localserver::VehicleTypeOf(const Seat& seat) {
  const auto* row = GetMetaData<StdVehicle>(seat.vehicle.StdVehicleID);
  return row ? ::EVehicleType(row->type) : ::EVehicleType::Vehicle_None;
}

TCM_BULLET_HIT_INFO localserver::HitFrom(const Place& explosion, const Seat& target, const Place& stood) {
  const Bearing to(stood, explosion);
  TCM_BULLET_HIT_INFO hit{.HitRemoteID = target.id, .HitPoint = eHitPoint_side};
  if (std::abs(to.ahead) < std::abs(to.right)) {
    hit.HitArmor = to.right > 0 ? eHitArmor_right : eHitArmor_left;
  } else {
    hit.HitPoint = to.ahead >= 0 ? eHitPoint_front : eHitPoint_back;
    hit.HitArmor = to.ahead >= 0 ? eHitArmor_front : eHitArmor_back;
  }
  return hit;
}

int localserver::HurtByHit(Seat& target, Seat& attacker, int power, const TCM_BULLET_HIT_INFO& hit, const HitBy& with) {
  Battle& battle = target.battle;
  const std::int64_t damage = std::int64_t(power) * int(85 + battle.Random(31)) / 100;
  int points = int(damage * 20000 / (10000 + ArmourOf(target, hit.HitPoint)));
  const bool critical = battle.Random(10) == 0;
  if (critical) points += points / 2;
  const EDamageType type = critical ? eDamage_BaoJi : eDamage_Normal;
  HitBy where = with;
  where.side = hit.HitArmor;
  return battle.Hurt(target, attacker, points, type, where);
}

void WeaponRules(Battle& battle) {
  const auto weapons = std::make_shared<Weapons>();
  battle.fires = [&battle, weapons](const Seat& client, Seat& shooter, const SSkillCastData& shot) {
    Mount* mount = MountOf(*weapons, shooter, std::uint32_t(shot.skillid));
    return mount && MayUse(shooter, mount->gun) &&
           battle.Within("early shot", mount->next - float(battle.Frame()), kJitter) &&
           Fire(battle, *weapons, shooter, *mount, shot, client.connection.SentSince());
  };
  const auto launch = [&battle, weapons](Seat& shooter, const TCM_BULLET_FIRE& fire) {
    Launch(battle, *weapons, shooter, fire.weaponSlotIndex, fire.clientTick, fire.bulletID);
  };
  const auto hit = [&battle, weapons](const Seat& client, Seat& shooter, const TCM_BULLET_HIT& report) {
    Hit(battle, *weapons, shooter, report, report.targetType, client.connection.SentSince());
  };
  const auto burst = [&battle, weapons](const Seat& client, Seat& shooter, const TCM_SUSTAINED_FIRE& report) {
    Burst(battle, *weapons, shooter, report, client.connection.SentSince());
  };
  battle.On([launch](Seat& from, const TCM_BULLET_FIRE& fire) { launch(from, fire); });
  battle.On(
      [hit](Seat& from, const TCM_BULLET_HIT& report) { hit(from, from.Computes(report.bulletOwnerID), report); });
  battle.On([burst](Seat& from, const TCM_SUSTAINED_FIRE& report) { burst(from, from, report); });
  battle.On(
      [launch](Seat& from, const TCM_AI_BULLET_FIRE& fire) { launch(from.Computes(fire.remoteID), *fire.bulletFire); });
  battle.On([hit](Seat& from, const TCM_AI_BULLET_HIT& report) {
    hit(from, from.Computes(report.remoteID), *report.bulletHit);
  });
  battle.On([burst](Seat& from, const TCM_AI_SUSTAINED_FIRE& report) {
    burst(from, from.Computes(report.remoteID), *report.sustainedFire);
  });
  battle.On([&battle, weapons](Seat& from, const TCM_WEAPON_RELOAD_BEGIN& report) {
    if (MountOf(*weapons, from, report.weaponSlotIndex)) PassOn<TSM_WEAPON_RELOAD_BEGIN>(battle, from, report);
  });
  battle.On([&battle, weapons](Seat& from, const TCM_WEAPON_RELOAD_END& report) {
    Mount* mount = MountOf(*weapons, from, report.weaponSlotIndex);
    if (!mount) return;
    mount->magazine.Filled(float(battle.Frame()));
    PassOn<TSM_WEAPON_RELOAD_END>(battle, from, report);
  });
  battle.On([&battle, weapons](Seat& from, const TCM_AI_SKILLCAST_ACTION& request) {
    Cast(battle, *weapons, from.Drives(request.remoteID), request, from.connection.SentSince());
  });
  battle.OnJoin([&battle, weapons](Seat& newcomer) {
    for (auto& [key, mount] : weapons->mounts)
      if (key.first == newcomer.id) mount.fits = false;  // the player may have another vehicle now
    // A game that was started again takes all weapons for loaded.
    for (const TWEAPON_INFO& weapon : newcomer.vehicle.weapons) {
      if (!weapons->mounts.contains({newcomer.id, weapon.index})) continue;
      Mount* mount = MountOf(*weapons, newcomer, weapon.index);
      if (!mount) continue;
      const float since = mount->magazine.Rest(float(battle.Frame()));
      if (!mount->magazine.Full()) SendRounds(battle, newcomer, weapon.index, mount->magazine.Left(), since);
    }
    TSM_BREAKABLE_BROKEN broken{.IsRelogin = true};
    for (const auto& [cover, left] : weapons->covers)
      if (left <= 0) broken.BreakableID.push_back(cover);
    if (!broken.BreakableID.empty()) battle.To(newcomer, broken);
  });
  battle.OnRelive([weapons](const Seat& back) {  // with full magazines, maybe in another vehicle
    std::erase_if(weapons->mounts, [&](const auto& one) { return one.first.first == back.id; });
  });
  battle.OnSupply([&battle, weapons](const Supply& supply) { Load(battle, *weapons, supply); });
  battle.EachFrame([&battle, weapons] {
    // Shells that hit nothing are never reported.
    if (battle.Frame() % kKept == 0)
      std::erase_if(weapons->shells, [&](const auto& one) { return battle.Frame() - one.second.frame > kKept; });
  });
}
