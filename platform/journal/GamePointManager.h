#pragma once

#include "core/state/RunDatas.h"
#include "platform/journal/PointTable.h"

#include <map>
#include <optional>
#include <string_view>

// Records the points of a player's way (PointTable.h), with the time from those that begin something to those that end
// it. Services::PointEvent leads here.
class GamePointManager : public RunDatas<GamePointManager> {
public:
  void ExecutionEvent(std::string_view point,
                      const std::string& parameter = {});  // by its name, or its key as a number
  void ExecutionEvent(std::int32_t key, const std::string& parameter = {});
  void Forget() { table_.reset(); }  // another table has been downloaded

private:
  const PointTable& Table();
  std::optional<PointTable> table_;
  std::map<std::int32_t, std::int64_t> posEventDatas_;  // when what the point of this key ends began, in ms
  bool busy_ = false;
};
