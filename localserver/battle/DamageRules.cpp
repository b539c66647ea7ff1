// Damage by falls and rams, which the clients report.
#include "localserver/battle/Battle.h"

#include <algorithm>
#include <map>
#include <memory>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;

namespace {

constexpr int kCooldown = Battle::kFramesPerSecond;  // frames between two falls of a vehicle, and between two rams

// When a vehicle was last damaged in this way.
class Cooldowns {
public:
  bool Over(const Seat& of) const {
    const auto last = last_.find(of.id);
    return last == last_.end() || of.battle.Frame() - last->second >= kCooldown;
  }
  void Begin(const Seat& of) { last_[of.id] = of.battle.Frame(); }

private:
  std::map<std::uint32_t, int> last_;
};

}  // namespace

void DamageRules(Battle& battle) {
  // 5 % of the hit points for each metre beyond 5. Enemies that this client computes take no damage, since it could
  // report any height.
  battle.On([&battle, cooldowns = std::make_shared<Cooldowns>()](Seat& from, const TCM_FALL& fall) {
    Seat& fallen = from.Computes(fall.remoteID);
    if (!(fall.height_difference < 2000)) Battle::Refuse("a fall from beyond the sky");
    const float beyond = std::max(0.0f, fall.height_difference - 5);
    if (!battle.Fighting() || beyond <= 0 || fallen.camp != from.camp || !cooldowns->Over(fallen)) return;
    cooldowns->Begin(fallen);
    battle.Hurt(fallen, fallen, int(float(fallen.maxHp) * 0.05f * beyond), eDamage_Fall);
  });
  // Sent only when the other vehicle can't be pushed: both take damage, at most a tenth of the hit points of the weaker
  // one. Team mates take none.
  battle.On([&battle, cooldowns = std::make_shared<Cooldowns>()](Seat& from, const TSM_CRASH_DMG& crash) {
    Seat &rammer = from.Computes(crash.selfID), &other = battle.Need(crash.otherID);
    if (!battle.Fighting() || rammer.dead || other.dead) return;
    if (Distance(rammer.place, other.place) > 30) Battle::Refuse("a ram from afar");
    if (rammer.camp == other.camp || !cooldowns->Over(rammer) || !cooldowns->Over(other)) return;
    for (const Seat* one : {&rammer, &other}) cooldowns->Begin(*one);
    const int points = std::clamp(crash.power, 0, std::min(rammer.maxHp, other.maxHp) / 10);
    for (auto [target, by] : {std::pair(&other, &rammer), std::pair(&rammer, &other)})
      battle.Hurt(*target, *by, points, eDamage_Crash);
  });
}
