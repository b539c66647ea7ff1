/*
 * Runs a war in which players join a camp and hand in pennants for rewards and for points, both
 * their own and their camp's. The calendar of Activities holds the times, and the phase is derived
 * from the clock on each call. The tables camp and camp_member refer to a war by its begin, while
 * the points of players are kept in Scores. Join, Buy and Raise first pass NeedRunning; when the
 * war is over, the calendar calls Reward.
 */
#include "localserver/social/guild/CampWar.h"

#include "base/Clock.h"
#include "localserver/activities/Activities.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/lobby/Midnight.h"
#include "localserver/match/Scores.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_CAMPMANEUVER.h"
#include "protocol/PROTO_ERROR.h"
#include "rules/economy/Prices.h"
#include "rules/lobby/Errors.h"
#include "rules/social/CampRules.h"
#include "tables/row_names.h"

namespace localserver {

using namespace PROTO_CAMPMANEUVER;
using enum PROTO_ERROR::EErrorCode;

namespace {

using Clock::kDay;
constexpr std::uint32_t kCamps = eCampCount;
constexpr const char* kCampWar = "campwar";
constexpr Source kQuiet{.show = PROTO_ITEMPACK::emItemShowType_None};

}  // namespace

// The sale is the last kSaleDays days of a running war, not a time after it.
bool CampWar::War::IsSelling() const { return IsOn() && end - kSaleDays * kDay < Clock::UnixTime(); }

CampWar::CampWar(Lobby& lobby) : lobby_(lobby) {
  lobby.Tables(
      "camp war",
      {"CREATE TABLE camp_war (id INTEGER PRIMARY KEY AUTOINCREMENT, shown INTEGER, begins INTEGER, ends INTEGER, "
       "hides INTEGER, rewarded INTEGER DEFAULT 0);"
       "CREATE TABLE camp (war INTEGER, camp INTEGER, people INTEGER, points INTEGER, PRIMARY KEY (war, camp)) WITHOUT "
       "ROWID;"
       "CREATE TABLE camp_member (role INTEGER PRIMARY KEY, war INTEGER, camp INTEGER)",
       // The calendar stores the times now. A war's number is its begin.
       "DROP TABLE camp_war"});
  Activities& events = lobby.Part<Activities>();
  lobby.Part<Scores>().Has(BoardId::CampWar, {.period = [&events] { return events.Period(kCampWar); }});
  const auto send = [this](const Run&) { SendToAll(); };
  // Prizes are given at the end of the war, when it is still shown; begin and disappearance only
  // update the clients.
  events.On(
      kCampWar,
      {.begun = send, .over = [this](const Run& war) { Reward(war); }, .ended = send, .least = Pennant::kForPrize});
}

// ---- phases

std::optional<CampWar::War> CampWar::Now() const {
  const auto run = lobby_.Part<Activities>().Now(kCampWar);
  return run ? std::optional(War{*run}) : std::nullopt;
}

CampWar::Phase CampWar::PhaseNow() const {
  const auto war = Now();
  const std::int64_t now = Clock::UnixTime();
  // The order matters: a war that is selling is also on, so Selling has to be tested before
  // Running.
  return !war ? Gone : now < war->begin ? Announced : war->IsSelling() ? Selling : war->IsOn() ? Running : Over;
}

// Moves the times in the calendar so that the wanted phase holds now.
void CampWar::Put(Phase phase) {
  const std::int64_t now = Clock::UnixTime();
  const auto war = Now();
  // A war that has begun keeps its begin, and with it its camps, members and points. Otherwise, or
  // if it is to be announced, a new one replaces it.
  const bool goesOn = war && war->begin <= now && phase != Announced;
  Run run = goesOn ? Run(*war) : Run{.shown = now - 1, .begin = phase == Announced ? now + kDay : now - 1};
  // An announced war begins in 1 day and ends in 8, so it lasts 7 days. Over ends it now but shows
  // it for 2 more days; Gone hides it at once.
  run.end = phase >= Over ? now : phase == Selling ? now + kDay : now + 8 * kDay;
  run.showEnd = phase == Gone ? now : run.end + 2 * kDay;
  lobby_.Part<Activities>().Put(kCampWar, run);
  SendToAll();
}

// ---- camps and their members

CampWar::War CampWar::NeedRunning(const Player& player) const {
  player.Need(FunctionType::Camp1);
  const auto war = Now();
  if (!war || !war->IsOn()) throw Refused(eRoom_Camp_ActivityNotOpen);
  return *war;
}

// Each player has a single row, perhaps from an earlier war. Comparing the begin makes that count
// as 0, no camp.
std::uint32_t CampWar::CampOf(RoleId role, const Run& war) const {
  return lobby_.db.First<std::uint32_t>("SELECT camp FROM camp_member WHERE role = ? AND war = ?", role, war.begin)
      .value_or(0);
}
std::uint32_t CampWar::CampOf(RoleId role) const {
  const auto war = Now();
  return war ? CampOf(role, *war) : 0;
}

std::vector<std::uint32_t> CampWar::Points(const Run& war) const {
  std::vector<std::uint32_t> all(kCamps);
  for (const auto& [camp, points] :
       lobby_.db.Rows<std::uint32_t, std::uint32_t>("SELECT camp, points FROM camp WHERE war = ?", war.begin))
    all.at(camp - 1) = points;
  return all;
}
std::vector<std::uint32_t> CampWar::Points() const { return Points(Now().value_or(War{})); }
std::uint32_t CampWar::PointsOf(RoleId role) const { return lobby_.Part<Scores>().Of(BoardId::CampWar, role).points; }

void CampWar::Join(const Player& player) const {
  const War war = NeedRunning(player);
  if (CampOf(player.role)) throw Refused(eRoom_Camp_Joined);
  // The first player to join creates the rows of all camps; for later ones this changes nothing.
  // The query below needs them, as it takes its value without a check.
  for (std::uint32_t camp = 1; camp <= kCamps; ++camp)
    lobby_.db.Run("INSERT OR IGNORE INTO camp VALUES (?, ?, 0, 0)", war.begin, camp);
  // Keeps the camps even: with 5 and 4 people the second one is chosen, with 4 and 4 the one with
  // fewer points, and then the lower number.
  const std::int64_t camp =
      lobby_.db
          .First<std::int64_t>("SELECT camp FROM camp WHERE war = ? ORDER BY people, points, camp LIMIT 1", war.begin)
          .value();
  lobby_.db.Run("UPDATE camp SET people = people + 1 WHERE war = ? AND camp = ?", war.begin, camp);
  // Replaces the membership of an earlier war.
  lobby_.db.Run("INSERT OR REPLACE INTO camp_member VALUES (?, ?, ?)", player.role, war.begin, camp);
  Send(player);
}

void CampWar::Buy(const Player& player, std::int64_t pennants) const {
  const War war = NeedRunning(player);
  if (!CampOf(player.role)) throw Refused(eRoom_Camp_NotJoin);
  if (!war.IsSelling()) throw Refused(eRoom_Camp_CantBuy);
  // The upper limit also bounds the product of the price below.
  if (pennants < 1 || pennants > kLargestOrder) throw Refused(eRoom_TooMuch);
  player.Pay({MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold), pennants * Pennant::Worth().price});
  player.Give({Pennant::kItem, pennants});
}

void CampWar::Raise(const Player& player, std::int64_t pennants) const {
  const War war = NeedRunning(player);
  const std::uint32_t camp = CampOf(player.role);
  if (!camp) throw Refused(eRoom_Camp_NotJoin);
  // Rejects 0 and negative numbers as well, which would otherwise turn the payment round.
  if (pennants < 1 || pennants > player.Count(Pennant::kItem)) throw Refused(eRoom_Camp_ItemNotEnough);
  const Pennant worth = Pennant::Worth();
  player.Pay({Pennant::kItem, pennants});
  player.Give({{MoneyItem(PROTO_ITEMPACK::CurrencyType_CampManeuver), pennants * worth.money},
               {MoneyItem(PROTO_ITEMPACK::CurrencyType_Silver), pennants * worth.Silver()}},
              kQuiet);
  // The same points go to the player's score, the tasks and the camp. If a pennant is worth 10
  // points, 3 pennants add 30 to each.
  lobby_.Part<Scores>().Add(BoardId::CampWar, player.role, pennants * worth.points);
  Did(player, PROTO_TASKCOND::ETaskCondType_CampScore, pennants * worth.points);
  lobby_.db.Run("UPDATE camp SET points = points + ? WHERE war = ? AND camp = ?", pennants * worth.points, war.begin,
                camp);
  SendPoints(player);
}

// ---- rewards

void CampWar::Reward(const Run& war) const {
  const Scores& scores = lobby_.Part<Scores>();
  const std::vector<std::uint32_t> points = Points(war);
  const Items prize = CampPrize();
  // The minimum is counted in pennants and converted to points: 5 pennants of 10 points each would
  // need 50.
  const std::int64_t least = lobby_.Part<Activities>().LeastFor(kCampWar, war) * Pennant::Worth().points;
  constexpr std::uint32_t kAtOnce = 100;
  // Reads places 1 to 100, then 101 to 200 and so on, until a batch isn't full.
  for (std::uint32_t from = 1;; from += kAtOnce) {
    const auto places = scores.Places(BoardId::CampWar, from, from + kAtOnce - 1, war.begin);
    for (const Scores::Place& one : places) {
      // Places are in descending order of points, so nobody after this one has enough either.
      // Players below the minimum don't get the prize of a winning camp either.
      if (one.points < least) return;
      scores.Reward(one.who, BoardId::CampWar, one.place, kCampWarMail);
      if (Leads(points, CampOf(one.who, war)))  // several camps can have won
        lobby_.Part<Mails>().Send(one.who, {.template_ = kCampVictoryMail, .items = prize});
    }
    if (places.size() < kAtOnce) return;
  }
}

// ---- messages

void CampWar::SendPoints(const Player& player) const {
  player.Send(TSM_CAMP_INTEGRAL{.Integral = Points()});
  player.Send(TSM_CAMP_INTEGRAL_OWN{.Integral = PointsOf(player.role)});
}
void CampWar::Send(const Player& player) const {
  player.Send(TSM_CAMP_ID{.ID = CampOf(player.role), .BuyItemDay = std::uint32_t(kSaleDays), .RaisesAlways = true});
  SendPoints(player);
}
void CampWar::SendToAll() const {
  lobby_.ForAll([this](const Player& player) { Send(player); });
}

}  // namespace localserver
