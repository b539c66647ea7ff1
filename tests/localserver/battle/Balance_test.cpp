// The tables alone must make fights fair: no vehicle destroys another one too fast or too slowly.
#include "localserver/battle/Fights.h"
#include "localserver/battle/PassiveSkills.h"
#include "localserver/battle/VehicleOf.h"
#include "localserver/garage/Garage.h"
#include "protocol/PROTO_VEHICLE.h"
#include "rules/battle/Firepower.h"
#include "rules/crew/StrategyTree.h"
#include "rules/growth/ScienceValues.h"
#include "tables/rows_equip.h"
#include "tables/rows_science.h"
#include "tables/rows_vehicle.h"
#include "tests/rig/LobbyClient.h"
#include "tests/rig/Tables.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <numeric>
#include <vector>

using namespace localserver;

namespace {

// Loads the tables first, so callers needn't do so. The pointers lead into the table itself, not
// to copies.
std::vector<const StdVehicle*> ForPlayers() {
  UseTables();
  std::vector<const StdVehicle*> all;
  for (const StdVehicle& row : GetMetaDataMap<StdVehicle>())
    if (row.have_type != 0) all.push_back(&row);
  return all;
}

// The vehicle with all its upgrades.
VehicleSetup Finished(const StdVehicle& row) {
  // Parts are moved to the row whose id is higher by this number, if there is one. A part without
  // such a row keeps what the factory setup gave it.
  constexpr std::uint32_t kLastVersion = 5000;  // five stars
  VehicleSetup setup = FactorySetup(std::uint32_t(row.id), row.rank_max);
  for (PROTO_VEHICLE::stEquip& equip : setup.All<PROTO_VEHICLE::stEquip>())
    if (const auto* best = GetMetaData<StdEquip>(equip.EquipStdID + kLastVersion)) {
      // The rank and level come from the new row, as its limits may differ from those of the old
      // one.
      equip.EquipStdID += kLastVersion;
      equip.Rank = std::uint32_t(best->rank_max);
      equip.Level = std::uint32_t(best->max_level3);
    }
  return setup;
}

// The share of its hit points that a vehicle saves in one life through a passive ability. Assumes a life of 90 s, in
// which it takes twelve hits, lands as many with its gun, and destroys one enemy.
float SavedInALife(const StdScience& row, int level) {
  using namespace localserver::passive;
  // Example: a repair of 2 % on each third hit of the gun works 12 / 3 = 4 times and saves 0.02 *
  // 4 = 0.08 of the hit points.
  constexpr float kBlows = 12, kSeconds = 90, kMendsFor = 6;
  constexpr int kMending = 3802;  // StdScienceBuff
  // Without an action there is nothing to save, and a count of zero hits would divide by zero
  // below.
  if (!row.actionid1 || (row.actionid2 == kHits && !row.CountValue)) return 0;
  const bool gun = row.CountWeaponType == int(EVehicleEquipmentType::Equipment_MainCannon);
  // Other weapons are taken to hit five times as often as the gun, 60 times in a life. Abilities
  // with another trigger than hitting or being hit count once.
  float times = row.actionid2 == kHits    ? (gun ? kBlows : 5 * kBlows) / float(row.CountValue)
                : row.actionid2 == kIsHit ? kBlows / float(std::max(1, int(row.actionid2_par1)))
                                          : 1;
  // The cooldown is in milliseconds: with 30000, an ability works at most 90000 / 30000 = 3 times.
  if (row.TriggerCD > 0) times = std::min(times, kSeconds * 1000 / float(row.TriggerCD));
  const float value = ScienceValues::GetTriggerValue(row, level) / 100;
  switch (row.actionid1) {
    case kRepairs: return value * times;
    case kReflects:
    // These act on a single blow, which is a twelfth of the life. 30 % less damage, four times,
    // saves 0.3 * 4 / 12 = 0.1.
    case kReducesDamage: return value * times / kBlows;
    // The mending buff works for six seconds at each trigger. Other buffs count as no hit points
    // saved.
    case kGivesBuff: return row.actionid1_par1 == kMending ? value * kMendsFor * times : 0;
    case kReloads:
    case kReturnsRounds: return 0;
    // An effect that isn't listed fails the test instead of passing as harmless, so a new one in
    // the table needs a case here.
    default: ADD_FAILURE() << "skill " << row.id << ": how many hit points does effect " << row.actionid1 << " save?";
  }
  return 0;
}

// With all weapons, against the front plate and the hull, with average luck.
float SecondsToKill(const VehicleInfo& shooter, const VehicleInfo& target) {
  constexpr std::uint32_t kArmour = 3;
  constexpr float kCriticals = 1.05f;
  // Example: 3000 points with armour 100 against 150 points of damage a second last 3000 / (150 *
  // 1.05) = 19 s. Armour 100 lets the damage through as it is, and armour 300 halves it.
  float points = float(target.HP), armour = 0;
  for (const auto& part : target.weapons)
    if (const auto* row = GetMetaData<StdEquip>(part.stdid);
        row->Type == int(EVehicleEquipmentType::Equipment_ArmorFront))
      points += float(part.HP);
  // The property counts hundredths, so 10000 means armour 100.
  for (const auto& prop : target.props)
    if (prop.prop_id == kArmour) armour = float(prop.prop_value) / 100;
  return points / (DamageInTurn(shooter.StdVehicleID, shooter.weapons) * kCriticals * 200 / (100 + armour));
}

}  // namespace

TEST(Balance, ADuelTakesSevenToThirtyTwoSeconds) {
  for (const bool finished : {false, true})
    for (const StdVehicle* shooter : ForPlayers())
      for (const StdVehicle* target : ForPlayers()) {
        // Both sides are in the same state, either as delivered or finished. Each ordered pair is
        // tried, so a vehicle also meets its own kind.
        const auto of = [finished](const StdVehicle& row) {
          return VehicleOf(finished ? Finished(row) : FactorySetup(std::uint32_t(row.id)));
        };
        const float seconds = SecondsToKill(of(*shooter), of(*target));
        EXPECT_TRUE(seconds >= 7 && seconds <= 32) << shooter->res_id << " needs " << seconds << " s for "
                                                   << target->res_id << (finished ? ", both finished" : "");
      }
}

TEST(Balance, AFinishedVehicleKeepsToItsBudget) {
  for (const StdVehicle* row : ForPlayers()) {
    const VehicleInfo now = VehicleOf(std::uint32_t(row->id)), best = VehicleOf(Finished(*row));
    const float before = DamageInTurn(now.StdVehicleID, now.weapons),
                after = DamageInTurn(best.StdVehicleID, best.weapons);
    const float damage = after / before, hp = float(best.HP) / float(now.HP);
    std::printf("%-8s %4.0f points a second, finished %4.0f; %5u hit points, finished %5u\n", row->res_id.c_str(),
                before, after, now.HP, best.HP);
    // Damage and hit points have to grow alike, by 1.32 to 1.40 times. Then a duel of two finished
    // vehicles takes about as long as one of two new ones, provided that armour and front plates
    // keep pace.
    EXPECT_NEAR(damage, 1.36, 0.04) << row->res_id;
    EXPECT_NEAR(hp, 1.36, 0.04) << row->res_id;
  }
}

// Converting a fully upgraded vehicle must give a better one.
TEST(Balance, RemouldedVehiclesAreStronger) {
  // The product of damage and hit points lets a converted vehicle lose some of one if it gains
  // more of the other.
  const auto strength = [](std::int64_t id) {
    const VehicleInfo best = VehicleOf(Finished(*GetMetaData<StdVehicle>(id)));
    return DamageInTurn(best.StdVehicleID, best.weapons) * float(best.HP);
  };
  for (const StdVehicleSkill& row : GetMetaDataMap<StdVehicleSkill>())
    if (row.LifteVehicleSkill) {
      EXPECT_GT(strength(row.LifteVehicleSkill) / strength(row.ID), 1.02f)
          << row.ID << " becomes " << row.LifteVehicleSkill;
    }
}

// With any choice of skills.
TEST(Balance, PassiveSkillsSaveFewHitPoints) {
  UseTables();
  // The strategy tree and the four science trees are held to the same limits, one by one and not
  // as a sum.
  std::vector<std::vector<SkillTier>> trees{StrategyTree::Tiers()};
  for (const int kind : {1, 2, 3, 8}) trees.push_back(ScienceTiers(kind));
  for (std::vector<SkillTier>& tree : trees) {
    float sum = 0;
    for (SkillTier& tier : tree) {
      std::vector<float> saved;
      for (const StdScience* skill : tier.skills)
        saved.push_back(SavedInALife(*skill, std::max(1, int(skill->max_level))));
      // With the best first, the cut below leaves the strongest choice that a tier allows. Savings
      // of 0.01, 0.03 and 0.02 with two choices count 0.05. A tier whose limit is zero counts in
      // full.
      std::ranges::sort(saved, std::greater());
      if (tier.most > 0) saved.resize(std::min(saved.size(), std::size_t(tier.most)));
      sum += std::accumulate(saved.begin(), saved.end(), 0.f);
    }
    SCOPED_TRACE(tree.front().skills.front()->name);
    EXPECT_GT(sum, 0.03f) << "it is felt";
    EXPECT_LT(sum, 0.08f) << "and decides nothing";
  }
}

// All upgrades that players can have after months, in the same fully upgraded vehicle: noticeable, but not decisive.
TEST(Balance, OtherUpgradesThanTheVehiclesOwnArentDecisive) {
  constexpr std::uint32_t kKestrel = 110024;
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann(world, "Ann");
  Player player = world.lobby.Online().front();
  const auto cheat = [&](const char* name, const Lobby::Words& words) {
    world.lobby.Do("a cheat", [&] { (*world.lobby.FindCheat(name))(player, words); });
  };
  // Damage times hit points, stretched by what the passive skills save. It is computed anew from
  // the player's current state at each call, so it shows what the last cheat has changed.
  const auto strength = [&] {
    const VehicleInfo vehicle = SeatOf(player, Garage::Chosen(player, kKestrel), 0).vehicle;
    float life = 1;
    for (const auto& skill : vehicle.skills)
      if (const auto* row = GetMetaData<StdScience>(skill.stdID)) life += SavedInALife(*row, int(skill.level));
    return DamageInTurn(vehicle.StdVehicleID, vehicle.weapons) * float(vehicle.HP) * life;
  };
  cheat("rank", {"20"});
  cheat("grade", {"5"});
  cheat("equip", {"full"});
  // Measured after rank, grade and equipment are at the values set above, so that these don't
  // count among the other upgrades.
  const float own = strength();
  float last = own;
  const std::pair<const char*, Lobby::Words> growths[] = {{"crew", {"20", "6"}},
                                                          {"commander", {"1", "20", "10"}},
                                                          {"science", {"full"}},
                                                          {"strategy", {}},
                                                          {"title", {"101", "201", "301"}},
                                                          {"piece", {"full"}},
                                                          {"blueprint", {"full"}},
                                                          {"advance", {"full"}}};
  // The cheats add up, and each is compared with the state just before it. Eight steps of 8.4 %
  // would make 1.9 times the strength, so the limit of 1.32 for the sum is the stricter one.
  for (const auto& [name, words] : growths) {
    cheat(name, words);
    const float now = strength();
    std::printf("%-9s %+.1f %%\n", name, (now / last - 1) * 100);
    EXPECT_LT(now / last, 1.085f) << name;
    last = now;
  }
  EXPECT_GT(last / own, 1.03f);
  EXPECT_LT(last / own, 1.32f);
}
