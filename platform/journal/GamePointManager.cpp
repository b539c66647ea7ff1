#include "platform/journal/GamePointManager.h"

#include "base/Clock.h"
#include "base/Number.h"
#include "core/state/GlobalDatas.h"
#include "platform/journal/VrdkSDKManager.h"

#include <utility>

namespace {

constexpr std::int32_t kSceneLoad = 30001;  // ends the previous one of its kind, so every second one has a duration

}  // namespace

const PointTable& GamePointManager::Table() {
  if (!table_) table_.emplace();
  return *table_;
}

void GamePointManager::ExecutionEvent(std::string_view point, const std::string& parameter) {
  // Errors in here are reported as events too, which must not cause a recursion.
  if (std::exchange(busy_, true)) return;
  const auto key = ReadNumber<std::int32_t>(point);
  ExecutionEvent(key ? *key : Table().GetID(point), parameter);
  busy_ = false;
}

void GamePointManager::ExecutionEvent(std::int32_t key, const std::string& parameter) {
  const GamePointChunk* point = Table().GetData(key);
  if (!point) return;
  const auto now = Clock::UnixMilliseconds();
  const auto begun = posEventDatas_.extract(key);
  EventData event{.point = point,
                  .Param1 = parameter,
                  .event_time = now,
                  .duration_time = begun ? std::int32_t(now - begun.mapped()) : 0,
                  .level = std::to_string(GlobalDatas::Datas().Militaryrank())};
  if (point->PosId >= 1)
    posEventDatas_.try_emplace(point->PosId, now);
  else if (key == kSceneLoad && !begun)
    posEventDatas_.emplace(key, now);
  VrdkSDKManager::RecordAction(point->Name, std::to_string(point->ID), event.GetExParam());
}
