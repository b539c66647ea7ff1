// Gifts for every day around New Year: StdTaskNewYear.
#include "localserver/activities/Activities.h"
#include "localserver/activities/TaskCounts.h"
#include "protocol/PROTO_TASK.h"
#include "rules/activities/TaskConditions.h"
#include "tables/helpers.h"
#include "tables/rows_activity.h"
#include "tables/store.h"

using namespace localserver;
using namespace PROTO_TASK;

namespace {

constexpr std::string_view kNewYear = "newyear";

// The run's beginning serves as the period of each task, so a present with the same id in another
// run belongs to another period.
std::vector<TaskBook::Task> PresentsIn(const Run& run) {
  std::vector<TaskBook::Task> presents;
  for (const StdTaskNewYear& row : GetMetaDataMap<StdTaskNewYear>())
    presents.push_back({.id = std::uint32_t(row.ID), .conditions = TaskConditions::Of(row), .period = run.begin});
  return presents;
}
// Days count from the event's first day on, even before the player's rank unlocks it.
constexpr TaskBook kPresents{"newyear",
                             [](const Player& player) {
                               // Without a run, or in one that isn't on, the book has no tasks at
                               // all.
                               const auto run = player.lobby.Part<Activities>().Now(kNewYear);
                               return run && run->IsOn() ? PresentsIn(*run) : std::vector<TaskBook::Task>();
                             },
                             [](const Player&, std::uint32_t id) {
                               // Reading ends at the first empty pair, so a row must fill its
                               // pairs from the front: an item behind a gap isn't given.
                               return ReadPairs(*GetMetaData<StdTaskNewYear>(id), "Item{}", "Number{}",
                                                PairRule::StopAtEmptyPair);
                             }};

void SendPresents(const Player& player) {
  player.Send(TSM_TASKNEWYEAR_LIST{.task = kPresents.Records<PROTO_TASK::stTask>(player)});
}

}  // namespace

void NewYearFeature(Lobby& lobby) {
  Activities& events = lobby.Part<Activities>();
  // The tasks come from the run that is passed in, since the book's own list is empty once the run
  // is no longer on.
  events.On(kNewYear, {.unclaimed = [](const Player& player, const Run& run) {
              return kPresents.Settle(player, PresentsIn(run));
            }});
  events.OnSend(SendPresents);
  lobby.OnNewDay([](Player& player) { SendPresents(player); });
  // What has changed is ignored and the whole list goes out, just as on a new day.
  lobby.Part<TaskCounts>().Follow(kPresents, [](Player& player, auto&, auto*) { SendPresents(player); });
  lobby.On([](Player& player, const TCM_TASKNEWYEAR_GETREWARD& request) {
    // The claim comes before Fill, so that the update shows the state it leaves behind.
    kPresents.Take(player, request.taskstdid);
    PROTO_TASK::stTask task;
    kPresents.Fill(player, *kPresents.Find(player, request.taskstdid), task);
    player.Send(TSM_TASKNEWYEAR_UPDATE{.task = std::move(task)});
  });
}
