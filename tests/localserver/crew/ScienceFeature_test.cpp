/*
 * Follows a player's skill tree, its pages and the research after it, through requests and through
 * the values a vehicle takes into battle. The fixture keeps the client's view in maps that the
 * server's messages update, and can restart the world to compare that view with what was stored.
 * Requests go through Ask, which turns any answer into an error number. The last test leaves the
 * world out and measures skills and research against the budget for each vehicle.
 */
#include "localserver/garage/Garage.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_SCIENCE.h"
#include "rules/crew/SkillTree.h"
#include "rules/growth/VehicleSetup.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_science.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "tests/rig/BattleGain.h"
#include "tests/rig/Items.h"
#include "tests/rig/KeptWorld.h"

#include <cmath>
#include <map>

namespace science_feature_test {  // named, since neighbouring tests use the same names for other records

using namespace localserver;
using namespace PROTO_CMD_TYPE;
using namespace PROTO_SCIENCE;

constexpr std::uint32_t kTank = 1, kFirstPage = 101, kSecondPage = 102;
constexpr std::uint32_t kSpeed = 11001, kTurning = 11002, kSight = 11003, kTurret = 11004, kHitPoints = 12001;
constexpr std::uint32_t kNotes[] = {6111, 6112, 6113, 6114, 6115};

struct Science : KeptWorld {
  // by page and skill, as the client knows them
  std::map<std::pair<std::uint32_t, std::uint32_t>, std::uint32_t> levels;
  // What a reset gives back: points can be spent again in their tier in place of notes.
  std::map<std::pair<std::uint32_t, std::uint32_t>, std::uint32_t> points;  // by page and tier
  TSM_SCIENCE last;

  // The message sent on entering is heard first, so the maps start complete. The goods come after
  // it and are enough to fill a tree, at 60 notes of each kind.
  void SetUp() override {
    Hear(ann->Await<TSM_SCIENCE>());
    world->lobby.Do("a rise", [&] {
      Player player = Her();
      player.SetLevel(3);
      Items wallet{{kSilver, 200000}, {kGold, 500}};
      for (const std::uint32_t notes : kNotes) wallet.push_back({notes, 60});
      player.Give(wallet);
    });
  }
  // The maps are emptied before listening, so whatever they hold afterwards comes from the
  // restarted server.
  void Restart() {
    KeptWorld::Restart();
    levels.clear();
    points.clear();
    Hear(ann->Await<TSM_SCIENCE>());
  }
  // Updates just the entries that the message names; others keep their last value. A lowered level
  // therefore has to be sent explicitly to show up here.
  void Hear(const TSM_SCIENCE& message) {
    last = message;
    for (const TSCIENCE& one : message.science) levels[{one.page_idx, one.science_id}] = one.science_level;
    for (const TSKILLPOINT& one : message.sk_list) points[{one.page_idx, one.tier}] = one.skill_count;
  }
  // The error number; 0 if the request was granted.
  template <class T> std::uint32_t Ask(T request) {
    // Settles and forgets first, so that any answer found afterwards belongs to this request and
    // not to an earlier one.
    ann->Settle();
    ann->Forget();
    ann->Send(std::move(request));
    ann->Settle();
    if (ann->Received(CMD_TYPE_SCIENCE, PROTO_SCIENCE::SM_ERROR))
      return ann->template Await<PROTO_SCIENCE::TSM_ERROR>().error;
    // A granted request may come without this message, in which case the maps stay as they are.
    if (ann->Received(CMD_TYPE_SCIENCE, PROTO_SCIENCE::SM_SCIENCE)) Hear(ann->template Await<TSM_SCIENCE>());
    return 0;
  }
  std::uint32_t Learn(std::uint32_t skill, std::uint32_t page = kFirstPage) {
    return Ask(TCM_SCIENCE_UNLOCK{.science_id = skill, .page_idx = page});
  }
  // Stops at the first refusal and returns its error. A result of 0 means that every one of the
  // raises was granted.
  std::uint32_t Raise(std::uint32_t skill, int times = 1, std::uint32_t page = kFirstPage) {
    std::uint32_t refused = 0;
    while (times-- > 0 && !refused) refused = Ask(TCM_SCIENCE_LEVELUP{.science_id = skill, .page_idx = page});
    return refused;
  }
  // Learns skills until all tiers are full, starting with the first or the last skill of each tier.
  void Fill(bool fromTheEnd) {
    // Tiers are taken from the top down because levels in the earlier ones open the later ones.
    for (const SkillTier& tier : ScienceTiers(int(kTank))) {
      // A copy, since reversing must not change the order in the shared tree.
      auto skills = tier.skills;
      if (fromTheEnd) std::ranges::reverse(skills);
      for (const StdScience* skill : skills) {
        const auto id = std::uint32_t(skill->id);
        // After a reset the skills may still be known, so only missing ones are learned. A refused
        // skill is skipped and the next one tried.
        if (!levels.contains({kFirstPage, id}) && Learn(id) != 0) continue;
        // Raises until the server refuses, which happens when the skill is at its highest level or
        // the tier has no levels left.
        while (Raise(id) == 0) {
        }
      }
    }
  }
  // Builds the vehicle's setup afresh on each call, so the value reflects the page that is active
  // now. The property has to exist on this vehicle, as the search result isn't checked.
  std::int32_t Of(std::uint32_t property) {
    const auto props = FightProps(SharesOf(Garage::SetupOf(Her(), Garage::Chosen(Her(), kKestrel))));
    return std::ranges::find(props, property, &PROTO_ARENA_LOGIC::TProp::prop_id)->prop_value;
  }
  // Lists granted skills as number and level, each followed by a space, which is why the expected
  // strings end in one.
  std::string Skills() {
    std::string all;
    const FightShares shares = SharesOf(Garage::SetupOf(Her(), Garage::Chosen(Her(), kKestrel)));
    for (const GrantedSkill& one : shares.Skills())
      if (one.science < 60000) all += Format("{0}:{1} ", one.science, one.level);
    return all;
  }
};

TEST_F(Science, ATreeIsFilledResetAndFilledOtherwise) {
  // Taken before anything is learned; all later gains, and the return to normal after a reset, are
  // measured against these.
  const std::int32_t hull = Of(1), speed = Of(6), sight = Of(10);
  const std::int64_t gold = Her().Count(kGold), notes = Her().Count(kNotes[0]);
  EXPECT_EQ(Raise(kSpeed), eRoom_NotForSale) << "not learned";
  EXPECT_EQ(Learn(kHitPoints), eScience_Closed) << "six levels above open it";
  EXPECT_EQ(Learn(21001), eRoom_NotForSale) << "a helicopter's on a tank's page";
  EXPECT_EQ(Learn(kSpeed, kSecondPage), eRoom_NotForSale) << "not her page";
  Fill(false);
  int sum = 0;
  for (const auto& [skill, level] : levels) sum += int(level);
  EXPECT_EQ(sum, 45);
  EXPECT_EQ(Raise(kSight), eGarage_Highest);
  // The first tier takes 12 notes of this kind. The reset below returns the same 12 as points, not
  // as notes.
  EXPECT_EQ(Her().Count(kNotes[0]), notes - 12);
  EXPECT_NEAR(Of(6), speed * 1.05, 20);
  EXPECT_NEAR(Of(10), sight * 1.02, 20);
  EXPECT_NEAR(Of(1), hull * 1.01, 2);
  EXPECT_EQ(Skills(), "13001:3 13002:3 15001:3 ");

  // Compares the stored tree with the one that the client saw before the restart.
  const auto filled = levels;
  Restart();
  EXPECT_EQ(levels, filled);
  // The page belongs to tanks, so another vehicle type is refused before the free reset is used
  // up.
  EXPECT_EQ(Ask(TCM_SCIENCE_RESET{.vehicle_type = 2, .page_idx = kFirstPage}), eRoom_NotForSale);
  EXPECT_EQ(Ask(TCM_SCIENCE_RESET{.vehicle_type = kTank, .page_idx = kFirstPage}), 0u);
  EXPECT_EQ(Of(6), speed);
  EXPECT_EQ(Ask(TCM_SCIENCE_RESET{.vehicle_type = kTank, .page_idx = kFirstPage}), eRoom_NotForSale)
      << "nothing is raised";
  EXPECT_EQ(Her().Count(kGold), gold) << "the first one is free";
  EXPECT_EQ((points[{kFirstPage, 1}]), 12u);

  // Starting from the last skill of each tier leads to another tree under the same limits, so
  // speed gains nothing this time.
  Fill(true);
  EXPECT_EQ((points[{kFirstPage, 1}]), 0u);
  EXPECT_EQ(Her().Count(kNotes[0]), notes - 12) << "points are spent first";
  EXPECT_EQ(Of(6), speed);
  EXPECT_EQ(Skills(), "13003:3 13004:3 15004:3 ");
  const auto fallback = levels;
  Restart();
  EXPECT_EQ(levels, fallback);
  EXPECT_EQ(Skills(), "13003:3 13004:3 15004:3 ");
  // The second reset that is granted costs 100 gold. The refused one in between didn't count.
  EXPECT_EQ(Ask(TCM_SCIENCE_RESET{.vehicle_type = kTank, .page_idx = kFirstPage}), 0u);
  EXPECT_EQ(Her().Count(kGold), gold - 100);
}

TEST_F(Science, PagesCanBeBoughtRenamedAndUsedInBattles) {
  const std::int32_t speed = Of(6);
  Learn(kSpeed);
  // The result isn't checked here; the gain of 5 % further down shows that the raises went
  // through.
  Raise(kSpeed, 5);
  // A page has to be bought before it can be chosen.
  EXPECT_EQ(Ask(TCM_SCIENCE_PAGE_SET{.vehicle_type = kTank, .page_idx = kSecondPage}), eRoom_NotForSale);
  EXPECT_EQ(Ask(TCM_SCIENCE_PAGE_UNLOCK{.vehicle_type = kTank, .page_idx = kSecondPage}), 0u);
  EXPECT_EQ(Ask(TCM_SCIENCE_PAGE_UNLOCK{.vehicle_type = kTank, .page_idx = kSecondPage}), eRoom_NotForSale)
      << "it is hers";
  EXPECT_EQ(Ask(TCM_SCIENCE_PAGE_RENAME{.page_idx = kSecondPage, .name = "Snipers"}), 0u);
  EXPECT_NE(Ask(TCM_SCIENCE_PAGE_RENAME{.page_idx = kSecondPage, .name = "[ff0000]"}), 0u);
  EXPECT_EQ(Ask(TCM_SCIENCE_PAGE_SET{.vehicle_type = 2, .page_idx = kSecondPage}), eRoom_NotForSale);
  // The refused choices have left the first page in use, so its speed skill still works.
  EXPECT_NEAR(Of(6), speed * 1.05, 20);
  EXPECT_EQ(Ask(TCM_SCIENCE_PAGE_SET{.vehicle_type = kTank, .page_idx = kSecondPage}), 0u);
  EXPECT_EQ(Of(6), speed) << "nothing is learned there";
  Restart();
  EXPECT_EQ(last.page_razi, kSecondPage);
  // The other vehicle type keeps its own page while the tank's changes.
  EXPECT_EQ(last.page_rocket, 801u);
  const auto page = std::ranges::find(last.page_list, kSecondPage, &TPAGE::page_idx);
  ASSERT_NE(page, last.page_list.end());
  EXPECT_EQ(page->name, "Snipers");
}

TEST_F(Science, ResearchFollowsAFullTreeAndTakesWhatIsMissing) {
  constexpr std::uint32_t kResearch = 10001;
  // Ask takes its request by value, so this one can be sent again and again.
  const TCM_RESEARCH_LEVELUP more{.vehicle_type = kTank, .science_id = kResearch};
  const std::int64_t notes = Her().Count(kNotes[0]);
  EXPECT_EQ(Ask(more), eScience_Closed);
  // The cheat fills research along with the skills, so its rows are deleted to begin at the bottom
  // with a full tree.
  world->lobby.Do("all", [&] {
    Player player = Her();
    (*world->lobby.FindCheat("science"))(player, {"full"});
    player.db.Run("DELETE FROM research");
  });
  // The error has changed from closed to not enough: the full tree opens research, but no points
  // are stored yet.
  EXPECT_EQ(Ask(more), eRoom_ItemNotEnough);
  EXPECT_EQ(Ask(TCM_RESEARCH_EXP{.item_list = {{kSilver, 5}}}), eRoom_NotForSale);
  // The same notes are listed twice. Either 40 could be paid from the 60 given, but together they
  // are too many, so the amounts must be added up before the check.
  EXPECT_EQ(Ask(TCM_RESEARCH_EXP{.item_list = {{kNotes[0], 40}, {kNotes[0], 40}}}), eRoom_ItemNotEnough);
  EXPECT_EQ(Ask(TCM_RESEARCH_EXP{.item_list = {{kNotes[0], 5}, {kNotes[3], 1}}}), 0u);  // 130
  EXPECT_EQ(Her().Count(kNotes[0]), notes - 5);
  // The first level takes 100 of the 130 points and leaves 30 in store.
  EXPECT_EQ(Ask(more), 0u);
  EXPECT_EQ(last.research.front().research_level, 1u);
  EXPECT_EQ(last.exp_store, 30u);
  // The 30 points don't complete the next level, yet the request is granted: they move from the
  // store into its progress.
  EXPECT_EQ(Ask(more), 0u);
  EXPECT_EQ(last.research.front().cur_exp, 30u);
  EXPECT_EQ(last.exp_store, 0u);
}

// Upgrade budget: 2 % for hit points, armour and damage, 8 % for other values, whichever skills are learned.
TEST(ScienceBudget, AllSkillsAndResearchKeepToIt) {
  TableSet::Publish(std::make_unique<TableSet>("build/data/tables"));
  for (const StdVehicle& vehicle : GetMetaDataMap<StdVehicle>()) {
    if (vehicle.have_type == 0) continue;
    const VehicleSetup alone = FactorySetup(std::uint32_t(vehicle.id));
    // Gets every skill and all research at the highest level, more than a tree has room for, so no
    // real choice of skills can exceed what is measured here.
    VehicleSetup all = alone;
    for (const StdScience& row : GetMetaDataMap<StdScience>()) {
      if (row.apply_warshiptype != vehicle.type) continue;
      // Rows of tier 0 are research, the others skills of the tree.
      if (row.skill_tier == 0)
        all.All<TRESEARCH>().push_back({.research_level = std::uint32_t(row.max_level), .id = std::uint32_t(row.id)});
      else
        all.All<TSCIENCE>().push_back(
            {.science_id = std::uint32_t(row.id), .science_level = std::uint32_t(row.max_level)});
    }
    const auto ratio = [&](std::uint32_t property, int slot) {
      const double gain = BattleGain(all, alone, property, slot);
      // A missing weapon gives no number, and a comparison with that would fail. Taking 1 instead
      // means no gain.
      return std::isnan(gain) ? 1 : gain;  // without this weapon
    };
    EXPECT_LE(ratio(1, 0), 1.0205) << vehicle.res_id;
    // The wider limit allows for rounding: armour of 25 raised by 2 % is 25.5, and if that is
    // shown as 26 the ratio is already 1.04.
    for (const std::uint32_t armour : {3, 4, 5})
      EXPECT_LE(ratio(armour, 0), 1.04) << vehicle.res_id << ", in whole millimetres";
    for (const std::uint32_t felt : {6, 8, 10, 182, 206})
      EXPECT_LE(ratio(felt, 0), 1.0805) << vehicle.res_id << " " << felt;
    // The lower bound makes sure that the skills do have an effect and don't pass by giving
    // nothing.
    EXPECT_GT(ratio(1, 0), 1.018) << vehicle.res_id;
    // Pairs each weapon's damage with its reload time, so that the quotient gives damage a second.
    // Slots without the weapon come to 1 / 1 and pass.
    for (const auto& [damage, reload] :
         std::map<std::uint32_t, std::uint32_t>{{501, 506}, {601, 606}, {1401, 1406}, {1501, 1506}})
      for (int slot = 1; slot < 4; ++slot)
        EXPECT_LE(ratio(damage, slot) / ratio(reload, slot), 1.0265) << vehicle.res_id;
  }
}

}  // namespace science_feature_test
