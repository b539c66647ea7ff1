#pragma once

#include "base/Tracked.h"

#include <algorithm>
#include <cstring>
#include <functional>
#include <memory>
#include <type_traits>
#include <vector>

template <class Signature> class Callback;

// A value that holds an ordered list of targets; empty by default and always safe to call.
//
//   Callback<void(int)> onChange{this, &Screen::OnChange};   // skipped once the screen is destroyed
//   onChange += {*this, [this](int n) { Show(n); }};         // the same for a lambda
//
// A call runs the list as it stood when the call began, so a target may change the list, or destroy its owner or
// the callback itself. Exceptions pass through to the caller. Main thread only.
template <class R, class... A> class Callback<R(A...)> {
  // One target's code. Equality decides what `-=` removes.
  struct Code {
    virtual ~Code() = default;
    virtual R Call(A... args) const = 0;
    virtual bool Same(const Code& other) const { return this == &other; }
  };

  template <class F> struct Lambda final : Code {
    explicit Lambda(F f) : function(std::move(f)) {}
    R Call(A... args) const override {
      if constexpr (std::is_void_v<R>) function(std::forward<A>(args)...);
      else return function(std::forward<A>(args)...);
    }
    mutable F function;
  };

  struct Function final : Code {
    explicit Function(R (*f)(A...)) : function(f) {}
    R Call(A... args) const override { return function(std::forward<A>(args)...); }
    bool Same(const Code& other) const override {
      auto* same = dynamic_cast<const Function*>(&other);
      return same && same->function == function;
    }
    R (*function)(A...);
  };

  template <class T, class M> struct Method final : Code {
    Method(T* o, M m) : owner(o), method(m) {}
    R Call(A... args) const override { return (owner->*method)(std::forward<A>(args)...); }
    bool Same(const Code& other) const override {
      auto* same = dynamic_cast<const Method*>(&other);
      return same && same->owner == owner && same->method == method;
    }
    T* owner;
    M method;
  };

  struct Target {
    std::shared_ptr<const Code> code;
    std::weak_ptr<const void> life;
    bool owned = false;  // false: a function or bare lambda, which nothing outlives
    bool Alive() const { return !owned || !life.expired(); }
    bool operator==(const Target& other) const { return code == other.code || code->Same(*other.code); }
  };
  using Targets = std::vector<Target>;

  template <class F>
  static constexpr bool kFunctor = std::is_class_v<std::decay_t<F>> && !std::same_as<std::decay_t<F>, Callback> &&
                                   std::is_invocable_r_v<R, std::decay_t<F>&, A...>;

public:
  Callback() = default;
  Callback(std::nullptr_t) {}
  template <class T, class B>
    requires std::derived_from<T, B> && std::derived_from<T, Tracked>
  Callback(T* owner, R (B::*method)(A...)) {
    Bind(*owner, std::make_shared<Method<T, R (B::*)(A...)>>(owner, method));
  }
  template <class T, class B>
    requires std::derived_from<T, B> && std::derived_from<T, Tracked>
  Callback(const T* owner, R (B::*method)(A...) const) {
    Bind(*owner, std::make_shared<Method<const T, R (B::*)(A...) const>>(owner, method));
  }
  Callback(R (*function)(A...)) {
    if (function) Set({std::make_shared<Function>(function), {}, false});
  }
  template <class F>
    requires kFunctor<F>
  Callback(F&& lambda) {
    Set({std::make_shared<Lambda<std::decay_t<F>>>(std::forward<F>(lambda)), {}, false});
  }
  template <class F>
    requires kFunctor<F>
  Callback(const Tracked& owner, F&& lambda) {
    Bind(owner, std::make_shared<Lambda<std::decay_t<F>>>(std::forward<F>(lambda)));
  }

  // Appends the targets, also those that are there already.
  Callback& operator+=(const Callback& added) {
    if (!added.targets_) return *this;
    ForgetDead();
    auto next = targets_ ? std::make_shared<Targets>(*targets_) : std::make_shared<Targets>();
    next->insert(next->end(), added.targets_->begin(), added.targets_->end());
    targets_ = std::move(next);
    return *this;
  }

  // Removes the last occurrence of the targets; nothing when they aren't there.
  Callback& operator-=(const Callback& removed) {
    ForgetDead();
    if (!targets_ || !removed.targets_) return *this;
    auto found = std::find_end(targets_->begin(), targets_->end(), removed.targets_->begin(), removed.targets_->end());
    if (found == targets_->end()) return *this;
    auto next = std::make_shared<Targets>(targets_->begin(), found);
    next->insert(next->end(), found + std::ptrdiff_t(removed.targets_->size()), targets_->end());
    targets_ = next->empty() ? nullptr : std::move(next);
    return *this;
  }

  // True when a call would reach anybody.
  explicit operator bool() const { return targets_ && std::ranges::any_of(*targets_, &Target::Alive); }

  // Calls every living target in order; the result is the last one's, or a default value when nobody answered.
  R operator()(A... args) const {
    ForgetDead();
    const std::shared_ptr<const Targets> list = targets_;  // the list may change, and `this` may go, during the calls
    if constexpr (std::is_void_v<R>) {
      if (list)
        for (const Target& target : *list)
          if (target.Alive()) target.code->Call(args...);
    } else {
      R result{};
      if (list)
        for (const Target& target : *list)
          if (target.Alive()) result = target.code->Call(args...);
      return result;
    }
  }

  friend bool operator==(const Callback& a, const Callback& b) {
    if (!a.targets_ || !b.targets_) return a.targets_ == b.targets_;
    return *a.targets_ == *b.targets_;
  }

private:
  void Bind(const Tracked& owner, std::shared_ptr<const Code> code) { Set({std::move(code), owner.Life(), true}); }
  void Set(Target target) { targets_ = std::make_shared<const Targets>(1, std::move(target)); }

  void ForgetDead() const {
    if (!targets_ || std::ranges::all_of(*targets_, &Target::Alive)) return;
    auto living = std::make_shared<Targets>();
    std::ranges::copy_if(*targets_, std::back_inserter(*living), &Target::Alive);
    targets_ = living->empty() ? nullptr : std::move(living);
  }

  mutable std::shared_ptr<const Targets> targets_;  // replaced on every change, never edited
};

using VoidFunctionCallback = Callback<void()>;
template <class T> using TFunctionCallback = Callback<void(T)>;
template <class T> using TBoolFunctionCallback = Callback<bool(T)>;
