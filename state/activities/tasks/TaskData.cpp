#include "state/activities/tasks/TaskData.h"

#include "base/Format.h"
#include "base/Number.h"
#include "ui/language/GlobaConvertManager.h"
#include "ui/language/HasText.h"
#include "ui/language/StringMessageLoc.h"

std::string TaskExplanation(std::string_view nameId, std::string_view describe) {
  if (!describe.empty() && describe != nameId) return L(describe);
  return TextOr(std::string(nameId) + "_About", "");
}

std::string ProgressText(const TaskData& task) {
  constexpr std::int64_t kLong = 100'000;
  if (task.needed <= 0) return {};
  const bool isLong = task.needed / task.unit >= kLong;
  const auto shown = [&](std::int64_t number) {
    return isLong ? GlobaConvertManager::Ins().GetCarrying(std::uint64_t(number / task.unit))
                  : WriteNumber(double(number) / double(task.unit));
  };
  // What has been reached of a large number needs no more digits than that: 4K/300K.
  std::int64_t step = 1;
  while (isLong && step <= task.needed / 1000) step *= 10;
  const std::int64_t reached = task.reached < step ? task.reached : task.reached - task.reached % step;
  // The record of a claimed task may lack its progress.
  return Format("{0}/{1}", shown(task.status == kTaskClaimed ? task.needed : reached), shown(task.needed));
}
