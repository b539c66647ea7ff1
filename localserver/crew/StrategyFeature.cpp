/*
 * Keeps the strategy skills that a player learns on numbered pages, and the points left for them.
 * No balance is stored: StrategyPointsOn derives it from the commanders and from the price
 * recorded with each learned skill, so learning and forgetting only insert or delete rows. The
 * handlers check the page and the terms first, then pay, write, and answer with the points counted
 * anew. On entering the lobby the player gets everything through SendStrategy, and a vehicle setup
 * takes the skills of the chosen page.
 */
#include "localserver/activities/TaskCounts.h"
#include "localserver/crew/Strategy.h"
#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_COMMANDER.h"
#include "rules/crew/CommanderRules.h"
#include "rules/crew/StrategyTree.h"
#include "rules/growth/VehicleSetup.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_commander.h"
#include "tables/rows_science.h"
#include "tables/store.h"

#include <algorithm>
#include <set>
#include <utility>

using namespace localserver;
using PROTO_COMMANDER::TCM_COMMANDER_CHOOSE_PAGE;
using PROTO_COMMANDER::TCM_COMMANDER_RESET_PAGE;
using PROTO_COMMANDER::TCM_COMMANDER_SCIENCE_UNLOCK;
using PROTO_COMMANDER::TCM_COMMANDER_UNLOCK_PAGE;
using PROTO_COMMANDER::TCommanderScience;
using PROTO_COMMANDER::TCommandSkillPoint;
using PROTO_COMMANDER::TSM_COMMANDER_CHOOSE_PAGE;
using PROTO_COMMANDER::TSM_COMMANDER_RESET_PAGE;
using PROTO_COMMANDER::TSM_COMMANDER_SCIENCE_LIST;
using PROTO_COMMANDER::TSM_COMMANDER_SCIENCE_UNLOCK;
using PROTO_COMMANDER::TSM_COMMANDER_UNLOCK_PAGE;
using PROTO_COMMANDER::TSM_COMMANDER_UPDATE_SKILL;

namespace {

struct StrategyPages {
  std::uint32_t open = 1, chosen = 1;  // pages are numbered from 1 on
};

StrategyPages StrategyPagesOf(const Player& player) {
  const auto stored = player.db.First<std::uint32_t, std::uint32_t>(
      "SELECT pages, chosen FROM strategy_page WHERE role = ?", player.role);
  // Without a stored row the player has one open page, which is also the chosen one.
  if (!stored) return {};
  const auto& [open, chosen] = *stored;
  return {open, chosen};
}
// Writes both numbers at once, so callers load the pages first and change a single field.
void StoreStrategyPages(const Player& player, const StrategyPages& pages) {
  player.db.Run("INSERT OR REPLACE INTO strategy_page VALUES (?, ?, ?)", player.role, pages.open, pages.chosen);
}
// Guards the handlers that work on an open page. BuyStrategyPage can't use it, because the page it
// sells isn't open yet.
void NeedStrategyPage(const Player& player, std::uint32_t page) {
  player.Need(FunctionType::StrategicPoint);
  if (page < 1 || page > StrategyPagesOf(player).open) throw Refused(eRoom_NotForSale);
}

// The skills that are learned on this page, by their rows of StdCommanderSkill.
std::vector<TCommanderScience> StrategyOn(const Player& player, std::uint32_t page) {
  std::vector<TCommanderScience> learned;
  // Stored ids that have no row in the table are skipped. LearnStrategy relies on this when it
  // looks the rows up again without a null check.
  for (const auto id : player.db.Rows<std::uint32_t>(
           "SELECT skill FROM strategy WHERE role = ? AND page = ? ORDER BY skill", player.role, page))
    if (GetMetaData<StdCommanderSkill>(id)) learned.push_back({.id = id, .page_idx = page, .level = 1});
  return learned;
}

// Each page can spend the full sum of the commanders' points: with 12 points and 5 paid on page 1,
// page 1 has 7 left and page 2 still has 12.
TCommandSkillPoint StrategyPointsOn(const Player& player, std::uint32_t page) {
  std::int64_t points = 0;
  for (const auto& [id, level, rank] :
       player.db.Rows<std::int64_t, int, int>("SELECT id, level, rank FROM commander WHERE role = ?", player.role))
    if (const auto* row = GetMetaData<StdCommander>(id)) points += CommanderRules::StrategyPoints(*row, level, rank);
  // TOTAL yields 0 rather than NULL when nothing is learned on the page.
  points -=
      player.db.First<std::int64_t>("SELECT TOTAL(paid) FROM strategy WHERE role = ? AND page = ?", player.role, page)
          .value_or(0);
  // If the commanders now give fewer points than were paid, the difference is negative. Without
  // the floor at 0 it would wrap to a huge unsigned number.
  return {.page_idx = page, .left_point = std::uint32_t(std::max<std::int64_t>(points, 0))};
}

std::vector<TCommandSkillPoint> AllStrategyPoints(const Player& player) {
  std::vector<TCommandSkillPoint> all;
  for (std::uint32_t page = 1; page <= StrategyPagesOf(player).open; ++page)
    all.push_back(StrategyPointsOn(player, page));
  return all;
}

void SendStrategy(const Player& player) {
  const StrategyPages pages = StrategyPagesOf(player);
  TSM_COMMANDER_SCIENCE_LIST list{
      .max_page = pages.open, .chosen_page = pages.chosen, .point_list = AllStrategyPoints(player)};
  for (std::uint32_t page = 1; page <= pages.open; ++page)
    for (const TCommanderScience& one : StrategyOn(player, page)) list.unlock_list.push_back(one);
  player.Send(std::move(list));
}

void LearnStrategy(Player& player, const TCM_COMMANDER_SCIENCE_UNLOCK& request) {
  const std::uint32_t page = request.science->page_idx;
  NeedStrategyPage(player, page);
  const auto* row = GetMetaData<StdCommanderSkill>(request.science->id);
  const auto* skill = row ? GetMetaData<StdScience>(row->Skill) : nullptr;
  const auto tiers = StrategyTree::Tiers();
  // Without a row the search looks for tier 0, whose result doesn't matter: skill is null then,
  // and the request is refused.
  const auto tier = std::ranges::find(tiers, row ? int(row->skill_tier) : 0, &SkillTier::number);
  if (!skill || tier == tiers.end()) throw Refused(eRoom_NotForSale);
  // Keyed by Skill and not by the id of the commander row, because the tree rules ask about
  // StdScience rows. Two commander rows with the same Skill therefore count as one, and the second
  // can't be learned on the same page.
  std::set<std::int64_t> learned;
  for (const TCommanderScience& one : StrategyOn(player, page))
    learned.insert(GetMetaData<StdCommanderSkill>(one.id)->Skill);
  // A strategy skill is either learned or not, which the tree rules get as level 1 or -1.
  const LevelOf levels = [&learned](const StdScience& one) { return learned.contains(one.id) ? 1 : -1; };
  if (levels(*skill) > 0) throw Refused(eRoom_NotForSale);
  // The states are read by position, so they have to be in the same order as tiers.
  const TierState state = StatesOf(tiers, levels)[std::size_t(tier - tiers.begin())];
  if (!state.open || state.points >= tier->cap) throw Refused(eScience_Closed);
  const int price = StrategyTree::PointsFor(*skill, *tier, levels);
  if (std::cmp_less(StrategyPointsOn(player, page).left_point, price)) throw Refused(eRoom_ItemNotEnough);
  // The price is stored with the skill, so a later change of prices doesn't alter what this skill
  // has used up.
  player.db.Run("INSERT INTO strategy VALUES (?, ?, ?, ?)", player.role, page, row->ID, price);
  TSM_COMMANDER_SCIENCE_UNLOCK message;
  message.science.Make() = {.id = std::uint32_t(row->ID), .page_idx = page, .level = 1};
  // Counted after the insert, so the price is already taken off.
  message.point.Make() = StrategyPointsOn(player, page);
  player.Send(std::move(message));
  Did(player, PROTO_TASKCOND::ETaskCondType_CollocationUnlock);
}

void PayGold(const Player& player, int amount) {
  // Terms with an amount of 0 make the step free, and no payment is made at all.
  if (amount > 0) player.Pay({MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold), amount});
}

void ForgetStrategy(Player& player, const TCM_COMMANDER_RESET_PAGE& request) {
  NeedStrategyPage(player, request.page_idx);
  // A page with nothing to forget is refused before any gold is taken.
  if (StrategyOn(player, request.page_idx).empty()) throw Refused(eRoom_NotForSale);
  PayGold(player, StrategyTree::PageTerms().reset);
  // The paid sums go with the rows, which is what gives the points back. The page itself stays
  // open, and chosen if it was.
  player.db.Run("DELETE FROM strategy WHERE role = ? AND page = ?", player.role, request.page_idx);
  TSM_COMMANDER_RESET_PAGE message{.page_idx = request.page_idx};
  message.point.Make() = StrategyPointsOn(player, request.page_idx);
  player.Send(std::move(message));
}

void BuyStrategyPage(Player& player, const TCM_COMMANDER_UNLOCK_PAGE& request) {
  player.Need(FunctionType::StrategicPoint);
  const StrategyTree::Terms terms = StrategyTree::PageTerms();
  StrategyPages pages = StrategyPagesOf(player);
  // Pages open strictly one after another: with 2 open, only page 3 can be bought, and only if the
  // terms allow 3 pages.
  if (request.page_idx != pages.open + 1 || std::cmp_greater(request.page_idx, terms.pages))
    throw Refused(eRoom_NotForSale);
  PayGold(player, terms.page);
  // chosen stays as it was, so the new page doesn't apply until ChooseStrategyPage selects it.
  pages.open = request.page_idx;
  StoreStrategyPages(player, pages);
  TSM_COMMANDER_UNLOCK_PAGE message{.page_idx = request.page_idx};
  message.point.Make() = StrategyPointsOn(player, request.page_idx);
  player.Send(std::move(message));
}

void ChooseStrategyPage(Player& player, const TCM_COMMANDER_CHOOSE_PAGE& request) {
  NeedStrategyPage(player, request.page_idx);
  StrategyPages pages = StrategyPagesOf(player);
  pages.chosen = request.page_idx;
  StoreStrategyPages(player, pages);
  player.Send(TSM_COMMANDER_CHOOSE_PAGE{.page_idx = request.page_idx});
}

// "@strategy" learns all skills on the chosen page, and uses no points.
std::string CheatStrategy(Player& player, const Lobby::Words&) {
  // Skills that were already learned keep the price paid for them, as the insert ignores existing
  // keys. The new ones are stored with 0, so the points left stay the same.
  for (const StdCommanderSkill& row : GetMetaDataMap<StdCommanderSkill>())
    player.db.Run("INSERT OR IGNORE INTO strategy VALUES (?, ?, ?, 0)", player.role, StrategyPagesOf(player).chosen,
                  row.ID);
  SendStrategy(player);
  return "agreed";
}

}  // namespace

// Covers all open pages, since a change in the commanders' points shifts the balance of each of
// them.
void localserver::SendStrategyPoints(const Player& player) {
  player.Send(TSM_COMMANDER_UPDATE_SKILL{.point = AllStrategyPoints(player)});
}

// The strategy skills of the player's commanders, on several pages (rules/crew/StrategyTree.h). Those on the chosen
// page apply in battles.
void StrategyFeature(Lobby& lobby) {
  lobby.Tables(
      "strategy",
      {"CREATE TABLE strategy (role INTEGER, page INTEGER, skill INTEGER, paid INTEGER NOT NULL, "
       "PRIMARY KEY (role, page, skill)) WITHOUT ROWID",
       "CREATE TABLE strategy_page (role INTEGER PRIMARY KEY, pages INTEGER NOT NULL, chosen INTEGER NOT NULL)"});
  lobby.OnEnter(SendStrategy);
  lobby.On(LearnStrategy);
  lobby.On(ForgetStrategy);
  lobby.On(BuyStrategyPage);
  lobby.On(ChooseStrategyPage);
  // Looks up the chosen page whenever it runs, so a new choice needs no further step to reach
  // later setups.
  lobby.AddFitting([](const Player& player, VehicleSetup& setup) {
    setup.All<TCommanderScience>() = StrategyOn(player, StrategyPagesOf(player).chosen);
  });
  lobby.Cheat("strategy", CheatStrategy);
}
