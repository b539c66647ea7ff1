/*
 * Keeps pairs of a veteran and a newcomer in the database and pays both for the newcomer's steps.
 * Ask stores a request, Agree turns it into a row of comrade, and LetGo deletes that row and mails
 * what is still unclaimed. Two task books, both kept for the newcomer, decide which steps are done
 * and claimed. The veteran's totals, progress and opened boxes are lifetime tallies. Messages are
 * built from the stored data, so they must be sent after the writes they report.
 */
#include "localserver/social/Comrades.h"

#include "localserver/activities/TaskCounts.h"
#include "localserver/activities/UnclaimedRewards.h"
#include "localserver/social/Chat.h"
#include "localserver/social/Friends.h"
#include "localserver/social/InviteCode.h"
#include "localserver/social/Mails.h"
#include "protocol/PROTO_ERROR.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_social.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>
#include <string>
#include <utility>

namespace localserver {

using namespace PROTO_SOLDER;
using namespace PROTO_TASKSOLDER;
using namespace PROTO_ERROR;

namespace {

constexpr std::size_t kMostAsking = 100;      // requests to one veteran
// Boxes are priced in this unit: OpenBox compares the sum with the box's ID, so a box with ID 30
// would need three rewarded tasks.
constexpr std::int64_t kProgressOfTask = 10;  // for each task for which the veteran is rewarded

template <class Row> Items RewardOf(const Row& row) {
  return ReadPairs(row, "Reward{}", "Num{}", PairRule::SkipEmptyIds);
}

// A newcomer's lifetime tasks. Both books belong to the newcomer, so that they don't depend on their veteran.
template <class Row> std::vector<TaskBook::Task> Steps(const Player&) {
  std::vector<TaskBook::Task> steps;
  for (const Row& row : GetMetaDataMap<Row>())
    steps.push_back({.id = std::uint32_t(row.ID), .conditions = {row.TaskComplate}, .always = true});
  return steps;
}
template <class Row> Items RewardOfStep(const Player&, std::uint32_t id) { return RewardOf(*GetMetaData<Row>(id)); }
constexpr char kFrom[] = "ID_SolderTitle";
// Claims are stored with the newcomer, so a step that one veteran has claimed stays claimed for
// the next one. The first strings are part of the tally names, as in 'claimed comrades 7';
// changing one would lose the stored claims.
constexpr TaskBook kForVeteran{"comrades", Steps<StdFetter>, RewardOfStep<StdFetter>, nullptr, kFrom};
constexpr TaskBook kForNewcomer{"newcomer", Steps<StdFetterNewuser>, RewardOfStep<StdFetterNewuser>, nullptr, kFrom};

// The veteran's counters.
Counter LedInAll(const Player& veteran) { return veteran.Tally("comrades.led", Period::Ever); }
Counter Progress(const Player& veteran) { return veteran.Tally("comrades.progress", Period::Ever); }
Counter Opened(const Player& veteran, std::uint32_t box) {
  return veteran.Tally("comrades.box " + std::to_string(box), Period::Ever);
}

}  // namespace

Comrades::Comrades(Lobby& lobby) : lobby_(lobby) {
  // The second entry renames stored claims to the names that the task books use. 'comrades.task '
  // has 14 characters, so substr from 15 leaves the ID: 'comrades.task 7' becomes 'claimed
  // comrades 7'. 'comrades.own task ' has 18, hence 19.
  lobby.Tables("comrades",
               {"CREATE TABLE comrade (newcomer INTEGER PRIMARY KEY, veteran INTEGER);"
                "CREATE INDEX comrade_veteran ON comrade (veteran);"
                "CREATE TABLE comrade_request (newcomer INTEGER, veteran INTEGER, PRIMARY KEY (veteran, "
                "newcomer)) WITHOUT ROWID",
                "UPDATE tally SET name = 'claimed comrades ' || substr(name, 15) WHERE name LIKE 'comrades.task %';"
                "UPDATE tally SET name = 'claimed newcomer ' || substr(name, 19) WHERE name LIKE "
                "'comrades.own task %'"});
  const auto send = [this](const Player& player, auto&, auto*) { SendSteps(player); };
  for (const TaskBook& steps : {kForVeteran, kForNewcomer}) lobby.Part<TaskCounts>().Follow(steps, send);
  // Blocking removes requests in both directions, since either player could be the veteran. A pair
  // that already exists is kept.
  lobby.Part<Friends>().OnBlock([this](const Player& player, const Player& other) {
    DropRequest(other, player);
    DropRequest(player, other);
  });
  // The deleted player may be on both sides of pairs. LetGo settles each pair, so that the
  // partners still get their unclaimed rewards by mail.
  lobby.OnDelete([this](Player& player) {
    for (const RoleId newcomer : NewcomersOf(player.role)) LetGo(player, newcomer);
    if (const RoleId veteran = VeteranOf(player.role)) LetGo(lobby_.Of(veteran), player.role);
    DropRequests(player);
  });
}

// ---- pairs. Deleted players are left out.

RoleId Comrades::VeteranOf(RoleId newcomer) const {
  // The join hides a veteran who no longer exists, so the newcomer counts as free even if a row of
  // comrade remains.
  return lobby_.db
      .First<RoleId>("SELECT veteran FROM comrade JOIN role ON role.id = veteran WHERE newcomer = ?", newcomer)
      .value_or(0);
}
std::vector<RoleId> Comrades::NewcomersOf(RoleId veteran) const {
  return lobby_.db.Rows<RoleId>("SELECT newcomer FROM comrade JOIN role ON role.id = newcomer WHERE veteran = ?",
                                veteran);
}
std::vector<RoleId> Comrades::Asking(RoleId veteran) const {
  return lobby_.db.Rows<RoleId>(
      "SELECT newcomer FROM comrade_request JOIN role ON role.id = newcomer WHERE veteran = ?", veteran);
}

// ---- messages

TSM_SOLDER_BASE Comrades::BaseOf(const Player& player) const {
  const RoleId veteran = VeteranOf(player.role);
  // NewMaxLevel is an exclusive limit like kNewBelow. Somebody of rank 14 who may still ask gets
  // 15, so that their own rank lies below it; if they may not ask, they get 10. Solder_Total
  // counts all newcomers ever led, not only the present ones.
  return {.Invitation_Code = InviteCode::Of(player.role),
          .Solder_Total = std::uint32_t(LedInAll(player)),
          .Solder_Total_MAX = kInAll,
          .Solder_MAX = kAtOnce,
          .SolderRoleID_LOG = veteran ? lobby_.Of(veteran).Uid() : "",
          .NewMaxLevel = MayAsk(player) ? std::max(kNewBelow, player.Level() + 1) : kNewBelow,
          .OldMinLevel = kVeteranFrom};
}

TSM_SOLDER_TASK Comrades::TasksOf(const Player& newcomer) const {
  return {.RoleID = newcomer.Uid(), .Tasks = kForVeteran.Records<TTask>(newcomer)};
}

// Without a veteran newcomers can't claim rewards, so that completed tasks are shown as unfinished.
std::vector<stTask> Comrades::OwnTasksOf(const Player& newcomer) const {
  std::vector<stTask> tasks = kForNewcomer.Records<stTask>(newcomer);
  // Only the copy that is sent changes. The book keeps the real status, so the reward shows up
  // again once there is a veteran.
  if (!VeteranOf(newcomer.role))
    for (stTask& task : tasks)
      if (task.status == kTaskWaits) task.status = kTaskRuns;
  return tasks;
}

TSM_SOLDER_PROGRESS Comrades::ProgressOf(const Player& veteran) const {
  TSM_SOLDER_PROGRESS progress{.progress = std::uint32_t(Progress(veteran))};
  for (const StdFetterProgress& box : GetMetaDataMap<StdFetterProgress>())
    if (Opened(veteran, std::uint32_t(box.ID))) progress.AwardGetted.push_back(std::uint32_t(box.ID));
  return progress;
}

// The base record shows the button of the screen. The tasks must arrive before it, or the screen takes them for
// completed.
void Comrades::SendAll(const Player& player) const {
  if (!lobby_.db.First<int>("SELECT 1 FROM role WHERE id <> ?", player.role)) return;
  player.Send(TSM_TASKSOLDER_LIST{.task = OwnTasksOf(player)});
  TSM_SOLDER_LIST led;
  TSM_SOLDER_APPLY asking;
  const std::vector<RoleId> newcomers = NewcomersOf(player.role);
  for (const RoleId role : newcomers) led.RoleID.push_back(lobby_.Of(role).Uid());
  for (const RoleId role : Asking(player.role)) asking.RoleID.push_back(lobby_.Of(role).Uid());
  player.Send(std::move(led));
  player.Send(std::move(asking));
  for (const RoleId role : newcomers) player.Send(TasksOf(lobby_.Of(role)));
  player.Send(ProgressOf(player));
  player.Send(BaseOf(player));
}

void Comrades::SendSteps(const Player& player) const {
  if (lobby_.Online(player.role)) player.Send(TSM_TASKSOLDER_UPDATE{.task = OwnTasksOf(player)});
  const RoleId veteran = VeteranOf(player.role);
  if (!veteran) return;
  const auto here = lobby_.Online(veteran);
  if (!here) return;
  for (const TTask& task : TasksOf(player).Tasks)
    if (task.status != kTaskClaimed)
      here->Send(TSM_SOLDER_TASK_CHG{
          .RoleID = player.Uid(), .taskstdid = task.taskstdid, .progressval = task.progressval, .status = task.status});
}

void Comrades::SendBound(const Player& newcomer) const {
  newcomer.Send(TSM_TASKSOLDER_LIST{.task = OwnTasksOf(newcomer)});
  newcomer.Send(BaseOf(newcomer));
}

// ---- requests

// Who has lost their veteran can finish the steps with another one, whatever their rank. Only players with a veteran
// get anything for a step.
bool Comrades::MayAsk(const Player& newcomer) const {
  if (newcomer.Level() < kNewBelow) return true;
  const std::vector<TaskBook::Task> steps = kForNewcomer.tasks(newcomer);
  // From rank 10 on, the player must have begun but not finished: with 8 steps, 0 or 8 claimed
  // ones give false and 3 give true. An empty table gives false. count_if returns a signed number,
  // hence cmp_less.
  const auto claimed = std::ranges::count_if(
      steps, [&newcomer](const TaskBook::Task& step) { return kForNewcomer.IsClaimed(newcomer, step); });
  return claimed > 0 && std::cmp_less(claimed, steps.size());
}

// True only if there was a request, which is how Agree and Refuse detect requests that don't
// exist. Only the veteran gets a message.
bool Comrades::DropRequest(const Player& newcomer, const Player& veteran) const {
  if (!lobby_.db.Run("DELETE FROM comrade_request WHERE newcomer = ? AND veteran = ?", newcomer.role, veteran.role))
    return false;
  veteran.Send(TSM_SOLDER_APPLY_DEL{.RoleID = newcomer.Uid()});
  return true;
}

void Comrades::DropRequests(const Player& newcomer) const {
  for (const RoleId veteran :
       lobby_.db.Rows<RoleId>("SELECT veteran FROM comrade_request WHERE newcomer = ?", newcomer.role))
    DropRequest(newcomer, lobby_.Of(veteran));
}

// Stores a request and tells the veteran; the pair itself only comes with Agree. A veteran who has
// blocked the newcomer causes no refusal: the newcomer gets the same answer as for a stored
// request.
void Comrades::Ask(const Player& newcomer, std::string_view code) {
  if (!MayAsk(newcomer)) throw Refused(eComrade_NotNew);
  if (VeteranOf(newcomer.role)) throw Refused(eComrade_HasVeteran);
  const Player veteran = lobby_.Of(InviteCode::RoleOf(code));
  if (veteran.role == newcomer.role || veteran.Name().empty() || veteran.Level() < kVeteranFrom)
    throw Refused(eComrade_NoCode);
  // Otherwise two players could lead each other, as ranks 5 to 9 allow both roles.
  if (VeteranOf(veteran.role) == newcomer.role) throw Refused(eComrade_Turned);
  const Friends& friends = lobby_.Part<Friends>();
  if (friends.Blocks(newcomer.role, veteran.role)) throw Refused(eRoom_Friend_BlackCantAddFriend);
  lobby_.Part<Chat>().NeedPause(newcomer, eRoom_TooFast);
  if (!friends.Blocks(veteran.role, newcomer.role)) {  // a veteran isn't told about requests of blocked players
    if (Asking(veteran.role).size() >= kMostAsking) throw Refused(eRoom_Friend_NumMax_CantAdd);
    if (lobby_.db.Run("INSERT OR IGNORE INTO comrade_request (newcomer, veteran) VALUES (?, ?)", newcomer.role,
                      veteran.role))
      veteran.Send(TSM_SOLDER_APPLY_ADD{.RoleID = newcomer.Uid()});
  }
  newcomer.Send(BaseOf(newcomer));  // the request has been sent
}

void Comrades::Agree(const Player& veteran, RoleId role) {
  const Player newcomer = lobby_.Of(role);
  // The limits are checked before DropRequest, so that a request isn't used up while the veteran
  // has no room. LetGo frees one of the 5 places but not one of the 30, because it doesn't lower
  // LedInAll.
  if (LedInAll(veteran) >= kInAll) throw Refused(eComrade_Enough);
  if (std::int64_t(NewcomersOf(veteran.role).size()) >= kAtOnce) throw Refused(eRoom_Friend_NumMax);
  if (VeteranOf(veteran.role) == role) throw Refused(eComrade_Turned);
  if (!DropRequest(newcomer, veteran) || newcomer.Name().empty() || VeteranOf(role))
    throw Refused(eRoom_Friend_ApplyNonExistent);
  // REPLACE matters when an old row names a deleted veteran: VeteranOf reports 0, but the newcomer
  // is still the primary key.
  lobby_.db.Run("INSERT OR REPLACE INTO comrade VALUES (?, ?)", role, veteran.role);
  ++LedInAll(veteran);
  veteran.Send(TSM_SOLDER_LIST_ADD{.RoleID = newcomer.Uid()});
  veteran.Send(TasksOf(newcomer));
  DropRequests(newcomer);
  SendBound(newcomer);
}

void Comrades::Refuse(const Player& veteran, RoleId role) {
  if (!DropRequest(lobby_.Of(role), veteran)) throw Refused(eRoom_Friend_ApplyNonExistent);
}

void Comrades::LetGo(const Player& veteran, RoleId role) {
  // The row goes first, so that SendBound shows the newcomer without a veteran. MailTheRest
  // doesn't depend on the row, because it reads the books directly and not through OwnTasksOf.
  if (!lobby_.db.Run("DELETE FROM comrade WHERE newcomer = ? AND veteran = ?", role, veteran.role))
    throw Refused(eComrade_Gone);
  const Player newcomer = lobby_.Of(role);
  MailTheRest(veteran, newcomer);
  veteran.Send(TSM_SOLDER_LIST_DEL{.RoleID = newcomer.Uid()});
  SendBound(newcomer);
  if (!lobby_.Reaches(role))  // else their game says so
    lobby_.Part<Mails>().Send(role, {.template_ = kNoMentorMail, .params = {veteran.Name()}});
}

// Without each other they can't claim what they have earned together.
void Comrades::MailTheRest(const Player& veteran, const Player& newcomer) const {
  const std::vector<TaskBook::Task> steps = kForVeteran.tasks(newcomer);
  // Counted before Settle handles the same steps. Each waiting one is worth as much as in
  // PayVeteran, so two of them add 20. Claimed ones aren't counted a second time.
  Progress(veteran) += kProgressOfTask * std::ranges::count_if(steps, [&](const TaskBook::Task& step) {
                         return kForVeteran.StatusOf(newcomer, step) == kTaskWaits;
                       });
  UnclaimedRewards::Mail(veteran, kForVeteran.from, kForVeteran.Settle(newcomer, steps));
  UnclaimedRewards::Mail(newcomer, kForNewcomer.from, kForNewcomer.Settle(newcomer, kForNewcomer.tasks(newcomer)));
  veteran.Send(ProgressOf(veteran));
}

void Comrades::PayVeteran(const Player& veteran, RoleId role, std::uint32_t id) const {
  if (VeteranOf(role) != veteran.role) throw Refused(eComrade_Gone);
  const Player newcomer = lobby_.Of(role);
  // The claim is made in the newcomer's book, while the items go to the veteran. Progress grows
  // only after Claim has returned.
  veteran.Give(kForVeteran.Claim(newcomer, id));
  Progress(veteran) += kProgressOfTask;
  veteran.Send(TasksOf(newcomer));
  veteran.Send(ProgressOf(veteran));
}

void Comrades::PayNewcomer(const Player& newcomer, std::uint32_t id) const {
  if (!VeteranOf(newcomer.role)) throw Refused(eSign_NotNow);
  kForNewcomer.Take(newcomer, id);
  newcomer.Send(TSM_TASKSOLDER_UPDATE{.task = OwnTasksOf(newcomer)});
}

void Comrades::OpenBox(const Player& veteran, std::uint32_t id) const {
  const auto* box = GetMetaData<StdFetterProgress>(id);
  Counter opened = Opened(veteran, id);
  // The ID of a box is also the progress it needs. Progress isn't used up, so at 30 every unopened
  // box with an ID up to 30 can be opened, each once.
  if (!box || opened || Progress(veteran) < std::int64_t(id)) throw Refused(eSign_NotNow);
  ++opened;
  veteran.Give(RewardOf(*box));
  veteran.Send(ProgressOf(veteran));
}

}  // namespace localserver
