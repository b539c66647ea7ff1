// Three challenges a day, which the player can exchange for others.
#include "localserver/activities/TaskCounts.h"
#include "protocol/PROTO_TASKCHALLENGE.h"
#include "rules/activities/ChallengePrice.h"
#include "rules/lobby/Errors.h"
#include "tables/helpers.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_TASKCHALLENGE;

namespace {

constexpr std::uint32_t kSlots = 3, kFree = 2, kPaid = 5;  // kFree, kPaid: exchanges a day

// The challenge that a slot got in today's last exchange; 0: it wasn't exchanged.
Counter ExchangedIn(const Player& player, std::uint32_t slot) {
  // This counter holds an id instead of a count. As it belongs to the day, an exchange lapses with
  // it.
  return player.Tally("challenge slot " + std::to_string(slot), Period::Day);
}

std::vector<std::uint32_t> AllChallenges() {
  std::vector<std::uint32_t> all;
  // Rows without an existing condition are left out, so AsksForMissions can follow completeID1
  // without a check.
  for (const StdTaskChallenge& row : GetMetaDataMap<StdTaskChallenge>())
    if (GetMetaData<StdTaskComplete>(row.completeID1)) all.push_back(std::uint32_t(row.protoID));
  // ChallengesOfToday needs this order twice: for its binary search and for picking by place.
  std::ranges::sort(all);
  return all;
}

TaskBook::Task TaskOf(std::uint32_t id) {
  return {.id = id, .conditions = {GetMetaData<StdTaskChallenge>(id)->completeID1}, .period = Period::Day};
}

// Ordered by slot. All players have the same challenges, new ones each day, until they exchange some.
std::vector<TaskBook::Task> ChallengesOfToday(const Player& player) {
  const std::vector<std::uint32_t> all = AllChallenges();
  std::vector<TaskBook::Task> today;
  for (std::uint32_t slot = 1; slot <= kSlots && slot <= all.size(); ++slot) {
    const auto exchanged = std::uint32_t(ExchangedIn(player, slot));
    // Each day moves on by three places. With 10 challenges, day 4 starts at place 12, so the
    // slots get indexes 2, 3 and 4. Neighbouring places can't meet after the modulo, because the
    // loop makes no more slots than there are challenges.
    const std::size_t place = std::size_t(player.lobby.Day()) * kSlots + slot - 1;
    const bool exists = std::ranges::binary_search(all, exchanged);  // its row may have been removed since
    today.push_back(TaskOf(exists ? exchanged : all[place % all.size()]));
  }
  return today;
}
// Declared ahead because kChallenges needs it and its body needs kChallenges.
Items UnclaimedChallenges(const Player& player);
constexpr TaskBook kChallenges{"challenge", ChallengesOfToday,
                               [](const Player&, std::uint32_t id) {
                                 return ReadPairs(*GetMetaData<StdTaskChallenge>(id), "unLvReward{}", "unLvRewardNum{}",
                                                  PairRule::StopAtEmptyId);
                               },
                               UnclaimedChallenges, "ID_SourceName_71"};

// Battles also count for players whose rank hasn't opened the challenges yet. They have never seen them.
Items UnclaimedChallenges(const Player& player) {
  return player.MayUse(FunctionType::TaskChallenge) ? kChallenges.Settle(player, ChallengesOfToday(player)) : Items();
}

struct Counts {
  std::uint32_t paid = 0, free = 0, left = 0;  // exchanges
};
// After 4 exchanges, 2 were paid, no free one remains and 3 are left in all. The min calls keep
// the unsigned differences from wrapping below 0.
Counts CountsOf(const Player& player) {
  const auto used = std::uint32_t(player.Tally("challenge exchanges", Period::Day));
  return {used - std::min(used, kFree), kFree - std::min(used, kFree), kFree + kPaid - std::min(used, kFree + kPaid)};
}

void Send(const Player& player) {
  const Counts counts = CountsOf(player);
  TSM_TASKCHALLENGE_LIST list{.task = kChallenges.Records<PROTO_TASKCHALLENGE::stTask>(player),
                              .refresh_count = counts.paid,
                              .free_count = counts.free,
                              .total_count = counts.left};
  // The client's requests name a slot by this number, which counts from 1.
  for (std::size_t i = 0; i < list.task.size(); ++i) list.task[i].idx = std::uint32_t(i + 1);
  player.Send(std::move(list));
}

// The slot must have passed Need, since it is used as an index here without a check.
void SendSlot(const Player& player, std::uint32_t slot) {
  TSM_TASKCHALLENGE_UPDATE update;
  PROTO_TASKCHALLENGE::stTask& task = update.task.Make();
  kChallenges.Fill(player, ChallengesOfToday(player)[slot - 1], task);
  task.idx = slot;
  player.Send(std::move(update));
}

TaskBook::Task Need(const Player& player, std::uint32_t slot) {
  player.Need(FunctionType::TaskChallenge);
  // May be shorter than kSlots when the table has few usable rows, so the slot is checked against
  // the list and not against the constant.
  const std::vector<TaskBook::Task> today = ChallengesOfToday(player);
  if (slot < 1 || slot > today.size()) throw Refused(eSign_NotNow);
  return today[slot - 1];
}

bool AsksForMissions(std::uint32_t id) {
  return GetMetaData<StdTaskComplete>(GetMetaData<StdTaskChallenge>(id)->completeID1)->completeCondition ==
         PROTO_TASKCOND::ETaskCondType_CompletePVE;
}
// On some days, all missions need a higher rank than challenges do.
bool MayFightMissions(const Player& player) { return player.MayUse(FunctionType::PVEDefendAthera); }

// What a slot can get instead of its challenge.
std::vector<std::uint32_t> OtherChallenges(const Player& player) {
  std::vector<std::uint32_t> others;
  // Leaves out what the slots hold now, what was claimed today, so that an exchange can't bring
  // the same reward back, and missions that the player may not fight.
  for (const std::uint32_t id : AllChallenges())
    if (!kChallenges.Find(player, id) && kChallenges.StatusOf(player, TaskOf(id)) != kTaskClaimed &&
        (MayFightMissions(player) || !AsksForMissions(id)))
      others.push_back(id);
  return others;
}

// For the whole day, since a promotion mustn't take a challenge away that the player has begun.
void ReplaceMissions(const Player& player) {
  // Entering again on the same day changes nothing more: a replaced slot no longer asks for a
  // mission. These replacements don't use up any of the player's exchanges.
  if (MayFightMissions(player)) return;
  std::uint32_t slot = 0;
  for (const TaskBook::Task& task : ChallengesOfToday(player)) {
    ++slot;
    if (!AsksForMissions(task.id)) continue;
    // Asked anew for each slot, because the replacement of an earlier slot is now one of today's
    // challenges and mustn't be drawn twice. If nothing else is left, the slot keeps its mission.
    const std::vector<std::uint32_t> others = OtherChallenges(player);
    if (!others.empty()) ExchangedIn(player, slot) = others[player.lobby.Random() % others.size()];
  }
}

void Exchange(const Player& player, std::uint32_t slot) {
  const TaskBook::Task old = Need(player, slot);
  const Counts counts = CountsOf(player);
  // Only a challenge that is still running can go; one that waits for its reward or was claimed
  // stays in its slot.
  if (kChallenges.StatusOf(player, old) != kTaskRuns || !counts.left) throw Refused(eRoom_NotForSale);
  if (!counts.free) {
    // The price depends on which paid exchange this is: after 2 paid ones, the third is looked up.
    // Without a price for it, the exchange is refused.
    const auto* price = PriceOfExchange(counts.paid + 1);
    if (!price) throw Refused(eRoom_NotForSale);
    player.Pay({MoneyItem(std::uint32_t(price->currencyType)), price->currencyCount});
  }
  const std::vector<std::uint32_t> others = OtherChallenges(player);
  if (others.empty()) throw Refused(eRoom_NotForSale);
  const std::uint32_t next = others[player.lobby.Random() % others.size()];
  kChallenges.Restart(player, TaskOf(next));  // the player may have had it earlier today
  // Must be set before SendSlot, which reads the slot's challenge again through ChallengesOfToday.
  ExchangedIn(player, slot) = next;
  ++player.Tally("challenge exchanges", Period::Day);
  // Counted again after the tally went up, as `counts` still has the numbers from before this
  // exchange.
  const Counts now = CountsOf(player);
  SendSlot(player, slot);
  player.Send(
      TSM_TASKCHALLENGE_UPDATE_COUNT{.refresh_count = now.paid, .free_count = now.free, .total_count = now.left});
}

}  // namespace

void ChallengeFeature(Lobby& lobby) {
  lobby.OnEnter(ReplaceMissions);
  lobby.OnNewDay(ReplaceMissions);
  kChallenges.Open(lobby, Send);
  lobby.On([](Player& player, const TCM_TASKCHALLENGE_GETREWARD& request) {
    // Need turns the slot into the id of today's challenge, and refuses a slot that doesn't exist
    // or a player who may not use challenges yet.
    kChallenges.Take(player, Need(player, request.idx).id);
    SendSlot(player, request.idx);
  });
  lobby.On([](Player& player, const TCM_TASKCHALLENGE_REFRESH& request) { Exchange(player, request.idx); });
}
