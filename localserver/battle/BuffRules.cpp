// What buffs do while they last: they change properties of a vehicle, and repair or burn it. StdScienceBuff defines
// them.
#include "localserver/battle/Buffs.h"
#include "localserver/battle/WeaponStats.h"
#include "rules/battle/BattleProps.h"
#include "rules/growth/Improvements.h"
#include "tables/rows_science.h"
#include "tables/store.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <memory>
#include <string>
#include <tuple>
#include <utility>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;

namespace {

constexpr int kHitPoints = VehicleProp::HitPoints;  // as propid1: a percentage of them each second
// However many buffs hide a vehicle, artillery, which sees least (150 m), still sees it when it is near.
constexpr std::int32_t kMostHidden = 120'000;  // thousandths of a metre

// The properties without buffs, for the current player and vehicle of a seat.
struct PropsWithoutBuffs {
  std::string driver;
  std::uint32_t vehicle = 0;
  // Holds only properties that a buff has touched, each with the value it had just before the
  // first one did.
  std::map<std::uint32_t, std::int32_t> bare;
};
using AllPropsWithoutBuffs = std::map<std::uint32_t, PropsWithoutBuffs>;  // by seat

// Several skills can give the same buff. The strongest counts while it lasts, then the next.
float StrengthOf(const Battle& battle, const Seat::BuffOn& buff) {
  // Compares magnitudes but keeps the sign: of -3 and 2, -3 counts. The result is 0 once all have
  // run out.
  float strongest = 0;
  for (const auto& [strength, until] : buff.strengths)
    if (until >= battle.Frame() && std::abs(strength) > std::abs(strongest)) strongest = strength;
  return strongest;
}

// Weapons have some properties for the whole vehicle: how fast a helicopter's turrets turn.
std::int32_t PropOf(const Seat& of, std::uint32_t prop) {
  if (const auto own = FindProp(of.vehicle.props, prop)) return *own;
  for (const auto& weapon : of.vehicle.weapons)
    if (const auto its = FindProp(weapon.props, prop)) return *its;
  return 0;
}

// Recomputes every touched property from its bare value in each frame, so that buffs never pile up
// on their own results. As `wanted` starts as a copy of `bare`, a property whose buff has ended
// falls back by itself.
void ChangeProperties(Battle& battle, AllPropsWithoutBuffs& all, Seat& seat) {
  PropsWithoutBuffs& of = all[seat.id];
  if (of.driver != seat.vehicle.PlayerName || of.vehicle != seat.vehicle.StdVehicleID)
    of = {seat.vehicle.PlayerName, seat.vehicle.StdVehicleID, {}};
  std::map<std::uint32_t, std::int32_t> wanted = of.bare;
  for (const auto& [id, buff] : seat.buffs) {
    const auto* row = GetMetaData<StdScienceBuff>(buff.stdBuffer);
    if (!row) continue;
    const std::tuple<int, int, float> changes[] = {{row->propid1, row->propid1_formula, StrengthOf(battle, buff)},
                                                   {row->propid2, row->propid2_formula, row->propid2_par1},
                                                   {row->propid3, row->propid3_formula, row->propid3_par1}};
    for (const auto& [changed, adds, amount] : changes) {
      // Hit points aren't a lasting property; ChangeHitPoints handles them.
      if (changed <= kHitPoints) continue;
      const auto word = std::uint32_t(changed);
      const auto meant = PropertiesOf(word);
      // One id of the table can stand for several properties; otherwise it is the property itself.
      for (const std::uint32_t prop : meant.empty() ? std::span(&word, 1) : meant) {
        // Stores the current value only at the first touch, when no buff has altered it yet. Later
        // calls return the stored one.
        const std::int32_t without = of.bare.try_emplace(prop, PropOf(seat, prop)).first->second;
        std::int32_t& value = wanted.try_emplace(prop, without).first->second;
        // Buffs work on each other's results in the order of the map: 1000 with +20 % and then -10
        // % becomes 1200, then 1080. Mixing sums and percentages therefore depends on that order.
        value = adds ? value + std::int32_t(amount) : std::int32_t(float(value) * (100 + amount) / 100);
      }
    }
  }
  if (const auto hidden = wanted.find(VehicleProp::Camouflage); hidden != wanted.end())
    hidden->second = std::min(hidden->second, kMostHidden);
  std::vector<TProp> now;
  // Only differences from the vehicle's present values are passed on, so a steady buff causes no
  // change in each frame.
  for (const auto& [prop, value] : wanted)
    if (PropOf(seat, prop) != value) now.push_back({.prop_id = prop, .prop_value = value});
  if (!now.empty()) battle.Change(seat, std::move(now));
}

// `points` is positive here. The statistics count no more than the hit points that are left: 50
// points on a vehicle with 30 count as 30.
void Burn(Battle& battle, Seat& seat, Seat& attacker, int points) {
  if (attacker.camp != seat.camp) {  // before `Hurt`, which may end the battle
    battle.Count(attacker, BATTLEPROP::EBattleStatFireOut, std::min(points, seat.hp));
    battle.Count(seat, BATTLEPROP::EBattleStatFireHurt, std::min(points, seat.hp));
  }
  battle.Hurt(seat, attacker, points, eDamage_Science);
}

void ChangeHitPoints(Battle& battle, Seat& seat) {
  // Iterates over a copy, because damage can kill the vehicle, and the death handler below then
  // takes its buffs away. The check of `seat.dead` skips the remaining ones.
  for (const auto& [id, buff] : std::map(seat.buffs)) {
    const auto* row = GetMetaData<StdScienceBuff>(buff.stdBuffer);
    if (!row || row->propid1 != kHitPoints || seat.dead) continue;
    Seat* attacker = battle.Find(buff.attacker);
    // A share of the maximum, not of what is left: 2000 hit points at -1.5 % lose 30 a second.
    const int points = int(std::lround(float(seat.maxHp) * StrengthOf(battle, buff) / 100));
    // Without an attacker the vehicle counts as its own, so Burn sees the same camp and counts
    // nothing.
    if (points > 0)
      battle.Heal(seat, attacker ? *attacker : seat, points);
    else
      Burn(battle, seat, attacker ? *attacker : seat, -points);
  }
}

void CountTornTrack(Seat& by, const Seat& on) {
  const ::EVehicleType type = VehicleTypeOf(on);
  const bool wheels = type == ::EVehicleType::Vehicle_Vavova || type == ::EVehicleType::Vehicle_EscortCar;
  by.battle.Count(by, BATTLEPROP::EBattleStatPeiJianSunHuai);
  by.battle.Count(by, wheels ? BATTLEPROP::EBattleStatBreakSteer : BATTLEPROP::EBattleStatBreakTrack);
}

}  // namespace

// Keeps one buff for each `stdBuff` on a vehicle. Another hit on the same side extends it; one on
// a different side replaces it, and the strengths collected so far move over to the new one.
void localserver::GiveBuff(Seat& on, const Seat& attacker, std::uint32_t stdBuff, std::uint32_t side, float strength) {
  const auto* row = GetMetaData<StdScienceBuff>(stdBuff);
  if (!row || on.dead) return;
  Battle& battle = on.battle;
  const int frames = int(row->Duration_par1 * Battle::kFramesPerSecond);
  const auto same = std::ranges::find(on.buffs, stdBuff, [](const auto& one) { return one.second.stdBuffer; });
  // 0 stands for no such buff yet.
  std::uint32_t buff = same == on.buffs.end() ? 0 : same->first;
  // Taken out before the old buff may be removed, and put back at the end.
  auto strengths = buff ? std::move(same->second.strengths) : decltype(same->second.strengths)();
  std::erase_if(strengths, [&battle](const auto& one) { return one.second < battle.Frame(); });
  strengths.emplace_back(strength ? strength : row->propid1_par1, battle.Frame() + frames);
  const bool burns = on.camp != attacker.camp && row->propid1 == kHitPoints && row->propid1_par1 < 0;
  if (buff && on.buffs[buff].parameter == side) {
    battle.Extend(on, buff, frames);
  } else {
    const std::uint32_t old = std::exchange(buff, battle.Buff(on, stdBuff, frames, side));
    if (old) battle.Unbuff(on, old);  // only now, so that its effect is shown without a gap
    // Counts only a newly lit fire, not one that already burns.
    if (Seat* lighter = burns && !old ? battle.Find(attacker.id) : nullptr)
      battle.Count(*lighter, BATTLEPROP::EBattleStatBuffFire);
    // Unlike fire, this also counts when the other side's track is already torn, but not for a
    // repeated hit on the same side.
    const bool tears = on.camp != attacker.camp && stdBuff == kTornTrack;
    if (Seat* shooter = tears ? battle.Find(attacker.id) : nullptr) CountTornTrack(*shooter, on);
  }
  // The latest attacker is credited with all further burning, even if an earlier one gave the
  // stronger effect.
  on.buffs[buff].attacker = attacker.id;
  on.buffs[buff].strengths = std::move(strengths);
}

void BuffRules(Battle& battle) {
  // Shared with the handler, which outlives this call.
  const auto bare = std::make_shared<AllPropsWithoutBuffs>();
  battle.EachFrame([&battle, bare] {
    const bool second = battle.Frame() % Battle::kFramesPerSecond == 0;
    for (Seat& seat : battle.Seats()) {
      ChangeProperties(battle, *bare, seat);
      if (second) ChangeHitPoints(battle, seat);
    }
  });
  battle.OnDeath([&battle](Seat& dead, Seat&) {
    for (const auto& [id, buff] : std::map(dead.buffs)) battle.Unbuff(dead, id);
  });
}
