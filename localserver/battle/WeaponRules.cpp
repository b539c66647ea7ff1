// Shots and hits. The shooter's game says what it fired and whom that hit; here it is decided whether that can be, and what
// it takes.
#include "battle/rules/WeaponValues.h"
#include "localserver/battle/Battle.h"
#include "localserver/battle/Buffs.h"
#include "localserver/battle/Magazine.h"
#include "localserver/battle/Plates.h"
#include "localserver/battle/WeaponStats.h"
#include "protocol/PROTO_FRAME_SyncAction.h"
#include "tables/ids.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <map>
#include <memory>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;

namespace {

constexpr int kKept = 15 * Battle::kFramesPerSecond;   // how long a shell may fly
constexpr float kFast = 0.8f;                          // share of the reload that must have passed
constexpr int kJitter = Battle::kFramesPerSecond;      // that the line may have held a shot up
constexpr float kReach = 15, kSplash = 3;              // metres that a hit vehicle may have moved on; from a burst

struct Gun {
  int power = 0;
  float reload = 0;  // frames from one shot to the next
  float reach = 0;   // metres between a hit and its vehicle's last place
  HitBy with;
};
struct Shot {
  int frame = 0;
  Gun gun;
};
struct Weapons {
  std::map<std::pair<std::uint32_t, std::uint32_t>, Gun> guns;    // by vehicle and slot
  std::map<std::pair<std::uint32_t, std::uint32_t>, Shot> shots;  // by vehicle and shell
  struct Last {
    std::uint32_t tick = 0;
    float next = 0;  // frame
    int shells = 0;  // of this volley
  };
  std::map<std::pair<std::uint32_t, std::uint32_t>, Last> last;
  std::map<std::pair<std::uint32_t, std::uint32_t>, Magazine> magazines;
  std::map<std::uint32_t, int> covers;  // hit points of walls that were hit, by their numbers
  std::map<std::pair<std::uint32_t, std::uint32_t>, float> casts;  // frame from which the next one is granted
};

// The property that every kind of weapon has its own of: 501, 601, …
int PowerOf(const StdEquip& equip, const TWEAPON_INFO& weapon) {
  const auto* row = GetMetaData<StdFightProp>(EquipProps(equip, int(weapon.rank), int(weapon.level)));
  if (!row) return 0;
  for (std::size_t i = 0; i + 3 < row->propList.size() && row->propList[i]; i += 4)
    if (row->propList[i] > 500 && row->propList[i] % 100 == 1) return row->propList[i + 1] * (row->propList[i + 2] + 1) + row->propList[i + 3];
  return 0;
}

const Gun* GunOf(Weapons& weapons, const Seat& seat, std::uint32_t slot) {
  const auto weapon = std::ranges::find(seat.vehicle.weapons, slot, &TWEAPON_INFO::index);
  if (weapon == seat.vehicle.weapons.end()) return nullptr;
  const auto* equip = GetMetaData<StdEquip>(weapon->stdid);
  if (!equip) return nullptr;
  auto [known, isNew] = weapons.guns.try_emplace({seat.id, slot});
  if (isNew || known->second.with.weaponId != weapon->stdid) {
    const auto* place = GetMetaData<StdEquipSlot>(VehicleSlot(seat.vehicle.StdVehicleID, int(slot)));
    const WeaponValues values =
        place ? TableWeaponValues(*equip, *place, GetMetaData<StdVehicle>(seat.vehicle.StdVehicleID)) : WeaponValues{};
    const bool bursts = equip->Type == std::int64_t(EVehicleEquipmentType::Equipment_Artillery) ||
                        equip->Type == std::int64_t(EVehicleEquipmentType::Equipment_CassetteArtillery);
    known->second = {.power = PowerOf(*equip, *weapon),
                     .reload = (values.BulletCount > 1 ? values.CachedPreFireCD : values.CachedTotolReloadCD) * kFast *
                               Battle::kFramesPerSecond,
                     .reach = bursts ? values.WeaponDamageRadius + kSplash : kReach,
                     .with = {.equipType = std::uint32_t(equip->Type), .weaponId = weapon->stdid}};
    weapons.magazines[{seat.id, slot}] = Magazine(values);
  }
  return &known->second;
}

// The driver's game counts on from there.
void TellRounds(Battle& battle, Seat& driver, std::uint32_t slot, int rounds) {
  battle.To(driver, TSM_WEAPON_STATUS{.RemoteID = driver.id,
                                      .slotID = std::uint32_t(VehicleSlot(driver.vehicle.StdVehicleID, int(slot))),
                                      .bulletCount = std::uint32_t(rounds),
                                      .reloading = rounds == 0,
                                      .enable = true});
}

// A volley's shells have the same tick: they are one shot.
void Fire(Battle& battle, Weapons& weapons, Seat& shooter, std::uint32_t slot, std::uint32_t shell, std::uint32_t tick) {
  const Gun* gun = GunOf(weapons, shooter, slot);
  if (!gun || !battle.CanAct(shooter)) return;
  Weapons::Last& last = weapons.last[{shooter.id, slot}];
  const float now = float(battle.Frame());
  if (tick != last.tick || last.next == 0) {
    // What can't be loaded yet hits for nothing.
    if (now + float(kJitter) < last.next) return;
    if (Magazine& magazine = weapons.magazines[{shooter.id, slot}]; !magazine.Take(battle.Frame()))
      return TellRounds(battle, shooter, slot, magazine.Left());
    last = {tick, std::max(last.next, now) + gun->reload};
  }
  constexpr int kMostShells = 16;  // that one volley has
  if (++last.shells > kMostShells) return;
  weapons.shots[{shooter.id, shell}] = {battle.Frame(), *gun};
  battle.Count(shooter, BATTLEPROP::EBattleStatAtkCount);
  if (const auto* stats = StatsOf(gun->with)) battle.Count(shooter, stats->shots);
}

Magazine* MagazineOf(Weapons& weapons, const Seat& of, std::uint32_t slot) {
  return GunOf(weapons, of, slot) ? &weapons.magazines[{of.id, slot}] : nullptr;
}

// Who watches him sees him reload.
template <class Told, class Report> void PassOn(Battle& battle, const Seat& from, const Report& report) {
  battle.ToWatchers(Told{.weaponSlotIndex = report.weaponSlotIndex,
                         .clientTick = report.clientTick,
                         .remoteID = from.id,
                         .enableSkill = report.enableSkill,
                         .skillIndex = report.skillIndex});
}

// A vehicle without player wants to fire. All clients, that of its driver too, hear it from here.
void Cast(Battle& battle, Weapons& weapons, Seat& shooter, const TCM_AI_SKILLCAST_ACTION& wish) {
  const Gun* gun = GunOf(weapons, shooter, std::uint32_t(wish.skillid));
  if (!gun) Battle::Refuse("a gun that it doesn't have");
  float& next = weapons.casts[{shooter.id, std::uint32_t(wish.skillid)}];
  const float now = float(battle.Frame());
  if (!battle.CanAct(shooter) || now + kJitter < next) return;
  next = std::max(next, now) + gun->reload;
  PROTO_FRAME_SyncAction::SCSkillCastAction cast;
  cast.baseinfo.Make() = {.player_guid = std::int32_t(shooter.id), .lock_step_turnID = battle.Frame() / Battle::kFramesPerTurn};
  auto& data = cast.particulData.Make();
  data.predictGameTurn = battle.Frame() + 1;
  data.skillid = wish.skillid;
  data.targetpos.Make() = {.x = wish.targetpos->x, .y = wish.targetpos->y, .z = wish.targetpos->z};
  data.targetid = wish.targetid;
  data.bHit = wish.bHit;
  data.timestamp = wish.timestamp;
  battle.Act(cast);
}

int ArmourOf(const Seat& target, EHitPoint side) {
  const std::uint32_t prop = side == eHitPoint_side ? 4 : side == eHitPoint_back || side == eHitPoint_below ? 5 : 3;
  const auto found = std::ranges::find(target.vehicle.props, prop, &TProp::prop_id);
  return found == target.vehicle.props.end() ? 0 : std::max(0, found->prop_value);
}

// A heavy shell into the bare side of a hull can tear its track, or throw a wheel.
void TearTrack(Seat& target, const Seat& shooter, const Gun& gun, EHitArmor armour) {
  constexpr std::uint32_t kTorn = 1001, kOneIn = 4;  // StdScienceBuff
  constexpr std::uint32_t kLeft = 2, kRight = 3;     // the sides, as buffs name them
  const auto* row = GetMetaData<StdVehicle>(target.vehicle.StdVehicleID);
  using enum ::EVehicleType;
  const auto type = row ? ::EVehicleType(row->type) : Vehicle_None;
  const bool rolls = type == Vehicle_Razi || type == Vehicle_Vavova || type == Vehicle_Artillery || type == Vehicle_EscortCar;
  const bool heavy = gun.with.equipType == std::uint32_t(EVehicleEquipmentType::Equipment_MainCannon);
  if (!rolls || !heavy || target.dead || (armour != eHitArmor_left && armour != eHitArmor_right)) return;
  if (target.battle.Random(kOneIn) == 0) GiveBuff(target, shooter, kTorn, armour == eHitArmor_left ? kLeft : kRight);
}

// Walls stand until so much has hit them; then they break on all screens.
void HitCover(Battle& battle, Weapons& weapons, const Seat& shooter, std::uint32_t cover, int power) {
  constexpr int kWhole = 3000;
  constexpr std::uint32_t kMost = 1000;  // that a map has
  if (cover == 0 || cover > kMost) return;
  int& left = weapons.covers.try_emplace(cover, kWhole).first->second;
  if (left <= 0) return;
  left = std::max(0, left - power);
  TSM_BULLET_HIT_BREAKABLE hit;
  hit.breakable.push_back({.BreakableID = cover, .NewHP = std::uint32_t(left), .SourceRemoteID = shooter.id});
  battle.ToAll(hit);
  if (left == 0) battle.ToAll(TSM_BREAKABLE_BROKEN{.SourceRemoteID = shooter.id, .BreakableID = {cover}});
}

// `met`: an EHitTargetType. Boxes and walls have numbers, too.
void Hit(Battle& battle, Weapons& weapons, Seat& shooter, std::uint32_t shell, const TPosition& at,
         std::span<const TCM_BULLET_HIT_INFO> hits, std::uint32_t met) {
  const auto shot = weapons.shots.extract({shooter.id, shell});
  if (!shot || battle.Frame() - shot.mapped().frame > kKept) return;
  const Gun& gun = shot.mapped().gun;
  if (met == EHitTargetTypeBreakable && !hits.empty()) HitCover(battle, weapons, shooter, hits.front().HitRemoteID, gun.power);
  if (met == EHitTargetTypeTrap && !hits.empty() && battle.shotTrap) battle.shotTrap(shooter, hits.front().HitRemoteID);
  if (met == EHitTargetTypeBreakable || met == EHitTargetTypeTrap) return;
  bool counted = false;
  for (const TCM_BULLET_HIT_INFO& hit : hits.first(std::min<std::size_t>(hits.size(), 8))) {
    Seat* target = battle.Find(hit.HitRemoteID);
    if (!target || target->dead || target->camp == shooter.camp) continue;
    if (std::ranges::find(hits.data(), &hit, hit.HitRemoteID, &TCM_BULLET_HIT_INFO::HitRemoteID) != &hit) continue;  // each once
    if (!(Distance({at.x, at.y, at.z}, target->place) <= gun.reach)) continue;
    if (!std::exchange(counted, true)) {  // before it hurts, which may end the battle
      battle.Count(shooter, BATTLEPROP::EBattleStatAtkHit);
      if (const auto* stats = StatsOf(gun.with)) battle.Count(shooter, stats->hits);
    }
    const int points = HurtByHit(*target, shooter, gun.power, hit, gun.with);
    if (points > 0) TearTrack(*target, shooter, gun, hit.HitArmor);
  }
}

}  // namespace

int localserver::HurtByHit(Seat& target, Seat& by, int power, const TCM_BULLET_HIT_INFO& hit, const HitBy& with) {
  Battle& battle = target.battle;
  int points = power * int(85 + battle.Random(31)) / 100 * 200 / (100 + ArmourOf(target, hit.HitPoint));
  const bool critical = battle.Random(10) == 0;
  if (critical) points += points / 2;
  const EDamageType type = critical ? eDamage_BaoJi : eDamage_Normal;
  HitBy where = with;
  where.side = hit.HitArmor;
  return battle.Hurt(target, by, points, type, where);
}

int localserver::PowerOf(const TWEAPON_INFO& weapon) {
  const auto* equip = GetMetaData<StdEquip>(weapon.stdid);
  return equip ? ::PowerOf(*equip, weapon) : 0;
}

void WeaponRules(Battle& battle) {
  const auto weapons = std::make_shared<Weapons>();
  const auto fire = [&battle, weapons](Seat& shooter, const TCM_BULLET_FIRE& shot) {
    Fire(battle, *weapons, shooter, shot.weaponSlotIndex, shot.bulletID, shot.clientTick);
  };
  const auto hit = [&battle, weapons](Seat& shooter, const TCM_BULLET_HIT& report) {
    Hit(battle, *weapons, shooter, report.bulletID, *report.hitPos, report.HitInfo, report.targetType);
  };
  battle.On([fire](Seat& from, const TCM_BULLET_FIRE& shot) { fire(from, shot); });
  battle.On([hit](Seat& from, const TCM_BULLET_HIT& report) { hit(from.Computes(report.bulletOwnerID), report); });
  battle.On([fire](Seat& from, const TCM_AI_BULLET_FIRE& shot) { fire(from.Computes(shot.remoteID), *shot.bulletFire); });
  battle.On([hit](Seat& from, const TCM_AI_BULLET_HIT& report) { hit(from.Computes(report.remoteID), *report.bulletHit); });
  const auto sustained = [&battle, weapons](Seat& shooter, const TCM_SUSTAINED_FIRE& burst) {
    if (Magazine* magazine = MagazineOf(*weapons, shooter, burst.weaponSlotIndex); magazine && burst.reload)
      magazine->Returned(battle.Frame(), int(std::min(burst.reload->bulletIncrease, 1000u)));
    for (const TBulletFire& shot : burst.fires) Fire(battle, *weapons, shooter, burst.weaponSlotIndex, shot.bulletID, shot.clientTick);
    // One shell may hurt several.
    for (std::size_t i = 0; i < burst.hits.size();) {
      const TBulletHit& first = burst.hits[i];
      std::vector<TCM_BULLET_HIT_INFO> hurt;
      for (; i < burst.hits.size() && burst.hits[i].bulletID == first.bulletID; ++i) hurt.push_back(*burst.hits[i].HitInfo);
      Hit(battle, *weapons, shooter, first.bulletID, *first.hitPos, hurt, first.HitInfo->targetType);
    }
  };
  battle.On([sustained](Seat& from, const TCM_SUSTAINED_FIRE& burst) { sustained(from, burst); });
  battle.On([sustained](Seat& from, const TCM_AI_SUSTAINED_FIRE& burst) { sustained(from.Computes(burst.remoteID), *burst.sustainedFire); });
  battle.On([&battle, weapons](Seat& from, const TCM_WEAPON_RELOAD_BEGIN& report) {
    if (Magazine* magazine = MagazineOf(*weapons, from, report.weaponSlotIndex)) magazine->Change(battle.Frame());
    PassOn<TSM_WEAPON_RELOAD_BEGIN>(battle, from, report);
  });
  battle.On([&battle, weapons](Seat& from, const TCM_WEAPON_RELOAD_END& report) {
    if (Magazine* magazine = MagazineOf(*weapons, from, report.weaponSlotIndex)) magazine->Filled(battle.Frame());
    PassOn<TSM_WEAPON_RELOAD_END>(battle, from, report);
  });
  battle.On([&battle, weapons](Seat& from, const TCM_AI_SKILLCAST_ACTION& wish) {
    Cast(battle, *weapons, from.Drives(wish.remoteID), wish);
  });
  battle.OnJoin([&battle, weapons](Seat& newcomer) {
    TSM_BREAKABLE_BROKEN broken{.IsRelogin = true};
    for (const auto& [cover, left] : weapons->covers)
      if (left <= 0) broken.BreakableID.push_back(cover);
    if (!broken.BreakableID.empty()) battle.To(newcomer, broken);
  });
  // Shells that hit nothing are never reported.
  battle.EachFrame([&battle, weapons] {
    if (battle.Frame() % kKept == 0)
      std::erase_if(weapons->shots, [&](const auto& one) { return battle.Frame() - one.second.frame > kKept; });
  });
}
