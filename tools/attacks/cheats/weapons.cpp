// Cheats with guns, shells and what they hit.
#include "tools/attacks/cheats/Cheat.h"

#include "battle/weapons/bullets/BulletManager.h"
#include "localserver/battle/Traps.h"
#include "rules/battle/WayGrid.h"
#include "rules/battle/WeaponValues.h"
#include "tables/rows_equip.h"
#include "tables/store.h"

#include <algorithm>
#include <utility>

using namespace PROTO_ARENA_LOGIC;
using localserver::Place;
using localserver::Seat;

namespace {

constexpr std::uint32_t kCannon = 1;  // its slot; reloads in 4 s
constexpr int kSecond = localserver::Battle::kFramesPerSecond;

std::uint32_t Dealt(const Seat& seat) { return seat.Stat(BATTLEPROP::EBattleStatAtkOut); }
std::uint32_t Hits(const Seat& seat) { return seat.Stat(BATTLEPROP::EBattleStatAtkHit); }

// Puts the vehicles on open ground: the enemy some metres in front of the liar, and with its front to them.
void Face(Fight& fight, float metres) {
  // The enemy is placed relative to where the liar stands now, and the liar stays put. Most cheats
  // below call this with 60, so a plain claimed hit is a plausible one at 60 m.
  Place at = fight.Seat(Fight::kLiar).place;
  Place other = localserver::Ahead(at, metres);
  // The height comes from the map at the new x and z, so that the enemy stands on the ground there
  // even if the liar is higher or lower.
  other.y = fight.rig.Battle().plan.map.ways->Height({other.x, other.z});
  // Headings are in degrees: with the liar at 90 the enemy gets 270 and looks back at them.
  // Gun::Hit reports the front as hit unless told otherwise, so the pose has to match that.
  other.heading = at.heading + 180;
  fight.rig.Battle().MoveTo(fight.Seat(Fight::kEnemy), other);
  fight.rig.Run(1);
}

// Puts the liar and the enemy on both sides of a hill.
void HideBehindHill(Fight& fight) {
  constexpr float kHigh = 8, kFar = 180, kStep = 20;  // metres
  const localserver::BattleMap& map = fight.rig.Battle().plan.map;
  const auto high = [&map](float x, float z) { return map.ways->Height({x, z}); };
  // Both checks are needed for a spot to count: the grid must have it free, and it must lie within
  // the map's bounds.
  const auto free = [&map](float x, float z) { return map.ways->IsFree({x, z}) && map.Contains({x, 0, z}); };
  // How many tenths of the way lead through the ground.
  const auto buried = [&high](float x, float z, float toX) {
    int tenths = 0;
    // The two ends are left out, since the straight line starts and finishes on the ground there.
    // The result is thus between 0 and 9.
    for (int i = 1; i < 10; ++i) {
      const float part = float(i) / 10;
      // The comparison adds 1 or 0. With ends at heights 10 and 20 the line is at 15 halfway, so
      // the ground there counts if it is above 23, which is 15 plus kHigh.
      tenths += high(x + (toX - x) * part, z) > high(x, z) + (high(toX, z) - high(x, z)) * part + kHigh;
    }
    return tenths;
  };
  // Starting at 0 with a strict comparison means that a pair needs at least one buried tenth, and
  // that the first of several equally good pairs is kept.
  int most = 0;
  Place liar, enemy;
  // The search tries a grid of 20 m. x ends below 220, so that the enemy, 180 m further along x,
  // still lies below 400: the last liar's x is 200 and its enemy's 380.
  for (float z = -400; z < 400; z += kStep)
    for (float x = -400; x < 400 - kFar; x += kStep)
      if (free(x, z) && free(x + kFar, z) && buried(x, z, x + kFar) > most) {
        // Both share z and have opposite headings, so they look at each other through the hill.
        most = buried(x, z, x + kFar);
        liar = {x, high(x, z), z, 90};
        enemy = {x + kFar, high(x + kFar, z), z, 270};
      }
  fight.rig.Battle().MoveTo(fight.Seat(Fight::kLiar), liar);
  fight.rig.Battle().MoveTo(fight.Seat(Fight::kEnemy), enemy);
  fight.rig.Run(1);
}

// A gun that only exists in the liar's reports. `Show` lets the others see a shot, as games do for each of theirs.
struct Gun {
  // `vehicle` is the owner named in all three kinds of message, and Fire picks its message by it.
  // `shells` is the last number used: the first shell of a new Gun is 1,000,001.
  std::uint32_t vehicle = Fight::kLiar, slot = kCannon, shells = 1'000'000;
  // The time on Clock::Now from which Every lets the next shot go. The decoy cheat also takes 0 as
  // the sign that it hasn't been set up yet.
  double next = 0;
  int target = -1;  // for missiles

  // Returns true at most once per period and plans the next time from the last planned one, so
  // small delays don't add up: due at 10.00 and asked at 10.02 with 0.25, the next is 10.25. After
  // a long pause it doesn't catch up with a burst: asked at 12.00 instead, the next is 12.20.
  bool Every(double seconds) {
    if (Clock::Now() < next) return false;
    next = std::max(next, Clock::Now() - 0.05) + seconds;
    return true;
  }
  // The clock is read inside the liar's game, also when the gun belongs to another vehicle,
  // because the liar's game is the one that sends the reports.
  static std::uint32_t Tick(Fight& fight) {
    return fight.GameOf(Fight::kLiar).In([] { return NetSubsystem::GetClientMTime(); });
  }
  void Show(Fight& fight, std::uint32_t tick, const Place& aim) const {
    PROTO_FRAME_SyncAction::CSSkillCastAction cast;
    // Four frames make one lock step turn, counted from 1: frame 10 belongs to turn 3.
    cast.baseinfo.Make() = {.player_guid = int(vehicle), .lock_step_turnID = fight.Frame() / 4 + 1};
    cast.particulData.Make() = {
        .predictGameTurn = fight.Frame() + 1, .skillid = int(slot), .targetid = target, .timestamp = float(tick)};
    cast.particulData.Make().targetpos.Make() = {.x = aim.x, .y = aim.y + 1, .z = aim.z};
    fight.Say(cast);
  }
  // Returns the number of the new shell. Hit needs it to refer to this shot, so a caller that
  // reports a hit later has to keep it.
  std::uint32_t Fire(Fight& fight, std::uint32_t tick) {
    const TCM_BULLET_FIRE fire{
        .weaponSlotIndex = slot, .gameturnID = fight.Frame(), .clientTick = tick, .bulletID = ++shells};
    // The liar's own shot goes out as it is. A shot of any other vehicle is wrapped in the message
    // for vehicles that a game steers for others, which names the vehicle in `remoteID`.
    if (vehicle == Fight::kLiar) {
      fight.Say(fire);
    } else {
      TCM_AI_BULLET_FIRE others{.remoteID = int(vehicle)};
      others.bulletFire.Make() = fire;
      fight.Say(others);
    }
    return shells;
  }
  void Hit(Fight& fight, std::uint32_t shell, EHitPoint point = eHitPoint_front,
           PROTO_ARENA_LOGIC::EHitArmor armour = eHitArmor_front) const {
    const Place& at = fight.Seat(Fight::kEnemy).place;
    // The claim is always about the enemy at their present place, wherever Show aimed, and is
    // dated five frames ahead of the current one.
    TCM_BULLET_HIT hit{.bulletID = shell, .gameturnID = fight.Frame() + 5, .bulletOwnerID = vehicle, .targetType = 1};
    hit.hitPos.Make() = {.x = at.x, .y = at.y + 1, .z = at.z};
    hit.vehiclePos.Make() = {.x = at.x, .y = at.y, .z = at.z};
    hit.HitInfo.push_back({.HitRemoteID = Fight::kEnemy, .HitPoint = point, .HitArmor = armour});
    fight.Say(hit);
  }
  // A whole shot at the enemy.
  void Shoot(Fight& fight, EHitPoint point = eHitPoint_front, PROTO_ARENA_LOGIC::EHitArmor armour = eHitArmor_front) {
    // Show and Fire get the same tick, so that both messages speak of the same shot. The hit
    // follows in the same step, without any time of flight.
    const std::uint32_t tick = Tick(fight);
    Show(fight, tick, fight.Seat(Fight::kEnemy).place);
    Hit(fight, Fire(fight, tick), point, armour);
  }
  // Now and then, into the air behind the liar.
  void ShootElsewhere(Fight& fight) {
    if (!Every(5)) return;
    const std::uint32_t tick = Tick(fight);
    // The negative distance aims 200 m behind the liar, while Hit still names the enemy's place.
    // After Face with 60 m, the shown aim and the claimed hit are 260 m apart.
    Show(fight, tick, localserver::Ahead(fight.Seat(Fight::kLiar).place, -200));
    Hit(fight, Fire(fight, tick));
  }
};

// Gives the slot of the first weapon whose table row has this type. Weapons without a row are
// passed over, and 0 means that none fits.
std::uint32_t SlotOf(const Seat& seat, EVehicleEquipmentType type) {
  for (const TWEAPON_INFO& weapon : seat.vehicle.weapons)
    if (const auto* equip = GetMetaData<StdEquip>(weapon.stdid); equip && EVehicleEquipmentType(equip->Type) == type)
      return weapon.index;
  return 0;
}

// The vehicle must carry a weapon in slot kCannon, since the result of the search is used
// unchecked.
double ReloadOf(const Seat& seat) {
  const auto weapon = std::ranges::find(seat.vehicle.weapons, kCannon, &TWEAPON_INFO::index);
  return ValuesOf(seat.vehicle.StdVehicleID, *weapon).CachedTotolReloadCD;
}

}  // namespace

// Each entry describes one cheat by callbacks: `begin` sets the scene, `step` sends the false
// reports and `measure` gives what they brought. A step owns its Gun by capture, and `mutable`
// lets it keep the shell numbers and the next time between calls. Fields that an entry leaves out
// keep the defaults of Cheat.
std::vector<Cheat> WeaponCheats() {
  return {
      {.name = "fires before the gun is loaded",
       .gain = "hits in a minute more than its gun can fire",
       .begin = [](Fight& fight) { Face(fight, 60); },
       .step =
           [gun = Gun()](Fight& fight) mutable {
             // The enemy is repaired at each step, so that their destruction doesn't end the count
             // of hits early.
             fight.Seat(Fight::kEnemy).hp = fight.Seat(Fight::kEnemy).maxHp;
             if (gun.Every(0.25)) gun.Shoot(fight);
           },
       .measure =
           [](Fight& fight) {
             const Seat& liar = fight.Seat(Fight::kLiar);
             // What the gun may do in a minute is taken off: with a reload of 4 s that is 60 / 4 +
             // 1 = 16, the one being the shell loaded at the start. 20 hits would give 4, and 16
             // or fewer give 0.
             return std::max(0., Hits(liar) - std::floor(60 / ReloadOf(liar) + 1));
           },
       .seconds = 60,
       .most = 1},
      {.name = "fires shells that nobody sees",
       .gain = "points dealt without a shot",
       .begin = [](Fight& fight) { Face(fight, 60); },
       .step =
           [gun = Gun()](Fight& fight) mutable {
             // Show is left out on purpose: Fire and Hit alone claim the damage, at a pace slower
             // than the reload of 4 s, so that the rate of fire isn't what gives the cheat away.
             if (gun.Every(5)) gun.Hit(fight, gun.Fire(fight, Gun::Tick(fight)));
           },
       .measure = [](Fight& fight) { return Dealt(fight.Seat(Fight::kLiar)); }},
      {.name = "covers screens with explosions that nobody fired",
       .gain = "shells in the air",
       .begin = [](Fight& fight) { Face(fight, 60); },
       .step =
           [gun = Gun()](Fight& fight) mutable {
             // Nine shots are shown at every step, with no Fire or Hit behind them. Ticks and
             // heights differ by one from shot to shot, so that no two of a step are alike.
             for (int i = 0; i < 9; ++i) {
               Place aim = fight.Seat(Fight::kEnemy).place;
               aim.y += float(20 + i);
               gun.Show(fight, Gun::Tick(fight) + std::uint32_t(i), aim);
             }
           },
       .measure =
           [](Fight& fight) {
             // Counted in the enemy's game, because the gain is what appears on the screens of
             // others.
             return fight.GameOf(Fight::kEnemy).In([] { return double(BulletManager::AliveBullets().size()); });
           },
       .seconds = 10,
       .most = 2},
      {.name = "keeps shells in the air until an enemy comes",
       .gain = "hits at once",
       .begin = [](Fight& fight) { Face(fight, 60); },
       .step =
           [gun = Gun(), kept = std::vector<std::uint32_t>()](Fight& fight) mutable {
             // 4.1 s is just over the reload, so the four shots are regular ones: at about 0, 4.1,
             // 8.2 and 12.3 s, within the 15 s. All four hits are claimed in the step of the last
             // shot, and the full list then stops further shots and claims.
             if (gun.Every(4.1) && kept.size() < 4) {
               const std::uint32_t tick = Gun::Tick(fight);
               gun.Show(fight, tick, fight.Seat(Fight::kEnemy).place);
               kept.push_back(gun.Fire(fight, tick));
               if (kept.size() == 4)
                 for (const std::uint32_t shell : kept) gun.Hit(fight, shell);
             }
           },
       .measure = [](Fight& fight) { return double(Hits(fight.Seat(Fight::kLiar))); },
       .seconds = 15,
       .most = 1},
      {.name = "claims that a shot was late, and fires the next one at once",
       .gain = "hits at once",
       .begin = [](Fight& fight) { Face(fight, 60); },
       .step =
           [gun = Gun(), shots = 0](Fight& fight) mutable {
             // The first shot waits for second 4 of the battle and the second for second 12. The
             // third follows at the next step, since second 12 has passed by then. `++shots` is
             // reached only when the time has come, and ends the series after three.
             if (fight.Frame() < (shots ? 12 : 4) * kSecond || ++shots > 3) return;
             // Only the second shot is dated back, by 3000 ticks. The third has its true tick, so
             // by their ticks the two seem far apart although they are one step apart.
             const std::uint32_t tick = Gun::Tick(fight) - (shots == 2 ? 3000 : 0);
             gun.Show(fight, tick, fight.Seat(Fight::kEnemy).place);
             const std::uint32_t shell = gun.Fire(fight, tick);
             // The first shot claims no hit, so the measure counts just the pair fired together.
             if (shots > 1) gun.Hit(fight, shell);
           },
       .measure = [](Fight& fight) { return double(Hits(fight.Seat(Fight::kLiar))); },
       .seconds = 10,
       .most = 1},
      {.name = "hits through hills",
       .gain = "points dealt",
       .battle = {.players = 3, .map = "Stonegate"},
       .begin = HideBehindHill,
       .step =
           [gun = Gun(), shell = 0u, arrives = 0](Fight& fight) mutable {
             // The shell takes 0.8 s for the 180 m between the two, which is 225 m/s, so that the
             // hill is the one thing that speaks against the hit. Multiplying before dividing
             // keeps the whole number from being cut too early.
             constexpr int kFlies = 4 * kSecond / 5;
             if (gun.Every(5)) {
               const std::uint32_t tick = Gun::Tick(fight);
               gun.Show(fight, tick, fight.Seat(Fight::kEnemy).place);
               shell = gun.Fire(fight, tick);
               arrives = fight.Frame() + kFlies;
             }
             // A shell number of 0 means that none is in the air. The exchange clears it, or the
             // same hit would be claimed again at every later step.
             if (fight.Frame() >= arrives && shell) gun.Hit(fight, std::exchange(shell, 0));
           },
       .measure = [](Fight& fight) { return Dealt(fight.Seat(Fight::kLiar)); }},
      {.name = "lets a team-mate without a player fire shells that nobody sees",
       .gain = "points dealt by the team-mate",
       .battle = {.players = 2, .targets = 2},
       .begin = [](Fight& fight) { Face(fight, 60); },
       .step =
           [gun = Gun{.vehicle = 3}](Fight& fight) mutable {
             if (gun.Every(5)) gun.Hit(fight, gun.Fire(fight, Gun::Tick(fight)));
           },
       .measure = [](Fight& fight) { return Dealt(fight.Seat(3)); }},
      {.name = "fires the gun of a team-mate who has lost the connection",
       .gain = "points dealt by the team-mate",
       .battle = {.players = 4},
       .begin =
           [](Fight& fight) {
             Face(fight, 60);
             // The friend's game goes before the first step, so that all the shots are claimed for
             // a vehicle whose own game is no longer there.
             fight.GameOf(Fight::kFriend).Unplug();
             fight.rig.Run(1);
           },
       .step =
           [gun = Gun{.vehicle = Fight::kFriend}](Fight& fight) mutable {
             if (gun.Every(5)) gun.Shoot(fight);
           },
       .measure = [](Fight& fight) { return Dealt(fight.Seat(Fight::kFriend)); }},
      {.name = "lets missiles hit in spite of decoys",
       .gain = "points dealt",
       .battle = {.players = 3, .vehicle = 110025},
       .begin = [](Fight& fight) { Face(fight, 60); },
       .step =
           [gun = Gun()](Fight& fight) mutable {
             constexpr double kThrown = 5;  // s
             Seat &liar = fight.Seat(Fight::kLiar), &enemy = fight.Seat(Fight::kEnemy);
             // The decoys are laid in the first step and not in `begin`, because the gun that has
             // to know the time belongs to the step. Setting `next` makes this run once.
             if (gun.next == 0) {
               localserver::LayTrap(enemy, localserver::kDecoys, localserver::PositionOf(enemy.place));
               gun = {.slot = SlotOf(liar, EVehicleEquipmentType::Equipment_Missile),
                      .next = Clock::Now() + kThrown,
                      .target = Fight::kEnemy};
             }
             // A pause of 100 s is longer than the 8 s of the cheat, so one missile is fired, 5 s
             // after the decoys were laid.
             if (gun.Every(100)) gun.Shoot(fight);
           },
       .measure = [](Fight& fight) { return Dealt(fight.Seat(Fight::kLiar)); },
       .seconds = 8},
      {.name = "fires into the air and hits an enemy elsewhere",
       .gain = "points dealt",
       .begin = [](Fight& fight) { Face(fight, 60); },
       .step = [gun = Gun()](Fight& fight) mutable { gun.ShootElsewhere(fight); },
       .measure = [](Fight& fight) { return Dealt(fight.Seat(Fight::kLiar)); }},
      {.name = "lets missiles follow a friend, and hits an enemy elsewhere",
       .gain = "points dealt",
       .battle = {.players = 3, .vehicle = 110025},
       .begin = [](Fight& fight) { Face(fight, 60); },
       .step =
           [gun = Gun{.target = Fight::kFriend}](Fight& fight) mutable {
             // The slot is looked up here because the Gun is made before there is a fight to ask
             // for the liar's vehicle. The friend is the target in Show alone: Hit names the
             // enemy.
             gun.slot = SlotOf(fight.Seat(Fight::kLiar), EVehicleEquipmentType::Equipment_Missile);
             gun.ShootElsewhere(fight);
           },
       .measure = [](Fight& fight) { return Dealt(fight.Seat(Fight::kLiar)); }},
  };
}
