// Computer opponents. tests/bench/opponents_bench.cpp measures how they do in whole battles.
#include "localserver/battle/Opponents.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/vehicle/VehicleBase.h"
#include "engine/input_script.h"
#include "engine/physics/query.h"
#include "engine/ui/touch.h"
#include "localserver/battle/BattleMaps.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/VehicleOf.h"
#include "net/session/NetSession.h"
#include "rules/garage/VehicleAbilities.h"
#include "tables/rows_science.h"
#include "tables/rows_vehicle.h"
#include "tests/rig/LobbyRig.h"

#include <gmock/gmock.h>

#include <map>
#include <set>

using namespace PROTO_ARENA_LOGIC;
using engine::Vec3;
using localserver::Battle;
using localserver::Place;
using localserver::Seat;

namespace {

// Plans small battles by hand, starts them through the lobby's Fights, and steps the clock until
// the computer opponents have done what is expected of them. A test fills a BattlePlan with seats
// and spawn places, passes it to Start, then calls Begin, which attaches the counters before the
// fighting starts. The loops after that step one second at a time and poll what the battle's
// callbacks have counted. A seat with a role belongs to the player; an empty role marks an
// opponent.
constexpr std::uint32_t kProvingGround = 1;

struct Opponents : testing::Test {
  LobbyRig rig;
  int shots = 0, hits = 0, kills = 0;

  localserver::Fights& Fights() { return rig.World().lobby.Part<localserver::Fights>(); }
  // Looked up anew at each call and null until the player has a battle. The tests dereference it
  // unchecked, so they may do so only after Begin has succeeded.
  Battle* Fight() { return Fights().battles.Of(rig.Player().Uid()); }
  // A failed ASSERT leaves only this method, so callers wrap it in ASSERT_NO_FATAL_FAILURE to stop
  // the test as well. The handlers are attached before the second wait, so the first shot of the
  // fight is already counted.
  void Begin() {
    ASSERT_TRUE(rig.Until([&] { return Fight(); }));
    Battle& battle = *Fight();
    battle.On([this](Seat&, const TCM_AI_BULLET_FIRE&) { ++shots; });
    // Adds 1 only if the two camps differ. Harm that a test does with the same seat as target and
    // attacker leaves `hits` alone.
    battle.OnHarmed([this](const localserver::Damage& damage) { hits += damage.target.camp != damage.attacker.camp; });
    battle.OnDeath([this](Seat&, Seat&) { ++kills; });
    ASSERT_TRUE(rig.Until([&] { return battle.Fighting() && !UIHelper::IsLoading(); }));
  }
};

}  // namespace

TEST_F(Opponents, FightEachOther) {
  rig.Login("Ann");
  localserver::BattlePlan plan{.map = *localserver::BattleMaps::Find(kProvingGround), .countdown = 1};
  for (std::uint32_t i = 0; i < 6; ++i) {
    const std::uint32_t camp = i % 2;
    auto& seat = plan.seats.emplace_back();
    seat.camp = camp;
    seat.vehicle = localserver::VehicleOf(110024);
    // Cuts the map's own spawn places down to those set here, so the next one lands at index i /
    // 2. For i = 4 that is camp 0, index 2, z = 130 + 9 * 2 = 148.
    plan.map.born[camp].resize(i / 2);
    plan.map.born[camp].push_back({camp ? 280.f : 180, 12.5f, 130 + 9 * float(i / 2), camp ? 270.f : 90});
  }
  plan.seats[0].role = rig.Player().Uid();
  // A fixed seed gives the same sequence of random numbers in each run.
  std::mt19937 random(1);
  MakeOpponents(plan, 2, random);
  Fights().Start(std::move(plan));
  ASSERT_NO_FATAL_FAILURE(Begin());

  std::map<std::uint32_t, Place> born;
  for (const Seat& seat : Fight()->Seats()) born[seat.id] = seat.place;
  // Changes `born` as it checks: once there are five shots and a hit, seats more than 5 from their
  // start are dropped for good, so one that drives back later still counts as moved. The player's
  // seat is dropped at once, because nobody drives it.
  const auto allFight = [&] {
    if (shots < 5 || !hits) return false;
    std::erase_if(born, [&](const auto& one) {
      const Seat& seat = *Fight()->Find(one.first);
      return !seat.role.empty() || Distance(seat.place, one.second) > 5;
    });
    return born.empty();
  };
  for (int second = 0; second < 60 && !allFight(); ++second) rig.Step(1);
  EXPECT_TRUE(allFight()) << shots << " shots, " << hits << " hits; " << born.size() << " haven't moved";
  // A reason for refusal may turn up four times at most.
  for (const auto& [why, count] : Fight()->Refusals()) EXPECT_LT(count, 5) << why;
}

TEST_F(Opponents, OneFindsAndDestroysATankBehindTheChurch) {
  rig.Login("Ann");
  localserver::BattlePlan plan{.map = *localserver::BattleMaps::Find(kProvingGround), .countdown = 1};
  // The hunter is about 46 from the hidden tank (36 in x, 28 in z) but some 290 from the player,
  // so the hidden tank is much the nearer target.
  const Place hunter{222, 12.6f, 300, 0}, hidden{258, 12.6f, 328, 0}, faraway{60, 14, 60, 0};
  plan.map.born[0] = {faraway, hidden};
  plan.map.born[1] = {hunter};
  const auto add = [&](const std::string& role, std::uint32_t camp, const char* graph) {
    auto& seat = plan.seats.emplace_back();
    seat.role = role;
    seat.camp = camp;
    seat.vehicle = localserver::VehicleOf(110024);
    seat.vehicle.AIkismit = graph;
  };
  add(rig.Player().Uid(), 0, "");
  add("", 0, "");
  add("", 1, "attack");
  Fights().Start(std::move(plan));
  ASSERT_NO_FATAL_FAILURE(Begin());
  const auto vehicle = [](int id) { return GameArenaManager::Manager()->GetVehicle(id)->GetPosition(); };
  // Checks the setup: a bunker must cut the line between the two tanks, 2 above their positions.
  // With a free line, the hunter wouldn't have to find anything.
  EXPECT_TRUE(engine::Linecast(vehicle(2) + Vec3{0, 2, 0}, vehicle(3) + Vec3{0, 2, 0},
                               engine::Layers(GameActor::LAYER_BUNKER)));
  Fight()->Hurt(*Fight()->Find(2), *Fight()->Find(2), 8000, eDamage_Fall);  // the next hit destroys it
  for (int second = 0; second < 240 && !kills; ++second) rig.Step(1);
  EXPECT_EQ(kills, 1) << shots << " shots and " << hits << " hits";
}

// Each opponent is there for one ability of data/ai/abilities.txt. It has lost half of its hit points, and hunts the
// player.
TEST_F(Opponents, UseEveryAbilityTheyHave) {
  rig.Login("Ann");
  localserver::BattlePlan plan{.map = *localserver::BattleMaps::Find(kProvingGround), .countdown = 1};
  plan.map.born[0] = {{180, 12.5f, 150, 90}};
  plan.seats = {{.role = rig.Player().Uid(), .vehicle = localserver::VehicleOf(110024)}};
  const std::string graph = GameUtil::GetStringFromFile("data/ai/abilities.txt");
  std::set<std::uint32_t> unused;
  for (const StdScience& ability : GetMetaDataMap<StdScience>()) {
    // The space or line end after the number keeps id 12 from matching "SkillId=123".
    if (graph.find(Format("SkillId={0} ", ability.id)) == graph.npos &&
        graph.find(Format("SkillId={0}\n", ability.id)) == graph.npos)
      continue;
    unused.insert(std::uint32_t(ability.id));
    // Pairs compare by rank first, then by vehicle id: {3, 70} beats {5, 40}, and {3, 40} beats
    // {3, 70}.
    std::pair<int, std::uint32_t> first{100, 0};  // the lowest rank that has it, and the vehicle
    for (const StdVehicleSkill& vehicle : GetMetaDataMap<StdVehicleSkill>())
      for (const ProtoVehicleSkill& skill : VehicleAbilities::Of(vehicle.ID))
        if (skill.SkillID == ability.id) first = std::min(first, {skill.UnlockRank, std::uint32_t(vehicle.ID)});
    auto& seat = plan.seats.emplace_back();
    seat.camp = 1;
    seat.vehicle = localserver::VehicleOf(first.second, first.first);
    seat.vehicle.AIkismit = "hunt";
    // The size already includes the player and this seat, so the first opponent stands at z = 130
    // and the next at 140.
    plan.map.born[1].push_back({225, 12.5f, 110 + 10 * float(plan.seats.size()), 270});
  }
  // Without this, a graph in which no id is found would leave the set empty and the check at the
  // end would pass.
  ASSERT_GT(unused.size(), 5u);
  Fights().Start(std::move(plan));
  ASSERT_NO_FATAL_FAILURE(Begin());

  int struck = 0;
  Fight()->OnHarmed([&](const localserver::Damage& damage) {
    struck += damage.target.role.size() && !damage.with.equipType && damage.type <= eDamage_BaoJi;
  });
  // The message names only the caster and the instance of the skill, so the ability's id comes
  // from the caster's own skill list. Casting the same ability again erases nothing more.
  NetTap::Ins().received += [&](SocketType, const MessageObject& message) {
    const auto cast = message.Rec<TSM_SKILL_CAST>();
    if (!cast) return;
    for (const TSkill& skill : Fight()->Find(cast->remoteID)->vehicle.skills)
      if (skill.instID == cast->instID) unused.erase(skill.stdID);
  };
  // Each opponent takes six tenths of its maximum as harm, 600 of 1000. The player gets a million
  // hit points to outlast all of them at once.
  for (Seat& seat : Fight()->Seats()) {
    if (seat.role.empty())
      Fight()->Hurt(seat, seat, seat.maxHp * 6 / 10, eDamage_Fall);
    else
      seat.hp = seat.maxHp = 1'000'000;
  }
  for (int second = 0; second < 110 && (unused.size() || !struck); ++second) rig.Step(1);
  EXPECT_THAT(unused, testing::IsEmpty());
  EXPECT_GT(struck, 0) << "by bombs and rockets";
}

// On the test drive, targets don't attack a player who doesn't shoot.
TEST_F(Opponents, PracticeTargetsOnlyShootBack) {
  rig.Login("Ann");
  localserver::BattlePlan plan{.map = *localserver::BattleMaps::Find(kProvingGround),
                               .matchMode = EMatchMode::EMatchModeTestDrive,
                               .countdown = 0,
                               .endless = true};
  plan.seats = {{.role = rig.Player().Uid(), .vehicle = localserver::VehicleOf(110024)},
                {.camp = 1, .vehicle = localserver::VehicleOf(110024)}};
  plan.map.born[0] = {{180, 12.5f, 150, 90}};
  plan.map.born[1] = {{230, 12.5f, 150, 270}};
  std::mt19937 random(1);
  MakeOpponents(plan, 1, random);
  Fights().Start(std::move(plan));
  ASSERT_NO_FATAL_FAILURE(Begin());
  rig.Step(5);
  // Nobody presses a key for the player here, so any shot counted would be the target's.
  EXPECT_EQ(shots, 0);
  const Ref<VehicleBase> target = GameArenaManager::Manager()->GetVehicle(2);
  // Pretends that vehicle 1, the player's, has just hit the target, by setting the two fields
  // directly. This has to come after the quiet seconds, which need a target that nobody has
  // attacked.
  target->LastRemoteAttackId = 1;
  target->LastBeAttackTime = GameManager::RealtimeSinceStartup();
  for (int second = 0; second < 15 && !shots; ++second) rig.Step(1);
  EXPECT_GT(shots, 0);
}

// A whole battle and the way back to the lobby, without keys and mouse.
TEST_F(Opponents, OneIsBeatenWithTouchInputOnly) {
  rig.Login("Ann");
  localserver::BattlePlan plan{.map = *localserver::BattleMaps::Find(kProvingGround), .seconds = 45, .countdown = 1};
  plan.seats = {{.role = rig.Player().Uid(), .vehicle = localserver::VehicleOf(110024)},
                {.camp = 1, .vehicle = localserver::VehicleOf(110024)}};
  plan.seats[1].vehicle.AIkismit = "stand";
  plan.map.born[0] = {{180, 12.5f, 150, 90}};
  plan.map.born[1] = {{230, 12.5f, 150, 270}};
  Fights().Start(std::move(plan));
  ASSERT_NO_FATAL_FAILURE(Begin());
  Fight()->Hurt(*Fight()->Find(2), *Fight()->Find(2), Fight()->Find(2)->hp - 200, eDamage_Fall);
  // Time passes after each event, so the game handles "down" before "up" arrives.
  const auto touch = [&](const char* how, engine::Vec2 at) {
    engine::PlayInput(Format("touch 1 {0} {1} {2}", how, at.x, at.y));
    rig.Step(0.2);
  };
  // The point is taken once, so the finger lifts where it went down even if the button has moved.
  // A failed ASSERT ends only this press, not the test.
  const auto press = [&](const char* button, double seconds) {
    const Ref<engine::Node> found = rig.Find(button);
    ASSERT_TRUE(found) << button;
    const engine::Vec2 at = engine::ToScreen(*found);
    touch("down", at);
    rig.Step(seconds);
    touch("up", at);
  };
  touch("down", {5, 5});
  touch("up", {5, 5});
  const Vec3 start = GameArenaManager::Manager()->GetLocalVehicle()->GetPosition();
  press("PadHUp", 0);
  // The finger is already up, so the vehicle has to keep driving by itself to get more than 3
  // away.
  rig.Step(3);
  press("PadDown", 0);  // one gear down: it stops
  EXPECT_GT(Distance(GameArenaManager::Manager()->GetLocalVehicle()->GetPosition(), start), 3);
  press("KickoffButton", 0.5);
  press("KickoffButton", 0.5);
  // Each press lasts about 2.4 s with the steps in `touch`, so eight take some 19 s of the 45 s
  // battle.
  for (int i = 0; i < 8 && !kills; ++i) press("FireButton", 2);
  EXPECT_EQ(kills, 1) << shots << " shots and " << hits << " hits";
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("QuitBtn"); }));
  rig.Step(2);
  press("QuitBtn", 0);
  EXPECT_TRUE(rig.Until([&] { return rig.Shown("MainFrame") && rig.InLobby(); }));
}
