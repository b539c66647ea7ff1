// Damage by falls and rams, which the clients report.
#include "localserver/battle/Battle.h"
#include "localserver/battle/LateReports.h"
#include "rules/battle/BattleProps.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <memory>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;

namespace {

constexpr int kNextPlace = Battle::kFramesPerSecond / 2;  // frames: clients report places twice a second
// Frames in which a fall or a run-up is seen. Nobody falls or rams more often.
constexpr int kLately = 3 * Battle::kFramesPerSecond;

// When a vehicle was last damaged in this way.
class Cooldowns {
public:
  bool Over(const Seat& of) const {
    const auto last = last_.find(of.id);
    return last == last_.end() || of.battle.Frame() - last->second >= kLately;
  }
  void Begin(const Seat& of) { last_[of.id] = of.battle.Frame(); }

private:
  std::map<std::uint32_t, int> last_;
};

// Metres by which the way leads down.
float Drop(const std::vector<Place>& way) {
  float top = way.front().y, drop = 0;
  for (const Place& at : way) {
    top = std::max(top, at.y);
    drop = std::max(drop, top - at.y);
  }
  return drop;
}

// The highest speed on the way, in metres a second.
float Fastest(const std::vector<Place>& way) {
  float fastest = 0;
  for (std::size_t i = Trails::kASecond; i < way.size(); ++i)
    fastest = std::max(fastest, Distance(way[i - Trails::kASecond], way[i]));
  return fastest;
}

}  // namespace

void DamageRules(Battle& battle) {
  // 5 % of the hit points for each metre beyond 5. The client could report any height, to let its own side lose, or to
  // take the victory over itself from an enemy: it counts as far as the vehicle has come down. Enemies that the client
  // computes take no damage.
  battle.On([&battle, falls = std::make_shared<Cooldowns>()](Seat& from, const TCM_FALL& fall) {
    constexpr float kHarmless = 5;  // metres
    constexpr float kUneven = 2;    // metres; the server only knows the height of the ground every 4 m
    Seat& fallen = from.Computes(fall.remoteID);
    if (fallen.camp != from.camp) return;
    battle.After(kNextPlace, [&battle, &fallen, falls, height = fall.height_difference, since = battle.Frame()] {
      const float seen = Drop(battle.trails->Way(fallen, since - kLately)) + kUneven;
      const float beyond = std::min(height, seen) - kHarmless;
      if (beyond <= 0 || !falls->Over(fallen)) return;
      falls->Begin(fallen);
      battle.Hurt(fallen, fallen, int(float(fallen.maxHp) * 0.05f * beyond), eDamage_Fall);
    });
  });

  // Sent only by fast vehicles, when the other one can't be pushed. Who is hit from behind can be, unless it is a
  // building. Both take damage, at most a tenth of the hit points of the weaker one. Team mates take none. The next
  // reports show whether they have touched.
  battle.On([&battle, rams = std::make_shared<Cooldowns>()](Seat& from, const TSM_CRASH_DMG& crash) {
    constexpr float kTouching = 12, kRunUp = 0.4f;  // metres; share of the top speed
    constexpr float kSameWay = 0.7f;                // cosine of 45 degrees
    Seat &rammer = from.Computes(crash.selfID), &other = battle.Need(crash.otherID);
    if (rammer.dead || other.dead) return;
    const auto* row = GetMetaData<StdVehicle>(other.vehicle.StdVehicleID);
    const bool drives = !row || row->move_speed > 0;
    const float sameWay = std::cos((rammer.place.heading - other.place.heading) * kRadians);
    if (rammer.camp == other.camp || (drives && sameWay > kSameWay)) return;
    const auto value = [&rammer](std::uint32_t prop) {
      return float(FindProp(rammer.vehicle.props, prop).value_or(0));
    };
    const float topSpeed = value(VehicleProp::Speed) / 1000, hardest = value(VehicleProp::Mass) * topSpeed;
    if (!battle.Within("run-up of a ram", kRunUp * topSpeed,
                       Fastest(battle.trails->Way(rammer, battle.Frame() - kLately))))
      return;
    const int points = int(
        std::clamp(float(crash.power), 0.f, std::min({hardest, float(rammer.maxHp) / 10, float(other.maxHp) / 10})));
    battle.After(kNextPlace, [&battle, &rammer, &other, rams, points, since = battle.Frame()] {
      if (!rams->Over(rammer)) return;
      const float apart = Distance(rammer.place, battle.trails->Nearest(other, rammer.place, since));
      if (!battle.Within("distance of a ram", apart, kTouching)) return;
      for (auto [target, by] : {std::pair(&other, &rammer), std::pair(&rammer, &other)}) {
        rams->Begin(*target);
        battle.Hurt(*target, *by, points, eDamage_Crash);
      }
    });
  });
}
