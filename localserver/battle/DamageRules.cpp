// Damage by falls and rams, which the clients report.
#include "localserver/battle/Battle.h"
#include "localserver/battle/LateReports.h"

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
  // 5 % of the hit points for each metre beyond 5. The client could report any height, to win or to lose at once:
  // enemies that it computes take no damage, and other vehicles of its side only for as far as they are seen to have
  // fallen.
  const auto trails = std::make_shared<Trails>();
  battle.EachFrame([&battle, trails] { trails->Note(battle); });
  battle.On([&battle, trails, cooldowns = std::make_shared<Cooldowns>()](Seat& from, const TCM_FALL& fall) {
    Seat& fallen = from.Computes(fall.remoteID);
    if (!(fall.height_difference < 2000)) Battle::Refuse("a fall from beyond the sky");
    const auto hurt = [&battle, &fallen](float height) {
      const float beyond = std::max(0.0f, height - 5);
      if (beyond > 0) battle.Hurt(fallen, fallen, int(float(fallen.maxHp) * 0.05f * beyond), eDamage_Fall);
    };
    if (!battle.Fighting() || fall.height_difference <= 5 || fallen.camp != from.camp || !cooldowns->Over(fallen))
      return;
    cooldowns->Begin(fallen);
    if (&fallen == &from) return hurt(fall.height_difference);
    constexpr int kNextPlace = Battle::kFramesPerSecond;  // frames: clients report places twice a second
    battle.After(kNextPlace,
                 [&fallen, hurt, height = fall.height_difference, top = trails->Top(fallen), since = battle.Frame()] {
                   if (fallen.relivedAt < since) hurt(std::min(height, top - OnGround(fallen).y));
                 });
  });
  // Sent only by fast vehicles, when the other one can't be pushed: both take damage, at most a tenth of the hit points
  // of the weaker one. Team mates take none. The next reports show whether they have touched.
  battle.On([&battle, trails, cooldowns = std::make_shared<Cooldowns>()](Seat& from, const TSM_CRASH_DMG& crash) {
    constexpr float kRunUp = 3, kTouching = 12;                // metres
    constexpr int kNextPlaces = Battle::kFramesPerSecond / 2;  // frames
    Seat &rammer = from.Computes(crash.selfID), &other = battle.Need(crash.otherID);
    if (!battle.Fighting() || rammer.dead || other.dead) return;
    if (Distance(rammer.place, other.place) > 30) Battle::Refuse("a ram from afar");
    if (rammer.camp == other.camp || !cooldowns->Over(rammer) || !cooldowns->Over(other)) return;
    if (trails->Driven(rammer) < kRunUp) return;
    for (const Seat* one : {&rammer, &other}) cooldowns->Begin(*one);
    const int points = std::clamp(crash.power, 0, std::min(rammer.maxHp, other.maxHp) / 10);
    battle.After(kNextPlaces, [&rammer, &other, trails, points, since = battle.Frame()] {
      if (Distance(rammer.place, trails->Nearest(other, rammer.place, since)) > kTouching) return;
      for (auto [target, by] : {std::pair(&other, &rammer), std::pair(&rammer, &other)})
        target->battle.Hurt(*target, *by, points, eDamage_Crash);
    });
  });
}
