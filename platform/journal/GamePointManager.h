#pragma once

#include "core/state/RunDatas.h"
#include "platform/journal/PointTable.h"

#include <map>
#include <optional>
#include <string_view>

// Records analytics points (PointTable.h), with the time between a point that begins something and the one that ends
// it. Services::PointEvent calls it.
class GamePointManager : public RunDatas<GamePointManager> {
public:
  void ExecutionEvent(std::string_view point,
                      const std::string& parameter = {});  // by its name, or its key as a number
  void ExecutionEvent(std::int32_t key, const std::string& parameter = {});
  void Forget() { table_.reset(); }  // another table has been downloaded

private:
  const PointTable& Table();
  std::optional<PointTable> table_;
  std::map<std::int32_t, std::int64_t> posEventDatas_;  // start time, in ms, by the key of the point that ends it
  bool busy_ = false;
};
