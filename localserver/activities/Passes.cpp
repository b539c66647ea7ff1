/*
 * Keeps a battle pass and a career pass for each player, with level, experience and honour for the
 * season. Changes to them go through Set, which turns experience into levels, stores the result
 * and tells the client. Waiting compares the reached level with the recorded claims and serves
 * both Claim, at the player's request, and Settle, which mails what is left when a season ends. A
 * purchase takes two steps: Check refuses without changing anything, and Sell then applies the
 * offer and relies on those checks.
 */
#include "localserver/activities/Passes.h"

#include "base/Format.h"
#include "localserver/activities/Seasons.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/lobby/Midnight.h"
#include "localserver/match/Scores.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_BATTLEPASS.h"
#include "protocol/PROTO_TASK_BATTLEPASS.h"
#include "rules/economy/ItemSums.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>
#include <iterator>

namespace localserver {

namespace {

constexpr PassKind kKinds[] = {PassKind::Battle, PassKind::Career};
constexpr int kTaskDays = 28;  // of a month

// Three sets of rewards take turns each season; the career pass always has the same one.
std::int64_t SetOf(PassKind kind, std::int64_t season) {
  // Season 7, for example, has set 7 % 3 + 1 = 2.
  constexpr std::int64_t kSets = 3, kCareerSet = 11;
  return kind == PassKind::Career ? kCareerSet : season % kSets + 1;
}

// Words, since other games show them as they are. Ours finds its translation by them (data/texts).
std::string TitleOf(std::int64_t set) {
  constexpr const char* kTitles[] = {"Northern lights", "Embers", "Polar night"};
  // Sets are numbered from 1. The career set lies beyond the list of titles and so gets the other
  // one.
  return set <= std::ssize(kTitles) ? kTitles[set - 1] : "Your career";
}
std::string MonthOf(std::int64_t season) {
  constexpr const char* kMonths[] = {"January", "February", "March",     "April",   "May",      "June",
                                     "July",    "August",   "September", "October", "November", "December"};
  // Seasons count months, with a multiple of 12 being a January: season 25 is a February.
  return kMonths[season % 12];
}

FunctionType FunctionOf(PassKind kind) {
  return kind == PassKind::Career ? FunctionType::CareerWarMakes : FunctionType::BattlePass;
}

// The cast needs the numbers in the table to be those of PassKind.
PassKind KindOf(const StdBattlepassBuy& offer) { return PassKind(offer.StdBattlepassType); }

// A reward has one row for each player, whatever the season. The career set comes back every
// season, so a new claim replaces the row of an earlier one.
void Mark(const Player& player, const StdBattlepassAward& claimed, std::int64_t season) {
  player.db.Run("INSERT OR REPLACE INTO pass_reward VALUES (?, ?, ?)", player.role, claimed.id, season);
}

Counter Bought(const Player& player, const StdBattlepassBuy& offer) {
  return player.Tally(Format("pass bought {0}", offer.id), Period::Month);
}

}  // namespace

Passes::Passes(Lobby& lobby) : lobby_(lobby) {
  // The key of pass leaves out the season, so a player has one row for each kind and a new season
  // overwrites the old one.
  lobby.Tables("passes",
               {"CREATE TABLE pass (role INTEGER, kind INTEGER, season INTEGER NOT NULL, level INTEGER NOT NULL, exp "
                "INTEGER NOT NULL, honour INTEGER NOT NULL, PRIMARY KEY (role, kind)) WITHOUT ROWID",
                "CREATE TABLE pass_reward (role INTEGER, reward INTEGER, season INTEGER NOT NULL, PRIMARY KEY (role, "
                "reward)) WITHOUT ROWID"});
  lobby.Part<Seasons>().OnEnded([this](const Player& player, std::int64_t ended) { Settle(player, ended); });
}

bool Passes::HasTasks(std::int64_t time) { return Clock::LocalDate(time).tm_mday <= kTaskDays; }
int Passes::Week() {
  // Days 1 to 7 are week 1 and day 8 begins week 2. Days 29 to 31 would give 5 and stay in week 4.
  constexpr int kWeek = 7, kLast = 4;
  return std::min((Clock::LocalDate(Clock::UnixTime()).tm_mday - 1) / kWeek + 1, kLast);
}

void Passes::Need(const Player& player, PassKind kind) { player.Need(FunctionOf(kind)); }

// ---- levels

Passes::State Passes::In(const Player& player, PassKind kind, std::int64_t season) const {
  const auto stored = player.db.First<std::int64_t, std::int64_t, bool>(
      "SELECT level, exp, honour FROM pass WHERE role = ? AND kind = ? AND season = ?", player.role,
      std::uint32_t(kind), season);
  // A row of another season isn't found, so a new season starts from the default state without any
  // reset.
  if (!stored) return {};
  const auto& [level, exp, honour] = *stored;
  return {level, exp, honour};
}
Passes::State Passes::Of(const Player& player, PassKind kind) const {
  return In(player, kind, lobby_.Part<Seasons>().Now());
}

void Passes::Set(const Player& player, PassKind kind, State state) const {
  const Seasons& seasons = lobby_.Part<Seasons>();
  // The ended season has to be settled before the row is replaced below, since Settle still reads
  // its level and honour from there.
  seasons.Begin(player);
  const std::int64_t highest = PassLevels::Highest(SetOf(kind, seasons.Now()));
  // One gain can cover several levels: at level 3 with 250 experience, and needs of 100 and then
  // 120, the result is level 5 with 30 left. A need of 0 ends the loop, which would otherwise
  // climb without using any experience.
  for (std::int64_t needs;
       state.level < highest && (needs = PassLevels::ExperienceOf(kind, state.level)) > 0 && state.exp >= needs;
       ++state.level)
    state.exp -= needs;
  // The inner maximum keeps the bounds valid even when a set has no levels.
  state.level = std::clamp<std::int64_t>(state.level, 1, std::max<std::int64_t>(highest, 1));
  // Experience isn't saved up at the highest level.
  if (state.level == highest) state.exp = 0;
  player.db.Run("INSERT OR REPLACE INTO pass VALUES (?, ?, ?, ?, ?, ?)", player.role, std::uint32_t(kind),
                seasons.Now(), state.level, state.exp, state.honour);
  SendChange(player, kind);
}

void Passes::Gain(const Player& player, PassKind kind, std::int64_t exp) const {
  State state = Of(player, kind);
  state.exp += exp;
  Set(player, kind, state);
}

// ---- rewards

std::vector<std::uint32_t> Passes::Claimed(const Player& player, std::int64_t season) const {
  // The ids aren't split by kind: the list holds the claims of both passes.
  return player.db.Rows<std::uint32_t>("SELECT reward FROM pass_reward WHERE role = ? AND season = ?", player.role,
                                       season);
}

std::vector<const StdBattlepassAward*> Passes::Waiting(const Player& player, PassKind kind, std::int64_t season) const {
  const State state = In(player, kind, season);
  const std::vector<std::uint32_t> claimed = Claimed(player, season);
  std::vector<const StdBattlepassAward*> waiting;
  // The honour track counts from level 1 on once it is unlocked, so buying it late also opens the
  // rewards of levels already passed. Rows without items are left out and therefore never marked.
  for (const PassLevels::Track track : {PassLevels::kFree, PassLevels::kHonour}) {
    if (track == PassLevels::kHonour && !state.honour) continue;
    for (const StdBattlepassAward* row : PassLevels::RewardsOf(SetOf(kind, season), track))
      if (row->Level <= state.level && !std::ranges::count(claimed, std::uint32_t(row->id)) &&
          !PassLevels::ItemsOf(*row).empty())
        waiting.push_back(row);
  }
  return waiting;
}

void Passes::Claim(const Player& player, PassKind kind, const std::vector<std::uint32_t>& rewards) const {
  Need(player, kind);
  const Seasons& seasons = lobby_.Part<Seasons>();
  seasons.Begin(player);
  Items items;
  // Going through the waiting rewards instead of the request means that ids which are unknown,
  // repeated, claimed or not yet reached have no effect. The request is refused only if nothing
  // remains.
  for (const StdBattlepassAward* row : Waiting(player, kind, seasons.Now())) {
    if (!std::ranges::count(rewards, std::uint32_t(row->id))) continue;
    Mark(player, *row, seasons.Now());
    std::ranges::copy(PassLevels::ItemsOf(*row), std::back_inserter(items));
  }
  if (items.empty()) throw Refused(eSign_NotNow);
  player.Give(Summed(items));
  SendChange(player, kind);
}

void Passes::Settle(const Player& player, std::int64_t ended) const {
  Items items;
  // MayUse skips a pass that the player hasn't unlocked, where Need would refuse and so break off
  // the settlement of the other one.
  for (const PassKind kind : kKinds)
    if (player.MayUse(FunctionOf(kind)))
      for (const StdBattlepassAward* row : Waiting(player, kind, ended)) {
        Mark(player, *row, ended);
        std::ranges::copy(PassLevels::ItemsOf(*row), std::back_inserter(items));
      }
  if (!items.empty()) lobby_.Part<Mails>().Send(player.role, {.template_ = kPassMail, .items = Summed(items)});
  // The claims of the ended season itself stay, so that settling it again would find nothing
  // waiting. With 24 ended, those up to 23 go.
  player.db.Run("DELETE FROM pass_reward WHERE role = ? AND season < ?", player.role, ended);
  for (const PassKind kind : kKinds) Send(player, kind);
}

// ---- purchases

std::int64_t Passes::SetNow(PassKind kind) const { return SetOf(kind, lobby_.Part<Seasons>().Now()); }

void Passes::Check(const Player& player, const StdBattlepassBuy& offer, std::int64_t count) const {
  const PassKind kind = KindOf(offer);
  Need(player, kind);
  const State state = Of(player, kind);
  // An honour offer is refused if the player already has honour; any other offer must be one for
  // levels.
  if (PassLevels::IsHonour(offer) ? state.honour : !PassLevels::IsForLevels(offer)) throw Refused(eRoom_NotForSale);
  if (count < 1 || (count > 1 && !PassLevels::HasCount(offer))) throw Refused(eRoom_NotForSale);
  // At level 45 of 50, two offers of 3 levels each come to 6 and are refused, as only 5 are left.
  const std::int64_t left = PassLevels::Highest(SetNow(kind)) - state.level;
  if (PassLevels::LevelsOf(offer) * count > left)
    throw Refused(eRoom_TooMuch);  // levels that aren't there can't be paid for
  if (PassLevels::IsLimited(offer) && Bought(player, offer) + count > offer.LimitNum) throw Refused(eRoom_TooMuch);
}

void Passes::Sell(const Player& player, const StdBattlepassBuy& offer, std::int64_t count) const {
  const PassKind kind = KindOf(offer);
  State state = Of(player, kind);
  state.honour |= PassLevels::IsHonour(offer);
  const std::int64_t levels = PassLevels::LevelsOf(offer) * count;
  state.level += levels;
  Counter bought = Bought(player, offer);
  // This has to be read before the count is raised. The count in turn is raised before Set, whose
  // message already lists the purchases.
  const bool isFirst = bought == 0;
  bought += count;
  Set(player, kind, state);
  if (!isFirst) Send(player, kind);  // for other games a change only adds offers, and raises no count
  // The extras are given once for each unit bought. Empty ids among the pairs are skipped, so the
  // pairs behind them still count.
  const Items extras = Times(ReadPairs(offer, "Reward{}", "RewardNum{}", PairRule::SkipEmptyIds), count);
  if (!extras.empty()) player.Give(extras);
  if (PassLevels::IsHonour(offer)) Did(player, PROTO_TASKCOND::ETaskCondType_BattlePassOpen);
  if (levels) Did(player, PROTO_TASKCOND::ETaskCondType_BattlePassBuyLevel, levels);
}

// ---- messages

template <class Record> Record Passes::StateMessage(const Player& player, PassKind kind) const {
  const std::int64_t season = lobby_.Part<Seasons>().Now(), set = SetOf(kind, season);
  const State state = Of(player, kind);
  const std::int64_t month = Scores::MonthOf(lobby_.Time());  // the last one while its last day is settled
  const auto begins = std::uint64_t(Scores::MonthBegins(month)), ends = std::uint64_t(Scores::MonthBegins(month + 1));
  // The battle pass ends after its task days, yet offers can be bought until the month is over;
  // for the career pass both times are the same.
  Record message{.level = std::uint32_t(state.level),
                 .exp = std::uint32_t(state.exp),
                 .honor_unlock = state.honour,
                 .reward_list = Claimed(player, season),
                 .begin_time = begins,
                 .end_time = kind == PassKind::Career ? ends : std::uint64_t(Midnight(kTaskDays, std::int64_t(begins))),
                 .buy_end_time = ends,
                 .cumtom_param_list = {TitleOf(set), MonthOf(season)},
                 .activity_id = std::uint32_t(set),
                 .show_begin_time = begins,
                 .show_end_time = ends};
  // Only offers of this kind that were bought this month are listed.
  for (const StdBattlepassBuy& offer : GetMetaDataMap<StdBattlepassBuy>())
    if (const std::int64_t count = Bought(player, offer); count > 0 && KindOf(offer) == kind)
      message.buy_list.push_back({.stdID = std::uint32_t(offer.id), .count = std::uint32_t(count)});
  // Not every record type has this field, and the test at compile time lets one template fill them
  // all.
  if constexpr (requires { message.battlepass_type; }) message.battlepass_type = std::uint32_t(kind);
  return message;
}

void Passes::Send(const Player& player, PassKind kind) const {
  if (kind == PassKind::Career)
    player.Send(StateMessage<PROTO_TASK_BATTLEPASS::TSM_TASK_BATTLEPASS>(player, kind));
  else
    player.Send(StateMessage<PROTO_BATTLEPASS::TSM_BATTLEPASS>(player, kind));
}
// Set and Claim send this shorter notice of a change; Settle, and Sell for a repeated purchase,
// send the full message.
void Passes::SendChange(const Player& player, PassKind kind) const {
  if (kind == PassKind::Career)
    player.Send(StateMessage<PROTO_TASK_BATTLEPASS::TSM_TASK_BATTLEPASS_UPDATE>(player, kind));
  else
    player.Send(StateMessage<PROTO_BATTLEPASS::TSM_BATTLEPASS_UPDATE>(player, kind));
}

}  // namespace localserver
