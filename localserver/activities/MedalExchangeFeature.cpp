/*
 * Lets friends exchange medals while the activity runs. FindMedals adds a medal for a victory,
 * GiveMedals takes medals from the giver and stores them as gifts in medal_gift, and AcceptMedals
 * hands them to the receiver, in parts if wanted. In each gift, count stays as given and waits
 * falls as medals are accepted. ReturnGifts collects for the giver what still waits, while
 * SettleDeleted and MailGiftsOfDeleted settle the gifts of deleted accounts by mail.
 */
#include "base/Clock.h"
#include "localserver/activities/Activities.h"
#include "localserver/activities/UnclaimedRewards.h"
#include "localserver/battle/Earnings.h"
#include "localserver/social/Abstracts.h"
#include "localserver/social/Friends.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_ERROR.h"
#include "rules/activities/Medals.h"
#include "rules/lobby/Errors.h"

#include <algorithm>
#include <map>
#include <random>
#include <utility>

using namespace localserver;
using namespace PROTO_ERROR;
using namespace PROTO_FRIEND;

namespace {

constexpr char kMedals[] = "medals";
constexpr std::string_view kMedalExchange = "ID_SourceName_80";
constexpr std::int64_t kADay = 10;  // medals that a player can give a day, and as many that they can accept

Counter GivenToday(const Player& player) { return player.Tally("medals given", Period::Day); }
Counter TakenToday(const Player& player) { return player.Tally("medals accepted", Period::Day); }

// ---- messages

enum class Side : std::uint8_t { Given, Waiting, Accepted };

std::vector<HonorList> GiftsOf(const Player& player, Side side) {
  // The three queries return the other player, medal, number and time in the same order, so one
  // loop reads them. A gift of 5 of which 2 wait is shown to its receiver twice: as 2 waiting and
  // as 3 accepted. The join with role leaves out gifts of deleted players, which
  // MailGiftsOfDeleted handles.
  const char* const query =
      side == Side::Given     ? "SELECT receiver, medal, count, time FROM medal_gift WHERE giver = ? ORDER BY time"
      : side == Side::Waiting ? "SELECT giver, medal, waits, time FROM medal_gift JOIN role ON role.id = giver WHERE "
                                "receiver = ? AND waits > 0 ORDER BY time"
                              : "SELECT giver, medal, count - waits, time FROM medal_gift WHERE receiver = ? AND "
                                "waits < count ORDER BY time";
  std::vector<HonorList> gifts;
  for (const auto& [other, medal, count, time] :
       player.db.Rows<RoleId, std::uint32_t, std::uint32_t, std::uint32_t>(query, player.role))
    gifts.push_back({.RoleId = player.lobby.Of(other).Uid(),
                     .HonorId = medal,
                     .HonorValue = count,
                     .SendTime = time,
                     .ReceFlag = side == Side::Accepted});
  return gifts;
}

void SendAccepted(const Player& player) {
  player.Send(TSM_FRIEND_GETHONOR_LIST{.honors = GiftsOf(player, Side::Accepted)});
}
void SendMedals(const Player& player) {
  const auto run = player.lobby.Part<Activities>().Now(player, kMedals);
  if (!run) return;
  player.Send(TSM_FRIEND_SENDHONOR_LIST{.honors = GiftsOf(player, Side::Given),
                                        .MaxSendCount = kADay,
                                        .SendCount = std::uint32_t(GivenToday(player)),
                                        .until = ClientTime(run->end)});
  player.Send(TSM_FRIEND_RECEHONOR_LIST{
      .honors = GiftsOf(player, Side::Waiting), .MaxReceCount = kADay, .ReceCount = std::uint32_t(TakenToday(player))});
  SendAccepted(player);
}

// ---- gifts

// The time for a new gift. Clients identify gifts by sender, kind and time, so it must be unique.
std::int64_t FreeTime(const Player& giver, const Player& to, std::uint32_t medal) {
  // If the last gift of this medal has time 1000 and the clock still says 1000, the new one gets
  // 1001. That also serves a request that names one medal twice, as each gift is stored before the
  // next one asks. Time is part of the table's key, so an equal one would make the INSERT fail.
  const auto last = giver.db.First<std::int64_t>(
      "SELECT time FROM medal_gift WHERE receiver = ? AND giver = ? AND medal = ? ORDER BY time DESC LIMIT 1", to.role,
      giver.role, medal);
  return std::max(Clock::UnixTime(), last.value_or(0) + 1);
}

void GiveMedals(Player& player, const TCM_FRIEND_SEND_HONOR& request) {
  player.lobby.Part<Activities>().Need(player, kMedals);
  if (request.honors.empty() || request.honors.size() > kMedalKinds) throw Refused(eRoom_TooMuch);
  // The first entry names the receiver. The loop below refuses a request whose other entries name
  // someone else.
  const Player to = player.lobby.Of(RoleOf(request.honors[0].RoleId));
  const Friends& friends = player.lobby.Part<Friends>();
  if (!friends.Are(player.role, to.role)) throw Refused(eRoom_Friend_NonExistent);
  if (friends.Blocks(to.role, player.role) || friends.Blocks(player.role, to.role) ||
      !to.MayUse(FunctionType::MedalExchange))
    throw Refused(eRoom_Friend_IDInvalid);

  TSM_FRIEND_SEND_HONOR given;
  TSM_FRIEND_RECE_HONOR got{.ReceCount = std::uint32_t(TakenToday(to))};
  Counter today = GivenToday(player);
  // A copy, because it goes into two messages: the giver's names the receiver, and the receiver's
  // names the giver.
  for (HonorList one : request.honors) {
    const bool isMedal = one.HonorId >= kFirstMedal && one.HonorId < kFirstMedal + kMedalKinds;
    // The range of ids keeps other goods from being sent as medals. With 7 given today, 3 more
    // pass and 4 are refused. As today grows with each entry, the limit holds for the request as a
    // whole.
    if (!isMedal || one.RoleId != request.honors[0].RoleId || !one.HonorValue || today + one.HonorValue > kADay)
      throw Refused(eRoom_TooMuch);
    player.Pay({one.HonorId, one.HonorValue});
    today += one.HonorValue;
    one.SendTime = std::uint32_t(FreeTime(player, to, one.HonorId));
    one.ReceFlag = 0;
    player.db.Run("INSERT INTO medal_gift VALUES (?, ?, ?, ?, ?, ?)", player.role, to.role, one.HonorId, one.SendTime,
                  one.HonorValue, one.HonorValue);
    given.honors.push_back(one);
    one.RoleId = player.Uid();
    got.honors.push_back(std::move(one));
  }
  given.SendCount = std::uint32_t(today);
  player.Send(std::move(given));
  to.Send(std::move(got));
}

void AcceptMedals(Player& player, const TCM_FRIEND_RECE_HONOR& request) {
  player.lobby.Part<Activities>().Need(player, kMedals);
  // More entries than kADay can't fit, as each must take at least one medal.
  if (request.honors.empty() || std::cmp_greater(request.honors.size(), kADay)) throw Refused(eRoom_TooMuch);
  TSM_FRIEND_RECE_HONOR taken;
  Items medals;
  Counter today = TakenToday(player);
  for (HonorList one : request.honors) {
    if (!one.HonorValue || today + one.HonorValue > kADay) throw Refused(eRoom_Friend_ReceGiveNumMax);
    // Check and change are one statement, which changes the row only if enough still waits. If 3
    // wait, taking 2 twice works once; the second time no row changes and the whole request is
    // refused.
    if (!player.db.Run("UPDATE medal_gift SET waits = waits - ? WHERE receiver = ? AND giver = ? AND medal = ? AND "
                       "time = ? AND waits >= ?",
                       one.HonorValue, player.role, RoleOf(one.RoleId), one.HonorId, one.SendTime, one.HonorValue))
      throw Refused(eRoom_Friend_ReceGiveNonExistent);
    today += one.HonorValue;
    medals.push_back({one.HonorId, one.HonorValue});
    one.ReceFlag = 0;  // the rest of the gift still waits
    taken.honors.push_back(std::move(one));
  }
  player.Give(medals);
  taken.ReceCount = std::uint32_t(today);
  player.Send(std::move(taken));
  SendAccepted(player);
}

Items ReturnGifts(const Player& giver, const Run&) {
  Items rest;
  // Has to be read before the DELETE, which removes the giver's accepted gifts as well.
  for (const auto& [medal, count] : giver.db.Rows<std::uint32_t, std::int64_t>(
           "SELECT medal, SUM(waits) FROM medal_gift WHERE giver = ? AND waits > 0 GROUP BY medal", giver.role))
    rest.push_back({medal, count});
  giver.db.Run("DELETE FROM medal_gift WHERE giver = ?", giver.role);
  return rest;
}

// Gifts of players who have deleted their account can't be shown, so they come by mail. They count like accepted ones,
// or players could get any number from accounts of their own: what is too much waits for tomorrow. `leaving`: whose
// account is being deleted.
void MailGiftsOfDeleted(const Player& player, RoleId leaving = 0) {
  Counter today = TakenToday(player);
  Items medals;
  for (const auto& [giver, medal, time, waits] : player.db.Rows<RoleId, std::uint32_t, std::int64_t, std::int64_t>(
           "SELECT giver, medal, time, waits FROM medal_gift WHERE receiver = ? AND waits > 0 AND (giver = ? OR giver "
           "NOT IN (SELECT id FROM role)) ORDER BY time",
           player.role, leaving)) {
    // The oldest gifts come first. With 8 accepted today and a gift of 5, 2 are mailed and 3 go on
    // waiting.
    const std::int64_t taken = std::min(waits, kADay - today);
    if (taken <= 0) break;
    player.db.Run("UPDATE medal_gift SET waits = waits - ? WHERE receiver = ? AND giver = ? AND medal = ? AND time = ?",
                  taken, player.role, giver, medal, time);
    today += taken;
    medals.push_back({medal, taken});
  }
  UnclaimedRewards::Mail(player, kMedalExchange, medals);
}

// What the player hasn't accepted goes back at once, while the medals can still be exchanged.
void SettleDeleted(const Player& deleted) {
  std::map<RoleId, Items> back;
  for (const auto& [giver, medal, count] : deleted.db.Rows<RoleId, std::uint32_t, std::int64_t>(
           "SELECT giver, medal, SUM(waits) FROM medal_gift WHERE receiver = ? AND waits > 0 GROUP BY giver, medal",
           deleted.role))
    back[giver].push_back({medal, count});
  for (const auto& [giver, medals] : back) UnclaimedRewards::Mail(deleted.lobby.Of(giver), kMedalExchange, medals);
  // Without this, ReturnGifts would count the same medals again for their givers.
  deleted.db.Run("UPDATE medal_gift SET waits = 0 WHERE receiver = ?", deleted.role);
  // The other direction: gifts that this player made. The second argument makes them count as a
  // deleted player's even while the role still has its row. What exceeds a receiver's limit waits
  // for a later day.
  for (const RoleId receiver :
       deleted.db.Rows<RoleId>("SELECT DISTINCT receiver FROM medal_gift WHERE giver = ? AND waits > 0", deleted.role))
    MailGiftsOfDeleted(deleted.lobby.Of(receiver), deleted.role);
}

// ---- battles

// A victory gives one medal. Most of a player's medals are of two kinds, so that friends can exchange them.
void FindMedals(Earned& earned) {
  const Player& player = earned.player;
  const auto run = player.lobby.Part<Activities>().Now(player, kMedals);
  if (!run || !run->IsOn() || !earned.result.AgainstPlayers() || !earned.result.Won(earned.of)) return;
  // Both kinds follow from the role, so they stay the same for a player. The second lies 1 to
  // kMedalKinds - 1 places further on, so it differs from the first. If there are 7 kinds, role 23
  // has own 2, and 23 / 7 = 3 puts second at (2 + 1 + 3) % 7 = 6.
  const auto own = std::uint32_t(player.role % kMedalKinds);
  const auto second = std::uint32_t((own + 1 + player.role / kMedalKinds % (kMedalKinds - 1)) % kMedalKinds);
  std::mt19937& random = player.lobby.Random;
  // Of ten equal chances, 0 to 3 give the own kind, 4 to 6 the second, and 7 to 9 a random kind,
  // which can again be one of these two.
  const int draw = std::uniform_int_distribution(0, 9)(random);
  const std::uint32_t kind = draw < 4   ? own
                             : draw < 7 ? second
                                        : std::uniform_int_distribution<std::uint32_t>(0, kMedalKinds - 1)(random);
  earned.found.push_back({int(kFirstMedal + kind), 1});
}

void ShowMedals(const Player& player, PROTO_ROLEABSTRACT::stRoleAbstract& shown) {
  if (!player.lobby.Part<Activities>().Now(kMedals)) return;
  // The seven fields take the counts of medals with consecutive ids from here on.
  std::uint32_t id = kFirstMedal;
  for (auto* const medals :
       {&shown.honor1, &shown.honor2, &shown.honor3, &shown.honor4, &shown.honor5, &shown.honor6, &shown.honor7})
    *medals = std::uint32_t(player.Count(id++));
}

}  // namespace

// Medals: players get them for victories, give friends those that they lack, and exchange complete sets.
void MedalExchangeFeature(Lobby& lobby) {
  // The primary key starts with receiver, so it serves lookups of received gifts; those by giver
  // alone need the index.
  lobby.Tables("medals", {"CREATE TABLE medal_gift (giver INTEGER, receiver INTEGER, medal INTEGER, time INTEGER, "
                          "count INTEGER, waits INTEGER, PRIMARY KEY (receiver, giver, medal, time)) WITHOUT ROWID",
                          "CREATE INDEX medal_gift_giver ON medal_gift (giver)"});
  Activities& events = lobby.Part<Activities>();
  // Leaves the gifts that still wait and whose giver exists, as ReturnGifts needs them.
  const auto clean = [&lobby](const Run&) {
    lobby.db.Run("DELETE FROM medal_gift WHERE waits = 0 OR giver NOT IN (SELECT id FROM role)");
  };
  events.On(kMedals, {.over = clean, .unclaimed = ReturnGifts, .claimsUntilEnd = true});
  events.OnSend(SendMedals);
  // The number accepted starts anew with the day, so what was too much yesterday can be mailed
  // now. The mails come first, so that SendMedals reports the count that includes them.
  lobby.OnNewDay([](const Player& player) {
    MailGiftsOfDeleted(player);
    SendMedals(player);
  });
  lobby.OnDelete(SettleDeleted);
  lobby.Part<Earnings>().changes.push_back(FindMedals);
  lobby.Part<Abstracts>().parts.push_back(ShowMedals);
  lobby.On(GiveMedals);
  lobby.On(AcceptMedals);
}
