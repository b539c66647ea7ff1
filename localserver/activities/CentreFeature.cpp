// The activity centre: all events that have lines in data/server/activity_lines.tsv, with their tasks, boxes that open
// after a number of tasks, goods and exchanges.
#include "base/Format.h"
#include "localserver/activities/CentreLines.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/economy/Charges.h"
#include "localserver/economy/Shops.h"
#include "localserver/lobby/ServerData.h"
#include "rules/activities/CentrePrice.h"
#include "rules/activities/TaskTexts.h"
#include "rules/economy/ItemSums.h"
#include "rules/economy/Prices.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_item.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>
#include <iterator>

using namespace localserver;
using namespace PROTO_ACTIVITY;

namespace {

using Line = CentreLines::Line;

CentreLines& Lines(const Player& player) { return player.lobby.Part<CentreLines>(); }
// The id must be that of a known line, because the result of Find is dereferenced at once. Both
// task books below take their rewards from here.
Items CentreReward(const Player& player, std::uint32_t id) { return Lines(player).Find(id)->gives; }

// Keeps just the task lines. The start of the run stands as the period, so tasks are tied to this
// run of the event instead of to a day or week.
std::vector<TaskBook::Task> TasksIn(const std::vector<Line>& lines, const Run& run) {
  std::vector<TaskBook::Task> tasks;
  for (const Line& line : lines)
    if (line->IsTask()) tasks.push_back({.id = line->id, .conditions = line->tasks, .period = run.begin});
  return tasks;
}
std::vector<TaskBook::Task> TasksNow(const Player& player) {
  std::vector<TaskBook::Task> tasks;
  for (const auto& [line, run] : Lines(player).Of(player))
    if (run.IsOn()) std::ranges::copy(TasksIn({line}, run), std::back_inserter(tasks));
  return tasks;
}
constexpr TaskBook kCentreTasks{"centre", TasksNow, CentreReward};

// The number of completed tasks of an event.
std::int64_t DoneIn(const Player& player, std::string_view activity, const Run& run) {
  // Counts every status but kTaskRuns, so claiming a reward does not lower the number: with one
  // task running, one waiting and one claimed the result is 2.
  return std::ranges::count_if(TasksIn(Lines(player).OfRun(activity, run), run), [&](const TaskBook::Task& task) {
    return kCentreTasks.StatusOf(player, task) != kTaskRuns;
  });
}
// A box enters the list once enough tasks of its event are done, and has no conditions of its own
// here. With line->box at 3, two done tasks leave it out and the third brings it in.
std::vector<TaskBook::Task> BoxesIn(const Player& player, const std::vector<Line>& lines, const Run& run) {
  std::vector<TaskBook::Task> boxes;
  for (const Line& line : lines)
    if (line->IsTaskBox() && DoneIn(player, line->activity, run) >= line->box)
      boxes.push_back({.id = line->id, .period = run.begin});
  return boxes;
}
std::vector<TaskBook::Task> BoxesNow(const Player& player) {
  std::vector<TaskBook::Task> boxes;
  for (const auto& [line, run] : Lines(player).Of(player))
    if (run.IsOn()) std::ranges::copy(BoxesIn(player, {line}, run), std::back_inserter(boxes));
  return boxes;
}
constexpr TaskBook kCentreBoxes{"centre box", BoxesNow, CentreReward};

Counter TradesDone(const Player& player, const CentreLine& line, const Run& run) {
  return player.Tally(Format("centre {0}", line.id), run.begin);
}

// ---- messages

std::vector<TITEM_INFO> Records(const Items& items) {
  std::vector<TITEM_INFO> records;
  for (const ItemCount& one : items)
    records.push_back({.item_id = std::uint32_t(one.id), .count = std::uint32_t(one.count)});
  return records;
}

// Builds the record for a task or a box. Both use the same message, but a box shows the number of
// done tasks as its one condition, while a task shows its conditions from the table.
TACTIVITY_TASK CentreTaskRecord(const Player& player, const CentreLine& line, const Run& run) {
  TACTIVITY_TASK record{.activity_id = player.lobby.Part<Activities>().IdOf(line.activity),
                        .task_id = line.id,
                        .button_id = line.jump,
                        .show_count = 1,
                        .item_list = Records(line.gives),
                        .need_id = Lines(player).Find(line.after) ? line.after : 0,  // or it would never be shown
                        .show_box = line.IsTaskBox()};
  const TaskBook::Task task{.id = line.id, .conditions = line.tasks, .period = run.begin};
  if (line.IsTaskBox()) {
    // Capped at the box's number, so 5 done tasks for a box of 3 read as 3 of 3.
    const auto done = std::uint32_t(std::min<std::int64_t>(DoneIn(player, line.activity, run), line.box));
    record.status = done < line.box ? kTaskRuns : kCentreBoxes.StatusOf(player, task);
    record.contion_list = {{.id = "ID_Do_FinishTasks", .max_count = line.box, .progressval = done}};
    return record;
  }
  record.status = kCentreTasks.StatusOf(player, task);
  // A condition without a StdTaskComplete row is left out of the list, though it stays in the task
  // whose status was read above.
  for (const int condition : line.tasks)
    if (const auto* row = GetMetaData<StdTaskComplete>(condition))
      record.contion_list.push_back({.id = std::string(TaskTextOf(*row)),
                                     .max_count = std::uint32_t(row->ConditionP1),
                                     .progressval = std::uint32_t(kCentreTasks.Reached(player, task, condition)),
                                     .complete_type = std::uint32_t(row->completeCondition)});
  return record;
}

// Unlike TasksNow, this does not test whether the run is on, so it sends a record for each task
// and box that Lines gives for the player.
void SendCentreTasks(const Player& player) {
  TSM_ACTIVITY_TASK tasks;
  for (const auto& [line, run] : Lines(player).Of(player))
    if (line->IsTask() || line->IsTaskBox()) tasks.task_list.push_back(CentreTaskRecord(player, *line, run));
  player.Send(std::move(tasks));
}

void SendCentre(const Player& player) {
  SendCentreTasks(player);
  TSM_ACTIVITY_BUY goods;
  TSM_ACTIVITY_EXCHANGE exchanges;
  for (const auto& [line, run] : Lines(player).Of(player)) {
    if (line->IsTask() || line->IsTaskBox()) continue;
    const std::uint32_t activity = player.lobby.Part<Activities>().IdOf(line->activity);
    // A most of 0 means no limit, as in Trade; goods send kUnlimitedGoods for it, exchanges send
    // the 0 itself.
    const auto done = std::uint32_t(TradesDone(player, *line, run)), most = std::uint32_t(line->most);
    if (line->IsSold())
      goods.buy_list.push_back({.activity_id = activity,
                                .buy_id = line->id,
                                .price = std::uint32_t(line->takes[0].count),
                                .discount = line->percent,
                                .buy_count = done,
                                .max_count = most ? most : kUnlimitedGoods,
                                .sort = std::uint32_t(goods.buy_list.size()),
                                .currency_type = CurrencyOf(GetMetaData<StdItem>(line->takes[0].id)),
                                .item_list = Records(line->gives)});
    else
      exchanges.exchange_list.push_back({.activity_id = activity,
                                         .exchange_id = line->id,
                                         .exchange_count = done,
                                         .max_count = most,
                                         .sort = std::uint32_t(exchanges.exchange_list.size()),
                                         .show_box = line->box,
                                         .befor_item_list = Records(line->takes),
                                         .after_item_list = Records(line->gives)});
  }
  player.Send(std::move(goods));
  player.Send(std::move(exchanges));
}

// ---- requests

void ClaimCentreTask(Player& player, std::uint32_t id) {
  const auto open = Lines(player).Find(player, id);
  if (!open) throw Refused(eSign_NotNow);
  // The line named by after has to be completed first, whether task or box, but its reward need
  // not be claimed. If no such line is found, nothing has to come before.
  const auto before = Lines(player).Find(player, open->line->after);
  if (before && CentreTaskRecord(player, *before->line, before->run).status == kTaskRuns) throw Refused(eSign_NotNow);
  open->line->IsTaskBox() ? kCentreBoxes.Take(player, id) : kCentreTasks.TakeFromList(player, id);
  player.Send(TSM_ACTIVITY_TASK_UPDATE{.task = CentreTaskRecord(player, *open->line, open->run)});
}

// Takes the price and gives the goods.
void Trade(Player& player, std::uint32_t id, std::uint32_t count, std::uint32_t seen, bool sold) {
  const auto open = Lines(player).Find(player, id);
  // The kind of line must match the request, so an exchange can't be had through a buy request or
  // the other way round.
  if (!open || open->line->IsTask() || open->line->IsTaskBox() || open->line->IsSold() != sold)
    throw Refused(eRoom_NotForSale);
  const CentreLine& line = *open->line;
  Counter done = TradesDone(player, line, open->run);
  // With most at 5 and 3 done, a count of 2 passes and 3 is refused. The bound on count also
  // limits what the price and the gifts below are multiplied by.
  if (count == 0 || count > kLargestOrder || (line.most && done + count > line.most)) throw Refused(eRoom_TooMuch);
  Shops::NeedNew(player, line.gives, count);
  player.Pay(AsSeen(line.Price(count), seen));
  // Counted after Pay, so that a payment that throws leaves the number as it was.
  done += count;
  const GotItems got = player.Give(Times(line.gives, count), {.show = PROTO_ITEMPACK::emItemShowType_None});
  const auto now = std::uint32_t(done);
  if (sold)
    player.Send(TSM_ACTIVITY_BUY_UPDATE{.buy_id = id, .buy_count = now});
  else
    player.Send(TSM_ACTIVITY_EXCHANGE_UPDATE{.exchange_id = id, .exchange_count = now});
  player.Answer(TSM_ACTIVITY_EXCHANGE_RESULT{.item_list = ListOf<TITEM_INFO>(got)});
}

}  // namespace

void CentreFeature(Lobby& lobby) {
  Activities& events = lobby.Part<Activities>();
  CentreLines& lines = lobby.Part<CentreLines>();
  // name is copied into the handler, which can run after this callback has returned, while lines
  // belongs to the lobby and is held by reference.
  lines.OnActivity([&events, &lines](const std::string& name) {
    events.On(name, {.unclaimed =
                         [&lines, name](const Player& player, const Run& run) {
                           // The lines come from the run passed in, not from TasksNow, which would
                           // skip a run that is no longer on.
                           const auto all = lines.OfRun(name, run);
                           Items items = kCentreTasks.Settle(player, TasksIn(all, run));
                           // Boxes can follow the tasks because DoneIn counts claimed tasks too,
                           // so settling the tasks closes no box.
                           std::ranges::copy(kCentreBoxes.Settle(player, BoxesIn(player, all, run)),
                                             std::back_inserter(items));
                           return items;
                         },
                     .claimsUntilEnd = true});
  });
  events.OnSend(SendCentre);
  OnServerFileChange(lobby, CentreLines::kFile, [&lobby] { lobby.ForAll(SendCentre); });
  // The whole list goes out, since progress in one task can also move the count of its event's
  // boxes.
  lobby.Part<TaskCounts>().Follow(kCentreTasks, [](Player& player, auto&, auto*) { SendCentreTasks(player); });
  lobby.On(
      [](Player& player, const TCM_ACTIVITY_TASK_GETREWARD& request) { ClaimCentreTask(player, request.taskstdid); });
  lobby.On([](Player& player, const TCM_ACTIVITY_BUY& request) {
    Trade(player, request.buy_id, request.buy_count, request.price, true);
  });
  lobby.On([](Player& player, const TCM_ACTIVITY_EXCHANGE& request) {
    Trade(player, request.exchange_id, request.exchange_count, request.price, false);
  });
}
