#pragma once

#include "base/Slots.h"

#include <memory>
#include <vector>

// The systems of one kind: found by their exact class, walked in the order of their making, gone in reverse.
template <class Base> class Registry {
public:
  ~Registry() { Clear(); }
  void Clear() {
    inOrder_.clear();
    while (!owned_.empty()) {
      auto [index, last] = std::move(owned_.back());
      owned_.pop_back();
      if (found_[index] == last.get()) found_[index] = nullptr;
    }
  }

  // A later one of the same class replaces the earlier one, which stays alive for existing holders.
  void Add(std::size_t index, std::unique_ptr<Base> system, bool walked = true) {
    if (index >= found_.size()) found_.resize(index + 1);
    found_[index] = system.get();
    if (walked) inOrder_.push_back(system.get());
    owned_.emplace_back(index, std::move(system));
  }

  template <class T> T* Find() const {
    const std::size_t index = ClassIndex<T>();
    return index < found_.size() ? static_cast<T*>(found_[index]) : nullptr;
  }

  const std::vector<Base*>& InOrder() const { return inOrder_; }

private:
  std::vector<Base*> found_;  // by class index
  std::vector<Base*> inOrder_;
  std::vector<std::pair<std::size_t, std::unique_ptr<Base>>> owned_;
};
