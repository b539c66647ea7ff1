/*
 * Converts a movement state to a record of 72 bytes and back, and describes it to a LogicState.
 * Serialize, DeSerialize and DescribeState all walk the list in ForEach, so a value added or moved
 * there changes the three together. TakeLists works apart from that list: it sets orders,
 * directions and phases from packed numbers and leaves place and speeds alone.
 */
#include "battle/movement/MoveAndRotLogicParam.h"

#include "battle/lockstep/LogicState.h"
#include "battle/lockstep/MoveSettings.h"
#include "battle/lockstep/SerialMemPool.h"

#include <cmath>

// Eighteen values of four bytes each make the 72 bytes of kSize, so the list and that constant
// must change together. Writer and reader of a record need the same order.
void MoveAndRotLogicParam::ForEach(auto& p, auto&& value) {
  for (auto* channel : {&p.move, &p.rot, &p.shift}) value("Dir", channel->dir);
  for (auto* channel : {&p.move, &p.rot, &p.shift}) value("NextOrder", channel->next);
  value("Over", p.m_bOver);
  value("RealOver", p.m_bRealOver);
  for (auto* channel : {&p.move, &p.rot, &p.shift}) value("Stat", channel->stat);
  for (auto* part : {&p.pos.x, &p.pos.y, &p.pos.z}) value("Pos", *part);
  for (auto* number : {&p.m_iRot, &p.m_iMoveSpeed, &p.m_iRotSpeed, &p.m_iShiftSpeed}) value("Speeds", *number);
}

Bytes MoveAndRotLogicParam::Serialize(std::size_t more) const {
  Bytes data = SerialMemPool::Ins().GetSerialBuffer(kSize + more);
  auto end = data.begin();
  ForEach(*this, [&end](const char*, const auto& value) {
    const auto add = [&end](auto number) { end = std::ranges::copy(ByteUtil::Write(number), end).out; };
    if constexpr (std::same_as<std::remove_cvref_t<decltype(value)>, float>)
      add(value);
    else
      add(std::int32_t(value));
  });
  return data;
}

void MoveAndRotLogicParam::DeSerialize(ByteView data) {
  if (data.size() < kSize) return;
  MoveAndRotLogicParam read;
  std::size_t offset = 0;
  ForEach(read, [&](const char*, auto& value) {
    using T = std::remove_cvref_t<decltype(value)>;
    if constexpr (std::same_as<T, float>)
      value = ByteUtil::BytesToFloat(data, offset);
    else if constexpr (std::same_as<T, bool>)
      value = ByteUtil::BytesToInt(data, offset) == 1;
    else
      value = T(ByteUtil::BytesToInt(data, offset));
  });
  // The sum tests three coordinates at once, since a NaN or an infinity in one of them makes it
  // non-finite. Reading into a separate object means that a rejected record changes nothing.
  if (std::isfinite(read.pos.x + read.pos.y + read.pos.z)) *this = read;
}

void MoveAndRotLogicParam::TakeLists(int orderList, int dirList, int statList) {
  // Without gears the byte is -1, which isn't part of the order.
  const int gear = MoveSettings::Ins().s_bUseMutiplyGear ? GetByteFromInt(orderList, 24) : 0;
  // With gears, an order list of 0x02000005 holds gear 2 and event 5, so the order becomes
  // 0x20005.
  move.next = int(std::uint32_t(gear) << 16) | GetByteFromInt(orderList, 0);
  rot.next = GetByteFromInt(orderList, 8);
  shift.next = GetByteFromInt(orderList, 16);
  int offset = 0;
  for (Channel* channel : {&move, &rot, &shift}) {
    channel->dir = MotionDir(GetByteFromInt(dirList, offset));
    channel->stat = MotionStat(GetByteFromInt(statList, offset));
    offset += 8;
  }
}

void MoveAndRotLogicParam::DescribeState(LogicState& state) const {
  ForEach(*this, [&state](const char* name, const auto& value) { state(name, value); });
}
