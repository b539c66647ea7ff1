/*
 * Keeps the targets, the shot counts and the winners. A board message replaces everything; a shot
 * changes only the targets it hit, the extra rewards and the counts.
 */
#include "state/economy/draws/targets/TurntableDatas.h"

#include "rules/economy/TargetRules.h"

#include <algorithm>
#include <utility>

using namespace PROTO_SHOOTING;

void TurntableDatas::Take(const TSM_SHOOTING_RESULT& board) {
  TargetList = board.target;
  std::ranges::sort(TargetList, {}, &TTarget::idx);
  ExtraList = board.extra_list;
  ShootCount = board.shoot_count;
  RemainObtainShootCount = board.inc_count;
  LogList.clear();
  AddLogs(board.log);
}

void TurntableDatas::Take(const TSM_TARGET_UPDATE& shot) {
  // Targets that aren't in the list are skipped, so a shot can't fill a list that was never
  // requested.
  for (const TTarget& hit : shot.target_list)
    if (const auto target = std::ranges::find(TargetList, hit.idx, &TTarget::idx); target != TargetList.end())
      *target = hit;
  ExtraList = shot.extra_list;
  ShootCount = shot.shoot_count;
  RemainObtainShootCount = shot.inc_count;
}

void TurntableDatas::AddLogs(std::vector<TLog> logs) {
  // The search also sees entries that this copy has just added, so an id that comes twice is kept
  // once.
  std::ranges::copy_if(logs, std::back_inserter(LogList), [this](const TLog& log) {
    return std::ranges::find(LogList, log.id, &TLog::id) == LogList.end();
  });
  // LastLogTime relies on the newest entry being last; the id settles equal times.
  std::ranges::sort(LogList, {}, [](const TLog& log) { return std::pair(log.time, log.id); });
  // With a limit of 50 and 53 entries, the first 3 go.
  if (const auto most = std::size_t(TargetRules::LogLines()); LogList.size() > most)
    LogList.erase(LogList.begin(), LogList.end() - std::ptrdiff_t(most));
}
