#include "localserver/activities/TaskCounts.h"
#include "localserver/economy/Shops.h"
#include "localserver/garage/Garage.h"
#include "protocol/PROTO_TASKVECHILEPROMOTE.h"
#include "rules/garage/Promotions.h"
#include "rules/lobby/Errors.h"
#include "tables/helpers.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <utility>

using namespace localserver;
using namespace PROTO_TASKVECHILEPROMOTE;

namespace {

Promotions::Rewarded ClaimedPromotions(const Player& player);

// The tasks of the player's vehicles. A task begins when the tasks before it are claimed; the last one is the promotion
// itself.
std::vector<TaskBook::Task> PromotionTasks(const Player& player) {
  const Promotions::Rewarded claimed = ClaimedPromotions(player);
  const std::vector<Garage::Owned> garage = Garage::All(player);
  std::vector<TaskBook::Task> tasks;
  for (const StdVechilePromote& step : GetMetaDataMap<StdVechilePromote>()) {
    const auto vehicle = std::uint32_t(step.vchicleid);
    if (!step.taskset || !std::ranges::count(garage, vehicle, &Garage::Owned::vehicle)) continue;
    for (const auto* task : Promotions::TasksOf(step))
      if (Promotions::IsOpen(*task, claimed))
        tasks.push_back({.id = std::uint32_t(task->id), .conditions = {task->task}, .vehicle = vehicle});
    if (const auto* last = Promotions::LastOf(step); last && (claimed(last->id) || Promotions::IsDue(step, claimed)))
      tasks.push_back({.id = std::uint32_t(last->id)});
  }
  return tasks;
}
constexpr TaskBook kPromotions{"promotion", PromotionTasks, [](const Player&, std::uint32_t id) {
                                 return ReadPairs(*GetMetaData<StdVechilePromotieTask>(id), "item{}", "number{}",
                                                  PairRule::SkipEmptyIds);
                               }};

Promotions::Rewarded ClaimedPromotions(const Player& player) {
  return [&player](int task) { return kPromotions.IsClaimed(player, {.id = std::uint32_t(task)}); };
}

void SendPromotions(const Player& player) {
  player.Send(TSM_TASKVECHILEPROMOTE_LIST{.task = kPromotions.Records<stTask>(player)});
}

void ClaimPromotionTask(Player& player, const TCM_TASKVECHILEPROMOTE_GETREWARD& request) {
  const auto* task = GetMetaData<StdVechilePromotieTask>(request.taskstdid);
  if (!task) throw Refused(eRoom_NotForSale);
  // Games claim the last one after each promotion, but its reward has come with that.
  if (!task->promote) kPromotions.Take(player, request.taskstdid);
  const auto claimed = kPromotions.Find(player, request.taskstdid);
  if (!claimed || !kPromotions.IsClaimed(player, *claimed)) throw Refused(eRoom_NotForSale);
  TSM_TASKVECHILEPROMOTE_UPDATE update;
  kPromotions.Fill(player, *claimed, update.task.Make());
  player.Send(std::move(update));
  SendPromotions(player);
}

// Gives the reward of the last task together with the vehicle.
void PromoteVehicle(Player& player, const TCM_TASKVECHILEPROMOTE& request) {
  const auto* step = GetMetaData<StdVechilePromote>(request.VechilePromoteId);
  const auto* next = step ? Promotions::NextOf(*step) : nullptr;
  const auto* last = next ? Promotions::LastOf(*step) : nullptr;
  if (!last) throw Refused(eRoom_NotForSale);
  const auto vehicle = std::uint32_t(next->vchicleid);
  Items rewards = kPromotions.Claim(player, std::uint32_t(last->id));
  const bool added = Garage::Add(player, vehicle);
  if (added) {  // the celebration of the new vehicle shows the rewards
    player.Give(rewards, {.show = PROTO_ITEMPACK::emItemShowType_None});
  } else {  // the player has the vehicle already, from a gift
    const auto* row = GetMetaData<StdVehicle>(vehicle);
    rewards.push_back({row->VehicleTransformID, row->VehicleTransformNub});
    player.Give(rewards);
  }
  SendPromotions(player);
  if (added) player.Send(TSM_TASKVECHILEPROMOTE{.VehicleID = vehicle});
}

}  // namespace

// Players who have completed enough tasks with a vehicle get a better one of its family, and keep the old one.
void PromotionFeature(Lobby& lobby) {
  lobby.Tables("promotion",
               {"CREATE TABLE promotion (role INTEGER, task INTEGER, PRIMARY KEY (role, task))",
                "INSERT OR IGNORE INTO tally SELECT role, 'claimed promotion ' || task, 0, 1 FROM promotion;"
                "DROP TABLE promotion"});
  kPromotions.Open(lobby, SendPromotions);
  lobby.Part<Shops>().OnOwned(SendPromotions);  // a vehicle that was scrapped and researched again has its old tasks
  lobby.On(ClaimPromotionTask);
  lobby.On(PromoteVehicle);
  // "@promotion 110027" completes all tasks of that vehicle.
  lobby.Cheat("promotion", [](Player& player, const Lobby::Words& words) -> std::string {
    const auto* step = Promotions::StepOf(words.Number(0));
    if (!step || !Promotions::LastOf(*step)) return "a vehicle that can be promoted";
    for (const auto* task : Promotions::TasksOf(*step))
      kPromotions.Finish(player, {.id = std::uint32_t(task->id), .conditions = {task->task}});
    SendPromotions(player);
    return "done";
  });
}
