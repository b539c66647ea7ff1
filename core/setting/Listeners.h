#pragma once

#include "base/Callback.h"
#include "base/Guard.h"
#include "engine/engine.h"

#include <algorithm>
#include <optional>
#include <string_view>
#include <tuple>
#include <vector>

// Listeners of a setting. They are called at most once per frame: further changes are reported in the next one.
template <class... A> class Listeners {
public:
  using Listener = Callback<void(A...)>;

  explicit Listeners(std::string_view context) : context_(context) {
    auto& engine = engine::Engine::Current();
    engine.At(engine::Phase::Input, {life_, [this] { CallAll(std::exchange(late_, std::nullopt)); }});
  }

  void Add(Listener listener) {
    std::erase_if(listeners_, [](const Listener& known) { return !known; });  // their objects have gone
    listeners_.push_back(std::move(listener));
  }
  void Remove(const Listener& listener) {
    const auto found = std::ranges::find(listeners_, listener);
    if (found != listeners_.end()) listeners_.erase(found);
  }
  void Clear() { listeners_.clear(); }

  void Notify(A... value) {
    if (notified_ == engine::Time().frame)
      late_ = std::tuple(value...);
    else
      CallAll(std::tuple(value...));
  }

private:
  void CallAll(std::optional<std::tuple<A...>> value) {
    if (!value) return;
    notified_ = engine::Time().frame;
    const std::vector<Listener> listeners = listeners_;  // a copy, because listeners may come and go during the calls
    for (const Listener& listener : listeners) Guard(context_, [&] { std::apply(listener, *value); });
  }

  std::string_view context_;
  std::vector<Listener> listeners_;
  std::optional<std::uint64_t> notified_;  // the frame
  std::optional<std::tuple<A...>> late_;
  Tracked life_;
};
