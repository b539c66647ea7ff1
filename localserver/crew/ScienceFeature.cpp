/*
 * Lets players learn and raise skills on pages, reset a page, and build up research from a store
 * of experience. A skill without a database row isn't learned, while level 0 means learned but not
 * raised. Requests for a single skill pass through FindSkill, which checks it against the tree,
 * and then pay, store the change and answer. Science starts such an answer with the state common
 * to all of them, and the request adds the records that it changed; it has to be called after the
 * counters are updated, or the client would get old values.
 */
#include "base/Clock.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/crew/SciencePages.h"
#include "protocol/PROTO_SCIENCE.h"
#include "rules/crew/SkillTree.h"
#include "rules/growth/VehicleSetup.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_science.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <map>

using namespace localserver;
using namespace PROTO_SCIENCE;

namespace {

using SciencePages::Page;

constexpr std::int64_t kWeek = 7 * Clock::kDay,
                       kResetPrice = 100;  // gold for a reset within a week of the last free one
constexpr std::int64_t kMostExp = 1'000'000;

std::int64_t Now() { return Clock::UnixTime(); }

// ---- skills

using Levels = std::map<std::int64_t, int>;  // by skill
// The returned function keeps a reference to levels, so the map must outlive it.
LevelOf In(const Levels& levels) {
  return [&levels](const StdScience& skill) {
    // -1 marks a skill that isn't learned, as 0 is already the level of a learned one.
    const auto found = levels.find(skill.id);
    return found == levels.end() ? -1 : found->second;
  };
}

Levels LevelsOn(const Player& player, std::uint32_t page) {
  Levels levels;
  for (const auto& [skill, level] : player.db.Rows<std::int64_t, int>(
           "SELECT skill, level FROM science WHERE role = ? AND page = ?", player.role, page))
    levels[skill] = level;
  return levels;
}

// A skill with level 3 on one page and 2 on another has 5 here. A skill that was learned but never
// raised is still an entry, with 0.
Levels LevelsOfAllPages(const Player& player) {
  Levels levels;
  for (const auto& [skill, level] : player.db.Rows<std::int64_t, int>(
           "SELECT skill, SUM(level) FROM science WHERE role = ? GROUP BY skill", player.role))
    levels[skill] = level;
  return levels;
}

TSCIENCE SkillRecord(std::uint32_t kind, std::uint32_t page, std::uint32_t skill, int level) {
  return {.vehicle_type = kind, .science_id = skill, .science_level = std::uint32_t(level), .page_idx = page};
}

std::vector<TSCIENCE> SkillsOn(const Player& player, std::uint32_t kind, std::uint32_t page) {
  std::vector<TSCIENCE> skills;
  for (const auto& [skill, level] : LevelsOn(player, page))
    if (GetMetaData<StdScience>(skill)) skills.push_back(SkillRecord(kind, page, std::uint32_t(skill), level));
  return skills;
}

// The table research doesn't store the vehicle type, so it comes from the static row; research
// without such a row is left out.
std::vector<TRESEARCH> ResearchBy(const Player& player) {
  std::vector<TRESEARCH> all;
  for (const auto& [id, level, exp] : player.db.Rows<std::uint32_t, std::uint32_t, std::uint32_t>(
           "SELECT id, level, exp FROM research WHERE role = ? ORDER BY id", player.role))
    if (const auto* row = GetMetaData<StdScience>(id))
      all.push_back(
          {.vehicle_type = std::uint32_t(row->apply_warshiptype), .research_level = level, .cur_exp = exp, .id = id});
  return all;
}

// Points that a reset has returned: they pay for the next levels.
std::uint32_t FreePoints(const Player& player, std::uint32_t page, int tier) {
  constexpr auto kAsk = "SELECT points FROM science_point WHERE role = ? AND page = ? AND tier = ?";
  return player.db.First<std::uint32_t>(kAsk, player.role, page, tier).value_or(0);
}
TSKILLPOINT PointRecord(const Page& page, int tier, std::uint32_t points) {
  return {.vehicle_type = page.Kind(), .tier = std::uint32_t(tier), .skill_count = points, .page_idx = page.Id()};
}
// Replaces the number instead of adding to it, so callers pass the new total. The returned record
// is meant for the answer.
TSKILLPOINT SetFreePoints(const Player& player, const Page& page, int tier, std::uint32_t points) {
  player.db.Run("INSERT OR REPLACE INTO science_point VALUES (?, ?, ?, ?)", player.role, page.Id(), tier, points);
  return PointRecord(page, tier, points);
}

// Unix time of the next free reset. A wait of more than a week comes from a clock that was ahead, and is ignored.
std::int64_t FreeResetFrom(const Player& player) {
  // The tally holds a time here instead of a count. The 0 returned for an ignored wait lies in the
  // past, so the reset is free.
  const std::int64_t from = player.Tally("science.reset", Period::Ever);
  return from > Now() + kWeek ? 0 : from;
}

// What each response contains.
TSM_SCIENCE Science(const Player& player) {
  TSM_SCIENCE science{.reset_cost = std::uint32_t(kResetPrice),
                      .reset_time = std::uint64_t(std::max<std::int64_t>(FreeResetFrom(player), 1)),
                      .cost_type = std::uint32_t(PROTO_ITEMPACK::CurrencyType_Gold),
                      .exp_store = std::uint32_t(player.Tally("science.exp", Period::Ever))};
  SciencePages::WriteInUse(player, science);
  return science;
}

void SendScience(const Player& player) {
  TSM_SCIENCE all = Science(player);
  for (const Page& page : SciencePages::All(player)) {
    all.page_list.push_back(page.Record());
    for (const TSCIENCE& skill : SkillsOn(player, page.Kind(), page.Id())) all.science.push_back(skill);
    for (const SkillTier& tier : ScienceTiers(int(page.Kind())))
      if (const std::uint32_t points = FreePoints(player, page.Id(), tier.number))
        all.sk_list.push_back(PointRecord(page, tier.number, points));
  }
  // Research belongs to the player and not to a page, so it is added once, after the loop.
  for (const TRESEARCH& one : ResearchBy(player)) all.research.push_back(one);
  player.Send(std::move(all));
}

// The primary key of role, page and skill makes this serve as the first insert and as each later
// update. Adding the record to the answer here keeps client and database at the same level.
void StoreSkill(const Player& player, const Page& page, std::uint32_t skill, int level, TSM_SCIENCE& answer) {
  player.db.Run("INSERT OR REPLACE INTO science VALUES (?, ?, ?, ?)", player.role, page.Id(), skill, level);
  answer.science.push_back(SkillRecord(page.Kind(), page.Id(), skill, level));
}

// ---- requests

// A skill with its place in the tree, and its state.
struct RequestedSkill {
  const StdScience* skill = nullptr;
  Page page;
  SkillTier tier;
  TierState state;
  int level = -1;
};
// Shared gate of LearnSkill and RaiseSkill. A skill is refused if its vehicle type isn't that of
// the page, if no tier has its number, or if the state of its tier doesn't allow the level that it
// has now.
RequestedSkill FindSkill(const Player& player, std::uint32_t skill, std::uint32_t page) {
  player.Need(FunctionType::Skill);
  RequestedSkill requested{.skill = GetMetaData<StdScience>(skill), .page = SciencePages::Need(player, page)};
  if (!requested.skill || requested.skill->apply_warshiptype != requested.page.row->type)
    throw Refused(eRoom_NotForSale);
  const auto tiers = ScienceTiers(int(requested.page.Kind()));
  const auto tier = std::ranges::find(tiers, requested.skill->skill_tier, &SkillTier::number);
  if (tier == tiers.end()) throw Refused(eRoom_NotForSale);
  const Levels levels = LevelsOn(player, page);
  requested.tier = *tier;
  // The position in tiers is used as the index, so StatesOf must return one state for each tier in
  // the same order.
  requested.state = StatesOf(tiers, In(levels))[std::size_t(tier - tiers.begin())];
  requested.level = In(levels)(*requested.skill);
  if (!requested.state.Allows(requested.tier, requested.level)) throw Refused(eScience_Closed);
  return requested;
}

void LearnSkill(Player& player, const TCM_SCIENCE_UNLOCK& request) {
  const RequestedSkill requested = FindSkill(player, request.science_id, request.page_idx);
  if (requested.level >= 0) throw Refused(eRoom_NotForSale);
  if (requested.skill->price > 0)
    player.Pay({MoneyItem(std::uint32_t(requested.skill->currencyType)), requested.skill->price});
  TSM_SCIENCE answer = Science(player);
  StoreSkill(player, requested.page, request.science_id, 0, answer);
  player.Send(std::move(answer));
  Did(player, PROTO_TASKCOND::ETaskCondType_Total_Skill);
}

void RaiseSkill(Player& player, const TCM_SCIENCE_LEVELUP& request) {
  const RequestedSkill requested = FindSkill(player, request.science_id, request.page_idx);
  if (requested.level < 0) throw Refused(eRoom_NotForSale);
  // Two limits apply: the skill's own max_level and the cap on the points of the whole tier.
  if (requested.level >= requested.skill->max_level || requested.state.points >= requested.tier.cap)
    throw Refused(eGarage_Highest);
  const std::uint32_t free = FreePoints(player, request.page_idx, requested.tier.number);
  // One free point replaces the price of one level: with 3 free points nothing is paid and 2
  // remain.
  if (!free) player.Pay(PriceOf(requested.skill->level_up_expend));
  TSM_SCIENCE answer = Science(player);
  if (free) answer.sk_list.push_back(SetFreePoints(player, requested.page, requested.tier.number, free - 1));
  StoreSkill(player, requested.page, request.science_id, requested.level + 1, answer);
  player.Send(std::move(answer));
  Did(player, PROTO_TASKCOND::ETaskCondType_SkillLevelUp);
}

// The skills stay learned; their levels are returned as points.
void ResetPage(Player& player, const TCM_SCIENCE_RESET& request) {
  player.Need(FunctionType::Skill);
  const Page page = SciencePages::Need(player, request.page_idx);
  const Levels levels = LevelsOn(player, page.Id());
  // A page with nothing above level 0 is refused before the payment, so that neither the free
  // reset nor gold is used up for no points.
  const bool raised = std::ranges::any_of(levels, [](const auto& one) { return one.second > 0; });
  if (page.Kind() != request.vehicle_type || !raised) throw Refused(eRoom_NotForSale);
  if (Now() >= FreeResetFrom(player))
    player.Tally("science.reset", Period::Ever) = Now() + kWeek;
  else
    player.Pay({MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold), kResetPrice});
  TSM_SCIENCE answer = Science(player);
  // Points left over from earlier resets are kept: a tier with 2 free points for which PointsOf
  // returns 7 ends with 9. The levels were read before, so storing zeros below doesn't change the
  // sums.
  for (const SkillTier& tier : ScienceTiers(int(page.Kind())))
    if (const int points = PointsOf(tier, In(levels)))
      answer.sk_list.push_back(
          SetFreePoints(player, page, tier.number, FreePoints(player, page.Id(), tier.number) + std::uint32_t(points)));
  for (const auto& [skill, level] : levels) StoreSkill(player, page, std::uint32_t(skill), 0, answer);
  player.Send(std::move(answer));
}

// Takes the experience for the next level from the store, as much as there is.
void RaiseResearch(Player& player, const TCM_RESEARCH_LEVELUP& request) {
  player.Need(FunctionType::Skill);
  const auto* row = GetMetaData<StdScience>(request.science_id);
  // Research shares its table with the skills; its rows are those with tier 0 and a vehicle type.
  const bool exists = row && row->skill_tier == 0 && row->apply_warshiptype != 0;
  if (!exists || row->apply_warshiptype != std::int64_t(request.vehicle_type)) throw Refused(eRoom_NotForSale);
  // Research belongs to no page, so the levels of all pages together decide if it is open.
  const Levels levels = LevelsOfAllPages(player);
  if (!IsResearchOpen(int(request.vehicle_type), In(levels))) throw Refused(eScience_Closed);
  const auto all = ResearchBy(player);
  const auto stored = std::ranges::find(all, request.science_id, &TRESEARCH::id);
  TRESEARCH one{.vehicle_type = request.vehicle_type, .id = request.science_id};
  if (stored != all.end()) one = *stored;
  if (one.research_level >= std::uint32_t(row->max_level)) throw Refused(eGarage_Highest);
  Counter store = player.Tally("science.exp", Period::Ever);
  // Moves at most what one level still needs. If a level took 1000, a record at 700 with 500 in
  // the store would take 300, go up a level and leave 200; with 100 in the store it would stop at
  // 800.
  const std::int64_t moved = std::min<std::int64_t>(store, ResearchLevelExp() - one.cur_exp);
  if (moved <= 0) throw Refused(eRoom_ItemNotEnough);
  store -= moved;
  one.cur_exp += std::uint32_t(moved);
  // The amount moved can't pass the limit, so nothing is lost when the experience returns to 0,
  // and one request gains one level at most.
  if (one.cur_exp >= ResearchLevelExp()) {
    one.cur_exp = 0;
    ++one.research_level;
  }
  player.db.Run("INSERT OR REPLACE INTO research VALUES (?, ?, ?, ?)", player.role, one.id, one.research_level,
                one.cur_exp);
  TSM_SCIENCE answer = Science(player);
  answer.research.push_back(one);
  player.Send(std::move(answer));
}

void HandIn(Player& player, const TCM_RESEARCH_EXP& request) {
  player.Need(FunctionType::Skill);
  Items price;
  std::int64_t exp = 0;
  for (const TITEM& item : request.item_list) {
    const auto& tiers = GetMetaDataMap<StdRowUnlock>();
    const auto tier =
        std::ranges::find_if(tiers, [&](const StdRowUnlock& row) { return row.item_id == std::int64_t(item.item_id); });
    if (tier == tiers.end() || (*tier).item_exp <= 0) throw Refused(eRoom_NotForSale);
    // An empty entry is skipped, yet only after its item has been checked. If all entries are
    // empty, price stays empty and the request is refused below.
    if (item.item_count == 0) continue;
    price.push_back({item.item_id, item.item_count});
    exp += std::int64_t(item.item_count) * (*tier).item_exp;
  }
  Counter store = player.Tally("science.exp", Period::Ever);
  if (price.empty()) throw Refused(eRoom_ItemNotEnough);
  // Over the limit the whole request is refused instead of cut: with 999,900 stored, items worth
  // 200 aren't taken.
  if (exp > kMostExp - store) throw Refused(eRoom_TooMuch);
  // The request may name an item twice, and price then has two entries for it.
  player.Pay(Summed(price));
  store += exp;
  player.Send(TSM_EXPSTORE_UPDATE{.exp_store = std::uint32_t(store)});
}

// "@science" learns all skills on the pages in use, "@science full" also fills the tiers and completes the research.
std::string CheatScience(Player& player, const Lobby::Words& words) {
  const bool full = words.Text(0) == "full";
  for (const std::uint32_t kind : SciencePages::kVehicleTypes) {
    const Page page = SciencePages::Need(player, SciencePages::InUse(player, kind));
    TSM_SCIENCE answer = Science(player);
    for (const SkillTier& tier : ScienceTiers(int(kind))) {
      // left is the number of points still to give, and skills is how many skills may get some; if
      // tier.most sets no limit, all may.
      int left = full ? tier.cap : 0, skills = tier.most > 0 ? tier.most : int(tier.skills.size());
      for (const StdScience* skill : tier.skills) {
        // With a cap of 8, most at 2 and three skills of max_level 5, the levels are 5, 3 and 0.
        // Without "full" left is 0, so each skill is stored at level 0.
        const int level = skills-- > 0 ? std::min(left, int(skill->max_level)) : 0;
        left -= level;
        StoreSkill(player, page, std::uint32_t(skill->id), level, answer);
      }
    }
    for (const StdScience* row : ResearchOf(int(kind))) {
      if (!full) break;
      player.db.Run("INSERT OR REPLACE INTO research VALUES (?, ?, ?, 0)", player.role, row->id, row->max_level);
      const auto level = std::uint32_t(row->max_level);
      answer.research.push_back({.vehicle_type = kind, .research_level = level, .id = std::uint32_t(row->id)});
    }
    player.Send(std::move(answer));
  }
  return full ? "finished" : "learned";
}

}  // namespace

// Skills that players learn for each kind of vehicle, on several pages (SciencePages.h), and the research behind them
// (rules/crew/SkillTree.h).
void ScienceFeature(Lobby& lobby) {
  // Several statements above insert without naming columns, so their values depend on the column
  // order given here.
  lobby.Tables(
      "science",
      {"CREATE TABLE science (role INTEGER, page INTEGER, skill INTEGER, level INTEGER, PRIMARY KEY (role, page, "
       "skill))",
       "CREATE TABLE science_point (role INTEGER, page INTEGER, tier INTEGER, points INTEGER, PRIMARY KEY (role, page, "
       "tier))",
       "CREATE TABLE science_page (role INTEGER, page INTEGER, expire INTEGER, name TEXT, PRIMARY KEY (role, page))",
       "CREATE TABLE science_use (role INTEGER, kind INTEGER, page INTEGER, PRIMARY KEY (role, kind))",
       "CREATE TABLE research (role INTEGER, id INTEGER, level INTEGER, exp INTEGER, PRIMARY KEY (role, id))"});
  // Counts different skills: one that is learned on two pages counts once.
  Knows(lobby, PROTO_TASKCOND::ETaskCondType_Total_Skill,
        [](const Player& player, auto&) { return std::int64_t(LevelsOfAllPages(player).size()); });
  lobby.OnEnter(SendScience);
  lobby.On(LearnSkill);
  lobby.On(RaiseSkill);
  lobby.On(ResetPage);
  lobby.On(RaiseResearch);
  lobby.On(HandIn);
  // Only raised skills on the page in use for the vehicle's type are passed on, while its research
  // applies whatever the page.
  lobby.AddFitting([](const Player& player, VehicleSetup& setup) {
    const auto* vehicle = GetMetaData<StdVehicle>(setup.vehicle);
    if (!vehicle) return;
    const auto kind = std::uint32_t(vehicle->type);
    for (const TSCIENCE& skill : SkillsOn(player, kind, SciencePages::InUse(player, kind)))
      if (skill.science_level > 0) setup.All<TSCIENCE>().push_back(skill);
    for (const TRESEARCH& one : ResearchBy(player))
      if (one.vehicle_type == kind) setup.All<TRESEARCH>().push_back(one);
  });
  lobby.Cheat("science", CheatScience);
}
