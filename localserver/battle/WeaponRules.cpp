// Shots and hits. The shooter's client reports what it fired and what it hit; the server checks whether that is
// possible, and computes the damage.
#include "localserver/battle/Battle.h"
#include "localserver/battle/Buffs.h"
#include "localserver/battle/LateReports.h"
#include "localserver/battle/Magazine.h"
#include "localserver/battle/Plates.h"
#include "localserver/battle/WeaponStats.h"
#include "protocol/PROTO_FRAME_SyncAction.h"
#include "rules/battle/BattleProps.h"
#include "rules/battle/Firepower.h"
#include "rules/battle/WeaponValues.h"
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

namespace {

constexpr int kKept = 15 * Battle::kFramesPerSecond;  // frames for which a shell may fly
constexpr int kJitter = Battle::kFramesPerSecond;     // frames by which the connection may delay a shot
constexpr int kLaunched = 8;                          // frames by which a shell may be ahead of its report
constexpr float kTogether = 8;                        // frames after which a magazine's shots are reported
constexpr float kReach = 15, kSplash = 3;             // metres: by which a vehicle may have moved; around an explosion

struct Gun {
  int power = 0;
  float reload = 0;            // frames between two shots
  int shells = 1;              // per shot
  float range = 0, speed = 0;  // metres, and metres a frame
  bool bursts = false;         // damages all vehicles in an area, not only the one that it hits
  float reach = 0;             // metres by which a hit may be away from the vehicle's last position
  HitBy with;
};
struct Shot {
  int frame = 0;  // in which the report arrived
  int stamp = 0;  // the shooter's game frame
  Place from;
  Gun gun;
};

// A weapon on its vehicle.
struct Mount {
  Gun gun;
  Magazine magazine, granted;  // rounds by the reported shots; rounds by the orders to fire that computer players get
  bool fits = false;           // `gun` has the values of the vehicle's record
  std::uint32_t tick = 0;      // timestamp of the last shot
  float next = 0;              // frame from which the next shot is accepted
  int shells = 0;              // of this shot
  float cast = 0;              // frame from which the next order to fire is given
};

// More powerful shells that an ability has loaded for the next shot.
struct Special {
  int percent = 0;
  int loaded = 0;                       // frame
  std::uint32_t vehicle = 0;            // StdVehicle: not the player's next one
  std::optional<std::uint32_t> tick{};  // timestamp of the shot that has them
};

struct Weapons {
  using Key = std::pair<std::uint32_t, std::uint32_t>;
  std::map<Key, Mount> mounts;          // by vehicle and slot
  std::map<Key, Special> specials;      // by vehicle and type of weapon
  std::map<Key, Shot> shots;            // by vehicle and shell
  std::map<std::uint32_t, int> covers;  // hit points of walls that were hit, by their numbers
  std::map<std::uint32_t, int> tracks;  // frame from which the vehicle's tracks can be torn again
  Clocks clocks;
  Trails trails;
};

// Null when the vehicle has no such weapon.
Mount* MountOf(Weapons& weapons, const Seat& seat, std::uint32_t slot) {
  const auto weapon = std::ranges::find(seat.vehicle.weapons, slot, &TWEAPON_INFO::index);
  const auto* equip = weapon == seat.vehicle.weapons.end() ? nullptr : GetMetaData<StdEquip>(weapon->stdid);
  if (!equip) return nullptr;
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
               .reach = bursts ? values.WeaponDamageRadius + kSplash : kReach,
               .with = {.equipType = std::uint32_t(equip->Type), .weaponId = weapon->stdid}};
  if (other)
    mount.magazine = mount.granted = Magazine(values);
  else {
    mount.magazine.Fit(values);
    mount.granted.Fit(values);
  }
  mount.fits = true;
  return &mount;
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

// The gun with the shells of this shot. `when`: the frame in which it was fired, which may be before they were loaded.
Gun WithShells(Weapons& weapons, const Seat& shooter, Gun gun, std::uint32_t tick, float when) {
  constexpr float kRounding = 1;
  const auto special = weapons.specials.find({shooter.id, gun.with.equipType});
  if (special == weapons.specials.end() || when + kRounding < float(special->second.loaded)) return gun;
  if (special->second.vehicle == shooter.vehicle.StdVehicleID && special->second.tick.value_or(tick) == tick) {
    special->second.tick = tick;
    gun.power += gun.power * special->second.percent / 100;
  } else {
    weapons.specials.erase(special);
  }
  return gun;
}

// A volley's shells have the same tick: they are one shot.
void Fire(Battle& battle, Weapons& weapons, const Seat& client, Seat& shooter, std::uint32_t slot,
          const TCM_BULLET_FIRE& shot) {
  Mount* mount = MountOf(weapons, shooter, slot);
  if (!mount || !battle.Fighting()) return;
  const float when = weapons.clocks.FrameOf(client, shooter, shot.clientTick), died = float(shooter.diedAt);
  // The last shots of a destroyed vehicle may still have to be reported. Earlier ones would have been.
  if (shooter.dead && (when > died || when < died - kTogether)) return;
  if (shot.clientTick != mount->tick || mount->next == 0) {
    // A shot is ignored if the weapon can't be loaded yet, and so are its hits.
    if (when + float(kJitter) < mount->next) return;
    // Delays of the connection are accepted, but don't make the next shot possible earlier.
    const auto fired = mount->magazine.Take(std::max(mount->next, when));
    if (shooter.dead && fired.value_or(died + 1) > died) return;  // it can't have been loaded in time
    if (!fired) return SendRounds(battle, shooter, slot, mount->magazine.Left());
    mount->tick = shot.clientTick;
    mount->next = *fired + mount->gun.reload;
    mount->shells = 0;
  }
  if (++mount->shells > mount->gun.shells) return;
  weapons.shots[{shooter.id, shot.bulletID}] = {.frame = battle.Frame(),
                                                .stamp = StampOf(battle, shot.gameturnID),
                                                .from = shooter.place,
                                                .gun = WithShells(weapons, shooter, mount->gun, shot.clientTick, when)};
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
void Cast(Battle& battle, Weapons& weapons, Seat& shooter, const TCM_AI_SKILLCAST_ACTION& request) {
  Mount* mount = MountOf(weapons, shooter, std::uint32_t(request.skillid));
  if (!mount) Battle::Refuse("a gun that it doesn't have");
  const float now = float(battle.Frame());
  if (!battle.CanAct(shooter) || now + kJitter < mount->cast) return;
  const auto fires = mount->granted.Take(std::max(mount->cast, now));
  if (!fires) return;
  mount->cast = *fires + mount->gun.reload;
  PROTO_FRAME_SyncAction::SCSkillCastAction cast;
  cast.baseinfo.Make() = {.player_guid = std::int32_t(shooter.id),
                          .lock_step_turnID = battle.Frame() / Battle::kFramesPerTurn};
  auto& data = cast.particulData.Make();
  data.predictGameTurn = battle.Frame() + 1;
  data.skillid = request.skillid;
  data.targetpos.Make() = {.x = request.targetpos->x, .y = request.targetpos->y, .z = request.targetpos->z};
  data.targetid = request.targetid;
  data.bHit = request.bHit;
  data.timestamp = request.timestamp;
  battle.Act(cast);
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
  const EHitArmor faces = std::abs(to.ahead) >= std::abs(to.right) ? to.ahead >= 0 ? eHitArmor_front : eHitArmor_back
                          : to.right > 0                           ? eHitArmor_right
                                                                   : eHitArmor_left;
  if (hidden(hit.HitArmor)) hit.HitArmor = faces;
  const bool wrong =
      hit.HitPoint == eHitPoint_back ? hidden(eHitArmor_back) : hit.HitPoint == eHitPoint_below && !flies;
  if (wrong)
    hit.HitPoint = faces == eHitArmor_front  ? eHitPoint_front
                   : faces == eHitArmor_back ? eHitPoint_back
                                             : eHitPoint_side;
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
  if (!rolls || !heavy || target.dead || (armour != eHitArmor_left && armour != eHitArmor_right)) return;
  Battle& battle = target.battle;
  int& whole = weapons.tracks[target.id];
  if (battle.Frame() < whole || battle.Random(kSure) >= std::uint32_t(std::max(0, gun.power))) return;
  whole = battle.Frame() + kPause;
  GiveBuff(target, shooter, kTornTrack, armour == eHitArmor_left ? kLeft : kRight);
}

// Walls break after a certain damage, on all clients.
void HitCover(Battle& battle, Weapons& weapons, const Seat& shooter, std::uint32_t cover, int power) {
  constexpr int kWhole = 3000;
  constexpr std::uint32_t kMost = 1000;  // walls on a map
  if (cover == 0 || cover > kMost) return;
  int& left = weapons.covers.try_emplace(cover, kWhole).first->second;
  if (left <= 0) return;
  left = std::max(0, left - power);
  TSM_BULLET_HIT_BREAKABLE hit;
  hit.breakable.push_back({.BreakableID = cover, .NewHP = std::uint32_t(left), .SourceRemoteID = shooter.id});
  battle.ToAll(hit);
  if (left == 0) battle.ToAll(TSM_BREAKABLE_BROKEN{.SourceRemoteID = shooter.id, .BreakableID = {cover}});
}

// Whether the shell can be at this position by then.
bool CanReach(const Shot& shot, const TPosition& at, int stamp) {
  const float far = Distance(shot.from, {at.x, at.y, at.z}) - kReach;
  constexpr float kBeyond = 1.05f;  // factor of the range: shells fly a little further
  return far <= shot.gun.range * kBeyond && far <= shot.gun.speed * float(stamp - shot.stamp + kLaunched);
}

// `met`: an EHitTargetType. Boxes and walls have numbers, too.
void Hit(Battle& battle, Weapons& weapons, Seat& shooter, const TCM_BULLET_HIT& report, std::uint32_t met) {
  const auto found = weapons.shots.extract({shooter.id, report.bulletID});
  if (!found || battle.Frame() - found.mapped().frame > kKept) return;
  const Shot& shot = found.mapped();
  const Gun& gun = shot.gun;
  const TPosition& at = *report.hitPos;
  const int stamp = StampOf(battle, report.gameturnID);
  std::span<const TCM_BULLET_HIT_INFO> hits = report.HitInfo;
  if (hits.empty() || !CanReach(shot, at, stamp)) return;
  if (met == EHitTargetTypeBreakable) return HitCover(battle, weapons, shooter, hits.front().HitRemoteID, gun.power);
  if (met == EHitTargetTypeTrap) {
    const TTrap* trap = battle.FindTrap(hits.front().HitRemoteID);
    if (trap && battle.shotTrap && Distance(PlaceOf(*trap->pos), PlaceOf(at)) <= kReach)
      battle.shotTrap(shooter, trap->trapID);
    return;
  }
  bool counted = false;
  constexpr std::size_t kMost = 8;  // vehicles that one explosion damages
  for (const TCM_BULLET_HIT_INFO& hit : hits.first(std::min(hits.size(), gun.bursts ? kMost : 1))) {
    Seat* target = battle.Find(hit.HitRemoteID);
    if (!target || target->dead || target->camp == shooter.camp) continue;
    if (std::ranges::find(hits.data(), &hit, hit.HitRemoteID, &TCM_BULLET_HIT_INFO::HitRemoteID) != &hit)
      continue;  // each target only once
    const Place stood = weapons.trails.Nearest(*target, PlaceOf(at), stamp);
    const float seenOn = std::max(weapons.trails.GoneOn(*target), target->SeenAhead());
    if (!(Distance(PlaceOf(at), stood) <= gun.reach + seenOn)) continue;
    if (!std::exchange(counted, true)) {  // before `Hurt`, which may end the battle
      battle.Count(shooter, BATTLEPROP::EBattleStatAtkHit);
      if (const auto* stats = StatsOf(gun.with)) battle.Count(shooter, stats->hits);
    }
    const TCM_BULLET_HIT_INFO credible = Credible(hit, *target, stood, gun.bursts ? PlaceOf(at) : shot.from);
    const int points = HurtByHit(*target, shooter, gun.power, credible, gun.with);
    if (points > 0) TearTrack(weapons, *target, shooter, gun, credible.HitArmor);
  }
}

// Weapons with a magazine report their shots and hits together. These shots have no frames of their own.
void Burst(Battle& battle, Weapons& weapons, const Seat& client, Seat& shooter, const TCM_SUSTAINED_FIRE& burst) {
  Mount* mount = MountOf(weapons, shooter, burst.weaponSlotIndex);
  if (mount && burst.reload)
    mount->magazine.Returned(float(battle.Frame()), int(std::min(burst.reload->bulletIncrease, 1000u)));
  weapons.clocks.FrameOf(client, shooter, burst.clientTick);  // notes the latency, since the shots are older
  const int turn = StampOf(battle, burst.gameTurnID);
  for (const TBulletFire& shot : burst.fires) {
    const auto ago =
        int(std::min(burst.clientTick - std::min(burst.clientTick, shot.clientTick), 1000u)) / Battle::kFrameMs;
    Fire(battle, weapons, client, shooter, burst.weaponSlotIndex,
         {.gameturnID = turn - ago, .clientTick = shot.clientTick, .bulletID = shot.bulletID});
  }
  // One shell may hit several vehicles.
  for (std::size_t i = 0; i < burst.hits.size();) {
    const TBulletHit& first = burst.hits[i];
    TCM_BULLET_HIT hit{.bulletID = first.bulletID, .gameturnID = turn};
    hit.hitPos = first.hitPos;
    for (; i < burst.hits.size() && burst.hits[i].bulletID == first.bulletID; ++i)
      hit.HitInfo.push_back(*burst.hits[i].HitInfo);
    Hit(battle, weapons, shooter, hit, first.HitInfo->targetType);
  }
}

// An ability shortens the reload of the vehicle's weapons of one kind, returns rounds, or loads better shells. Mines
// are handled in TrapRules.cpp.
void Load(Battle& battle, Weapons& weapons, const Supply& supply) {
  if (supply.power > 0)
    weapons.specials[{supply.seat.id, supply.equipType}] = {
        .percent = supply.power, .loaded = battle.Frame(), .vehicle = supply.seat.vehicle.StdVehicleID};
  if (supply.equipType == std::uint32_t(EVehicleEquipmentType::Equipment_Mine)) return;
  for (const TWEAPON_INFO& weapon : supply.seat.vehicle.weapons) {
    Mount* mount = MountOf(weapons, supply.seat, weapon.index);
    if (!mount || mount->gun.with.equipType != supply.equipType) continue;
    const std::uint32_t id = supply.seat.id,
                        slot = std::uint32_t(VehicleSlot(supply.seat.vehicle.StdVehicleID, int(weapon.index)));
    if (supply.rounds > 0) {
      mount->magazine.Add(supply.rounds);
      mount->granted.Add(supply.rounds);
      battle.ToAll(TSW_WEAPON_INC_BULLET{.RemoteID = id, .slotID = slot, .incCount = std::uint32_t(supply.rounds)});
    }
    if (supply.reload > 0) {
      const float frames = supply.reload * mount->gun.reload / kReloaded;
      mount->next -= frames;
      mount->cast -= frames;
      mount->magazine.Shorten(frames);
      mount->granted.Shorten(frames);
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
  const auto fire = [&battle, weapons](const Seat& client, Seat& shooter, const TCM_BULLET_FIRE& shot) {
    Fire(battle, *weapons, client, shooter, shot.weaponSlotIndex, shot);
  };
  const auto hit = [&battle, weapons](Seat& shooter, const TCM_BULLET_HIT& report) {
    Hit(battle, *weapons, shooter, report, report.targetType);
  };
  const auto burst = [&battle, weapons](const Seat& client, Seat& shooter, const TCM_SUSTAINED_FIRE& report) {
    Burst(battle, *weapons, client, shooter, report);
  };
  battle.On([fire](Seat& from, const TCM_BULLET_FIRE& shot) { fire(from, from, shot); });
  battle.On([hit](Seat& from, const TCM_BULLET_HIT& report) { hit(from.Computes(report.bulletOwnerID), report); });
  battle.On([burst](Seat& from, const TCM_SUSTAINED_FIRE& report) { burst(from, from, report); });
  battle.On([fire](Seat& from, const TCM_AI_BULLET_FIRE& shot) {
    fire(from, from.Computes(shot.remoteID), *shot.bulletFire);
  });
  battle.On(
      [hit](Seat& from, const TCM_AI_BULLET_HIT& report) { hit(from.Computes(report.remoteID), *report.bulletHit); });
  battle.On([burst](Seat& from, const TCM_AI_SUSTAINED_FIRE& report) {
    burst(from, from.Computes(report.remoteID), *report.sustainedFire);
  });
  battle.On([&battle, weapons](Seat& from, const TCM_WEAPON_RELOAD_BEGIN& report) {
    if (Mount* mount = MountOf(*weapons, from, report.weaponSlotIndex))
      mount->magazine.Change(weapons->clocks.FrameOf(from, from, report.clientTick));
    PassOn<TSM_WEAPON_RELOAD_BEGIN>(battle, from, report);
  });
  battle.On([&battle, weapons](Seat& from, const TCM_WEAPON_RELOAD_END& report) {
    if (Mount* mount = MountOf(*weapons, from, report.weaponSlotIndex))
      mount->magazine.Filled(weapons->clocks.FrameOf(from, from, report.clientTick));
    PassOn<TSM_WEAPON_RELOAD_END>(battle, from, report);
  });
  battle.On([&battle, weapons](Seat& from, const TCM_AI_SKILLCAST_ACTION& request) {
    Cast(battle, *weapons, from.Drives(request.remoteID), request);
  });
  battle.OnJoin([&battle, weapons](Seat& newcomer) {
    weapons->clocks.Forget(newcomer);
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
    weapons->trails.Note(battle);
    // Shells that hit nothing are never reported.
    if (battle.Frame() % kKept == 0)
      std::erase_if(weapons->shots, [&](const auto& one) { return battle.Frame() - one.second.frame > kKept; });
  });
}
