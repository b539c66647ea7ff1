#include "localserver/social/guild/CampWar.h"

#include "base/Clock.h"
#include "localserver/activities/Activities.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/lobby/Errors.h"
#include "localserver/lobby/Midnight.h"
#include "localserver/match/Scores.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_CAMPMANEUVER.h"
#include "protocol/PROTO_ERROR.h"
#include "rules/social/CampRules.h"

#include <algorithm>

namespace localserver {

using namespace PROTO_CAMPMANEUVER;
using enum PROTO_ERROR::EErrorCode;

namespace {

constexpr std::int64_t kHour = 3600, kDay = 24 * kHour;
constexpr std::int64_t kCamps = eCampCount;
constexpr Source kQuiet{.show = PROTO_ITEMPACK::emItemShowType_None};

// From the second Monday to Sunday evening; two days before and after it is also shown.
CampWar::War ThisMonths() {
  const std::int64_t month = Scores::MonthBegins(Scores::Month());
  const std::int64_t begins = Midnight(7 + (8 - Clock::LocalDate(month).tm_wday) % 7, month);
  const std::int64_t ends = begins + 7 * kDay - 2 * kHour;
  return {.shown = begins - 2 * kDay, .begins = begins, .ends = ends, .hides = ends + 2 * kDay};
}

}  // namespace

bool CampWar::War::Runs() const { return begins < Clock::UnixTime() && Clock::UnixTime() < ends; }
bool CampWar::War::Sells() const { return Runs() && ends - kSaleDays * kDay < Clock::UnixTime(); }

CampWar::CampWar(Lobby& lobby) : lobby_(lobby) {
  lobby.Tables(
      "camp war",
      {"CREATE TABLE camp_war (id INTEGER PRIMARY KEY AUTOINCREMENT, shown INTEGER, begins INTEGER, ends INTEGER, "
       "hides INTEGER, rewarded INTEGER DEFAULT 0);"
       "CREATE TABLE camp (war INTEGER, camp INTEGER, people INTEGER, points INTEGER, PRIMARY KEY (war, camp)) WITHOUT "
       "ROWID;"
       "CREATE TABLE camp_member (role INTEGER PRIMARY KEY, war INTEGER, camp INTEGER)"});
  lobby.Part<Scores>().Has(kBoard, {.period = [&lobby] {
                             return lobby.db.First<std::int64_t>("SELECT MAX(id) FROM camp_war").value_or(0);
                           }});
}

// ---- when it is

CampWar::War CampWar::Latest() const {
  const auto row = lobby_.db.First<std::int64_t, std::int64_t, std::int64_t, std::int64_t, std::int64_t>(
      "SELECT id, shown, begins, ends, hides FROM camp_war ORDER BY id DESC LIMIT 1");
  if (!row) return {};
  const auto& [id, shown, begins, ends, hides] = *row;
  return {id, shown, begins, ends, hides};
}

std::optional<CampWar::War> CampWar::Now() const {
  const War war = Latest();
  return war.id && Clock::UnixTime() < war.hides ? std::optional(war) : std::nullopt;
}

std::optional<PROTO_ACTIVITY::TACTIVITY> CampWar::Schedule() const {
  constexpr std::uint32_t kActivity = 1400, kType = 14;
  const auto war = Now();
  if (!war) return std::nullopt;
  return PROTO_ACTIVITY::TACTIVITY{.activity_id = kActivity,
                                   .start_time = std::uint32_t(war->begins),
                                   .end_time = std::uint32_t(war->ends),
                                   .show_start_time = std::uint32_t(war->shown),
                                   .show_end_time = std::uint32_t(war->hides),
                                   .activity_name = "ID_Camp_Activity",
                                   .description = "ID_Camp_ActivityText",
                                   .activity_type = kType,
                                   .tab_hide = 1};
}

// It needs three who play now and then: one for each camp.
bool CampWar::WasPlayed(std::int64_t since) const {
  const auto gone = lobby_.db.Rows<RoleId>("SELECT role FROM last_seen WHERE time > ?", since);
  const std::vector<Player> here = lobby_.Online();
  const auto others =
      std::ranges::count_if(here, [&](const Player& one) { return std::ranges::find(gone, one.role) == gone.end(); });
  return std::ssize(gone) + others >= kCamps;
}

void CampWar::Turn() {
  const War last = Latest();
  if (last.id && last.ends <= Clock::UnixTime() &&
      lobby_.db.Run("UPDATE camp_war SET rewarded = 1 WHERE id = ? AND rewarded = 0", last.id))
    Reward();
  const War next = ThisMonths();
  const std::int64_t now = Clock::UnixTime();
  if (Now() || last.begins >= next.begins || now <= next.shown || next.ends <= now || !WasPlayed(now - 7 * kDay))
    return;
  Begin(next);
}

void CampWar::Begin(const War& war) {
  lobby_.db.Run("INSERT INTO camp_war (shown, begins, ends, hides) VALUES (?, ?, ?, ?)", war.shown, war.begins,
                war.ends, war.hides);
  const std::int64_t id = lobby_.db.LastId();
  for (std::int64_t camp = 1; camp <= kCamps; ++camp) lobby_.db.Run("INSERT INTO camp VALUES (?, ?, 0, 0)", id, camp);
  TellAll();
}

CampWar::Phase CampWar::PhaseNow() const {
  const auto war = Now();
  const std::int64_t now = Clock::UnixTime();
  return !war ? Gone : now <= war->begins ? Announced : war->Sells() ? Selling : war->Runs() ? Running : Over;
}

void CampWar::Put(Phase phase) {
  const std::int64_t now = Clock::UnixTime();
  War war = {.shown = now - 1, .begins = now + kDay, .ends = now + 8 * kDay};
  if (phase >= Running) war.begins = now - 1;
  if (phase >= Selling) war.ends = now + kDay;
  if (phase >= Over) war.ends = now - 1;
  war.hides = phase == Gone ? now - 1 : war.ends + 2 * kDay;
  if (phase == Announced || !Now()) Begin(war);
  lobby_.db.Run("UPDATE camp_war SET shown = ?, begins = ?, ends = ?, hides = ? WHERE id = ?", war.shown, war.begins,
                war.ends, war.hides, Latest().id);
  Turn();
  TellAll();
}

// ---- who fights for whom

CampWar::War CampWar::NeedRunning(const Player& player) const {
  player.Need(FunctionType::Camp1);
  const War war = Latest();
  if (!war.Runs()) throw Refused(eRoom_Camp_ActivityNotOpen);
  return war;
}

std::uint32_t CampWar::CampOf(RoleId role) const {
  return lobby_.db
      .First<std::uint32_t>("SELECT camp FROM camp_member WHERE role = ? AND war = (SELECT MAX(id) FROM camp_war)",
                            role)
      .value_or(0);
}
std::vector<std::uint32_t> CampWar::Points() const {
  return lobby_.db.Rows<std::uint32_t>(
      "SELECT points FROM camp WHERE war = (SELECT MAX(id) FROM camp_war) ORDER BY camp");
}
std::uint32_t CampWar::PointsOf(RoleId role) const { return lobby_.Part<Scores>().Of(kBoard, role).points; }

void CampWar::Join(const Player& player) const {
  const War war = NeedRunning(player);
  if (CampOf(player.role)) throw Refused(eRoom_Camp_Joined);
  const std::int64_t camp =
      lobby_.db.First<std::int64_t>("SELECT camp FROM camp WHERE war = ? ORDER BY people, points, camp LIMIT 1", war.id)
          .value();
  lobby_.db.Run("UPDATE camp SET people = people + 1 WHERE war = ? AND camp = ?", war.id, camp);
  lobby_.db.Run("INSERT OR REPLACE INTO camp_member VALUES (?, ?, ?)", player.role, war.id, camp);
  Tell(player);
}

void CampWar::Buy(const Player& player, std::int64_t pennants) const {
  constexpr std::int64_t kMost = 999;
  const War war = NeedRunning(player);
  if (!CampOf(player.role)) throw Refused(eRoom_Camp_NotJoin);
  if (!war.Sells()) throw Refused(eRoom_Camp_CantBuy);
  if (pennants < 1 || pennants > kMost) throw Refused(eRoom_TooMuch);
  player.Pay({MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold), pennants * Pennant::Worth().price});
  player.Give({Pennant::kItem, pennants});
}

void CampWar::Raise(const Player& player, std::int64_t pennants) const {
  const War war = NeedRunning(player);
  const std::uint32_t camp = CampOf(player.role);
  if (!camp) throw Refused(eRoom_Camp_NotJoin);
  if (pennants < 1 || pennants > player.Has(Pennant::kItem)) throw Refused(eRoom_Camp_ItemNotEnough);
  const Pennant worth = Pennant::Worth();
  player.Pay({Pennant::kItem, pennants});
  player.Give({{MoneyItem(PROTO_ITEMPACK::CurrencyType_CampManeuver), pennants * worth.money},
               {MoneyItem(PROTO_ITEMPACK::CurrencyType_Silver), pennants * worth.Silver()}},
              kQuiet);
  lobby_.Part<Scores>().Add(kBoard, player.role, pennants * worth.points);
  Did(player, PROTO_TASKCOND::ETaskCondType_CampScore, pennants * worth.points);
  lobby_.db.Run("UPDATE camp SET points = points + ? WHERE war = ? AND camp = ?", pennants * worth.points, war.id,
                camp);
  TellPoints(player);
}

// ---- what it brings

void CampWar::Reward() const {
  const Scores& scores = lobby_.Part<Scores>();
  const std::uint32_t best = LeadingCamp(Points());
  const Items prize = CampPrize();
  constexpr std::uint32_t kAtOnce = 100;
  for (std::uint32_t from = 1;; from += kAtOnce) {
    const auto places = scores.Places(kBoard, from, from + kAtOnce - 1);
    for (const Scores::Place& one : places) {
      scores.Reward(one.who, kBoard, one.place, kCampWarMail);
      if (CampOf(one.who) == best) lobby_.Part<Mails>().Send(one.who, {.template_ = kCampVictoryMail, .items = prize});
    }
    if (places.size() < kAtOnce) return;
  }
}

// ---- what they hear

void CampWar::TellPoints(const Player& player) const {
  player.Send(TSM_CAMP_INTEGRAL{.Integral = Points()});
  player.Send(TSM_CAMP_INTEGRAL_OWN{.Integral = PointsOf(player.role)});
}
void CampWar::Tell(const Player& player) const {
  player.Send(TSM_CAMP_ID{.ID = CampOf(player.role), .BuyItemDay = std::uint32_t(kSaleDays)});
  TellPoints(player);
}
void CampWar::TellAll() const {
  lobby_.Part<Activities>().Changed();
  for (const Player& player : lobby_.Online()) Tell(player);
}

}  // namespace localserver
