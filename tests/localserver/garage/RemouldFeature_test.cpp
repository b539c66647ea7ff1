/*
 * Checks the raising of abilities and the remoulding of a vehicle into another one. The tests
 * begin with a refusal, supply what was missing through Do, and repeat the request until it is
 * granted. What was paid is then compared with what the garage holds and with the seat that SeatOf
 * would bring into battle.
 */
#include "localserver/battle/Fights.h"
#include "localserver/garage/Equips.h"
#include "localserver/garage/Garage.h"
#include "localserver/match/Matchmaker.h"
#include "protocol/PROTO_ERROR.h"
#include "protocol/PROTO_TEAM.h"
#include "rules/lobby/Errors.h"
#include "tests/rig/Items.h"
#include "tests/rig/LobbyClient.h"

namespace remould_feature_test {

using namespace localserver;
using namespace PROTO_VEHICLE;

constexpr std::uint32_t kSmoke = 7001, kGodShot = 7018;

struct RemouldFeature : testing::Test {
  // The order of these members matters: the client logs in to the world, and her is taken from
  // those who are online by then.
  World world{std::make_shared<IoLoop>(), {}};
  LobbyClient ann{world, "Ann"};
  Player her = world.lobby.Online().front();

  void Do(const std::function<void()>& work) { EXPECT_TRUE(world.lobby.Do("a gift", work)); }
  // An ability that the vehicle lacks counts as level 0.
  std::uint32_t Level(std::uint32_t vehicle, std::uint32_t skill) {
    for (const stRemouldSkill& one : Garage::AbilitiesOf(her, vehicle))
      if (one.SkillID == skill) return one.SkillLV;
    return 0;
  }
  // Only for requests that must be refused, since it waits for an error. Forget comes first, so
  // that the error of an earlier request isn't taken for this one's.
  template <class T> std::uint32_t Refusal(T request) {
    ann.Forget();
    ann.Send(request);
    return ann.Await<TSM_VEHICLE_ERROR>().error;
  }
};

TEST_F(RemouldFeature, AbilitiesAreRaisedForTheirPrice) {
  Do([&] { her.Give({{kSilver, 100'000}, {kCore, 2}}); });
  const std::int64_t silver = her.Count(kSilver);
  const TCM_VEHICLE_REMOULD_SKILL smoke{.VehicleStdID = kKestrel, .SkillID = kSmoke};
  EXPECT_EQ(Refusal(TCM_VEHICLE_REMOULD_SKILL{.VehicleStdID = kKestrel, .SkillID = kGodShot}),
            PROTO_ERROR::eRoom_VehicleRemould_Skill_Err)
      << "a higher rank opens it";
  for (std::uint32_t level = 2; level <= 4; ++level) {
    ann.Send(smoke);
    EXPECT_EQ(ann.Await<TSM_VEHICLE_REMOULD_UPDATE>().RemouldSkillList.at(0).SkillLV, level);
  }
  // The three raises take 30,000 silver and both cores. Of the 100,000 given, 70,000 are left, so
  // the next refusal is about the core and not about silver.
  EXPECT_EQ(silver - her.Count(kSilver), 5000 + 10000 + 15000);
  EXPECT_EQ(her.Count(kCore), 0);
  EXPECT_EQ(Refusal(smoke), eRoom_ItemNotEnough) << "no core is left";
  const auto fights = SeatOf(her, Garage::Chosen(her, 0), 0).vehicle.skills;
  EXPECT_EQ(fights.at(0).level, 4u);
}

TEST_F(RemouldFeature, AFullyUpgradedVehicleCanBeRemoulded) {
  const TCM_VEHICLE_REMOULD request{.VehicleStdID = kKestrel};
  EXPECT_EQ(Refusal(request), PROTO_ERROR::eRoom_VehicleRemould_Rank_Err);
  // Fulfils what belongs to the vehicle, while her own level stays low, so that the next refusal
  // can only name the military rank. The two abilities differ on purpose: the new vehicle has
  // kSmoke, but not kGodShot.
  Do([&] {
    Garage::SetRank(her, kKestrel, 5);
    Garage::SetAbility(her, {.VehicleStdID = kKestrel, .SkillID = kSmoke, .SkillLV = 3});
    Garage::SetAbility(her, {.VehicleStdID = kKestrel, .SkillID = kGodShot, .SkillLV = 3});
    for (stEquip equip : Equips::Of(her, kKestrel)) {
      // The loop works on copies, so Set has to store the change. Level 4 makes the old guns
      // recognizable on the new vehicle.
      equip.Level = 4;
      Equips::Set(her, equip);
    }
  });
  EXPECT_EQ(Refusal(request), PROTO_ERROR::eRoom_FunctionClosed + std::uint32_t(FunctionType::VehicleRemould))
      << "a military rank unlocks it";
  Do([&] { her.SetLevel(9); });
  EXPECT_EQ(Refusal(request), eRoom_ItemNotEnough);
  ASSERT_TRUE(Garage::Find(her, kKestrel)) << "refused, all is as before";
  EXPECT_FALSE(Equips::Of(her, kKestrel).empty());
  Do([&] { her.Give({{kSilver, 100'000}, {kOptics, 20}}); });
  const std::int64_t silver = her.Count(kSilver);
  ann.Forget();
  ann.Send(request);
  // Sent twice at once, as by a double click. The first request takes the old vehicle away, so the
  // second one finds nothing to remould and must not be paid for.
  ann.Send(request);
  const stVehicle made = *ann.Await<TSM_VEHICLE_ADD>().Vehicle;
  EXPECT_EQ(made.VehicleStdID, kPeregrine);
  EXPECT_EQ(made.Rank, 5u);
  EXPECT_EQ(ann.Await<TSM_VEHICLE_DEL>().VehicleID, kKestrel) << "the new one came first";
  EXPECT_EQ(ann.Await<TSM_VEHICLE_ERROR>().error, eRoom_NotYourVehicle) << "paid once";
  EXPECT_EQ(her.Count(kOptics), 0);
  // The remould costs 100,000 silver. For kGodShot at level 3 she gets back 15,000, which is 5000
  // + 10,000 by the prices of the test above, and one core.
  EXPECT_EQ(silver - her.Count(kSilver), 100'000 - 15'000) << "the ability that the new one lacks is paid back";
  EXPECT_EQ(her.Count(kCore), 1);
  EXPECT_EQ(Level(kPeregrine, kSmoke), 3u);
  const SeatPlan seat = SeatOf(her, Garage::Chosen(her, kPeregrine), 0);
  EXPECT_EQ(seat.vehicle.StdVehicleID, kPeregrine);
  EXPECT_EQ(seat.vehicle.skills.at(0).level, 3u);
  EXPECT_TRUE(std::ranges::any_of(seat.vehicle.weapons, [](const auto& weapon) { return weapon.level == 4; }))
      << "guns that fit go over";
  for (const stBasePart& part : Garage::PartsOf(her, kPeregrine)) EXPECT_EQ(part.Rank, 5u);
  EXPECT_EQ(seat.vehicle.weapons.at(0).level, 4u) << "its own gun became the new one's";
  const auto all = Equips::All(her);
  EXPECT_TRUE(std::ranges::none_of(all, [](const stEquip& equip) { return equip.EquipStdID == 20001; }))
      << "and doesn't lie in the storage, where it fits nothing";
}

// Players in the queue are registered with the current state of their vehicle.
TEST_F(RemouldFeature, IsRefusedWhileTheVehicleIsQueued) {
  // The vehicle's rank and the price are in order, but her level isn't raised. That the refusal is
  // still eGarage_InBattle shows that the queue is looked at before the military rank.
  Do([&] {
    Garage::SetRank(her, kKestrel, 5);
    her.Give({{kSilver, 100'000}, {kOptics, 20}});
  });
  ann.Send(PROTO_TEAM::TCM_TEAM_CREATE_ALONE{.StdModeID = 101, .VehicleID = kKestrel});
  ann.Settle();
  // Makes sure that she really is in the queue; otherwise the refusal below would prove nothing
  // about it.
  ASSERT_TRUE(world.lobby.Part<Matchmaker>().UnitOf(her.role));
  EXPECT_EQ(Refusal(TCM_VEHICLE_REMOULD{.VehicleStdID = kKestrel}), eGarage_InBattle);
}

}  // namespace remould_feature_test
