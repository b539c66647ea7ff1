// Traps that players place on the ground. All clients report who drives onto a trap; the first credible report counts.
// Lasting traps, such as burning ground, are checked here.
#include "localserver/battle/Buffs.h"
#include "localserver/battle/LateReports.h"
#include "localserver/battle/Magazine.h"
#include "localserver/battle/Traps.h"
#include "localserver/battle/WeaponStats.h"
#include "rules/battle/WeaponValues.h"
#include "tables/ids.h"
#include "tables/rows_battle.h"
#include "tables/rows_equip.h"
#include "tables/rows_science.h"
#include "tables/store.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <memory>
#include <utility>
#include <vector>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;

namespace {

constexpr float kNear = 3;                   // tolerance in metres around a blast
constexpr std::uint32_t kGoesAlong = 10001;  // StdTrap: smoke that goes with its vehicle
constexpr int kMostMines = 6;
constexpr std::uint32_t kLeftSide = 2;  // of a vehicle, in buffs; 3: the right one
// StdTrap that one in three destroyed vehicles leaves to the other side, or in melees to everybody
constexpr std::uint32_t kDropped = 10022, kDroppedForAll = 10023, kOneIn = 3;
bool IsFromWreck(std::uint32_t stdTrap) { return stdTrap == kDropped || stdTrap == kDroppedForAll; }

float Metres(std::uint32_t thousandths) { return float(thousandths) / 1000; }

EBattleBulletType BulletOf(const StdTrap& row) {
  const auto* bullet = GetMetaData<StdBullet>(row.bullet_id);
  return bullet ? EBattleBulletType(bullet->type) : EBattleBulletType::BT_NoneBullet;
}

// Whether the trap helps its owner's side, like smoke, or harms the other one, like fire.
bool IsGood(const StdTrap& trap) {
  const auto* buff = GetMetaData<StdScienceBuff>(trap.buff);
  const auto* effect = buff ? GetMetaData<StdBattleEffect>(buff->buffer_show) : nullptr;
  return effect && effect->good_buffer;
}

void EndTrap(Seat& owner, std::uint32_t id, std::uint32_t stdTrap) {
  owner.battle.Untrap(id);
  if (stdTrap == kDecoys && !HasDecoys(owner)) owner.battle.Flag(owner, BATTLEPROP::eFlag_AntiDaoDan, false);
}

// Helicopters fly over most things on the ground.
bool Reaches(const StdTrap& trap, const Seat& seat) {
  return trap.TargetContainHelicopter == 1 || VehicleTypeOf(seat) != ::EVehicleType::Vehicle_Helicopter;
}

// Calls `harm` for the owner's enemies within `radius` of the trap.
template <class F> void EachVictim(Battle& battle, const TTrap& trap, const StdTrap& row, float radius, F&& harm) {
  Seat* owner = battle.Find(trap.RemoteID);
  if (!owner) return;
  for (Seat& seat : battle.Seats())
    if (!seat.dead && seat.camp != owner->camp && Reaches(row, seat) &&
        Distance(PlaceOf(*trap.pos), seat.place) <= radius)
      harm(seat, *owner);
}

// A vehicle's supply of mines. Each returns after a while.
class MineSupply {
public:
  explicit MineSupply(const WeaponValues& layer)
      : size_(float(std::max(1, layer.BulletCount))),
        left_(size_),
        perMine_(std::max(1.f, kReloaded * layer.CachedTotolReloadCD * Battle::kFramesPerSecond / size_)) {}
  bool Take(int now) {
    Refill(now);
    if (left_ < 1) return false;
    --left_;
    return true;
  }
  void Refill(int now) { left_ = std::min(size_, left_ + float(now - std::exchange(last_, now)) / perMine_); }
  bool Full() const { return left_ == size_; }
  int Left() const { return int(left_); }
  float Since() const { return (left_ - std::floor(left_)) * perMine_; }  // frames since the last one returned
  void Add(int mines) { left_ = std::min(size_, left_ + float(mines)); }

private:
  float size_, left_, perMine_;  // perMine_: frames
  int last_ = 0;
};

struct Mines {
  std::map<std::pair<std::uint32_t, std::uint32_t>, MineSupply> racks;  // by vehicle and slot
  std::map<std::uint32_t, std::vector<std::uint32_t>> laid;             // by vehicle, the oldest first
  std::map<std::uint32_t, std::pair<int, HitBy>> powers;                // by trap
};

constexpr auto kMineLayer = std::uint32_t(EVehicleEquipmentType::Equipment_Mine);
bool LaysMines(const TWEAPON_INFO& weapon) {
  const auto* equip = GetMetaData<StdEquip>(weapon.stdid);
  return equip && std::uint32_t(equip->Type) == kMineLayer;
}

// An ability returns mines to the supply.
void ReturnMines(Battle& battle, Mines& mines, const Supply& supply) {
  if (supply.equipType != kMineLayer) return;
  for (const TWEAPON_INFO& weapon : supply.seat.vehicle.weapons) {
    if (!LaysMines(weapon)) continue;
    const std::uint32_t vehicle = supply.seat.vehicle.StdVehicleID;
    mines.racks.try_emplace({supply.seat.id, weapon.index}, ValuesOf(vehicle, weapon)).first->second.Add(supply.rounds);
    battle.ToAll(TSW_WEAPON_INC_BULLET{.RemoteID = supply.seat.id,
                                       .slotID = std::uint32_t(VehicleSlot(vehicle, int(weapon.index))),
                                       .incCount = std::uint32_t(supply.rounds)});
  }
}

// Corrects the number of mines that the player's game shows.
void SendSupply(Battle& battle, Seat& owner, std::uint32_t slot, const MineSupply& rack, std::uint32_t syncId = 0) {
  battle.To(owner, TSM_WEAPON_STATUS{.RemoteID = owner.id,
                                     .slotID = std::uint32_t(VehicleSlot(owner.vehicle.StdVehicleID, int(slot))),
                                     .bulletCount = std::uint32_t(rack.Left()),
                                     .reloading = true,
                                     .enable = true,
                                     .elapsingCDTime = std::uint32_t(rack.Since() * float(Battle::kFrameMs)),
                                     .syncID = syncId});
}

// A game that was started again takes all mines for loaded.
void SendSupplies(Battle& battle, Mines& mines, Seat& newcomer) {
  for (const TWEAPON_INFO& weapon : newcomer.vehicle.weapons) {
    const auto rack = mines.racks.find({newcomer.id, weapon.index});
    if (rack == mines.racks.end() || !LaysMines(weapon)) continue;
    rack->second.Refill(battle.Frame());
    if (!rack->second.Full()) SendSupply(battle, newcomer, weapon.index, rack->second);
  }
}

// Lays it where the vehicle is: the client could name any place.
void PlaceMine(Battle& battle, Mines& mines, Seat& from, const TCM_PLACE_MINE& request) {
  const auto weapon = std::ranges::find(from.vehicle.weapons, request.weaponSlotIndex, &TWEAPON_INFO::index);
  const auto* equip = weapon == from.vehicle.weapons.end() ? nullptr : GetMetaData<StdEquip>(weapon->stdid);
  const auto* slot = GetMetaData<StdEquipSlot>(VehicleSlot(from.vehicle.StdVehicleID, int(request.weaponSlotIndex)));
  if (!equip || !slot || !GetMetaData<StdTrap>(equip->equip_id)) Battle::Refuse("no layer of mines");
  if (!battle.CanAct(from) || battle.plan.IsRace()) return;  // racers find their mines on the course
  const auto place = std::pair(from.id, weapon->index);
  const WeaponValues layer = ValuesOf(from.vehicle.StdVehicleID, *weapon);
  MineSupply& rack = mines.racks.try_emplace(place, layer).first->second;
  if (!rack.Take(battle.Frame())) return SendSupply(battle, from, weapon->index, rack, request.syncID);
  const HitBy with{.equipType = std::uint32_t(equip->Type), .weaponId = weapon->stdid};
  if (const auto* stats = StatsOf(with)) battle.Count(from, stats->shots);
  auto& laid = mines.laid[from.id];
  std::erase_if(laid, [&](std::uint32_t mine) { return !battle.FindTrap(mine); });
  if (laid.size() >= kMostMines) {
    battle.Untrap(laid.front());
    laid.erase(laid.begin());
  }
  laid.push_back(LayTrap(from, std::uint32_t(equip->equip_id), PositionOf(from.place), layer.WeaponDamageRadius));
  mines.powers[laid.back()] = {layer.Damage, with};
}

// Where the trap may lie. Crates are beside the wreck, on the killer's side if there is room, which only clients know.
std::vector<Place> PlacesOf(const TTrap& trap) {
  constexpr float kAside = 8;  // metres
  const Place at = PlaceOf(*trap.pos), killer = PlaceOf(*trap.targetPos);
  std::vector<Place> places{at};
  if (!IsFromWreck(trap.trapStdID)) return places;
  const float towards = std::atan2(killer.x - at.x, killer.z - at.z) / kRadians;
  for (const float turn : {0.f, 90.f, 180.f, 270.f})
    places.push_back(Ahead({at.x, at.y, at.z, towards + turn}, kAside));
  return places;
}

float DistanceToLine(const Place& from, const Place& a, const Place& b) {
  const float x = b.x - a.x, z = b.z - a.z, length = x * x + z * z;
  const float share = length > 0 ? std::clamp(((from.x - a.x) * x + (from.z - a.z) * z) / length, 0.f, 1.f) : 0;
  return Distance(from, {.x = a.x + share * x, .z = a.z + share * z});
}

// Frames after which a mine can explode: its owner needs time to leave.
int ArmedAfter(const StdTrap& row) { return BulletOf(row) == EBattleBulletType::BT_MineBullet ? 18 : 0; }

// How near the vehicle has come to the trap, in metres. All games report who touches one, again and again until it is
// gone, and some when the vehicle has driven on. Between two reports of its place they see it drive on straight ahead.
float Missed(const TTrap& trap, const StdTrap& row, const Seat& seat) {
  const int since = std::max(seat.battle.Frame() - kStampBehind, trap.gameTurn + ArmedAfter(row));
  constexpr float kMostAhead = 10;
  std::vector<Place> way = seat.battle.trails->Way(seat, since);
  way.push_back(Ahead(seat.place, std::min(seat.movement.SeenAhead(), kMostAhead)));
  float nearest = std::numeric_limits<float>::max();
  for (const Place& at : PlacesOf(trap))
    for (std::size_t i = 1; i < way.size(); ++i) nearest = std::min(nearest, DistanceToLine(at, way[i - 1], way[i]));
  return nearest;
}

// Whether it can have touched the trap. While it drives, other games may see it elsewhere.
bool HasTouched(const TTrap& trap, const StdTrap& row, const Seat& seat, float missed) {
  constexpr float kExact = 3, kAstray = 0.25f;   // metres; share of what it has driven in the last second
  constexpr float kHull = 2, kFromAbove = 1.5f;  // drop boxes: metres to its side; helicopters reach farther
  Battle& battle = seat.battle;
  float reach = Metres(trap.triggleDistance);
  if (BulletOf(row) == EBattleBulletType::BT_DropBox)
    reach = kHull + reach * (VehicleTypeOf(seat) == ::EVehicleType::Vehicle_Helicopter ? kFromAbove : 1);
  const Place before = battle.trails->Way(seat, battle.Frame() - Battle::kFramesPerSecond).front();
  const float astray = kExact + kAstray * Distance(before, seat.place);
  return battle.Within("distance of a touched trap", missed, reach + astray);
}

// The enemy who drove onto the mine: the one who came nearest.
Seat* ToucherOf(Battle& battle, const TTrap& trap, const StdTrap& row) {
  constexpr float kFar = 100;  // metres
  float missed = kFar;
  Seat* toucher = nullptr;
  EachVictim(battle, trap, row, kFar, [&](Seat& seat, Seat&) {
    const float by = Missed(trap, row, seat);
    if (by >= missed) return;
    missed = by;
    toucher = &seat;
  });
  return toucher && HasTouched(trap, row, *toucher, missed) ? toucher : nullptr;
}

// A mine explodes and damages who touched it, and all enemies near it.
void Explode(Battle& battle, Mines& mines, const TTrap& trap, const StdTrap& row, const Seat& toucher) {
  const auto power = mines.powers.extract(trap.trapID);
  const auto [points, with] = power ? power.mapped() : std::pair<int, HitBy>();
  const float blast = Metres(trap.damageDistance) + kNear;
  const float reach = std::max(blast, Distance(PlaceOf(*trap.pos), toucher.place));
  EachVictim(battle, trap, row, reach, [&](Seat& victim, Seat& owner) {
    if (&victim != &toucher && Distance(PlaceOf(*trap.pos), victim.place) > blast) return;
    if (const auto* stats = StatsOf(with)) battle.Count(owner, stats->hits);
    GiveBuff(victim, owner, std::uint32_t(row.buff), kLeftSide + battle.Random(2));
    battle.Hurt(victim, owner, points * int(85 + battle.Random(31)) / 100, eDamage_Normal, with);
  });
}

void TriggerTrap(Battle& battle, Mines& mines, const TCM_TRIGGLE_TRAP& report) {
  const TTrap* found = battle.FindTrap(report.trapID);
  if (!found) throw TooLate();
  const TTrap trap = *found;
  const auto* row = GetMetaData<StdTrap>(trap.trapStdID);
  if (!row || battle.Frame() < trap.gameTurn + ArmedAfter(*row)) return;
  if (BulletOf(*row) == EBattleBulletType::BT_MineBullet || BulletOf(*row) == EBattleBulletType::BT_RaceMineBullet) {
    const Seat* toucher = ToucherOf(battle, trap, *row);
    if (!toucher) return;
    battle.Untrap(trap.trapID);
    return Explode(battle, mines, trap, *row, *toucher);
  }
  // Supplies are for the first player who reaches them.
  Seat* finder = report.HitInfo.empty() ? nullptr : battle.Find(report.HitInfo.front().HitRemoteID);
  if (!finder || finder->dead || !Reaches(*row, *finder)) return;
  if (!HasTouched(trap, *row, *finder, Missed(trap, *row, *finder))) return;
  const Seat* owner = battle.Find(trap.RemoteID);
  const EBattleBulletType kind = BulletOf(*row);
  const bool forSide = kind == EBattleBulletType::BT_AirDropSupply || kind == EBattleBulletType::BT_CapturedSupply;
  if (!forSide && kind != EBattleBulletType::BT_CapturedSupplyAll && kind != EBattleBulletType::BT_DropBox) return;
  if (forSide && (!owner || owner->camp != finder->camp)) return;
  if (kind == EBattleBulletType::BT_AirDropSupply && finder == owner) return;  // it is for their team-mates
  battle.Untrap(trap.trapID);
  // If the crate is for everybody, nobody has helped its finder.
  GiveBuff(*finder, forSide ? *owner : *finder, std::uint32_t(row->buff));
}

}  // namespace

std::uint32_t localserver::LayTrap(Seat& owner, std::uint32_t stdTrap, const TPosition& at, float blast) {
  constexpr std::uint32_t kFall = 1500;  // ms that a gas bomb takes to the ground
  const auto* row = GetMetaData<StdTrap>(stdTrap);
  if (!row) return 0;
  Battle& battle = owner.battle;
  TTrap trap{.trapStdID = stdTrap,
             .triggleDistance = std::uint32_t(row->trigger_range),
             .damageDistance = blast > 0 ? std::uint32_t(blast * 1000) : std::uint32_t(row->harm_Range),
             .viewDistance = std::uint32_t(row->visual_range),
             .needTriggle = row->trigger_range > 0,
             .gameTurn = battle.Frame(),
             .triggerTime = BulletOf(*row) == EBattleBulletType::BT_GasBomb ? kFall : 0};
  // Drones start from their owner, and crates lie between their owner and the wreck.
  const bool flies = BulletOf(*row) == EBattleBulletType::BT_UAVSkillBullet;
  trap.pos.Make() = flies ? PositionOf(owner.place) : at;
  trap.targetPos.Make() = IsFromWreck(stdTrap) ? PositionOf(owner.place) : at;
  const std::uint32_t id = battle.Trap(owner, std::move(trap));
  if (stdTrap == kDecoys) battle.Flag(owner, BATTLEPROP::eFlag_AntiDaoDan, true);
  battle.After(int(row->trap_lifetime) / Battle::kFrameMs, [&owner, id, stdTrap] { EndTrap(owner, id, stdTrap); });
  return id;
}

bool localserver::HasDecoys(const Seat& seat) {
  return std::ranges::any_of(seat.battle.Traps(), [&seat](const auto& entry) {
    return entry.second.trapStdID == kDecoys && entry.second.RemoteID == seat.id;
  });
}

void TrapRules(Battle& battle) {
  const auto mines = std::make_shared<Mines>();
  battle.OnSupply([&battle, mines](const Supply& supply) { ReturnMines(battle, *mines, supply); });
  battle.OnJoin([&battle, mines](Seat& newcomer) { SendSupplies(battle, *mines, newcomer); });
  battle.OnRelive([mines](const Seat& back) {  // with all its mines
    std::erase_if(mines->racks, [&](const auto& rack) { return rack.first.first == back.id; });
  });
  battle.On([&battle, mines](Seat& from, const TCM_PLACE_MINE& request) { PlaceMine(battle, *mines, from, request); });
  battle.On([&battle, mines](Seat& from, const TCM_AI_PLACE_MINE& request) {
    PlaceMine(battle, *mines, from.Drives(request.remoteID), *request.placeMine);
  });
  battle.On([&battle, mines](Seat&, const TCM_TRIGGLE_TRAP& report) { TriggerTrap(battle, *mines, report); });
  battle.On(
      [&battle, mines](Seat&, const TCM_AI_TRIGGLE_TRAP& report) { TriggerTrap(battle, *mines, *report.triggleTrap); });
  battle.OnDeath([&battle](Seat& dead, Seat& killer) {
    for (const auto& [id, trap] : std::map(battle.Traps()))
      if ((trap.trapStdID == kGoesAlong || trap.trapStdID == kDecoys) && trap.RemoteID == dead.id)
        EndTrap(dead, id, trap.trapStdID);
    if (dead.camp == killer.camp || battle.Random(kOneIn) != 0) return;
    LayTrap(killer, battle.plan.IsMelee() ? kDroppedForAll : kDropped, PositionOf(dead.place));
  });
  battle.EachFrame([&battle, mines] {
    if (battle.Frame() % Battle::kFramesPerSecond) return;
    for (const auto& [id, trap] : battle.Traps()) {
      const auto* row = GetMetaData<StdTrap>(trap.trapStdID);
      const bool falls = (battle.Frame() - trap.gameTurn) * Battle::kFrameMs < int(trap.triggerTime);
      if (!row || trap.needTriggle || falls) continue;
      Seat* owner = battle.Find(trap.RemoteID);
      if (!owner) continue;
      const bool good = IsGood(*row);
      const Place at = trap.trapStdID == kGoesAlong ? owner->place : PlaceOf(*trap.pos);
      for (Seat& seat : battle.Seats())
        if (!seat.dead && (seat.camp == owner->camp) == good && (good || Reaches(*row, seat)) &&
            Distance(at, seat.place) <= Metres(trap.damageDistance))
          GiveBuff(seat, *owner, std::uint32_t(row->buff));
    }
  });
}
