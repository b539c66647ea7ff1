#pragma once

#include "base/Bytes.h"
#include "platform/journal/Journal.h"

#include <cstdint>
#include <map>
#include <string>
#include <string_view>

// The analytics points. Callers use their names; services the numbers of a group and of a point in it.
struct GamePointChunk {
  std::int32_t ID = 0, ChildID = 0;  // ChildID 0: the only point of its group
  std::int32_t PosId = 0;            // the key of the point that ends this one; 0: none
  std::string Name;
  std::int32_t Key() const { return ChildID >= 1 ? ChildID : ID; }
};

class PointTable {
public:
  PointTable();                    // from data/points.tsv, then the program's own
  void Read(ByteView packed);      // gzip data or not; throws when it is damaged; what came before counts
  void Add(GamePointChunk chunk);  // the first of a key or name stays

  std::int32_t GetID(std::string_view name) const;  // the key; 0: there is no such point
  const GamePointChunk* GetData(std::int32_t key) const;

private:
  void AddGuideSteps();
  std::map<std::string, std::int32_t, std::less<>> contentToID_;
  std::map<std::int32_t, GamePointChunk> idToData_;
};

// One recorded point.
struct EventData {
  const GamePointChunk* point = nullptr;
  std::string Param1;              // the caller's words, parted by "|"
  std::int64_t event_time = 0;     // ms since 1970
  std::int32_t duration_time = 0;  // ms since the point that began this
  std::string level = "0";         // the player's rank

  Journal::Values GetExParam() const;  // additional values of its group
};
