#pragma once

#include "base/Bytes.h"
#include "core/state/RunDatas.h"

#include <algorithm>
#include <bit>
#include <deque>
#include <map>
#include <utility>

// Buffers for the records of each game frame: every vehicle makes one twenty times a second, and forgets one. They come
// in sizes of 64, 128, 256 … bytes, and the oldest is used first.
class SerialMemPool : public RunDatas<SerialMemPool> {
public:
  static std::size_t GetValidSize(std::size_t size) { return std::max<std::size_t>(64, std::bit_ceil(size)); }

  // A buffer of this many bytes, with capacity for its size class. Its bytes aren't cleared.
  Bytes GetSerialBuffer(std::size_t size) {
    Bytes buffer;
    if (size == 0) return buffer;
    auto& free = s_SerialBufferPool[GetValidSize(size)];
    if (free.empty()) {
      buffer.reserve(GetValidSize(size));
    } else {
      buffer = std::move(free.front());
      free.pop_front();
    }
    buffer.resize(size);
    return buffer;
  }
  // Buffers of other sizes, which come from elsewhere, are freed.
  void RecycleSerialBuffer(Bytes&& buffer) {
    const std::size_t size = buffer.capacity();
    if (size == GetValidSize(size)) s_SerialBufferPool[size].push_back(std::move(buffer));
  }

private:
  std::map<std::size_t, std::deque<Bytes>> s_SerialBufferPool;  // by their size
};
