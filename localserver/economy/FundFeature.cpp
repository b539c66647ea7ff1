// Funds: players buy one for play money, in-game money or items, and get rewards for its tasks (StdGrowthFund,
// StdFundtask). Some can be bought again once all is claimed.
#include "localserver/activities/TaskCounts.h"
#include "localserver/economy/Charges.h"
#include "localserver/economy/Funds.h"
#include "localserver/economy/Offers.h"
#include "localserver/economy/Vip.h"
#include "localserver/lobby/NeedRow.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_FUND.h"
#include "rules/economy/Funds.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <algorithm>
#include <iterator>

using namespace localserver;
using namespace PROTO_FUND;

namespace {

constexpr char kOffered[] = "fund.rank";  // tag of the fund that is offered to players without one

// Players have the tasks of the funds that they have bought, and the tasks that reward all players.
std::vector<TaskBook::Task> FundTasksOf(const Player& player) {
  // Read once, ahead of the loop, so that the tasks don't need a query each.
  const auto own = player.db.Rows<std::int32_t>("SELECT fund FROM fund WHERE role = ?", player.role);
  std::vector<TaskBook::Task> tasks;
  for (const StdFundtask& row : GetMetaDataMap<StdFundtask>())
    if (Funds::IsForEverybody(row) || std::ranges::count(own, row.fund))
      tasks.push_back({.id = std::uint32_t(row.id), .conditions = {row.task}});
  return tasks;
}
// The reward is looked up without a check for null, so the book must only be asked about ids that
// have a row in StdFundtask.
constexpr TaskBook kFundTasks{"fund", FundTasksOf, [](const Player&, std::uint32_t id) {
                                return Funds::RewardOf(*GetMetaData<StdFundtask>(id));
                              }};

// Only the tasks that the player has: for a fund that isn't bought, these are just its tasks for
// everybody.
std::vector<TaskBook::Task> FundTasksOf(const Player& player, std::uint32_t fund) {
  std::vector<TaskBook::Task> tasks = FundTasksOf(player);
  std::erase_if(tasks, [fund](const TaskBook::Task& task) {
    return std::uint32_t(GetMetaData<StdFundtask>(task.id)->fund) != fund;
  });
  return tasks;
}

std::int64_t PurchasesOf(const Player& player, const StdGrowthFund& fund) {
  // The table has a row from the first purchase on, so no row means 0 purchases.
  return player.db.First<std::int64_t>("SELECT count FROM fund WHERE fund = ? AND role = ?", fund.ID, player.role)
      .value_or(0);
}

// A bought fund is active until its tasks are all claimed. With a Buythenumber of 3, it is then at
// Finish after the first and second purchase, which CheckOpen accepts for another, and at TimeEnd
// after the third. With 1 it stays at Finish and can't be bought again.
EFundState StateOf(const Player& player, const StdGrowthFund& fund) {
  if (const std::int64_t bought = PurchasesOf(player, fund)) {
    // A bought fund without tasks counts as done at once, since all_of is true for an empty list.
    const bool done = std::ranges::all_of(FundTasksOf(player, std::uint32_t(fund.ID)), [&](const TaskBook::Task& task) {
      return kFundTasks.IsClaimed(player, task);
    });
    if (!done) return EFundState_Activate;
    // Games offer a finished fund with more than one purchase again.
    return fund.Buythenumber > 1 && bought >= fund.Buythenumber ? EFundState_TimeEnd : EFundState_Finish;
  }
  // Asked only for funds without a purchase: a change of rank or VIP level doesn't close a fund
  // that is already bought.
  const bool open = player.MayUse(FunctionType::Fund) && Funds::IsOpen(fund, player.Level(), VipLevel(player));
  return open ? EFundState_Open : EFundState_Close;
}

std::uint32_t BuyersOf(const Player& player, std::int32_t fund) {
  // There is one row per fund and player, so this counts buyers: someone who bought a fund three
  // times counts once.
  return player.db.First<std::uint32_t>("SELECT COUNT(*) FROM fund WHERE fund = ?", fund).value_or(0);
}

// ---- messages

TFundInfo InfoOf(const Player& player, const StdGrowthFund& fund) {
  const EFundState state = StateOf(player, fund);
  // `buyNum` only tells whether the fund was bought, not how often. The comparison relies on the
  // order of the enum, with the states of bought funds from EFundState_Activate upwards.
  return {.fundID = std::uint32_t(fund.ID),
          .fundState = std::uint32_t(state),
          .buyNum = state >= EFundState_Activate,
          .canBuy = state == EFundState_Open,
          .TotalNum = BuyersOf(player, fund.ID)};
}
TTask InfoOf(const Player& player, const TaskBook::Task& task) {
  TTask message{.fundID = std::uint32_t(GetMetaData<StdFundtask>(task.id)->fund)};
  kFundTasks.Fill(player, task, message);
  return message;
}

void SendTasks(const Player& player) {
  TSM_TASK_LIST message;
  for (const TaskBook::Task& task : FundTasksOf(player)) message.tasklist.push_back(InfoOf(player, task));
  player.Send(std::move(message));
}
void SendFundsAndTasks(Player& player) {
  SendFunds(player);
  SendTasks(player);
}
void SendTask(const Player& player, const TaskBook::Task& task) {
  player.Send(TSM_TASK_UPDATE{.task = InfoOf(player, task)});
}

// ---- requests

void CheckOpen(const Player& player, const StdGrowthFund& fund) {
  player.Need(FunctionType::Fund);
  const EFundState state = StateOf(player, fund);
  // A finished fund can be bought again while purchases are left; with unclaimed tasks it is still
  // active and refused.
  const bool again = state == EFundState_Finish && PurchasesOf(player, fund) < fund.Buythenumber;
  if (state != EFundState_Open && !again) throw Refused(eRoom_NotForSale);
}

// The common end of both ways to buy, BuyFund and an order for play money. It expects that
// CheckOpen has passed, as it tests nothing itself.
void Begin(const Player& player, const StdGrowthFund& fund) {
  // A first purchase inserts a row whose count is 1 by default. A later one runs into the primary
  // key and raises the count instead.
  player.db.Run(
      "INSERT INTO fund (fund, role, time) VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET time = excluded.time, "
      "count = count + 1",
      fund.ID, player.role, Clock::UnixTime());
  // Reads the count just written, so it is above 1 only for a repeated purchase. Tasks for
  // everybody don't belong to a purchase and keep their progress and claims.
  if (PurchasesOf(player, fund) > 1)
    for (const TaskBook::Task& task : FundTasksOf(player, std::uint32_t(fund.ID)))
      if (!Funds::IsForEverybody(*GetMetaData<StdFundtask>(task.id))) kFundTasks.Restart(player, task);
  // Must follow the restart: with the old claims still in place, StateOf would report the fund as
  // finished instead of active.
  player.Send(TSM_FUND_UPDATE{.FundList = InfoOf(player, fund)});
  for (const TaskBook::Task& task : FundTasksOf(player, std::uint32_t(fund.ID))) SendTask(player, task);
}

void BuyFund(Player& player, const TCM_FUND_BUY& request) {
  const StdGrowthFund& fund = NeedRow<StdGrowthFund>(request.fundID);
  const Items price = Funds::PriceOf(fund);
  if (price.empty()) throw Refused(eRoom_NotForSale);  // only sold for play money
  // Checked before the payment, so a refused purchase costs nothing.
  CheckOpen(player, fund);
  player.Pay(price);
  Begin(player, fund);
}

void SendClaimed(const Player& player, const StdGrowthFund& fund, const std::vector<TaskBook::Task>& tasks) {
  for (const TaskBook::Task& task : tasks) SendTask(player, task);
  // The fund's own state changes only with the last claim, so earlier claims send just their
  // tasks. The comparison covers both EFundState_Finish and EFundState_TimeEnd.
  if (StateOf(player, fund) >= EFundState_Finish) player.Send(TSM_FUND_UPDATE{.FundList = InfoOf(player, fund)});
}

void ClaimFundTask(Player& player, const TCM_TASK_REWARD& request) {
  player.Need(FunctionType::Fund);
  const auto task = kFundTasks.Find(player, request.fundTaskID);
  // The request names the fund and the task separately. They must belong together, as the code
  // below uses the fund of the request for the task's rewards.
  if (!task || std::uint32_t(GetMetaData<StdFundtask>(task->id)->fund) != request.fundID) throw Refused(eSign_NotNow);
  const StdGrowthFund& fund = NeedRow<StdGrowthFund>(request.fundID);
  const Items rewards = kFundTasks.Claim(player, task->id);
  // Money flies from the simple list of goals, unless the fund leaves the screen with its last one.
  const bool fromList = fund.TheTemplate != Funds::kDouble && StateOf(player, fund) == EFundState_Activate;
  player.Give(rewards, fromList ? FromList(rewards) : Source());
  SendClaimed(player, fund, {*task});
}

void ClaimAllOfFund(Player& player, const TCM_REWARD_ONE_KEY& request) {
  player.Need(FunctionType::Fund);
  std::vector<TaskBook::Task> tasks = FundTasksOf(player, request.fundID);
  // Keeps only tasks with a reward waiting; claimed and unfinished ones drop out. If nothing is
  // left, the request is refused rather than answered with an empty gift.
  std::erase_if(tasks, [&](const TaskBook::Task& task) { return kFundTasks.StatusOf(player, task) != kTaskWaits; });
  if (tasks.empty()) throw Refused(eSign_NotNow);
  Items all;
  for (const TaskBook::Task& task : tasks)
    std::ranges::copy(kFundTasks.Claim(player, task.id), std::back_inserter(all));
  player.Give(Summed(all));
  SendClaimed(player, NeedRow<StdGrowthFund>(request.fundID), tasks);
}

// The fund that is sold under this tag.
const StdGrowthFund& FundOf(const Sale& sale) {
  // The type of purchase must fit as well as the tag, so a fund for in-game money or items is
  // never sold through an order.
  for (const StdGrowthFund& fund : GetMetaDataMap<StdGrowthFund>())
    if (fund.Purchasetype == EFundBuyType_Charge && fund.Rechargemark == std::string(sale.item.activity_tag))
      return fund;
  throw Refused(eRoom_NotForSale);
}

}  // namespace

void localserver::SendFunds(const Player& player) {
  TSM_FUND_LIST message;
  for (const StdGrowthFund& fund : GetMetaDataMap<StdGrowthFund>()) message.FundList.push_back(InfoOf(player, fund));
  player.Send(std::move(message));
}

void FundFeature(Lobby& lobby) {
  // The default of 1 serves twice: rows that were there before the column was added count as one
  // purchase, and Begin relies on it for new rows.
  lobby.Tables("funds", {"CREATE TABLE fund (fund INTEGER, role INTEGER, time INTEGER, PRIMARY KEY (fund, role))",
                         "CREATE INDEX fund_of_role ON fund (role)",
                         "ALTER TABLE fund ADD COLUMN count INTEGER NOT NULL DEFAULT 1"});
  lobby.Part<Charges>().AddSeller({.tag = "fund.*",
                                   .check =
                                       [](const Player& player, const Sale& sale) {
                                         const StdGrowthFund& fund = FundOf(sale);
                                         CheckOpen(player, fund);
                                         Offered offered;
                                         // Shows the rewards of all the fund's tasks as the
                                         // content of the purchase. Buying only unlocks the tasks,
                                         // and each reward still has to be claimed.
                                         for (const StdFundtask& task : GetMetaDataMap<StdFundtask>())
                                           if (task.fund == fund.ID)
                                             std::ranges::copy(Funds::RewardOf(task),
                                                               std::back_inserter(offered.items));
                                         return offered;
                                       },
                                   .give = [](Player& player, const Sale& sale) { Begin(player, FundOf(sale)); }});
  lobby.Part<Offers>().Add(
      {.order = 64, .function = FunctionType::Fund, .tag = kOffered, .due = [](const Player& player) {
         // Due until the player has bought a fund of any kind, not just the one with this tag.
         return !player.db.First<bool>("SELECT 1 FROM fund WHERE role = ?", player.role);
       }});
  lobby.OnEnter(SendFundsAndTasks);
  lobby.Part<VipRises>().listeners.push_back(SendFunds);  // buying one fund may unlock another
  lobby.Part<TaskCounts>().Follow(kFundTasks, [](Player& player, const std::vector<std::uint32_t>& tasks, auto*) {
    for (const std::uint32_t id : tasks) SendTask(player, *kFundTasks.Find(player, id));
  });
  lobby.On(BuyFund);
  lobby.On(ClaimFundTask);
  lobby.On(ClaimAllOfFund);
  lobby.On(PROTO_CMD_TYPE::CMD_TYPE_FUND, CM_FUND_LIST, SendFunds);
  lobby.On([](Player& player, const TCM_TASK_LIST& request) {
    // The fund of the request only has to exist; the answer has the player's tasks of all funds.
    NeedRow<StdGrowthFund>(request.fundID);
    SendTasks(player);
  });
  lobby.On([](Player& player, const TCM_FUND_BUYNUM& request) {
    const std::uint32_t buyers = BuyersOf(player, NeedRow<StdGrowthFund>(request.fundID).ID);
    // Both numbers are the true count of buyers.
    player.Send(TSM_TFUND_BUYNUM{.fundID = request.fundID, .buyNumReal = buyers, .buyNumFalse = buyers});
  });
}
