/*
 * Sells boxes from prize pools during an event and draws a prize when a box is opened. BuyBoxes
 * takes the payment and raises the player's boxes and luck; OpenBox uses up a box, draws from the
 * pool, and tells the player and the others who have the screen open. ClaimLuck gives rewards once
 * the luck is high enough, and UnclaimedBoxes settles what is left when the event ends. Boxes,
 * luck, claims and finished rounds are tallies tied to the beginning of the run, so a new run has
 * its own.
 */
#include "base/Format.h"
#include "localserver/activities/Activities.h"
#include "localserver/economy/Draws.h"
#include "localserver/economy/Winnings.h"
#include "localserver/lobby/ServerData.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_LOTTERY.h"
#include "rules/lobby/Errors.h"
#include "tables/helpers.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <algorithm>
#include <set>

using namespace localserver;

namespace {

constexpr char kEvent[] = "boxes";

// Players who have the prize pools' screen open: they are told about other players' draws.
struct BoxWatchers {
  std::set<RoleId> roles;
};

// A prize pool is a row of StdGlobalShop, and a draw such as "boxes1" in draws.tsv.
std::string DrawOf(std::uint32_t pool) { return Format("boxes{0}", pool); }
// A show of 0 puts the pool in each run. Otherwise it must equal the run's param, where anything
// below 1 counts as 1: param 0 gives the pools with show 0 and 1, param 2 those with 0 and 2.
bool IsIn(const StdGlobalShop& pool, const Run& run) { return !pool.show || pool.show == std::max(run.param, 1); }
bool HasPrizes(Lobby& lobby, const StdGlobalShop& pool) {
  return lobby.Part<Draws>().PoolSize(DrawOf(std::uint32_t(pool.GetProtoID()))) > 0;
}
// Without prizes in that file a pool is closed: players could buy its boxes, but not open them.
std::vector<const StdGlobalShop*> PoolsOf(Lobby& lobby, const Run& run) {
  std::vector<const StdGlobalShop*> pools;
  for (const StdGlobalShop& row : GetMetaDataMap<StdGlobalShop>())
    if (IsIn(row, run) && HasPrizes(lobby, row)) pools.push_back(&row);
  return pools;
}
// Searches just the pools that are open in this run, so a request can't use a closed one. The
// result refers to the table's row, not to the temporary vector, so it stays valid after the
// search.
const StdGlobalShop& Need(const Player& player, const Run& run, std::uint32_t id) {
  for (const StdGlobalShop* pool : PoolsOf(player.lobby, run))
    if (pool->GetProtoID() == std::int64_t(id)) return *pool;
  throw Refused(eRoom_NotForSale);
}
// Buying, opening and claiming start here, so they share the same conditions.
Run NeedBoxRun(const Player& player) {
  player.Need(FunctionType::Lottery);
  return player.lobby.Part<Activities>().Need(player, kEvent);
}

Counter Boxes(const Player& player, const Run& run, std::uint32_t pool) {  // paid for and not opened yet
  return player.Tally(Format("boxes.have.{0}", pool), run.begin);
}
// Grows with purchases, not with opening, and claiming doesn't spend it: rewards just compare it
// with their threshold.
Counter Luck(const Player& player, const Run& run, std::uint32_t pool) {
  return player.Tally(Format("boxes.luck.{0}", pool), run.begin);
}

// Each main prize ends a round: the pool is full again. Some pools have a limited number of them.
Counter RoundsOver(Lobby& lobby, const Run& run, std::uint32_t pool) {
  // A tally of the lobby, not of a player, because all players share the pools.
  return lobby.Tally(Format("boxes.round.{0}", pool), run.begin);
}
// 0: no limit. kSoldOut: a mistyped line, until it is corrected, or players could win any number.
constexpr std::int64_t kSoldOut = -1;
std::int64_t RoundsOf(const Lobby& lobby, std::uint32_t pool) {
  std::int64_t rounds = 0;
  // A faulty line whose pool reads as 0 could be meant for any pool, so it closes them all. If a
  // pool has several good lines, the last one counts.
  for (const DataRow& row : ServerRows(lobby, "box_rounds.tsv", Faulty::Kept))
    if (const std::int64_t of = row.Number("pool"); of == std::int64_t(pool) || (row.faulty && !of)) {
      if (row.faulty) return kSoldOut;
      rounds = row.Number("rounds");
    }
  return rounds;
}

// ---- rewards for luck

struct LuckReward {
  std::uint32_t number;
  std::int64_t luck;
  Items items;
  Counter Claimed(const Player& player, const Run& run, std::uint32_t pool) const {
    return player.Tally(Format("boxes.claimed.{0}.{1}", pool, number), run.begin);
  }
  bool CanClaim(const Player& player, const Run& run, std::uint32_t pool) const {
    return Luck(player, run, pool) >= luck && !Claimed(player, run, pool);
  }
};
std::vector<LuckReward> LuckRewardsOf(const Lobby& lobby, std::uint32_t pool) {
  std::vector<LuckReward> rewards;
  std::uint32_t number = 0;  // counts all of the pool's lines: what players have claimed is stored with it
  for (const DataRow& row : ServerRows(lobby, "box_luck.tsv", Faulty::Kept)) {
    if (row.Number("pool") != std::int64_t(pool)) continue;
    // The number rises for a faulty line too: if the second of three is faulty, the others keep 1
    // and 3. Otherwise the third would become 2, and its stored claims would no longer be found.
    LuckReward reward{++number, row.Number("luck"), row.ItemList("items")};
    if (!row.faulty) rewards.push_back(std::move(reward));
  }
  return rewards;
}

// ---- messages

PROTO_LOTTERY::TLotteryItem RecordOf(const Player& player, const Run& run, std::uint32_t pool) {
  Draws& draws = player.lobby.Part<Draws>();
  // The record counts the prizes drawn: a pool of 100 with 97 left is sent as 3 of 100. kSoldOut
  // is raised to 0 for max_round, since -1 would become a huge unsigned number.
  const std::int64_t size = draws.PoolSize(DrawOf(pool));
  return {.lottery_id = pool,
          .count = std::uint32_t(size - draws.LeftInPool(player, DrawOf(pool), run.begin)),
          .max_count = std::uint32_t(size),
          .round = std::uint32_t(RoundsOver(player.lobby, run, pool)),
          .max_round = std::uint32_t(std::max<std::int64_t>(0, RoundsOf(player.lobby, pool))),
          .begin_time = std::uint32_t(run.begin),
          .end_time = std::uint32_t(run.end)};
}
// With the values that differ between players.
PROTO_LOTTERY::TLotteryItem OwnRecordOf(const Player& player, const Run& run, std::uint32_t pool) {
  PROTO_LOTTERY::TLotteryItem item = RecordOf(player, run, pool);
  item.box_count = {std::uint32_t(Boxes(player, run, pool))};
  item.progress = {std::uint32_t(Luck(player, run, pool))};
  for (const LuckReward& one : LuckRewardsOf(player.lobby, pool))
    if (one.Claimed(player, run, pool)) item.reward_list.push_back(std::uint32_t(one.luck));
  return item;
}

std::vector<PROTO_LOTTERY::TLotteryLog> BoxLogOf(const std::vector<Winnings::Win>& wins, std::uint32_t pool) {
  std::vector<PROTO_LOTTERY::TLotteryLog> log;
  // The mark is the number that OpenBox gave the draw within its round.
  for (const Winnings::Win& win : wins)
    log.push_back({.role_id = std::to_string(win.role),
                   .item_id = win.item,
                   .item_count = std::uint32_t(win.count),
                   .lottery_id = pool,
                   .drop_idx = std::uint32_t(win.mark)});
  return log;
}

// Without pools when the event has just ended.
void SendPools(Player& player) {
  player.Need(FunctionType::Lottery);
  // Now is used instead of Need, so that a screen opened just after the end gets an empty list and
  // not a refusal.
  const auto now = player.lobby.Part<Activities>().Now(player, kEvent);
  if (!now || !now->IsOn()) return player.Send(PROTO_LOTTERY::TSM_LOTTERY_RESULT());
  const Run& run = *now;
  PROTO_LOTTERY::TSM_LOTTERY_RESULT all;
  for (const StdGlobalShop* row : PoolsOf(player.lobby, run)) {
    const auto pool = std::uint32_t(row->GetProtoID());
    all.item_list.push_back(OwnRecordOf(player, run, pool));
    for (const PROTO_LOTTERY::TLotteryLog& log :
         BoxLogOf(player.lobby.Part<Winnings>().Latest(DrawOf(pool), run.begin), pool))
      all.log_list.push_back(log);
    for (const LuckReward& one : LuckRewardsOf(player.lobby, pool)) {
      PROTO_LOTTERY::TProgress progress{.activie = std::uint32_t(one.luck), .idx = one.number, .lottery_id = pool};
      progress.item_list = ListOf<PROTO_LOTTERY::TProgressItem>(one.items);
      all.progress_list.push_back(std::move(progress));
    }
  }
  // From here on OpenBox sends this player the draws of others, until the screen closes or the
  // player leaves.
  player.lobby.Part<BoxWatchers>().roles.insert(player.role);
  player.Send(std::move(all));
}

// A red dot in the hall shows that a box can be opened, or a reward for luck claimed. Ends the answer to each request
// of the player's own.
void SendWaitingBoxes(const Player& player) {
  const auto run = player.lobby.Part<Activities>().Now(player, kEvent);
  const bool waits =
      run && run->IsOn() && std::ranges::any_of(PoolsOf(player.lobby, *run), [&](const StdGlobalShop* row) {
        const auto pool = std::uint32_t(row->GetProtoID());
        return Boxes(player, *run, pool) > 0 ||
               std::ranges::any_of(LuckRewardsOf(player.lobby, pool),
                                   [&](const LuckReward& one) { return one.CanClaim(player, *run, pool); });
      });
  player.Send(PROTO_LOTTERY::TSM_LOTTERY_STATUS{.status = waits});
}

void SendOpenStatus(const Player& player) {
  const auto run = player.lobby.Part<Activities>().Now(player, kEvent);
  player.Send(PROTO_LOTTERY::TSM_LOTTERY_OPEN_STATUS{.status = run && run->IsOn()});
}

// ---- requests

void BuyBoxes(Player& player, const PROTO_LOTTERY::TCM_BUY_REQUEST& request) {
  const Run run = NeedBoxRun(player);
  const StdGlobalShop& row = Need(player, run, request.lottery_id);
  struct Offer {
    std::int32_t mode, money, price, boxes, luck;
  };
  const Offer offers[] = {
      {row.lottery_mode1, row.lottery_money_type1, row.lottery_money_count1, row.lottery_times1, row.active1},
      {row.lottery_mode2, row.lottery_money_type2, row.lottery_money_count2, row.lottery_times2, row.active2},
      {row.lottery_mode3, row.lottery_money_type3, row.lottery_money_count3, row.lottery_times3, row.active3}};
  const auto* offer = std::ranges::find(offers, std::int32_t(request.lottery_mode), &Offer::mode);
  // An offer without boxes or without a price isn't for sale; otherwise an empty column could be
  // bought for nothing.
  if (offer == std::end(offers) || offer->boxes < 1 || offer->price < 1) throw Refused(eRoom_NotForSale);
  const std::int64_t rounds = RoundsOf(player.lobby, request.lottery_id);
  // 0 means no limit and skips the check. With kSoldOut the comparison is RoundsOver >= -1, which
  // holds even before the first round ends, so nothing can be bought.
  if (rounds && RoundsOver(player.lobby, run, request.lottery_id) >= rounds) throw Refused(eRoom_NotForSale);
  Counter boxes = Boxes(player, run, request.lottery_id);
  // The limit is for boxes held unopened, not for purchases in total: with a limit of 50 and 45
  // held, 5 more pass and 10 more don't. Opening boxes makes room again.
  if (boxes + offer->boxes > row.limit_buy_count) throw Refused(eRoom_TooMuch);
  // Payment comes after the checks and before the boxes and the luck are added, so a player who
  // can't pay gets neither.
  player.Pay({MoneyItem(std::uint32_t(offer->money)), offer->price});
  boxes += offer->boxes;
  Luck(player, run, request.lottery_id) += offer->luck;
  player.Send(PROTO_LOTTERY::TSM_LOTTERY_ITEM_UPDATE{.item = OwnRecordOf(player, run, request.lottery_id),
                                                     .mode = {request.lottery_mode}});
  SendWaitingBoxes(player);
}

void OpenBox(Player& player, const PROTO_LOTTERY::TCM_OPEN_REQUEST& request) {
  const Run run = NeedBoxRun(player);
  const auto pool = std::uint32_t(Need(player, run, request.lottery_id).GetProtoID());
  Counter boxes = Boxes(player, run, pool);
  if (boxes < 1) throw Refused(eRoom_ItemNotEnough);
  --boxes;
  // Must be read before Take: the main prize fills the pool again, and the count would start over.
  // With 3 prizes drawn so far, this draw is number 4.
  const std::int64_t number = RecordOf(player, run, pool).count + 1;
  const Won won = player.lobby.Part<Draws>().Take(player, DrawOf(pool), 1, run.begin).front();
  if (won.best) ++RoundsOver(player.lobby, run, pool);
  const GotItems got = player.Give(won.item, {.show = PROTO_ITEMPACK::emItemShowType_Style1});
  const auto log =
      BoxLogOf(player.lobby.Part<Winnings>().Note(player, DrawOf(pool), got, {.run = run.begin, .mark = number}), pool);

  PROTO_LOTTERY::TSM_LOTTERY_ITEM_UPDATE update{.item = OwnRecordOf(player, run, pool)};
  // Starts without personal values, so that the boxes and luck of the player who drew aren't sent
  // to others.
  PROTO_LOTTERY::TSM_LOTTERY_ITEM_UPDATE forOthers{.item = RecordOf(player, run, pool)};
  if (won.best)
    for (PROTO_LOTTERY::TSM_LOTTERY_ITEM_UPDATE* one : {&update, &forOthers}) {
      // Only a main prize puts the winner and the item into the update; other prizes appear just
      // in the log.
      one->role_id = player.Uid();
      one->vehicle_id = std::uint32_t(won.item.id);
    }
  player.Send(std::move(update));
  player.Send(PROTO_LOTTERY::TSM_LOTTERY_LOG_ADD{.log_list = log});
  player.Send(PROTO_CMD_TYPE::CMD_TYPE_LOTTERY, PROTO_LOTTERY::SM_OPEN_RESULT);
  SendWaitingBoxes(player);
  for (const RoleId role : player.lobby.Part<BoxWatchers>().roles)
    if (role != player.role) {
      const Player other = player.lobby.Of(role);
      // The message is reused with box_count replaced for each receiver. Send therefore gets a
      // copy: moving the message would leave nothing certain in it for the next receiver.
      forOthers.item.Make().box_count = {std::uint32_t(Boxes(other, run, pool))};
      other.Send(PROTO_LOTTERY::TSM_LOTTERY_ITEM_UPDATE(forOthers));
      other.Send(PROTO_LOTTERY::TSM_LOTTERY_LOG_ADD{.log_list = log});
    }
}

void ClaimLuck(Player& player, const PROTO_LOTTERY::TCM_PROGRESS_REWARD& request) {
  const Run run = NeedBoxRun(player);
  const auto pool = std::uint32_t(Need(player, run, request.lottery_id).GetProtoID());
  const auto rewards = LuckRewardsOf(player.lobby, pool);
  // Finds the first reward with this luck, so the lines of one pool need different luck values.
  const auto reward = std::ranges::find(rewards, std::int64_t(request.activie), &LuckReward::luck);
  if (reward == rewards.end() || !reward->CanClaim(player, run, pool)) throw Refused(eSign_NotNow);
  // Set before the record is built, so that its reward_list contains this reward.
  reward->Claimed(player, run, pool) = 1;
  player.Give(reward->items);
  player.Send(PROTO_LOTTERY::TSM_LOTTERY_ITEM_UPDATE{.item = OwnRecordOf(player, run, pool)});
  SendWaitingBoxes(player);
}

// When the event ends: opens the player's boxes, and claims the rewards for luck. Boxes of a pool that has lost its
// prizes since are paid back.
Items UnclaimedBoxes(const Player& player, const Run& run) {
  Items items;
  // Goes through the table instead of PoolsOf, which leaves out pools without prizes: their boxes
  // are the ones to be paid back.
  for (const StdGlobalShop& row : GetMetaDataMap<StdGlobalShop>()) {
    if (!IsIn(row, run)) continue;
    const auto pool = std::uint32_t(row.GetProtoID());
    for (const LuckReward& one : LuckRewardsOf(player.lobby, pool))
      if (one.CanClaim(player, run, pool)) {
        one.Claimed(player, run, pool) = 1;
        std::ranges::copy(one.items, std::back_inserter(items));
      }
    Counter boxes = Boxes(player, run, pool);
    if (boxes < 1) continue;
    if (HasPrizes(player.lobby, row)) {
      const auto won = player.lobby.Part<Draws>().Take(player, DrawOf(pool), int(boxes), run.begin);
      std::ranges::copy(ItemsOf(won), std::back_inserter(items));
    } else {
      // The refund goes by the first offer's price, whichever offer was bought. It multiplies
      // before dividing to lose less: at 95 for 10 boxes, 7 boxes give 665 / 10 = 66, while 9 * 7
      // would be 63. The lower bound of 1 avoids a division by 0.
      items.push_back({MoneyItem(std::uint32_t(row.lottery_money_type1)),
                       row.lottery_money_count1 * boxes / std::max(1, int(row.lottery_times1))});
    }
    // Cleared last, because the draw and the refund both need the number. After that, a second
    // call finds no boxes to settle.
    boxes = 0;
  }
  return items;
}

}  // namespace

// Boxes from prize pools that all players share: drawing the main prize ends a pool, and a full one follows.
void SupplyBoxFeature(Lobby& lobby) {
  Activities& events = lobby.Part<Activities>();
  events.On(kEvent, {.unclaimed = UnclaimedBoxes});
  events.OnSend(SendOpenStatus);  // players on the main screen ask only when it opens
  events.OnSend(SendWaitingBoxes);
  using PROTO_CMD_TYPE::CMD_TYPE_LOTTERY;
  lobby.On(CMD_TYPE_LOTTERY, PROTO_LOTTERY::CM_LOTTERY_REQUEST, SendPools);
  lobby.On(CMD_TYPE_LOTTERY, PROTO_LOTTERY::CM_LOTTERY_CLOSE,
           [](Player& player) { player.lobby.Part<BoxWatchers>().roles.erase(player.role); });
  // Leaving doesn't depend on a close request, so the role is removed here too; otherwise OpenBox
  // would go on sending to it.
  lobby.OnLeave([](Player& player) { player.lobby.Part<BoxWatchers>().roles.erase(player.role); });
  lobby.On(CMD_TYPE_LOTTERY, PROTO_LOTTERY::CM_LOTTERY_OPEN_STATUS, [](Player& player) { SendOpenStatus(player); });
  lobby.On(BuyBoxes);
  lobby.On(OpenBox);
  lobby.On(ClaimLuck);
}
