#pragma once

#include <cstddef>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

namespace detail {
inline std::size_t NextClassIndex() {
  static std::size_t next = 0;
  return next++;
}
}  // namespace detail

// A small number that identifies a class during this run. Main thread only.
template <class T> std::size_t ClassIndex() {
  static const std::size_t index = detail::NextClassIndex();
  return index;
}

// One object of each class, created on first use. They are destroyed in reverse order, and each can still be found
// during its destruction.
class Slots {
public:
  Slots() = default;
  Slots(const Slots&) = delete;
  Slots& operator=(const Slots&) = delete;
  ~Slots() { Clear(); }

  // `owner` is handed to constructors that take it.
  template <class S, class... Owner> S& Of(Owner&... owner) {
    const std::size_t index = ClassIndex<S>();
    if (index >= found_.size() || !found_[index]) {
      std::shared_ptr<S> made;
      if constexpr (std::is_constructible_v<S, Owner&...>)
        made = std::make_shared<S>(owner...);
      else
        made = std::make_shared<S>();
      if (index >= found_.size()) found_.resize(index + 1);
      found_[index] = made.get();
      made_.emplace_back(index, std::move(made));
    }
    return *static_cast<S*>(found_[index]);
  }

  void Clear() {
    while (!made_.empty()) {
      auto [index, last] = std::move(made_.back());
      made_.pop_back();
      last.reset();
      found_[index] = nullptr;
    }
  }

private:
  std::vector<void*> found_;  // by class index
  std::vector<std::pair<std::size_t, std::shared_ptr<void>>> made_;
};
