#pragma once

#include "net/codec/PackHead.h"

#include <cstdint>
#include <span>
#include <vector>

// Cuts packages out of a received stream, however the network has split it. Belongs to the thread that reads.
class PackCutter {
public:
  // Takes the next bytes and hands every package that is complete now to `package(head, body)`, in order. False when a
  // head is impossible: nothing after it can be read.
  template <class F> bool Feed(std::span<const std::uint8_t> bytes, F&& package) {
    if (waiting_.empty()) {
      const std::ptrdiff_t used = Cut(bytes, package);
      if (used < 0) return false;
      waiting_.assign(bytes.begin() + used, bytes.end());
    } else {
      waiting_.insert(waiting_.end(), bytes.begin(), bytes.end());
      const std::ptrdiff_t used = Cut(waiting_, package);
      if (used < 0) return false;
      waiting_.erase(waiting_.begin(), waiting_.begin() + used);
    }
    return true;
  }

  std::size_t Waiting() const { return waiting_.size(); }  // bytes of a package that isn't complete yet
  TPACK_HEAD LastHead() const { return last_; }            // also that of an incomplete or impossible package

private:
  // The number of bytes cut, or -1.
  template <class F> std::ptrdiff_t Cut(std::span<const std::uint8_t> bytes, F& package) {
    std::size_t at = 0;
    while (bytes.size() - at >= GameNetPackDefine::TPACK_HEAD_Length) {
      last_ = SerializeUtil::BytesToTPACK_HEAD(bytes.subspan(at).first<4>());
      const std::size_t length = last_.usLen;
      if (length < GameNetPackDefine::TPACK_HEAD_Length) return -1;
      if (bytes.size() - at < length) break;
      package(last_, bytes.subspan(at, length).subspan(GameNetPackDefine::TPACK_HEAD_Length));
      at += length;
    }
    return std::ptrdiff_t(at);
  }

  std::vector<std::uint8_t> waiting_;
  TPACK_HEAD last_;
};
