#include "localserver/activities/TaskCounts.h"
#include "localserver/activities/UnclaimedRewards.h"
#include "localserver/economy/Fuel.h"
#include "localserver/social/Friends.h"
#include "protocol/PROTO_ERROR.h"

using namespace localserver;
using namespace PROTO_FRIEND;

namespace {

constexpr std::int64_t kFuel = 5;                // in each gift
constexpr std::int64_t kMostTaken = 10;          // gifts a day
constexpr std::uint32_t kWaits = 0, kTaken = 1;  // stSendRole::ReceFlag

Counter TakenToday(const Player& player) { return player.Tally("friend.gifts", Period::Day); }

void SendGiven(const Player& player) {
  TSM_FRIEND_SENDGIVE_LIST given;
  for (const RoleId role : player.db.Rows<RoleId>("SELECT receiver FROM friend_gift JOIN role ON role.id = receiver "
                                                  "WHERE giver = ? AND friend_gift.day = ?",
                                                  player.role, player.lobby.Day()))
    given.ReceRoles.push_back(player.lobby.Of(role).Uid());
  player.Send(std::move(given));
}

// The game counts the taken gifts in this list. A new gift replaces the taken one of the same friend, so entries
// without a friend stand for those that are missing.
void SendReceived(const Player& player) {
  TSM_FRIEND_RECEGIVE_LIST received{.MaxReceCount = std::uint32_t(kMostTaken)};
  std::int64_t missing = TakenToday(player);
  for (const auto& [role, taken] : player.db.Rows<RoleId, std::int64_t>(
           "SELECT giver, taken FROM friend_gift JOIN role ON role.id = giver WHERE receiver = ? AND taken IN (0, ?)",
           player.role, player.lobby.Day())) {
    received.SendRoles.push_back({.sendRoleID = player.lobby.Of(role).Uid(), .ReceFlag = taken ? kTaken : kWaits});
    missing -= taken != 0;
  }
  for (; missing > 0; --missing) received.SendRoles.push_back({.ReceFlag = kTaken});
  player.Send(std::move(received));
}

// One gift a day to each friend. The next one replaces it if it wasn't claimed.
void Give(const Player& player, const Player& to) {
  const std::int64_t today = player.lobby.Day();
  if (!player.lobby.Part<Friends>().Are(player.role, to.role)) return;
  const auto last = player.db.First<std::int64_t, std::int64_t>(
      "SELECT day, taken FROM friend_gift WHERE giver = ? AND receiver = ?", player.role, to.role);
  if (last && std::get<0>(*last) == today) return;
  player.db.Run("INSERT OR REPLACE INTO friend_gift VALUES (?, ?, ?, 0)", player.role, to.role, today);
  player.Send(TSM_FRIEND_SEND_GIVE{.ReceRoleID = to.Uid()});
  Did(player, PROTO_TASKCOND::ETaskCondType_DailyGiveStamina);
  if (last && std::get<1>(*last) == today) return SendReceived(to);
  TSM_FRIEND_RECE_GIVE news;
  news.SendRole.Make() = {.sendRoleID = player.Uid(), .ReceFlag = kWaits};
  to.Send(std::move(news));
}

bool Take(const Player& player, const Player& from) {
  Counter taken = TakenToday(player);
  if (taken >= kMostTaken ||
      !player.db.Run("UPDATE friend_gift SET taken = ? WHERE giver = ? AND receiver = ? AND taken = 0",
                     player.lobby.Day(), from.role, player.role))
    return false;
  ++taken;
  TSM_FRIEND_RECE_GIVE news;
  news.SendRole.Make() = {.sendRoleID = from.Uid(), .ReceFlag = kTaken};
  player.Send(std::move(news));
  return true;
}

// It counts like any other, or players could get any amount by making and leaving friends. One too many waits for
// tomorrow.
void MailGift(const Player& player, const Player& from) {
  if (Take(player, from)) UnclaimedRewards::Mail(player, "ID_SourceName_17", {{Fuel::Item(), kFuel}});
}

// Those of a player who deletes their account can't be shown any more.
void MailGiftsOf(const Player& giver) {
  for (const RoleId role :
       giver.db.Rows<RoleId>("SELECT receiver FROM friend_gift WHERE giver = ? AND taken = 0", giver.role))
    MailGift(giver.lobby.Of(role), giver);
}

// Only friends are listed with their gifts, so the last one of somebody who isn't a friend any more comes by mail.
void MailLastGifts(const Player& player) {
  for (const RoleId giver :
       player.db.Rows<RoleId>("SELECT giver FROM friend_gift WHERE receiver = ?1 AND taken = 0 AND giver NOT IN "
                              "(SELECT other FROM friend JOIN role ON role.id = other WHERE role = ?1)",
                              player.role))
    MailGift(player, player.lobby.Of(giver));
}

void SendGifts(Player& player) {
  MailLastGifts(player);
  SendGiven(player);
  SendReceived(player);
}

}  // namespace

// Friends send each other fuel.
void FuelGiftFeature(Lobby& lobby) {
  lobby.Tables("friend_gifts",
               {"CREATE TABLE friend_gift (giver INTEGER, receiver INTEGER, day INTEGER, taken INTEGER, "
                "PRIMARY KEY (receiver, giver)) WITHOUT ROWID",  // taken: the day; 0: not yet
                "CREATE INDEX friend_gift_giver ON friend_gift (giver)"});
  lobby.OnEnter(SendGifts);
  lobby.OnNewDay(SendGifts);
  lobby.OnDelete(MailGiftsOf);
  lobby.Part<Friends>().OnEnd([](const Player& a, const Player& b) {
    for (const Player& one : {a, b}) MailLastGifts(one);
  });
  lobby.On([](Player& player, const TCM_FRIEND_SEND_GIVE& request) {
    if (request.ReceRoles.size() > Friends::kMost) throw Refused(PROTO_ERROR::eRoom_Friend_IDInvalid);
    for (const auto& role : request.ReceRoles) Give(player, player.lobby.Of(RoleOf(role)));
  });
  lobby.On([](Player& player, const TCM_FRIEND_RECE_GIVE& request) {
    if (request.SendRoles.size() > Friends::kMost) throw Refused(PROTO_ERROR::eRoom_Friend_IDInvalid);
    if (TakenToday(player) >= kMostTaken) throw Refused(PROTO_ERROR::eRoom_Friend_ReceGiveNumMax);
    std::int64_t fuel = 0;
    for (const auto& role : request.SendRoles) fuel += kFuel * Take(player, player.lobby.Of(RoleOf(role)));
    if (!fuel) throw Refused(PROTO_ERROR::eRoom_Friend_ReceGiveNonExistent);
    player.Give({Fuel::Item(), fuel}, {.show = PROTO_ITEMPACK::emItemShowType_None});
    player.Send(TSM_FRIEND_RECE_COUNT{.ReceCount = std::uint32_t(fuel)});
  });
}
