/*
 * Follows the chain of main tasks: progress is counted on the server, the client claims, and the
 * items show whether a claim was paid. A task pays once, and just when those before it are
 * claimed. At the end of the chain the last task must still be sent, as claimed.
 */
#include "localserver/activities/TaskCounts.h"
#include "protocol/PROTO_TASKMAINLINE.h"
#include "tables/rows_task.h"
#include "tables/store.h"
#include "tests/rig/LobbyClient.h"

namespace main_task_test {

using namespace localserver;
using namespace PROTO_TASKMAINLINE;

TEST(MainTaskFeature, PaysEachTaskOnceAndInTurn) {
  World world(std::make_shared<IoLoop>(), {});
  LobbyClient ann(world, "Ann");
  Player player = ann.OnServer();
  const auto ask = [&](std::uint32_t task) {
    ann.Send(TCM_TASKMAINLINE_GETREWARD{.taskstdid = task, .show = 1});
    ann.Settle();
  };
  const std::int64_t silver = player.Count(2002), fuel = player.Count(2003);
  ask(1);
  EXPECT_EQ(player.Count(2002), silver) << "they haven't fought";
  Did(player, PROTO_TASKCOND::ETaskCondType_FightCount);
  Did(player, PROTO_TASKCOND::ETaskCondType_Killed, 7);
  // The second task is already fulfilled by the seven kills, but the first is still unclaimed, so
  // this must bring no fuel.
  ask(2);
  EXPECT_EQ(player.Count(2003), fuel) << "another task comes first";
  ask(1);
  ask(1);
  EXPECT_EQ(player.Count(2002), silver + 2000);
  ask(2);
  EXPECT_EQ(player.Count(2003), fuel + 20);
  std::uint32_t next = 0;
  for (const MessageObject& message : ann.received)
    if (const auto record = message.Rec<TSM_TASKMAINLINE_UPDATE>()) next = record->task.at(0).taskstdid;
  EXPECT_EQ(next, 3u);
  const auto* last = &*GetMetaDataMap<StdTaskMain>().begin();
  for (const StdTaskMain& task : GetMetaDataMap<StdTaskMain>()) {
    if (task.protoID > last->protoID) last = &task;
    // Writing the tallies directly claims the whole chain without playing it. The new rank below
    // then makes the server send the current task again.
    player.Tally("claimed main " + std::to_string(task.protoID), Period::Ever) = 1;
  }
  ann.Forget();
  world.lobby.Do("a rank", [&] { player.SetLevel(15); });
  EXPECT_EQ(ann.Await<TSM_TASKMAINLINE_UPDATE>().task.at(0).status, kTaskClaimed) << "the last one stays";
}

}  // namespace main_task_test
