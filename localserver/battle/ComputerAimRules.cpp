// How often vehicles without a player may hit. Their guns scatter, but a player's game computes them and reports their
// hits: a modified one could let every shell of its friends hit.
#include "localserver/battle/Battle.h"
#include "localserver/battle/WeaponStats.h"
#include "rules/battle/WeaponValues.h"
#include "tables/rows_equip.h"
#include "tables/store.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <memory>
#include <utility>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;

namespace {

// The share of a gun's shells that hit their target at this distance, if nothing is in their way.
float ChanceToHit(const WeaponValues& gun, const Seat& shooter, const Seat& target) {
  // Metres: the radius of a circle that is as large as the target; by how much an explosion reaches others, too.
  constexpr float kVehicle = 1.6f, kBuilding = 3.2f, kBeside = 12;
  const float scatter = gun.CollimationFireScaleMax;  // degrees, of artillery metres on the ground
  const auto share = [](float hit, float of) { return hit < of ? hit / of : 1; };
  if (VehicleTypeOf(shooter) == ::EVehicleType::Vehicle_Artillery)
    return share(gun.WeaponDamageRadius + kBeside, scatter);
  const float size = VehicleTypeOf(target) == ::EVehicleType::Vehicle_Blockhouse ? kBuilding : kVehicle,
              far = Distance(shooter.place, target.place);
  const float passes = 1 - share(size, far * std::tan(scatter * kRadians));
  return 1 - passes * passes;
}

// Compares the hits of each side with the sum of its shells' chances, separately for each type of weapon.
class ComputerAim {
public:
  explicit ComputerAim(Battle& battle) : battle_(battle) {}

  void Aim(const Seat& shooter, const TCM_AI_SKILLCAST_ACTION& cast) {
    const auto weapon = std::ranges::find(shooter.vehicle.weapons, std::uint32_t(cast.skillid), &TWEAPON_INFO::index);
    const auto* equip = weapon == shooter.vehicle.weapons.end() ? nullptr : GetMetaData<StdEquip>(weapon->stdid);
    const Seat* target = battle_.Find(cast.targetid);
    if (!equip) return;
    Gun& gun = guns_[{std::uint32_t(equip->Type), shooter.id}];
    CountShells(shooter, std::uint32_t(equip->Type), gun);
    const bool isEnemy = target && target->camp != shooter.camp;
    gun.chance = isEnemy ? ChanceToHit(ValuesOf(shooter.vehicle.StdVehicleID, *weapon), shooter, *target) : 0;
  }

  bool MayHit(const Seat& shooter, std::uint32_t weapon) {
    constexpr float kLuck = 10;  // hits
    for (const Seat& seat : battle_.Seats())
      if (const auto gun = guns_.find({weapon, seat.id}); seat.camp == shooter.camp && gun != guns_.end())
        CountShells(seat, weapon, gun->second);
    Hits& hits = hits_[{weapon, shooter.camp}];
    const bool may = battle_.Within("hits of computer players", hits.count + 1, hits.expected + kLuck);
    hits.count += float(may);
    return may;
  }

private:
  using Key = std::pair<std::uint32_t, std::uint32_t>;
  struct Gun {
    float chance = 0;          // of the shells since the last order to fire
    std::uint32_t shells = 0;  // until then
  };
  struct Hits {
    float count = 0, expected = 0;
  };

  void CountShells(const Seat& shooter, std::uint32_t weapon, Gun& gun) {
    const WeaponStats* stats = StatsOf({.equipType = weapon});
    const std::uint32_t shells = stats ? shooter.Stat(stats->shots) : 0, before = std::exchange(gun.shells, shells);
    if (shells > before) hits_[{weapon, shooter.camp}].expected += gun.chance * float(shells - before);
  }

  Battle& battle_;
  std::map<Key, Gun> guns_;   // by type of weapon and vehicle
  std::map<Key, Hits> hits_;  // by type of weapon and side
};

}  // namespace

void ComputerAimRules(Battle& battle) {
  const auto aim = std::make_shared<ComputerAim>(battle);
  battle.On([aim](Seat& from, const TCM_AI_SKILLCAST_ACTION& cast) { aim->Aim(from.Drives(cast.remoteID), cast); });
  battle.OnHurt([aim](Damage& damage) {
    const std::uint32_t weapon = damage.with.equipType;
    const bool scatters = StatsOf(damage.with) && weapon != std::uint32_t(EVehicleEquipmentType::Equipment_Missile) &&
                          weapon != std::uint32_t(EVehicleEquipmentType::Equipment_Mine);
    if (scatters && !damage.attacker.Present() && !aim->MayHit(damage.attacker, weapon)) damage.points = 0;
  });
}
