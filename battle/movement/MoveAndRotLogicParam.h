#pragma once

#include "base/Bytes.h"
#include "battle/movement/Orders.h"
#include "engine/math/types.h"

class LogicState;

// What a vehicle's movement is doing, and, in a record, where it was and how fast. The server sends records of the same
// form.
struct MoveAndRotLogicParam {
  // One of driving, turning and sliding sideways.
  struct Channel {
    int next = 0;  // the order that it carries out
    MotionDir dir{};
    MotionStat stat{};
    ControlEvent Real() const { return GetRealEvent(next); }
  };
  Channel move, rot, shift;
  bool m_bOver = false, m_bRealOver = false;  // it was stopped

  engine::Vec3 pos;
  int m_iRot = 0;  // thousandths of a degree
  int m_iMoveSpeed = 0, m_iRotSpeed = 0, m_iShiftSpeed = 0;

  static constexpr std::size_t kSize = 72;
  Bytes Serialize(std::size_t more = 0) const;  // a buffer of the pool, with room for `more` bytes behind it
  void DeSerialize(ByteView data);              // the first 72 bytes; less, or no place, leaves it as it is

  int GetOrderList() const { return PackBytes(move.next, rot.next, shift.next, GetRealGear(move.next)); }
  int GetDirList() const { return PackBytes(Num(move.dir), Num(rot.dir), Num(shift.dir)); }
  int GetStatList() const { return PackBytes(Num(move.stat), Num(rot.stat), Num(shift.stat)); }
  void TakeLists(int orderList, int dirList, int statList);
  void DescribeState(LogicState& state) const;

private:
  // Every value in the order of the record.
  static void ForEach(auto& param, auto&& value);
};
