/*
 * Sells friendship for gifts: points with a member grow until they reach KnowValue, and then the
 * member can join the crew. The points are stored per role and member, while two daily tallies
 * limit the gifts given and the draws. Requests check, pay, and then store and send the new state;
 * a check that fails throws Refused. Both states are sent on entering and again on a new day, when
 * the tallies start over.
 */
#include "base/Number.h"
#include "localserver/economy/Drops.h"
#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_MEMBER_CLUB.h"
#include "rules/crew/MemberGifts.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_crew.h"
#include "tables/rows_item.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_MEMBER_CLUB;

namespace {

constexpr std::int64_t kGiftsADay = 10;
constexpr std::int64_t kThanks = 3411, kGiftDraw = 3412;  // StdDropGroup: gifts from friends, and the draw
constexpr std::uint32_t kGiftsForThanks = 4;              // on average, so many gifts lead to one

Counter GivenToday(const Player& player) { return player.Tally("club.gifts", Period::Day); }
Counter DrawnGifts(const Player& player) { return player.Tally("club.draws", Period::Day); }
// Clamped before the cast: a tally of 12 would give -2, which would become a huge unsigned number.
std::uint32_t GiftsLeft(const Player& player) {
  return std::uint32_t(std::max<std::int64_t>(0, kGiftsADay - GivenToday(player)));
}

// Turns the number from a request into a row or refuses it, so that callers can use the reference
// without a test of their own.
const StdMember& ClubMember(std::uint32_t member) {
  const auto* row = GetMetaData<StdMember>(member);
  if (!IsInClub(row)) throw Refused(eRoom_NotForSale);
  return *row;
}

// A member without a stored row has 0 points; the first gift creates the row.
std::uint32_t ProgressOf(const Player& player, const StdMember& member) {
  return player.db
      .First<std::uint32_t>("SELECT points FROM friendship WHERE role = ? AND member = ?", player.role, member.memberid)
      .value_or(0);
}

// The message also carries the gifts left today, so a caller that changes GivenToday must do so
// before this call.
void SetProgress(const Player& player, const StdMember& member, std::uint32_t points) {
  player.db.Run("INSERT INTO friendship VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET points = excluded.points",
                player.role, member.memberid, points);
  TSM_UPDATE_MEMBER_INFO message{.remainderPresent = GiftsLeft(player)};
  message.memberInfo.Make() = {.memberId = std::uint32_t(member.memberid), .progress = points};
  player.Send(std::move(message));
}

void SendClub(Player& player) {
  TSM_FETCH_REMAINDER_PRESENT club{.remainderPresent = GiftsLeft(player)};
  // Lists only members who have a stored row; the others are simply absent.
  for (const auto& [member, points] : player.db.Rows<std::uint32_t, std::uint32_t>(
           "SELECT member, points FROM friendship WHERE role = ?", player.role))
    club.memberInfo.push_back({.memberId = member, .progress = points});
  player.Send(std::move(club));
}

// The currency is text in the row; text that is no number gives 0.
std::uint32_t CurrencyOf(const StdMemberGifMoney& price) {
  return ReadNumber<std::uint32_t>(price.MoneyType).value_or(0);
}

// The price of the next draw, and the number of draws a day.
void SendGiftDraw(Player& player) {
  const auto used = std::uint32_t(DrawnGifts(player));
  // The total is found by counting rows from 1 up to the first gap, one row for each draw.
  TSM_LOTTERY_INFO message{.usedTimes = used};
  while (GetMetaData<StdMemberGifMoney>(int(message.totalTimes) + 1)) ++message.totalTimes;
  // After 2 draws the next price is in row 3. After the last draw there is no such row, and the
  // message keeps its default price.
  if (const auto* price = GetMetaData<StdMemberGifMoney>(int(used) + 1)) {
    message.moneyType = CurrencyOf(*price);
    message.lotteryMoney = std::uint32_t(price->Num);
  }
  player.Send(std::move(message));
}

// ---- requests

// Takes no more gifts than the friendship still needs.
void TakeGifts(Player& player, const TCM_PRESENT_GIFT& request) {
  player.Need(FunctionType::MemberClub);
  const StdMember& member = ClubMember(request.memberId);
  const auto full = std::uint32_t(member.KnowValue);
  // Grows with each entry of the list, so that later entries see what earlier ones have already
  // filled.
  std::uint32_t points = ProgressOf(player, member);
  if (points >= full) throw Refused(eRoom_NotForSale);  // the member is ready to join the crew
  Items gifts;
  std::int64_t count = 0;
  for (const TPRESENT_GIFT_ITEM& one : request.giftList) {
    // One bad entry refuses the whole request. Nothing has been paid at this point.
    if (!one.itemCount || !IsMemberGift(GetMetaData<StdItem>(one.itemId))) throw Refused(eRoom_NotForSale);
    if (one.itemCount > GiftsLeft(player)) throw Refused(eRoom_TooMuch);
    const std::uint32_t worth = FriendshipOf(LikingOf(member, one.itemId));
    // The last gift may carry the points past the goal. With a goal of 100 and 102 points, the
    // inner min makes the missing part 0, where a plain unsigned subtraction would wrap around.
    const std::uint32_t taken = std::min(one.itemCount, GiftsToFill(full - std::min(points, full), worth));
    if (!taken) continue;
    count += taken;
    // Each entry was tested only by itself above: two entries of 6 gifts both pass that test, but
    // their sum of 12 is over the 10 a day.
    if (count > GiftsLeft(player)) throw Refused(eRoom_TooMuch);
    gifts.push_back({one.itemId, taken});
    points += taken * worth;
  }
  if (gifts.empty()) throw Refused(eRoom_ItemNotEnough);
  player.Pay(gifts);
  // Has to rise before SetProgress, which sends the gifts left.
  GivenToday(player) += count;
  SetProgress(player, member, std::min(points, full));
  // Only a remainder of 0 goes on to the thanks; 1, 2 and 3 end here, with the gifts already
  // booked.
  if (player.lobby.Random() % kGiftsForThanks) return;
  const auto thanks = Drops::Draw(player.lobby, kThanks);
  player.Give(thanks, {.show = PROTO_ITEMPACK::emItemShowType_None});  // the member's message shows it
  TSM_MEMBER_RETURN_GIFTS message{.memberId = request.memberId};
  for (const ItemCount& one : *thanks)
    message.giftList.push_back({.itemId = std::uint32_t(one.id), .itemCount = std::uint32_t(one.count)});
  player.Answer(std::move(message));
}

// Adds the member to the crew. Their friendship restarts at 0, so that players can win them again.
void RecruitFromClub(Player& player, const TCM_TAKE_MEMBER& request) {
  player.Need(FunctionType::MemberClub);
  const StdMember& member = ClubMember(request.memberId);
  if (ProgressOf(player, member) < std::uint32_t(member.KnowValue)) throw Refused(eRoom_NotForSale);
  if (AnyReplaced(player.Give({member.itemid, 1}, {.show = PROTO_ITEMPACK::emItemShowType_None})))
    throw Refused(eCrew_Full);  // and undoes the replacement
  SetProgress(player, member, 0);
}

void DrawGift(Player& player) {
  player.Need(FunctionType::MemberClub);
  Counter drawn = DrawnGifts(player);
  // Rows are numbered by draw, so the first draw of a day costs row 1. A missing row means that
  // the day's draws are used up.
  const auto* price = GetMetaData<StdMemberGifMoney>(int(drawn) + 1);
  if (!price) throw Refused(eRoom_TooMuch);
  player.Pay({MoneyItem(CurrencyOf(*price)), price->Num});
  // Counted before SendGiftDraw, which then shows the price of the following draw.
  ++drawn;
  player.Give(Drops::Draw(player.lobby, kGiftDraw));
  SendGiftDraw(player);
}

}  // namespace

// The members' club: players befriend members with gifts, until they join the crew.
void ClubFeature(Lobby& lobby) {
  // The primary key is also what SetProgress relies on to update an existing row instead of adding
  // a second one.
  lobby.Tables("club", {"CREATE TABLE friendship (role INTEGER, member INTEGER, points INTEGER, PRIMARY KEY (role, "
                        "member)) WITHOUT ROWID"});
  for (const auto send : {&SendClub, &SendGiftDraw}) {
    lobby.OnEnter(send);
    lobby.OnNewDay(send);
  }
  lobby.On(TakeGifts);
  lobby.On(RecruitFromClub);
  lobby.On([](Player& player, const TCM_FETCH_REMAINDER_PRESENT&) { SendClub(player); });
  lobby.On([](Player& player, const TCM_LOTTERY_REQUEST&) { DrawGift(player); });
}
